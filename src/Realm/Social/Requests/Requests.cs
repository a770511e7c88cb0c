namespace Talveria.Realm;

/// <summary>Questions with a time to answer, one for each player at a time. The realm's own people say yes after a moment.</summary>
sealed class Requests : Answers
{
    const byte ASKS = 0, DECLINED = 1;

    /// <summary>How long a player may think about an answer.</summary>
    const int SECONDS = 30;

    /// <summary>How far apart two players may stand for a question.</summary>
    const float REACH = 20;

    /// <summary>Seconds until one of the realm's own has said yes.</summary>
    const double MOMENT = 0.8;

    sealed record Question(ushort Code, double Until, Action<bool> Answered);

    /// <summary>The last question to each player, until it is answered.</summary>
    readonly Dictionary<Session, Question> _askedByOthers = [];

    /// <summary>What follows when a player says yes to a question of the realm itself.</summary>
    readonly Dictionary<Session, Action> _askedByRealm = [];

    public Requests(PracticeRealm realm) : base(realm)
    {
        ushort[] codes =
        [
            PacketCode.GUILD_JOIN_ANSWER, PacketCode.GUILD_HOSTILE_ANSWER, PacketCode.GUILD_WAR_ANSWER, PacketCode.GUILD_ALLIANCE_JOIN_ANSWER,
            PacketCode.DUEL_ANSWER, PacketCode.BATTLE_SOCCER_ANSWER,
        ];
        foreach (var code in codes) On(code, Hear);
        On(PacketCode.SHOW_GENERIC_POPUP, (player, packet) =>
        {
            if (_askedByRealm.Remove(player, out var accepted) && packet.GetBool()) accepted();
        });
        // The realm asks only whether to leave a place. A player who has left it has nothing to answer any more.
        Warped(player => _askedByRealm.Remove(player));
        Left(player =>
        {
            _askedByOthers.Remove(player);
            _askedByRealm.Remove(player);
        });
    }

    public static bool Reaches(Session player, Person other) => player.Person is { } own && own != other && own.DistanceTo(other) <= REACH;

    public bool IsAsked(Person person) => person.Player is { } player && _askedByOthers.GetValueOrDefault(player)?.Until > Realm.Now;

    /// <summary>One of the realm's own asks a player.</summary>
    /// <param name="body">What stands between the result and the seconds.</param>
    public void Ask(Session player, ushort code, Action<OutPacket> body, Action accepted) => Put(player, code, body, yes => { if (yes) accepted(); });

    /// <summary>The realm itself asks a player, in served texts, and waits as long as the box stands.</summary>
    public void Ask(Session player, int title, int question, int accept, int cancel, Action accepted)
    {
        const ushort ANSWER_CODE = PacketCode.SHOW_GENERIC_POPUP;
        const int NO_CHECKBOX = -1;

        // The second of two quick clicks opens no other box.
        var isOpen = _askedByRealm.ContainsKey(player);
        _askedByRealm[player] = accepted;
        if (isOpen) return;
        player.Send(PacketCode.SHOW_GENERIC_POPUP, packet => packet.AddUInt16(ANSWER_CODE).AddUInt8((byte)PopUpType.FULL)
            .AddInt32(title).AddInt32(question).AddInt32(accept).AddInt32(cancel).AddInt32(NO_CHECKBOX));
    }

    /// <summary>Lets a player ask somebody. The player hears that the question was put, and of a refusal.</summary>
    /// <param name="refusal">The words for a refusal, where the game has none of its own.</param>
    public void Ask(Session asker, Person other, ushort code, Action<OutPacket> body, Action accepted, string? refusal = null)
    {
        var character = asker.Character;
        if (other.Player is null)
        {
            Realm.Later(MOMENT, asker, accepted);
            return;
        }
        Put(other.Player, code, body, yes =>
        {
            if (character.Player != asker)
            {
                if (yes) other.Player?.Tell(T("{0} has left.", character.Name));
            }
            else if (yes) accepted();
            else if (refusal is not null) asker.Tell(refusal);
            else asker.Send(code, DECLINED);
        });
        asker.Tell(T("{0} has been asked.", other.Name));
    }

    void Put(Session player, ushort code, Action<OutPacket> body, Action<bool> answered)
    {
        _askedByOthers[player] = new(code, Realm.Now + SECONDS, answered);
        player.Send(code, packet =>
        {
            body(packet.AddUInt8(ASKS));
            packet.AddInt32(SECONDS);
        });
    }

    void Hear(Session player, InPacket packet)
    {
        if (_askedByOthers.GetValueOrDefault(player) is not { } question || question.Code != packet.Code) return;
        _askedByOthers.Remove(player);
        if (question.Until >= Realm.Now) question.Answered(packet.GetBool());
    }
}
