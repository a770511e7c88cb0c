using System.Numerics;
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.ItemWindows;

/// <summary>A stage for a companion. The model is scaled until it fills the room, however small it is.</summary>
public sealed class TovraStage : FigureStage
{
    /// <summary>The room on the stage, which the model fills either in height or in length.</summary>
    const float HEIGHT = 1.9f, LENGTH = 3;

    /// <summary>Seconds for which rays stand behind the model.</summary>
    const double RAY_TIME = 1.5;

    readonly Spawned _model = new();

    /// <summary>Scales the model, and turns it further to the side than people stand.</summary>
    readonly Node _lens = new("lens") { Yaw = 25 };

    public TovraStage() => Turntable.Add(_lens);

    protected override bool IsEmpty => _model.Node is null;

    protected override void OnCreate()
    {
        base.OnCreate();
        Own(_model);
    }

    /// <summary>Puts a tovra on the stage; none empties it. A tovra that is there already stays as it stands.</summary>
    public void Show(EquipmentData? tovra) =>
        _model.Want(tovra?.Bundle ?? "", tovra?.ModelName ?? "", new AsyncData { Parent = _lens }, Fit, _model.Clear);

    /// <summary>Plays an effect on the model, with rays behind it. Does nothing on an empty stage.</summary>
    public void Play(string effect)
    {
        if (IsEmpty) return;
        this.Spawn(AssetBundleID.EFFECT, effect, new AsyncData { Position = Turntable.Position });
        HasRays = true;
        // The title counts the time, because turning the figure ends the routines of the stage.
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
