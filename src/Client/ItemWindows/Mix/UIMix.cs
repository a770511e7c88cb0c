using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>The recipes of a craftsman, and the bench on which they are mixed.</summary>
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
        _mixList.Fill(MixInformation.Distinct(packet.Rest(MixInformation.Read)));
        // The list comes again with each new day. What lies on the bench must not be lost then.
        if (wasOpen && _mixList.Selected is { } recipe) _bench.Renew(recipe);
        else _mixList.SelectFirst();
        if (_mixList.Count == 0) _bench.Show(null);
    }

    void HandleSelectMix(MixInformation recipe)
    {
        ClosePicker();
        _bench.Show(recipe);
        // This only tells the server what the player looks at. The recipe has come whole, so no answer is read.
        OutPacket.Create(PacketCode.MIX_REQUIREMENTS).AddUInt16(recipe.Id).Send();
    }

    void HandleMaterialSlotSelect(byte slotId) =>
        Channels.ItemRequirementDisplay.Invoke(ItemRequirementRequest.ForMix(_bench.Recipe!.Id, slotId, HandleMaterialSlotAcceptItem));

    void HandleMaterialSlotAcceptItem(ItemRequirementSelectedData selected)
    {
        if (selected.Type != ItemRequirementRequest.MIX_MATERIAL || selected.Packet.GetUInt16() != _bench.Recipe?.Id) return;
        _bench.Assign(selected.Packet.GetUInt8(), new(selected.Storage, selected.SlotId, selected.Item), selected.SuccessRate);
    }

    /// <summary>Mixes. Items that the player has chosen are often precious, so they are named in a question first.</summary>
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
        Confirm(s_title, About(T("Do you want to use this up in the mixture?"), names),
            () => { if (AreAtHand(items)) Mix(); }, deed: s_title, hindrance: () => WhyNotThere(items).Or(_bench.Hindrance));

        void Mix() => Ask(PacketCode.MIX, packet =>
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
