/*
 * Drives the registration window. An information packet opens it, sets which tabs can be chosen
 * and starts the countdown; selecting a tab shows its page and requests the list it needs. Buttons
 * ask for confirmation and then send a request, and the answer comes back as a signal of ArkaWar
 * that updates tabs, lists and counts. The bag is counted anew when the window opens, when funds
 * change and when pennants are accepted.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Events;

/// <summary>The window for joining the war: guilds and members register, hand in pennants and enter. The server decides which tabs are enabled.</summary>
public sealed partial class UIArkaWarNPC(UIWindow window) : Panel
{
    /// <summary>
    /// For guilds and members, where 0 alone means success. Pennants go through AreSignsAccepted,
    /// since 1 is a success there too.
    /// </summary>
    const byte DONE = 0;

    /// <summary>The indices of the tabs.</summary>
    const int OVERVIEW = 0, REGISTER_GUILD = 1, REGISTER_MEMBER = 2, SIGNS = 3, GUILDS = 4, OWN_GUILD = 5;

    /// <summary>
    /// The number of rows in the member list. It is changed through CountMembers, which keeps the
    /// label equal to it.
    /// </summary>
    int _members;

    protected override void OnCreate()
    {
        Listen(ArkaWar.OnInformation, HandleInformation);
        Listen(ArkaWar.OnGuildRegister, HandleRegisterGuild);
        Listen(ArkaWar.OnGuildMemberRegister, HandleRegisterGuildMember);
        Listen(ArkaWar.OnSignRegister, result => { if (ArkaWar.AreSignsAccepted(result)) CountHeldSigns(); });
        Listen(ArkaWar.OnUpdateSignAmount, HandleSignAmountCurrent);
        Listen(ArkaWar.OnClearGuilds, () => _guildsList.Fill([]));
        Listen(ArkaWar.OnAddGuild, guild => _guildsList.Append(guild));
        Listen(ArkaWar.OnClearGuildMembers, HandleClearGuildMembers);
        Listen(ArkaWar.OnAddGuildMember, HandleAddGuildMember);
        WhenOpened(window, CountHeldSigns);
        WhenFundsChange(window, CountHeldSigns);
    }

    void HandleInformation(ArkaWar.Information info)
    {
        // Done before the window shows, and skipped while it is open, so a later information
        // packet does not pull the player away from the current tab.
        if (!window.IsOpen) Select(OVERVIEW);
        // CanViewGuild is about the player's own guild.
        var canViewAllGuilds = info.State > ArkaWarState.CLOSED;
        // One entry per tab, in the order of _tabs. The overview can always be chosen.
        bool[] mayChoose =
        [
            true, info.CanRegisterGuild, info.CanRegisterGuildMember, info.CanRegisterSign, canViewAllGuilds, info.CanViewGuild, info.CanEnter,
        ];
        foreach (var (id, tab) in _tabs.Index()) tab.Interactable = mayChoose[id];
        var state = ArkaWar.GetStateName(info.State);
        // StateLine runs again with the seconds left, and at 0 the line shrinks to the name of the
        // state.
        _stateText.CountDown(new(info.RemainingTime), left => StateLine(state, left));
        HandleSignAmountCurrent(info.SignAmount);
        // Another member may have registered or handed in pennants, so the visible list is requested again.
        // The request methods of ArkaWar would empty it first.
        if (_tabs[OWN_GUILD].Value) OutPacket.SendSimple(PacketCode.ARKA_WAR_VIEW_SELF_GUILD);
        else if (_tabs[GUILDS].Value) OutPacket.SendSimple(PacketCode.ARKA_WAR_VIEW_GUILD_LIST);
        window.Show();
    }

    /// <summary>The state, with its remaining time if the server sends one.</summary>
    static string StateLine(string state, long left) =>
        left > 0 ? T(1681, "<b>{0}</b>, for another {1}", state, MyUtil.SecToString(left, seconds: true)) : $"<b>{state}</b>";

    /// <summary>
    /// Goes through the tab's Changed callback, so selecting a tab in code also swaps the page and
    /// requests its list.
    /// </summary>
    void Select(int id) => _tabs[id].Value = true;

    void OnChangeTab(int id, bool isOn)
    {
        // Turning a tab off ends here, after hiding its page; the requests below are for the tab
        // that was turned on.
        _pages[id].Visible = isOn;
        if (!isOn) return;
        if (id == OWN_GUILD) ArkaWar.RequestViewSelfGuild();
        else if (id == GUILDS) ArkaWar.RequestViewGuildList();
        else if (id == SIGNS) _signAmountInput.Value = 0;
    }

    void CountHeldSigns()
    {
        var held = InventoryManager.Instance.GetItemAmount(Item.Pennant);
        _signAmountInventoryText.Caption = T(1696, "Pennants in your bag: <b>{0}</b>", held);
        // The limit is set before the button is updated, so that the button is judged by the
        // pennants now in the bag.
        _signAmountInput.SetMaximum(held);
        UpdateSignButton();
    }

    void UpdateSignButton() => _registerSignButton.Interactable = _signAmountInput is { Value: > 0, IsValid: true };

    void HandleSignAmountCurrent(int amount)
    {
        // The total is on three pages, and all three labels change together, whichever page is
        // visible.
        foreach (var label in _registeredSignsText) label.Caption = T(1695, "Pennants of your guild: <b>{0}</b>", amount);
    }

    // Requests

    void Propose(Caption question, Action accept, Caption yes = default, Func<ConfirmationIssue>? findIssue = null) =>
        Confirm(ArkaWar.Title, question, yes.Or(T(1689, "Yes")), T(1680, "Not now"), accept, findIssue: findIssue);

    void OnClickRegisterGuild() =>
        Propose(T(1692, "Register your guild for the war?"), () => SendRequest(PacketCode.ARKA_WAR_GUILD_REGISTER));

    void OnClickRegisterGuildMember() =>
        Propose(T(1693, "Register to fight for your guild?"), () => SendRequest(PacketCode.ARKA_WAR_GUILD_MEMBER_REGISTER));

    void OnClickRegisterSign()
    {
        // Taken once at the click, so that the question, the check of the bag and the packet agree
        // on the amount even if the input changes while the question is open.
        var amount = (int)_signAmountInput.Value;
        if (amount <= 0) return;
        var question = T(1698, "Hand in {0} of your pennants? You will not get them back.", amount);
        Propose(question, HandIn, findIssue: () => CheckFunds((Item.Pennant, amount)));

        void HandIn()
        {
            SendRequest(PacketCode.ARKA_WAR_SIGN_OF_LORD_REGISTER, packet => packet.AddInt32(amount));
            // Back to 0, so handing in more needs a new amount.
            _signAmountInput.Value = 0;
        }
    }

    void OnClickEnter() => Propose(T(1679, "Go to the Five Beacons now?"), ArkaWar.RequestEnter, T(1678, "To the war"));

    // Answers

    void HandleRegisterGuild(byte result)
    {
        // The message for a refusal has been shown by ArkaWarTexts before the signal, so there is
        // nothing left to do.
        if (result != DONE) return;
        _tabs[REGISTER_GUILD].Interactable = false;
        // Both tabs need a registered guild.
        _tabs[SIGNS].Interactable = true;
        // Enabled before it is selected, because until now the last information packet may have
        // kept it locked.
        _tabs[OWN_GUILD].Interactable = true;
        Select(OWN_GUILD);
    }

    void HandleRegisterGuildMember(byte result)
    {
        if (result != DONE) return;
        _tabs[REGISTER_MEMBER].Interactable = false;
        // Selecting the tab requests the list anew, now that the player has registered.
        Select(OWN_GUILD);
    }

    /// <summary>
    /// Resets the count with the rows; otherwise the next list would be counted on top of the old
    /// one.
    /// </summary>
    void HandleClearGuildMembers()
    {
        _guildMembersList.Fill([]);
        CountMembers(0);
    }

    void HandleAddGuildMember(ArkaWar.GuildMember member)
    {
        _guildMembersList.Append(member);
        CountMembers(_members + 1);
    }

    void CountMembers(int count)
    {
        _members = count;
        _registeredMembersText.Caption = T(1699, "Registered: <b>{0}</b>", count);
    }
}
