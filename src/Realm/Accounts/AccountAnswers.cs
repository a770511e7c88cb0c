namespace Talveria.Realm;

/// <summary>What a player does with the own account, and the check that a human is there.</summary>
sealed class AccountAnswers : Answers
{
    // Five rows of three dots for each digit, the highest row first.
    static readonly string[] s_digits =
    [
        "###" + "#.#" + "#.#" + "#.#" + "###", ".#." + "##." + ".#." + ".#." + "###", "###" + "..#" + "###" + "#.." + "###", "###" + "..#" + "###" + "..#" + "###",
        "#.#" + "#.#" + "###" + "..#" + "..#", "###" + "#.." + "###" + "..#" + "###", "###" + "#.." + "###" + "#.#" + "###", "###" + "..#" + ".#." + ".#." + ".#.",
        "###" + "#.#" + "###" + "#.#" + "###", "###" + "#.#" + "###" + "..#" + "###",
    ];

    readonly Dictionary<Session, string> _captchas = [];

    public AccountAnswers(PracticeRealm realm) : base(realm)
    {
        OnCSS(PacketCodeCSS.PASSWORD_CHANGE, (player, packet) => Change(player, packet, ServerText.PasswordChanged, static (account, value) => account.Password = value));
        OnCSS(PacketCodeCSS.EMAIL_CHANGE, (player, packet) => Change(player, packet, ServerText.EmailChanged, static (account, value) => account.Email = value));
        OnCSS(PacketCodeCSS.GET_SOCIAL_NETWORKS, static (player, _) => player.Send(PacketCodeCSS.GET_SOCIAL_NETWORKS, static packet => packet.AddUInt8(1)));
        OnCSS(PacketCodeCSS.EXTERNAL_URL_LINKS, static (player, _) => player.Send(PacketCodeCSS.EXTERNAL_URL_LINKS, static packet =>
        {
            // Nobody keeps a web site for this realm.
            for (var i = 0; i < 7; i++) packet.AddString("");
        }));
        OnCSS(PacketCodeCSS.ACCOUNT_DELETE, Delete);
        OnCSS(PacketCodeCSS.CAPTCHA, (player, _) => player.Send(PacketCodeCSS.CAPTCHA, packet => Draw(player, packet.AddBool(true))));
        OnCSS(PacketCodeCSS.CAPTCHA_RESULT, Check);
    }

    static void Change(Session player, InPacket packet, int text, Action<Account, string> set)
    {
        var (value, again, id, token) = (packet.GetString(), packet.GetString(), packet.GetUInt32(), packet.GetString());
        var isRight = player.Account is { } account && account.Id == id && account.Token == token && value == again && value != "";
        if (isRight) set(player.Account!, value);
        player.Send(packet.Code, answer => answer.AddBool(isRight).AddInt32(isRight ? text : ServerText.NoSuchAccount));
    }

    void Delete(Session player, InPacket packet)
    {
        var isRight = player.Account is { } account && account.Id == packet.GetUInt32();
        if (isRight) Realm.Accounts.Remove(player.Account!);
        player.Send(PacketCodeCSS.ACCOUNT_DELETE, answer => answer.AddUInt8(isRight ? (byte)0 : (byte)1));
    }

    void Draw(Session player, OutPacket packet)
    {
        var digits = _captchas[player] = Realm.Random.Next(10_000).ToString("0000");
        foreach (var digit in digits)
            for (var row = 4; row >= 0; row--)
                for (var column = 0; column < 3; column++) packet.AddBool(s_digits[digit - '0'][row * 3 + column] == '#');
    }

    void Check(Session player, InPacket packet)
    {
        var isRight = _captchas.GetValueOrDefault(player) == packet.GetString();
        player.Send(PacketCodeCSS.CAPTCHA_RESULT, answer =>
        {
            if (isRight) answer.AddUInt8(0);
            else Draw(player, answer.AddUInt8(1));
        });
    }
}
