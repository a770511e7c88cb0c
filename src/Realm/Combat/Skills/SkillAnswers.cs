using Talveria.Client.Combat;
using Talveria.Client.Items;
using static Talveria.Client.Combat.SkillManager;

namespace Talveria.Realm;

/// <summary>The skills that a character has learned, with their ranks, and its skill bar.</summary>
public sealed class SkillBook
{
    public Dictionary<ushort, byte> Ranks { get; set; } = [];
    public List<ushort> Binds { get; set; } = [];

    /// <summary>The result of PowersOf when the skills were last sent.</summary>
    internal int[] LastSentPowers { get; set; } = [];
}

/// <summary>Teaches the first skills of a class automatically; a trainer teaches the others. A new skill takes a free slot of the skill bar.</summary>
sealed class SkillAnswers : Answers
{
    /// <summary>Skills up to this level need no trainer.</summary>
    public const int SELF_TAUGHT = 5;

    public SkillAnswers(PracticeRealm realm) : base(realm)
    {
        OnEntered(TeachAndSend, HookOrder.Skills);
        // Runs before #hero raises the level; otherwise that would announce new skills.
        OnHeroCommand(TeachAll, HookOrder.World);
        OnDeed((player, deed) =>
        {
            if (player.Person is null) return;
            if (deed.Kind == Deed.CLASS) TeachAndSend(player);
            else if (deed.Kind == Deed.LEVEL && TeachDue(player) is [_, ..] learned) Send(player, [.. learned]);
        });
        On(PacketCode.SKILL_BIND, static (player, packet) => player.Character.GetSaved<SkillBook>().Binds = packet.List(BIND_SLOTS, static p => p.GetUInt16()));
        Command("skill", T("number [rank]: teaches you any skill, and puts it into your bar"), static (player, words) =>
        {
            var id = words.Number<ushort>(0, 1, 9999);
            var book = player.Character.GetSaved<SkillBook>();
            Learn(book, id, words.Number<byte>(1, 0, SkillRank.HIGHEST, defaultValue: 0));
            if (!book.Binds.Contains(id)) book.Binds[^1] = id;
            Send(player);
        });
    }

    /// <summary>Teaches a skill or changes its rank. Call <see cref="Send"/> to show it.</summary>
    public static void Learn(SkillBook book, ushort id, byte rank = 0)
    {
        book.Ranks[id] = rank;
        while (book.Binds.Count < BIND_SLOTS) book.Binds.Add(NO_SKILL);
        if (!book.Binds.Contains(id) && book.Binds.IndexOf(NO_SKILL) is >= 0 and var free) book.Binds[free] = id;
    }

    /// <summary>Sends all skills that the character knows or its class can learn.</summary>
    public static void Send(Session player)
    {
        var skills = SkillsToSend(player);
        player.Send(PacketCode.SKILLS, packet =>
        {
            foreach (var skill in skills) Write(packet.AddUInt16(skill.Id), player.Character, skill);
        });
        SendBinds(player);
    }

    /// <summary>Sends the skills one by one, so that an open skill window keeps its page and selection.</summary>
    public static void SendIfDamageChanged(Session player)
    {
        if (player.Person is not { } person || PowersOf(person).SequenceEqual(player.Character.GetSaved<SkillBook>().LastSentPowers)) return;
        foreach (var skill in SkillsToSend(player)) SendOne(player, skill);
    }

    /// <summary>Sends only skills that are new or have changed.</summary>
    public static void Send(Session player, params ReadOnlySpan<SkillInfo> skills)
    {
        foreach (var skill in skills) SendOne(player, skill);
        SendBinds(player);
    }

    static void SendOne(Session player, SkillInfo skill)
    {
        const bool IS_REMOVED = false;

        player.Send(PacketCode.SKILL_UPDATE, packet => Write(packet.AddUInt16(skill.Id).AddBool(IS_REMOVED), player.Character, skill));
    }

    /// <summary>All skills of the skill window. Notes their damage as sent, because the caller sends it.</summary>
    static IEnumerable<SkillInfo> SkillsToSend(Session player)
    {
        var book = player.Character.GetSaved<SkillBook>();
        book.LastSentPowers = player.Person is { } person ? PowersOf(person) : [];
        return SkillInfo.OfClass(player.Character.ClassData.Id).UnionBy(book.Ranks.Keys.Select(SkillInfo.Of), static skill => skill.Id);
    }

    /// <summary>All values that the damage of skills depends on: normal attack, gear bonus, element, and the strength of each element.</summary>
    static int[] PowersOf(Person person) =>
    [
        CombatFormulas.Attack(person), (int)Bonuses.Of(person, StatBonus.SkillDamage), CombatFormulas.Element(person),
        .. ElementAttributeType.All.Select(element => CombatFormulas.ElementalStrength(person, element)),
    ];

    /// <summary>Writes a skill for a character. One that was learned early, or before a rebirth, does not require a higher level.</summary>
    static void Write(OutPacket packet, Character character, SkillInfo skill)
    {
        var person = character.Player?.Person;
        if (!character.GetSaved<SkillBook>().Ranks.TryGetValue(skill.Id, out var rank)) skill.Write(packet, null, person);
        else (skill with { Level = Math.Min(skill.Level, character.Level) })
            .Write(packet, rank, person, skill.HasRanks ? [SkillChainedId.UPGRADE_AVAILABLE] : []);
    }

    static void SendBinds(Session player) => player.Send(PacketCode.SKILL_BIND, packet =>
    {
        var binds = player.Character.GetSaved<SkillBook>().Binds;
        for (var slot = 0; slot < BIND_SLOTS; slot++) packet.AddUInt16(slot < binds.Count ? binds[slot] : NO_SKILL);
    });

    static void TeachAndSend(Session player)
    {
        TeachDue(player);
        Send(player);
    }

    static List<SkillInfo> TeachDue(Session player)
    {
        var book = player.Character.GetSaved<SkillBook>();
        var due = SkillInfo.OfClass(player.Character.ClassData.Id)
            .Where(skill => skill.Level <= Math.Min(SELF_TAUGHT, player.Character.Level) && !book.Ranks.ContainsKey(skill.Id)).ToList();
        var isNewCharacter = book.Ranks.Count == 0;
        if (due.Count > 0 && !isNewCharacter)
            player.Tell(due.Count == 1 ? T("You have learned a new skill. K shows it, and Z lets Auto hunt use it.")
                : T("You have learned {0} new skills. K shows them, and Z lets Auto hunt use them.", due.Count));
        foreach (var skill in due) Learn(book, skill.Id);
        return due;
    }

    /// <summary>Teaches all skills of the class, at different ranks so that every rank can be seen.</summary>
    static void TeachAll(Session player)
    {
        var book = player.Character.GetSaved<SkillBook>();
        foreach (var (place, skill) in SkillInfo.OfClass(player.Character.ClassData.Id).Index())
        {
            var shown = (byte)(place % (SkillRank.HIGHEST + 1));
            Learn(book, skill.Id, skill.HasRanks ? Math.Max(book.Ranks.GetValueOrDefault(skill.Id), shown) : (byte)0);
        }
        Send(player);
    }
}
