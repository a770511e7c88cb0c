/*
 * Shows one pentagram of the player and turns clicks on its sockets into requests. HandlePentagram
 * stores the item and follows its slot, and each change goes through UpdateItem, which redraws the
 * sockets and then renews the selection. The replies change no state here: HandleResult only plays
 * a sound or shows a message, and the new content arrives through the watch. What a click means
 * depends on _held and _selectedSocket, so _held must be set before UpdateItem or Select runs.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>
/// The five sockets of a pentagram. The player unlocks them, sets errtels and takes them out. <see cref="Channels.ItemPentagram"/> opens it.
/// </summary>
public sealed partial class UIPentagram(UIWindow window) : Panel
{
    /// <summary>The results with a sound or a message. All others are ignored.</summary>
    const byte DONE = 0, REFUSED = 2;

    /// <summary>The pentagram. Null while the window is closed.</summary>
    StorageItem? _held;
    /// <summary>
    /// Follows the slot of the pentagram from HandlePentagram until Release.
    /// </summary>
    readonly SlotWatch _watch = new();

    /// <summary>The selected socket. Null while the pentagram itself is selected.</summary>
    byte? _selectedSocket;

    /// <summary>The errtel that fits each socket, sent by the server for the icon of an empty socket.</summary>
    readonly Item?[] _emptyErrtels = new Item?[PentagramSocketType.MAX];

    /// <summary>The id of the errtel that fits a socket.</summary>
    public static ushort ErrtelOf(int socket)
    {
        const byte GROUP = 12;
        const int FIRST = 221;

        // The numbers lie 10 apart: socket 0 gives 221, socket 2 gives 241.
        return Item.Get(GROUP, (ushort)(FIRST + 10 * socket));
    }

    /// <summary>The id of the item that unlocks a socket. The first socket needs none.</summary>
    public static ushort UnlockItemOf(int socket)
    {
        const byte GROUP = 14;
        const int FIRST = 312;

        // The numbers are consecutive: socket 1 gives 313. HandleClickErrtel unlocks socket 0
        // before it would ask for an item.
        return Item.Get(GROUP, (ushort)(FIRST + socket));
    }

    protected override void OnCreate()
    {
        Own(_watch);
        Listen(Channels.ItemPentagram, HandlePentagram);
        WhenClosed(window, Release);
        On(PacketCode.PENTAGRAM_UNLOCK_SLOT, packet => HandleResult(packet, skipped: 1, T(1479, "You do not have what unlocks this socket.")));
        // This reply repeats the socket and the slot of the errtel, one byte each, so two bytes
        // lie before the result. The replies for unlocking and removing repeat the socket alone.
        On(PacketCode.PENTAGRAM_ADD_ERRTEL, packet => HandleResult(packet, skipped: 2));
        On(PacketCode.PENTAGRAM_REMOVE_ERRTEL, packet => HandleResult(packet, skipped: 1, T(1480, "Your bag has no room for the errtel.")));
        On(PacketCode.PENTAGRAM_EMPTY_ERRTELS, HandlePentagramEmpty);
    }

    void Release()
    {
        // A question that is still open concerns the pentagram being left, so it must not be
        // answered any more.
        WithdrawQuestion();
        _watch.Stop();
        _held = null;
    }

    void HandlePentagram(StorageItem held)
    {
        if (StorageManager.GetItem(held) is not { } item) return;
        // Another pentagram can be opened while the window still shows one. Its watch and its
        // question have to end before the fields change.
        Release();
        _held = held;
        _selectedSocket = null;
        _watch.Follow(held, UpdateItem, window.Hide);
        UpdateItem(item);
        window.Show();
    }

    void UpdateItem(Item item)
    {
        // Keeps the slot and replaces only the item, which Select and the click handlers read from
        // here.
        _held = _held! with { Item = item };
        _pentagramSlot.Assign(item);
        _stage.Glow = ElementAttributeType.Is(item.ElementalAttribute) ? ElementAttributeType.GetThemeColor(item.ElementalAttribute) : Theme.Ancient;
        foreach (var slot in _errtelSlot) slot.Show(item.GetPentagramErrtel((byte)slot.Id), _emptyErrtels[slot.Id]);
        // Runs after the loop, which renews IsAssigned. A socket whose errtel has just been taken
        // out loses the selection to the pentagram. As Select also hides the list of errtels, an
        // update closes that list.
        Select(_selectedSocket is { } socket && _errtelSlot[socket].IsAssigned ? socket : null);
    }

    void HandlePentagramEmpty(InPacket packet)
    {
        // Release does not clear these icons, so they also serve a pentagram opened later. Sockets
        // outside the array are skipped, but their items are still read to reach the next entry.
        foreach (var (socket, errtel) in packet.List(packet.GetUInt8(), static p => (p.GetUInt8(), p.GetItem())))
            if (socket < _emptyErrtels.Length) _emptyErrtels[socket] = errtel;
        if (_held?.Item is { } item) UpdateItem(item);
    }

    /// <summary>Selects a socket and describes its errtel. Without one, the pentagram itself is described.</summary>
    void Select(byte? socket)
    {
        _selectedSocket = socket;
        _pentagramSlot.IsSelected = socket is null;
        foreach (var slot in _errtelSlot) slot.IsSelected = slot.Id == socket;
        // An empty socket stays selected although the text falls back to the pentagram, because
        // HandleSelectErrtelList needs its number.
        var errtel = socket is { } place ? _errtelSlot[place].GetItem() : null;
        var shown = errtel ?? _held!.Item!;
        _name.Text = Item.GetItemNameWithColor(shown);
        // The storage is given for the pentagram only, since an errtel in a socket has no storage
        // slot of its own.
        _informationText.Show(ItemToolTipManager.Describe(new(shown, errtel is null ? _held!.StorageId : StorageType.None)));
        _removeButton.Interactable = errtel is not null;
        _information.Visible = true;
        _errtelListPanel.Visible = false;
    }

    void HandleClickErrtel(byte socket)
    {
        if (_held is not { Item: { } pentagram } held) return;
        // Has to come first, because it hides the list that BuildErrtelList may show afterwards.
        Select(socket);
        if (!pentagram.IsPentagramSocketBlocked(socket))
        {
            if (!_errtelSlot[socket].IsAssigned) BuildErrtelList(pentagram, socket);
            return;
        }
        var needsKey = socket != 0;
        if (!needsKey)
        {
            Unlock();
            return;
        }
        var key = UnlockItemOf(socket);
        var question = T(1475, "Unlocking this socket takes one {0}. Do you want to go on?", Item.NameOf(key));
        ConfirmPrice(Phrase.PleaseNote, question, Unlock, T("Unlock"), (key, 1));

        // Uses the pentagram and the socket of the click, not the fields, which may change while
        // the question is open.
        void Unlock() => Send(PacketCode.PENTAGRAM_UNLOCK_SLOT, held, socket);
    }

    void BuildErrtelList(Item pentagram, byte socket)
    {
        _errtelList.Fill(StorageManager.HeldIn(StorageType.Inventory).Where(held =>
            held.Item is { Kind2: ItemKind2.ERRTEL } errtel && errtel.Id == ErrtelOf(socket)
            && errtel.ElementalAttribute == pentagram.ElementalAttribute));
        // Without a match the details stay visible, and a message names the errtel and the element
        // needed.
        if (_errtelList.Count > 0)
        {
            _information.Visible = false;
            _errtelListPanel.Visible = true;
        }
        else PopUp.Show(T(1473, "No errtel"), T(2741, "You have no {0} ({1}), which this socket takes.",
            Item.NameOf(ErrtelOf(socket)), ElementAttributeType.GetName(pentagram.ElementalAttribute)));
    }

    void HandleSelectErrtelList(StorageItem errtel)
    {
        if (_held is not { } held || _selectedSocket is not { } socket) return;
        var question = QuestionAbout(T(1476, "Do you want to set this errtel into the pentagram?"), Item.GetItemNameWithColor(errtel.Item!));
        Confirm(Phrase.PleaseNote, question, Set, acceptText: T("Set"), findIssue: () => CheckNotMoved(errtel));

        void Set()
        {
            // The list closes even if the errtel has moved and nothing is sent.
            _information.Visible = true;
            _errtelListPanel.Visible = false;
            if (errtel.IsAvailable()) Send(PacketCode.PENTAGRAM_ADD_ERRTEL, held, socket, errtel);
            else PopUp.ShowError(Phrase.Moved);
        }
    }

    void HandleClickRemoveErrtel()
    {
        if (_held is not { } held || _selectedSocket is not { } socket) return;
        if (_errtelSlot[socket].GetItem() is not { } errtel) return;
        ConfirmTaking(Phrase.PleaseNote, T(1477, "Do you want to take this errtel back into your bag?"), errtel,
            () => Send(PacketCode.PENTAGRAM_REMOVE_ERRTEL, held, socket), T("Take out"));
    }

    /// <summary>
    /// Writes the slot of the pentagram, the socket and, for adding, the slot of the errtel. If the
    /// pentagram is not available, it returns without a message.
    /// </summary>
    void Send(ushort code, StorageItem pentagram, byte socket, StorageItem? errtel = null)
    {
        if (!pentagram.IsAvailable()) return;
        var request = OutPacket.Create(code).AddSlot(pentagram).AddUInt8(socket);
        Request.Send(this, ShowWaiting, errtel is null ? request : request.AddUInt8((byte)errtel.SlotId));
    }

    /// <param name="skipped">The number of bytes between slot and result. They only repeat the request.</param>
    void HandleResult(InPacket packet, int skipped, Caption refusal = default)
    {
        // A reply about a slot other than that of the shown pentagram is ignored.
        if (!packet.GetSlot().IsAt(_held)) return;
        packet.Skip(skipped);
        var result = packet.GetUInt8();
        // Despite its name, this is the sound of a success.
        if (result == DONE) AudioManager.PlayClip(nameof(UIClip.SnowMine_Attack));
        // Adding an errtel passes no refusal text, so its refusal shows no message here.
        if (result == REFUSED && !refusal.IsEmpty) PopUp.Show("", refusal);
    }
}
