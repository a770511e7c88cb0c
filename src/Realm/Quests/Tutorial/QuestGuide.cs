namespace Talveria.Realm;

/// <summary>After the first steps, their place under the corner map shows the quest that has the flag in the quest window.</summary>
sealed class QuestGuide : Answers
{
    /// <summary>The level at which the quests of the class begin.</summary>
    const int GROWN_UP = 150;

    /// <summary>
    /// The texts of the tips that tell the way: look at the map, warp to another map first, or read the story of a quest without a place.
    /// </summary>
    public const int MAP_TIP = 108;
    const int WARP_TIP = 109, STORY_TIP = 110;

    /// <summary>The quest that each player's game shows, and how many deeds of it.</summary>
    readonly Dictionary<Session, (int Quest, int Deeds)> _shown = [];

    public QuestGuide(PracticeRealm realm) : base(realm)
    {
        Entered(Forget);
        Left(Forget);
        Translated(player =>
        {
            Forget(player);
            Show(player);
        });
    }

    public static bool IsGrownUp(Session player) => player.Character.Level >= GROWN_UP;

    public static Errand? Followed(Session player) => TutorialAnswers.IsThrough(player) ? QuestAnswers.UnderWay(player).FirstOrDefault() : null;

    /// <summary>Whether a quest stands under the corner map, where its reward can be claimed once it is done.</summary>
    public bool Shows(Session player, Errand errand) => Followed(player) == errand && !Realm.Get<Grounds>().IsAtMatch(player);

    /// <summary>Lets the quest be sent again, because the game no longer shows it, or not as it should.</summary>
    public void Forget(Session player) => _shown.Remove(player);

    public void Show(Session player)
    {
        var errand = Followed(player);
        var now = errand is null ? default : (errand.Quest, errand.Amounts.Values.Sum());
        if (now == _shown.GetValueOrDefault(player)) return;
        _shown[player] = now;
        // A first step stands there already.
        if (TutorialAnswers.UnderWay(player).Any()) return;
        Realm.Get<TutorialAnswers>().SendTask(player, errand, errand is null ? "" : Quest.Of(errand.Quest).Name);
    }

    /// <summary>Answers the button beside a quest: it pays for one that is done, and else tells the way.</summary>
    public void Act(Session player, Errand errand)
    {
        if (errand.Next() is not { } chore) Realm.Get<QuestAnswers>().Claim(player, errand);
        else if (chore.PlaceFor(player).Map is not { } map) TutorialAnswers.SendTip(player, STORY_TIP, "BarDock/Quests");
        else TutorialAnswers.SendTip(player, map == player.Character.World ? MAP_TIP : WARP_TIP, "BarDock/Map");
    }
}
