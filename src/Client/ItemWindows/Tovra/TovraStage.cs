using System.Numerics;
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.ItemWindows;

/// <summary>A stage on which a companion stands, however small, as large as the room allows.</summary>
public sealed class TovraStage : FigureStage
{
    /// <summary>How high it may be, and how long.</summary>
    const float HEIGHT = 1.9f, LENGTH = 3;
    const double RAY_TIME = 1.5;

    readonly Spawned _model = new();

    /// <summary>Scales the model, and shows more of its side than of a person.</summary>
    readonly Node _lens = new("lens") { Yaw = 25 };

    public TovraStage() => Turntable.Add(_lens);

    protected override bool IsEmpty => _model.Node is null;

    protected override void OnCreate()
    {
        base.OnCreate();
        Own(_model);
    }

    /// <summary>The same one again stays as it stands; none empties the stage.</summary>
    public void Show(EquipmentData? tovra) =>
        _model.Want(tovra?.Bundle ?? "", tovra?.ModelName ?? "", new AsyncData { Parent = _lens }, Fit, _model.Clear);

    /// <summary>An effect on the model and rays behind it, if one is there.</summary>
    public void Play(string effect)
    {
        if (IsEmpty) return;
        this.Spawn(AssetBundleID.EFFECT, effect, new AsyncData { Position = Turntable.Position });
        HasRays = true;
        // Not on the stage itself: a turn ends its routines.
        Title.Later(RAY_TIME, () => HasRays = false, evenHidden: true);
    }

    void Fit(Node model)
    {
        if (model.All<Model>() is not [{ Asset: { } asset }, ..])
        {
            _model.Clear();
            return;
        }
        var size = Vector3.Max(asset.Max - asset.Min, new(0.01f));
        var scale = Math.Min(HEIGHT / size.Y, LENGTH / Math.Max(size.X, size.Z));
        model.LocalPosition = new(0, -asset.Min.Y, 0);
        model.LocalRotation = Quaternion.Identity;
        model.LocalScale = Vector3.One;
        _lens.LocalScale = new(scale);
        model.Get<TovraItem>()?.PlayAnimation(TovraAnimation.Idle01);
        Redraw();
    }
}
