using Talveria.Client.World;
using static Talveria.Client.Quests.UIHuntingLog;

namespace Talveria.Realm;

/// <summary>The level, experience, points and bars of a player's character.</summary>
public static class CharacterSheet
{
    /// <summary>The bars of a character, as numbered in packets.</summary>
    public const byte LIFE = 0, MANA = 1, SHIELD = 2, STAMINA = 3;
    public const int HIGHEST_LEVEL = 1000, POINTS_PER_LEVEL = 5;

    /// <summary>The life that each point of vitality adds.</summary>
    const int LIFE_OF_VITALITY = 4;

    /// <summary>The full life at a level, without vitality and bonuses.</summary>
    static int FullLife(int level) => 50 + 24 * level;

    public static int FullLife(Person person)
    {
        var points = FullLife(person.Level) + LIFE_OF_VITALITY * CombatFormulas.TotalStat(person, CharacterStats.Vitality) + Bonuses.Of(person, StatBonus.Life);
        var grown = (int)(points * (100 + Bonuses.Of(person, StatBonus.LifeShare)) / 100);
        // Fortitude adds a quarter.
        return person.HasBuff(Buffs.FORTITUDE) ? grown * 5 / 4 : grown;
    }

    public static int Mana(int level) => 60 + 11 * level;

    /// <summary>The experience needed from a level to the next.</summary>
    public static long ExperienceNeeded(int level) => 100L * level * level;

    /// <summary>The maximum of mana, shield or stamina at a level, without bonuses.</summary>
    static int MaxOf(int level, byte bar) => bar switch { MANA => Mana(level), SHIELD => 55 + 12 * level, _ => 100 };

    /// <summary>The maximum of mana, shield or stamina.</summary>
    public static int MaxOf(Person person, byte bar) =>
        bar switch
        {
            MANA => (int)((MaxOf(person.Level, bar) + Bonuses.Of(person, StatBonus.Mana)) * (100 + Bonuses.Of(person, StatBonus.ManaShare)) / 100),
            STAMINA => MaxOf(person.Level, bar) + (int)Bonuses.Of(person, StatBonus.Stamina),
            _ => MaxOf(person.Level, bar),
        };

    public static int CurrentOf(Person person, byte bar) => MaxOf(person, bar) - person.MissingPoints[bar];

    public static bool IsFull(Person person, byte bar) => bar == LIFE ? person.Life >= person.MaxLife : person.MissingPoints[bar] == 0;

    /// <summary>Refills mana, shield or stamina, at most to the maximum. Negative points drain it.</summary>
    public static void Fill(Person person, byte bar, int points)
    {
        var most = MaxOf(person, bar);
        var before = person.MissingPoints[bar];
        person.MissingPoints[bar] = Math.Clamp(before - points, 0, most);
        if (person.MissingPoints[bar] != before && person.Player is { } player) SendBar(player, bar, CurrentOf(person, bar), most);
    }

    public static void GainExperience(Session player, long experience)
    {
        var character = player.Character;
        var level = character.Level;
        if (experience <= 0) return;
        character.Experience += experience;
        player.Server.Realm.Get<HuntingLogAnswers>().RecordAmount(player.Person, GraphTypeData.EXP_GAINED, experience);
        while (level < HIGHEST_LEVEL && character.Experience >= ExperienceNeeded(level)) character.Experience -= ExperienceNeeded(level++);
        character.Experience = Math.Min(character.Experience, ExperienceNeeded(level));
        player.Send(PacketCode.ADD_EXPERIENCE, packet => packet.AddInt64(experience).AddInt64(character.Experience).AddInt64(ExperienceNeeded(level)));
        if (level != character.Level) SetLevel(player, level, gained: level - character.Level);
    }

    /// <summary>Sets the level of a character, with points for each level gained, and refills the bars.</summary>
    /// <param name="gained">The player gets hints about the skills of this many levels. Experience can bring several at once.</param>
    public static void SetLevel(Session player, int level, int gained = 1)
    {
        var character = player.Character;
        character.Points += POINTS_PER_LEVEL * Math.Max(0, level - character.Level);
        character.Level = level;
        character.Experience = Math.Min(character.Experience, ExperienceNeeded(level));
        if (player.Person is { } person)
        {
            person.Level = level;
            if (!person.IsDead)
            {
                person.Life = person.MaxLife;
                Array.Clear(person.MissingPoints);
            }
            player.Server.Realm.World.SendToOtherViewers(person, PacketCode.VIEWPORT_LEVEL, packet => packet.AddInt32(level));
            player.Server.Realm.World.SendToOtherViewers(person, PacketCode.HP, packet => packet.AddUInt8(person.LifePercent));
        }
        Send(player);
        player.Report(Deed.LEVEL, level, gained);
    }

    public static void Send(Session player)
    {
        var character = player.Character;
        SendBars(player);
        player.Send(PacketCode.VIEWPORT_LEVEL, packet => packet.AddUInt32(player.Index).AddInt32(character.Level));
        SendPoints(player);
        player.Send(PacketCode.EXPERIENCE, packet => packet.AddInt64(character.Experience).AddInt64(ExperienceNeeded(character.Level)));
        player.Server.Realm.Get<DetailAnswers>().Update(player);
    }

    /// <summary>Sends all four bars, after a change that can affect their maximum.</summary>
    public static void SendBars(Session player)
    {
        if (player.Person is not { } person) return;
        SendBar(player, LIFE, person.Life, person.MaxLife);
        for (var bar = MANA; bar <= STAMINA; bar++)
        {
            person.MissingPoints[bar] = Math.Min(person.MissingPoints[bar], MaxOf(person, bar));
            SendBar(player, bar, CurrentOf(person, bar), MaxOf(person, bar));
        }
    }

    /// <summary>Sends all values that a skill tree can change.</summary>
    public static void SendAll(Session player)
    {
        Send(player);
        SendAttackSpeed(player);
    }

    /// <summary>Sends a player's attack speed to the player and to all who see the character.</summary>
    public static void SendAttackSpeed(Session player)
    {
        var speed = CombatFormulas.AttackSpeed(player.Person);
        player.Send(PacketCode.ATTACK_SPEED, packet => packet.AddInt32(speed));
        if (player.Person is { } person) player.Server.Realm.World.SendToOtherViewers(person, PacketCode.ATTACK_SPEED_VIEWPORT, packet => packet.AddInt32(speed));
    }

    public static void SendBar(Session player, byte bar, int now, int most) =>
        player.Send(PacketCode.CHARACTER_POWERS, packet => packet.AddUInt8(bar).AddInt32(now).AddInt32(most));

    public static void SendPoints(Session player) => player.Send(PacketCode.CHARACTER_POINTS, packet =>
    {
        packet.AddInt32(player.Character.Points);
        foreach (var stat in player.Character.Stats) packet.AddInt32(stat);
        foreach (var (stat, _) in player.Character.Stats.Index()) packet.AddInt32(Bonuses.OfStat(player.Character, stat));
        var canTakeBack = StatAnswers.SpentPoints(player.Character) > 0;
        packet.AddBool(canTakeBack);
    });
}

/// <summary>Sends the sheet first, because other subjects depend on the level.</summary>
sealed class SheetAnswers : Answers
{
    const int HERO_LEVEL = 400;

    public SheetAnswers(PracticeRealm realm) : base(realm)
    {
        OnEntered(static player =>
        {
            CharacterSheet.Send(player);
            CharacterSheet.SendAttackSpeed(player);
        }, HookOrder.Sheet);
        OnDeed(static (player, deed) =>
        {
            if (deed.Kind is not (Deed.WEAR or Deed.STAT or Deed.STAT_RESET or Deed.CLASS)) return;
            CharacterSheet.SendBars(player);
            CharacterSheet.SendPoints(player);
            CharacterSheet.SendAttackSpeed(player);
        });
        OnHeroCommand(static player => CharacterSheet.SetLevel(player, Math.Max(player.Character.Level, HERO_LEVEL)), HookOrder.Sheet);
        Command("level", T("number: raises you to a level"),
            static (player, words) => CharacterSheet.SetLevel(player, words.Number(0, 1, CharacterSheet.HIGHEST_LEVEL)), isForNewcomers: true);
        Command("gain", T("points: gives you experience"), static (player, words) => CharacterSheet.GainExperience(player, words.Number(0, 1, 1_000_000_000_000)));
    }
}
