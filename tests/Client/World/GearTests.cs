/*
 * Feeds the client the packets that announce a player and its equipment, then checks which model
 * nodes hang below that player's "Body". The constructor registers small in-memory bundles before
 * each test, because the client can only load what is registered there. Appear has to come first,
 * since the other helpers work on the player with the index OTHER. Wear then changes a slot, and
 * AwaitParts waits until the loaded models settle into the expected set of names. Models that are
 * no longer wanted are looked for in the pools below Game.Persistent.
 */
using Talveria.Client.Startup;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>The models of a player's body and equipment load asynchronously: in any order, or too late.</summary>
public sealed class GearTests : InWorld
{
    const uint OTHER = 7;
    /// <summary>
    /// An item model without this component is not accepted as equipment, which is why the model
    /// "Odd" is registered without it.
    /// </summary>
    const string EQUIPMENT = """{ "components": [ { "type": "Equipment" } ] }""";

    /// <summary>
    /// Yields entries such as "Helm_1_1_0.json". The tests later find the same names, without the
    /// extension, as children of the body.
    /// </summary>
    static readonly (string, string)[] s_skin = [.. new[] { "Helm", "Armor", "Pants", "Gloves", "Boots" }.Select(part => ($"{part}_1_1_0.json", "{}"))];

    WorldPlayer Other => ViewportManager.FindPlayer(OTHER)!;
    Node Body => Other.Node.Find("Body")!;
    /// <summary>
    /// Sorted, because the order of the children depends on which model loads first. Duplicates
    /// stay in the list, so an old helm left beside a new one makes the comparison fail.
    /// </summary>
    IEnumerable<string> Parts => Body.Children.Select(part => part.Name).Order();

    public GearTests()
    {
        TestBundle.Add("player", ("player.json", """{ "components": [ { "type": "BoneReference" } ] }"""));
        TestBundle.Add("c111", s_skin);
        // Several models can share one bundle, so they are grouped by its ID and each bundle is
        // added once with all its models.
        foreach (var bundle in new[] { "3587", "3588", "4099", "1001", "Odd" }.GroupBy(model => AssetBundleID.GetItemModelBundle(1, model)))
            TestBundle.Add(bundle.Key, [.. bundle.Select(static model => ($"{model}.json", model == "Odd" ? "{}" : EQUIPMENT))]);
        // The bundle exists but holds no model called "Nothing", so here the model is missing and
        // not the bundle.
        TestBundle.Add(AssetBundleID.GetItemModelBundle(1, "Nothing"), ("Something.json", "{}"));
        TestBundle.Add("m_1_0", ("Monster5.json", "{}"));
    }

    /// <summary>Spawns a knight: index, x, z, direction, health, level, state and class.</summary>
    void Appear() => GameInWorld.Receive(PacketCode.VIEWPORT_PLAYER, packet => packet.AddUInt32(OTHER).AddFloat(5).AddFloat(5).AddFloat(0).AddUInt8(100)
        .AddInt16(1).AddUInt8(0).AddClass(new(1, 0, 0, 1, 1)));

    /// <summary>
    /// The flags tell the reader which optional fields follow, so the name is written only together
    /// with MODEL_NAME. Without a name the model is found by the item's ID: 3587 shows "3587",
    /// while ID 9 with the name "Odd" shows "Odd".
    /// </summary>
    void Wear(byte slot, ushort id, string? model = null) => GameInWorld.Receive(PacketCode.EQUIPMENT_ITEM_UPDATE, packet =>
    {
        packet.AddUInt32(OTHER).AddBool(false).AddUInt8(slot).AddUInt16(id);
        (model is null ? new ChainedFlags() : new ChainedFlags(EquipmentChainedFlag.MODEL_NAME)).Write(packet);
        if (model is not null) packet.AddString(model);
    });

    void AwaitParts(params string[] parts)
    {
        GameInWorld.WaitUntil(() => Parts.SequenceEqual(parts.Order()));
        // A model that was requested earlier could still arrive after the first match, so the
        // parts are compared again a little later.
        GameInWorld.Step(0.2);
        Assert.Equal(parts.Order(), Parts);
    }

    [Fact]
    public void Body_parts_and_items_can_load_in_any_order()
    {
        Appear();
        Wear(EquipmentType.HELM, 3587);
        AwaitParts("player", "3587", "Armor_1_1_0", "Pants_1_1_0", "Gloves_1_1_0", "Boots_1_1_0");

        // Helm 3588 is replaced before its model has loaded.
        Wear(EquipmentType.HELM, 3588);
        Wear(EquipmentType.HELM, 3587);
        Wear(EquipmentType.ARMOR, 4099);
        AwaitParts("player", "3587", "4099", "Pants_1_1_0", "Gloves_1_1_0", "Boots_1_1_0");
        // The pool exists only if the replaced model did load, hence the empty list as a fallback.
        // If it exists, none of its instances may be active.
        Assert.All(Game.Persistent.Find($"{AssetBundleID.GetItemModelBundle(1, "3588")}/3588 (Pool)")?.Children ?? [], part => Assert.False(part.Active));

        // The bare body part shows without an item, or if the item's model is missing or has no Equipment component.
        GameInWorld.Receive(PacketCode.EQUIPMENT_ITEM_REMOVE, packet => packet.AddUInt32(OTHER).AddBool(false).AddUInt8(EquipmentType.HELM));
        AwaitParts("player", "Helm_1_1_0", "4099", "Pants_1_1_0", "Gloves_1_1_0", "Boots_1_1_0");
        Wear(EquipmentType.HELM, 9, "Odd");
        Wear(EquipmentType.ARMOR, 10, "Nothing");
        AwaitParts("player", "Helm_1_1_0", "Armor_1_1_0", "Pants_1_1_0", "Gloves_1_1_0", "Boots_1_1_0");
    }

    [Fact]
    public void Another_item_with_the_same_model_replaces_the_data_of_the_last()
    {
        Appear();
        Wear(EquipmentType.HELM, 3587);
        // The first helm must be in place before the second comes, or there would be no data to
        // replace. Both use the model "3587", so only the item ID can show the change.
        GameInWorld.WaitUntil(() => Other.GetEquipment(EquipmentType.HELM)?.Id == 3587);
        Wear(EquipmentType.HELM, 3588, "3587");
        Assert.Equal(3588, Other.GetEquipment(EquipmentType.HELM)!.Id);
    }

    [Fact]
    public void Models_that_load_for_a_hidden_player_return_to_the_pool()
    {
        Appear();
        // Hidden before the models arrive. The pool node that is awaited next is the sign that the
        // body model has loaded and was given back.
        Other.SetVisibleStatus(false);
        GameInWorld.WaitUntil(() => Game.Persistent.Find("player/player (Pool)") is not null);
        GameInWorld.Step(0.2);
        Assert.Empty(Parts);
        Assert.True(Other.Node.Find("Soul")!.Active);

        Other.SetVisibleStatus(true);
        AwaitParts("player", "Helm_1_1_0", "Armor_1_1_0", "Pants_1_1_0", "Gloves_1_1_0", "Boots_1_1_0");
        Assert.False(Other.Node.Find("Soul")!.Active);

        // With the model of a monster, only items in the hands are shown.
        GameInWorld.Receive(PacketCode.SKIN, packet => packet.AddUInt32(OTHER).AddUInt16(5).AddUInt8(1));
        // The helm is sent although it must not show: the expected parts name only the weapon 1001
        // beside the body and the monster.
        Wear(EquipmentType.HELM, 3587);
        Wear(EquipmentType.WEAPON_01, 1001);
        AwaitParts("player", "Monster5", "1001");

        GameInWorld.Receive(PacketCode.VIEWPORT_REMOVE, packet => packet.AddBool(false).AddUInt32(OTHER));
        // Contains asks for at least one idle instance in each pool, so other instances of the
        // same model may be in use.
        foreach (var part in new[] { "player/player", "m_1_0/Monster5", $"{AssetBundleID.GetItemModelBundle(1, "1001")}/1001" })
            Assert.Contains(Game.Persistent.Find($"{part} (Pool)")!.Children, idle => !idle.Active);
    }

    [Fact]
    public void A_preview_replaces_the_last_one_even_if_its_models_do_not_load()
    {
        var stage = Game.Root.Add(new Node("Stage")).Add(new BackdropCharacter());
        stage.Show(1, new CharacterClassData(1, 1, 0, Version: 1, 1));
        GameInWorld.Step(2);
        // This character has no models.
        stage.Show(2, new CharacterClassData(2, 1, 0, Version: 1, 1));
        GameInWorld.Step(4);
        // Single fails on two active previews as well as on none, so the first character must be
        // gone and the second present even without a model.
        Assert.Equal(2, Assert.Single(Game.Root.All<WorldPlayer>(), static player => player is { IsPreview: true, Node.ActiveInTree: true }).ClassData.Id);
    }
}
