namespace Talveria.Realm;

/// <summary>Questions that players accept or refuse. Simulated players accept after a moment.</summary>
sealed class Requests : Answers
{
    const byte ASKS = 0, DECLINED = 1;

    const int SECONDS_TO_ANSWER = 30;

    /// <summary>The largest distance between two players for a question.</summary>
    const float REACH = 20;

    /// <summary>Seconds until a simulated player accepts.</summary>
    const double ACCEPT_DELAY = 0.8;

    sealed record Question(ushort Code, double Until, Action<bool> Answered);

    /// <summary>The last question to each player, until it is answered.</summary>
    readonly Dictionary<Session, Question> _askedByOthers = [];

    /// <summary>The actions to run when players accept a question of the realm itself.</summary>
    readonly Dictionary<Session, Action> _askedByRealm = [];

    public Requests(PracticeRealm realm) : base(realm)
    {
        ushort[] codes =
        [
            PacketCode.GUILD_JOIN_ANSWER, PacketCode.GUILD_HOSTILE_ANSWER, PacketCode.GUILD_WAR_ANSWER, PacketCode.GUILD_ALLIANCE_JOIN_ANSWER,
            PacketCode.DUEL_ANSWER, PacketCode.BATTLE_SOCCER_ANSWER,
        ];
        foreach (var code in codes) On(code, HandleAnswer);
        On(PacketCode.SHOW_GENERIC_POPUP, (player, packet) =>
        {
            if (_askedByRealm.Remove(player, out var accepted) && packet.GetBool()) accepted();
        });
        // The realm only asks whether to leave a match. A respawn there keeps the question open.
        OnWarped(player =>
        {
            if (!Realm.Get<EventMaps>().IsOnMatchMap(player)) _askedByRealm.Remove(player);
        });
        OnLeft(player =>
        {
            _askedByOthers.Remove(player);
            _askedByRealm.Remove(player);
        });
    }

    public static bool IsInReach(Session player, Person other) => player.Person is { } own && own != other && own.DistanceTo(other) <= REACH;

    /// <summary>Whether a question to this person is open. A new question would replace it.</summary>
    public bool HasOpenQuestion(Person person) => person.Player is { } player && _askedByOthers.GetValueOrDefault(player)?.Until > Realm.Now;

    /// <summary>Asks a player in the name of a simulated player.</summary>
    /// <param name="body">Writes the fields between the result and the time limit.</param>
    public void Ask(Session player, ushort code, Action<OutPacket> body, Action accepted) =>
        SendQuestion(player, code, body, yes => { if (yes) accepted(); });

    /// <summary>Asks a player in the name of the realm, with texts by their ids and no time limit.</summary>
    public void Ask(Session player, int title, int question, int accept, int cancel, Action accepted)
    {
        const ushort ANSWER_CODE = PacketCode.SHOW_GENERIC_POPUP;
        const int NO_CHECKBOX = -1;

        // If the question is still open, only the action is replaced.
        var isOpen = _askedByRealm.ContainsKey(player);
        _askedByRealm[player] = accepted;
        if (isOpen) return;
        player.Send(PacketCode.SHOW_GENERIC_POPUP, packet => packet.AddUInt16(ANSWER_CODE).AddUInt8((byte)PopUpType.FULL)
            .AddInt32(title).AddInt32(question).AddInt32(accept).AddInt32(cancel).AddInt32(NO_CHECKBOX));
    }

    /// <summary>Asks another person in the name of a player, and tells the player about a refusal.</summary>
    /// <param name="refusal">The message for that; null if the client has its own.</param>
    public void Ask(Session asker, Person other, ushort code, Action<OutPacket> body, Action accepted, string? refusal = null)
    {
        var character = asker.Character;
        if (other.Player is null)
        {
            Realm.Later(ACCEPT_DELAY, asker, accepted);
            return;
        }
        SendQuestion(other.Player, code, body, yes =>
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

    void SendQuestion(Session player, ushort code, Action<OutPacket> body, Action<bool> answered)
    {
        _askedByOthers[player] = new(code, Realm.Now + SECONDS_TO_ANSWER, answered);
        player.Send(code, packet =>
        {
            body(packet.AddUInt8(ASKS));
            packet.AddInt32(SECONDS_TO_ANSWER);
        });
    }

    void HandleAnswer(Session player, InPacket packet)
    {
        if (_askedByOthers.GetValueOrDefault(player) is not { } question || question.Code != packet.Code) return;
        _askedByOthers.Remove(player);
        if (question.Until >= Realm.Now) question.Answered(packet.GetBool());
    }
}
