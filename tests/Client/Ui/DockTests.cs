using Talveria.Client.Map;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Tests.Client;

/// <summary>The docks, the menu and the keys, with parts that are made for the test. The screen has 1920 × 1080 pixels.</summary>
public sealed class DockTests : IDisposable
{
    static readonly MenuEntry Tides = new(MenuGroup.Events, "Tides", ItemArt.Anchor, Key.F7),
        Winds = new(MenuGroup.Events, "Winds", Icon.Wind, Shortcut.Shift(Key.F7));

    readonly TestGame _game = TestGame.InWorld();

    public void Dispose() => _game.Dispose();

    /// <summary>Lays out the HUD with these parts. Of the game's own parts only the menu and the room for notices stand with them.</summary>
    void Stand(params (Dock Dock, int Order, Component Part)[] parts)
    {
        var own = Standing.All.Where(static one => one.Name.Split('.')[0] is "UIMenu" or "MenuBar" or "NoticeRoom");
        Game.Root.Add(new Docks([.. own, .. parts.Select(static one => new Standing(one.Dock, one.Order, "part", () => one.Part))]));
        _game.Step();
    }

    static Glass Box(float width, float height) => new() { Size = (width, height) };
    static UIWindow Window(params Component[] with) => new("Window", static _ => new TextField()) { With = with };
    static (float, float) Corner(Element element) => (element.ScreenBox.Left, element.ScreenBox.Top);

    static List<string> Faults(Action act)
    {
        var faults = new List<string>();
        var sink = Game.ErrorSink;
        Game.ErrorSink = (e, _) => faults.Add(e.Message);
        try { act(); }
        finally { Game.ErrorSink = sink; }
        return faults;
    }

    [Fact]
    public void Parts_stand_in_their_order_and_hidden_or_empty_ones_take_no_room()
    {
        var map = Box(240, 276);
        var boss = Box(240, 42);
        var quest = Box(240, 90);
        var timer = Box(240, 42);
        var banner = Box(480, 66);
        Stand((Dock.Map, 50, quest), (Dock.Map, 10, map), (Dock.Map, 20, boss), (Dock.Map, 30, new Column()),
            (Dock.BottomLane, 30, banner), (Dock.BottomLane, 10, timer));
        Assert.Equal([(1656, 24), (1656, 312), (1656, 366), (840, 834), (720, 756)], new[] { map, boss, quest, timer, banner }.Select(Corner));

        boss.Visible = timer.Visible = false;
        _game.Step();
        Assert.Equal([(1656, 312), (720, 810)], new[] { quest, banner }.Select(Corner));
    }

    [Fact]
    public void The_chat_the_stick_and_the_notices_push_their_neighbours()
    {
        var chat = Box(444, 246);
        var siege = Box(432, 100);
        var loot = Box(240, 100);
        var message = Box(432, 30);
        CharacterManager.SetMovementType(Movement.CLICKS);
        Stand((Dock.Chat, 0, chat), (Dock.OverChat, 0, siege), (Dock.LootList, 0, loot),
            (Dock.TopLane, HudOrder.EventMessages, message), (Dock.TopLane, 0, Box(432, 60)));
        Assert.Equal([(24, 798), (24, 686), (1656, 830), (744, 237)], new[] { chat, siege, loot, message }.Select(Corner));

        chat.Height += 100;
        GameplaySettings.OnMovementType.Invoke(Movement.STICK);
        PopUp.ShowNotification("The tide turns.");
        _game.Step(0.5);
        var notice = Game.Persistent.GetBelow<UIPopUpNotification>()!.ScreenBox;
        Assert.Equal(237, notice.Top);
        Assert.Equal([(24, 586), (1326, 782), (744, notice.Bottom + 9)], new[] { siege, loot, message }.Select(Corner));
    }

    [Theory]
    [InlineData(30, 222)]
    [InlineData(90, 258)]
    public void The_headline_makes_way_for_messages_that_reach_it(float messages, float top)
    {
        var headline = Box(960, 60);
        Stand((Dock.TopLane, HudOrder.EventMessages, Box(432, messages)), (Dock.Headline, 0, headline));
        _game.Step(0.1);
        Assert.Equal(top, headline.ScreenBox.Top);
    }

    [Fact]
    public void Messages_over_a_window_stand_above_it()
    {
        var message = Box(432, 30);
        var boss = Box(720, 45);
        boss.Visible = false;
        Stand((Dock.TopLane, HudOrder.EventMessages, message), (Dock.Boss, 0, boss));
        var shop = Add(WindowSize.Shop.Width);
        shop.Height = WindowSize.Shop.Height;
        shop.Show();
        _game.Step(0.3);
        Assert.Equal(168, message.ScreenBox.Top);

        // Messages of an event lift their lane over the windows.
        message.Parent!.Order = Layers.Requests;
        _game.Step();
        Assert.Equal(shop.ScreenBox.Top - 6, message.ScreenBox.Bottom);

        message.Parent.Order = Layers.Hud;
        PopUp.ShowNotification("The tide turns.");
        _game.Step(0.5);
        Assert.Equal(shop.ScreenBox.Top - 6, message.ScreenBox.Bottom);
        Assert.True(Game.Persistent.GetBelow<UIPopUpNotification>()!.ScreenBox.Bottom < message.ScreenBox.Top);

        boss.Visible = true;
        message.Height = 90;
        _game.Step(0.1);
        Assert.Equal(boss.ScreenBox.Bottom, message.Parent.ScreenBox.Top);
    }

    [Fact]
    public void Banners_take_turns_at_one_place_and_the_left_potions_come_with_the_stick()
    {
        var victory = Box(540, 204);
        var draw = Box(408, 69);
        var potions = Box(54, 234);
        CharacterManager.SetMovementType(Movement.CLICKS);
        Stand((Dock.Banner, 0, victory), (Dock.Banner, 0, draw), (Dock.StickPotionsLeft, 0, potions));
        Assert.False(potions.IsOn);

        GameplaySettings.OnMovementType.Invoke(Movement.STICK);
        _game.Step();
        Assert.Equal([(690, 300), (756, 300), (240, 510)], new[] { victory, draw, potions }.Select(Corner));
    }

    [Fact]
    public void A_window_in_the_hud_keeps_its_place_and_leaves_escape_to_the_menu()
    {
        var first = new UIWindow(static _ => Box(240, 42));
        Stand((Dock.Map, 10, first), (Dock.Map, 20, Box(240, 42)));
        first.Show();
        _game.Step(0.3);
        _game.Strike(Key.Escape);
        Assert.Equal((1656, 24), Corner(first));
        Assert.True(UIWindow.GetWindow<UIMenu>()!.IsOpen);
    }

    [Fact]
    public void The_menu_makes_way_for_a_window_that_comes_up()
    {
        var window = Window();
        Stand((Dock.Windows, 0, window));
        var menu = UIWindow.GetWindow<UIMenu>()!;
        _game.Strike(Key.Escape);
        PopUp.Show("News", "The tide turns.");
        _game.Accept();
        Assert.True(menu.IsOpen);

        window.Show();
        Assert.Equal((false, window), (menu.IsOpen, UIWindow.FocusedWindow));

        _game.Strike(Key.Escape);
        Assert.False(menu.IsOpen || window.IsOpen);
    }

    [Fact]
    public void The_upper_buttons_fold_outside_the_town()
    {
        var button = new HudButton(Icon.Gift, "Gift");
        Stand((Dock.UpperButtons, 0, button));
        Assert.Equal((1608, 24), Corner(button));

        // Soon after the row has folded, a click where it was brings it back. Later only the arrow does.
        foreach (var way in (string[])["_gap", "ShowButton"])
        {
            WorldManager.OnUpdateSafeZone.Invoke(false, 0);
            _game.Step(way == "_gap" ? 1 : 6);
            Assert.False(button.IsOn);
            _game.Click("UIUpperButtons/" + way);
            Assert.True(button.IsOn);
        }
    }

    [Fact]
    public void A_tile_brings_key_button_and_news_and_goes_with_its_feature()
    {
        var window = Window(new MenuTile(Tides), new FeatureElement(FeatureId.Pandora));
        var button = new HudButton(Tides);
        Stand((Dock.Windows, 0, window), (Dock.UpperButtons, 0, button));
        var menuButton = Screen.Find<HudButton>("BarDock/_menuButton")!;
        Assert.False(Screen.Find<HudButton>("BarDock/Equipment")!.Visible);

        _game.Strike(Key.F7);
        Assert.True(window.IsOpen && button.IsActive);
        _game.Click("UpperButtonsDock/Tides");
        Assert.False(window.IsOpen || button.IsActive || menuButton.HasNews);
        window.HasNews = true;
        Assert.True(menuButton.HasNews);

        _game.Click("BarDock/_menuButton");
        _game.Step(0.3);
        _game.Click("UIMenu/Tides");
        Assert.Equal(window, UIWindow.FocusedWindow);
        _game.Step(0.3);
        window.Node.GetBelow<TextField>()!.TakeFocus();
        _game.Strike(Key.F7);
        Assert.True(window.IsOpen);
        Focus.Set(null);

        // The server switches the feature off.
        _game.Command($"feature {(int)FeatureId.Pandora}");
        _game.Strike(Key.Escape);
        Assert.True(UIWindow.GetWindow<UIMenu>()!.IsOpen);
        Assert.Null(Screen.Find<Button>("UIMenu/Tides"));
        Assert.False(button.Visible || menuButton.HasNews);
    }

    [Fact]
    public void The_key_of_a_page_turns_to_it_before_it_closes_the_window()
    {
        Element tides = null!, winds = null!;
        void Turn(bool toWinds)
        {
            tides.Visible = !toWinds;
            winds.Visible = toWinds;
        }

        tides = new Label("Tides") { With = [new MenuTile(Tides, () => Turn(false))] };
        winds = new Label("Winds") { With = [new MenuTile(Winds, () => Turn(true))] };
        var window = new UIWindow("Weather", _ => new Stack { Children = [tides, winds] });
        Stand((Dock.Windows, 0, window));

        _game.Strike(Key.F7);
        _game.Strike(Key.F7, Key.RightShift);
        Assert.True(window.IsOpen && winds.Visible);
        _game.Strike(Key.F7, Key.LeftShift);
        Assert.False(window.IsOpen);
    }

    [Fact]
    public void A_key_taken_twice_and_a_broken_part_are_told_and_the_rest_stands()
    {
        var first = Window(new UIKeyBind(Key.F8));
        var second = Window(new UIKeyBind(Key.F8));
        var takenByTheStick = new UIKeyBind(Key.W);
        var broken = new UIWindow("Broken", static _ => throw new InvalidOperationException("no layout"));
        var faults = Faults(() => Stand((Dock.Windows, 0, broken), (Dock.Windows, 1, first), (Dock.Windows, 2, second), (Dock.Scene, 0, takenByTheStick)));
        Assert.Collection(faults,
            fault => Assert.Equal("no layout", fault), fault => Assert.Contains("key W", fault), fault => Assert.Contains("key F8", fault));

        second.Destroy();
        _game.Strike(Key.F8);
        Assert.True(first.IsOpen);
    }

    [Fact]
    public void A_borrowed_key_goes_back_when_its_window_closes()
    {
        var struck = new List<string>();
        var bag = Window(new UIKeyBind(Key.D1) { Borrows = true, Struck = () => struck.Add("page") });
        Stand((Dock.Windows, 0, bag), (Dock.Scene, 0, new UIKeyBind(Key.D1) { Struck = () => struck.Add("skill") }));
        foreach (var isOpen in (bool[])[false, true, false])
        {
            bag.Toggle(isOpen);
            _game.Step(0.3);
            _game.Strike(Key.D1);
        }
        Assert.Equal(["skill", "page", "skill"], struck);
    }

    [Fact]
    public void Still_docks_draw_and_allocate_nothing()
    {
        using var device = new BitmapDevice(1920, 1080);
        Screen.Device = device;
        Stand((Dock.UpperButtons, 0, new HudButton(Icon.Gift, "Gift") { Count = 3 }), (Dock.TopLane, 0, Box(432, 60)), (Dock.Windows, 0, Window()));
        _game.Step(0.3);
        Screen.Draw();
        var bytes = GC.GetAllocatedBytesForCurrentThread();
        var pixels = Screen.PixelsDrawn;
        for (var i = 0; i < 20; i++) Game.Step(0.02);
        bytes -= GC.GetAllocatedBytesForCurrentThread();
        Screen.Draw();
        Assert.Equal((0, pixels), (bytes, Screen.PixelsDrawn));

        Screen.Device = null;
    }

    // Side by side

    UIWindow Add(float width = float.NaN, WindowKind kind = WindowKind.Plain) =>
        Game.Root.Add(new UIWindow("Window", static _ => new Spacer(110)) { Kind = kind, Size = (width, kind == WindowKind.Plain ? 624 : float.NaN) });

    [Theory]
    [InlineData(new[] { 732, 732 }, new[] { 24, 768 })]
    [InlineData(new[] { 732, 360, 360, 360 }, new[] { 24, 768, 1140, 1236 })]
    [InlineData(new[] { 1104, 732, 1290 }, new[] { 24, 864, 315 })]
    public void Windows_stand_side_by_side_while_there_is_room(int[] widths, int[] lefts)
    {
        var windows = widths.Select(width => Add(width)).ToList();
        windows.ForEach(static window => window.Show());
        _game.Step(0.3);
        Assert.Equal(lefts, windows.Select(static window => (int)window.ScreenBox.Left));
    }

    [Fact]
    public void A_window_without_room_leaves_the_headers_of_the_others_in_sight()
    {
        UIWindow[] windows = [Add(732), Add(732), Add(732), Add(360)];
        foreach (var window in windows) window.Show();
        _game.Step(0.3);
        Assert.Equal([108, 108, 162, 216], windows.Select(static window => (int)window.ScreenBox.Top));
    }

    [Fact]
    public void A_window_is_dark_and_takes_no_click_until_its_last_dialog_has_gone()
    {
        var owner = Add(732);
        var dialog = Add(kind: WindowKind.Dialog);
        owner.Show();
        var frame = owner.Node.GetBelow<WindowFrame>()!;
        dialog.ShowFor(frame);
        PopUp.Show(new PopUpData { Content = "Sure?", Source = frame.Node });
        dialog.Hide();
        Assert.True(frame.IsVeiled);

        _game.Step(0.3);
        Assert.Same(frame, Screen.Hit(frame.Node.Find("close")!.Get<Button>()!.ScreenMiddle));

        _game.Accept();
        Assert.False(frame.IsVeiled);
    }

    [Fact]
    public void Boxes_that_come_together_stand_side_by_side()
    {
        var reward = Add(kind: WindowKind.Dialog);
        reward.Show();
        PopUp.Show("Welcome", "The harbour sends you a few things.");
        PopUp.Show("News", "The tide turns.");
        _game.Step(0.3);
        Assert.Equal([372, 780, 1152], new[] { _game.PopUp, reward, Game.Persistent.All<UIPopUp>().First() }.Select(static box => box.ScreenBox.Left));
    }

    [Fact]
    public void What_belongs_to_a_window_stands_by_it_and_goes_with_it()
    {
        var gone = Add(360);
        var owner = Add(360);
        var card = Add(kind: WindowKind.ItemCard);
        var otherCard = Add(kind: WindowKind.ItemCard);
        var picker = Add(kind: WindowKind.Picker);
        var dialog = Add(kind: WindowKind.Dialog);
        gone.Show();
        owner.Show();
        gone.Hide();
        card.ShowFor(owner);
        // The other card takes the place of the card in front, and belongs to the same owner.
        otherCard.Show();
        picker.ShowFor(otherCard);
        dialog.ShowFor(owner);
        owner.Focus();
        _game.Step(0.3);
        Assert.False(card.IsOpen);
        Assert.Equal([(768, 108), (1140, 108), (396, 320)], new[] { otherCard, picker, dialog }.Select(Corner));
        Assert.Equal(dialog, Screen.Hit(dialog.ScreenMiddle)!.Node.GetAbove<UIWindow>());

        owner.Hide();
        Assert.Null(UIWindow.FocusedWindow);
    }

    [Fact]
    public void A_window_with_its_own_bag_is_found_by_its_panel_and_takes_the_place_of_the_inventory()
    {
        var inventory = Game.Root.Add(new UIWindow("Bag", static _ => new Spacer()) { WindowId = WindowId.Inventory, Size = WindowSize.Inventory });
        var vendor = Game.Root.Add(new UIWindow("Board", static window => new UIBulletin(window)) { HoldsBag = true, Size = WindowSize.Wide });
        inventory.Show();
        Assert.NotNull(UIWindow.Open<UIBulletin>());
        _game.Step(0.3);
        Assert.False(inventory.IsOpen);
        Assert.Equal((24, 108), Corner(vendor));
    }
}
