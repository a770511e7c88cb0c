/*
 * Checks reusable interface elements: lists, table heads, figures, item slots, the storage view,
 * pagers, inputs and the prize wheel. Most tests put an element into the running game with Show,
 * which returns it, and then use Locate to click its children by name. Results are read from the
 * element's properties or from lists that its callbacks fill, so a missing or repeated call shows
 * up too. The inventory tests also depend on the number of expansions in the shared
 * InventoryManager.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Tests.Client;

public sealed class KitTests : IDisposable
{
    readonly TestGame _game = TestGame.InTown();

    public void Dispose() => _game.Dispose();

    sealed record Ware(uint Id, string Name);

    /// <summary>
    /// Layout creates the label and must run before Show writes to it. The first test finds the
    /// label by the text "_name", so renaming the field would break that lookup.
    /// </summary>
    sealed class WareRow : Panel, IRow<Ware>
    {
        Label _name = null!;

        protected override Element Layout() => _name = new Label();
        public void Show(Ware ware) => _name.Text = ware.Name;
    }

    /// <summary>
    /// Both elements get their data before they are shown. The footer must keep its amount of 3,
    /// and the list must still build the row that was filled in early.
    /// </summary>
    [Fact]
    public void Elements_and_lists_can_be_filled_before_they_are_in_the_game()
    {
        var footer = new CraftingFooter("Mix", static () => { }) { Points = 40, Amount = { Value = 3 } };
        var rows = new Rows<Ware>(static _ => new WareRow());
        rows.Fill([new(1, "Oar")]);
        Assert.Equal(3, _game.Show(footer).Amount.Value);
        Assert.Equal("Oar", _game.Locate(_game.Show(rows)).Text("_name"));
    }

    [Fact]
    public void The_selection_of_a_list_follows_the_key_of_the_row()
    {
        var calls = new List<string>();
        var rows = _game.Show(
            new Rows<Ware>(static ware => new ItemRow(Item.Coins, ware.Name))
            {
                Width = 300, Key = static ware => ware.Id, Chosen = ware => calls.Add(ware.Name),
            });
        rows.Fill([new(1, "Oar"), new(2, "Net")]);
        // Writes one character per row, so "-x" means that the second of two rows is selected.
        // That also reveals a double selection.
        string Selection() => string.Concat(rows.Children.Cast<ItemRow>().Select(static row => row.Value ? 'x' : '-'));

        // A click on the slot selects its row, and a second click doesn't deselect it.
        for (var i = 0; i < 2; i++) _game.Click(((ItemRow)rows.RowAt(1)).Slot);
        // Single fails if the second click reports the choice again.
        Assert.Equal(("-x", "Net"), (Selection(), calls.Single()));

        // Key 2 moves from the second row to the first, and the selection goes with it. Put
        // replaces the row that has the same key and appends a row for the unknown key 4, which
        // gives "x--".
        rows.Fill([new(2, "Net"), new(3, "Rope")]);
        rows.Put(new(2, "Torn net"));
        rows.Put(new(4, "Lamp"));
        Assert.Equal(("x--", "Torn net"), (Selection(), rows.Selected!.Name));

        // Removing the selected row leaves nothing selected; the neighbour doesn't take over until
        // SelectCurrentOrFirst picks the first row and reports it.
        Assert.True(rows.RemoveKey(2));
        Assert.Equal(("--", null), (Selection(), rows.Selected));
        rows.SelectCurrentOrFirst();
        Assert.Equal(("x-", "Rope"), (Selection(), calls[^1]));
    }

    /// <summary>
    /// The flag in each pair means descending. Day starts with false and Damage, a number, with
    /// true; a second click reverses either. Level isn't sortable, so its click adds no call.
    /// </summary>
    [Fact]
    public void The_first_click_sorts_texts_ascending_and_numbers_descending()
    {
        var calls = new List<(int, bool)>();
        TableColumn[] columns = [new("Day", IsSortable: true), new("Level", 90, IsNumber: true), new("Damage", 150, IsNumber: true, IsSortable: true)];
        var head = _game.Locate(_game.Show(new TableHead(columns) { Width = 480, Sorted = (column, isDescending) => calls.Add((column, isDescending)) }));
        head.Click("0").Click("0").Click("1").Click("2").Click("2");
        Assert.Equal([(0, false), (0, true), (2, true), (2, false)], calls);
    }

    [Fact]
    public void A_figure_can_be_turned_with_buttons_and_by_dragging()
    {
        var stage = _game.Show(new CharacterPreview { Size = (240, 390) });
        stage.ShowOwn();
        var turntable = stage.Node.GetBelow<WorldPlayer>()!.Node.Parent!;
        var first = turntable.Yaw;
        // The step gives the turn time to finish. IEEERemainder brings the difference into the
        // range from -180 to 180, so a yaw that passes 360 still compares correctly.
        float Turned()
        {
            _game.Step(0.4);
            return MathF.Round(MathF.IEEERemainder(turntable.Yaw - first, 360));
        }

        // A click turns the figure by 45 degrees: two to the left give 90, and one to the right
        // leaves 45. Dragging to the right lowers the angle further.
        _game.Locate(stage).Click("left").Click("left");
        Assert.Equal(90, Turned());
        _game.Locate(stage).Click("right");
        Assert.Equal(45, Turned());
        _game.Drag(stage, _game.Locate(stage).Find<Button>("right"));
        Assert.InRange(Turned(), -90, 0);
    }

    [Fact]
    public void The_settings_cover_a_window_of_the_scene_only_while_they_have_the_focus()
    {
        var settings = UIWindow.GetWindow<UISettings>()!;
        var other = Game.Scene!.Add(new UIWindow("Merchant") { Size = WindowSize.Wide, Place = Place.On(Corner.Centre) });
        // Neither window is hidden between rounds, so the last round shows that Show also brings
        // an open window back to the front.
        foreach (var front in (UIWindow[])[settings, other, settings])
        {
            front.Show();
            _game.Step(0.3);
            Assert.Same(front, Screen.Hit(settings.ScreenMiddle)!.Node.GetAbove<UIWindow>());
        }
    }

    [Fact]
    public void A_slot_accepts_no_dragging_by_default()
    {
        var bag = new StorageView();
        var slot = new UIItemSlot(Item.Coins);
        _game.Show(new Row { Children = [slot, bag] });
        var freeSlot = bag.Slots.Find(29);
        // Packets sent earlier are dropped so that the count below covers just the three drags: to
        // nowhere, out of the slot and into it.
        _game.Sent.Clear();
        _game.Drag(slot, null);
        _game.Drag(slot, freeSlot);
        _game.Drag(bag.Slots.Find(0)!, slot);
        Assert.Same(Item.Coins, slot.GetItem());
        Assert.Equal(0, _game.CountSent(PacketCode.STORAGE_ITEM_MOVE));
    }

    [Fact]
    public void The_inventory_shows_only_owned_pages_and_offers_the_next_one()
    {
        var offered = new List<int>();
        // One expansion means that pages 0 and 1 are owned. The clicks open page 1 and offer page
        // 2, and pages beyond that offer nothing. Without the expansion, the view has to return to
        // page 0 by itself.
        InventoryManager.Instance.SetExpansions(1);
        var bag = _game.Show(new StorageView { BuyClicked = offered.Add });
        for (var page = 1; page < StorageView.PAGES; page++) _game.Locate(bag).Click($"_page{page}");
        Assert.Equal((1, 2), (bag.Page, offered.Single()));
        Assert.NotNull(bag.Slots.Find(30));

        InventoryManager.Instance.SetExpansions(0);
        Assert.Equal(0, bag.Page);
    }

    [Fact]
    public void A_double_click_on_the_offered_inventory_page_asks_once()
    {
        var bag = _game.Locate(_game.Show(new StorageView()));
        bag.DoubleClick($"_page{InventoryManager.Instance.Expansions + 1}");
        // One Cancel closes one question. A second question from the double click would still be
        // open.
        _game.Cancel();
        Assert.False(UIPopUpManager.IsActiveInstance());
    }

    /// <summary>
    /// The page count is the number of entries divided by 10, rounded up: 25 entries need 3 pages,
    /// and page 3 starts with entry 20. No entries give 0 pages, yet the current page is 1 and its
    /// slice is empty.
    /// </summary>
    [Theory]
    [InlineData(0, 0)]
    [InlineData(25, 3)]
    [InlineData(30, 3)]
    [InlineData(31, 4)]
    public void A_pager_has_as_many_pages_as_the_entries_need(int count, int pages)
    {
        var pager = new Pager();
        pager.SetPageData(count, 10, page: 99);
        Assert.Equal(pages, pager.Pages);
        // A page beyond the last one means the last.
        Assert.Equal(Math.Max(1, pages), pager.Page);
        Assert.Equal(pages > 1, pager.Visible);
        Assert.Equal(count == 0 ? [] : [pages * 10 - 10], pager.Slice(Enumerable.Range(0, count)).Take(1));
    }

    [Fact]
    public void A_long_pager_jumps_to_its_ends_or_only_requests_the_page()
    {
        var pager = _game.Show(new Pager { Pages = 20 });
        _game.Locate(pager).Click("_last");
        Assert.Equal(20, pager.Page);
        var wanted = 0;
        // With this callback set, the pager asks for page 1 but stays on page 20, so the owner
        // decides when the page changes.
        pager.PageRequested = page => wanted = page;
        _game.Locate(pager).Click("_first");
        Assert.Equal((20, 1), (pager.Page, wanted));
    }

    /// <summary>
    /// The value is beyond the range of a 32-bit integer, so the input has to count in long.
    /// </summary>
    [Fact]
    public void A_number_input_without_a_maximum_counts_on_and_reports_the_new_value()
    {
        var ended = new List<long>();
        var input = _game.Show(new NumberInput { Max = -1, Value = 5_000_000_000, EditEnded = ended.Add });
        _game.Locate(input).Click("_more");
        Assert.Equal([5_000_000_001], ended);
    }

    /// <summary>
    /// One step back from index 0 wraps to 2, and Continue goes on to 1. Going forward from 2 would
    /// end at 0, which has the same text as 1 and so is told apart by index.
    /// </summary>
    [Fact]
    public void A_switch_continues_in_its_last_direction_even_between_equal_texts()
    {
        var select = _game.Show(new UISwitchSelect { Options = ["a", "a", "b"] });
        _game.Locate(select).Click("_previous");
        select.Continue();
        Assert.Equal(1, select.SelectedIndex);
    }

    [Fact]
    public void A_wheel_stops_on_its_field_at_any_frame_rate()
    {
        var wheel = _game.Show(new PrizeWheel());
        // Field 0 comes twice in a row, so a spin to the field where the wheel already stands must
        // also take its full time. The limit of ten seconds ends the loop if the wheel doesn't
        // stop.
        foreach (var (field, frame) in new[] { (5, 1 / 144.0), (0, 1 / 30.0), (0, 0.1), (7, 0.02) })
        {
            var start = Game.Clock.Now;
            var hasStopped = false;
            wheel.Spin(field, () => hasStopped = true);
            while (!hasStopped && Game.Clock.Now < start + 10) Game.Step(frame);
            Assert.Equal((field, true), (wheel.Field, hasStopped));
            Assert.True(Game.Clock.Now - start > 2.5);
        }
    }

    [Fact]
    public void A_figure_on_a_stage_does_not_replace_the_light_or_the_camera_of_the_world()
    {
        var light = Light.Current;
        var camera = Camera.Main;
        var stage = new CharacterPreview { Size = (204, 390) };
        stage.ShowOwn();
        _game.Show(stage);
        // Without a model on the stage, the comparison below would prove nothing.
        Assert.NotEmpty(stage.Node.All<Model>());
        Assert.Equal((light, camera), (Light.Current, Camera.Main));
    }
}
