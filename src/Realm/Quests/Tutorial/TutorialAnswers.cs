using Talveria.Client.Quests;

namespace Talveria.Realm;

/// <summary>
/// Guides a new player through the first steps, with lessons and tips. Later steps count progress early. Disabling hints keeps the steps.
/// </summary>
sealed class TutorialAnswers : Answers
{
    const byte DONE = 0, NOT_YET = 1;

    const int WELCOME_LESSON = 1;

    /// <summary>The ids of two tips: that a reward can be claimed, and where the quests are.</summary>
    const int CLAIM_TIP = 106, QUESTS_TIP = 107;

    /// <summary>The level at which the first steps end, even if they are not done.</summary>
    const int OUTGROWN = 20;

    /// <summary>A packet has a fallback after the id of each text. The client has all these texts, so it needs none.</summary>
    const string NO_FALLBACK = "";

    /// <summary>A row of FirstSteps.txt.</summary>
    sealed record FirstStep(int Id, Caption Title, int Tip, string Control, int Lesson, long Experience, Thing[] Rewards);

    public sealed class Road
    {
        public bool HasBegun { get; set; }

        /// <summary>The steps that are left. Only the first one is shown.</summary>
        public List<Errand> Ahead { get; set; } = [];
    }

    static readonly List<FirstStep> s_steps = Catalogue.Read<FirstStep>("FirstSteps");

    /// <summary>The text ids of each lesson.</summary>
    static readonly (int Title, int[] Pages)[] s_lessons = [(1, [2, 3]), (4, [5, 6]), (7, [8, 9]), (10, [11]), (12, [13]), (14, [15])];

    /// <summary>The lesson that each player has open.</summary>
    readonly Dictionary<Session, int> _openLessons = [];

    public TutorialAnswers(PracticeRealm realm) : base(realm)
    {
        OnEntered(player =>
        {
            var road = player.Character.GetSaved<Road>();
            // A bought character may be too strong for the first steps.
            road.HasBegun |= player.Character.Level >= OUTGROWN;
            if (player.Entries == 1 && !road.HasBegun && !player.Account.IsTaught) Begin(player, 1);
            else if (Current(player) is not null) SendStep(player);
        });
        OnLeft(player => _openLessons.Remove(player));
        OnLanguageChanged(player => { if (Current(player) is not null) SendStep(player); });
        // A character that #hero has given everything needs no tutorial.
        OnHeroCommand(End, HookOrder.Last);
        OnDeed(Count);
        On(PacketCode.TUTORIAL_QUEST_CLICK, (player, packet) =>
        {
            var id = packet.GetInt32();
            var result = DONE;
            if (Current(player) is { } step && step.Quest == id) Act(player, step);
            else if (QuestGuide.FollowedQuest(player) is { } quest && quest.Quest == id) Realm.Get<QuestGuide>().HandleButton(player, quest);
            else result = NOT_YET;
            player.Send(PacketCode.TUTORIAL_QUEST_CLICK, result);
        });
        On(PacketCode.TUTORIAL, (player, packet) =>
        {
            var lesson = packet.GetInt32();
            var wantsNoHints = packet.GetBool();
            player.Account.IsTaught |= wantsNoHints;
            // The client also reports a lesson that was replaced by the next one, which is still open.
            if (_openLessons.GetValueOrDefault(player) != lesson) return;
            _openLessons.Remove(player);
            if (!player.Account.IsTaught) Hint(player);
        });
        Command("tutorial", T("[number]: teaches you one of the first lessons"), (player, words) =>
            Teach(player, words.Number(0, 1, s_lessons.Length, defaultValue: 1)));
        Command("steps", T("[number]: leads you as a newcomer, from that step on"), (player, words) =>
        {
            var first = words.Number(0, 1, s_steps.Count, defaultValue: 1);
            player.Account.IsTaught = false;
            Begin(player, first);
        });
    }

    public static IEnumerable<Errand> ActiveSteps(Session player) => player.Character.GetSaved<Road>().Ahead.Take(1);

    /// <summary>Whether the first steps are over, or were skipped because the player knows the game.</summary>
    public static bool IsFinished(Session player) =>
        player.Character.GetSaved<Road>() is { Ahead: [] } road && (road.HasBegun || player.Account.IsTaught);

    public static Caption? TitleOf(int id) => s_steps.Find(step => step.Id == id)?.Title;

    static Errand? Current(Session player) => ActiveSteps(player).FirstOrDefault();
    static FirstStep StepOf(Errand errand) => s_steps.First(step => step.Id == errand.Quest);

    void Begin(Session player, int first)
    {
        var road = player.Character.GetSaved<Road>();
        road.HasBegun = true;
        road.Ahead = [.. s_steps.Skip(first - 1).Select(static step => new Errand(step.Id))];
        // The last step asks for a spent stat point. A player who has spent all of them would have to gain a level first.
        if (StatAnswers.SpentPoints(player.Character) > 0) road.Ahead.ForEach(static errand => errand.Count(new(Deed.STAT)));
        SendStep(player);
        if (first == 1) Teach(player, WELCOME_LESSON);
    }

    void End(Session player)
    {
        player.Character.GetSaved<Road>().Ahead.Clear();
        SendStep(player);
    }

    void Count(Session player, Deed deed)
    {
        if (deed.Kind == Deed.LEVEL && player.Character.Level >= OUTGROWN && Current(player) is not null)
        {
            // The account's next character can still do the steps, because this one has missed some of their rewards.
            End(player);
            if (!player.Account.IsTaught) Hint(player);
        }
        // The reward ring can't be put on after it was sold, so selling it completes that step, too.
        if (deed.Kind == Deed.SELL && Current(player)?.CurrentStep() is { Deed: Deed.WEAR }) deed = deed with { Kind = Deed.WEAR };
        foreach (var (place, errand) in player.Character.GetSaved<Road>().Ahead.Index())
        {
            // A deed counts for all remaining steps, but only the first one is shown.
            var news = errand.Count(deed);
            if (news.Count == 0 || place > 0) continue;
            foreach (var write in news) player.Send(PacketCode.TUTORIAL_QUEST_OBJECTIVE, write);
            if (errand.CurrentStep() is not null) continue;
            SendStep(player);
            if (player.Account.IsTaught) continue;
            if (StepOf(errand).Lesson is > 0 and var lesson) Teach(player, lesson);
            else Hint(player);
        }
    }

    /// <summary>Handles the button of a step: claims the reward, or shows a hint if the step isn't done.</summary>
    void Act(Session player, Errand errand)
    {
        if (errand.CurrentStep() is not null)
        {
            Hint(player);
            return;
        }
        var step = StepOf(errand);
        if (!player.RewardOrExplain(step.Rewards)) return;
        var ahead = player.Character.GetSaved<Road>().Ahead;
        ahead.Remove(errand);
        // Sent before the experience, which may start a quest: SendStep would hide that for a moment.
        SendStep(player);
        CharacterSheet.GainExperience(player, step.Experience);
        // Achievements count a first step as a quest.
        player.Report(Deed.QUEST, errand.Quest);
        if (player.Account.IsTaught) return;
        // If a lesson is open, the hint follows when it closes. The last step ends all hints, so its own is shown now.
        var isLast = ahead is [];
        if (isLast || !_openLessons.ContainsKey(player)) Hint(player);
        player.Account.IsTaught = isLast;
    }

    void SendStep(Session player)
    {
        var errand = Current(player);
        SendTask(player, errand, errand is null ? "" : StepOf(errand).Title);
        Realm.Get<QuestGuide>().ForgetLastSent(player);
        Realm.Get<QuestMarks>().Show(player);
    }

    /// <summary>Shows a step or a quest below the minimap, or hides the panel if there is none.</summary>
    public void SendTask(Session player, Errand? errand, Caption title)
    {
        // A match shows its own objective there.
        if (Realm.Get<EventMaps>().IsOnMatchMap(player)) errand = null;
        player.Send(PacketCode.TUTORIAL_QUEST_STATE, packet =>
        {
            packet.AddBool(errand is not null);
            if (errand is not null) errand.Write(packet.AddInt32(errand.Quest).AddUInt8(UITutorialQuest.IN_PROGRESS).AddString(title));
        });
        // A finished errand needs two packets, because the client reads the title only from one in progress.
        if (errand is not null && errand.CurrentStep() is null)
            player.Send(PacketCode.TUTORIAL_QUEST_STATE, packet => packet.AddBool(true).AddInt32(errand.Quest).AddUInt8(UITutorialQuest.COMPLETED));
    }

    static void Hint(Session player)
    {
        if (Current(player) is not { } errand)
        {
            if (QuestGuide.FollowedQuest(player) is not null) SendTip(player, QUESTS_TIP, "BarDock/Quests");
        }
        else if (errand.CurrentStep() is not { } step) SendTip(player, CLAIM_TIP, "UITutorialQuest/_selectButton");
        // New players walk to other maps. The world map marks the gate.
        else if (step.NextPlaceFor(player).Map is { } map && map != player.Character.World) SendTip(player, QuestGuide.MAP_TIP, "BarDock/Map");
        else SendTip(player, StepOf(errand).Tip, StepOf(errand).Control);
    }

    public static void SendTip(Session player, int text, string control) => player.Send(PacketCode.TUTORIAL_TIP, packet =>
    {
        packet.AddString(control);
        // No offset from the default position beside the control.
        packet.AddFloat(0).AddFloat(0);
        // The text's id is also the id of the tip.
        packet.AddInt32(text).AddInt32(text).AddString(NO_FALLBACK);
    });

    void Teach(Session player, int number)
    {
        var (title, pages) = s_lessons[number - 1];
        player.Send(PacketCode.TUTORIAL, packet =>
            packet.AddInt32(number).AddInt32(title).AddString(NO_FALLBACK)
                .AddList(pages, page => packet.AddInt32(page).AddString(NO_FALLBACK)));
        _openLessons[player] = number;
    }
}
