/*
 * Sets a character's level or adds experience on command, and sends the client the numbers that
 * follow. The bars and the experience threshold are computed from the level at each Send, so Level
 * must be changed before that call. Gain calls Send only after a rise.
 */
namespace Talveria.Realm;

/// <summary>What a player reads on the own character's sheet.</summary>
sealed class SheetAnswers : Answers
{
    const byte LIFE = 0, MANA = 1, SHIELD = 2, STAMINA = 3;
    const int ATTACK_SPEED = 30;

    public SheetAnswers(PracticeRealm realm) : base(realm)
    {
        Command("level", "number: raises you to a level", (player, words) =>
        {
            if (player.Character is not { } character) return;
            // Also lowers the level. Points and experience stay as they are.
            character.Level = Math.Clamp(int.Parse(words[0]), 1, 1000);
            Send(player, character);
        });
        Command("gain", "points: gives you experience", (player, words) => Gain(player, long.Parse(words[0])));
    }

    public static int Health(int level) => 110 + 24 * level;
    static int Mana(int level) => 60 + 11 * level;
    static long Needed(int level) => 100L * level * level;

    /// <summary>Everything at once, for a character that comes into the world.</summary>
    public static void Send(Session player, Character character)
    {
        // Each maximum goes out twice, so the bars arrive full. Level 1 gives life 134, mana 71,
        // shield 67 and stamina 100.
        foreach (var (bar, most) in new[] { (LIFE, Health(character.Level)), (MANA, Mana(character.Level)), (SHIELD, Health(character.Level) / 2), (STAMINA, 100) })
            player.Send(PacketCode.CHARACTER_POWERS, packet => packet.AddUInt8(bar).AddInt32(most).AddInt32(most));
        player.Send(PacketCode.VIEWPORT_LEVEL, packet => packet.AddUInt32(player.Index).AddInt32(character.Level));
        player.Send(PacketCode.CHARACTER_POINTS, packet =>
        {
            packet.AddInt32(character.Points);
            foreach (var stat in character.Stats) packet.AddInt32(stat);
            // One zero for each stat, so this block is as long as the one before.
            foreach (var _ in character.Stats) packet.AddInt32(0);
            packet.AddBool(false);
        });
        player.Send(PacketCode.EXPERIENCE, packet => packet.AddInt64(character.Experience).AddInt64(Needed(character.Level)));
        player.Send(PacketCode.ATTACK_SPEED, packet => packet.AddInt32(ATTACK_SPEED));
        player.Send(PacketCode.POTION_BIND, packet => packet.AddUInt8(0));
    }

    static void Gain(Session player, long points)
    {
        if (player.Character is not { } character || points <= 0) return;
        character.Experience += points;
        var hasRisen = false;
        // One gain can raise several levels: 600 points at level 1 with no experience cost 100,
        // then 400, which leaves 100 at level 3 and adds 10 points.
        for (; character.Experience >= Needed(character.Level); hasRisen = true)
        {
            character.Experience -= Needed(character.Level++);
            character.Points += 5;
        }
        // Follows the loop, so it carries the remaining experience and the new level's threshold.
        player.Send(PacketCode.ADD_EXPERIENCE, packet => packet.AddInt64(points).AddInt64(character.Experience).AddInt64(Needed(character.Level)));
        if (hasRisen) Send(player, character);
    }
}
