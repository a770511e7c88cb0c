/*
 * Keeps the server's list of mercenaries and shows the entry at _selectedIndex, with arrows to
 * page through the others. A list packet replaces everything and goes back to the first entry,
 * while an update changes one amount and keeps the selection. Both end in UpdateState, which
 * decides whether the panel is visible and then refreshes the entry through UpdateMercenaryData.
 */
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Events;

/// <summary>Lets the player call mercenaries into the siege. It shows one kind at a time.</summary>
public sealed class UICastleSiegeMercenary : Panel
{
    /// <summary>
    /// Id names the entry in requests and updates; MonsterId serves for the icon and the name.
    /// </summary>
    sealed record MercenaryData(uint Id, ushort MonsterId, string Name, int Amount);

    [InGameplayScene(Dock.Map, HudOrder.Mercenaries)] static UICastleSiegeMercenary Part() => new() { Visible = false };

    [Gallery] static Locator Sample(GameDriver driver) => SiegeSamples.Begin(driver.Command("atoll")).Locate<UICastleSiegeMercenary>();

    List<MercenaryData> _mercenaries = [];
    int _selectedIndex;
    HudPanelHeader _head = null!;
    Slot _icon = null!;
    Label _nameText = null!, _amountText = null!;
    Button _previousButton = null!, _nextButton = null!, _useButton = null!;

    /// <summary>
    /// Null while the list is empty, so callers have to check it.
    /// </summary>
    MercenaryData? Selected => _mercenaries.ElementAtOrDefault(_selectedIndex);

    protected override Element Layout()
    {
        var content = new Column
        {
            Gap = Theme.Gap,
            Children =
            [
                new Row
                {
                    Gap = Theme.Gap,
                    Children =
                    [
                        _previousButton = new Button(Icon.Left) { Size = (24, 42), IconSize = 15, AllowsRapidClicks = true, Clicked = () => Page(-1) },
                        _icon = new Slot(42) { BlocksPointer = false },
                        new Column
                        {
                            Grow = 1,
                            Children = [_nameText = new Label { Look = Look.Value, Lines = 1 }, _amountText = new Label { Look = Look.Quiet }],
                        },
                        _nextButton = new Button(Icon.Right) { Size = (24, 42), IconSize = 15, AllowsRapidClicks = true, Clicked = () => Page(1) },
                    ],
                },
                _useButton = new Button(T("Call")) { Height = 30, Clicked = HandleClickUse },
            ],
        };
        return new HudPanel { Children = [_head = new HudPanelHeader(T("Mercenaries"), content), content] };
    }

    protected override void OnCreate()
    {
        On(PacketCode.CASTLE_SIEGE_MERCENARY_LIST, HandleList);
        // After the success flag the answer holds an ID and an amount, just like an update, so one
        // method reads both.
        On(PacketCode.CASTLE_SIEGE_MERCENARY_USE, packet => { if (packet.GetSuccess()) HandleUpdate(packet); });
        On(PacketCode.CASTLE_SIEGE_MERCENARY_UPDATE, HandleUpdate);
        // Captions update themselves when the language changes, but the name is a plain string.
        Listen(LanguageManager.OnChangeLanguage, UpdateMercenaryData);
        Listen(UserManager.OnWorldTeleportEvent, () => Visible = false);
        Listen(NetworkManager.OnDisconnect, () => Visible = false);
    }

    protected override void OnEnable() => _head.IsFolded = false;

    void HandleList(InPacket packet)
    {
        _selectedIndex = 0;
        // The constructor's arguments are evaluated from left to right, so their order is the
        // order of the fields in the packet.
        _mercenaries = packet.List(packet.GetUInt8(), static one => new MercenaryData(one.GetUInt32(), one.GetUInt16(), one.GetString(), one.GetInt32()));
        UpdateState();
    }

    void HandleUpdate(InPacket packet)
    {
        var id = packet.GetUInt32();
        var amount = packet.GetInt32();
        var index = _mercenaries.FindIndex(mercenary => mercenary.Id == id);
        // A copy with the new amount takes the old record's place. An unknown ID changes no entry.
        if (index >= 0) _mercenaries[index] = _mercenaries[index] with { Amount = amount };
        UpdateState();
    }

    void UpdateState()
    {
        // One kind with some left keeps the panel up, even if the selected kind is used up and its
        // button disabled.
        Visible = _mercenaries.Exists(static one => one.Amount > 0);
        UpdateMercenaryData();
    }

    void UpdateMercenaryData()
    {
        _useButton.Interactable = Selected?.Amount > 0;
        _previousButton.Interactable = _nextButton.Interactable = _mercenaries.Count > 1;
        if (Selected is not { } mercenary) return;
        _icon.Art.SetMonsterIcon(mercenary.MonsterId);
        _nameText.Text = LanguageManager.GetText(LanguageFile.Monster, mercenary.MonsterId, mercenary.Name);
        _amountText.Caption = T("{0} left", mercenary.Amount);
    }

    void Page(int step)
    {
        // Adding the count keeps the sum from going below zero: with three kinds, a step back from
        // 0 gives (0 - 1 + 3) % 3 = 2, and a step on from 2 gives 0. The list must not be empty,
        // which holds because the arrows need at least two kinds.
        _selectedIndex = (_selectedIndex + step + _mercenaries.Count) % _mercenaries.Count;
        UpdateMercenaryData();
    }

    void HandleClickUse()
    {
        // The amount shown does not drop here, but when the server's answer reaches HandleUpdate.
        if (Selected is { Amount: > 0 } mercenary) SendRequest(PacketCode.CASTLE_SIEGE_MERCENARY_USE, packet => packet.AddUInt32(mercenary.Id));
    }
}
