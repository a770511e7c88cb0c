/*
 * Checks where HUD parts, windows and message boxes land on the screen, and how keys and clicks
 * open and close them. A docking test creates its components, passes them to LayOut with a dock
 * and an order, then changes them or sends input. It steps the game before it compares screen
 * boxes, because positions settle in a step. The tests under the side-by-side heading skip LayOut
 * and put windows straight under the game root. Root, error sink and screen device are static, so
 * whatever a test swaps there has to be put back.
 */
using Talveria.Client.Map;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Tests.Client;

/// <summary>Tests the docks, the menu and the keys with parts made for the test. The screen has 1920 × 1080 pixels.</summary>
public sealed class DockTests : IDisposable
{
    static readonly MenuEntry Tides = new(MenuGroup.Events, "Tides", ItemArt.Anchor, Key.F7),
        Winds = new(MenuGroup.Events, "Winds", Icon.Wind, Shortcut.Shift(Key.F7));

    /// <summary>
    /// xUnit creates a new instance of the class for each test case, so each case starts with its
    /// own game, and Dispose ends it.
    /// </summary>
    readonly TestGame _game = TestGame.InWorld();

    public void Dispose() => _game.Dispose();

    /// <summary>Lays out the HUD with these parts. Of the game's own parts, it has only the menu and the notices.</summary>
    void LayOut(params (Dock Dock, int Order, Component Part)[] parts)
    {
        // Names are compared up to their first dot. Further built-in parts in the docks could take
        // space and shift the coordinates that the tests expect.
        var own = ScenePart.All.Where(static part => part.Name.Split('.')[0] is "UIMenu" or "MenuBar" or "NoticeSpacer");
        // Each factory returns the component that the test already holds, so a later change to
        // that object reaches the docks. The step afterwards gives the parts the screen boxes that
        // Corner reads.
        Game.Root.Add(new Docks([.. own, .. parts.Select(static one => new ScenePart(one.Dock, one.Order, "part", () => one.Part))]));
        _game.Step();
    }

    static HudPanel Box(float width, float height) => new() { Size = (width, height) };
    static UIWindow Window(params Component[] with) => new("Window", static _ => new TextField()) { With = with };
    static (float, float) Corner(Element element) => (element.ScreenBox.Left, element.ScreenBox.Top);

    /// <summary>
    /// Returns the messages of errors reported while the action runs. The old sink comes back even
    /// after an exception; otherwise later errors would vanish into this list.
    /// </summary>
    static List<string> ErrorsOf(Action act)
    {
        var errors = new List<string>();
        var sink = Game.ErrorSink;
        Game.ErrorSink = (e, _) => errors.Add(e.Message);
        try { act(); }
        finally { Game.ErrorSink = sink; }
        return errors;
    }

    /// <summary>
    /// The map column ends 24 pixels from the right edge, 1920 - 24 - 240 = 1656. Downwards, 24 +
    /// 276 + a gap of 12 gives 312, and 312 + 42 + 12 gives 366, so the empty column between boss
    /// and quest adds neither height nor gap. The bottom lane grows upwards from 876: the timer,
    /// with the lower order, starts at 834, and the banner ends 12 pixels above it.
    /// </summary>
    [Fact]
    public void Parts_are_laid_out_in_order_and_hidden_or_empty_ones_take_no_space()
    {
        var map = Box(240, 276);
        var boss = Box(240, 42);
        var quest = Box(240, 90);
        var timer = Box(240, 42);
        var banner = Box(480, 66);
        LayOut((Dock.Map, 50, quest), (Dock.Map, 10, map), (Dock.Map, 20, boss), (Dock.Map, 30, new Column()),
            (Dock.BottomLane, 30, banner), (Dock.BottomLane, 10, timer));
        Assert.Equal([(1656, 24), (1656, 312), (1656, 366), (840, 834), (720, 756)], new[] { map, boss, quest, timer, banner }.Select(Corner));

        boss.Visible = timer.Visible = false;
        _game.Step();
        Assert.Equal([(1656, 312), (720, 810)], new[] { quest, banner }.Select(Corner));
    }

    /// <summary>
    /// The top lane starts at 168, so the message stands at 168 + 60 + 9 = 237. The siege part
    /// keeps 12 pixels above the chat, 798 - 12 - 100 = 686.
    /// </summary>
    [Fact]
    public void The_chat_the_stick_and_notices_move_the_parts_next_to_them()
    {
        var chat = Box(444, 246);
        var siege = Box(432, 100);
        var loot = Box(240, 100);
        var message = Box(432, 30);
        CharacterManager.SetMovementType(Movement.CLICKS);
        LayOut((Dock.Chat, 0, chat), (Dock.OverChat, 0, siege), (Dock.LootList, 0, loot),
            (Dock.TopLane, HudOrder.EventMessages, message), (Dock.TopLane, 0, Box(432, 60)));
        Assert.Equal([(24, 798), (24, 686), (1656, 830), (744, 237)], new[] { chat, siege, loot, message }.Select(Corner));

        // The taller chat pushes the siege part up by the same 100 pixels. The notice takes the
        // message's old place at 237, and the message's new top is calculated from it, so no
        // notice height is fixed here.
        chat.Height += 100;
        GameplaySettings.OnMovementType.Invoke(Movement.STICK);
        PopUp.ShowNotification("The tide turns.");
        _game.Step(0.5);
        var notice = Game.Persistent.GetBelow<UIPopUpNotification>()!.ScreenBox;
        Assert.Equal(237, notice.Top);
        Assert.Equal([(24, 586), (1326, 782), (744, notice.Bottom + 9)], new[] { siege, loot, message }.Select(Corner));
    }

    /// <summary>
    /// Messages 30 high end at 168 + 30 = 198, and the headline keeps its place at 222. Messages 90
    /// high end at 258, and the headline moves down to exactly there.
    /// </summary>
    [Theory]
    [InlineData(30, 222)]
    [InlineData(90, 258)]
    public void The_headline_moves_below_messages_that_would_overlap_it(float messages, float top)
    {
        var headline = Box(960, 60);
        LayOut((Dock.TopLane, HudOrder.EventMessages, Box(432, messages)), (Dock.Headline, 0, headline));
        _game.Step(0.1);
        Assert.Equal(top, headline.ScreenBox.Top);
    }

    [Fact]
    public void Messages_that_would_cover_a_window_move_above_it()
    {
        var message = Box(432, 30);
        var boss = Box(720, 45);
        boss.Visible = false;
        LayOut((Dock.TopLane, HudOrder.EventMessages, message), (Dock.Boss, 0, boss));
        var shop = Add(WindowSize.Shop.Width);
        shop.Height = WindowSize.Shop.Height;
        shop.Show();
        _game.Step(0.3);
        Assert.Equal(168, message.ScreenBox.Top);

        // Event messages raise their lane above the windows.
        message.Parent!.Order = Layers.Requests;
        _game.Step();
        Assert.Equal(shop.ScreenBox.Top - 6, message.ScreenBox.Bottom);

        // Back in the HUD layer, the visible notice is enough to keep the lane above the shop. The
        // message stays lowest, with the notice over it.
        message.Parent.Order = Layers.Hud;
        PopUp.ShowNotification("The tide turns.");
        _game.Step(0.5);
        Assert.Equal(shop.ScreenBox.Top - 6, message.ScreenBox.Bottom);
        Assert.True(Game.Persistent.GetBelow<UIPopUpNotification>()!.ScreenBox.Bottom < message.ScreenBox.Top);

        // A visible boss bar limits how far the lane can rise: with the taller message, its top
        // meets the bar's lower edge.
        boss.Visible = true;
        message.Height = 90;
        _game.Step(0.1);
        Assert.Equal(boss.ScreenBox.Bottom, message.Parent.ScreenBox.Top);
    }

    /// <summary>
    /// Each banner is centred by its own width, (1920 - 540) / 2 = 690 and (1920 - 408) / 2 = 756.
    /// Both start at 300, so they overlap instead of forming a column.
    /// </summary>
    [Fact]
    public void Banners_share_one_position_and_the_left_potions_appear_with_the_stick()
    {
        var victory = Box(540, 204);
        var draw = Box(408, 69);
        var potions = Box(54, 234);
        CharacterManager.SetMovementType(Movement.CLICKS);
        LayOut((Dock.Banner, 0, victory), (Dock.Banner, 0, draw), (Dock.StickPotionsLeft, 0, potions));
        Assert.False(potions.IsOn);

        GameplaySettings.OnMovementType.Invoke(Movement.STICK);
        _game.Step();
        Assert.Equal([(690, 300), (756, 300), (240, 510)], new[] { victory, draw, potions }.Select(Corner));
    }

    /// <summary>
    /// Escape would close an ordinary open window before it opens the menu, so the open menu proves
    /// that the docked window was passed over.
    /// </summary>
    [Fact]
    public void A_window_in_a_HUD_dock_keeps_its_position_and_ignores_Escape()
    {
        var first = new UIWindow(static _ => Box(240, 42));
        LayOut((Dock.Map, 10, first), (Dock.Map, 20, Box(240, 42)));
        first.Show();
        _game.Step(0.3);
        _game.PressKey(Key.Escape);
        Assert.Equal((1656, 24), Corner(first));
        Assert.True(UIWindow.GetWindow<UIMenu>()!.IsOpen);
    }

    [Fact]
    public void The_menu_closes_when_a_window_opens_but_not_for_a_message_box()
    {
        var window = Window();
        LayOut((Dock.Windows, 0, window));
        var menu = UIWindow.GetWindow<UIMenu>()!;
        _game.PressKey(Key.Escape);
        PopUp.Show("News", "The tide turns.");
        _game.Accept();
        Assert.True(menu.IsOpen);

        // No step follows Show, so the menu has to close at once. The next Escape closes the
        // window and must not open the menu with the same key press.
        window.Show();
        Assert.Equal((false, window), (menu.IsOpen, UIWindow.FocusedWindow));

        _game.PressKey(Key.Escape);
        Assert.False(menu.IsOpen || window.IsOpen);
    }

    [Fact]
    public void The_upper_buttons_collapse_outside_the_town()
    {
        var button = new HudButton(Icon.Gift, "Gift");
        LayOut((Dock.UpperButtons, 0, button));
        Assert.Equal((1608, 24), Corner(button));

        // For two seconds after the row has collapsed, a click in its place expands it again. Later, only the arrow does.
        foreach (var target in (string[])["_gap", "ShowButton"])
        {
            // The click in the first round has expanded the row, so the second round collapses it
            // again. One second lies within the two-second period, six seconds lie past it.
            WorldManager.OnUpdateSafeZone.Invoke(false, 0);
            _game.Step(target == "_gap" ? 1 : 6);
            Assert.False(button.IsOn);
            _game.Click("UIUpperButtons/" + target);
            Assert.True(button.IsOn);
        }
    }

    [Fact]
    public void A_menu_tile_has_a_key_a_button_and_a_news_mark_until_its_feature_is_disabled()
    {
        var window = Window(new MenuTile(Tides), new FeatureElement(FeatureId.Pandora));
        var button = new HudButton(Tides);
        LayOut((Dock.Windows, 0, window), (Dock.UpperButtons, 0, button));
        var menuButton = Screen.Find<HudButton>("BarDock/_menuButton")!;
        Assert.False(Screen.Find<HudButton>("BarDock/Equipment")!.Visible);

        _game.PressKey(Key.F7);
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
        // While the text field has the focus, F7 must not act as a shortcut. The focus is cleared
        // afterwards so that the Escape below reaches the menu.
        window.Node.GetBelow<TextField>()!.TakeFocus();
        _game.PressKey(Key.F7);
        Assert.True(window.IsOpen);
        Focus.Set(null);

        // The server disables the feature.
        _game.Command($"feature {(int)FeatureId.Pandora}");
        _game.PressKey(Key.Escape);
        Assert.True(UIWindow.GetWindow<UIMenu>()!.IsOpen);
        Assert.Null(Screen.Find<Button>("UIMenu/Tides"));
        Assert.False(button.Visible || menuButton.HasNews);
    }

    [Fact]
    public void The_key_of_a_page_closes_the_window_only_if_that_page_is_open()
    {
        // The tiles capture Turn and Turn captures the labels, so both variables are declared
        // first and assigned before a key can call it.
        Element tides = null!, winds = null!;
        void Turn(bool toWinds)
        {
            tides.Visible = !toWinds;
            winds.Visible = toWinds;
        }

        tides = new Label("Tides") { With = [new MenuTile(Tides, () => Turn(false))] };
        winds = new Label("Winds") { With = [new MenuTile(Winds, () => Turn(true))] };
        var window = new UIWindow("Weather", _ => new Stack { Children = [tides, winds] });
        LayOut((Dock.Windows, 0, window));

        // F7 opens the window at Tides. Right Shift and F7 ask for the page that isn't shown, so
        // the window only turns to Winds. Left Shift and F7 then ask for the page that is shown,
        // which closes it.
        _game.PressKey(Key.F7);
        _game.PressKey(Key.F7, Key.RightShift);
        Assert.True(window.IsOpen && winds.Visible);
        _game.PressKey(Key.F7, Key.LeftShift);
        Assert.False(window.IsOpen);
    }

    [Fact]
    public void Duplicate_keys_and_a_broken_part_are_reported_and_the_other_parts_work()
    {
        var first = Window(new UIKeyBind(Key.F8));
        var second = Window(new UIKeyBind(Key.F8));
        var takenByTheStick = new UIKeyBind(Key.W);
        var broken = new UIWindow("Broken", static _ => throw new InvalidOperationException("no layout"));
        var errors = ErrorsOf(() =>
            LayOut((Dock.Windows, 0, broken), (Dock.Windows, 1, first), (Dock.Windows, 2, second), (Dock.Scene, 0, takenByTheStick)));
        // Collection demands exactly these three messages in this order: the window whose layout
        // throws, the key that the stick already uses, and the key that two windows share.
        Assert.Collection(errors,
            error => Assert.Equal("no layout", error), error => Assert.Contains("key W", error), error => Assert.Contains("key F8", error));

        second.Destroy();
        _game.PressKey(Key.F8);
        Assert.True(first.IsOpen);
    }

    [Fact]
    public void A_window_borrows_a_key_only_while_it_is_open()
    {
        var actions = new List<string>();
        var bag = Window(new UIKeyBind(Key.D1) { OverridesOthers = true, Pressed = () => actions.Add("page") });
        LayOut((Dock.Windows, 0, bag), (Dock.Scene, 0, new UIKeyBind(Key.D1) { Pressed = () => actions.Add("skill") }));
        // Both bindings exist in each round. The page gets the key in the round with the open bag,
        // and the skill has it again afterwards.
        foreach (var isOpen in (bool[])[false, true, false])
        {
            bag.Toggle(isOpen);
            _game.Step(0.3);
            _game.PressKey(Key.D1);
        }
        Assert.Equal(["skill", "page", "skill"], actions);
    }

    [Fact]
    public void Unchanged_docks_draw_and_allocate_nothing()
    {
        using var device = new BitmapDevice(1920, 1080);
        Screen.Device = device;
        LayOut((Dock.UpperButtons, 0, new HudButton(Icon.Gift, "Gift") { Count = 3 }), (Dock.TopLane, 0, Box(432, 60)), (Dock.Windows, 0, Window()));
        // The first layout and drawing must be over before the counters are read, since that work
        // would be counted too.
        _game.Step(0.3);
        Screen.Draw();
        var bytes = GC.GetAllocatedBytesForCurrentThread();
        var pixels = Screen.PixelsDrawn;
        for (var i = 0; i < 20; i++) Game.Step(0.02);
        // The runtime's counter grows with allocations and isn't lowered by garbage collection.
        // Start minus end is therefore zero if the twenty steps allocated nothing, and negative
        // otherwise.
        bytes -= GC.GetAllocatedBytesForCurrentThread();
        Screen.Draw();
        Assert.Equal((0, pixels), (bytes, Screen.PixelsDrawn));

        Screen.Device = null;
    }

    // Side by side

    UIWindow Add(float width = float.NaN, WindowKind kind = WindowKind.Plain) =>
        Game.Root.Add(new UIWindow("Window", static _ => new Spacer(110)) { Kind = kind, Size = (width, kind == WindowKind.Plain ? 624 : float.NaN) });

    /// <summary>
    /// The row starts at 24 with gaps of 12, so 24 + 732 + 12 = 768. In the second case the fourth
    /// window would run from 1512 to 1872; it is moved back to end at 1596, which gives 1596 - 360
    /// = 1236. The same limit gives 1596 - 732 = 864 in the third case, whose last window is
    /// centred, (1920 - 1290) / 2 = 315.
    /// </summary>
    [Theory]
    [InlineData(new[] { 732, 732 }, new[] { 24, 768 })]
    [InlineData(new[] { 732, 360, 360, 360 }, new[] { 24, 768, 1140, 1236 })]
    [InlineData(new[] { 1104, 732, 1290 }, new[] { 24, 864, 315 })]
    public void Windows_open_side_by_side_while_they_fit(int[] widths, int[] lefts)
    {
        var windows = widths.Select(width => Add(width)).ToList();
        windows.ForEach(static window => window.Show());
        _game.Step(0.3);
        Assert.Equal(lefts, windows.Select(static window => (int)window.ScreenBox.Left));
    }

    /// <summary>
    /// Two windows fit beside each other at 108. The third and the fourth don't, and each opens 54
    /// pixels lower than the one before it, at 162 and 216.
    /// </summary>
    [Fact]
    public void Windows_that_do_not_fit_leave_the_headers_of_the_others_visible()
    {
        UIWindow[] windows = [Add(732), Add(732), Add(732), Add(360)];
        foreach (var window in windows) window.Show();
        _game.Step(0.3);
        Assert.Equal([108, 108, 162, 216], windows.Select(static window => (int)window.ScreenBox.Top));
    }

    [Fact]
    public void A_window_is_dark_and_blocked_until_its_last_dialog_closes()
    {
        var owner = Add(732);
        var dialog = Add(kind: WindowKind.Dialog);
        owner.Show();
        var frame = owner.Node.GetBelow<WindowFrame>()!;
        dialog.ShowFor(frame);
        PopUp.Show(new PopUpData { Content = "Sure?", Source = frame.Node });
        // The dialog and the message box both block the frame. Hiding one must not lift the veil
        // while the other is open.
        dialog.Hide();
        Assert.True(frame.IsVeiled);

        _game.Step(0.3);
        // The hit returns the frame and not the close button in it, so the veil keeps clicks from
        // the button.
        Assert.Same(frame, Screen.Hit(frame.Node.Find("close")!.Get<Button>()!.ScreenMiddle));

        _game.Accept();
        Assert.False(frame.IsVeiled);
    }

    /// <summary>
    /// The row is centred with gaps of 12. Message boxes 396 wide and a dialog 360 wide run from
    /// 372 to 1548, which leaves 372 pixels on either side.
    /// </summary>
    [Fact]
    public void Message_boxes_and_dialogs_that_open_together_are_side_by_side()
    {
        var reward = Add(kind: WindowKind.Dialog);
        reward.Show();
        PopUp.Show("Welcome", "The harbour sends you a few things.");
        PopUp.Show("News", "The tide turns.");
        _game.Step(0.3);
        Assert.Equal([372, 780, 1152], new[] { _game.PopUp, reward, Game.Persistent.All<UIPopUp>().First() }.Select(static box => box.ScreenBox.Left));
    }

    [Fact]
    public void Cards_and_dialogs_are_positioned_at_their_window_and_close_with_it()
    {
        var closed = Add(360);
        var owner = Add(360);
        var card = Add(kind: WindowKind.ItemCard);
        var otherCard = Add(kind: WindowKind.ItemCard);
        var picker = Add(kind: WindowKind.Picker);
        var dialog = Add(kind: WindowKind.Dialog);
        // The first window takes the place at 24, so the owner opens at 396 and stays there when
        // the first one closes. The card follows at 396 + 360 + 12 = 768 and the picker at 768 +
        // 360 + 12 = 1140.
        closed.Show();
        owner.Show();
        closed.Hide();
        card.ShowFor(owner);
        // The other card replaces the open one, and belongs to the same owner.
        otherCard.Show();
        picker.ShowFor(otherCard);
        dialog.ShowFor(owner);
        // The focus must not lift the owner over its own dialog, which the hit test below checks.
        owner.Focus();
        _game.Step(0.3);
        Assert.False(card.IsOpen);
        Assert.Equal([(768, 108), (1140, 108), (396, 320)], new[] { otherCard, picker, dialog }.Select(Corner));
        Assert.Equal(dialog, Screen.Hit(dialog.ScreenMiddle)!.Node.GetAbove<UIWindow>());

        owner.Hide();
        Assert.Null(UIWindow.FocusedWindow);
    }

    /// <summary>
    /// Open searches by the type of the panel inside a window, here the bulletin in the board.
    /// Because the board shows the inventory itself, the bag closes, and the board gets the first
    /// place at 24 instead of one beside it.
    /// </summary>
    [Fact]
    public void A_window_that_contains_the_inventory_is_found_by_its_panel_and_replaces_the_inventory_window()
    {
        var inventory = Game.Root.Add(new UIWindow("Bag", static _ => new Spacer()) { WindowId = WindowId.Inventory, Size = WindowSize.Inventory });
        var board = Game.Root.Add(new UIWindow("Board", static window => new UIBulletin(window)) { ShowsInventory = true, Size = WindowSize.Wide });
        inventory.Show();
        Assert.NotNull(UIWindow.Open<UIBulletin>());
        _game.Step(0.3);
        Assert.False(inventory.IsOpen);
        Assert.Equal((24, 108), Corner(board));
    }
}
