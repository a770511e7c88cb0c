using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests;

/// <summary>A second player in a test's practice realm, who sends and receives packets without a game.</summary>
public sealed class OtherPlayer : IWireListener
{
    readonly PacketEncode _encode = new();
    readonly List<InPacket> _received = [];
    readonly TcpReceive _frames;
    readonly TestGame _game;
    readonly IWire _wire;

    /// <summary>Creates a character and enters the town.</summary>
    /// <param name="account">The character's account; null creates one.</param>
    public OtherPlayer(TestGame game, string name, Account? account = null)
    {
        _game = game;
        _frames = new((code, body) => _received.Add(new(code, body)));
        var accounts = game.Realm.Accounts;
        account ??= accounts.Add(name, "secret");
        account.Data = name;
        account.Token = name;
        // Skips the tutorial.
        account.IsTaught = true;
        var character = accounts.AddCharacter(account, name, new CharacterClassData(CharacterClass.DarkKnight, 0, 0, Version: 1, 0));
        _wire = MemoryWire.Join(this, game.Realm.GameServers[0]);
        const string NO_TOKEN = "";
        Send(PacketCode.CONNECT_SUCCESS, packet => packet.AddUInt32(account.Id).AddString(NO_TOKEN).AddUInt32(SceneLoader.BuildVersion));
        Send(PacketCode.LOGIN, packet => packet.AddString(account.Data).AddString(account.Token));
        Send(PacketCode.CHARACTER_SELECT, packet => packet.AddUInt32(character.Id));
        Send(PacketCode.WORLD_LOADED);
        Session = character.Player!;
    }

    public Session Session { get; }

    public void Send(ushort code, Action<OutPacket>? body = null)
    {
        _wire.Send(_encode.Encode(OutPacket.Create(code, body)));
        _game.Step();
    }

    /// <summary>The last packet received with this code.</summary>
    public InPacket Last(ushort code) =>
        _received.FindLast(packet => packet.Code == code) ?? throw new InvalidOperationException($"No packet {code} was received.");

    void IWireListener.Connected() { }
    void IWireListener.Received(ReadOnlySpan<byte> data) => _frames.WriteData(data);
    void IWireListener.Ended() { }
}
