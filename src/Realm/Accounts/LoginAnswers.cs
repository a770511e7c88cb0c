using System.Net.Mail;

namespace Talveria.Realm;

/// <summary>The connect server: greeting, accounts and the list of channels.</summary>
sealed class LoginAnswers : Answers
{
    /// <summary>How long the names of accounts and their passwords can be.</summary>
    const int MIN_LENGTH = 4, MAX_LENGTH = 20;

    const int MIN_EMAIL = 5, MAX_EMAIL = 60;

    const byte DONE = 0, REFUSED = 1, REFUSED_IN_WORDS = 2, PROVIDER_REFUSED_IN_WORDS = 4;

    public LoginAnswers(PracticeRealm realm) : base(realm)
    {
        OnCSS(PacketCodeCSS.CONNECT_SUCCESS, Greet);
        OnCSS(PacketCodeCSS.NORMAL_LOGIN, LogIn);
        OnCSS(PacketCodeCSS.NORMAL_REGISTER, Register);
        OnCSS(PacketCodeCSS.PASSWORD_RECOVERY, ChangePassword);
        OnCSS(PacketCodeCSS.SOCIAL_LOGIN, static (player, _) =>
            player.Send(PacketCodeCSS.SOCIAL_LOGIN, static packet =>
                packet.AddUInt8(PROVIDER_REFUSED_IN_WORDS).AddString(T("This realm knows its own accounts only."))));
        OnCSS(PacketCodeCSS.CHANNEL_LIST, SendChannels);
        OnCSS(PacketCodeCSS.CHANNEL_DATA, SendChannel);
        // There is one server, and it is open.
        OnCSS(PacketCodeCSS.SERVER_LIST, static (player, _) =>
            player.Send(PacketCodeCSS.SERVER_LIST, static packet => packet.AddUInt8(1).AddString(T("Practice")).AddUInt8(0)));
        OnCSS(PacketCodeCSS.SERVER_SELECT, static (player, _) =>
            player.Send(PacketCodeCSS.SERVER_SELECT, static packet => AddRules(packet.AddUInt8(DONE))));
    }

    /// <summary>The rules of the login forms.</summary>
    public static void AddRules(OutPacket packet)
    {
        // First for the name of an account, and then for its password.
        packet.AddInt32(MIN_LENGTH).AddInt32(MAX_LENGTH).AddInt32(MIN_LENGTH).AddInt32(MAX_LENGTH).AddInt32(MIN_EMAIL).AddInt32(MAX_EMAIL);
        // Classic maps, referrers and captcha are off, social logins disabled; guests are welcome without a notice.
        packet.AddBool(false).AddBool(false).AddBool(false).AddBool(true).AddBool(true).AddString("");
    }

    public static bool HasLength(string word) => word.Length is >= MIN_LENGTH and <= MAX_LENGTH;

    public static bool IsEmail(string address) => MailAddress.TryCreate(address, out _);

    static void Greet(Session player, InPacket packet)
    {
        // Whether the game is being updated, its kind, version and platform: the realm serves them all.
        packet.GetBool();
        packet.GetString();
        packet.GetUInt32();
        packet.GetString();
        player.DeviceId = packet.GetString();
        // What the machine is called, its model and its kind.
        for (var i = 0; i < 3; i++) packet.GetString();
        player.Language = packet.GetString();
        // The game now looks for a newer program, and then asks for the list of bundles.
        player.Send(PacketCodeCSS.IN_APP_UPDATE);
    }

    void LogIn(Session player, InPacket packet)
    {
        var name = packet.GetString();
        var password = packet.GetString();
        var isGuest = packet.GetBool();
        if (isGuest)
        {
            // A guest is known by the machine, so that a lost connection does not cost the character.
            var guest = $"guest {player.DeviceId}";
            Welcome(player, Realm.Accounts.Find(guest) ?? Realm.Accounts.Add(guest, ""), "", "");
        }
        else if (Realm.Accounts.Find(name) is { } account && password != "" && account.Accepts(password))
            Welcome(player, account, name, password);
        else
            player.Send(PacketCodeCSS.NORMAL_LOGIN, static answer => answer.AddUInt8(REFUSED_IN_WORDS).AddString(T("Account or password is wrong.")));
    }

    static void Welcome(Session player, Account account, string name, string password)
    {
        player.Account = account;
        account.Language = player.Language;
        account.Data = Guid.NewGuid().ToString("N");
        account.Token = Guid.NewGuid().ToString("N");
        // The bool says that the account knows this device. About an unknown one, the game would ask the player.
        player.Send(PacketCodeCSS.NORMAL_LOGIN, packet => account.Kept<Subscription>().Write(packet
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
        // Old accounts can be taken over after a login through a provider, which this realm doesn't have.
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

    /// <summary>The text that says what is wrong with a registration, or 0.</summary>
    int FaultOf(string name, string password, string repeated, string email)
    {
        if (!HasLength(name) || !HasLength(password)) return ServerText.WrongLength;
        if (password != repeated) return ServerText.PasswordsDiffer;
        if (!IsEmail(email)) return ServerText.BadEmail;
        return Realm.Accounts.Find(name) is null ? 0 : ServerText.NameTaken;
    }

    void ChangePassword(Session player, InPacket packet)
    {
        var name = packet.GetString();
        var password = packet.GetString();
        var repeated = packet.GetString();
        // Without mail, only the machine that made an account can prove that it owns it.
        var account = Realm.Accounts.Find(name) is { } found && found.DeviceId == player.DeviceId ? found : null;
        if (account is null) Answer(REFUSED, ServerText.NoSuchAccount);
        else if (password != repeated) Answer(REFUSED, ServerText.PasswordsDiffer);
        else if (!HasLength(password)) Answer(REFUSED, ServerText.WrongLength);
        else
        {
            account.Password = password;
            Answer(DONE, ServerText.PasswordChanged);
        }

        void Answer(byte result, int text) => player.Send(PacketCodeCSS.PASSWORD_RECOVERY, answer => answer.AddUInt8(result).AddInt32(text));
    }

    /// <summary>Sends one zone with one group, and a channel for each door of the world.</summary>
    void SendChannels(Session player, InPacket _) => player.Send(PacketCodeCSS.CHANNEL_LIST, packet =>
    {
        // Each list begins with its count, and each entry with its number.
        packet.AddUInt8(1).AddUInt32(1).AddString("Talveria");
        // The group is not for subscribers only.
        packet.AddUInt8(1).AddUInt32(1).AddString(T("Tides")).AddBool(false);
        packet.AddUInt8((byte)Realm.GameServers.Count);
        for (var i = 0; i < Realm.GameServers.Count; i++)
        {
            var server = Realm.GameServers[i];
            // The last number is the kind of the channel: a common one.
            AddPopulation(packet.AddUInt32((uint)i + 1).AddString(i == 0 ? T("Ebb") : T("Flood")), server).AddUInt8(1);
            // A channel has one door, which needs no name. With a true at the end, the game would show how far away it is.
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

    /// <summary>Writes how full a channel is, the colour of that, and that there is still room.</summary>
    static OutPacket AddPopulation(OutPacket packet, Server server) =>
        packet.AddFloat(Math.Min(1, server.Sessions.Count / 10f)).AddString("#6fb7ae").AddBool(false);
}
