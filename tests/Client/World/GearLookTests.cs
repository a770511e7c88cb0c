/*
 * Checks how equipment and creatures look in a town: effects on bones, material settings, held
 * weapons, shadows, and the return of items to the pool. Models load over several frames, so a
 * test requests an item with LoadArmor or CreateEquipment and uses WaitUntil before it looks at
 * the result. The constructor registers an effect named Spark for the test armor, and FindSparks
 * lists the bones that carry it. Pooled items are used again, so whatever one use leaves behind
 * would appear on the next, which several tests check with Assert.Same on the item.
 */
using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.World;
using static Talveria.Client.World.EquipmentChainedFlag;

namespace Talveria.Tests.Client;

/// <summary>Equipment and creatures with their real models.</summary>
public sealed class GearLookTests : IDisposable
{
    /// <summary>
    /// The item that the ItemEffect row in the constructor names by its group and number, so it
    /// carries the Spark effect.
    /// </summary>
    const ushort ARMOR = 4099;

    /// <summary>The index of a creature that comes into view during a test.</summary>
    const uint NEWCOMER = 90_000;

    readonly TestGame _game = TestGame.InTown();

    /// <summary>
    /// Effect and table must be known before an item is built, so they are loaded here and not in
    /// the tests. An empty JSON object will do for the effect, as the tests only look for its name.
    /// </summary>
    public GearLookTests()
    {
        TestBundle.Add(AssetBundleID.EFFECT_ITEM, ("Spark.json", "{}"));
        // The item's group and number, the effect, its bone, and whether child bones get it, too.
        TestTables.Load(("ItemEffect", "8\t3\tSpark\tBip01 L UpperArm\t1"));
    }

    public void Dispose() => _game.Dispose();

    /// <summary>
    /// Builds the record by writing and reading a packet, as if the server had sent it. The 13 is
    /// the value of LEVEL. No other value is written, so flags that need one, such as POSITION,
    /// cannot be passed here.
    /// </summary>
    static EquipmentData Armor(params uint[] flags)
    {
        var packet = new OutPacket(0).AddUInt8(EquipmentType.ARMOR).AddUInt16(ARMOR);
        new ChainedFlags([LEVEL, .. flags]).Write(packet);
        return packet.AddUInt8(13).AsReceived().GetEquipmentData();
    }

    Equipment LoadArmor()
    {
        // The item arrives through a callback, so the game runs until the callback has set the
        // node.
        Node? node = null;
        ItemManager.BuildItem(Armor(), arrived => node = arrived);
        _game.WaitUntil(() => node is not null);
        return node!.Get<Equipment>()!;
    }

    static Material MaterialOf(Equipment item) => item.Node.Get<Model>()!.MaterialAt(0);

    /// <summary>The names of the bones that have the effect.</summary>
    string[] FindSparks(Node node)
    {
        // Gives effects time to appear or to go. The names are sorted so that two results can be
        // compared whatever the order of the nodes.
        _game.Step(0.3);
        return [.. node.All<PoolReference>().Where(one => one.Node.Name == "Spark").Select(one => one.Node.Parent!.Name).Order()];
    }

    [Fact]
    public void Equipment_of_a_map_NPC_is_bound_to_its_skeleton_again_after_it_was_hidden()
    {
        Node? figure = null;
        RCManagerAsync.LoadSceneObjectAsset(AssetBundleID.PLAYER, "player", new AsyncData(), arrived => figure = arrived);
        _game.WaitUntil(() => figure is not null);
        var armor = LoadArmor().Node;
        figure!.Add(armor);
        figure.Add(new NpcIdle());
        // Hiding and showing the figure must leave the armor tied to the figure's own model.
        // Otherwise the armor would no longer follow its movements.
        foreach (var isShown in (bool[])[false, true]) figure.Active = isShown;
        Assert.Same(figure.Get<Model>(), armor.Get<Model>()!.Skeleton);
    }

    [Fact]
    public void Equipment_that_was_hidden_gets_its_looks_back()
    {
        var me = ViewportManager.Me!;
        me.CreateEquipment(Armor(EXCELLENT), all: false);
        _game.WaitUntil(() => me.GetEquipment(EquipmentType.ARMOR)?.Id == ARMOR);
        var item = me.GetEquipment(EquipmentType.ARMOR)!;
        var sparks = FindSparks(me.Node);
        // The table row asks for child bones, so the forearm and hand must have the effect as well
        // as the upper arm. Further bones below them are allowed.
        Assert.Superset(new HashSet<string> { "Bip01 L UpperArm", "Bip01 L Forearm", "Bip01 L Hand" }, sparks.ToHashSet());

        me.BeginTeleport();
        // The teleport hides the unit and its effects. Afterwards the same bones must have them
        // again, no more and no fewer.
        Assert.Empty(FindSparks(me.Node));
        me.EndTeleport();
        Assert.Equal(sparks, FindSparks(me.Node));

        // If only the item is hidden, the unit does not build it again, so the item restores its looks itself.
        item.SetPKColor(PKLevelType.KILLER);
        item.Node.Active = false;
        item.Node.Active = true;
        Assert.NotEmpty(FindSparks(me.Node));
        Assert.Equal(13, MaterialOf(item).Get("_Level")?.X);
        // Level, quality and killer colour are all set on the material, so each must survive the
        // switch. Y is the green part of the colour, which is 0 in pure red.
        Assert.Equal(1, MaterialOf(item).Get("_isExcelent")?.X);
        // The colour of killers is pure red.
        Assert.Equal(0, MaterialOf(item).Get("_BaseColor")?.Y);
    }

    /// <summary>
    /// Announces a creature, then gives its model time to load. If the index is already in view,
    /// the same packet changes that creature's model.
    /// </summary>
    void Show(uint index, ushort creature, Vector3 place)
    {
        _game.Receive(PacketCode.VIEWPORT_CREATURE, packet => packet.AddUInt32(index).AddFloat(place.X).AddFloat(place.Z).AddFloat(0)
            .AddUInt8(100).AddInt32(1).AddUInt16(creature).AddUInt8(1).AddFloat(1).AddUInt8((byte)WorldObjectType.Creature));
        _game.Step(2);
    }

    [Fact]
    public void The_illusion_effect_moves_down_when_the_wearer_dies()
    {
        var me = ViewportManager.Me!;
        me.CreateEquipment(Armor(ILLUSION), all: false);
        _game.WaitUntil(() => Game.Root.All<PoolReference>().Any(static one => one.Node.Name == "IllusionWeapon"));
        var illusion = Game.Root.All<PoolReference>().Single(static one => one.Node.Name == "IllusionWeapon").Node;
        _game.Step(1);
        // Measured from the wearer, so that movement of the wearer itself does not count. If the
        // effect was 1.2 above the wearer, it must end at 0.6 or lower.
        var height = illusion.Position.Y - me.Position.Y;
        me.Die();
        _game.Step(3);
        Assert.InRange(illusion.Position.Y - me.Position.Y, -0.5f, height / 2);
    }

    [Fact]
    public void A_creature_that_changes_its_model_keeps_its_weapon_and_gets_the_new_height()
    {
        const ushort RAY = 2;
        // Needs a creature whose skeleton has a bone for the weapon, or there would be nothing to
        // hold it.
        var armed = ViewportManager.UnitList.OfType<WorldCreature>().First(static one => one.GetBone(EquipmentType.WEAPON_01) is not null);
        _game.Receive(PacketCode.EQUIPMENT_ITEM_UPDATE, packet => packet.AddUInt32(armed.ID).AddBool(false).AddUInt8(EquipmentType.WEAPON_01).AddUInt16(1));
        _game.WaitUntil(() => armed.GetEquipment(EquipmentType.WEAPON_01) is not null);
        Show(armed.ID, RAY, armed.Position);
        // A second creature that had this model from the start serves as the measure for the new
        // height.
        Show(NEWCOMER, RAY, armed.Position);
        Assert.True(armed.GetEquipment(EquipmentType.WEAPON_01)!.Node.ActiveInTree);
        Assert.Equal(ViewportManager.FindUnit(NEWCOMER)!.GetHeight(), armed.GetHeight());
    }

    [Theory, InlineData(0), InlineData(1)]
    public void A_creature_effect_is_added_to_child_bones_if_the_table_says_so(int applyOnChild)
    {
        var known = ViewportManager.UnitList.OfType<WorldCreature>().First(static one => one.Node.GetBelow<Model>()?.Bone("Bip01 L UpperArm") is not null);
        // The list begins with the bone itself, followed by the bones below it. With applyOnChild
        // the effect must appear once for each of them, otherwise just once.
        var limb = Model.DescendantsAndSelf(known.Node.GetBelow<Model>()!.Bone("Bip01 L UpperArm")!);
        var top = limb[0].Name;
        TestBundle.Add(AssetBundleID.EFFECT_MONSTER, ("Effect_7.json", "{}"));
        TestTables.Load(("MonsterEffect", $"{known.CreatureId}\t7\t{top}\t0\t0\t{applyOnChild}"));

        // The newcomer appears after the table was loaded. The known creature has the same id but
        // was built earlier, so it adds nothing to the count.
        Show(NEWCOMER, known.CreatureId, known.Position);
        Assert.Equal(applyOnChild == 1 ? limb.Count : 1, Game.Root.All<PoolReference>().Count(static one => one.Node.Name == "Effect_7"));
    }

    [Fact]
    public void The_shadow_of_a_creature_is_as_wide_as_its_model()
    {
        var shadows = Game.Root.All<PoolReference>().FindAll(static one => one.Node.Name == "Shadow" && one.Node.Parent?.Get<WorldCreature>() is not null);
        // Assert.All passes on an empty list, so this makes sure that there are shadows to check.
        Assert.NotEmpty(shadows);
        // The width is three times the collider radius, compared to three decimals: a radius of
        // 0.4 needs a scale of 1.2.
        Assert.All(shadows, static shadow => Assert.Equal(3 * shadow.Node.Parent!.Get<WorldCreature>()!.GetColliderRadius(), shadow.Node.LocalScale.X, 3));
    }

    /// <summary>
    /// The teleport hides and shows the mount, so its material must be set up again, as for worn
    /// equipment.
    /// </summary>
    [Fact]
    public void A_mount_keeps_its_material_settings_after_a_teleport()
    {
        var me = ViewportManager.Me!;
        _game.Command("ride 6658").WaitUntil(me.IsMount);
        me.BeginTeleport();
        me.EndTeleport();
        Assert.Equal(1, MaterialOf(me.Node.GetBelow<MountItem>()!.Node.Get<Equipment>()!).Get("_isNormal")?.X);
    }

    [Fact]
    public void A_copy_for_a_skill_has_no_effects_and_returns_to_the_pool_without_looks()
    {
        var item = LoadArmor();
        item.Build(Armor(), createEffects: true);
        Assert.NotEmpty(FindSparks(item.Node));
        // The same record without effects must also remove those that the previous Build created.
        item.Build(Armor(), createEffects: false);
        item.SetRestoreOnEnable(false);
        Assert.Empty(FindSparks(item.Node));

        PoolManager.Despawn(item);
        // Proves that the pool returned the same instance, without which the checks below would
        // say nothing. LoadArmor sets no level on the material, so a value found there would be
        // left over.
        Assert.Same(item, LoadArmor());
        Assert.Empty(FindSparks(item.Node));
        Assert.Null(MaterialOf(item).Get("_Level"));
    }

    [Fact]
    public void A_new_record_of_the_same_item_replaces_position_and_skin()
    {
        const ushort SWORD = 1;

        var me = ViewportManager.Me!;
        // The first record moves the item by 2 and shows the skin; the second has neither flag.
        // Both must then be undone, although the item id is the same.
        foreach (var shift in (float[])[2, 0])
        {
            me.CreateEquipment(Held(EquipmentType.ARMOR, ARMOR, shift), all: false);
            me.CreateEquipment(Held(EquipmentType.WEAPON_01, SWORD, shift), all: false);
            _game.WaitUntil(() => (me.GetEquipment(EquipmentType.ARMOR)?.Id, me.GetEquipment(EquipmentType.WEAPON_01)?.Id) == (ARMOR, SWORD));
            // In the second pass the ids already match, so WaitUntil does not wait for the new
            // record. This step gives it time to take effect.
            _game.Step(0.5);
            Assert.Equal(shift, Shift(EquipmentType.ARMOR));
            Assert.Equal(shift, Shift(EquipmentType.WEAPON_01));
            Assert.Equal(shift > 0, me.Node.All<BoneRemap>().Exists(IsBareChest));
        }

        float Shift(int slot) => me.GetEquipment(slot)!.Node.LocalPosition.X;
        static bool IsBareChest(BoneRemap part) => part.Node.Active && part.Node.Name.StartsWith("Armor_", StringComparison.Ordinal);

        static EquipmentData Held(byte slot, ushort id, float shift)
        {
            var packet = new OutPacket(0).AddUInt8(slot).AddUInt16(id);
            (shift > 0 ? new ChainedFlags(POSITION, SHOW_SKIN, HELD) : new ChainedFlags(HELD)).Write(packet);
            // The values follow the flags: three floats for POSITION, then the bool for HELD.
            // SHOW_SKIN has no value. Without a shift only the bool is written, or the reader
            // would take the floats for something else.
            if (shift > 0) packet.AddFloat(shift).AddFloat(0).AddFloat(0);
            return packet.AddBool(true).AsReceived().GetEquipmentData();
        }
    }

    [Fact]
    public void Unequipped_items_return_to_the_pool_without_effects()
    {
        var me = ViewportManager.Me!;
        me.CreateEquipment(Armor(EXCELLENT), all: false);
        _game.WaitUntil(() => me.GetEquipment(EquipmentType.ARMOR)?.Id == ARMOR);
        var item = me.GetEquipment(EquipmentType.ARMOR)!;
        me.RemoveEquipment(EquipmentType.ARMOR);

        // The same instance comes back from the pool, so effects of its former wearer would be
        // visible on it.
        Assert.Same(item, LoadArmor());
        Assert.Empty(FindSparks(item.Node));
    }

    /// <summary>
    /// The stun arrives after the death and must not stop the dying creature from being removed.
    /// </summary>
    [Fact]
    public void A_monster_that_is_stunned_when_it_dies_is_still_removed()
    {
        var monster = ViewportManager.UnitList.OfType<WorldCreature>().First();
        _game.Receive(PacketCode.DIE, packet => packet.AddUInt32(monster.ID));
        _game.Receive(PacketCode.VIEWPORT_STUN, packet => packet.AddUInt32(monster.ID).AddBool(true));
        _game.Step(10);
        Assert.True(monster.IsDestroyed);
    }

    [Fact]
    public void A_thrown_weapon_reappears_if_another_attack_interrupts_the_throw()
    {
        var other = ViewportManager.UnitList.OfType<WorldPlayer>().First(static one => !one.IsMe && one.IsEquipment(EquipmentType.WEAPON_01));
        // IsEquipment can be true before the model has loaded, so the object itself is awaited.
        _game.WaitUntil(() => other.GetEquipment(EquipmentType.WEAPON_01) is not null);
        var weapon = other.GetEquipment(EquipmentType.WEAPON_01)!.Node;
        void Attack(ushort skill) =>
            _game.Receive(PacketCode.ATTACK, packet => packet.AddUInt32(other.ID).AddUInt8((byte)AttackType.SKILL).AddUInt16(skill));

        Attack(SkillDef.TWISTING_SLASH);
        // The throw hides the held weapon at once. The second attack cuts the throw short, so the
        // weapon must be shown again even though the throw did not finish.
        Assert.False(weapon.Active);
        Attack(SkillDef.LUNGE);
        _game.Step(3);
        Assert.True(weapon.Active);
    }

    [Fact]
    public void Ancient_overrides_excellent_and_a_new_item_resets_the_material()
    {
        var item = LoadArmor();
        // Has both qualities, of which only ancient may show. The next Build has neither and no
        // ADDITIVE, so it must reset the quality and the shader on the same material.
        item.Build(Armor(EXCELLENT, ANCIENT, ADDITIVE), createEffects: false);
        AssertQuality("_isAncient");
        Assert.EndsWith("Additive", MaterialOf(item).ShaderName);
        item.Build(Armor(), createEffects: false);
        AssertQuality("_isNormal");
        Assert.False(MaterialOf(item).ShaderName.EndsWith("Additive"));

        // Only one of the three is set.
        void AssertQuality(string expected)
        {
            foreach (var quality in (string[])["_isAncient", "_isExcelent", "_isNormal"])
                Assert.Equal(quality == expected ? 1 : 0, MaterialOf(item).Get(quality)?.X);
        }
    }
}
