namespace Talveria.Realm;

/// <summary>What stands at the edges of the screen and nobody asks for.</summary>
sealed class HudAnswers : Answers
{
    public HudAnswers(PracticeRealm realm) : base(realm)
    {
        Command("tier", "number: names the tier of the map, 0 for none", (player, words) =>
            player.Send(PacketCode.MAP_TIER, packet => packet.AddUInt8(words.Number<byte>(0))));
        Command("boss", "seconds: announces the boss of the map", (player, words) =>
            player.Send(PacketCode.MINIMAP_BOSS, packet => packet.AddBool(false).AddUInt32(words.Number<uint>(0, 0, 86_400))));
    }
}
