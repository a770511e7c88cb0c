using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests;

/// <summary>Somebody else who plays in the realm of a test. That side has no game, only packets.</summary>
public sealed class OtherPlayer : IWireListener
{
    readonly PacketEncode _encode = new();
    readonly List<InPacket> _heard = [];
    readonly TcpReceive _frames;
    readonly TestGame _game;
    readonly IWire _wire;

    /// <summary>A new character, who stands in the town as soon as this returns.</summary>
    /// <param name="account">The account of the character; without one it gets an account of its own.</param>
    public OtherPlayer(TestGame game, string name, Account? account = null)
    {
        _game = game;
        _frames = new((code, body) => _heard.Add(new(code, body)));
        var accounts = game.Realm.Accounts;
        account ??= accounts.Add(name, "secret");
        account.Data = name;
        account.Token = name;
        // Newcomers would be sent through the tutorial.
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

    /// <summary>The last packet of a code that came here.</summary>
    public InPacket Last(ushort code) => _heard.FindLast(packet => packet.Code == code) ?? throw new InvalidOperationException($"No packet {code} came.");

    void IWireListener.Connected() { }
    void IWireListener.Received(ReadOnlySpan<byte> data) => _frames.WriteData(data);
    void IWireListener.Ended() { }
}
