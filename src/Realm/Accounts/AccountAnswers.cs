using Talveria.Client.Items;
using Talveria.Client.Startup;

namespace Talveria.Realm;

/// <summary>What a player does with the own account, and the check that a human is there.</summary>
sealed class AccountAnswers : Answers
{
    const byte DONE = 0, REFUSED = 1, NO_ROOM = 3;

    /// <summary>The pages that the start screen can lead to.</summary>
    const int PAGES = 7;

    /// <summary>Seconds in which the player reads that the account is gone.</summary>
    const double FAREWELL = 3;

    // Five rows of three dots for each digit, the highest row first.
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
            Change(player, packet, LoginAnswers.HasLength, ServerText.WrongLength, ServerText.PasswordChanged,
                static (account, value) => account.Password = value));
        OnCSS(PacketCodeCSS.EMAIL_CHANGE, (player, packet) =>
            Change(player, packet, LoginAnswers.IsEmail, ServerText.BadEmail, ServerText.EmailChanged,
                static (account, value) => account.Email = value));
        OnCSS(PacketCodeCSS.GET_SOCIAL_NETWORKS, Describe);
        OnCSS(PacketCodeCSS.EXTERNAL_URL_LINKS, static (player, _) => player.Send(PacketCodeCSS.EXTERNAL_URL_LINKS, static packet =>
        {
            // Nobody keeps a web site for this realm.
            for (var i = 0; i < PAGES; i++) packet.AddString("");
        }));
        OnCSS(PacketCodeCSS.ACCOUNT_DELETE, Delete);
        OnCSS(PacketCodeCSS.CAPTCHA, Pose);
        OnCSS(PacketCodeCSS.CAPTCHA_RESULT, Check);
        On(PacketCode.CAPTCHA, Pose);
        On(PacketCode.CAPTCHA_RESULT, Check);
        On(PacketCode.CHARACTER_TRANSFER, Transfer);
        // A guest has no password and no address to change, so the game hides the pages for them.
        EnteredFirst(static player => player.Send(PacketCode.ACCOUNT_MANAGER_STATE, packet => packet.AddBool(player.Account.IsGuest)));

        Command("transfer", T("gives the letter with which a character moves to another account"), static (player, _) =>
            player.Tell(player.Bags.Give(Letter)
                ? T("Use the letter in your bag. The window Account tells the number of an account.") : T("Your bag is full.")));
    }

    static Thing Letter => new(Item.CharacterTransferParchment());

    /// <summary>The account's window has opened. The link may be younger than the login, so the token names the account.</summary>
    void Describe(Session player, InPacket request)
    {
        var token = request.GetString();
        if (Realm.Accounts.FindByToken(token) is { } account)
        {
            player.Account = account;
            // An account can be deleted, after these two questions.
            player.Send(PacketCodeCSS.ACCOUNT_DELETE_STATE, static packet => packet.AddBool(true)
                .AddString(T("Do you want to delete this account with all its characters and all that they own?"))
                .AddString(T("I know that nobody can bring them back.")));
        }
        // No account of this realm can be linked with another login.
        player.Send(PacketCodeCSS.GET_SOCIAL_NETWORKS, REFUSED);
    }

    static void Change(Session player, InPacket packet, Predicate<string> fits, int unfitText, int doneText, Action<Account, string> set)
    {
        var value = packet.GetString();
        var again = packet.GetString();
        var id = packet.GetUInt32();
        var token = packet.GetString();
        var isOwner = player.Account is { IsGuest: false } account && account.Id == id && account.Token == token;
        // The game itself tells the player of two values that differ.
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
        foreach (var playing in Realm.Playing.Where(one => one.Account == player.Account))
            Realm.Later(FAREWELL, playing, () => Realm.Get<NetworkAnswers>().Leave(playing, LogoutKind.Login));
    }

    void Transfer(Session player, InPacket packet)
    {
        var character = player.Character;
        var heir = Realm.Accounts.Find(packet.GetUInt32());
        var result = TakeLetter(player, heir);
        player.Send(PacketCode.CHARACTER_TRANSFER, result);
        if (result != DONE) return;
        Realm.Get<NetworkAnswers>().Leave(player, LogoutKind.CharacterSelect);
        player.Account.Characters.Remove(character);
        heir!.Characters.Add(character);
        // A box that opened now would close with the scene.
        Realm.Later(1, () => player.ShowBox(T("{0} now belongs to account {1}.", character.Name, heir.Id)));
    }

    /// <summary>Takes the letter that moves a character to another account, if that account can have it.</summary>
    static byte TakeLetter(Session player, Account? heir)
    {
        if (heir is null || heir == player.Account) return Refuse(T("No other account has that number."));
        if (heir.Characters.Count >= StartupAnswers.MAX_CHARACTERS) return NO_ROOM;
        return player.Bags.Take(Letter) ? DONE : Refuse(T("You have no letter for that."));

        // The game has no words of its own for these.
        byte Refuse(string why)
        {
            player.ShowBox(why);
            return REFUSED;
        }
    }

    /// <summary>Whether a player has read a captcha since this was last asked.</summary>
    public bool TakeSolution(Session player) => _solvers.Remove(player);

    /// <summary>Sends a captcha. The bool says that a picture follows.</summary>
    void Pose(Session player, InPacket request) => player.Send(request.Code, packet => Draw(player, packet.AddBool(true)));

    void Draw(Session player, OutPacket packet)
    {
        var digits = _captchas[player] = Realm.Random.Next(10_000).ToString("0000");
        // The game draws each digit from the lowest row up.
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
