/*
 * Lets the player fill slots with equipment and turn it all into dust with one request. The
 * server's information packet sets the number of empty slots and the kinds of dust. A click on a
 * slot opens the picker, the choice goes to the server, and its answer fills the slot. The totals
 * are then summed from the slots. After a successful disassembly, a new information request
 * empties the slots again.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

// Disassembles equipment into the dust that gems are made of.
partial class UIGemSocket
{
    static readonly Caption s_disassemble = T(1425, "Disassemble");
    static readonly ResultTexts s_disassembleTexts = new() { { 1, s_unfit }, { 2, s_noRoom } };

    /// <summary>The dust that each piece in the picker would yield, by its slot.</summary>
    readonly Dictionary<(StorageType, int), (Item Dust, long Amount)> _yields = [];

    IEnumerable<UIGemSocketItem> DisassemblySlots => _disassembleItem.Each<UIGemSocketItem>();
    StorageItem[] ChosenPieces => [.. DisassemblySlots.Select(static slot => slot.Held).OfType<StorageItem>()];

    void ListenToDisassembly()
    {
        OnList(PacketCode.GEM_SOCKET_DISASSEMBLE_ITEM_LIST, ReadDisassembleItemList);
        On(PacketCode.GEM_SOCKET_DISASSEMBLE_INFORMATION, HandleDisassembleInformation);
        On(PacketCode.GEM_SOCKET_DISASSEMBLE_ITEM_SELECT, HandleDisassembleItemSelect);
        On(PacketCode.GEM_SOCKET_DISASSEMBLE, HandleDisassemble);
    }

    void InitDisassembleContent() => ShowDisassemblySlots(0, []);

    void HandleDisassembleInformation(InPacket packet)
    {
        if (!Shows(SectionType.Disassemble)) return;
        // Disabled before the check, so that it stays off if the server refuses.
        _disassembleButton.Interactable = false;
        if (!packet.GetSuccess()) return;
        ShowDisassemblySlots(packet.GetInt32(), packet.List(packet.GetInt32(), static body => new GemDust(body.GetItem(), body.GetUInt8())));
    }

    void ShowDisassemblySlots(int count, List<GemDust> dusts)
    {
        // Cancels a click that began on a chosen piece.
        _disassembleItem.Clear();
        // The clamp keeps a negative count from throwing in Range, and each index within the byte
        // that a selection sends: 300 gives 255 slots, 0 to 254.
        _disassembleItem.Fill(Enumerable.Range(0, Math.Clamp(count, 0, byte.MaxValue)));
        // If a kind of dust is listed twice, the last entry counts, at the position of the first.
        _disassembleDust.Fill(dusts.GroupBy(static dust => dust.Item.Id).Select(static same => same.Last()));
        UpdateDisassembly();
    }

    void UpdateDisassembly()
    {
        _disassembleButton.Interactable = ChosenPieces.Length > 0;
        // Summed anew, not added to, so repeated calls count no piece twice. Two pieces that yield
        // 5 and 7 show 12.
        _disassembleDust.Fill(_disassembleDust.Models.Select(WithTotal));
        UIWindow.Find<UIItemInfo>()?.UpdateItem();

        GemDust WithTotal(GemDust dust) => dust with { Amount = DisassemblySlots.Sum(slot => slot.AmountOf(dust.Item.Id)) };
    }

    void HandleClickDisassemblySlot(byte slot)
    {
        Pick(PacketCode.GEM_SOCKET_DISASSEMBLE_ITEM_LIST, T("A piece that you no longer need."), MakeRow);

        // The lookup throws for an unknown slot, so ReadDisassembleItemList must have stored the
        // yields before a row is shown.
        UIGemSocketEquipment MakeRow() => new(Choose) { YieldOf = piece => _yields[SlotOf(piece)] };

        void Choose(StorageItem piece)
        {
            ClosePicker();
            SendRequest(PacketCode.GEM_SOCKET_DISASSEMBLE_ITEM_SELECT, packet => packet.AddUInt8(slot).Add(piece));
        }
    }

    static (StorageType, int) SlotOf(StorageItem piece) => (piece.StorageId, piece.SlotId);

    IEnumerable<StorageItem> ReadDisassembleItemList(InPacket packet)
    {
        if (!packet.GetSuccess()) return [];
        var offers = packet.List(packet.GetInt32(), static body =>
            (Piece: body.GetStorageItem(isItem: true), Yield: (body.GetItem(), body.GetInt64())));
        foreach (var (piece, yield) in offers) _yields[SlotOf(piece)] = yield;
        // Leaves out pieces that are already in a slot, so that none is offered twice.
        return offers.Select(static offer => offer.Piece).ExceptBy(ChosenPieces.Select(SlotOf), SlotOf);
    }

    void HandleDisassembleItemSelect(InPacket packet)
    {
        if (!Shows(SectionType.Disassemble) || !packet.GetSuccess()) return;
        // An index beyond the current slots is ignored.
        if (DisassemblySlots.ElementAtOrDefault(packet.GetUInt8()) is { } slot)
        {
            var piece = packet.GetStorageItem(isItem: true);
            var materials = packet.List(packet.GetUInt8(), static body => (body.GetUInt16(), body.GetInt64()));
            slot.SetData(piece, materials, packet.GetInt64());
        }
        UpdateDisassembly();
    }

    void HandleClickDisassemble()
    {
        // Captured before the question, so that the request names the pieces that the player
        // agreed to, even if the slots change meanwhile.
        var pieces = ChosenPieces;
        var question = T(3066, "These items will be ground to dust, with all gems and spheres in them. Do you want to go on?");
        Warn(_disassembly, question, T("Disassemble"), about: pieces, isDanger: true, accept: () =>
        {
            foreach (var slot in DisassemblySlots) slot.Verify();
            if (!AreAvailable(pieces)) return;
            SendRequest(PacketCode.GEM_SOCKET_DISASSEMBLE, packet => packet.AddListWithInt32Count(pieces, piece => packet.Add(piece)));
        });
    }

    void HandleDisassemble(InPacket packet)
    {
        if (!s_disassembleTexts.CheckResult(packet, Node.Id)) return;
        ShowItems(packet, success: true);
        // The dust is shown even if the player has left the section, but the slots are renewed
        // only while it is open.
        if (Shows(SectionType.Disassemble)) SendRequest(PacketCode.GEM_SOCKET_DISASSEMBLE_INFORMATION);
    }
}
