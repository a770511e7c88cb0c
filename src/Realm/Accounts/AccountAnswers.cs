using Talveria.Client.Items;
using Talveria.Client.Startup;

namespace Talveria.Realm;

/// <summary>Handles the account window, moving a character to another account, and captchas.</summary>
sealed class AccountAnswers : Answers
{
    const byte DONE = 0, REFUSED = 1, LIST_FULL = 3;

    /// <summary>The number of web pages that the start screen can link to.</summary>
    const int PAGES = 7;

    /// <summary>Seconds until the player of a deleted account is logged out, to leave time for the message.</summary>
    const double LOGOUT_DELAY = 3;

    // Bitmaps of 3 x 5 dots, with the top row first
    static readonly string[] s_digits =
    [
        "###" + "#.#" + "#.#" + "#.#" + "###", ".#." + "##." + ".#." + ".#." + "###",
        "###" + "..#" + "###" + "#.." + "###", "###" + "..#" + "###" + "..#" + "###",
        "#.#" + "#.#" + "###" + "..#" + "..#", "###" + "#.." + "###" + "..#" + "###",
        "###" + "#.." + "###" + "#.#" + "###", "###" + "..#" + ".#." + ".#." + ".#.",
        "###" + "#.#" + "###" + "#.#" + "###", "###" + "#.#" + "###" + "..#" + "###",
    ];

    readonly Dictionary<Session, string> _captchas = [];
    readonly HashSet<Session> _solvers = [];

    public AccountAnswers(PracticeRealm realm) : base(realm)
    {
        OnCSS(PacketCodeCSS.PASSWORD_CHANGE, (player, packet) =>
            Change(player, packet, LoginAnswers.IsLengthAllowed, ServerText.WrongLength, ServerText.PasswordChanged,
                static (account, value) => account.Password = value));
        OnCSS(PacketCodeCSS.EMAIL_CHANGE, (player, packet) =>
            Change(player, packet, LoginAnswers.IsEmail, ServerText.BadEmail, ServerText.EmailChanged,
                static (account, value) => account.Email = value));
        OnCSS(PacketCodeCSS.GET_SOCIAL_NETWORKS, SendAccountOptions);
        OnCSS(PacketCodeCSS.EXTERNAL_URL_LINKS, static (player, _) => player.Send(PacketCodeCSS.EXTERNAL_URL_LINKS, static packet =>
        {
            // This realm has no web site.
            for (var i = 0; i < PAGES; i++) packet.AddString("");
        }));
        OnCSS(PacketCodeCSS.ACCOUNT_DELETE, Delete);
        OnCSS(PacketCodeCSS.CAPTCHA, SendCaptcha);
        OnCSS(PacketCodeCSS.CAPTCHA_RESULT, Check);
        On(PacketCode.CAPTCHA, SendCaptcha);
        On(PacketCode.CAPTCHA_RESULT, Check);
        On(PacketCode.CHARACTER_TRANSFER, Transfer);
        // Guests have no password or e-mail address, so the client hides the pages for changing them.
        OnFirstEntered(static player => player.Send(PacketCode.ACCOUNT_MANAGER_STATE, packet => packet.AddBool(player.Account.IsGuest)));

        Command("transfer", T("gives the letter with which a character moves to another account"), static (player, _) =>
            player.Tell(player.Bags.Give(Letter)
                ? T("Use the letter in your bag. The window Account tells the number of an account.") : T("Your bag is full.")));
    }

    static Thing Letter => new(Item.CharacterTransferParchment());

    /// <summary>Handles the opening of the account window. A new connection has no account yet, so the token identifies it.</summary>
    void SendAccountOptions(Session player, InPacket request)
    {
        var token = request.GetString();
        if (Realm.Accounts.FindByToken(token) is { } account)
        {
            player.Account = account;
            // The client asks these two questions before it deletes an account.
            player.Send(PacketCodeCSS.ACCOUNT_DELETE_STATE, static packet => packet.AddBool(true)
                .AddString(T("Do you want to delete this account with all its characters and all that they own?"))
                .AddString(T("I know that nobody can bring them back.")));
        }
        // This realm has no social logins.
        player.Send(PacketCodeCSS.GET_SOCIAL_NETWORKS, REFUSED);
    }

    static void Change(Session player, InPacket packet, Predicate<string> fits, int unfitText, int doneText, Action<Account, string> set)
    {
        var value = packet.GetString();
        var again = packet.GetString();
        var id = packet.GetUInt32();
        var token = packet.GetString();
        var isOwner = player.Account is { IsGuest: false } account && account.Id == id && account.Token == token;
        // The client itself checks that both values are equal, so there is no text for that.
        var isDone = isOwner && value == again && fits(value);
        if (isDone) set(player.Account!, value);
        var refusal = isOwner ? unfitText : ServerText.NoSuchAccount;
        player.Send(packet.Code, answer => answer.AddBool(isDone).AddInt32(isDone ? doneText : refusal));
    }

    void Delete(Session player, InPacket packet)
    {
        var isRight = player.Account is { } account && account.Id == packet.GetUInt32();
        player.Send(PacketCodeCSS.ACCOUNT_DELETE, isRight ? DONE : REFUSED);
        if (!isRight) return;
        Realm.Accounts.Remove(player.Account!);
        foreach (var playing in Realm.Playing.Where(other => other.Account == player.Account))
            Realm.Later(LOGOUT_DELAY, playing, () => Realm.Get<NetworkAnswers>().Leave(playing, LogoutKind.Login));
    }

    void Transfer(Session player, InPacket packet)
    {
        var character = player.Character;
        var receiver = Realm.Accounts.Find(packet.GetUInt32());
        var result = TakeLetter(player, receiver);
        player.Send(PacketCode.CHARACTER_TRANSFER, result);
        if (result != DONE) return;
        Realm.Get<NetworkAnswers>().Leave(player, LogoutKind.CharacterSelect);
        player.Account.Characters.Remove(character);
        receiver!.Characters.Add(character);
        // Delayed, because a message box would close when the scene changes.
        Realm.Later(1, () => player.ShowBox(T("{0} now belongs to account {1}.", character.Name, receiver.Id)));
    }

    /// <summary>Takes the letter that moves a character to another account, if that account can receive the character.</summary>
    static byte TakeLetter(Session player, Account? receiver)
    {
        if (receiver is null || receiver == player.Account) return Refuse(T("No other account has that number."));
        if (receiver.Characters.Count >= StartupAnswers.MAX_CHARACTERS) return LIST_FULL;
        return player.Bags.Take(Letter) ? DONE : Refuse(T("You have no letter for that."));

        // The client has no texts for these.
        byte Refuse(string why)
        {
            player.ShowBox(why);
            return REFUSED;
        }
    }

    /// <summary>Whether a player has solved a captcha since the last call.</summary>
    public bool ConsumeCaptchaSolution(Session player) => _solvers.Remove(player);

    /// <summary>Sends a captcha. The bool means that an image follows.</summary>
    void SendCaptcha(Session player, InPacket request) => player.Send(request.Code, packet => Draw(player, packet.AddBool(true)));

    void Draw(Session player, OutPacket packet)
    {
        var digits = _captchas[player] = Realm.Random.Next(10_000).ToString("0000");
        // The client expects the bottom row first.
        foreach (var digit in digits)
            for (var row = 4; row >= 0; row--)
                for (var column = 0; column < 3; column++) packet.AddBool(s_digits[digit - '0'][row * 3 + column] == '#');
    }

    void Check(Session player, InPacket packet)
    {
        var isRight = _captchas.GetValueOrDefault(player) == packet.GetString();
        if (isRight && _captchas.Remove(player)) _solvers.Add(player);
        player.Send(packet.Code, answer =>
        {
            if (isRight) answer.AddUInt8(DONE);
            else Draw(player, answer.AddUInt8(REFUSED));
        });
    }
}
