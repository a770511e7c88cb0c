namespace Talveria.Client.Ui;

/// <summary>Ends the game, if the player means it.</summary>
public class UIExitButton : Button
{
    public UIExitButton() : base(Icon.Power) => Clicked = static () =>
        PopUp.Show(new PopUpData
        {
            TypePopUp = PopUpType.FULL, Title = T(276, "Quit the game"), Content = T(2307, "Do you really want to leave the game?"), OnAccept = AppHelper.Quit,
        });
}

/// <summary>A message in the middle of everything, which swells when it comes and then settles.</summary>
public sealed class UIGlobalMessage : Label
{
    const float NEAR = 0.001f;

    bool _hasSwollen;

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
        if (Animate) (Scale, _hasSwollen) = (MinScale, false);
    }

    protected override void OnUpdate()
    {
        var target = _hasSwollen ? 1 : MaxScale;
        if (!Animate || Scale == target && _hasSwollen) return;
        Scale += (target - Scale) * Math.Clamp(ScaleSpeed * (float)Game.Clock.Delta, 0, 1);
        // Fractions alone would never arrive.
        if (Math.Abs(target - Scale) > NEAR) return;
        Scale = target;
        _hasSwollen = true;
    }
}

/// <summary>What the help tells about; the parts of a topic are its pages.</summary>
public static class HelpTopic
{
    public const int BASICS = 1, FIGHTING = 2, CHARACTER = 3, SKILLS = 4, ITEMS = 5, QUESTS = 6, TRAVEL = 7, CRAFTS = 8;
    public const int PEOPLE = 9, EVENTS = 10, MARKET = 11, HUNTING = 12, KEYS = 13, SHOP = 14;
}

/// <summary>Opens the help on what a window shows just now. It is there only where help exists.</summary>
public sealed class UIHelp : Button
{
    int _helpPartID;

    public UIHelp(int helpID = -1, int part = 0) : base(Icon.Question)
    {
        (Topic, _helpPartID) = (helpID, part);
        Clicked = () => Channels.OpenHelp.Invoke(Topic, _helpPartID);
    }

    /// <summary>One of <see cref="HelpTopic"/>.</summary>
    public int Topic { get; }

    bool IsAvailable => DatabaseManager.GetTutorialState(Topic);

    protected override void OnCreate() => Visible = IsAvailable;

    /// <summary>Chooses the part that belongs to a tab; 0 or less for none.</summary>
    public void SetPartID(int id)
    {
        _helpPartID = Math.Max(0, id);
        Visible = IsAvailable && id > 0;
    }
}
