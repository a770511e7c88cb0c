using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>An NPC's mixing window: a list of recipes, and the selected recipe.</summary>
public sealed partial class UIMix(UIWindow window) : CraftPanel(window)
{
    static readonly Caption s_title = T(505, "Mix");

    protected override void OnCreate()
    {
        base.OnCreate();
        On(PacketCode.MIX_OPEN, HandleOpen);
        On(PacketCode.MIX, HandleResult);
    }

    void HandleOpen(InPacket packet)
    {
        var wasOpen = Window.IsOpen;
        Window.Show();
        _mixList.Fill(MixInformation.Distinct(packet.ReadToEnd(MixInformation.Read)));
        // The server may send a new list while the window is open, such as at midnight. The player's choices must not be lost then.
        if (wasOpen && _mixList.Selected is { } recipe) _bench.UpdateRecipe(recipe);
        else _mixList.SelectFirst();
        if (_mixList.Count == 0) _bench.Show(null);
    }

    void HandleSelectMix(MixInformation recipe)
    {
        ClosePicker();
        _bench.Show(recipe);
        // This only reports the selection. The list already contains the whole recipe, so no reply is needed.
        OutPacket.Create(PacketCode.MIX_REQUIREMENTS).AddUInt16(recipe.Id).Send();
    }

    void HandleMaterialSlotSelect(byte slotId) =>
        Channels.ItemRequirementDisplay.Invoke(ItemRequirementRequest.ForMix(_bench.Recipe!.Id, slotId, HandleMaterialSlotAcceptItem));

    void HandleMaterialSlotAcceptItem(ItemRequirementSelectedData selected)
    {
        if (selected.Type != ItemRequirementRequest.MIX_MATERIAL || selected.Packet.GetUInt16() != _bench.Recipe?.Id) return;
        _bench.Assign(selected.Packet.GetUInt8(), new(selected.Storage, selected.SlotId, selected.Item), selected.SuccessRate);
    }

    /// <summary>Sends the mix request. Items that the player chose are often valuable, so they must be confirmed first.</summary>
    void HandleClick()
    {
        var id = _bench.Recipe!.Id;
        var amount = _bench.Amount;
        var talisman = _bench.UsesTalisman;
        var choices = _bench.Choices;
        if (choices.Count == 0)
        {
            Mix();
            return;
        }
        var items = choices.ConvertAll(static choice => choice.Item);
        var names = string.Join("<br>", items.Select(static held => Item.GetItemNameWithColor(held.Item!)));
        Confirm(s_title, QuestionAbout(T("Do you want to use this up in the mixture?"), names),
            () => { if (AreAvailable(items)) Mix(); }, acceptText: s_title, findIssue: () => CheckNotMoved(items).Or(_bench.Error));

        void Mix() => SendRequest(PacketCode.MIX, packet =>
        {
            packet.AddUInt16(id).AddUInt16((ushort)amount).AddBool(talisman).AddUInt8((byte)choices.Count);
            foreach (var (slotId, item) in choices) packet.AddUInt8(slotId).AddSlot(item);
        });
    }

    void HandleResult(InPacket packet)
    {
        var id = packet.GetUInt16();
        var result = ShowOutcome(packet, ChoiceTexts, s_title, _bench);
        if (result == MixResult.SUCCESS) _bench.SetPointsCap(packet.GetBool(), _mixList.Models);
        if (result <= MixResult.FAILURE && id == _bench.Recipe?.Id) _bench.DropChoices();
    }
}
