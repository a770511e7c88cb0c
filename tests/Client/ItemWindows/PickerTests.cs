/*
 * Checks the windows that choose items on behalf of another window and hand the result back. The
 * item filter returns a list of ids through a signal when it is hidden, while the requirement
 * window asks the realm for fitting items and passes the confirmed one to a callback. The search
 * by text that fills a list of toggles is tested as well. Tests start such a window through its
 * channel, or through the window that uses it, and then check what comes back.
 */
using Talveria.Client.Combat;
using Talveria.Client.Hud;
using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using Talveria.Client.Ui;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>Windows in which the player chooses item types, or a single item, for another window.</summary>
public sealed class PickerTests : IDisposable
{
    /// <summary>
    /// The last id belongs to an item without a name, which the search by name has to cope with.
    /// </summary>
    const int POTION = 7169, BRIGHT_PEARL = 7181, BOLD_PEARL = 7182, NAMELESS = 60000;

    readonly TestGame _game = TestGame.InTown();

    public void Dispose() => _game.Dispose();

    [Fact]
    public void The_item_filter_searches_by_name_has_a_limit_and_returns_the_chosen_items_when_it_closes()
    {
        var finish = new Signal<List<int>>();
        var returned = new List<int>();
        finish.AddListener(ids => returned = ids);
        // The arguments are the items on offer, those already chosen, the signal for the result
        // and the limit. The potion takes one of the two places from the start.
        Channels.ItemFilterDisplay.Invoke(new([POTION, BRIGHT_PEARL, NAMELESS, BOLD_PEARL], [POTION], finish, 2));
        _game.Step(0.5);
        var filter = _game.Locate<UIItemFilter>().Type("_inputField", "PEARL").Click("_buttonFilter");
        var available = filter.Find<VirtualList<ItemFilterModel>>("_scrollRect");
        // The search ignores case and keeps the order of the offer.
        Assert.Equal([BRIGHT_PEARL, BOLD_PEARL], available.Models.Select(static model => model.Id));

        // A click adds an item until the limit is reached. After that it only selects one, for the button to add later.
        _game.Click(available.RowAt(0)!);
        _game.Click(available.RowAt(1)!);
        Assert.Equal("2 / 2", filter.Text("_currentCountText"));
        Assert.False(filter.Find<Button>("_buttonSelect").IsUsable);

        // Removes the potion, the first of the chosen items. That frees a place, and the button
        // adds the bold pearl selected by the second click.
        filter.Click("_currentScrollRect/remove").Click("_buttonSelect");
        // The signal is raised by hiding the window, so the list cannot be checked before this.
        UIWindow.GetWindow<UIItemFilter>()!.Hide();
        Assert.Equal([BRIGHT_PEARL, BOLD_PEARL], returned);
    }

    [Fact]
    public void The_items_chosen_for_auto_hunt_survive_a_second_click_on_the_filter_button_and_are_saved()
    {
        var hunt = _game.Open<UIAutoAttack>().Tab(1).Click("_itemFilterButton");
        _game.Step(0.5);
        _game.Locate<UIItemFilter>().Type("_inputField", "bold pearl").Click("_buttonFilter").Click("_scrollRect/UIItemFilterComponent");
        // The second click must not discard the choice made in the open filter.
        hunt.Click("_itemFilterButton");
        UIWindow.GetWindow<UIAutoAttack>()!.Hide();
        _game.Step(0.5);
        // After the restart, the list can only come from what was saved.
        _game.Restart();
        _game.Step(0.5);
        Assert.Equal([BOLD_PEARL], AutoAttack.ItemList);
    }

    [Fact]
    public void Only_one_of_the_found_items_can_be_selected_and_hiding_the_rows_deselects_it()
    {
        var found = new Signal<List<int>>();
        var selected = new List<int>();
        var rows = Game.Root.Add(new Rows<ItemFilterModel>(_ => new UIItemFilterV2Component(selected.Add)) { With = [new ToggleGroup()] });
        found.AddListener(ids =>
        {
            // The game has more pearls than these.
            var few = ids.Intersect([POTION, BRIGHT_PEARL, BOLD_PEARL]).Order();
            rows.Fill(few.Select(static id => new ItemFilterModel(id)));
        });
        new UiItemInputIdentifier(found).FindIdInText("PEARL");
        _game.Step(0.1);
        // Both clicks report their id, but the toggle group switches the first row off when the
        // second goes on.
        for (var index = 0; index < rows.Count; index++) ((Toggle)rows.RowAt(index)).Click();
        Assert.Equal([BRIGHT_PEARL, BOLD_PEARL], selected);
        Assert.Equal([false, true], rows.Models.Select(static model => model.IsOn));

        rows.Visible = false;
        Assert.DoesNotContain(rows.Models, static model => model.IsOn);
    }

    [Fact]
    public void The_picked_item_is_returned_with_the_rest_of_the_answer()
    {
        // The two bytes differ, so a wrong byte order would be noticed.
        const ushort RECIPE = 0x0102;
        const byte SLOT = 7, MATERIAL = 3, RATE = 55;

        ItemRequirementSelectedData? picked = null;
        var rest = 0;
        // Goes straight into the inventory of the client, so the realm does not know the item.
        // Both of its answers are therefore suppressed and written by the test.
        InventoryManager.Instance.AddItem(SLOT, new(BOLD_PEARL));
        _game.IgnoredCodes.Add(PacketCode.ITEM_REQUIREMENT_LIST);
        _game.IgnoredCodes.Add(PacketCode.ITEM_REQUIREMENT_SELECT);
        Channels.ItemRequirementDisplay.Invoke(ItemRequirementRequest.ForMix(RECIPE, MATERIAL, data =>
        {
            picked = data;
            // The callback reads on where the window stopped, so the window must have consumed
            // exactly its own fields of the answer.
            rest = data.Packet.GetUInt16();
        }));
        _game.Step(0.5);
        _game.Receive(PacketCode.ITEM_REQUIREMENT_LIST, static packet => packet.AddUInt8(0)
            // Two requirements, each with group, id, level, amount and options. The group of the first is unknown.
            .AddInt32(2).AddUInt8(9).AddUInt16(1).AddUInt8(0).AddInt32(1).AddUInt8(0).AddUInt8(0).AddUInt16(BOLD_PEARL).AddUInt8(0).AddInt32(4).AddUInt8(0)
            // One item that fits, with its slot.
            .AddInt32(1).AddSpot(Spot.InBag(SLOT)).AddThing(new(BOLD_PEARL, 4)));
        _game.Step(0.5);
        var picker = _game.Locate<UIItemRequirement>();
        // The requirement with the unknown group must not prevent the second one from being shown.
        Assert.Contains("* Bold Pearl (x4)", picker.Text("_requirementsText"));
        Assert.False(picker.Find<Button>("_buttonSelect").IsUsable);

        picker.Click("UIItemRequirementElement").Click("_buttonSelect");
        var sent = _game.LastSent(PacketCode.ITEM_REQUIREMENT_SELECT);
        // Each read moves on in the packet, so these checks must stay in the order of its fields:
        // type, storage, slot, recipe and material.
        Assert.Equal(ItemRequirementRequest.MIX_MATERIAL, sent.GetUInt8());
        Assert.Equal((byte)StorageType.Inventory, sent.GetUInt8());
        Assert.Equal(SLOT, sent.GetUInt8());
        Assert.Equal(RECIPE, sent.GetUInt16());
        Assert.Equal(MATERIAL, sent.GetUInt8());
        _game.Receive(PacketCode.ITEM_REQUIREMENT_SELECT, static packet =>
            packet.AddUInt8(0).AddUInt8(ItemRequirementRequest.MIX_MATERIAL).AddSpot(Spot.InBag(SLOT)).AddThing(new(BOLD_PEARL, 4)).AddUInt8(RATE).AddUInt16(9));
        Assert.Equal(StorageType.Inventory, picked!.Storage);
        Assert.Equal(SLOT, picked.SlotId);
        Assert.Equal(RATE, picked.SuccessRate);
        // The number behind the success rate, which only the callback has read.
        Assert.Equal(9, rest);
        Assert.False(UIWindow.GetWindow<UIItemRequirement>()!.IsOpen);
    }
}
