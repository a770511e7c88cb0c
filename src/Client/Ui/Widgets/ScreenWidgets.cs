namespace Talveria.Client.Ui;

/// <summary>Quits the game after a confirmation.</summary>
public class UIExitButton : Button
{
    public UIExitButton() : base(Icon.Power) => Clicked = () => PopUp.Ask(this, Question(AppHelper.Quit));

    public static PopUpData Question(Action quit) => new()
    {
        TypePopUp = PopUpType.FULL, Title = T(276, "Quit the game"), Accept = T("Quit"), OnAccept = quit,
        Content = AppHelper.HostsOthers() ? T("Others still play in your practice realm, and it ends with your game. Do you want to quit all the same?")
            : T(2307, "Do you really want to leave the game?"),
    };
}

/// <summary>A message that grows when it appears and then shrinks to its normal size. Only the gallery shows it.</summary>
public sealed class UIGlobalMessage : Label
{
    const float TOLERANCE = 0.001f;

    bool _hasGrown;

    [Gallery]
    static UIGlobalMessage Sample() => new()
    {
        Text = "The Ghost Tide rises", Animate = true, MaxScale = 1.2f, Look = Look.BossName.OnScene, Place = Place.On(Corner.Centre),
    };

    public UIGlobalMessage() => OwnLayer = true;

    public bool Animate { get; init; }
    public float ScaleSpeed { get; init; } = 1;
    public float MinScale { get; init; } = 0.5f;
    public float MaxScale { get; init; } = 1;

    protected override void OnEnable()
    {
        if (Animate)
        {
            Scale = MinScale;
            _hasGrown = false;
        }
    }

    protected override void OnUpdate()
    {
        var target = _hasGrown ? 1 : MaxScale;
        if (!Animate || Scale == target && _hasGrown) return;
        Scale += (target - Scale) * Math.Clamp(ScaleSpeed * (float)Game.Clock.Delta, 0, 1);
        // Each step is a fraction of the rest, so the scale alone would never reach the target.
        if (Math.Abs(target - Scale) > TOLERANCE) return;
        Scale = target;
        _hasGrown = true;
    }
}
