namespace Talveria.Realm;

/// <summary>Somebody who is connected to a server of the realm.</summary>
public sealed class Session : IWireListener
{
    readonly PacketEncode _encode = new();
    readonly TcpReceive _frames;
    readonly List<byte> _unsent = [];

    internal Session(Server server)
    {
        Server = server;
        _frames = new((code, body) =>
        {
            server.OnReceived?.Invoke(code, body);
            server.Realm.Post(() => Handle(code, body));
        });
    }

    public Server Server { get; }
    internal IWire Wire { get; set; } = null!;
    internal bool HasEnded { get; set; }
    PracticeRealm Realm => Server.Realm;

    /// <summary>The account, once the login was right.</summary>
    public Account? Account { get; set; }

    /// <summary>The character in the world, once one was chosen.</summary>
    public Character? Character { get; set; }

    /// <summary>What the greeting told of the machine.</summary>
    public string DeviceId { get; set; } = "";

    public string Language { get; set; } = "";

    /// <summary>The number of the player's unit in the world.</summary>
    public uint Index { get; set; }

    public void Send(ushort code, Action<OutPacket>? body = null)
    {
        var packet = OutPacket.Create(code);
        body?.Invoke(packet);
        Send(packet);
    }

    public void Send(OutPacket packet)
    {
        if (!Server.IsSilent) SendRaw(_encode.Encode(packet));
    }

    /// <summary>Sends bytes that need not be a frame.</summary>
    public void SendRaw(byte[] data)
    {
        switch (Server.Cut)
        {
            case Cut.Frames:
                Wire.Send(data);
                break;
            case Cut.Bytes:
                foreach (var piece in data) Wire.Send([piece]);
                break;
            case Cut.Steps:
                _unsent.AddRange(data);
                break;
        }
    }

    /// <summary>Hangs up.</summary>
    public void Close()
    {
        Flush();
        Wire.Close();
    }

    internal void Flush()
    {
        if (_unsent.Count == 0) return;
        Wire.Send([.. _unsent]);
        _unsent.Clear();
    }

    void Handle(ushort code, byte[] body)
    {
        if (Server.HangsUpAt == code)
        {
            Close();
            return;
        }
        if (Server.IsGame && Realm.Unanswered.Contains(code)) return;
        var table = Server.IsGame ? Realm.GamePackets : Realm.ConnectPackets;
        if (table.TryGetValue(code, out var answer) && (Account is not null || answer.ForStrangers))
            Realm.Guard(() => answer.Run(this, new InPacket(code, body)), $"answer to packet {code}");
    }

    void IWireListener.Connected() { }

    void IWireListener.Received(ReadOnlySpan<byte> data)
    {
        if (!_frames.WriteData(data)) Wire.Close();
    }

    void IWireListener.Ended() => Realm.Post(() => Server.Leave(this));
}
