/*
 * Sells the skills of a character's class that are not self-taught. The list shows unlearned
 * skills, including those above the character's level, with their prices. A request to learn one
 * goes through TakePay, which checks everything and takes the coins last; Teach answers with its
 * result and stores the skill only on success. Level deeds prompt a hint when a lesson comes
 * within reach.
 */
namespace Talveria.Realm;

/// <summary>The class trainer, who teaches the skills of a character's class for coins.</summary>
sealed class TrainerAnswers : Answers
{
    const string TRAINER = "ClassTrainer";
    const int PRICE_PER_LEVEL = 120;
    const byte DONE = 0;

    public TrainerAnswers(PracticeRealm realm) : base(realm)
    {
        On(PacketCode.SKILL_LEARN_LIST, static (player, _) => player.Send(PacketCode.SKILL_LEARN_LIST, packet =>
        {
            foreach (var skill in Lessons(player.Character))
            {
                packet.AddUInt16(skill.Id).AddThing(Thing.Currency(Purse.COINS)).AddInt32(PriceOf(skill));
                packet.AddBool(skill.Level <= player.Character.Level);
            }
        }));
        On(PacketCode.SKILL_LEARN, Teach);
        OnDeed(static (player, deed) =>
        {
            if (deed.Kind == Deed.LEVEL && Lessons(player.Character).Any(skill => deed.Reaches(skill.Level)))
                player.Tell(T("Sanna the Class Trainer in Saltgate has a new skill for you."));
        });
    }

    /// <summary>
    /// Evaluated lazily, so the skill book is read while the caller loops. Learned skills drop out,
    /// whatever their rank.
    /// </summary>
    static IEnumerable<SkillInfo> Lessons(Character character) => SkillInfo.OfClass(character.ClassData.Id)
        .Where(skill => skill.Level > SkillAnswers.SELF_TAUGHT && !character.GetSaved<SkillBook>().Ranks.ContainsKey(skill.Id));

    /// <summary>
    /// A skill of level 10 costs 120 * 10 = 1200 coins.
    /// </summary>
    static int PriceOf(SkillInfo skill) => PRICE_PER_LEVEL * skill.Level;

    /// <summary>Takes the price if the player can learn the skill.</summary>
    static byte TakePay(Session player, SkillBook book, SkillInfo skill)
    {
        const byte KNOWN = 1, TOO_EARLY = 2, TOO_DEAR = 3, OTHER_CLASS = 4, NO_TRAINER = 5;

        // The order decides which reason the player sees when several apply. Payment comes last,
        // so a refusal costs nothing.
        if (!player.IsAt(TRAINER)) return NO_TRAINER;
        if (book.Ranks.ContainsKey(skill.Id)) return KNOWN;
        if (!skill.Classes.Contains(player.Character.ClassData.Id)) return OTHER_CLASS;
        if (skill.Level > player.Character.Level) return TOO_EARLY;
        return player.Purse.TryPay(PriceOf(skill)) ? DONE : TOO_DEAR;
    }

    static void Teach(Session player, InPacket packet)
    {
        var skill = SkillInfo.Of(packet.GetUInt16());
        var book = player.Character.GetSaved<SkillBook>();
        var result = TakePay(player, book, skill);
        player.Send(PacketCode.SKILL_LEARN, answer =>
        {
            answer.AddUInt8(result);
            if (result == DONE) answer.AddUInt16(skill.Id);
        });
        if (result != DONE) return;
        // Learn comes before the message, which depends on whether the skill is among the binds
        // afterwards.
        SkillAnswers.Learn(book, skill.Id);
        SkillAnswers.Send(player, skill);
        player.Tell(book.Binds.Contains(skill.Id) ? T("The new skill is in your bar. Z lets Auto hunt use it.")
            : T("Your bar is full. K shows your skills; drag the new one onto it."));
        player.Report(Deed.LEARN, skill.Id);
    }
}
