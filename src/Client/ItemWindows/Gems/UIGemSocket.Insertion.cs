/*
 * Runs the section that sets gems into a piece of equipment and takes them out again. A picked
 * piece is sent to the server, and BuildInsertItem redraws the section from the answer. The socket
 * then selected decides whether a gem can be set or taken out. Both deeds ask the player first,
 * and their successful answers go through ShowChanged, which redraws the piece the server
 * returned. No item is altered locally. Questions and requests hold the piece as it was when they
 * began, so they check it again before sending.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

// Inserts gems into the sockets of equipment, and removes them.
partial class UIGemSocket
{
    /// <summary>
    /// Bounds both the diamonds of the ring and the sockets read from an item, so ids run from 0 to
    /// 4 and a sixth socket would not be shown.
    /// </summary>
    const int MAX_SOCKETS = 5;

    static readonly Caption s_insert = T(3034, "Set a gem");
    static readonly ResultTexts s_destroyTexts =
        new() { { 1, s_unfit }, { 2, s_noRoom }, { 3, T(3069, "You do not have the talisman that saves the gem.") } };

    /// <summary>The chosen piece of equipment, as last sent by the server.</summary>
    StorageItem? _selectedEquipmentStorage;
    /// <summary>
    /// Follows the piece on show. BuildInsertItem stops it before anything else, so that a piece
    /// shown earlier cannot clear the section of a later one.
    /// </summary>
    readonly SlotWatch _watch = new();

    /// <summary>The talisman that saves a gem when it is removed. Null if the server offers none.</summary>
    Item? _removeTalismanItem;

    /// <summary>How many of these talismans the player has.</summary>
    long _removeTalismanAmount;

    void ListenToInsertion()
    {
        Own(_watch);
        OnList(PacketCode.GEM_SOCKET_INSERT_ITEM_LIST, UIOwnItemPicker.ReadAnswer);
        OnList(PacketCode.GEM_SOCKET_INSERT_GEM_LIST, UIOwnItemPicker.ReadItems);
        On(PacketCode.GEM_SOCKET_INSERT_ITEM_SELECT, HandleInsertItemSelect);
        On(PacketCode.GEM_SOCKET_INSERT_GEM_SELECT, HandleInsertGemSelect);
        On(PacketCode.GEM_SOCKET_INSERT_GEM_DESTROY, HandleInsertGemDestroy);
    }

    /// <summary>
    /// Runs at each change of section and when the followed piece is lost. A list of gems belongs
    /// to the old piece and is closed, while a list of equipment may stay open. The warning goes
    /// too, because its callback still holds the old piece.
    /// </summary>
    void InitInsertContent()
    {
        if (IsPickingGem) ClosePicker();
        UIWindow.GetWindow<UIGemSocketWarning>()?.Hide();
        BuildInsertItem(null, socket: null);
    }

    /// <summary>
    /// The wanted list only tells what was requested last, not that a picker is still open, so both
    /// are tested.
    /// </summary>
    bool IsPickingGem => _wantedList == PacketCode.GEM_SOCKET_INSERT_GEM_LIST && UIOwnItemPicker.Of(this) is not null;

    // The equipment

    void HandleClickEquipment() =>
        Pick(PacketCode.GEM_SOCKET_INSERT_ITEM_LIST, T("A piece with sockets for gems."), () => new UIGemSocketEquipment(SelectEquipment));

    void SelectEquipment(StorageItem piece)
    {
        ClosePicker();
        SendRequest(PacketCode.GEM_SOCKET_INSERT_ITEM_SELECT, packet => packet.Add(piece));
    }

    void HandleInsertItemSelect(InPacket packet)
    {
        // The section is tested first, so an answer that arrives after the player has moved on is
        // left unread. A newly chosen piece starts without a selected socket.
        if (Shows(SectionType.Insert) && packet.GetSuccess()) BuildInsertItem(packet.GetStorageItem(isItem: true), socket: null);
    }

    /// <summary>
    /// A null piece gives the empty state. The socket is the id to select again after the rows are
    /// refilled, or null for none.
    /// </summary>
    void BuildInsertItem(StorageItem? piece, byte? socket)
    {
        _watch.Stop();
        _selectedEquipmentStorage = piece is null ? null : ChoiceSlot.LinkToStorage(piece);
        // Clears the section when the piece is moved, replaced or removed.
        if (piece is not null) _watch.Follow(piece, _ => { if (!piece.IsCurrent()) InitInsertContent(); }, InitInsertContent);

        var item = piece?.Item;
        _insertSlot.Assign(item);
        _insertStage.Glow = item?.ThemedNameColor ?? default;
        _insertName.Text = Item.GetNameSimple(item);
        _insertName.Color = item?.ThemedNameColor ?? Theme.Bone;
        _insertKind.Text = item is null ? "" : string.Join(", ", KindOf(item).Where(static words => words != ""));
        _insertDetails.Visible = item is not null;
        _insertEmpty.Visible = item is null;
        _insertKind.Visible = _insertKind.Text != "";
        _chooseButton.Caption = item is null ? T("Choose an item") : T("Choose another");

        // The position in the item becomes the id that is later sent to the server. With three
        // sockets the ids are 0, 1 and 2, and the loop below gives null to diamonds 3 and 4, which
        // crosses them out.
        var sockets = item?.GemSockets.Take(MAX_SOCKETS).Select(static (data, id) => new IndexedGemSocket((byte)id, data)).ToList() ?? [];
        foreach (var slot in _insertGemPentagramSlot) slot.SetData(sockets.ElementAtOrDefault(slot.Id)?.Data);
        _insertGemListSlot.Fill(sockets);
        _insertGemListSlot.Select(socket);
        if (!_insertGemListSlot.HasSelected) GemSocketSlotSelect(null);
        UIWindow.Find<UIItemInfo>()?.UpdateItem();

        static string[] KindOf(Item item) => [GemTexts.Quality(item), item.ItemLevel == 0 ? "" : T(2948, "Item level {0}", item.ItemLevel)];
    }

    void GemSocketSlotSelect(IndexedGemSocket? socket)
    {
        foreach (var slot in _insertGemPentagramSlot) slot.Select(slot.Id == socket?.Id);
        // Both patterns also fail for a null socket, so without a selection neither button works.
        // An empty socket enables only setting, a filled one only taking out.
        _insertButton.Interactable = socket is { Data.GemItem: null };
        _destroyButton.Interactable = socket is { Data.GemItem: not null };
        _socketHint.Visible = socket is null;
        // Each socket accepts different gems, so an open list of gems is requested again.
        if (IsPickingGem) HandleClickInsert();
    }

    void ShowChanged(StorageItem piece)
    {
        // The selected id is read before the rows are refilled. If socket 2 was just filled, it
        // stays selected and the buttons swap.
        BuildInsertItem(piece, _insertGemListSlot.Selected?.Id);
        _flash.Flash();
        // Despite its name, this clip is the chime for a success.
        AudioManager.PlayClip(nameof(UIClip.SnowMine_Attack));
    }

    // Inserting a gem

    void HandleClickInsert()
    {
        // Piece and socket are kept as locals, so the rows of the list confirm for the socket they
        // were requested for, whatever is selected later.
        if (_selectedEquipmentStorage is not { } piece || _insertGemListSlot.Selected is not { } socket) return;
        Pick(PacketCode.GEM_SOCKET_INSERT_GEM_LIST, T("The gems that fit this socket."),
            () => new UIGemSocketGem(gem => ConfirmInsert(piece, socket, gem)),
            packet => packet.Add(piece).AddUInt8(socket.Id));
    }

    void ConfirmInsert(StorageItem piece, IndexedGemSocket socket, StorageItem gem)
    {
        // The list of gems opens only for an empty socket, but stays open if the player then selects a filled one.
        if (socket.Data.GemItem is { } old)
        {
            UIWindow.Open<UIGemSocketWarning>(this)?.AskToReplace(old, Insert);
            return;
        }
        var question = T(3059, "A gem that is set comes out whole only with a talisman. Do you want to set it?");
        Warn(_insert, QuestionAbout(question, Item.GetItemNameWithColor(gem.Item!)), T("Set"), Insert, about: [piece, gem]);

        // Both questions end here. The picker stays open until the player accepts, and the items
        // are tested again because they may have moved meanwhile; the replace question has no such
        // test of its own.
        void Insert()
        {
            ClosePicker();
            if (!AreAvailable(piece, gem)) return;
            SendRequest(PacketCode.GEM_SOCKET_INSERT_GEM_SELECT, packet => packet.Add(piece).AddUInt8(socket.Id).Add(gem));
        }
    }

    void HandleInsertGemSelect(InPacket packet)
    {
        if (Shows(SectionType.Insert) && packet.GetSuccess()) ShowChanged(packet.GetStorageItem(isItem: true));
    }

    // Removing a gem

    void HandleClickInsertDestroy()
    {
        if (_selectedEquipmentStorage is not { } piece) return;
        if (_insertGemListSlot.Selected is not { Data.GemItem: { } gem } socket) return;
        UIWindow.Open<UIGemSocketWarning>(this)?.AskToDestroy(gem, _removeTalismanItem, _removeTalismanAmount, usesTalisman =>
        {
            if (!AreAvailable(piece)) return;
            SendRequest(PacketCode.GEM_SOCKET_INSERT_GEM_DESTROY, packet => packet.Add(piece).AddUInt8(socket.Id).AddBool(usesTalisman));
        });
    }

    void HandleInsertGemDestroy(InPacket packet)
    {
        if (!Shows(SectionType.Insert) || !s_destroyTexts.CheckResult(packet, Node.Id)) return;
        ShowChanged(packet.GetStorageItem(isItem: true));
        // Read after the item, in the order of the packet. It keeps the count right for the next
        // question about a removal.
        _removeTalismanAmount = packet.GetInt64();
    }
}
