using Talveria.Client.Network;

namespace Talveria.Realm;

/// <summary>The own character in the world: the game shows it, and leads it where the player wants.</summary>
sealed class WorldAnswers : Answers
{
    const float SPEED = 4.2f;

    public WorldAnswers(PracticeRealm realm) : base(realm)
    {
        On(PacketCode.LOADED_WORLD_SCENE, static (player, _) => Show(player));
        On(PacketCode.WORLD_LOADED, static (player, _) => Show(player));
        On(PacketCode.WALK, Walk);
    }

    static void Show(Session player)
    {
        if (player.Character is not { } character) return;
        player.Send(PacketCode.VIEWPORT_PLAYER, packet => packet
            .AddUInt32(player.Index).AddFloat(character.X).AddFloat(character.Y).AddFloat(character.Direction)
            .AddUInt8(255).AddInt16((short)character.Level).AddUInt8(0).AddClass(character.ClassData).AddUInt8(character.PKLevel)
            .AddString(character.Name).AddFloat(SPEED).AddUInt8(0).AddString("").AddString(""));
    }

    /// <summary>Where the character goes, so that a lost connection finds it there.</summary>
    static void Walk(Session player, InPacket packet)
    {
        packet.Skip(8 + 4 + 4 + 4 + 1 + 4 + 1);
        if (player.Character is { } character && packet.GetInt32() > 0) (character.X, character.Y) = (packet.GetFloat(), packet.GetFloat());
    }
}
