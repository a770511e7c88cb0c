using Talveria.Client.Quests;

namespace Talveria.Realm;

/// <summary>
/// Leads a newcomer step by step, with lessons and tips. Players who run ahead find the steps done; those who want no hints keep the steps.
/// </summary>
sealed class TutorialAnswers : Answers
{
    const byte DONE = 0, NOT_YET = 1;

    /// <summary>The lesson with which a newcomer begins.</summary>
    const int WELCOME = 1;

    /// <summary>The texts of two tips: that a reward waits, and where the quests are.</summary>
    const int CLAIM_TIP = 106, QUESTS_TIP = 107;

    /// <summary>The level at which a player has left the first steps behind, done or not.</summary>
    const int OUTGROWN = 20;

    /// <summary>After the number of a text, a packet holds the words for a game that lacks it.</summary>
    const string NO_WORDS = "";

    /// <summary>A row of FirstSteps.txt.</summary>
    sealed record FirstStep(int Id, Caption Title, int Tip, string Control, int Lesson, long Experience, Thing[] Rewards);

    public sealed class Road
    {
        public bool HasBegun { get; set; }

        /// <summary>The steps that are still to take; the first one shows.</summary>
        public List<Errand> Ahead { get; set; } = [];
    }

    static readonly List<FirstStep> s_steps = Catalogue.Read<FirstStep>("FirstSteps");

    /// <summary>The lessons, with the ids of their texts.</summary>
    static readonly (int Title, int[] Pages)[] s_lessons = [(1, [2, 3]), (4, [5, 6]), (7, [8, 9]), (10, [11]), (12, [13]), (14, [15])];

    /// <summary>The lesson that a player has open.</summary>
    readonly Dictionary<Session, int> _lessons = [];

    public TutorialAnswers(PracticeRealm realm) : base(realm)
    {
        Entered(player =>
        {
            var isNewcomer = !player.Character.Kept<Road>().HasBegun && !player.Account.IsTaught && !QuestGuide.IsGrownUp(player);
            if (player.Entries == 1 && isNewcomer) Begin(player, 1);
            else if (Current(player) is not null) SendStep(player);
        });
        Left(player => _lessons.Remove(player));
        Translated(player => { if (Current(player) is not null) SendStep(player); });
        // #hero gives a player all that the game has, so the first steps end.
        Hero(End, Turn.Last);
        Done(Count);
        On(PacketCode.TUTORIAL_QUEST_CLICK, (player, packet) =>
        {
            var id = packet.GetInt32();
            var result = DONE;
            if (Current(player) is { } step && step.Quest == id) Act(player, step);
            else if (QuestGuide.Followed(player) is { } quest && quest.Quest == id) Realm.Get<QuestGuide>().Act(player, quest);
            else result = NOT_YET;
            player.Send(PacketCode.TUTORIAL_QUEST_CLICK, result);
        });
        OnAccount(PacketCode.TUTORIAL, (player, packet) =>
        {
            var lesson = packet.GetInt32();
            var wantsNoHints = packet.GetBool();
            player.Account.IsTaught |= wantsNoHints;
            // The game also tells when a lesson closes to make way for the next, which is still open.
            if (_lessons.GetValueOrDefault(player) != lesson) return;
            _lessons.Remove(player);
            if (player.IsPlaying && !player.Account.IsTaught) Hint(player);
        });
        Command("tutorial", T("[number]: teaches you one of the first lessons"), (player, words) =>
            Teach(player, words.Number(0, 1, s_lessons.Length, standard: 1)));
        Command("steps", T("[number]: leads you as a newcomer, from that step on"), (player, words) =>
        {
            var first = words.Number(0, 1, s_steps.Count, standard: 1);
            player.Account.IsTaught = false;
            Begin(player, first);
        });
    }

    public static IEnumerable<Errand> UnderWay(Session player) => player.Character.Kept<Road>().Ahead.Take(1);

    /// <summary>Whether a player has taken the first steps, with this character or an earlier one.</summary>
    public static bool IsThrough(Session player) =>
        player.Character.Kept<Road>() is { Ahead: [] } road && (road.HasBegun || player.Account.IsTaught);

    public static Caption? TitleOf(int id) => s_steps.Find(step => step.Id == id)?.Title;

    static Errand? Current(Session player) => UnderWay(player).FirstOrDefault();
    static FirstStep StepOf(Errand errand) => s_steps.First(step => step.Id == errand.Quest);

    void Begin(Session player, int first)
    {
        var road = player.Character.Kept<Road>();
        road.HasBegun = true;
        road.Ahead = [.. s_steps.Skip(first - 1).Select(static step => new Errand(step.Id))];
        // A player who knows the game may have spent all points already, and would wait a whole level for more.
        if (StatAnswers.Spent(player.Character) > 0) road.Ahead.ForEach(static errand => errand.Count(new(Deed.STAT)));
        SendStep(player);
        if (first == 1) Teach(player, WELCOME);
    }

    void End(Session player)
    {
        player.Character.Kept<Road>().Ahead.Clear();
        SendStep(player);
    }

    void Count(Session player, Deed deed)
    {
        if (deed.Kind == Deed.LEVEL && player.Character.Level >= OUTGROWN && Current(player) is not null)
        {
            End(player);
            if (!player.Account.IsTaught) Hint(player);
        }
        // A prize that has been sold can no longer be put on, so the sale counts for that step.
        if (deed.Kind == Deed.SELL && Current(player)?.Next() is { Deed: Deed.WEAR }) deed = deed with { Kind = Deed.WEAR };
        foreach (var (place, errand) in player.Character.Kept<Road>().Ahead.Index())
        {
            // A deed counts for every step ahead, but only the first step shows.
            var news = errand.Count(deed);
            if (news.Count == 0 || place > 0) continue;
            foreach (var write in news) player.Send(PacketCode.TUTORIAL_QUEST_OBJECTIVE, write);
            if (errand.Next() is not null) continue;
            SendStep(player);
            if (player.Account.IsTaught) continue;
            if (StepOf(errand).Lesson is > 0 and var lesson) Teach(player, lesson);
            else Hint(player);
        }
    }

    /// <summary>Answers the button of a step: it pays for one that is done, and else hints at how it is done.</summary>
    void Act(Session player, Errand errand)
    {
        if (errand.Next() is not null)
        {
            Hint(player);
            return;
        }
        var step = StepOf(errand);
        if (!player.RewardOrExplain(step.Rewards)) return;
        var ahead = player.Character.Kept<Road>().Ahead;
        ahead.Remove(errand);
        // The experience comes after this: it may bring a quest, which sending the step would hide for a moment.
        SendStep(player);
        Sheet.Gain(player, step.Experience);
        // To the player a first step is a quest like any other.
        player.Did(Deed.QUEST, errand.Quest);
        if (player.Account.IsTaught) return;
        // A player who still has a lesson open gets the hint after it. After the last step no hints follow, so its hint cannot wait.
        var isLast = ahead is [];
        if (isLast || !_lessons.ContainsKey(player)) Hint(player);
        player.Account.IsTaught = isLast;
    }

    void SendStep(Session player)
    {
        var errand = Current(player);
        SendTask(player, errand, errand is null ? "" : StepOf(errand).Title);
        Realm.Get<QuestGuide>().Forget(player);
        Realm.Get<QuestSigns>().Show(player);
    }

    /// <summary>Shows an errand under the corner map, or nothing.</summary>
    public void SendTask(Session player, Errand? errand, Caption title)
    {
        // During a match, the aim of the match is shown there.
        if (Realm.Get<Grounds>().IsAtMatch(player)) errand = null;
        player.Send(PacketCode.TUTORIAL_QUEST_STATE, packet =>
        {
            packet.AddBool(errand is not null);
            if (errand is not null) errand.Write(packet.AddInt32(errand.Quest).AddUInt8(UITutorialQuest.IN_PROGRESS).AddString(title));
        });
        // A finished errand takes two messages, for the game reads the title only from one about an errand in progress.
        if (errand is not null && errand.Next() is null)
            player.Send(PacketCode.TUTORIAL_QUEST_STATE, packet => packet.AddBool(true).AddInt32(errand.Quest).AddUInt8(UITutorialQuest.COMPLETED));
    }

    static void Hint(Session player)
    {
        if (Current(player) is not { } errand)
        {
            if (QuestGuide.Followed(player) is not null) SendTip(player, QUESTS_TIP, "BarDock/Quests");
        }
        else if (errand.Next() is not { } chore) SendTip(player, CLAIM_TIP, "UITutorialQuest/_selectButton");
        // A newcomer walks to another map. The large map marks the gate that leads there.
        else if (chore.PlaceFor(player).Map is { } map && map != player.Character.World) SendTip(player, QuestGuide.MAP_TIP, "BarDock/Map");
        else SendTip(player, StepOf(errand).Tip, StepOf(errand).Control);
    }

    /// <summary>Shows a tip beside a control.</summary>
    public static void SendTip(Session player, int text, string control) => player.Send(PacketCode.TUTORIAL_TIP, packet =>
    {
        packet.AddString(control);
        // The tip stands right beside the control, without a shift.
        packet.AddFloat(0).AddFloat(0);
        // The number of the text is also the id of the tip.
        packet.AddInt32(text).AddInt32(text).AddString(NO_WORDS);
    });

    /// <summary>Opens a lesson.</summary>
    void Teach(Session player, int number)
    {
        var (title, pages) = s_lessons[number - 1];
        player.Send(PacketCode.TUTORIAL, packet =>
            packet.AddInt32(number).AddInt32(title).AddString(NO_WORDS)
                .AddList(pages, page => packet.AddInt32(page).AddString(NO_WORDS)));
        _lessons[player] = number;
    }
}
