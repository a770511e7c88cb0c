/*
 * Runs the siege clerk's window from the server's packets. HandleInformation brings the stage and
 * the guild's status, stores them in _state and _type, and opens the window; the registration page
 * and the button to the siege depend on these two. Opening a tab goes through HandleValueChanged,
 * which asks the server for that page's data, and separate handlers fill it in when the answer
 * comes. Registering and handing in pennants each ask for confirmation first, and the page changes
 * only after the server's answer.
 */
using Talveria.Client.Items;
using Talveria.Client.Social;
using Talveria.Client.Ui;
using static Talveria.Client.Events.CastleSiegeState;

namespace Talveria.Client.Events;

/// <summary>The stages of the siege cycle.</summary>
public static class CastleSiegeState
{
    /// <summary>
    /// These are the values that the server sends. END_CYCLE must stay the highest, because
    /// HandleInformation takes anything above it for an unknown stage.
    /// </summary>
    public const byte IDLE_1 = 0, REGISTER_GUILD = 1, IDLE_2 = 2, REGISTER_MARK = 3, IDLE_3 = 4, NOTIFY = 5, READY = 6, START = 7, END = 8, END_CYCLE = 9;
}

/// <summary>The siege clerk's window: the castle's holder, the dates of the siege, and the registration of guilds.</summary>
public sealed partial class UICastleSiegeNPC(UIWindow window) : Panel
{
    /// <summary>The registration status of the player's guild.</summary>
    public const byte MAY_NOT_REGISTER = 0, MAY_REGISTER = 1, REGISTERED = 2;

    /// <summary>The indexes of the tabs.</summary>
    const int INFORMATION = 0, REGISTRATION = 1, GUILD_LIST = 2;

    /// <summary>
    /// Must stand above the two tables of results: static fields are initialised in the order of
    /// the text, and both tables read s_closed.
    /// </summary>
    static readonly Caption s_title = T(1038, "Siege"), s_closed = T(2967, "The clerk takes no entries right now.");

    static readonly ResultTexts s_registerTexts = new()
    {
        { 1, T(1087, "Your guild could not be registered.") },
        { 2, T(1088, "Your guild is registered already.") },
        { 3, T(1089, "Those who hold the castle need not register.") },
        { 4, GuildTexts.NoGuild },
        { 5, GuildTexts.NotMaster },
        { 6, s_closed },
        { 7, T(2968, "Your guild does not meet the terms of the siege.") },
    };

    /// <summary>
    /// The codes differ from those of registration: 3 means no guild here, but the castle's holders
    /// there.
    /// </summary>
    static readonly ResultTexts s_signTexts = new()
    {
        { 1, T(1090, "Your guild is not registered for the siege.") },
        { 3, GuildTexts.NoGuild },
        { 4, s_closed },
        { 5, T(2969, "You do not have so many pennants.") },
    };

    /// <param name="Sign">The pennants that the guild has handed in.</param>
    sealed record CastleSiegeGuildData(string Name, int Sign, byte Side);

    /// <summary>One of <see cref="MAY_NOT_REGISTER"/>, <see cref="MAY_REGISTER"/> and <see cref="REGISTERED"/>.</summary>
    byte _type;

    /// <summary>The stage of the siege, one of <see cref="CastleSiegeState"/>.</summary>
    byte _state = byte.MaxValue;

    bool IsRegistering => _state is REGISTER_GUILD or REGISTER_MARK;

    protected override void OnCreate()
    {
        On(PacketCode.CASTLE_SIEGE_INFORMATION, HandleInformation);
        On(PacketCode.CASTLE_SIEGE_GUILD_LIST, HandleGuildList);
        On(PacketCode.CASTLE_SIEGE_SIGN_INFORMATION, packet => SetSignAmount(packet.GetInt32()));
        On(PacketCode.CASTLE_SIEGE_REGISTER, HandleRegister);
        On(PacketCode.CASTLE_SIEGE_REGISTER_SIGN, HandleRegisterSign);
        // Pennants can come and go while the window is open, so the count and the input's limit
        // are worked out again.
        WhenFundsChange(window, CountSigns);
        WhenOpened(window, () => _sections.Selected = INFORMATION);
    }

    /// <summary>
    /// The reads must keep this order, as each one moves on through the packet: two names, stage,
    /// status, three dates, the remaining time and two flags.
    /// </summary>
    void HandleInformation(InPacket packet)
    {
        _holder.Title = T(1068, "<size=60%>Held by</size><br>{0}", packet.GetString().ToSafeName());
        _holder.Line = T(1069, "Master: {0}", packet.GetString().ToSafeName());
        _state = packet.GetUInt8();
        _type = packet.GetUInt8();
        _startDateText.Caption = ReadDate(packet, T(1073, "This stage began: <b>{0:00}/{1:00}/{2}, {3:00}:{4:00}</b>"));
        _endDateText.Caption = ReadDate(packet, T(1074, "This stage ends: <b>{0:00}/{1:00}/{2}, {3:00}:{4:00}</b>"));
        _siegeDateText.Caption = ReadDate(packet, T(1075, "Your siege, at the earliest: <b>{0:00}/{1:00}/{2}, {3:00}:{4:00}</b>"));
        _siegeDateText.Color = DatabaseManager.GetColor(ItemColorType.ARCHANGEL);
        _remainingTimeText.Text.CountDown(new(packet.GetUInt32()), static left => T(1076, "{0} left", MyUtil.SecToString(left, seconds: false)));
        _registerGuildButton.Visible = _registerGuildButton.Interactable = packet.GetBool();
        _registerSignButton.Visible = _registerSignButton.Interactable = packet.GetBool();

        // Above END_CYCLE, NameOf has no text to give, so the chip is hidden.
        _stateText.Visible = _state <= END_CYCLE;
        _stateText.Show(NameOf(_state), DatabaseManager.GetColor(ItemColorType.LEVEL), Icon.Flag);
        // The pattern takes in both stages, so the status is required for READY and for START
        // alike.
        _enterButton.Interactable = _type == REGISTERED && _state is READY or START;
        _sections[REGISTRATION].Interactable = IsRegistering;
        // The stage can change while the registration tab is open.
        if (window.IsOpen && _sections.Selected == REGISTRATION)
        {
            if (IsRegistering) ShowRegistration();
            else _sections.Selected = INFORMATION;
        }
        // The open list is asked for again but not cleared, so the old rows stay until the answer
        // comes.
        if (window.IsOpen && _sections.Selected == GUILD_LIST) OutPacket.SendSimple(PacketCode.CASTLE_SIEGE_GUILD_LIST);
        // Comes last, so that the checks of IsOpen above see whether the window was open before
        // this packet.
        window.Show();
    }

    /// <summary>
    /// The packet has the year first, the text the day: 2031, 4, 9, 20, 5 becomes 09/04/2031,
    /// 20:05.
    /// </summary>
    static Caption ReadDate(InPacket packet, Caption text)
    {
        var year = packet.GetUInt16();
        var month = packet.GetUInt8();
        var day = packet.GetUInt8();
        var hour = packet.GetUInt8();
        var minute = packet.GetUInt8();
        return text.With(day, month, $"{year}", hour, minute);
    }

    static Caption NameOf(byte state) => state switch
    {
        IDLE_1 or IDLE_2 or IDLE_3 => T(1077, "A time of peace"),
        REGISTER_GUILD => T(1078, "Guilds may register"),
        REGISTER_MARK => T(1079, "Handing in pennants"),
        NOTIFY => T(1080, "The sides are chosen"),
        READY => T(1081, "Ready for the siege"),
        START => T(1082, "Under siege"),
        END => T(1083, "The siege is over"),
        END_CYCLE => T(1084, "A truce holds"),
        _ => default,
    };

    /// <summary>
    /// Clears what an earlier visit left on the page before the new data arrives. The overview
    /// needs nothing, since HandleInformation has filled it.
    /// </summary>
    void HandleValueChanged(int section)
    {
        if (section == REGISTRATION)
        {
            _registerSignInput.SetSilently(0);
            SetSignAmount(0);
            ShowRegistration();
        }
        if (section != GUILD_LIST) return;
        _guilds.Clear();
        SendRequest(PacketCode.CASTLE_SIEGE_GUILD_LIST);
    }

    /// <summary>
    /// Chooses what the page shows from stage and status. A registered guild in REGISTER_MARK sees
    /// the pennants; in REGISTER_GUILD it sees the guild's part with its button disabled. With
    /// MAY_NOT_REGISTER only the explaining text is left.
    /// </summary>
    void ShowRegistration()
    {
        var hasSigns = _state == REGISTER_MARK && _type == REGISTERED;
        _registerNoneText.Visible = _type == MAY_NOT_REGISTER;
        _registerNoneText.Color = DatabaseManager.GetColor(ItemColorType.DISABLED);
        _registerGuildWindow.Visible = _type != MAY_NOT_REGISTER && IsRegistering && !hasSigns;
        _registerSignWindow.Visible = hasSigns;
        // Only ever disables the button, so a refusal that came with the information packet
        // stands.
        if (_state == REGISTER_MARK || _type == REGISTERED) _registerGuildButton.Interactable = false;
        CountSigns();
        _signSlot.Assign(new Item(Item.Pennant));
        // The answer goes to SetSignAmount and replaces the number shown until then.
        OutPacket.SendSimple(PacketCode.CASTLE_SIEGE_SIGN_INFORMATION);
    }

    void SetSignAmount(int amount) => _registerSignRegisteredText.Caption = T(1095, "Handed in: <b>{0}</b>", amount);

    void ResetSignInput()
    {
        _registerSignInput.SetSilently(0);
        CountSigns();
    }

    void CountSigns()
    {
        var held = InventoryManager.Instance.GetItemAmount(Item.Pennant);
        _registerSignCurrentText.Caption = T(1094, "In your bag: <b>{0}</b>", held);
        // The limit is set before the button is updated, since the button depends on whether the
        // input is valid.
        _registerSignInput.SetMaximum(held);
        UpdateSignButton();
    }

    void UpdateSignButton() => _registerSignButton.Interactable = _registerSignInput is { Value: > 0, IsValid: true };

    void HandleGuildList(InPacket packet)
    {
        // An answer that comes after the player has left the tab is dropped; opening the tab again
        // sends a new request.
        if (_sections.Selected != GUILD_LIST) return;
        _guilds.Fill(packet.List(packet.GetInt32(), static one => new CastleSiegeGuildData(one.GetString(), one.GetInt32(), one.GetUInt8())).Index());
    }

    void HandleClickRegisterGuild() =>
        Confirm(s_title, T(1039, "Do you want to register your guild for the siege?"), T(1040, "Register"), T(1041, "Not now"),
            () => SendRequest(PacketCode.CASTLE_SIEGE_REGISTER));

    void HandleRegister(InPacket packet)
    {
        var isRegistered = s_registerTexts.CheckResult(packet);
        // After a refusal the button works again, so the player can retry.
        _registerGuildButton.Interactable = !isRegistered;
        if (!isRegistered) return;
        // Set here so that ShowRegistration knows the new status without another information
        // packet.
        _type = REGISTERED;
        PopUp.Show(s_title, T(1086, "Your guild is registered for the siege."));
    }

    void HandleClickRegisterSign()
    {
        // Read once, so the question, the check of the funds and the request all use the same
        // number, even if the input changes meanwhile.
        var amount = (int)_registerSignInput.Value;
        Confirm(s_title, T(1042, "Do you want to hand in {0} of your pennants? They are not given back.", amount),
            T(1043, "Hand in"), T(1044, "Keep them"), () => SendRequest(PacketCode.CASTLE_SIEGE_REGISTER_SIGN, packet => packet.AddInt32(amount)),
            findIssue: () => CheckFunds((Item.Pennant, amount)));
    }

    void HandleRegisterSign(InPacket packet)
    {
        // The new total follows only a successful result, so it is read only then. The input is
        // reset in either case.
        if (s_signTexts.CheckResult(packet)) SetSignAmount(packet.GetInt32());
        ResetSignInput();
    }

    /// <summary>
    /// Hides the window without waiting for the answer. If the server refuses, UICastleSiege shows
    /// the reason.
    /// </summary>
    void HandleClickMoveToEvent() => Confirm(T(1412, "Do you want to go to the siege now?"), () =>
    {
        OutPacket.SendSimple(PacketCode.CASTLE_SIEGE_MOVE_TO_EVENT);
        window.Hide();
    }, acceptText: T("Travel"));
}
