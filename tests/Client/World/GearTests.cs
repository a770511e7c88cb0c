using Talveria.Client.Startup;
using Talveria.Client.World;

namespace Talveria.Tests.Client;

/// <summary>The parts of a figure arrive when they like: late, twice, or after nobody wants them any more.</summary>
public sealed class GearTests : InWorld
{
    const uint OTHER = 7;
    const string EQUIPMENT = """{ "components": [ { "type": "Equipment" } ] }""";

    static readonly (string, string)[] s_skin = [.. new[] { "Helm", "Armor", "Pants", "Gloves", "Boots" }.Select(part => ($"{part}_1_1_0.json", "{}"))];

    WorldPlayer Other => ViewportManager.FindPlayer(OTHER)!;
    Node Body => Other.Node.Find("Body")!;
    IEnumerable<string> Worn => Body.Children.Select(part => part.Name).Order();

    public GearTests()
    {
        TestBundle.Add("player", ("player.json", """{ "components": [ { "type": "BoneReference" } ] }"""));
        TestBundle.Add("c111", s_skin);
        foreach (var bundle in new[] { "3587", "3588", "4099", "1001", "Odd" }.GroupBy(model => AssetBundleID.GetItemModelBundle(1, model)))
            TestBundle.Add(bundle.Key, [.. bundle.Select(static model => ($"{model}.json", model == "Odd" ? "{}" : EQUIPMENT))]);
        TestBundle.Add(AssetBundleID.GetItemModelBundle(1, "Nothing"), ("Something.json", "{}"));
        TestBundle.Add("m_1_0", ("Monster5.json", "{}"));
    }

    /// <summary>A knight comes into view.</summary>
    void Appear() => Play.Receive(PacketCode.VIEWPORT_PLAYER, packet => packet.AddUInt32(OTHER).AddFloat(5).AddFloat(5).AddFloat(0).AddUInt8(100)
        .AddInt16(1).AddUInt8(0).AddUInt8(1).AddUInt8(0).AddUInt8(0).AddUInt8(1).AddUInt8(1));

    void Wear(byte slot, ushort id, string? model = null) => Play.Receive(PacketCode.EQUIPMENT_ITEM_UPDATE, packet =>
    {
        packet.AddUInt32(OTHER).AddBool(false).AddUInt8(slot).AddUInt16(id);
        (model is null ? new ChainedFlags() : new ChainedFlags(EquipmentChainedFlag.MODEL_NAME)).Write(packet);
        if (model is not null) packet.AddString(model);
    });

    void Settle(params string[] parts)
    {
        Play.Until(() => Worn.SequenceEqual(parts.Order()));
        Play.Step(0.2);
        Assert.Equal(parts.Order(), Worn);
    }

    [Fact]
    public void A_figure_is_put_together_in_any_order()
    {
        Appear();
        Wear(EquipmentType.HELM, 3587);
        Settle("player", "3587", "Armor_1_1_0", "Pants_1_1_0", "Gloves_1_1_0", "Boots_1_1_0");

        // Two helms, one right after the other; the first comes too late.
        Wear(EquipmentType.HELM, 3588);
        Wear(EquipmentType.HELM, 3587);
        Wear(EquipmentType.ARMOR, 4099);
        Settle("player", "3587", "4099", "Pants_1_1_0", "Gloves_1_1_0", "Boots_1_1_0");
        Assert.All(Game.Persistent.Find($"{AssetBundleID.GetItemModelBundle(1, "3588")}/3588 (Pool)")?.Children ?? [], part => Assert.False(part.Active));

        // Without a helm the own head shows again. So it does when the helm has no model, or one that can't be worn.
        Play.Receive(PacketCode.EQUIPMENT_ITEM_REMOVE, packet => packet.AddUInt32(OTHER).AddBool(false).AddUInt8(EquipmentType.HELM));
        Settle("player", "Helm_1_1_0", "4099", "Pants_1_1_0", "Gloves_1_1_0", "Boots_1_1_0");
        Wear(EquipmentType.HELM, 9, "Odd");
        Wear(EquipmentType.ARMOR, 10, "Nothing");
        Settle("player", "Helm_1_1_0", "Armor_1_1_0", "Pants_1_1_0", "Gloves_1_1_0", "Boots_1_1_0");
    }

    [Fact]
    public void Another_piece_with_the_same_model_brings_its_own_looks()
    {
        Appear();
        Wear(EquipmentType.HELM, 3587);
        Play.Until(() => Other.GetEquipment(EquipmentType.HELM)?.Id == 3587);
        Wear(EquipmentType.HELM, 3588, "3587");
        Assert.Equal(3588, Other.GetEquipment(EquipmentType.HELM)!.Id);
    }

    [Fact]
    public void Parts_that_come_for_a_hidden_figure_go_back()
    {
        Appear();
        Other.SetVisibleStatus(false);
        Play.Until(() => Game.Persistent.Find("player/player (Pool)") is not null);
        Play.Step(0.2);
        Assert.Empty(Worn);
        Assert.True(Other.Node.Find("Soul")!.Active);

        Other.SetVisibleStatus(true);
        Settle("player", "Helm_1_1_0", "Armor_1_1_0", "Pants_1_1_0", "Gloves_1_1_0", "Boots_1_1_0");
        Assert.False(Other.Node.Find("Soul")!.Active);

        // In the shape of a monster it wears nothing but what it holds.
        Play.Receive(PacketCode.SKIN, packet => packet.AddUInt32(OTHER).AddUInt16(5).AddUInt8(1));
        Wear(EquipmentType.HELM, 3587);
        Wear(EquipmentType.WEAPON_01, 1001);
        Settle("player", "Monster5", "1001");

        Play.Receive(PacketCode.VIEWPORT_REMOVE, packet => packet.AddBool(false).AddUInt32(OTHER));
        foreach (var part in new[] { "player/player", "m_1_0/Monster5", $"{AssetBundleID.GetItemModelBundle(1, "1001")}/1001" })
            Assert.Contains(Game.Persistent.Find($"{part} (Pool)")!.Children, idle => !idle.Active);
    }

    [Fact]
    public void The_next_figure_on_the_stage_does_not_wait_for_a_long_download()
    {
        var stage = Game.Root.Add(new Node("Stage")).Add(new StageFigure());
        stage.Show(1, new CharacterClassData(1, 1, 0, Version: 1, 1));
        Play.Step(2);
        // The parts of this figure never come.
        stage.Show(2, new CharacterClassData(2, 1, 0, Version: 1, 1));
        Play.Step(4);
        Assert.Equal(2, Assert.Single(Game.Root.All<WorldPlayer>(), static figure => figure is { IsPreview: true, Node.ActiveInTree: true }).ClassData.Id);
    }
}
