using System.Numerics;
using SkiaSharp;
using Talveria.Client.World;

namespace Talveria.Client.Ui;

/// <summary>A 3D preview of a character, which the player can turn. Its light does not depend on the time of day in the world.</summary>
public class CharacterPreview : Stage, IPointerDrag
{
    /// <summary>The figure's initial yaw, and the angle of one step with the buttons, in degrees.</summary>
    const float FIRST_YAW = 18, TURN_STEP = 45;

    /// <summary>The smallest area that the camera shows, in world units.</summary>
    const float MIN_WIDTH = 1.75f, MIN_HEIGHT = 2.75f;

    /// <summary>The camera zooms out for wings only up to this height, so that the figure does not become too small.</summary>
    const float MAX_HEIGHT = 5.6f;

    /// <summary>From the camera to the figure.</summary>
    const float DISTANCE = 11.4f;

    /// <summary>Stages are far below the world and apart from each other, so that no camera sees another stage.</summary>
    const float DEPTH = -400, SPACING = 40;

    /// <summary>The equipment slots that a figure shows come first. Jewellery and the mount follow.</summary>
    const int VISIBLE_SLOTS = EquipmentType.PET + 1;

    /// <summary>The stage at each position below the world. A position is reused once its stage is destroyed.</summary>
    static readonly List<CharacterPreview?> s_places = [];

    /// <summary>Shared by all stages. It is attached to no node, so that it does not light the world too.</summary>
    public static Light Light { get; } = new()
    {
        Sun = new(0.50f, 0.62f, 0.74f), SunStrength = 1.5f, SkyColor = Theme.Hex(0xC9D8EE), GroundColor = Theme.Hex(0x9A8A84), Ambient = 0.9f,
        Fog = new(100, 200, 0), Vignette = 0,
    };

    readonly Node _set = new("set"), _turntable = new("turntable");
    readonly Camera _camera = new() { Light = Light, Far = 2 * DISTANCE, Enabled = false };
    readonly CameraView _view = new() { BlocksPointer = false };
    readonly List<Model> _models = [];
    WorldPlayer? _figure;

    /// <summary>The figure to create in <see cref="OnCreate"/>.</summary>
    (CharacterClassData Class, EquipmentData[] Worn)? _pending;

    float _yaw = FIRST_YAW;

    /// <summary>The largest <see cref="ReachOf"/> of the figure and its wings so far.</summary>
    float _reach;

    public CharacterPreview()
    {
        Padding = 1;
        _view.Resized = CreatePicture;
        Add(_view);
        Add(new Canvas
        {
            Children =
            [
                Title,
                new Button(Icon.TurnLeft) { Name = "left", Place = Place.On(Corner.BottomLeft, 3, 3), Repeats = true, Clicked = () => Spin(TURN_STEP) },
                new Button(Icon.TurnRight) { Name = "right", Place = Place.On(Corner.BottomRight, 3, 3), Repeats = true, Clicked = () => Spin(-TURN_STEP) },
            ],
        });
        _set.Add(_turntable).Yaw = _yaw;
        _set.Add(new Node("camera", _camera)).LocalPosition = new(0, 1.5f, DISTANCE);
        Node.Add(_set);
    }

    /// <summary>The text above the figure.</summary>
    public Label Title { get; } = new() { Look = Look.Name, Lines = 1, IsPlainText = true, TextAlign = Align.Centre, Place = Place.Along(Corner.Top, 9) };

    public WorldPlayer? Figure => _figure;

    /// <summary>The node that the player turns.</summary>
    protected Node Turntable => _turntable;
    protected virtual bool IsEmpty => _figure is null;

    public void Show(CharacterClassData classData, IEnumerable<EquipmentData> equipment)
    {
        Clear();
        if (!classData.IsValid()) return;
        var worn = equipment.ToArray();
        // A figure loads its parts immediately, which works only once the stage is in the running game.
        if (IsCreated) _figure = Preview.Create(classData, worn, _turntable);
        else _pending = (classData, worn);
    }

    /// <summary>Shows the player's character with its current equipment.</summary>
    public void ShowOwn() => Show(CharacterManager.ClassData,
        ViewportManager.Me is { } me ? Enumerable.Range(0, VISIBLE_SLOTS).Select(me.GetEquipmentData).OfType<EquipmentData>() : []);

    /// <summary>Changes the item in one slot of the figure. Null removes it.</summary>
    public void ShowItem(int slot, EquipmentData? worn)
    {
        _reach = 0;
        if (worn is null) _figure?.RemoveEquipment(slot);
        else _figure?.CreateEquipment(worn, all: false);
    }

    public void Clear()
    {
        _figure?.Node.Destroy();
        _figure = null;
        _pending = null;
        _reach = 0;
        Redraw();
    }

    protected override void OnCreate()
    {
        var place = s_places.FindIndex(static stage => stage.NullIfDestroyed() is null);
        if (place < 0)
        {
            place = s_places.Count;
            s_places.Add(null);
        }
        s_places[place] = this;
        _set.LocalPosition = new(place * SPACING, DEPTH, 0);
        _camera.LookAt(_set.Position + new Vector3(0, 1.15f, 0));
        if (_pending is { } pending) Show(pending.Class, pending.Worn);
    }

    protected override void OnDestroy() => _view.Picture?.Dispose();

    protected override void OnScale() => CreatePicture();

    /// <summary>Creates the image that the camera renders to. Without one the camera would fill the window, so it is disabled until then.</summary>
    void CreatePicture()
    {
        var size = _view.Extent;
        if (size.X < 1 || size.Y < 1) return;
        _view.Picture?.Dispose();
        _camera.Picture = _view.Picture = new((int)(size.X * Screen.Scale), (int)(size.Y * Screen.Scale));
        Aim();
        _camera.Enabled = true;
    }

    void Aim()
    {
        // Slightly more than twice the reach, because parts near the camera look larger.
        var width = Math.Max(MIN_WIDTH, 2.1f * _reach);
        var height = Math.Clamp(width * _view.Extent.Y / _view.Extent.X, MIN_HEIGHT, MAX_HEIGHT);
        _camera.Field = float.RadiansToDegrees(2 * MathF.Atan(height / 2 / DISTANCE));
    }

    /// <summary>Zooms out when a part would be cut off. This is checked in every frame, because wings may load late and then move.</summary>
    protected override void OnLateUpdate()
    {
        if (!_camera.Enabled) return;
        _models.Clear();
        foreach (var model in _turntable.All(_models))
        {
            var reach = ReachOf(model);
            if (reach <= _reach) continue;
            _reach = reach;
            Aim();
        }
    }

    /// <summary>The largest horizontal distance of a model from the turntable's axis.</summary>
    float ReachOf(Model model)
    {
        if (model.Asset is not { } asset) return 0;
        // Clothes are drawn at the body's bones, not at their own node.
        var place = (model.Skeleton ?? model).Node.World * Matrix4x4.CreateTranslation(-_set.Position);
        var reach = 0f;
        foreach (var x in (ReadOnlySpan<float>)[asset.Min.X, asset.Max.X])
            foreach (var y in (ReadOnlySpan<float>)[asset.Min.Y, asset.Max.Y])
                foreach (var z in (ReadOnlySpan<float>)[asset.Min.Z, asset.Max.Z])
                    reach = Math.Max(reach, (Vector3.Transform(new(x, y, z), place) with { Y = 0 }).Length());
        return reach;
    }

    protected override void DrawBackground(Painter painter)
    {
        base.DrawBackground(painter);
        if (IsEmpty || _camera.Picture is null) return;
        var feet = _camera.WorldToPixels(_set.Position) / Screen.Scale;
        var unit = _camera.PixelsPerUnit(_set.Position) / Screen.Scale;
        var floor = SKRect.Create(Box.Left + feet.X - unit, Box.Top + feet.Y - unit / 6, 2 * unit, unit / 3);
        painter.RadialFill(floor, Theme.Void.Fade(.7f), Theme.Void.Transparent(), spread: new(.5f));
    }

    void Spin(float degrees)
    {
        var from = _turntable.Yaw;
        _yaw += degrees;
        var turn = MathF.IEEERemainder(_yaw - from, 360);
        StopRoutines();
        Tween(0.25, t => _turntable.Yaw = from + turn * Ease.Out.Apply(t), realTime: true);
    }

    bool IPointerDrag.OnBeginDrag(PointerEvent e) => e.Button == MouseButton.Left;

    void IPointerDrag.OnDrag(PointerEvent e)
    {
        _yaw -= e.Move.X / Screen.Scale;
        _turntable.Yaw = _yaw;
    }

    void IPointerDrag.OnEndDrag(PointerEvent e) { }
}
