namespace Talveria.Client.Ui;

/// <summary>The ids of the help topics. The parts of a topic are its pages.</summary>
public static class HelpTopic
{
    public const int BASICS = 1, FIGHTING = 2, CHARACTER = 3, SKILLS = 4, ITEMS = 5, QUESTS = 6, TRAVEL = 7, CRAFTS = 8;
    public const int PEOPLE = 9, EVENTS = 10, MARKET = 11, HUNTING = 12, KEYS = 13, SHOP = 14;
}

/// <summary>Opens the help page for the current content of a window. Hidden if there is none.</summary>
public sealed class UIHelp : Button
{
    int _helpPartID;

    /// <param name="part">The page, from 1; 0 opens the first.</param>
    public UIHelp(int helpID, int part = 0) : base(Icon.Question)
    {
        Topic = helpID;
        _helpPartID = part;
        Clicked = () => Channels.OpenHelp.Invoke(Topic, _helpPartID);
    }

    /// <summary>One of <see cref="HelpTopic"/>.</summary>
    public int Topic { get; }

    bool IsAvailable => DatabaseManager.GetTutorialState(Topic);

    protected override void OnCreate() => Visible = IsAvailable;

    /// <summary>Selects the part for a tab. 0 or less hides the button.</summary>
    public void SetPartID(int id)
    {
        _helpPartID = Math.Max(0, id);
        Visible = IsAvailable && id > 0;
    }
}
