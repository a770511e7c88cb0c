using System.Numerics;
using SkiaSharp;
using Talveria.Client.World;

namespace Talveria.Client.Ui;

/// <summary>
/// A stage with a character who can be turned, in a light of its own, whatever the hour in the world. Its camera runs only
/// while it shows.
/// </summary>
public class FigureStage : Stage, IPointerDrag
{
    /// <summary>In degrees: how the figure stands at first, and how far each button turns it.</summary>
    const float FIRST_YAW = 18, TURN = 45;

    /// <summary>How much of the stage the picture shows at least, in units of the world.</summary>
    const float ACROSS = 1.75f, UPWARDS = 2.75f;

    /// <summary>The picture widens for wings only up to this height, so that the figure does not become too small.</summary>
    const float WIDEST = 5.6f;

    /// <summary>How far away the camera stands.</summary>
    const float DISTANCE = 11.4f;

    /// <summary>Stages lie far below the world and apart from each other, so that no camera sees another's things.</summary>
    const float DEPTH = -400, APART = 40;

    /// <summary>How many equipment slots hold what a figure wears in sight. After them come jewels and the mount.</summary>
    const int SLOTS_IN_SIGHT = EquipmentType.PET + 1;

    /// <summary>The stage at each place below the world. A place is free again when its stage is destroyed.</summary>
    static readonly List<FigureStage?> s_places = [];

    /// <summary>The light of all stages. It stands on no node, so that it does not light the world too.</summary>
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

    /// <summary>The figure that is made as soon as the stage is in the running game.</summary>
    (CharacterClassData Class, EquipmentData[] Worn)? _waiting;

    float _yaw = FIRST_YAW;

    /// <summary>How far the figure and its wings have reached out so far.</summary>
    float _reach;

    public FigureStage()
    {
        Padding = 1;
        _view.Resized = Frame;
        Add(_view);
        Add(new Canvas
        {
            Children =
            [
                Title,
                new Button(Icon.TurnLeft) { Name = "left", Place = Place.On(Corner.BottomLeft, 3, 3), Repeats = true, Clicked = () => Spin(TURN) },
                new Button(Icon.TurnRight) { Name = "right", Place = Place.On(Corner.BottomRight, 3, 3), Repeats = true, Clicked = () => Spin(-TURN) },
            ],
        });
        _set.Add(_turntable).Yaw = _yaw;
        _set.Add(new Node("camera", _camera)).LocalPosition = new(0, 1.5f, DISTANCE);
        Node.Add(_set);
    }

    /// <summary>Stands over the figure.</summary>
    public Label Title { get; } = new() { Look = Look.Name, Lines = 1, Plain = true, TextAlign = Align.Centre, Place = Place.Along(Corner.Top, 9) };

    public WorldPlayer? Figure => _figure;

    /// <summary>Everything on this node turns with it.</summary>
    protected Node Turntable => _turntable;
    protected virtual bool IsEmpty => _figure is null;

    public void Show(CharacterClassData classData, IEnumerable<EquipmentData> equipment)
    {
        Clear();
        if (!classData.IsValid()) return;
        var worn = equipment.ToArray();
        // A figure loads its parts as it is made, which it can do only in the running game.
        if (IsCreated) _figure = Preview.Create(classData, worn, _turntable);
        else _waiting = (classData, worn);
    }

    /// <summary>The own character in what it wears now.</summary>
    public void ShowOwn() => Show(CharacterManager.ClassData,
        ViewportManager.Me is { } me ? Enumerable.Range(0, SLOTS_IN_SIGHT).Select(me.GetEquipmentData).OfType<EquipmentData>() : []);

    /// <summary>Lets the figure wear something else in a slot, or nothing.</summary>
    public void Dress(int slot, EquipmentData? worn)
    {
        _reach = 0;
        if (worn is null) _figure?.RemoveEquipment(slot);
        else _figure?.CreateEquipment(worn, all: false);
    }

    public void Clear()
    {
        _figure?.Node.Destroy();
        _figure = null;
        _waiting = null;
        _reach = 0;
        Redraw();
    }

    protected override void OnCreate()
    {
        var place = s_places.FindIndex(static stage => stage.Live() is null);
        if (place < 0)
        {
            place = s_places.Count;
            s_places.Add(null);
        }
        s_places[place] = this;
        _set.LocalPosition = new(place * APART, DEPTH, 0);
        _camera.LookAt(_set.Position + new Vector3(0, 1.15f, 0));
        if (_waiting is var (classData, worn)) Show(classData, worn);
    }

    protected override void OnDestroy() => _view.Picture?.Dispose();

    protected override void OnScale() => Frame();

    /// <summary>A camera without a picture would fill the window, so it waits for one.</summary>
    void Frame()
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
        // What is nearer to the camera looks a little larger.
        var across = Math.Max(ACROSS, 2.1f * _reach);
        var upwards = Math.Clamp(across * _view.Extent.Y / _view.Extent.X, UPWARDS, WIDEST);
        _camera.Field = float.RadiansToDegrees(2 * MathF.Atan(upwards / 2 / DISTANCE));
    }

    /// <summary>
    /// Widens the picture where something reaches out of it. Wings and the like may load late, and reach farthest at some moment of their
    /// movement.
    /// </summary>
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

    /// <summary>How far a model stands out from the middle, whichever way it is turned.</summary>
    float ReachOf(Model model)
    {
        if (model.Asset is not { } asset) return 0;
        // Clothes are drawn where the body's bones are, wherever their own node stands.
        var place = (model.Skeleton ?? model).Node.World * Matrix4x4.CreateTranslation(-_set.Position);
        var reach = 0f;
        foreach (var x in (ReadOnlySpan<float>)[asset.Min.X, asset.Max.X])
            foreach (var y in (ReadOnlySpan<float>)[asset.Min.Y, asset.Max.Y])
                foreach (var z in (ReadOnlySpan<float>)[asset.Min.Z, asset.Max.Z])
                    reach = Math.Max(reach, (Vector3.Transform(new(x, y, z), place) with { Y = 0 }).Length());
        return reach;
    }

    protected override void DrawGround(Painter painter)
    {
        base.DrawGround(painter);
        if (IsEmpty || _camera.Picture is null) return;
        var feet = _camera.ToPicture(_set.Position) / Screen.Scale;
        var unit = _camera.PixelsPerUnit(_set.Position) / Screen.Scale;
        var floor = SKRect.Create(Box.Left + feet.X - unit, Box.Top + feet.Y - unit / 6, 2 * unit, unit / 3);
        painter.Lit(floor, Theme.Void.Fade(.7f), Theme.Void.Transparent(), spread: new(.5f));
    }

    void Spin(float degrees)
    {
        var from = _turntable.Yaw;
        _yaw += degrees;
        var way = MathF.IEEERemainder(_yaw - from, 360);
        StopRoutines();
        Tween(0.25, t => _turntable.Yaw = from + way * Ease.Out.Apply(t), realTime: true);
    }

    bool IPointerDrag.OnBeginDrag(PointerEvent e) => e.Button == MouseButton.Left;

    void IPointerDrag.OnDrag(PointerEvent e)
    {
        _yaw -= e.Move.X / Screen.Scale;
        _turntable.Yaw = _yaw;
    }

    void IPointerDrag.OnEndDrag(PointerEvent e) { }
}
