/*
 * Works out which quest with a job a player may start, starts it on request, and raises the tier
 * when it is claimed. No offer is stored: OfferedQuest and FinishedErrand derive it anew from the
 * character's class, tier, level and saved errands. The three packet handlers go through these
 * two, so a request that no longer applies starts and claims nothing. Claim sets the errand to
 * CLAIMED and then calls Advance, whose new tier decides what is offered next.
 */
using Talveria.Client.World;
using static Talveria.Client.Quests.QuestState;

namespace Talveria.Realm;

// Class quests, which a HUD button offers. Each one raises the character to the next tier.
partial class QuestAnswers
{
    public const int POINTS_PER_TIER = 50;
    /// <summary>
    /// Only sorts ActiveQuests. The level at which a class quest is offered is the RequiredLevel of
    /// its job.
    /// </summary>
    const int CLASS_QUEST_LEVEL = 150;

    static readonly Dictionary<int, JobQuest> s_jobs = Catalogue.Read("JobQuest", JobQuest.Read).ToDictionary(static job => job.Id);

    /// <summary>
    /// Throws for a job without a row, so callers rule out job 0 first.
    /// </summary>
    static JobQuest JobOf(Quest quest) => s_jobs[quest.Job];

    /// <summary>Whether a quest is open to the player's class.</summary>
    static bool IsFor(Session player, Quest quest) => quest.Job == 0 || JobOf(quest).IsClassAllowed(player.Character.ClassData.Id);
    /// <summary>
    /// Only the very next tier counts: at tier 1, a quest with ChangeUp 2 passes and one with 3
    /// does not. ErrandsOf filters by this too, so a class quest leaves that list once its tier is
    /// reached.
    /// </summary>
    static bool LeadsToNextTier(Session player, Quest quest) =>
        quest.Job != 0 && IsFor(player, quest) && JobOf(quest).ChangeUp == player.Character.ClassData.ChangeUp + 1;
    /// <summary>
    /// ErrandOf reports such quests as CLAIMED, because ErrandsOf no longer finds their errands.
    /// </summary>
    static bool HasOutgrown(Session player, Quest quest) => quest.Job != 0 && JobOf(quest).ChangeUp <= player.Character.ClassData.ChangeUp;

    /// <summary>The class quest that a player can start. It may have been claimed before, because #class can lower the tier.</summary>
    static Quest? OfferedQuest(Session player) => Quest.All.Find(quest =>
        LeadsToNextTier(player, quest) && JobOf(quest).RequiredLevel <= player.Character.Level && ErrandOf(player, quest).State is NONE or CLAIMED);

    static Errand? FinishedErrand(Session player) => ErrandsOf(player).Find(static errand => errand.State == COMPLETED && Quest.Of(errand.Quest).Job != 0);

    static bool HasClassQuestButton(Session player) => OfferedQuest(player) is not null || FinishedErrand(player) is not null;

    void HandleClassQuests()
    {
        On(PacketCode.JOB_QUEST_DIALOG, static (player, _) =>
        {
            if (OfferedQuest(player) is { } quest)
            {
                player.Send(PacketCode.JOB_QUEST_DIALOG, quest.Job);
                return;
            }
            SendClassQuestButtons(player);
            player.ShowBox(WhyNoOffer(player));
        });
        On(PacketCode.JOB_QUEST_ACCEPT, (player, _) =>
        {
            if (OfferedQuest(player) is not { } quest) return;
            // Replaces any earlier errand for this quest, so one claimed before starts again from
            // zero.
            Begin(player, quest, isTold: true);
            player.Tell(T("\"{0}\" has begun. Press J and look under \"{1}\".", quest.Name, quest.Group));
            SendClassQuestButtons(player);
            Realm.Get<QuestMarks>().Show(player);
        });
        On(PacketCode.JOB_QUEST_COMPLETE, (player, _) =>
        {
            // If the rewards cannot be given, the errand stays COMPLETED and can be claimed again.
            if (FinishedErrand(player) is { } errand) Claim(player, errand);
            else SendClassQuestButtons(player);
        });
    }

    /// <summary>Explains why no class quest is offered. The button of a locked skill tree can request one at any time.</summary>
    static Caption WhyNoOffer(Session player) => Quest.All.Find(quest => LeadsToNextTier(player, quest)) switch
    {
        null => T("Your class has no further quest."),
        var next when JobOf(next).RequiredLevel > player.Character.Level =>
            T("Your next class quest, \"{0}\", is offered at level {1}.", next.Name, JobOf(next).RequiredLevel),
        var next => T("Finish \"{0}\" first. Press J to read what it asks.", next.Name),
    };

    static void SendClassQuestButtons(Session player)
    {
        // Both flags are sent even when false, which withdraws an earlier offer.
        player.Send(PacketCode.JOB_QUEST_AVAILABLE, packet => packet.AddBool(OfferedQuest(player) is not null));
        player.Send(PacketCode.JOB_QUEST_COMPLETED, packet => packet.AddBool(FinishedErrand(player) is not null));
    }

    void Advance(Session player, Quest quest)
    {
        var character = player.Character;
        var tier = JobOf(quest).ChangeUp;
        character.ClassData = character.ClassData with { ChangeUp = tier, ModelChangeUp = tier };
        // The person in the world holds its own reference to the class data, and "with" has made a
        // new value.
        player.Person?.ClassData = character.ClassData;
        World.SendToViewers(player, PacketCode.JOB_QUEST_COMPLETE, packet => packet.AddClass(character.ClassData));
        character.Points += POINTS_PER_TIER;
        CharacterSheet.SendPoints(player);
        // GainOf must run after the tier has changed, because it looks up the next quest from the
        // current tier.
        player.Tell(T("You have risen to the next tier of your class: {0} free points. {1}", POINTS_PER_TIER, GainOf(player, tier)));
        player.Report(Deed.TIER, tier);
    }

    static Caption GainOf(Session player, byte tier) => tier switch
    {
        CharacterClass.ChangeUp.IMPROVED => T("The Rime Court is open to you among the contested warps: press Shift and M."),
        CharacterClass.ChangeUp.MASTER => T("The master tree is open to you: press L."),
        CharacterClass.ChangeUp.MAJESTIC => T("The majestic tree is open to you: press Shift and L."),
        _ => OfferedQuest(player) is null ? WhyNoOffer(player) : T("The sign beside the map offers the next quest of your class."),
    };
}
