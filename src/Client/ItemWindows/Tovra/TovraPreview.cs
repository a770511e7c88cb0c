using System.Numerics;
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.ItemWindows;

/// <summary>A preview of a tovra's model, scaled to fill the stage.</summary>
public sealed class TovraPreview : CharacterPreview
{
    /// <summary>The size that the model is scaled to, either in height or in length.</summary>
    const float HEIGHT = 1.9f, LENGTH = 3;

    /// <summary>Seconds for which an effect shows rays behind the model.</summary>
    const double RAY_TIME = 1.5;

    readonly SpawnedObject _model = new();

    /// <summary>Scales the model, and turns it further to the side than a character.</summary>
    readonly Node _modelParent = new("model parent") { Yaw = 25 };

    public TovraPreview() => Turntable.Add(_modelParent);

    protected override bool IsEmpty => _model.Node is null;

    protected override void OnCreate()
    {
        base.OnCreate();
        Own(_model);
    }

    /// <summary>Shows a tovra's model, or nothing for null. A model that is already shown is not reloaded.</summary>
    public void Show(EquipmentData? tovra) =>
        _model.Load(tovra?.Bundle ?? "", tovra?.ModelName ?? "", new AsyncData { Parent = _modelParent }, Fit);

    /// <summary>Plays an effect on the model, with rays behind it. Does nothing on an empty stage.</summary>
    public void Play(string effect)
    {
        if (IsEmpty) return;
        this.Spawn(AssetBundleID.EFFECT, effect, new AsyncData { Position = Turntable.Position });
        HasRays = true;
        Later(RAY_TIME, () => HasRays = false, evenHidden: true);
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
        _modelParent.LocalScale = new(scale);
        model.Get<TovraItem>()?.PlayAnimation(TovraAnimation.Idle01);
        Redraw();
    }
}
