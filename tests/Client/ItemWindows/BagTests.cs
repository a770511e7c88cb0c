/*
 * Drives the inventory, the equipment and the character window through a running game, and checks
 * that the client's view agrees with the player's bags on the server side. A test usually places a
 * Thing in the bags through _game.Player, calls Step so that the client can receive the change,
 * then clicks or presses keys and reads the managers, windows or sent packets. Put, OpenCard,
 * Press and Accept bundle these steps, and they advance the game themselves, so their order
 * matters. Tests that call Restart check that state was stored, and not just held by the client.
 */
using System.Numerics;
using Talveria.Client.Character;
using Talveria.Client.Combat;
using Talveria.Client.Events;
using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>The inventory and the equipment. Each test starts with a new knight and an open character window.</summary>
public sealed class BagTests : IDisposable
{
    /// <summary>The inventory slot that the tests use.</summary>
    const byte SLOT = 25;
    const ushort POTION = 7169, PEARL = 7181, ORE = 8704, RING = 6664, STRIDER = 6658, LANTERN_MOTH = 6656, POCKET_CRAB = 6657, BRAWLERS_WRAPS = 5138;
    const ushort ERRTEL = 6365, WINGS = 6144, RIGHT_EARRING = 6716, LEFT_EARRING = 6717;

    /// <summary>
    /// The same place as SLOT, in the form that the player's bags take. SLOT itself is for the
    /// client's InventoryManager and slot lookups, so the two must stay in step.
    /// </summary>
    static readonly Spot s_spot = Spot.InBag(SLOT);

    /// <summary>
    /// xUnit creates a new instance of the class for each test case, so tests do not share this
    /// field. Initializers run in textual order, so the game exists before
    /// InventoryManager.Instance is read below.
    /// </summary>
    readonly TestGame _game = TestGame.InTown(CharacterClass.DarkKnight);
    readonly InventoryManager _bag = InventoryManager.Instance;

    public BagTests() => _game.Open(WindowId.Character);
    public void Dispose() => _game.Dispose();

    long Coins => _bag.Coins;

    static Thing Sword => WeaponOf(CharacterClass.DarkKnight);
    /// <summary>
    /// Takes the weapon from the class's outfit in ItemList, so the tests need no fixed weapon id
    /// for a class.
    /// </summary>
    static Thing WeaponOf(byte classId) => new(ItemList.Outfit(classId, 1).Find(static piece => piece.Slot == EquipmentType.WEAPON_01).Item);

    /// <summary>
    /// Writes to the player's bags directly and replaces whatever was in the slot, so it also works
    /// with a full inventory. The step afterwards is needed before the returned client slot can be
    /// expected to show the item.
    /// </summary>
    UIItemSlot Put(Thing thing)
    {
        Assert.True(_game.Player.Bags.Replace(s_spot, thing));
        _game.Step();
        return _game.Slot(StorageType.Inventory, SLOT);
    }

    /// <summary>Puts an item into the inventory, and opens its item card.</summary>
    Locator OpenCard(Thing thing)
    {
        _game.Click(Put(thing));
        return _game.Locate<UIItemInfo>();
    }

    /// <summary>
    /// Waits 0.3 seconds after the click so that the reaction, such as a window that closes or a
    /// reply that arrives, is visible to the next assertion. Returns the window that was passed in,
    /// not one that the click opened, so a caller can check whether it is still shown.
    /// </summary>
    Locator Press(Locator window, string button)
    {
        window.Click(button);
        _game.Step(0.3);
        return window;
    }

    /// <summary>
    /// Agrees to the open pop-up and waits for the result. It serves for questions and also to
    /// dismiss a plain message.
    /// </summary>
    void Accept()
    {
        _game.Agree();
        _game.Step(0.3);
    }

    [Fact]
    public void The_tooltip_hides_when_the_item_card_opens_and_returns_with_the_next_hover()
    {
        var slot = Put(Sword);
        var toolTip = _game.Find<Element>("UIToolTipManager/_toolTipObject");
        bool IsToolTipShownAfter(Action act)
        {
            act();
            _game.Step(0.5);
            return toolTip.Visible;
        }

        Assert.True(IsToolTipShownAfter(() => _game.Hover(slot)));
        Assert.False(IsToolTipShownAfter(() => _game.Click(slot)));

        // The pointer must leave the slot first. Otherwise the next hover would not be a new one,
        // and the test would not show that the tooltip returns.
        _game.Hover(_game.Slot(StorageType.Inventory, SLOT - 1));
        Assert.True(IsToolTipShownAfter(() => _game.Hover(slot)));
    }

    [Fact]
    public void An_open_item_card_updates_after_a_change_of_class()
    {
        var card = OpenCard(WeaponOf(CharacterClass.Elf));
        Assert.False(card.Find<Button>("_equip").Interactable);
        // The card is not opened again, so the button can change only if the open card reacts to
        // the new class.
        _game.Command($"class {CharacterClass.Elf}").Step(0.2);
        Assert.True(card.IsShown);
        Assert.True(card.Find<Button>("_equip").Interactable);
    }

    [Fact]
    public void Equipped_gear_shows_in_the_preview_and_in_the_world_and_is_saved()
    {
        var figure = _game.Find<CharacterPreview>("UICharacter/_stage");
        var camera = figure.Node.GetBelow<Camera>()!;
        // The field of view without wings is the reference for both zoom checks below, so it must
        // be read before the wings are equipped.
        var near = camera.Field;
        Assert.False(Press(OpenCard(new(WINGS)), "_equip").IsShown);
        Assert.True(figure.Figure!.IsUsingWing());
        Assert.True(ViewportManager.Me!.IsUsingWing());

        // The preview's camera zooms out for wings.
        _game.WaitUntil(() => camera.Field > 1.1f * near);

        // Two rings with the same id must fill both ring slots, one after the other. The strider
        // is looked up through GetMountEquipment instead of a wardrobe slot.
        foreach (var thing in (Thing[])[new(RING), new(RING), new(STRIDER)])
        {
            _game.RightClick(Put(thing));
            _game.Step(0.5);
        }
        Assert.Equal(STRIDER, UserManager.GetMountEquipment()?.Id);
        // A right click on a worn item takes it off, so the figure in the window and the one in
        // the world must both lose their wings.
        _game.RightClick(_game.Slot(StorageType.Wardrobe, EquipmentType.WINGS));
        _game.Step(0.1);
        Assert.False(figure.Figure!.IsUsingWing());
        Assert.False(ViewportManager.Me!.IsUsingWing());

        _game.WaitUntil(() => camera.Field < 1.1f * near);

        _game.Restart();
        // Read after the restart, so the rings and the mount found here come from what was saved.
        var worn = WardrobeManager.Instance;
        Assert.Equal(RING, worn.GetItemID(EquipmentType.RING_01));
        Assert.Equal(RING, worn.GetItemID(EquipmentType.RING_02));
        Assert.Equal(STRIDER, UserManager.GetMountEquipment()?.Id);
    }

    [Theory]
    [InlineData(LANTERN_MOTH, 2)]
    [InlineData(POCKET_CRAB, 0)]
    public void A_pet_in_the_preview_stays_beside_the_character_and_faces_it_at_every_angle(ushort pet, float height)
    {
        _game.RightClick(Put(new(pet)));
        var stage = _game.Step(0.5).Find<CharacterPreview>("UICharacter/_stage");
        foreach (var _ in Enumerable.Range(0, 4))
        {
            // Four clicks with two seconds after each, so that the figure and the pet can come to
            // rest before their positions are compared.
            _game.Click(stage.Node.GetBelow<Button>()!);
            _game.Step(2);
            var figure = stage.Figure!.Position;
            var node = stage.Figure.GetEquipment(EquipmentType.PET)!.Node;
            // The height difference is removed because a pet that floats 2 units up would
            // otherwise look downwards to face the figure. With unit vectors, a dot product above
            // 0.9 allows about 25 degrees of deviation.
            var way = (figure - node.Position) with { Y = 0 };
            Assert.Equal(height, node.Position.Y - figure.Y, 0.1f);
            Assert.True(Vector3.Dot(Vector3.Normalize(way), node.Forward) > 0.9f);
        }
    }

    [Fact]
    public void The_preview_has_the_current_body_model_after_the_window_reopens()
    {
        const ushort MODEL = 5;
        const byte VERSION = 1;

        // The packet arrives while the window is open, and the window is then hidden and opened
        // again. The preview must therefore pick up the current model on reopening and not keep
        // the one it was built with.
        _game.Receive(PacketCode.SKIN, static packet => packet.AddUInt32(UserManager.Index).AddUInt16(MODEL).AddUInt8(VERSION));
        UIWindow.GetWindow<UICharacter>()!.Hide();
        _game.Step(0.3).Open<UICharacter>();
        Assert.Equal(MODEL, _game.Step(0.3).Find<CharacterPreview>("UICharacter/_stage").Figure!.BodyModelId);
    }

    [Fact]
    public void Gear_of_another_class_stays_in_the_inventory_with_a_message()
    {
        // The count shows that the refused click gives exactly one message, neither silence nor a
        // repeated one.
        var messages = 0;
        using var listening = Channels.EventMessage.Listen((_, _) => messages++);
        _game.RightClick(Put(new(ItemList.Outfit(CharacterClass.Elf, 1)[0].Item)));
        _game.Step(0.1);
        Assert.Equal(1, messages);
        Assert.NotNull(_bag.GetItem(SLOT));
    }

    [Fact]
    public void Empty_equipment_slots_are_hidden_if_the_class_or_the_server_does_not_allow_them()
    {
        void AssertHidden(byte classId, params int[] places)
        {
            // Changes the class on the client alone and raises the event by hand, which avoids a
            // real change of class with its other effects on the character.
            CharacterManager.ClassData = CharacterManager.ClassData with { Id = classId };
            UserManager.OnChangeClass.Invoke(CharacterManager.ClassData);
            // The ids of the hidden slots are sorted before the comparison, so callers must pass
            // the expected places in ascending order.
            Assert.Equal(places, _game.Locate<UICharacter>().Node.All<UIItemSlot>()
                .Where(static slot => slot is { SlotGroup: StorageType.Wardrobe, Visible: false }).Select(static slot => slot.Id).Order());
        }

        // No slot is hidden, because the gloves slot is still filled.
        AssertHidden(CharacterClass.RageFighter);
        // ToArray copies the list first, because the loop removes items from the same bags that it
        // would otherwise still be enumerating. The inventory is emptied too, since wearable
        // gloves there keep the gloves slot visible.
        foreach (var (spot, _) in _game.Player.Bags.In(StorageType.Wardrobe).Concat(_game.Player.Bags.In(StorageType.Inventory)).ToArray())
            _game.Player.Bags.Replace(spot, null);
        _game.Step(0.3);
        AssertHidden(CharacterClass.IllusionKnight, EquipmentType.WEAPON_02);
        AssertHidden(CharacterClass.RageFighter, EquipmentType.GLOVES);
        AssertHidden(CharacterClass.MagicGladiator, EquipmentType.HELM);
        // These are the gloves that this class can wear, so the slot is needed.
        Put(new(BRAWLERS_WRAPS));
        _game.Step(0.1);
        AssertHidden(CharacterClass.RageFighter);
        // The packet lists the features that the server disables.
        _game.Receive(PacketCode.FEATURE_MANAGER, static packet => packet.AddInt32((int)FeatureId.Earrings).AddInt32((int)FeatureId.Elemental));
        AssertHidden(CharacterClass.Elf, EquipmentType.PENTAGRAM, EquipmentType.EARRING_R, EquipmentType.EARRING_L);
    }

    [Fact]
    public void Each_key_selects_its_tab_and_closes_the_window_if_that_tab_is_already_selected()
    {
        // Starts on the Stats tab so that N, C and V each switch to a different tab. The loop ends
        // on Stats again, and the second press of V then meets a tab that is already selected.
        var frame = _game.Open(WindowId.Character).Tab((int)CharacterTab.Stats);
        foreach (var (key, tab) in new[] { (Key.N, "Tovras"), (Key.C, "Equipment"), (Key.V, "Stats") })
        {
            _game.PressKey(key);
            Assert.True(frame.IsShown && frame.Find<Tab>(tab).Value, tab);
        }
        _game.PressKey(Key.V);
        Assert.False(UIWindow.IsWindowOpen(WindowId.Character));
    }

    [Fact]
    public void Earrings_give_their_pair_bonus_only_while_neither_is_worn_out()
    {
        // Keeps the right earring sound and changes just the left place, so a different result
        // comes from the left item alone.
        bool IsPair(Thing left)
        {
            _game.Player.Bags.Replace(new(StorageType.Wardrobe, EquipmentType.EARRING_R), new(RIGHT_EARRING));
            _game.Player.Bags.Replace(new(StorageType.Wardrobe, EquipmentType.EARRING_L), left);
            _game.Step();
            return WardrobeManager.Instance.IsEarringBonus();
        }

        Assert.True(IsPair(new(LEFT_EARRING)));
        Assert.False(IsPair(new(LEFT_EARRING) { Durability = (0, 40) }));
        Assert.False(IsPair(new(RING)));
    }

    [Theory]
    [InlineData(ItemKind2.SWORD, false, false, EquipmentType.WEAPON_02)]
    [InlineData(ItemKind2.SWORD, true, false, EquipmentType.WEAPON_01)]
    [InlineData(ItemKind2.STAFF, false, false, EquipmentType.WEAPON_01)]
    [InlineData(ItemKind2.BOW, false, false, EquipmentType.WEAPON_01)]
    [InlineData(ItemKind2.BOW, false, true, -1)]
    public void Only_a_one_handed_melee_weapon_goes_into_the_free_second_hand(byte kind, bool isTwoHanded, bool isFirstBusy, int expected)
    {
        // Frees the second hand while the first keeps its starting weapon. GetEquipSlot can then
        // answer with the free hand, with the first hand as a swap, or with -1 if no slot is
        // available.
        _game.Player.Bags.Replace(new(StorageType.Wardrobe, EquipmentType.WEAPON_02), null);
        // One sword stands for every row, with its kind and its two-handed mark replaced. A
        // one-handed sword gives WEAPON_02, but the same sword with TWO_HAND gives WEAPON_01.
        var weapon = Put(Sword with { Kind2 = kind, Marks = isTwoHanded ? [ItemChainedFlag.TWO_HAND] : [] }).GetItem();
        WardrobeManager.Instance.SetBusy(EquipmentType.WEAPON_01, isFirstBusy);
        Assert.Equal(expected, WardrobeManager.Instance.GetEquipSlot(weapon));
        // The pickaxe works only in the first hand.
        Assert.Equal(isFirstBusy ? -1 : EquipmentType.WEAPON_01, WardrobeManager.Instance.GetEquipSlot(Put(new(Item.PandoraPickaxe)).GetItem()));
    }

    [Fact]
    public void Prices_are_checked_against_currencies_or_slots_and_a_full_inventory_accepts_only_what_fits_onto_a_stack()
    {
        var pearls = _bag.GetItemAmount(PEARL);
        // Pearls are items in slots, so an amount in a currency packet does not count.
        _game.Receive(PacketCode.CURRENCY_UPDATE, static packet => packet.AddUInt16(PEARL).AddInt64(999).AddInt64(0));
        // Each limit is tested from both sides: the exact amount is enough, and one more is not. A
        // null currency means that there is nothing to pay with, so a price of 0 passes and a
        // price of 1 fails.
        Assert.True(_bag.HasEnoughCurrency(PEARL, pearls));
        Assert.True(_bag.HasEnoughCurrency(Item.Zen, Coins));
        Assert.True(_bag.HasEnoughCurrency(null, 0));
        Assert.False(_bag.HasEnoughCurrency(PEARL, pearls + 1));
        Assert.False(_bag.HasEnoughCurrency(Item.Zen, Coins + 1));
        Assert.False(_bag.HasEnoughCurrency(null, 1));

        // Give returns false once nothing more fits, which ends the loop with a full inventory.
        while (_game.Player.Bags.Give(Sword)) { }
        // The ore is kept as a client item while its slot is overwritten below, so the inventory
        // stays full. With a stack of 98 one more ore makes 99 and fits; with 99 it does not.
        var one = Put(new(ORE)).GetItem()!;
        Put(new(ORE, 98));
        Assert.True(_bag.CanAddItem(one));
        Put(new(ORE, 99));
        Assert.False(_bag.CanAddItem(one));
    }

    [Fact]
    public void An_item_that_cannot_be_worn_stays_in_the_inventory_and_no_slot_stays_busy()
    {
        var hand = _game.Slot(StorageType.Wardrobe, EquipmentType.WEAPON_01);
        var held = hand.GetItem();
        // Four different reasons for refusal: not wearable at all, too high a level, broken, and
        // too much strength required.
        foreach (var thing in (Thing[])[new(POTION), Sword with { RequiredLevel = 99 }, Sword with { Broken = 600 }, Sword with { RequiredStat = [(CharacterStats.Strength, 9999)] }])
        {
            var slot = Put(thing);
            _game.Drag(slot, hand);
            _game.Step(0.1);
            Assert.Equal(held, hand.GetItem());
            Assert.True(slot.IsAssigned);
            // A move marks its slots as busy while it is pending. A refused move has to release
            // both, or the player could no longer use them.
            Assert.False(slot.IsBusy);
            Assert.False(hand.IsBusy);
        }
    }

    [Fact]
    public void A_stack_can_be_split_sorted_and_used()
    {
        var card = OpenCard(new(POTION, 3));
        // Read after the three potions were added, so it includes them. Splitting and sorting must
        // leave this total unchanged.
        var before = _bag.GetItemAmount(POTION);
        var question = Press(card, "_split").Driver.Locate<UIItemQuestion>();
        // Each click splits off one potion. The dialog stays open until only one is left.
        Assert.True(Press(question, "_continue").IsShown);
        Assert.False(Press(question, "_continue").IsShown);
        Assert.Equal(1, _bag.GetItem(SLOT)!.Durability);
        Assert.Equal(before, _bag.GetItemAmount(POTION));

        // Sorting joins the potions that were split off, so a single stack with the whole amount
        // remains. The card closes because its slot may now hold something else.
        Press(_game.Locate(UIWindow.GetWindow(WindowId.Character)), "_sortButton");
        Assert.False(card.IsShown);
        Assert.Equal(before, Assert.Single(_bag.GetItems().Values, item => item.Id == POTION).Durability);

        Press(OpenCard(new(ItemId.ALE, 3)), "_multiUse");
        Assert.True(question.Find<TextField>("_amount/_field").HasFocus);
        // Four is more than the stack of three, so the button is disabled. The typed text is
        // appended, which is why Backspace has to remove the 4 before the 3 is entered.
        question.Type("_amount/_field", "4");
        Assert.False(question.Find<Button>("_continue").Interactable);
        _game.PressKey(Key.Backspace);
        question.Type("_amount/_field", "3");
        Press(question, "_continue");
        Assert.Null(_bag.GetItem(SLOT));
    }

    [Fact]
    public void Several_crates_that_are_opened_together_show_their_contents()
    {
        var question = Press(OpenCard(new(ItemId.CRATE, 3)), "_multiUse").Driver.Locate<UIItemQuestion>();
        question.Type("_amount/_field", "3");
        Press(question, "_continue");
        _game.Step(0.5);
        Assert.True(_game.Locate<UiGenericWindowReward>().IsShown);
    }

    /// <summary>
    /// The stacks hold two items, so a missing button cannot be explained by there being just one
    /// to use.
    /// </summary>
    [Theory, InlineData(ItemId.RETURN_SCROLL), InlineData(ItemId.CLASS_TICKET)]
    public void An_item_that_works_only_once_is_not_offered_for_several_uses(ushort id) => Assert.False(OpenCard(new(id, 2)).Find<Button>("_multiUse").Visible);

    [Fact]
    public void A_split_without_a_free_slot_shows_an_error_and_unlocks_the_stack()
    {
        // The inventory is filled first, and OpenCard then swaps one sword for the potions, so no
        // slot is free for the split.
        while (_game.Player.Bags.Give(Sword)) { }
        Press(Press(OpenCard(new(POTION, 3)), "_split").Driver.Locate<UIItemQuestion>(), "_continue");
        Assert.Equal("There is no free place for the second half.", _game.PopUp.Text);
        Assert.Equal(3, _bag.GetItem(SLOT)!.Durability);
        Assert.False(_bag.IsBusy(SLOT));
    }

    [Fact]
    public void Restoring_a_broken_item_is_free_but_repairs_cost_coins_or_pearls()
    {
        var coins = Coins;
        // The sword is both broken and damaged. Restoring must clear the timer and refill the
        // durability from 10 to 40 without touching the coins.
        var card = OpenCard(Sword with { Durability = (10, 40), Broken = 600 });
        Assert.False(card.Find<Button>("_repair").Visible);
        Press(Press(card, "_restore").Driver.Locate<UIItemQuestion>(), "_continue");
        Assert.Equal(0, _bag.GetItem(SLOT)!.GetTimer(ItemTimer.ID.BROKEN));
        Assert.Equal(40, _bag.GetItem(SLOT)!.Durability);
        Assert.Equal(coins, Coins);

        card = OpenCard(Sword with { Durability = (10, 40) });
        // The price depends on the present damage, so it is read before the repair.
        var price = _bag.GetItem(SLOT)!.RepairPrice;
        Assert.False(Press(card, "_repair").Find<Button>("_repair").Visible);
        Assert.Equal(40, _bag.GetItem(SLOT)!.Durability);
        Assert.Equal(coins - price, Coins);

        var pearls = _bag.GetItemAmount(PEARL);
        Press(Press(OpenCard(new(Item.PandoraPickaxe) { Durability = (10, 40) }), "_repair").Driver.Locate<UIItemQuestion>(), "_continue");
        // A pearl repairs ten points of a pickaxe.
        Assert.Equal(20, _bag.GetItem(SLOT)!.Durability);
        Assert.Equal(pearls - 1, _bag.GetItemAmount(PEARL));

        // Empties the purse, so the same repair that succeeded above now fails and must leave the
        // durability at 10.
        _game.Player.Purse.TryPay(Coins);
        Press(OpenCard(Sword with { Durability = (10, 40) }), "_repair");
        Assert.Equal("You do not have enough to pay for this.", _game.PopUp.Text);
        Assert.Equal(10, _bag.GetItem(SLOT)!.Durability);
    }

    [Fact]
    public void Item_timers_count_down_across_a_warp_and_a_restart()
    {
        Spot[] spots = [Spot.InBag(SLOT), Spot.InBag(SLOT + 1)];
        // Time before the items are added does not count.
        _game.Step(300);
        _game.Player.Bags.Replace(spots[0], Sword with { Broken = 600 });
        _game.Player.Bags.Replace(spots[1], Sword.WithFlags(ItemChainedFlag.RETURN_NPC) with { Expire = 600 });
        var unstarted = Spot.InBag(SLOT + 2);
        // This timer has not started, so it must still show the full 600 after the warp and the
        // restart.
        _game.Player.Bags.Replace(unstarted, Sword.WithFlags(ItemChainedFlag.EXPIRE_STATIC) with { Expire = 600 });
        _game.Step(100).Warp(TestGame.HUNTING_GROUND, 68, 130);
        Check();
        _game.Restart();
        Check();
        Assert.Equal(600, _game.Player.Bags[unstarted]!.Expire);

        // Both timers start at 600 and 100 seconds are stepped, so at most 500 may remain. The
        // lower limit of 400 leaves room for the time that the warp and the restart take, but
        // would catch a second deduction of the elapsed time.
        void Check() => Assert.All(spots, spot =>
            Assert.InRange((_game.Player.Bags[spot]!.Expire ?? _game.Player.Bags[spot]!.Broken)!.Value, 400, 500));
    }

    [Fact]
    public void The_HUD_button_counts_damaged_gear_and_repairs_it()
    {
        var indicator = _game.Locate<UIDurabilityState>();
        Assert.False(indicator.IsShown);
        _game.Command("fray 90").Step();
        Assert.False(indicator.Find<HudButton>("_button").IsUrgent);
        _game.Command("fray 40").Step();
        Assert.True(indicator.Find<HudButton>("_button").IsUrgent);
        var count = indicator.Find<HudButton>("_button").Count;
        Assert.Equal(WardrobeManager.Instance.GetItems().Count, count);
        Press(indicator, "_button");
        _game.Click(Game.Persistent.All<UIDurabilityStateIcon>().First());
        Accept();
        Assert.Equal(count - 1, indicator.Find<HudButton>("_button").Count);

        // The gear was worn down with the value 40, so a limit of 30 repairs nothing and the
        // indicator stays. A limit of 50 covers the gear and hides it.
        WardrobeManager.Instance.AutoRepair(30);
        _game.Step(0.1);
        Assert.True(indicator.IsShown);
        WardrobeManager.Instance.AutoRepair(50);
        _game.Step(0.1);
        Assert.False(indicator.IsShown);

        // A broken item cannot be repaired from the list, so clicking its icon gives a message
        // about restoring it. All other gear is repaired by now, which makes this icon the single
        // one.
        _game.Player.Bags.Replace(Spot.Worn(EquipmentType.PENDANT), new(ItemId.STORM_PENDANT) { Broken = 3600, Durability = (0, 40) });
        _game.Step();
        Press(indicator, "_button");
        _game.Click(Game.Persistent.All<UIDurabilityStateIcon>().Single());
        Assert.Contains(_game.Locate<UIEventMessage>().Texts, static text => text.Contains("to restore it"));

        // A click elsewhere closes the open list and still reaches its target.
        var slot = _game.Slot(StorageType.Wardrobe, EquipmentType.WEAPON_01);
        Assert.True(Overlay.IsOpen);
        _game.RightClick(slot);
        _game.Step(0.3);
        Assert.False(Overlay.IsOpen);
        Assert.Null(_game.Player.Bags[Spot.Worn(EquipmentType.WEAPON_01)]);
    }

    [Fact]
    public void No_other_button_of_an_item_card_has_the_position_of_the_drop_button()
    {
        Thing[] things = [Sword, Sword.WithFlags(ItemChainedFlag.BIND), Sword with { Durability = (1, 40) }, new(ERRTEL), new(ItemId.BRIGHT_PEARL), new(POTION, 5)];
        // The set merges buttons with the same name and position from different cards. One
        // remaining drop button therefore proves that it never moves between these cards, and the
        // last check proves that no other button ever takes its place.
        var buttons = things.SelectMany(thing => OpenCard(thing).Shown<Button>())
            .Select(static button => (button.Name, button.ScreenBox.Left, button.ScreenBox.Top)).ToHashSet();
        var drop = Assert.Single(buttons, static button => button.Name == "_drop");
        Assert.Single(buttons, button => (button.Left, button.Top) == (drop.Left, drop.Top));
    }

    [Fact]
    public void Items_can_be_disassembled_dropped_and_destroyed()
    {
        _game.Realm.Luck = true;
        var preview = Press(OpenCard(Sword), "_disassemble").Driver.Locate<UIDisassemble>();
        // Two to five ores, and one iron bar.
        Assert.Equal(["2 ~ 5", "1"], preview.Node.All<UIItemSlot>().Skip(1).Select(static slot => slot.Count));
        Press(preview, "_acceptButton");
        Accept();
        Assert.InRange(_bag.GetItemAmount(ORE), 2, 5);
        Assert.False(preview.IsShown);
        Assert.Null(_bag.GetItem(SLOT));
        Assert.False(OpenCard(new(Item.Raven)).Find<Button>("_disassemble").Visible);

        Press(OpenCard(Sword), "_drop");
        Assert.Null(_bag.GetItem(SLOT));
        // An ordinary sword is dropped at once, but an excellent one must stay until the question
        // is accepted.
        Press(OpenCard(Sword with { Excellent = 1 }), "_drop");
        Assert.NotNull(_bag.GetItem(SLOT));
        Accept();
        Assert.Null(_bag.GetItem(SLOT));
        // A bound item offers destruction in place of dropping.
        var card = OpenCard(Sword.WithFlags(ItemChainedFlag.BIND));
        Assert.False(card.Find<Button>("_drop").Visible);
        Press(card, "_destroyButton");
        // The confirmation closes when the item card shows another item.
        Channels.ItemInfo(StorageType.Inventory).Invoke(_game.Slot(StorageType.Inventory, SLOT - 1));
        _game.Step(0.3);
        Assert.Empty(TestGame.OpenPopUps);
        Press(OpenCard(Sword.WithFlags(ItemChainedFlag.BIND)), "_destroyButton");
        Accept();
        Assert.Null(_game.Player.Bags[s_spot]);
    }

    [Theory]
    [InlineData("_destroyButton", true)]
    [InlineData("_destroyButton", false)]
    [InlineData("_disassemble", true)]
    [InlineData("_disassemble", false)]
    public void A_late_confirmation_never_affects_another_item(string action, bool isSameKind)
    {
        Press(OpenCard(Sword), action);
        // Disassembly has its own window before the confirmation, while destruction asks directly.
        if (action == "_disassemble") Press(_game.Locate<UIDisassemble>(), "_acceptButton");
        var question = _game.PopUp;
        // Without an empty slot in between, the second sword would count as the first one at a new level.
        if (isSameKind) _game.Player.Bags.Replace(s_spot, null);
        _game.Player.Bags.Replace(s_spot, isSameKind ? Sword with { Level = 9 } : new(RING));
        // Forgets earlier packets, so the check below sees just those sent after the item was
        // exchanged.
        _game.Sent.Clear();
        _game.Step();
        // The question may already have closed by itself, which is also a correct outcome. If it
        // is still open, it is confirmed in full to show that even then no request is sent for the
        // new item.
        if (question.IsOpen)
        {
            question.Node.All<CheckBox>().Single().Value = true;
            Pointer.Click(new Locator(_game, question.Node).Find<Button>("_accept"));
        }
        _game.Step(0.3);
        Assert.DoesNotContain(_game.Sent, static packet => packet.Code is PacketCode.ITEM_DESTROY or PacketCode.ITEM_DISASSEMBLE);
        Assert.NotNull(_game.Player.Bags[s_spot]);
        Assert.False(_bag.IsBusy(SLOT));
    }

    [Fact]
    public void An_inventory_page_is_bought_with_coins_and_opened_with_its_key()
    {
        var bag = _game.Find<StorageView>("UICharacter/_bag");
        var plus = bag.Node.All<Control>().ElementAt(1);
        // While the inventory has only one page, the number keys select skills.
        _game.Command("skill 2").PressKey(Key.D2);
        Assert.Equal(SkillManager.GetSkillBind(1), SkillManager.SelectedSkill);
        _game.Click(plus);
        Accept();
        Assert.Equal("You cannot pay for another page.", _game.PopUp.Text);
        Assert.Equal(0, _bag.Expansions);

        // Dismisses the message about the failed purchase, so that the next click reaches the plus
        // button.
        Accept();

        // The added 20000 coins are exactly the price, so the purchase must bring the balance back
        // to this value.
        var coins = Coins;
        _game.Command("coins 20000").Click(plus);
        Assert.EndsWith("It costs 20.000 coins.", _game.PopUp.Text);
        Accept();
        _game.PressKey(Key.D2);
        // There is no third page.
        _game.PressKey(Key.D3);
        // Pages count from zero, so 1 is the second page. The key for a third page must not have
        // changed it.
        Assert.Equal(1, bag.Page);
        Assert.Equal(coins, bag.Coins.Value);

        _game.Restart();
        Assert.Equal(1, _bag.Expansions);
        Assert.Equal(coins, Coins);
    }

    [Fact]
    public void After_random_requests_client_and_server_agree_and_no_item_is_duplicated_or_lost()
    {
        // The fixed seed gives the same sequence of requests on each run, so a failure can be
        // repeated.
        var random = new Random(12);
        var before = Totals();
        for (var turn = 0; turn < 2000; turn++)
        {
            var from = Draw();
            var to = Draw();
            // The rarest case is tested first. In 2000 turns it restarts at turns 699 and 1399,
            // sorts on multiples of 97, splits on the other multiples of 7, and otherwise moves an
            // item.
            if (turn % 700 == 699) _game.Restart();
            else if (turn % 97 == 0) OutPacket.Create(PacketCode.SORT_STORAGE).AddUInt8((byte)StorageType.Inventory).Send();
            else if (turn % 7 == 0) from.CreateRequest(PacketCode.ITEM_SPLIT)?.AddUInt16((ushort)random.Next(9)).Send();
            else UserManager.StorageItemMove(from.StorageId, from.SlotId, to.StorageId, to.SlotId);
            // Stepping on every fifth turn only lets several requests overlap, so that later ones
            // are made before earlier ones are answered.
            if (turn % 5 == 0) _game.Step();
        }
        // Lets the last requests finish before the two sides are compared.
        _game.Step(0.1);
        foreach (var type in (StorageType[])[StorageType.Inventory, StorageType.Wardrobe])
        {
            var storage = StorageManager.Get(type)!;
            // For a stackable item the client keeps the amount in Durability. For other items that
            // value is wear, so they count as 1 to match the server's count.
            Assert.Equal(_game.Player.Bags.In(type).Select(static one => ((int)one.Spot.Slot, one.Thing.Id, one.Thing.Count)),
                storage.GetItems().Select(static one => (one.Key, one.Value.Id, one.Value.IsStackable ? one.Value.Durability : 1L)));
            Assert.DoesNotContain(Enumerable.Range(0, 32), storage.IsBusy);
        }
        Assert.Equal(before, Totals());

        StorageItem Draw()
        {
            // A quarter of the draws, on average, name one of the wardrobe slots 0 to 7, and the
            // rest one of the inventory slots 0 to 31. Empty slots are drawn too, so requests
            // without an item are part of the test.
            var (type, slot) = random.Next(4) == 0 ? (StorageType.Wardrobe, random.Next(8)) : (StorageType.Inventory, random.Next(32));
            return new(type, slot, StorageManager.GetItem(type, slot));
        }

        // Adds up the amounts per item id over both storages and sorts them, so places and stack
        // sizes do not matter. Stacks of 5 and 3 potions count the same as one stack of 8.
        List<(ushort, long)> Totals() =>
        [
            .. _game.Player.Bags.In(StorageType.Inventory).Concat(_game.Player.Bags.In(StorageType.Wardrobe))
                .GroupBy(static one => one.Thing.Id).Select(static kind => (kind.Key, kind.Sum(static one => one.Thing.Count))).Order(),
        ];
    }
}
