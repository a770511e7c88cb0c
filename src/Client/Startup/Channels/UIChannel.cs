/*
 * Holds the channel list and passes a choice down through it: SelectZone fills the groups,
 * SelectGroup fills the channels, and SelectChannel sets the mirror and the button. On the login
 * screen the list arrives in HandleLoaded together with the stored choice; in the world
 * RequestList asks for it and HandleList reads it. Select leads to Enter, by way of the mirror
 * page if there are several mirrors. Enter then connects to the server, or in the world asks for a
 * move. Only ids are kept as the selection, and the objects are looked up when needed.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Startup;

/// <summary>
/// The window in which the player chooses a zone, group, channel and mirror. After the login it connects to the game server; in the
/// world it moves the character to another channel.
/// </summary>
public sealed partial class UIChannel(UIWindow window) : Panel
{
    static readonly Caption s_noOtherChannel = T(1802, Phrase.NotOpen);

    [InGameplayScene(Dock.Windows)] static UIWindow Window() => new(T("Channels"), static window => new UIChannel(window)) { Name = "UIChannel" };
    [InGameplayScene(Dock.Scene)] static MenuTile Tile() => new(MenuEntry.Channel, Channels.RequestChannelWindow.Invoke);

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        Channels.RequestChannelWindow.Invoke();
        return driver.Locate<UIChannel>();
    }

    const uint NONE = ChannelList.NONE, NO_MIRROR = 0;

    /// <summary>
    /// The text for 2 is a function because it reads the required level from the rest of the
    /// packet.
    /// </summary>
    static readonly ResultTexts s_selectResults = new()
    {
        { 1, s_noOtherChannel },
        { 2, static packet => T(1803, Phrase.NeedsLevel, packet.GetInt32()) },
        { 3, T(1804, Phrase.AlreadyIn) },
        { 4, T(1805, "You cannot change the channel during a fight.") },
        { 5, T(2448, "This channel is open to subscribers only.") },
    };

    OrderedDictionary<uint, ChannelZoneData> _zones = [];

    /// <summary>The last channel that the player entered.</summary>
    (uint Zone, uint Group, uint Channel, uint Mirror) _stored = (NONE, NONE, NONE, NONE);

    uint _selectedZoneId = NONE, _selectedGroupId = NONE, _selectedChannelId = NONE, _selectedMirrorId = NO_MIRROR;

    /// <summary>The channel that the character is on; only set in the world.</summary>
    uint _currentChannelId = NONE;

    /// <summary>
    /// Kept so that a new request can stop the repetition of the one before.
    /// </summary>
    Routine? _request;

    /// <summary>
    /// Each lookup builds on the one before, so an unset or unknown zone id makes all three null.
    /// An id may stay selected although the current list lacks it.
    /// </summary>
    ChannelZoneData? Zone => _zones.GetValueOrDefault(_selectedZoneId);
    ChannelGroupData? Group => Zone?.Groups.GetValueOrDefault(_selectedGroupId);
    ChannelData? Channel => Group?.Channels.GetValueOrDefault(_selectedChannelId);

    static bool IsPermitted(ChannelGroupData group) => !group.Subscription || LoginData.Subscription.IsActive();

    protected override void OnCreate()
    {
        Listen(Channels.ChannelListLoaded, HandleLoaded);
        Listen(Channels.DisplayChannelWindow, offersSubscription =>
        {
            window.Show();
            if (!offersSubscription) return;
            // The stored channel needs the subscription, but the window opens with the first group of its zone.
            Choose(_zoneTabs, _stored.Zone);
            // The zone must be chosen first, because SelectZone replaces the group tabs.
            Choose(_groupTabs, _stored.Group);
            ShowSubscription();
        });
        Listen(Channels.RequestChannelWindow, RequestList);
        // The payment itself doesn't unlock anything; the server is asked for the subscription's
        // state.
        Listen(Channels.ExternalPayment, hasPaid => { if (hasPaid && window.IsOpen) RequestSubscription(); });
        Listen(window.OnStateChangeEvent, HandleWindowState);
        Listen(UIManager.OnPressEnter, PressEnter);
        OnCSS(PacketCodeCSS.CHANNEL_DATA, HandleChannelData);
        OnCSS(PacketCodeCSS.ACCOUNT_SUBSCRIPTION_DATA, HandleSubscription);
        Listen(LoginData.Subscription.OnUpdate, UnlockGroups);
        // On the login screen, LoginHandler reads the list and raises ChannelListLoaded.
        if (!SceneLoader.IsGameplay) return;
        OnCSS(PacketCodeCSS.CHANNEL_LIST, HandleList);
        On(PacketCode.CHANNEL_SELECT, packet =>
        {
            // The channel id follows only a successful result, so it must not be read after a
            // refusal.
            if (!s_selectResults.CheckResult(packet)) return;
            LoginData.ChannelId = packet.GetUInt32();
            window.Hide();
        });
    }

    void HandleWindowState(bool isOpen)
    {
        // Runs on opening and on closing, so the window doesn't open on a mirror or subscription
        // page left from last time.
        ShowPage(_channelPage);
        // In the world, the list is requested at each opening.
        if (SceneLoader.IsGameplay) Clear();
        if (isOpen) _channels.Reveal(Channel);
        else Channels.CloseChannelWindow.Invoke();
    }

    // The list

    void HandleLoaded(ChannelList list)
    {
        Clear();
        _zones = list.Zones;
        // Must be set before Load, because Load takes the zone from it and SelectGroup the
        // channel.
        _stored = (list.ZoneId, list.GroupId, list.ChannelId, list.MirrorId);
        if (list.OpenAtOnce) window.Show();
        Load();
    }

    /// <summary>Opens the window and requests the channel list, repeatedly until it arrives.</summary>
    void RequestList()
    {
        // Shown first, because opening runs HandleWindowState, which clears the former list in the
        // world. A list that is still there would end the repetition below at once.
        window.Show();
        _request?.Stop();
        _request = Every(Request.TIMEOUT, () =>
        {
            // Returning false ends the repetition; HandleList has filled the zones by then.
            if (_zones.Count > 0) return false;
            SendRequestCSS(PacketCodeCSS.CHANNEL_LIST, static packet => packet
                .AddString(LoginData.ServerSelectTenant).AddUInt32(LoginData.AccountID).AddUInt32(SceneLoader.BuildVersion)
                .AddUInt32(LoginData.SelectedZoneId).AddString(SceneLoader.Version));
            return true;
        });
    }

    void HandleList(InPacket packet)
    {
        Clear();
        // Set before Load, because SelectGroup skips this channel in its preselection and MakeRow
        // locks its row.
        _currentChannelId = LoginData.GetChannelId();
        _zones = ChannelZoneData.ReadAll(packet);
        if (_zones.Count > 0)
        {
            Load();
            return;
        }
        PopUp.ShowError(s_noOtherChannel);
        window.Hide();
    }

    /// <summary>
    /// Resets the list and the selection, but not _stored, _currentChannelId or the copies in
    /// LoginData. RequestList therefore still sends the zone that was selected last.
    /// </summary>
    void Clear()
    {
        _zones = [];
        _selectedZoneId = NONE;
        _selectedGroupId = NONE;
        _selectedChannelId = NONE;
        _selectedMirrorId = NO_MIRROR;
        _channels.Clear();
        UpdateSelectButton();
    }

    void Load()
    {
        if (_zones.Count == 0) return;
        // A single zone gets a tab as well, though a hidden one, because the selection below runs
        // through the tabs.
        FillTabs(_zoneTabs, _zoneList, _zones.Count > 1, _zones.Values.Select(static zone => (zone.Id, zone.Name, true)), SelectZone);
        Choose(_zoneTabs, _stored.Zone != NONE ? _stored.Zone : _zones.Keys.First());
    }

    void SelectZone(uint id)
    {
        // The copy in LoginData outlives Clear and goes out with the next list request.
        _selectedZoneId = LoginData.SelectedZoneId = id;
        if (Zone is not { } zone) return;
        // Only the first selection after Clear takes the zone's first group. Later zones keep the
        // group id, so that the player stays in the same group where the new zone has it.
        if (_selectedGroupId == NONE) _selectedGroupId = zone.Groups.Keys.First();
        _channels.Clear();
        // This zone may lack the group that was selected in the last one. Then even a single group needs a tab, so that it can be selected.
        FillTabs(_groupTabs, _groupList, zone.Groups.Count > 1 || Group is null,
            zone.Groups.Values.Select(static group => (group.Id, group.Name, IsPermitted(group))), SelectGroup);
        // If group 2 was selected and this zone has only groups 1 and 5, no tab is switched on:
        // the channels stay empty, and the update below disables the button until the player picks
        // a group.
        Choose(_groupTabs, _selectedGroupId);
        UpdateSelectButton();
    }

    void SelectGroup(uint id)
    {
        _selectedGroupId = id;
        if (Group is not { } group) return;
        // A channel id counts as stored only in its own zone and group; elsewhere the selection
        // starts empty.
        _selectedChannelId = (_selectedZoneId, id) == (_stored.Zone, _stored.Group) ? _stored.Channel : NONE;
        // Also covers a stored channel that is gone from the list. Channels are sorted by id, so
        // with 1, 2 and 3 and the character on 1, this gives 2. If 1 is the only channel, it gives
        // NONE.
        if (Channel is null) _selectedChannelId = group.Channels.Values.FirstOrDefault(channel => channel.Id != _currentChannelId)?.Id ?? NONE;
        // The rows read _selectedChannelId when they are made, so it must be final by now.
        FillChannels(group);
        _channels.Reveal(Channel);
        // Called directly to set the mirror, LoginData and the button for the preselected channel
        // too.
        SelectChannel(_selectedChannelId);
    }

    /// <summary>
    /// Making the rows anew also renews their availability, which UnlockGroups relies on.
    /// </summary>
    void FillChannels(ChannelGroupData group)
    {
        _channels.Clear();
        _channels.Fill(group.Channels.Values);
    }

    UIChannelItem MakeRow(ChannelData channel)
    {
        var isCurrent = channel.Id == _currentChannelId;
        // Rows of a locked group are marked as not available but can still be selected, because
        // ShowSubscription needs a selected channel to name. Only the character's current channel
        // can't be selected at all.
        return new(_selectedZoneId, _selectedGroupId, channel)
        {
            IsCurrent = isCurrent,
            IsAvailable = !isCurrent && Group is { } group && IsPermitted(group),
            Interactable = !isCurrent,
            Value = channel.Id == _selectedChannelId,
            Changed = isOn => { if (isOn) SelectChannel(channel.Id); },
            DoubleClicked = () => _selectButton.Click(),
        };
    }

    void SelectChannel(uint id)
    {
        _selectedChannelId = id;
        if (Channel is { } channel)
        {
            LoginData.SelectedChannelId = id;
            // A single mirror is selected without asking. Without mirrors FirstOrDefault gives 0,
            // which is NO_MIRROR. With two or more, ShowMirrors selects one later.
            if (channel.ConnectionData.Count <= 1) _selectedMirrorId = channel.ConnectionData.Keys.FirstOrDefault();
        }
        UpdateSelectButton();
    }

    /// <summary>
    /// Shows one of the two buttons, depending on whether the group is locked. Without a group the
    /// enter button is shown but disabled, as it is without a channel or on the character's current
    /// one.
    /// </summary>
    void UpdateSelectButton()
    {
        var needsSubscription = Group is { } group && !IsPermitted(group);
        _selectButton.Visible = !needsSubscription;
        _subscriptionButton.Visible = needsSubscription;
        _selectButton.Interactable = Channel is not null && !needsSubscription && _selectedChannelId != _currentChannelId;
    }

    /// <summary>Updates how full a channel is.</summary>
    void HandleChannelData(InPacket packet)
    {
        var zoneId = packet.GetUInt32();
        var groupId = packet.GetUInt32();
        var id = packet.GetUInt32();
        // An update for a channel that is not in the list is dropped, and the rest of its packet
        // stays unread.
        if (_zones.GetValueOrDefault(zoneId)?.Groups.GetValueOrDefault(groupId)?.Channels.GetValueOrDefault(id) is not { } channel) return;
        channel.Population = packet.GetFloat();
        channel.PopulationColor = packet.GetColor();
        channel.IsFull = packet.GetBool();
        var remembered = LoginData.StoredChannelData;
        // The saved id has no group, so zone and channel are compared. The copy of the flag has to
        // follow the list.
        if (remembered.Data is { } stored && stored.zone_id == zoneId && stored.id == id) remembered.IsFull = channel.IsFull;
        // Rows exist only for the selected group. For other groups the changed data is enough,
        // because their rows are made from it later.
        foreach (var row in _channels.Each<UIChannelItem>())
            if (row.Channel == channel) row.Refresh();
    }

    // The choice

    /// <summary>Confirms the selected channel or mirror. In the world, Enter opens the chat instead.</summary>
    void PressEnter()
    {
        if (UIWindow.FocusedWindow != window || SceneLoader.IsGameplay) return;
        if (_channelPage.Visible) _selectButton.ClickByEnterKey();
        else if (_mirrorPage.Visible) _mirrorSelectButton.ClickByEnterKey();
    }

    void Select()
    {
        if (Channel is not { } channel) return;
        // A full channel is refused before any mirror is offered. With no mirror or one, Enter
        // follows directly; from two on, the player chooses.
        if (channel.IsFull) PopUp.ShowError(Phrase.ChannelFull);
        else if (channel.ConnectionData.Count < 2) Enter();
        else ShowMirrors(channel);
    }

    void ShowMirrors(ChannelData channel)
    {
        // The zone is not compared, so that the mirror is also preselected for the same channel of another zone.
        var isLastChannel = _selectedGroupId == _stored.Group && channel.Id == _stored.Channel;
        var hasLastMirror = isLastChannel && channel.ConnectionData.ContainsKey(_stored.Mirror);
        // The mirrors are sorted by id, so Keys[0] is the lowest. It exists, because Select comes
        // here only with two or more. The id must be set before the rows are filled, since
        // MakeMirrorRow compares with it.
        _selectedMirrorId = hasLastMirror ? _stored.Mirror : channel.ConnectionData.Keys[0];
        ShowPage(_mirrorPage);
        _mirrors.Clear();
        _mirrors.Fill(channel.ConnectionData.Values);
    }

    UIChannelMirrorItem MakeMirrorRow(ChannelMirrorData mirror) => new(mirror)
    {
        Value = mirror.Id == _selectedMirrorId,
        Changed = isOn => { if (isOn) _selectedMirrorId = mirror.Id; },
    };

    void Enter()
    {
        // A channel without mirrors is saved too, although it cannot be entered.
        if (!SceneLoader.IsGameplay) Store();
        // NO_MIRROR is the selection for a channel without mirrors, so the lookup fails and
        // nothing is connected or sent.
        if (Channel is not { } channel || !channel.ConnectionData.TryGetValue(_selectedMirrorId, out var mirror)) return;
        if (!SceneLoader.IsGameplay)
        {
            LoginData.ChannelId = channel.Id;
            ShowPage(_channelPage);
            NetworkManager.Connect(mirror.Ip, mirror.Port);
            return;
        }
        // The request names the channel by its id and the mirror by its port. LoginData.ChannelId
        // stays as it is until the CHANNEL_SELECT answer reports success.
        Confirm(T(1800, "Change channel"), T(1801, "Do you want to move to {0}?", channel.Name),
            () => SendRequest(PacketCode.CHANNEL_SELECT, packet => packet.AddUInt32(channel.Id).AddUInt16(mirror.Port)), acceptText: T("Change"));
    }

    void Store()
    {
        // Updated along with the saved data, so that the choice is also preselected when the
        // player comes back to this group before a new list arrives.
        _stored = (_selectedZoneId, _selectedGroupId, _selectedChannelId, _selectedMirrorId);
        LoginData.ChannelMirrorId = _selectedMirrorId;
        DataStorage.Save(DataStorageKey.StoredServer,
            new StoredChannelId { zone_id = _selectedZoneId, id = _selectedChannelId, mirror_id = _selectedMirrorId }, flush: true);
    }

    // Groups for subscribers

    void ShowSubscription()
    {
        // The text names both group and channel, so without a selected channel the page stays
        // closed.
        if (Group is not { } group || Channel is not { } channel) return;
        _subscriptionText.Caption = T(2912, "{0} is open to subscribers only.", $"{group.Name} - {channel.Name}".SetColor(Theme.Teal));
        ShowPage(_subscriptionPage);
    }

    void Subscribe()
    {
        // Goes back first, so the channels are in view again when the shop is closed.
        ShowPage(_channelPage);
        Channels.DisplaySubscriptionShop.Invoke(true);
    }

    void RequestSubscription() => SendRequestCSS(PacketCodeCSS.ACCOUNT_SUBSCRIPTION_DATA, static packet => packet.AddUInt32(LoginData.AccountID));

    void HandleSubscription(InPacket packet)
    {
        // Closing the window ends the repeated requests: a late answer is ignored here, and the
        // delayed call below checks again before it sends.
        if (!window.IsOpen) return;
        LoginData.Subscription.Read(packet);
        // A payment takes a moment to reach the connect server.
        if (!LoginData.Subscription.Enabled) Later(1, () => { if (window.IsOpen) RequestSubscription(); });
    }

    /// <summary>
    /// Runs when the subscription's data changes. FillTabs sets the tabs' transparency only when it
    /// makes them, so it is changed by hand here, while the rows are made anew. The selected
    /// channel is kept.
    /// </summary>
    void UnlockGroups()
    {
        if (!LoginData.Subscription.Enabled) return;
        foreach (var tab in _groupTabs.Children) tab.Alpha = 1;
        if (Group is { } group) FillChannels(group);
        UpdateSelectButton();
    }
}
