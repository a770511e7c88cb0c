using System.Net.Mail;
using Talveria.Client.Startup;

namespace Talveria.Realm;

/// <summary>Handles packets to the connect server: handshake, login, registration and the channel list.</summary>
sealed class LoginAnswers : Answers
{
    /// <summary>The allowed length of account names and passwords.</summary>
    const int MIN_LENGTH = 4, MAX_LENGTH = 20;

    const int MIN_EMAIL = 5, MAX_EMAIL = 60;

    const byte DONE = 0, REFUSED = 1, REFUSED_WITH_TEXT = 2, SOCIAL_REFUSED_WITH_TEXT = 4;

    public LoginAnswers(PracticeRealm realm) : base(realm)
    {
        OnCSS(PacketCodeCSS.CONNECT_SUCCESS, Greet);
        OnCSS(PacketCodeCSS.NORMAL_LOGIN, LogIn);
        OnCSS(PacketCodeCSS.NORMAL_REGISTER, Register);
        OnCSS(PacketCodeCSS.PASSWORD_RECOVERY, ChangePassword);
        OnCSS(PacketCodeCSS.SOCIAL_LOGIN, static (player, _) =>
            player.Send(PacketCodeCSS.SOCIAL_LOGIN, static packet =>
                packet.AddUInt8(SOCIAL_REFUSED_WITH_TEXT).AddString(T("This realm knows its own accounts only."))));
        OnCSS(PacketCodeCSS.CHANNEL_LIST, SendChannels);
        OnCSS(PacketCodeCSS.CHANNEL_DATA, SendChannel);
        // One server, in state 0 (open)
        OnCSS(PacketCodeCSS.SERVER_LIST, static (player, _) =>
            player.Send(PacketCodeCSS.SERVER_LIST, static packet => packet.AddUInt8(1).AddString(T("Practice")).AddUInt8(0)));
        OnCSS(PacketCodeCSS.SERVER_SELECT, static (player, _) =>
            player.Send(PacketCodeCSS.SERVER_SELECT, static packet => AddRules(packet.AddUInt8(DONE))));
    }

    /// <summary>Writes the rules of the login forms.</summary>
    public static void AddRules(OutPacket packet)
    {
        // The lengths of account names, passwords and e-mail addresses
        packet.AddInt32(MIN_LENGTH).AddInt32(MAX_LENGTH).AddInt32(MIN_LENGTH).AddInt32(MAX_LENGTH).AddInt32(MIN_EMAIL).AddInt32(MAX_EMAIL);
        // No classic maps, referrers or captchas. Social logins are disabled. Guests are allowed, without a notice.
        packet.AddBool(false).AddBool(false).AddBool(false).AddBool(true).AddBool(true).AddString("");
    }

    public static bool IsLengthAllowed(string word) => word.Length is >= MIN_LENGTH and <= MAX_LENGTH;

    public static bool IsEmail(string address) => MailAddress.TryCreate(address, out _);

    static void Greet(Session player, InPacket packet)
    {
        // Whether the client still needs the bundles, build type, version and platform. All are accepted.
        packet.GetBool();
        packet.GetString();
        packet.GetUInt32();
        packet.GetString();
        player.DeviceId = packet.GetString();
        // Name, model and type of the device
        for (var i = 0; i < 3; i++) packet.GetString();
        player.Language = packet.GetString();
        // The client now checks for a program update, and then requests the list of bundles.
        player.Send(PacketCodeCSS.IN_APP_UPDATE);
    }

    void LogIn(Session player, InPacket packet)
    {
        var name = packet.GetString();
        var password = packet.GetString();
        var isGuest = packet.GetBool();
        if (isGuest)
        {
            // Guests are identified by their device, so that they keep their characters after a reconnect.
            var guest = $"guest {player.DeviceId}";
            Welcome(player, Realm.Accounts.Find(guest) ?? Realm.Accounts.Add(guest, ""), "", "");
        }
        else if (Realm.Accounts.Find(name) is { } account && account.Accepts(password))
            Welcome(player, account, name, password);
        else
            player.Send(PacketCodeCSS.NORMAL_LOGIN, static answer => answer.AddUInt8(REFUSED_WITH_TEXT).AddString(T("Account or password is wrong.")));
    }

    static void Welcome(Session player, Account account, string name, string password)
    {
        player.Account = account;
        account.Language = player.Language;
        account.Data = Guid.NewGuid().ToString("N");
        account.Token = Guid.NewGuid().ToString("N");
        // The bool means that the device is known. For a new one, the client would ask the player to confirm.
        player.Send(PacketCodeCSS.NORMAL_LOGIN, packet => account.GetSaved<Subscription>().Write(packet
            .AddUInt8(DONE).AddUInt32(account.Id).AddString(account.Data).AddBool(true).AddString(account.Token)
            .AddString(name).AddString(password)));
    }

    void Register(Session player, InPacket packet)
    {
        var isForOldAccount = packet.GetBool();
        var name = packet.GetString();
        var password = packet.GetString();
        var repeated = packet.GetString();
        var email = packet.GetString();
        // Old accounts can only be taken over after a social login, which this realm does not have.
        var fault = isForOldAccount ? ServerText.NoSuchAccount : FaultOf(name, password, repeated, email);
        if (fault != 0)
        {
            player.Send(PacketCodeCSS.NORMAL_REGISTER, answer => answer.AddUInt8(REFUSED).AddInt32(fault));
            return;
        }
        var account = Realm.Accounts.Add(name, password);
        account.Email = email;
        account.DeviceId = player.DeviceId;
        Welcome(player, account, name, password);
    }

    /// <summary>The id of the error text for a registration; 0 if it is valid.</summary>
    int FaultOf(string name, string password, string repeated, string email)
    {
        if (!IsLengthAllowed(name) || !IsLengthAllowed(password)) return ServerText.WrongLength;
        if (password != repeated) return ServerText.PasswordsDiffer;
        if (!IsEmail(email)) return ServerText.BadEmail;
        return Realm.Accounts.Find(name) is null ? 0 : ServerText.NameTaken;
    }

    void ChangePassword(Session player, InPacket packet)
    {
        var name = packet.GetString();
        var password = packet.GetString();
        var repeated = packet.GetString();
        // This realm sends no e-mail, so only the machine that created an account can change its password.
        var account = Realm.Accounts.Find(name) is { } found && found.DeviceId == player.DeviceId ? found : null;
        if (account is null) Answer(REFUSED, ServerText.NoSuchAccount);
        else if (password != repeated) Answer(REFUSED, ServerText.PasswordsDiffer);
        else if (!IsLengthAllowed(password)) Answer(REFUSED, ServerText.WrongLength);
        else
        {
            account.Password = password;
            Answer(DONE, ServerText.PasswordChanged);
        }

        void Answer(byte result, int text) => player.Send(PacketCodeCSS.PASSWORD_RECOVERY, answer => answer.AddUInt8(result).AddInt32(text));
    }

    /// <summary>Sends one zone with one group, and a channel for each game server.</summary>
    void SendChannels(Session player, InPacket _) => player.Send(PacketCodeCSS.CHANNEL_LIST, packet =>
    {
        // Each list starts with its count, and each entry with its id.
        packet.AddUInt8(1).AddUInt32(1).AddString("Talveria");
        // The bool would restrict the group to subscribers.
        packet.AddUInt8(1).AddUInt32(1).AddString(T("Tides")).AddBool(false);
        packet.AddUInt8((byte)Realm.GameServers.Count);
        for (var i = 0; i < Realm.GameServers.Count; i++)
        {
            var server = Realm.GameServers[i];
            // The last number is the channel type.
            AddPopulation(packet.AddUInt32((uint)i + 1).AddString(i == 0 ? T("Ebb") : T("Flood")), server).AddUInt8(ChannelData.ORDINARY);
            // The only address of the channel, without a name. The last bool would show its ping.
            packet.AddUInt8(1).AddUInt32(1).AddString("").AddString(Server.HOST).AddUInt16(server.Port).AddBool(false);
        }
    });

    void SendChannel(Session player, InPacket request)
    {
        var zone = request.GetUInt32();
        var group = request.GetUInt32();
        var channel = request.GetUInt32();
        if (Realm.GameServers.ElementAtOrDefault((int)channel - 1) is { } server)
            player.Send(PacketCodeCSS.CHANNEL_DATA, packet => AddPopulation(packet.AddUInt32(zone).AddUInt32(group).AddUInt32(channel), server));
    }

    /// <summary>Writes the load of a channel, the colour for it, and that the channel is not full.</summary>
    static OutPacket AddPopulation(OutPacket packet, Server server) =>
        packet.AddFloat(Math.Min(1, server.Sessions.Count / 10f)).AddString("#6fb7ae").AddBool(false);
}
