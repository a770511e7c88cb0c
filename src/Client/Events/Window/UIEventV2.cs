/*
 * Lets the player pick an event and a tier and enter it. Each answer leads to the next request:
 * HandleOpen picks a tab, HandleData an event, HandleSelectEvent a tier, and HandleUpdateData
 * fills in level and rewards. The answers leave their results in shared fields, from which
 * UpdateEnterButtonState decides whether entering is possible. Changes of level or tickets and
 * ended countdowns repeat requests in the background without losing the selection. Handlers that
 * fill the window ignore answers that arrive after it has closed.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Events;

/// <summary>The window for entering events. It requests the tabs, the events of a tab, the selected event and its tier, one after another.</summary>
public sealed partial class UIEventV2(UIWindow window) : Panel
{
    /// <summary>
    /// Only this value in the answer to EVENT_SELECT makes the tier switch visible. Any other value
    /// means that the event offers no choice.
    /// </summary>
    public const byte CHOOSES_TIER = 1;

    /// <summary>The number of rewards that fit in the window.</summary>
    const int SHOWN_REWARDS = 5;

    /// <summary>From this number on, the ticket count is shown as "~".</summary>
    const int MANY_TICKETS = 1000;

    /// <summary>Sent as the minimum level.</summary>
    public const int ANY_LEVEL = -1;

    /// <summary>The ticket is used up on entry. An index into <see cref="s_consumptions"/>.</summary>
    public const byte USED_ON_ENTRY = 0;

    /// <summary>The first mode that shows one of <see cref="s_tierLines"/>. Lower modes show a level range.</summary>
    const byte FIRST_TIER_LINE = 2;

    /// <summary>
    /// The server sends the index, so the order must not change.
    /// </summary>
    static readonly Caption[] s_consumptions =
    [
        T(2323, "Used up when you enter."), T(2743, "Used up when the event begins."), T(2744, "Used up only if you win."),
    ];

    /// <summary>
    /// Indexed by the mode minus FIRST_TIER_LINE: mode 3 gives index 1, the line about strength.
    /// </summary>
    static readonly Caption[] s_tierLines =
    [
        T(2837, "The tier follows your rebirths."), T(2838, "The tier follows your strength."), T(2839, "The tier follows your party."),
    ];

    /// <summary>
    /// The key is the result code of EVENT_ENTER. Code 9 is followed by a number in the packet, the
    /// smallest party size, which its text reads.
    /// </summary>
    static readonly ResultTexts s_refusals = new()
    {
        { 1, T(1008, "This event is not open now.") },
        { 2, T(1009, "You need a ticket to enter.") },
        { 3, T(1010, "Your level is too low for this tier.") },
        { 4, T(1011, "Your level is too high for this tier.") },
        { 5, T(1012, "The event is full. Please try again later.") },
        { 6, T(1013, "You have entered this event too often today.") },
        { 7, T(1014, "You cannot enter an event right now.") },
        { 8, T(1834, "Outlaws may not enter.") },
        { 9, static packet => T(2417, "You need a party of at least {0}.", packet.GetInt32()) },
    };

    (byte Type, byte Id) _current = (255, 255);
    /// <summary>
    /// 255 is the highest byte, so no tier counts as locked before the server has answered.
    /// </summary>
    byte _tab, _unlockedTier = 255;

    /// <summary>The tier in the switch, or 0 if the event has no choice of tiers.</summary>
    byte _lastSelectedTier;
    /// <summary>
    /// _allowedTier comes from the answer about the tier, the other three from the answer about the
    /// event.
    /// </summary>
    bool _isOpen, _allowedTier, _ticketAvailable, _limitAvailable;
    int _ticketsHeld;

    /// <summary>The tier that the player selected. It is reset when another event is selected.</summary>
    byte? _wantedTier;

    /// <summary>
    /// A new level can change which tiers are allowed, so the selected event is requested again.
    /// </summary>
    protected override void OnCreate()
    {
        On(PacketCode.EVENT_OPEN, HandleOpen);
        On(PacketCode.EVENT_DATA, HandleData);
        On(PacketCode.EVENT_SELECT, HandleSelectEvent);
        On(PacketCode.EVENT_UPDATE_DATA, HandleUpdateData);
        On(PacketCode.EVENT_ENTER, HandleEnter);
        Listen(window.OnStateChangeEvent, HandleWindowState);
        Listen(InventoryManager.Instance.OnItemChange, HandleItemChange);
        Listen(CharacterManager.OnUpdateLevel, _ => AskAboutChosen());
    }

    void HandleWindowState(bool isOpen)
    {
        // Runs on opening and on closing, so old events and tabs are gone before the first answer.
        // Null keeps the notice about missing events hidden.
        ShowList(null);
        foreach (var tab in _tabs) tab.Visible = false;
        if (isOpen) SendRequest(PacketCode.EVENT_OPEN);
    }

    void HandleOpen(InPacket packet)
    {
        if (!window.IsOpen) return;
        // Indexes without a tab are dropped, because they would be out of range below. With three
        // tabs, 0 to 2 remain.
        var shown = packet.List(packet.GetUInt8(), static one => one.GetUInt8()).FindAll(id => id < _tabs.Length);
        foreach (var id in shown) _tabs[id].Visible = true;
        if (shown is not [var first, ..]) ShowList([]);
        // A tab that is already on raises no change event, so its list is requested here.
        else if (_tabs[first].Value) HandleTabChange(first);
        else _tabs[first].Value = true;
    }

    void HandleTabChange(byte id)
    {
        ShowList(null);
        window.Help?.SetPartID(id + 1);
        // Must be set before AskForList, which reads it. Later background requests use it too.
        _tab = id;
        AskForList();
    }

    void AskForList() => SendRequest(PacketCode.EVENT_DATA, packet => packet.AddUInt8(_tab));

    /// <summary>
    /// Handles both the first list of a tab and its refreshes. A refresh that still contains the
    /// selected event only replaces the rows, while any other list starts afresh and selects an
    /// event.
    /// </summary>
    void HandleData(InPacket packet)
    {
        if (!window.IsOpen) return;
        var type = packet.GetUInt8();
        var selected = packet.GetUInt8();
        var entries = packet.List(packet.GetUInt8(), one => new EventEntry(type, one.GetUInt8(), new(one.GetInt64()), one.GetBool()));
        var events = entries.DistinctBy(static one => one.Id).ToList();
        // The list is requested again whenever an event opens or closes. The selected event stays selected.
        if (_events.Selected is { } chosen && events.Find(one => one.Type == chosen.Type && one.Id == chosen.Id) is { } still)
        {
            _events.Fill(events);
            // chosen is the entry from before the refresh, so a difference means that the event
            // has just opened or closed and its details are outdated.
            if (still.IsOpen != chosen.IsOpen) AskAboutChosen();
            return;
        }
        ShowList(events);
        // Prefers the event named by the server. If it is not in the list, the first is taken:
        // with events 3 and 5 and a wish for 7, that is 3.
        if (events.Count > 0) _events.Select((events.Find(one => one.Id == selected) ?? events[0]).Id);
    }

    /// <param name="events">Null until the server has answered.</param>
    void ShowList(List<EventEntry>? events)
    {
        _events.Fill(events ?? []);
        _details.Visible = false;
        // An empty list matches, null does not. The notice therefore appears only once the server
        // has reported that there are no events.
        _nothing.Visible = events is [];
    }

    void HandleSelectFromEvent(EventEntry entry)
    {
        // A tier chosen for the previous event must not carry over. Updates go through
        // AskAboutChosen, which keeps it.
        _wantedTier = null;
        AskAbout(entry);
    }

    void AskAbout(EventEntry entry) => SendRequest(PacketCode.EVENT_SELECT, packet => packet.AddUInt8(entry.Type).AddUInt8(entry.Id));

    void AskAboutChosen()
    {
        // Does nothing until the details are visible, because the first answer is then still to
        // come and will be current anyway.
        if (IsOn && _details.Visible && _events.Selected is { } entry) RequestInBackground(() => AskAbout(entry));
    }

    /// <summary>Requests the selected event again when the number of tickets changes, because entering may need one.</summary>
    void HandleItemChange()
    {
        var held = InventoryManager.Instance.GetItemAmount(_ticketSlot.GetItem());
        // Any change of the inventory leads here, so most calls must end without a request.
        if (held == _ticketsHeld) return;
        _ticketsHeld = held;
        AskAboutChosen();
    }

    void HandleSelectEvent(InPacket packet)
    {
        if (!window.IsOpen) return;
        var chosen = (packet.GetUInt8(), packet.GetUInt8());
        // Updating the visible event must not block the enter button.
        var isUpdate = _details.Visible && chosen == _current;
        // Must come after isUpdate, which compares with the previous event. Describe makes the
        // details visible, so it has to come later as well.
        _current = chosen;
        _isOpen = packet.GetBool();
        _party.Text.Caption = packet.GetBool() ? Phrase.Yes : Phrase.No;
        _players.Text.Caption = Range(least: packet.GetInt32(), most: packet.GetInt32());
        // Arguments are evaluated from left to right, so their order here is the order in the
        // packet: ticket, needed, owned.
        ShowTicket(packet.GetItem(), needed: packet.GetInt32(), owned: packet.GetInt32());
        var choosesTier = packet.GetUInt8() == CHOOSES_TIER;
        _unlockedTier = packet.GetUInt8();
        var tiers = packet.GetUInt8();
        var suggestedTier = packet.GetUInt8();
        var consumption = packet.GetUInt8();
        // The player's own choice wins over the suggestion, so an update does not turn the switch
        // back.
        var tier = _wantedTier ?? suggestedTier;
        // Reads the rest of the packet, whose length varies, so all fixed fields must be read
        // before it.
        ReadLimit(packet);
        Describe(consumption);

        // Without a choice the range is empty. With 3 tiers the options are Tier 1 to Tier 3.
        _selectTierField.Options = [.. Enumerable.Range(1, choosesTier ? tiers : 0).Select(static number => T(2399, "Tier {0}", number))];
        // Raising the change event here would store the server's suggestion as the player's choice
        // and send a second request.
        _selectTierField.SetSilently(tier);
        _selectTierField.Visible = choosesTier;
        _lastSelectedTier = choosesTier ? tier : (byte)0;
        if (isUpdate) RequestInBackground(() => SendUpdateData(tier));
        else
        {
            // The tier counts as allowed until the server answers.
            _allowedTier = true;
            SendUpdateData(tier);
        }
        UpdateEnterButtonState();
    }

    void Describe(byte consumption)
    {
        // Null for an event without an entry. The description is then empty and the info button
        // hidden.
        var info = DatabaseManager.GetEventInfo(_current.Type, _current.Id);
        UIEventButtonV2.Show(_poster, _current.Type, _current.Id);
        _poster.Line = info?.Description ?? "";
        _infoButton.Visible = info is not null;
        _details.Visible = true;
        _infoButton.Clicked = () => PopUp.Show(T(2343, "About this event"), info?.Info ?? "");
        // An unknown value gives an empty caption instead of an exception.
        _ticketConsumptionDisclaimerText.Caption = s_consumptions.ElementAtOrDefault(consumption);
        _experienceDisclaimer.Visible = consumption == USED_ON_ENTRY;
        window.Help?.SetPartID(_current.Type + 1);
    }

    /// <summary>
    /// Equal bounds become one number: 5 and 5 give "5", while 2 and 10 give "2 to 10".
    /// </summary>
    static Caption Range(int least, int most) => least == most ? $"{least}" : T("{0} to {1}", least, most);

    void ShowTicket(Item ticket, int needed, int owned)
    {
        _ticketContent.Visible = needed > 0;
        // With 2 needed and 1 owned, the ticket is dimmed, shows "1 / 2" and blocks the enter
        // button. An event that needs none counts as satisfied.
        _ticketAvailable = needed <= 0 || owned >= needed;
        _ticketSlot.Assign(ticket);
        // Counted in the inventory and not taken from owned, because HandleItemChange compares it
        // with the same count.
        _ticketsHeld = InventoryManager.Instance.GetItemAmount(ticket);
        _ticketSlot.IsDim = !_ticketAvailable;
        _ticketSlot.Count = owned >= MANY_TICKETS ? $"~ / {needed}" : $"{owned} / {needed}";
        _ticketSlot.CountColor = _ticketAvailable ? Theme.Bone : ItemColorType.GetColor(ItemColorType.LOW_LEVEL);
        _ticketSlot.Edge = _ticketAvailable ? default : ItemColorType.GetColor(ItemColorType.LOW_LEVEL);
    }

    void ReadLimit(InPacket packet)
    {
        _enterLimit.Visible = packet.GetBool();
        // Stays true unless the server says otherwise, so an event without a limit or with entries
        // left can be entered. At 1 of 3 used, no further field follows. At 3 of 3, one more is
        // read.
        _limitAvailable = true;
        if (!_enterLimit.Visible) return;
        var used = packet.GetUInt8();
        var allowed = packet.GetUInt8();
        // The server sends whether another entry is possible only if all entries are used.
        if (used >= allowed) _limitAvailable = packet.GetBool();
        _enterLimit.Text.Caption = T(3143, "{0} / {1}", used, allowed);
        _enterLimit.Text.Color = DatabaseManager.GetColor(used < allowed ? ItemColorType.LEVEL : ItemColorType.LOW_LEVEL);
    }

    void TierSelectorOnValueChanged(int index)
    {
        // Keeping the choice in _wantedTier lets it survive the next update of this event.
        _wantedTier = _lastSelectedTier = (byte)index;
        SendUpdateData(_lastSelectedTier);
    }

    void SendUpdateData(byte tier) => SendRequest(PacketCode.EVENT_UPDATE_DATA, packet => packet.AddUInt8(_current.Type).AddUInt8(_current.Id).AddUInt8(tier));

    void HandleUpdateData(InPacket packet)
    {
        if (!window.IsOpen) return;
        var mode = packet.GetUInt8();
        var least = packet.GetInt32();
        var most = packet.GetInt32();
        // Must be set before ReadLock runs, which uses it to explain the lock.
        _allowedTier = packet.GetBool();
        // The list follows only if the flag is set. Null stands for a tier without rewards and
        // shows the warning, which an empty list would not.
        ShowRewards(packet.GetBool() ? packet.List(packet.GetUInt8(), static one => one.GetItem()) : null);
        _selectTierField.Color = DatabaseManager.GetColor(packet.GetUInt8());

        // Modes below 2 give a negative index and modes above 4 one past the end. Both yield an
        // empty caption, which hides the line.
        var tierLine = s_tierLines.ElementAtOrDefault(mode - FIRST_TIER_LINE);
        // A minimum of -1 shows "Any" and ignores the maximum. Modes with a tier line show "-", as
        // no level range applies.
        if (mode < FIRST_TIER_LINE) _level.Text.Caption = least == ANY_LEVEL ? T(2310, "Any") : Range(least, most);
        else _level.Text.Caption = tierLine.IsEmpty ? "" : "-";
        ShowTierLine(_tierSelectionText, tierLine);
        ShowTierLine(_lockTierText, ReadLock(packet));
        UpdateEnterButtonState();
    }

    /// <summary>Returns why the tier is locked, or an empty caption.</summary>
    Caption ReadLock(InPacket packet)
    {
        // The first reason that applies is shown: class change, then locked tier, then level. With
        // tier 2 unlocked and tier 3 selected, the second one appears. The level number is in the
        // packet only if the flag is set.
        if (packet.GetBool()) return T(2365, "Needs the class change of level {0}", packet.GetInt32());
        if (_lastSelectedTier > _unlockedTier) return T(2403, "Win the tier before this one first.");
        return _allowedTier ? default : T(2726, "This tier is not for your level.");
    }

    static void ShowTierLine(Label label, Caption text)
    {
        label.Caption = text;
        label.Color = DatabaseManager.GetColor(ItemColorType.LOW_LEVEL);
        label.Visible = !text.IsEmpty;
    }

    void ShowRewards(List<Item>? rewards)
    {
        _rewards.Show(rewards?.Take(SHOWN_REWARDS) ?? []);
        _rewardsWarningText.Visible = rewards is null;
        // With 7 rewards the strip shows 5 and the button opens all 7. For null the comparison is
        // false, so the button is hidden.
        _plusRewardsButton.Visible = rewards?.Count > SHOWN_REWARDS;
        _rewardsWarningText.Color = DatabaseManager.GetColor(ItemColorType.LOW_LEVEL);
        _plusRewardsButton.Clicked = () => UIWindow.Open<UIEventDropList>(this)?.Show(rewards ?? []);
        // An open window still shows the previous rewards.
        UIWindow.GetWindow<UIEventDropList>()?.Hide();
    }

    /// <summary>
    /// The daily limit is left out on purpose of the click handler: the button stays usable, and
    /// HandleClickEnter explains that no entries are left.
    /// </summary>
    void UpdateEnterButtonState() => _enterButton.SetState(_isOpen && _allowedTier && _unlockedTier >= _lastSelectedTier && _ticketAvailable);

    void HandleClickEnter()
    {
        if (!_limitAvailable)
        {
            PopUp.ShowError(T(3144, "You have no entries left today."));
            return;
        }
        // Copied before the dialog opens, because an answer may change the fields while it is
        // shown. The player enters the event and tier that were confirmed.
        var type = _current.Type;
        var id = _current.Id;
        var tier = _lastSelectedTier;
        Confirm(T(1028, "Enter the event"), T(1024, "Do you want to enter now?"), T(1029, "Enter"), T(1030, "Not now"),
            () => SendRequest(PacketCode.EVENT_ENTER, packet => packet.AddUInt8(type).AddUInt8(id).AddUInt8(tier)),
            findIssue: () => _enterButton.Interactable ? default : Phrase.NotOpen);
    }

    void HandleEnter(InPacket packet)
    {
        // The windows close only if the result check succeeds. After a refusal they stay open, so
        // the player can choose another event or tier.
        if (s_refusals.CheckResult(packet)) UIWindow.CloseAll();
    }
}
