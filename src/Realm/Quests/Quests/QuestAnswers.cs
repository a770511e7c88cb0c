using Talveria.Client.Items;
using Talveria.Client.Quests;
using static Talveria.Client.Quests.QuestState;

namespace Talveria.Realm;

/// <summary>A row of Quests.txt. A quest with a job is a class quest.</summary>
sealed record Quest(int Id, Caption Group, Caption Name, int Level, int RequiredQuest, byte Job, int Giver, long Experience, Thing[] Rewards, Caption Story)
{
    public static List<Quest> All { get; } = Catalogue.Read<Quest>("Quests");

    /// <summary>Whether the quest starts below its level, which is then its first objective.</summary>
    public bool StartsBelowLevel => QuestStep.ByQuest[Id].First().Deed == Deed.LEVEL;

    public static Quest Of(int id) => All.First(quest => quest.Id == id);
}

/// <summary>The quests of the quest window. They start automatically, count the player's deeds, and are rewarded once.</summary>
sealed partial class QuestAnswers : Answers
{
    /// <summary>The results of a request about a quest. The client shows no text for EXPLAINED, because a message box has told the reason.</summary>
    const byte DONE = 0, REFUSED = 1, EXPLAINED = 2;

    /// <summary>In NpcDialog.Quests.xml, the id of an NPC's thanks for a quest is this number plus the quest's id.</summary>
    public const int FIRST_THANKS = 2000;

    public sealed class Journal
    {
        public List<Errand> Errands { get; init; } = [];

        /// <summary>The quest that the player has selected to follow.</summary>
        public int Chosen { get; set; }

        /// <summary>The quest that was completed last. It comes before the chosen quest until the player chooses again.</summary>
        public int Finished { get; set; }
    }

    public QuestAnswers(PracticeRealm realm) : base(realm)
    {
        OnFirstEntered(static player =>
        {
            // Quests.txt may have changed since the last login.
            Postpone(player);
            foreach (var errand in ErrandsOf(player)) CatchUp(player, errand);
            Begin(player, isTold: false);
            // Marks the menu entry of the quest window.
            foreach (var errand in ErrandsOf(player).Where(static errand => errand.State == COMPLETED)) SendState(player, errand);
            if (HasClassQuestButton(player)) SendClassQuestButtons(player);
        });
        OnDeed(Count);
        OnHeroCommand(SendClassQuestButtons, HookOrder.Last);
        On(PacketCode.QUEST_LIST, static (player, _) => SendList(player));
        On(PacketCode.QUEST_DATA, (player, packet) =>
        {
            var id = packet.GetInt32();
            Choose(player, id);
            SendData(player, id);
        });
        On(PacketCode.QUEST_CLAIM, (player, packet) => Answer(player, PacketCode.QUEST_CLAIM, packet.GetInt32(), Claim));
        On(PacketCode.QUEST_CANCEL, (player, packet) => Answer(player, PacketCode.QUEST_CANCEL, packet.GetInt32(), Cancel));
        HandleClassQuests();
        Command("deed", T("kind id count: counts as done, such as kill 0 12, loot 7183 500 or minute 0 30"), static (player, words) =>
            player.Report(words.Word(0), words.Number(1, 0, int.MaxValue), words.Number(2, 1, 1_000_000)));
    }

    /// <summary>The quests that a player has started and not yet claimed. The first one has the flag in the quest window.</summary>
    public static IEnumerable<Errand> ActiveQuests(Session player) =>
        from errand in ErrandsOf(player)
        where errand.State is IN_PROGRESS or COMPLETED
        let quest = Quest.Of(errand.Quest)
        let journal = player.Character.GetSaved<Journal>()
        // Class quests come first for high-level players, and last for others.
        let isTimely = (quest.Job != 0) == (player.Character.Level >= CLASS_QUEST_LEVEL)
        // False sorts before true: the last completed quest, the chosen quest, other completed quests, then timely quests.
        orderby errand.State != COMPLETED || errand.Quest != journal.Finished,
            errand.Quest != journal.Chosen,
            errand.State != COMPLETED,
            !isTimely,
            quest.Job,
            quest.Level
        select errand;

    /// <summary>A player's quests. Of the class quests, only the one that leads to the next tier is included.</summary>
    static List<Errand> ErrandsOf(Session player) => player.Character.GetSaved<Journal>().Errands
        .FindAll(errand => Quest.All.Exists(quest => quest.Id == errand.Quest && (quest.Job == 0 || LeadsToNextTier(player, quest))));

    static Errand ErrandOf(Session player, Quest quest) =>
        ErrandsOf(player).Find(errand => errand.Quest == quest.Id) ?? new(quest.Id) { State = HasOutgrown(player, quest) ? CLAIMED : NONE };

    /// <summary>
    /// Removes quests in progress if the player has neither reached their level nor claimed the quest before them. They start again later.
    /// </summary>
    static void Postpone(Session player)
    {
        var early = ErrandsOf(player).FindAll(IsEarly);
        player.Character.GetSaved<Journal>().Errands.RemoveAll(early.Contains);

        bool IsEarly(Errand errand)
        {
            if (errand.State != IN_PROGRESS) return false;
            if (Quest.Of(errand.Quest) is not { Job: 0, RequiredQuest: not 0 } quest) return false;
            return quest.Level > player.Character.Level && ErrandOf(player, Quest.Of(quest.RequiredQuest)).State != CLAIMED;
        }
    }

    /// <summary>Starts every quest whose requirements are met, except class quests, which the player has to accept.</summary>
    static void Begin(Session player, bool isTold)
    {
        foreach (var quest in Quest.All)
        {
            if (quest.Job != 0) continue;
            if (!quest.StartsBelowLevel && quest.Level > player.Character.Level) continue;
            if (ErrandOf(player, quest).State != NONE) continue;
            if (quest.RequiredQuest == 0 || ErrandOf(player, Quest.Of(quest.RequiredQuest)).State == CLAIMED) Begin(player, quest, isTold);
        }
    }

    static void Begin(Session player, Quest quest, bool isTold)
    {
        var followed = ActiveQuests(player).FirstOrDefault();
        var errand = new Errand(quest.Id) { State = IN_PROGRESS };
        var journal = player.Character.GetSaved<Journal>();
        journal.Errands.RemoveAll(former => former.Quest == quest.Id);
        journal.Errands.Add(errand);
        // The player has accepted the class quest.
        if (quest.Job != 0) journal.Chosen = quest.Id;
        CatchUp(player, errand);
        if (!isTold) return;
        SendNews(player, errand);
        SendMovedFlag(player, followed, errand);
    }

    /// <summary>Counts the player's current map and level, which may complete the quest.</summary>
    static void CatchUp(Session player, Errand errand)
    {
        errand.Count(new(Deed.VISIT, player.Character.World));
        errand.Count(new(Deed.LEVEL, player.Character.Level));
        if (errand.State == IN_PROGRESS && errand.CurrentStep() is null) errand.State = COMPLETED;
    }

    void Count(Session player, Deed deed)
    {
        foreach (var errand in ErrandsOf(player).Where(static errand => errand.State is IN_PROGRESS or CANCELLED)) Count(player, errand, deed);
        if (deed.Kind is not (Deed.LEVEL or Deed.CLASS or Deed.QUEST)) return;
        // The current quest keeps the flag when a new level starts other quests.
        if (deed.Kind == Deed.LEVEL && ActiveQuests(player).FirstOrDefault() is { State: IN_PROGRESS } current)
            player.Character.GetSaved<Journal>().Chosen = current.Quest;
        Begin(player, isTold: true);
        SendClassQuestButtons(player);
        Realm.Get<QuestMarks>().Show(player);
    }

    void Count(Session player, Errand errand, Deed deed)
    {
        var quest = Quest.Of(errand.Quest);
        if (errand.State == CANCELLED && deed.Kind == Deed.TALK && deed.Id == quest.Giver)
            SetState(player, errand, IN_PROGRESS, T("You have taken up \"{0}\" again.", quest.Name));
        if (errand.State != IN_PROGRESS) return;
        var news = errand.Count(deed);
        if (news is []) return;
        foreach (var write in news) player.Send(PacketCode.QUEST_OBJECTIVE, packet => write(packet.AddInt32(quest.Id)));
        if (errand.CurrentStep() is not null)
        {
            Realm.Get<QuestMarks>().Show(player);
            return;
        }
        SetState(player, errand, COMPLETED);
        player.Tell(Realm.Get<QuestGuide>().Shows(player, errand)
            ? T("\"{0}\" is done. Claim your reward under the corner map.", quest.Name) : T("\"{0}\" is done. Press J for your reward.", quest.Name));
    }

    /// <summary>Moves the flag to the quest that the player has selected in the window.</summary>
    void Choose(Session player, int id)
    {
        var underWay = ActiveQuests(player).ToList();
        var place = underWay.FindIndex(errand => errand.Quest == id);
        // Only active quests can have the flag. The first one has it already.
        if (place <= 0) return;
        var journal = player.Character.GetSaved<Journal>();
        journal.Chosen = id;
        journal.Finished = 0;
        SendState(player, underWay[0]);
        SendState(player, underWay[place]);
        Realm.Get<QuestMarks>().Show(player);
    }

    void SetState(Session player, Errand errand, QuestState state, Caption line = default)
    {
        var followed = ActiveQuests(player).FirstOrDefault();
        errand.State = state;
        var journal = player.Character.GetSaved<Journal>();
        if (state == COMPLETED) journal.Finished = errand.Quest;
        // After a claim, another completed quest comes first.
        if (state == CLAIMED) journal.Finished = ErrandsOf(player).Find(static other => other.State == COMPLETED)?.Quest ?? 0;
        SendNews(player, errand);
        // After a claim the whole list is sent.
        if (state != CLAIMED) SendMovedFlag(player, followed, errand);
        if (!line.IsEmpty) player.Tell(line);
        if (Quest.Of(errand.Quest).Job != 0) SendClassQuestButtons(player);
        Realm.Get<QuestMarks>().Show(player);
    }

    static void Answer(Session player, ushort code, int id, Func<Session, Errand, byte> act)
    {
        var result = ErrandsOf(player).Find(errand => errand.Quest == id) is { } errand ? act(player, errand) : REFUSED;
        player.Send(code, packet => packet.AddInt32(id).AddUInt8(result));
    }

    public byte Claim(Session player, Errand errand)
    {
        var quest = Quest.Of(errand.Quest);
        if (errand.State != COMPLETED) return REFUSED;
        if (!player.RewardOrExplain(quest.Rewards)) return EXPLAINED;
        SetState(player, errand, CLAIMED);
        if (quest.Job != 0) Advance(player, quest);
        // Starts the next quest before the experience is added: if that brings a new level, the current quest keeps the flag.
        player.Report(Deed.QUEST, quest.Id);
        CharacterSheet.GainExperience(player, quest.Experience);
        SendList(player);
        return DONE;
    }

    /// <summary>Cancels a quest. Its progress is kept.</summary>
    byte Cancel(Session player, Errand errand)
    {
        if (errand.State != IN_PROGRESS) return REFUSED;
        SetState(player, errand, CANCELLED);
        return DONE;
    }

    // Packets to the client

    static byte ColorOf(QuestState state) =>
        state switch { IN_PROGRESS => ItemColorType.COMMON, COMPLETED => ItemColorType.EXCELLENT, _ => ItemColorType.DISABLED };

    static bool IsActive(Session player, int quest) => ActiveQuests(player).FirstOrDefault()?.Quest == quest;

    static OutPacket AddState(OutPacket packet, QuestState state)
    {
        var mayCancel = state == IN_PROGRESS;
        var mayClaim = state == COMPLETED;
        return packet.AddUInt8((byte)state).AddBool(mayCancel).AddBool(mayClaim);
    }

    static void SendState(Session player, Errand errand)
    {
        const int NO_REPLACED_QUEST = 0;

        player.Send(PacketCode.QUEST_STATE, packet =>
            AddState(packet.AddInt32(errand.Quest), errand.State).AddUInt8(ColorOf(errand.State)).AddBool(IsActive(player, errand.Quest))
                .AddInt32(NO_REPLACED_QUEST));
    }

    /// <summary>
    /// Sends a quest's new state and its details, whose story ends with the next step. The client must not request them itself, because
    /// <see cref="Choose"/> would take that for a selection.
    /// </summary>
    static void SendNews(Session player, Errand errand)
    {
        SendState(player, errand);
        SendData(player, errand.Quest);
    }

    /// <summary>Sends the state of the other quests that have lost or got the flag through a change.</summary>
    /// <param name="followed">The quest that had the flag before.</param>
    static void SendMovedFlag(Session player, Errand? followed, Errand changed)
    {
        var next = ActiveQuests(player).FirstOrDefault();
        if (next == followed) return;
        foreach (var other in new[] { followed, next }.OfType<Errand>().Where(other => other != changed)) SendState(player, other);
    }

    static void SendList(Session player) => player.Send(PacketCode.QUEST_LIST, packet =>
    {
        var groups = Quest.All.Where(quest => IsFor(player, quest)).GroupBy(static quest => quest.Group).ToList();
        packet.AddInt32(groups.Count);
        foreach (var (place, group) in groups.Index())
        {
            var isExpanded = group.Any(quest => ErrandOf(player, quest).State is not (NONE or CLAIMED));
            packet.AddInt32(place + 1).AddString(group.Key).AddBool(isExpanded).AddInt32(group.Count());
            foreach (var (quest, state) in group.Select(quest => (quest, ErrandOf(player, quest).State)))
                packet.AddInt32(quest.Id).AddString(quest.Name).AddUInt8(ColorOf(state)).AddUInt8((byte)state).AddBool(IsActive(player, quest.Id));
        }
    });

    static void SendData(Session player, int id) => player.Send(PacketCode.QUEST_DATA, packet =>
    {
        const byte NO_OBJECTIVES = 0;

        var quest = Quest.All.Find(quest => quest.Id == id && IsFor(player, quest));
        packet.AddInt32(id).AddUInt8(quest is null ? REFUSED : DONE);
        if (quest is null) return;
        var errand = ErrandOf(player, quest);
        var story = $"{quest.Story}{NextStepLine(quest, errand.State)}{ExperienceLine(quest, errand.State)}";
        AddState(packet.AddString(quest.Name).AddString(story), errand.State);
        if (errand.State == CLAIMED) packet.AddUInt8(NO_OBJECTIVES);
        else errand.Write(packet);
        packet.AddList(quest.Rewards, thing => packet.AddThing(thing));
    });

    static Caption ExperienceLine(Quest quest, QuestState state) =>
        state != CLAIMED && quest.Experience > 0 ? T("<br>The quest also brings you {0} experience.", quest.Experience) : default;

    static Caption NextStepLine(Quest quest, QuestState state) => state switch
    {
        CANCELLED => T("<br><b>The map of Saltgate has a mark where somebody gives it back to you.</b>"),
        NONE when quest.Job != 0 => T("<br><b>From level {0} on, a sign beside the map offers it.</b>", JobOf(quest).RequiredLevel),
        NONE when quest.StartsBelowLevel => T("<br><b>It begins after \"{0}\".</b>", Quest.Of(quest.RequiredQuest).Name),
        NONE when quest.RequiredQuest == 0 => T("<br><b>It begins at level {0}.</b>", quest.Level),
        NONE => T("<br><b>It begins at level {0}, after \"{1}\".</b>", quest.Level, Quest.Of(quest.RequiredQuest).Name),
        _ => default,
    };

    /// <summary>The text id of an NPC's thanks if the player can report a finished quest to that NPC, or else null.</summary>
    public static int? ThanksOf(Session player, Creature npc) => ActiveQuests(player)
        .Where(errand => errand.CurrentStep() is { Deed: Deed.TALK } report && report.Ids.Contains(npc.Id))
        .Select(static errand => (int?)(FIRST_THANKS + errand.Quest)).FirstOrDefault();

    /// <summary>The quests that a player has cancelled, and can take again from their givers.</summary>
    public static IEnumerable<Quest> GivenUp(Session player) =>
        ErrandsOf(player).Where(static errand => errand.State == CANCELLED).Select(static errand => Quest.Of(errand.Quest));
}
