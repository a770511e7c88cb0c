/*
 * Runs a tab for one family of castle structures, whose packet codes are passed in. ReadList
 * builds the tiles and selects one, Select requests its details, and HandleData shows the area for
 * buying, repairing or upgrading that fits the answer. Transact sends the chosen action, and a
 * successful answer leads through Refresh to a new request for details. Upgrades have their own
 * path, from OpenUpgrade through RequestUpgrade and HandleUpgradeData to the UiArkUpgrade dialog.
 * Between request and answer, _selected, _transactionTarget and _upgrade remember what was asked
 * about.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Events;

/// <summary>The packet codes for gates, statues or towers. Otherwise, the three tabs work alike.</summary>
public sealed record ArkStructureCodes(ushort Data, ushort Transaction, ushort UpgradeData)
{
    /// <summary>
    /// All three parameters are ushort, so a swapped pair would still compile. The order is
    /// details, transaction, upgrade details.
    /// </summary>
    public static readonly ArkStructureCodes
        Gate = new(PacketCode.CASTLE_SIEGE_ARK_GATE_DATA, PacketCode.CASTLE_SIEGE_ARK_GATE_TRANSACTION, PacketCode.CASTLE_SIEGE_ARK_GATE_UPGRADE_DATA),
        Statue = new(PacketCode.CASTLE_SIEGE_ARK_STATUE_DATA, PacketCode.CASTLE_SIEGE_ARK_STATUE_TRANSACTION, PacketCode.CASTLE_SIEGE_ARK_STATUE_UPGRADE_DATA),
        Tower = new(PacketCode.CASTLE_SIEGE_ARK_TOWER_DATA, PacketCode.CASTLE_SIEGE_ARK_TOWER_TRANSACTION, PacketCode.CASTLE_SIEGE_ARK_TOWER_UPGRADE_DATA);
}

/// <summary>The tab for gates, statues or towers. Ruined structures can be bought, damaged ones repaired, and intact ones upgraded.</summary>
public sealed class ArkStructures(ArkStructureCodes family) : ArkPage
{
    /// <summary>The actions on a structure: the possible one in answers, the chosen one in requests.</summary>
    public const byte BUY = 0, REPAIR = 1, UPGRADE = 2;

    /// <summary>
    /// The tiles of all groups in one flat list, for the selection marks and for lookups by
    /// identity. GroupOf fills it while the rows are built.
    /// </summary>
    readonly List<UiArkGateStatue> _structures = [];
    Rows<List<ArkGateStatueData>> _groups = null!;
    Rows<ArkUpgradeData> _upgrades = null!;
    Poster _poster = null!;
    Element _buyArea = null!, _repairArea = null!, _upgradeArea = null!;
    Progress _repairLife = null!;
    ArkCosts _buyCosts = null!, _repairCosts = null!;
    Button _buyButton = null!, _repairButton = null!;

    /// <summary>
    /// Null after Reset, and it stays null if the list turns out to be empty.
    /// </summary>
    ArkGateStatueData? _selected;

    /// <summary>
    /// Kept apart from _selected, because the player may select another structure before the answer
    /// arrives. The new state must then go to the tile that was acted on.
    /// </summary>
    ArkGateStatueData? _transactionTarget;

    /// <summary>The upgrade whose data was requested last.</summary>
    (ArkGateStatueData Of, byte Id)? _upgrade;

    /// <summary>The player has clicked an upgrade, so the next answer opens its dialog. Other answers only refresh an open dialog.</summary>
    bool _isUpgradeClicked;

    /// <summary>
    /// Also false when GetWindow returns null, because a property pattern does not match null.
    /// </summary>
    static bool IsDialogOpen => UIWindow.GetWindow<UiArkUpgrade>() is { IsOpen: true };

    /// <summary>
    /// The click handlers read _selected when they run, not when the layout is built, so one set of
    /// buttons serves whichever structure is selected.
    /// </summary>
    protected override Element Layout() => ListWithDetails(
        _groups = new(GroupOf) { Gap = Theme.Gap, Empty = new EmptyState(Icon.Castle, T("The castle has none of these")) },
        _poster = new Poster(new("Structures", Mood.Dusk, Skyline.Gate)) { Height = 198 },
        _buyArea = Area(
            new EmptyState(Icon.Hammer, T("It lies in ruins"), T("It must be built anew.")) { Grow = 1 },
            new Footer(_buyCosts = new(), _buyButton = new Button(Icon.Hammer, T("Build")) { Kind = ButtonKind.Primary, Clicked = () => Transact(_selected, BUY) })),
        _repairArea = Area(
            _repairLife = new Progress(T("Life"), 12),
            new Remark(Icon.Info, T("Only what is whole can be upgraded.")),
            new Spacer(),
            new Footer(_repairCosts = new(), _repairButton = new Button(Icon.Hammer, T("Repair"))
            {
                Kind = ButtonKind.Primary, Clicked = () => Transact(_selected, REPAIR),
            })),
        _upgradeArea = Area(
            new SectionHead(T("Upgrades")),
            new ScrollView
            {
                Grow = 1,
                Children = [_upgrades = new(data => new UiArkUpgradeItem(data, () => OpenUpgrade(data.Id))) { Gap = Theme.Gap }],
            }));

    static Column Area(params Element[] children) => new() { Gap = Theme.WideGap, Grow = 1, Children = children };

    /// <summary>
    /// Besides building the card, this registers its tiles in _structures, which ReadList searches
    /// right after filling the groups.
    /// </summary>
    Card GroupOf(List<ArkGateStatueData> group)
    {
        var tiles = group.ConvertAll(data => new UiArkGateStatue(data) { Clicked = () => Select(data) });
        _structures.AddRange(tiles);
        return new(new Grid { Columns = 2, Cell = (108, 108), Gap = 18, Align = Align.Centre, Padding = 9, Children = tiles });
    }

    protected override void OnCreate()
    {
        OnInfo(family.Data, HandleData);
        On(family.Transaction, HandleTransaction);
        On(family.UpgradeData, HandleUpgradeData);
    }

    public override void ReadList(InPacket packet)
    {
        // Must come before Fill: GroupOf appends to _structures, so tiles of the previous list
        // would otherwise stay in front of the new ones.
        Reset();
        _groups.Fill(packet.List(packet.GetUInt8(), static group =>
        {
            // Sent once for each group and copied into its structures, because only the pair of
            // group and ID identifies one.
            var groupId = group.GetUInt8();
            return group.List(group.GetUInt8(), one => new ArkGateStatueData(groupId, Id: one.GetUInt8(), State: one.GetUInt8(), one.GetUInt16()));
        }));
        // Without structures, nothing is selected and the details stay hidden. Otherwise, if group
        // 0 holds IDs 1 and 2 and group 1 holds ID 1, the first ID is 1 and FindLast returns the
        // one in group 1. It cannot return null, because the first tile matches itself.
        if (_structures is not [var first, ..]) return;
        // Groups may repeat IDs. By design, the tab opens on the last structure with the ID of the first.
        Select(_structures.FindLast(tile => tile.Data.Id == first.Data.Id)!.Data);
    }

    public override void Reset()
    {
        base.Reset();
        _groups.Clear();
        _structures.Clear();
        _selected = null;
    }

    /// <summary>
    /// Also serves to reload: Refresh passes the current selection, and the request is sent even
    /// though nothing else changes.
    /// </summary>
    void Select(ArkGateStatueData structure)
    {
        _selected = structure;
        foreach (var tile in _structures) tile.SetSilently(tile.Data.Is(structure));
        SendRequest(family.Data, packet => packet.AddUInt8(structure.GroupId).AddUInt8(structure.Id));
    }

    void HandleData(InPacket packet)
    {
        // Decides both which area is visible and how the rest of the packet is read: a list for
        // UPGRADE, life and then costs for REPAIR, costs alone for BUY. The reads below must keep
        // their order. Another value hides all three areas and ends the reading early.
        var area = packet.GetUInt8();
        Describe(_poster, packet.GetUInt16(), packet.GetString());
        _buyArea.Visible = area == BUY;
        _repairArea.Visible = area == REPAIR;
        _upgradeArea.Visible = area == UPGRADE;
        // Another member may have repaired the structure. BUY, REPAIR and UPGRADE equal the states RUINED, DAMAGED and WHOLE.
        if (_selected is { } selected) _structures.Find(tile => tile.Data.Is(selected))?.SetStateIcon(area);
        // Refreshes an open dialog, which might otherwise offer a level that another member has bought.
        if (_upgrade is var (of, id) && IsDialogOpen) RequestUpgrade(of, id);
        if (area == UPGRADE) _upgrades.Fill(packet.List(packet.GetUInt8(), ArkUpgradeData.Read));
        if (area == REPAIR)
        {
            // The amounts need their own statement. Written inline below, they would be read after
            // the percentage, because C# evaluates the target of an assignment before its value.
            var life = CurrencyConverter.OutOf(packet.GetInt64(), packet.GetInt64());
            _repairLife.Show(packet.GetUInt8(), 100).Line.Value = life;
        }
        if (area is not (BUY or REPAIR)) return;
        (area == BUY ? _buyCosts : _repairCosts).Show(ArkCosts.Read(packet));
        ArkButton.ApplyState(area == BUY ? _buyButton : _repairButton, packet.GetUInt8());
    }

    /// <summary>
    /// Only upgrades use the trailing bytes: buying level 3 of upgrade 4 sends action 2 and the
    /// array 4, 3. A null structure sends nothing and clears the target, so that HandleTransaction
    /// ignores an answer that is still on its way.
    /// </summary>
    void Transact(ArkGateStatueData? structure, byte action, params byte[] upgrade)
    {
        _transactionTarget = structure;
        if (structure is null) return;
        SendRequest(family.Transaction, packet => packet.AddUInt8(structure.GroupId).AddUInt8(structure.Id).AddUInt8(action).AddArray(upgrade));
    }

    void HandleTransaction(InPacket packet)
    {
        if (!packet.GetSuccess() || _transactionTarget is not { } target) return;
        _structures.Find(tile => tile.Data.Is(target))?.SetStateIcon(packet.GetUInt8());
        // Reloads the selected structure, which need not be the target, so the details keep
        // matching the player's selection.
        Refresh();
    }

    public override void Refresh()
    {
        if (_selected is not null) Select(_selected);
    }

    /// <summary>
    /// The flag is what allows the answer to open a closed dialog. HandleData calls RequestUpgrade
    /// directly, so its refreshes never open one.
    /// </summary>
    void OpenUpgrade(byte upgrade)
    {
        if (_selected is null) return;
        _isUpgradeClicked = true;
        RequestUpgrade(_selected, upgrade);
    }

    void RequestUpgrade(ArkGateStatueData structure, byte id)
    {
        // Stored because PopupUpgradeData contains neither the structure nor the upgrade's ID.
        // HandleData also uses it to repeat the request.
        _upgrade = (structure, id);
        SendRequest(family.UpgradeData, packet => packet.AddUInt8(structure.GroupId).AddUInt8(structure.Id).AddUInt8(id));
    }

    void HandleUpgradeData(InPacket packet)
    {
        if (_upgrade is not var (of, id)) return;
        // An answer that arrives after the player has left the tab opens nothing, but it may still
        // update a dialog that is open.
        var opensDialog = IsOn && _isUpgradeClicked;
        if (!opensDialog && !IsDialogOpen) return;
        _isUpgradeClicked = false;
        var data = PopupUpgradeData.Read(packet);
        // The callback captures the structure, the upgrade and the next level, so selecting
        // another structure later does not redirect the purchase.
        UIWindow.Open<UiArkUpgrade>(this)?.Show(id, data, () => Transact(of, UPGRADE, id, data.NextLevel));
    }
}
