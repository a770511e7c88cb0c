/*
 * Sends the player's party commands and applies the server's party packets. ClaimPackets ties each
 * packet code to a handler: some only show the text for a result code, others change the shared
 * list s_members and then raise OnUpdateMembers for the whole list or OnUpdateMember for one
 * member. Members are addressed by a byte id that PARTY_UPDATE_INFO assigns, so that packet must
 * come before the ones with values, positions and quest states. Sending a command changes nothing
 * locally; the list follows the server's packets.
 */
using Talveria.Client.World;

namespace Talveria.Client.Social;

partial class PartyManager
{
    /// <summary>The result code of an invitation. The others are errors.</summary>
    const byte INVITED = 0;

    /// <summary>
    /// The answers to an invitation as they are sent. The 0 of INVITED belongs to the other
    /// direction, where the same packet code brings the invitation.
    /// </summary>
    const byte DECLINES = 0, ACCEPTS = 1;

    /// <summary>
    /// The placeholder is filled by result 15 of an invitation, whose packet holds the number of
    /// levels after the code.
    /// </summary>
    internal static readonly Caption LevelsApart = T(1950, "The members of a party may be at most {0} levels apart.");

    /// <summary>
    /// Static fields are initialised in the order in which they are written. These captions must
    /// stay above the tables, which copy them on creation and would otherwise get default values.
    /// </summary>
    static readonly Caption
        s_title = T(213, "Party"),
        s_notLeader = T(825, "Only the leader of the party can do this."),
        s_noMember = T(826, "This member cannot be reached."),
        s_noParty = T(830, "You are not in a party.");

    // By design, results with an empty text show a message box with only a title.
    static readonly ResultTexts s_requestTexts = new(title: s_title)
    {
        { 1, T(806, "You cannot invite anybody right now.") },
        { 2, T(807, "This player is no longer here.") },
        { 3, T(485, Phrase.TooFar) },
        { 4, T(809, "This player is busy.") },
        { 5, T(810, "This player takes no invitations.") },
        { 7, T(811, "This player is in a party already.") },
        { 8, T(812, "Only the leader of the party can invite.") },
        { 9, Phrase.NotNow },
        { 10, T(814, "Your party is full.") },
        { 11, "" },
        { 12, T(815, "Your invitation was refused.") },
        { 13, T(816, "No party can be formed here.") },
        { 14, T(817, "This player is on the other side.") },
        { 15, static packet => LevelsApart.With(packet.GetInt32()) },
        { 16, "" },
    };

    /// <summary>
    /// Has no entry for 0, because that result is the invitation itself, for which HandleAnswer
    /// shows a question.
    /// </summary>
    static readonly ResultTexts s_answerTexts = new(title: s_title)
    {
        { 1, T(822, "This invitation no longer stands.") },
        { 2, T(823, "This party is full.") },
        { 3, T(824, "You are in a party already.") },
    };

    static readonly ResultTexts s_leaderTexts = new(title: s_title)
    {
        { 1, s_notLeader }, { 2, s_noMember }, { 3, s_noMember },
        { 4, T(827, "This member leads the party already.") }, { 5, s_noMember }, { 6, "" },
    };

    /// <summary>
    /// With result 12 the packet also holds the time to wait, which ReadWait takes from it.
    /// </summary>
    static readonly ResultTexts s_moveTexts = new(title: s_title)
    {
        { 1, Phrase.NotNow },
        { 2, T(829, "You cannot travel from here.") },
        { 3, s_noMember },
        { 4, s_noParty },
        { 5, s_noMember },
        { 6, T(831, "You cannot travel to where this member is.") },
        { 7, T(832, "Your level is too low for that place.") },
        { 8, T(833, "You cannot pay for the journey.") },
        { 9, T(834, "Outlaws cannot travel this way.") },
        { 10, T(2448, "This channel is open to subscribers only.") },
        { 11, T(2449, "This member is on a channel that you cannot enter.") },
        { 12, ReadWait },
    };

    static readonly ResultTexts s_assistTexts = new(title: s_title)
    {
        { 1, s_noParty },
        { 2, T(835, "Nobody of your party is near.") },
        { 3, T(836, "There is nothing to fight here.") },
        { 4, T(837, "You cannot call for help right now.") },
    };

    static readonly ResultTexts s_summonTexts = new(title: s_title)
    {
        { 1, s_notLeader },
        { 2, T(838, "You cannot summon your party right now.") },
        { 3, T(839, "Nobody can be summoned to this place.") },
        { 4, T(840, "There is nobody to summon.") },
        { 5, T(841, "You cannot pay for the summons.") },
        { 6, T(842, "Your level is too low to summon a party.") },
        { 7, ReadWait },
    };

    /// <summary>
    /// Takes the 4-byte index of a unit, since a player who is not in the party has no member id.
    /// The commands for members below take the byte id instead.
    /// </summary>
    public static void SendRequest(uint index) => OutPacket.Create(PacketCode.PARTY_REQUEST).AddUInt32(index).Send();

    /// <param name="result">1 accepts the invitation, 0 refuses it.</param>
    public static void SendAnswer(byte result) => OutPacket.Create(PacketCode.PARTY_ANSWER).AddUInt8(result).Send();

    public static void SendLeaderChange(byte id) => OutPacket.Create(PacketCode.PARTY_LEADER_CHANGE).AddUInt8(id).Send();
    public static void SendMove(byte id) => OutPacket.Create(PacketCode.PARTY_MOVE).AddUInt8(id).Send();
    public static void SendAssist() => OutPacket.SendSimple(PacketCode.PARTY_ASSIST);
    public static void SendSummon() => OutPacket.SendSimple(PacketCode.PARTY_SUMMON);
    /// <summary>
    /// Also serves for leaving, with the player's own id. The member stays in the list until the
    /// server's packet removes it.
    /// </summary>
    public static void SendRemove(byte id) => OutPacket.Create(PacketCode.PARTY_MEMBER_REMOVE).AddUInt8(id).Send();

    public static void SendLeave()
    {
        // Sends nothing if the list has no entry for the player, as there is no id to send then.
        if (GetMe() is { } me) SendRemove(me.Id);
    }

    /// <summary>
    /// Most codes are used in both directions: the handler of a command's code receives its result.
    /// Packets are read strictly in order, so each handler must take the fields as the server wrote
    /// them.
    /// </summary>
    static void ClaimPackets()
    {
        PacketReceiver.RegisterHandler(PacketCode.PARTY_REQUEST, static packet => s_requestTexts.Show(packet));
        PacketReceiver.RegisterHandler(PacketCode.PARTY_ANSWER, HandleAnswer);
        // Unlike the results of the other commands, this packet starts with a member id and not
        // with a result code.
        PacketReceiver.RegisterHandler(PacketCode.PARTY_MEMBER_REMOVE, static packet => RemoveMember(packet.GetUInt8()));
        PacketReceiver.RegisterHandler(PacketCode.PARTY_UPDATE_INFO, HandleUpdateInfo);
        PacketReceiver.RegisterHandler(PacketCode.PARTY_UPDATE, HandleUpdate);
        PacketReceiver.RegisterHandler(PacketCode.PARTY_POSITION, HandlePosition);
        PacketReceiver.RegisterHandler(PacketCode.PARTY_ONQUEST, HandleOnQuest);
        PacketReceiver.RegisterHandler(PacketCode.PARTY_LEAVE, static _ => Leave());
        // Only shows the text for the result. The IsLeader marks in the list are not touched here.
        PacketReceiver.RegisterHandler(PacketCode.PARTY_LEADER_CHANGE, static packet => s_leaderTexts.Show(packet));
        PacketReceiver.RegisterHandler(PacketCode.PARTY_ASSIST, static packet => s_assistTexts.Show(packet));
        PacketReceiver.RegisterHandler(PacketCode.PARTY_MOVE, static packet => s_moveTexts.Show(packet));
        PacketReceiver.RegisterHandler(PacketCode.PARTY_SUMMON, static packet => s_summonTexts.Show(packet));
    }

    /// <summary>
    /// Reads the seconds that follow the result code, so it may run only once per packet and right
    /// after the code was read.
    /// </summary>
    static Caption ReadWait(InPacket packet) => T(2450, "You can do this again in {0}.", MyUtil.SecToString(packet.GetInt32(), seconds: false));

    static void HandleAnswer(InPacket packet)
    {
        // Show reads the code, shows the text of an error and returns the code, so only an
        // invitation gets past this line.
        if (s_answerTexts.Show(packet) != INVITED) return;
        // The inviter's unit index is not needed.
        packet.Skip(sizeof(uint));
        // An initializer runs in the order in which it is written, and two of its values come from
        // the packet: the name is read for Content, then the number for DurationTime. Moving
        // DurationTime above Content would read both wrongly.
        PopUp.Show(new PopUpData
        {
            TypePopUp = PopUpType.FULL,
            Title = s_title,
            Content = T(819, "{0} invites you to a party.", packet.GetString().ToSafeName()),
            Accept = T(820, "Join"),
            Cancel = T(821, "Refuse"),
            OnAccept = static () => SendAnswer(ACCEPTS),
            OnCancel = static () => SendAnswer(DECLINES),
            DurationTime = packet.GetInt32(),
            DestroyOnSceneChange = true,
        });
    }

    /// <summary>
    /// Replaces the whole list. The members are new objects, so values, positions and quest states
    /// received earlier are gone until the server sends them again.
    /// </summary>
    static void HandleUpdateInfo(InPacket packet)
    {
        Join();
        s_members.Clear();
        // The first byte is the number of members. The properties must stay in this order, because
        // each takes the next field of the packet. With a count of 0 the list stays empty.
        packet.List(packet.GetUInt8(), static packet => new PartyMember
        {
            Id = packet.GetUInt8(),
            IsMe = packet.GetBool(),
            IsLeader = packet.GetBool(),
            Display = packet.GetBool(),
            Index = packet.GetUInt32(),
            Name = packet.GetString(),
        }).ForEach(AddMember);
        // Raised once, after all members were added, so that listeners never see a half-filled
        // list.
        OnUpdateMembers.Invoke();
    }

    /// <summary>
    /// The packet is a row of blocks, each with a member id, a count and that many pairs of
    /// property and value. A block of id 3, count 2, Experience 40 and Level 12 sets both values of
    /// member 3 and raises one event.
    /// </summary>
    static void HandleUpdate(InPacket packet)
    {
        while (!packet.IsEmpty())
        {
            var known = GetMember(packet.GetUInt8());
            var count = packet.GetUInt8();
            // The values of an unknown member must be read too, to reach the next one.
            var member = known ?? new();
            // Also stops at the end of the packet, in case the count promises more properties than
            // there are.
            for (var i = 0; i < count && !packet.IsEmpty(); i++) ReadProperty(member, packet);
            // A block without properties changes nothing and raises no event, and neither does one
            // for an unknown member.
            if (known is not null && count > 0) OnUpdateMember.Invoke(known);
        }
    }

    /// <summary>
    /// Reads one property and its value. The packet gives no length for a value, so each case must
    /// read exactly the type that the server writes: an Int32 for the level, a class for Class and
    /// a single byte for the rest. A new property needs a case of its own, or the reading loses its
    /// place.
    /// </summary>
    static void ReadProperty(PartyMember member, InPacket packet)
    {
        switch ((PartyProperty)packet.GetUInt8())
        {
            case PartyProperty.HP: member.HP = packet.GetUInt8(); break;
            case PartyProperty.MP: member.MP = packet.GetUInt8(); break;
            case PartyProperty.SD: member.SD = packet.GetUInt8(); break;
            case PartyProperty.AG: member.AG = packet.GetUInt8(); break;
            case PartyProperty.Experience: member.Experience = packet.GetUInt8(); break;
            case PartyProperty.Level: member.Level = packet.GetInt32(); break;
            case PartyProperty.Class: member.ClassData = packet.GetCharacterClass(); break;
        }
    }

    static void HandlePosition(InPacket packet)
    {
        while (!packet.IsEmpty())
        {
            var member = GetMember(packet.GetUInt8());
            var map = packet.GetUInt16();
            var position = packet.GetVector2();
            // Tested only after the map and position were read. Skipping earlier would leave them
            // in the packet, and the next round would take them for a member id.
            if (member is null) continue;
            member.MapId = map;
            member.X = position.X;
            member.Y = position.Y;
            // Raised after the map and both coordinates are set, so that a listener does not
            // combine a new map with an old position.
            OnUpdateMember.Invoke(member);
        }
    }

    /// <summary>
    /// The packet is a row of pairs of member id and flag, so one packet can update several
    /// members, with one event for each that is known.
    /// </summary>
    static void HandleOnQuest(InPacket packet)
    {
        while (!packet.IsEmpty())
        {
            var member = GetMember(packet.GetUInt8());
            var isOnQuest = packet.GetBool();
            // As in HandlePosition, the flag is read before an unknown member is skipped, to keep
            // the pairs aligned.
            if (member is null) continue;
            member.OnQuest = isOnQuest;
            OnUpdateMember.Invoke(member);
        }
    }
}
