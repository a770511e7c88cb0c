/*
 * Lets the player pick a socket or an errtel rank and carries that choice to a request. For seed
 * spheres, HandleSelectSocket either selects a filled socket for emptying or opens a picker;
 * Select then stores the choice and asks for the requirements, which brings up the bench. For
 * errtels, the server's list of steps decides what a click on a rank does, and ConfirmPrice takes
 * the place of the bench. _selectedSocket and _selectedSeedSphere belong together and are set and
 * cleared as a pair.
 */
using Talveria.Client.Items;
using static Talveria.Client.ItemWindows.UIItemUpgradeTab;

namespace Talveria.Client.ItemWindows;

// The two tabs that begin with the choice of a socket: seed spheres, and the ranks of an errtel.
partial class UIItemUpgrade
{
    /// <summary>The socket to fill or empty.</summary>
    byte? _selectedSocket;

    /// <summary>The sphere to put into the socket. Null takes out the sphere in the socket.</summary>
    StorageItem? _selectedSeedSphere;

    /// <summary>
    /// The steps that the server offers for the errtel. Emptied when the tab changes, so a click
    /// finds no step until the answer arrives.
    /// </summary>
    List<ErrtelUpgradeData> _errtelUpgradeData = [];

    void ShowSockets(Item item)
    {
        if (Tab is not (SEED or ERRTEL)) return;
        _socketItem.Assign(item);
        _socketItemName.Text = _socketItem.GetItemName();
        _socketsHead.Title.Caption = Tab == SEED ? T("Choose a socket") : T("Choose a rank");
        // A range of length 0 empties the list of the other tab.
        var sockets = Enumerable.Range(0, Tab == SEED ? ItemDefine.MAX_SOCKET_SLOT : 0);
        var ranks = Enumerable.Range(0, Tab == ERRTEL ? ItemDefine.MAX_ERRTEL_RANK : 0);
        _sockets.Fill(sockets.Select(socket => (socket, item.GetSocketOption(socket))));
        _errtelSockets.Fill(ranks.Select(rank => ErrtelRank.Of(item, rank)));
    }

    // Seed spheres

    void HandleSelectSocket(int index)
    {
        if (!IsIdle || _held?.Item?.GetSocketOption(index) is not { } socket) return;
        DeselectSocket();
        if (socket.Id != Item.NO_OPTION)
        {
            // A null sphere means removal, so a filled socket needs no picker.
            Select(index, null, T(1884, "Its sphere goes back into your bag.").SetColorID(ItemColorType.DISABLED));
            return;
        }
        var help = T("The seed sphere that goes into socket {0}.", index + 1);
        // The picker opens without content. The answer to this request fills it, and is dropped if
        // the picker has been closed by then.
        UIOwnItemPicker.Open(this, help, () => new UISeedSphereItem(sphere => HandleSelectSeedSphere(index, sphere)))
            ?.Request(PacketCode.ITEM_SEED_SPHERE_UPGRADE_LIST, packet => packet.Add(_held));
    }

    void HandleSeedShpereUpgradeList(InPacket packet) => UIOwnItemPicker.Of(this)?.Fill(UIOwnItemPicker.ReadAnswer(packet));

    void HandleSelectSeedSphere(int socket, StorageItem sphere)
    {
        UIOwnItemPicker.Of(this)?.Close();
        var option = ItemToolTipManager.BuildSeedSphere(sphere.Item!).SetColorID(ItemColorType.OPTION);
        Select(socket, sphere, $"{Item.GetName(sphere.Item, additional: false, loot: false)}\n{option}");
    }

    /// <summary>
    /// Both fields must be set before RequestRequirements, which writes them into the packet and
    /// shows the bench. The caption counts from 1: socket 2 reads "Socket 3".
    /// </summary>
    void Select(int socket, StorageItem? sphere, string description)
    {
        _selectedSocket = (byte)socket;
        _selectedSeedSphere = sphere;
        _socketText.Text = $"<b>{T(561, "Socket {0}", socket + 1)}</b>  {description}";
        RequestRequirements();
    }

    /// <summary>
    /// Doesn't redraw the page. A caller that leaves the bench has to call RequestRequirements
    /// afterwards.
    /// </summary>
    void DeselectSocket()
    {
        _selectedSocket = null;
        _selectedSeedSphere = null;
        UIOwnItemPicker.Of(this)?.Close();
    }

    /// <summary>
    /// Without a socket, RequestRequirements sends nothing on this tab and just shows the list
    /// again.
    /// </summary>
    void HandleClickSocketBack()
    {
        DeselectSocket();
        RequestRequirements();
    }

    /// <summary>
    /// Needs a selected socket. The packet holds the direction, the item, the socket and, only when
    /// a sphere goes in, the sphere.
    /// </summary>
    OutPacket BeginSocketRequest(ushort code)
    {
        var request = OutPacket.Create(code).AddUInt8(_selectedSeedSphere is null ? UpgradeKind.SPHERE_OUT : UpgradeKind.SPHERE_IN);
        request.Add(_held).AddUInt8(_selectedSocket!.Value);
        return _selectedSeedSphere is null ? request : request.Add(_selectedSeedSphere);
    }

    /// <summary>Returns whether the chosen sphere is still in its slot. The server would use up any other sphere there.</summary>
    bool VerifySphere()
    {
        if (_selectedSeedSphere is not { } sphere) return true;
        // Spheres with the same id may differ in level.
        if (sphere.IsAvailable() && StorageManager.GetItem(sphere)?.Level == sphere.Item?.Level) return true;
        HandleClickSocketBack();
        PopUp.ShowError(T("The sphere has been moved. Please choose it again."));
        return false;
    }

    // Errtels

    void HandleErrtelRequirements(InPacket packet)
    {
        // Counts the answer even if the tab has changed, since RequestRequirements counted the
        // request.
        _awaitedOffers.Take();
        if (Tab == ERRTEL) _errtelUpgradeData = packet.ReadToEnd(ErrtelUpgradeData.Read);
    }

    void HandleSelectErrtelSocket(ErrtelRank rank)
    {
        if (_held is not { Item: { } errtel } held) return;
        // Type and rank must both match. A rank without a step matches nothing, so the click has
        // no effect.
        if (_errtelUpgradeData.Find(data => data.Type == rank.Step && data.Rank == rank.Index) is not { } step) return;
        var (code, title, text) = step.Type == ErrtelUpgradeData.RANK
            ? (PacketCode.ERRTEL_UPGRADE_RANK, T(1483, "A new rank"), DescribeRank(errtel, step))
            : (PacketCode.ERRTEL_UPGRADE_LEVEL, T(1482, "A higher level"), DescribeLevel(rank, step));
        // The slot is reserved only on acceptance, and Send gets no question because this pop-up
        // already was one.
        ConfirmPrice(title, text, () => Send(held, OutPacket.Create(code).AddSlot(held).AddUInt8(step.Rank)), T("Upgrade"),
            (Item.Zen, step.Price), (step.MaterialID, step.MaterialAmount));
    }

    static string DescribeRank(Item errtel, ErrtelUpgradeData step)
    {
        // step.Rank counts from 0, the table and the names from 1: step rank 1 lists the options
        // of rank 2. They are described at level 0, the level of a new rank.
        var options = DatabaseManager.GetItemErrtel(errtel.Id, step.Rank + 1)
            .Select(static row => ErrtelRank.Describe(row, 0)).Where(static text => text != "");
        var terms = T(1486, "Chance: {0} %<br>Price: {1} coins<br>Takes: {3} × {2}",
            step.SuccessRate, step.PriceText, step.MaterialName, step.MaterialAmount);
        var heading = T(624, "One of these options").SetColorID(ItemColorType.OPTION);
        var list = string.Concat(options.Select(static text => $"{text}<br>"));
        return $"{heading}<br><br>{ErrtelRank.Name(step.Rank + 1, 0)}<br>{list}<br>{terms}";
    }

    /// <summary>
    /// Reads the option without a check, so the rank must already have one. At level 4 it compares
    /// levels 4 and 5.
    /// </summary>
    static string DescribeLevel(ErrtelRank rank, ErrtelUpgradeData step) =>
        T(1485, "Now level {0}: {1}<br>Then level {2}: {3}<br><br>Chance: {4} %<br>Price: {5} coins<br>Takes: {7} × {6}",
            rank.Level, ErrtelRank.Describe(rank.Option!, rank.Level), rank.Level + 1, ErrtelRank.Describe(rank.Option!, rank.Level + 1),
            step.SuccessRate, step.PriceText, step.MaterialName, step.MaterialAmount);

    void HandleErrtelResult(InPacket packet)
    {
        // The packet is read in order: slot, rank, result, success. The slot is freed even if the
        // result is an error, in which case the last value is not read.
        var isCurrentItem = EndRequest(packet.GetSlot());
        // Skips the rank, which the updated item shows.
        packet.Skip(1);
        if (UpgradeTexts.Errtel.CheckResult(packet)) ShowResult(isCurrentItem, packet.GetBool());
    }
}
