namespace Talveria.Realm;

/// <summary>Shows the followed quest below the minimap once the first steps, which use the same panel, are over.</summary>
sealed class QuestGuide : Answers
{
    /// <summary>The ids of tips: open the map, warp to another map first, or read the story of a quest without a place.</summary>
    public const int MAP_TIP = 108;
    const int WARP_TIP = 109, STORY_TIP = 110;

    /// <summary>The quest that each client shows, and its total progress when it was sent.</summary>
    readonly Dictionary<Session, (int Quest, int Progress)> _shown = [];

    public QuestGuide(PracticeRealm realm) : base(realm)
    {
        OnEntered(ForgetLastSent);
        OnLeft(ForgetLastSent);
        OnLanguageChanged(player =>
        {
            ForgetLastSent(player);
            Show(player);
        });
    }

    /// <summary>The quest that has the flag in the quest window; null during the first steps.</summary>
    public static Errand? FollowedQuest(Session player) => TutorialAnswers.IsFinished(player) ? QuestAnswers.ActiveQuests(player).FirstOrDefault() : null;

    /// <summary>Whether a quest is shown below the minimap, where its reward can be claimed.</summary>
    public bool Shows(Session player, Errand errand) => FollowedQuest(player) == errand && !Realm.Get<EventMaps>().IsOnMatchMap(player);

    /// <summary>Makes <see cref="Show"/> send the quest again, even if it has not changed.</summary>
    public void ForgetLastSent(Session player) => _shown.Remove(player);

    public void Show(Session player)
    {
        var errand = FollowedQuest(player);
        var now = errand is null ? default : (errand.Quest, errand.Amounts.Values.Sum());
        if (now == _shown.GetValueOrDefault(player)) return;
        _shown[player] = now;
        // The panel is in use for a first step.
        if (TutorialAnswers.ActiveSteps(player).Any()) return;
        Realm.Get<TutorialAnswers>().SendTask(player, errand, errand is null ? "" : Quest.Of(errand.Quest).Name);
    }

    /// <summary>Handles the quest's button: claims the reward, or shows a tip on how to find the next step.</summary>
    public void HandleButton(Session player, Errand errand)
    {
        if (errand.CurrentStep() is not { } step) Realm.Get<QuestAnswers>().Claim(player, errand);
        else if (step.NextPlaceFor(player).Map is not { } map) TutorialAnswers.SendTip(player, STORY_TIP, "BarDock/Quests");
        else TutorialAnswers.SendTip(player, map == player.Character.World ? MAP_TIP : WARP_TIP, "BarDock/Map");
    }
}
