/*
 * Drives the client's user interface through a TestGame and checks both what the player would see
 * and what the client sends. A test puts elements under Game.Root or shows a PopUp, advances time
 * with _game.Step, feeds in keys, clicks, drags or packets, and then asserts on the elements or on
 * _game.Sent. Windows, pop-ups, tooltips, focus and language are reached through static members,
 * so the calls within a test act on shared state and their order matters. Opening, closing and
 * tooltips take time, which is why a Step often stands between an action and its check.
 */
using System.Numerics;
using SkiaSharp;
using Talveria.Client.Quests;
using Talveria.Client.Social;
using Talveria.Client.Ui;
using Talveria.Realm;

namespace Talveria.Tests.Client;

public sealed class WindowTests : IDisposable
{
    /// <summary>
    /// xUnit creates a new instance of this class for each test case, so each case gets its own
    /// TestGame, which Dispose ends.
    /// </summary>
    readonly TestGame _game = TestGame.InWorld();

    public void Dispose() => _game.Dispose();

    /// <summary>
    /// Steps once so that the window has been through a frame before the test uses it, and returns
    /// it so that creating and adding fit in one expression.
    /// </summary>
    UIWindow Add(UIWindow window)
    {
        Game.Root.Add(window);
        _game.Step();
        return window;
    }

    /// <summary>
    /// The id defaults to None, so only a test about ids has to choose one.
    /// </summary>
    static UIWindow Window(WindowId id = WindowId.None) => new("Window", _ => new Label("Content")) { WindowId = id };

    /// <summary>
    /// Row 0 holds note 7 when the question opens. The new list puts note 9 there and moves note 7
    /// to row 1. Enter must still remove 7, so the question has to remember the note and not its
    /// place.
    /// </summary>
    [Fact]
    public void An_accepted_question_affects_the_original_row_even_if_the_list_has_changed()
    {
        var window = Add(new UIWindow("Bulletin", window => new UIBulletin(window)));
        window.Show();
        _game.Step();
        // Showing the window is enough to make UIBulletin request its list, so no button is needed
        // for that.
        Assert.Equal(UIBulletin.LIST, _game.Sent.Last().Code);
        SendNotes(new(7, "Boat for sale"), new(8, "Lost dog"));

        _game.Locate(Row(0)).Click("Button");
        // The list changes while the question is open.
        SendNotes(new(9, "New"), new(7, "Boat for sale"));
        _game.Step(0.5);
        _game.PressKey(Key.Enter);
        Assert.Equal(UIBulletin.REMOVE, _game.Sent.Last().Code);
        // The request carries the id of the note. A handler that looked up row 0 again would send
        // 9 here.
        Assert.Equal(7u, _game.Sent.Last().GetUInt32());
        _game.Receive(UIBulletin.REMOVE);

        _game.Locate(Row(0)).Click("Button");
        // Hiding the window must also take away the question that was opened from it, or it would
        // stay without its list.
        window.Hide();
        _game.Step(0.3);
        Assert.False(UIPopUpManager.IsActiveInstance());

        // Writes the number of notes in one byte, then the id and title of each. The first call
        // gives 2, 7, "Boat for sale", 8, "Lost dog". The count is cast to a byte, so a list must
        // not exceed 255 notes.
        void SendNotes(params Note[] notes) => _game.Receive(UIBulletin.LIST, packet =>
        {
            packet.AddUInt8((byte)notes.Length);
            foreach (var note in notes) packet.AddUInt32(note.Id).AddString(note.Title);
        });

        // Looks the row up on each call, so the result follows the list as it is at that moment.
        Element Row(int place) => window.Node.GetBelow<Rows<Note>>()!.RowAt(place);
    }

    /// <summary>
    /// Both windows get a listener that works against the closing from inside the event. Neither
    /// may raise a second event or leave a window open.
    /// </summary>
    [Fact]
    public void A_window_closes_once_and_returns_the_focus()
    {
        var first = Add(Window());
        var second = Add(Window());
        var states = new List<bool>();
        second.OnStateChangeEvent.AddListener(states.Add);
        // Calls Hide again while the window is already closing. If that raised the event once
        // more, states would hold a second false, or the calls would never end.
        second.OnStateChangeEvent.AddListener(open => { if (!open) second.Hide(); });
        first.Show();
        second.Show();
        Assert.Equal(second, UIWindow.FocusedWindow);

        second.Hide();
        // The events and the focus have changed by the time Hide returns. Visible is checked after
        // a further 0.3 seconds, when the closing has had time to end.
        Assert.Equal([true, false], states);
        Assert.True(first.IsFocused);
        _game.Step(0.3);
        Assert.False(second.Visible);

        // Tries to reopen the window from within its own closing event. Show must have no effect
        // there, so IsOpen is false and no window has the focus.
        first.OnStateChangeEvent.AddListener(open => { if (!open) first.Show(); });
        _game.PressKey(Key.Escape);
        Assert.False(first.IsOpen);
        Assert.Null(UIWindow.FocusedWindow);
    }

    /// <summary>
    /// Escape does not simply take what opened last: the message box goes first although the window
    /// is newer, and a second press closes the window.
    /// </summary>
    [Fact]
    public void Escape_closes_a_message_box_before_a_window_that_opened_after_it()
    {
        var window = Add(Window());
        PopUp.Show("News", "The ship has come in.");
        window.Show();
        _game.Step(0.5).PressKey(Key.Escape);
        Assert.Equal((0, true), (TestGame.OpenPopUps.Count, window.IsOpen));
        _game.PressKey(Key.Escape);
        Assert.False(window.IsOpen);
    }

    /// <summary>
    /// A player who presses Escape to close a window must not lose a message that pops up at that
    /// moment. A press 0.1 seconds after the message appears therefore passes it by and closes the
    /// window, and a press half a second later closes the message.
    /// </summary>
    [Fact]
    public void Escape_does_not_close_a_message_that_has_only_just_appeared()
    {
        var window = Add(Window());
        var result = Add(new UIWindow("Reward", static _ => new Column()) { IsResult = true, Kind = WindowKind.Dialog });
        foreach (var open in (Action[])
        [
            result.Show,
            static () => PopUp.Show("News", "The ship has come in."),
            static () => PopUp.Show(new PopUpData { TypePopUp = PopUpType.FULL, Content = "Join my party!", DurationTime = 30 }),
        ])
        {
            window.Show();
            _game.Step(1);
            open();
            _game.Step(0.1).PressKey(Key.Escape);
            // The result is a window and is not in OpenPopUps, so its state is added as 0 or 1.
            // The sum is 0 + 1 for the result and 1 + 0 for the two pop-ups.
            Assert.Equal((false, 1), (window.IsOpen, TestGame.OpenPopUps.Count + (result.IsOpen ? 1 : 0)));
            _game.Step(0.5).PressKey(Key.Escape);
            Assert.Equal((false, 0), (result.IsOpen, TestGame.OpenPopUps.Count));
        }

        // A result that belongs to the window would close with it, so Escape closes only the result.
        window.Show();
        _game.Step(1);
        // ShowFor ties the result to the window, which turns the outcome of the loop around: the
        // early press closes the result and the window stays open.
        result.ShowFor(window);
        _game.Step(0.1).PressKey(Key.Escape);
        Assert.Equal((true, false), (window.IsOpen, result.IsOpen));
    }

    /// <summary>
    /// The button is still under the pointer when the window begins to close, so the press can
    /// reach it. It must not register the closing window for Escape, since there would be nothing
    /// left to close.
    /// </summary>
    [Fact]
    public void A_press_in_the_frame_in_which_a_window_closes_does_not_make_it_the_target_of_Escape()
    {
        var button = new Button("Enter") { OwnLayer = true };
        var window = Add(new UIWindow("Window", _ => button));
        window.Show();
        _game.Step(0.3).Hover(button);
        window.Hide();
        // Set directly on the input and without a step after Hide, so that the closing and the
        // press are handled in the same frame by the Step below.
        Game.Input.Set(MouseButton.Left, true);
        _game.Step();
        Assert.Null(UIWindow.EscapeWindow);
    }

    /// <summary>
    /// The id belongs to the window that was added first. The second can be shown directly, but
    /// neither its opening nor its destruction changes what the id refers to.
    /// </summary>
    [Fact]
    public void If_two_windows_share_an_id_it_opens_the_first()
    {
        var first = Add(Window(WindowId.Vendor));
        var second = Add(Window(WindowId.Vendor));
        Assert.False(UIWindow.IsWindowOpen());
        second.Show();
        // second is open, but the question is about the window that holds the id, which is first
        // and still closed.
        Assert.False(UIWindow.IsWindowOpen(WindowId.Vendor));

        // Destroying second must not release the id, or Open would find no window.
        second.Node.Destroy();
        UIWindow.Open(WindowId.Vendor);
        Assert.True(first.IsOpen);

        // An open window blocks clicks on the ground.
        Assert.False(UIManager.IsTerrainClickAllowed(tap: true));
    }

    [Fact]
    public void The_server_can_use_and_watch_any_control()
    {
        const byte BUTTON = 0, WINDOW = 2, EFFECT = 3, UNKNOWN = 7;
        // The meaning of an action depends on the kind of control: 2 clicks a button, opens a
        // window and chooses the ring for an effect. In the same way, 0 stops watching a window
        // and removes an effect.
        const byte FORGET = 0, WATCH = 1, CLICK = 2, TURN_ON = 2, RING = 2;

        var window = Add(new UIWindow("Bulletin", window => new UIBulletin(window)));
        // Writes the kind, the id 5, the path and the action. Answers repeat the id, which is how
        // the server can match them to its request.
        void Do(byte kind, string path, byte action) =>
            _game.Receive(PacketCode.UI_INTERACTIVE, packet => packet.AddUInt8(kind).AddUInt32(5).AddString(path).AddUInt8(action));

        // Each answer has the kind of the control and the id 5 in four bytes. For a window, its open state follows.
        string Answers()
        {
            _game.Step();
            var answers = _game.AllSent(PacketCode.UI_INTERACTIVE)
                .Select(static packet => string.Join(' ', packet.GetArray(packet.Left))).ToArray();
            // ToArray has read the packets by now. Clearing them makes each call report only what
            // was sent since the previous one.
            _game.Sent.Clear();
            return string.Join(", ", answers);
        }

        bool IsMarked()
        {
            // Draws the screen and samples the pixel in the middle of the window, where the red
            // test image must appear.
            using var image = _game.Draw();
            using var screen = SKBitmap.FromImage(image);
            return screen.GetPixel((int)window.ScreenBox.MidX, (int)window.ScreenBox.MidY) == SKColors.Red;
        }

        // A hidden window is found, shown and watched.
        Do(WINDOW, "UIBulletin", TURN_ON);
        Assert.True(window.IsOpen);
        // Read as kind 2, id 5 in little-endian order, and 1 for open.
        Assert.Equal("2 5 0 0 0 1", Answers());

        // Only the next click on a watched button is reported.
        Do(BUTTON, "UIBulletin/close", WATCH);
        Assert.Equal("", Answers());
        _game.Click("UIBulletin/close");
        // The click closes the window, which is still watched since TURN_ON, so its answer with
        // state 0 comes first. The answer of the button follows and ends after the id.
        Assert.Equal("2 5 0 0 0 0, 0 5 0 0 0", Answers());
        // Ends the watch on the window. The watch on the button was used up by the first click, so
        // the same click now sends nothing.
        Do(WINDOW, "UIBulletin", FORGET);
        window.Show();
        _game.Click("UIBulletin/close");
        Assert.Equal("", Answers());

        Do(EFFECT, "UIBulletin", RING);
        Assert.NotNull(Game.Persistent.GetBelow<UIEffect>());
        Do(EFFECT, "UIBulletin", FORGET);
        Assert.Null(Game.Persistent.GetBelow<UIEffect>());

        // A server can replace the image of an effect, here of number 7.
        AssetBundleManager.AddData("http://realm/", new BundleData("ui_effect_0", 1, "1"));
        // The picture is plain red so that IsMarked can recognise it, and it is zipped under the
        // file name of effect 7.
        using var picture = new SKBitmap(8, 8);
        picture.Erase(SKColors.Red);
        using (var file = picture.Encode(SKEncodedImageFormat.Png, 100))
            AssetManager.AddAssetBundle("ui_effect_0", new("ui_effect_0", InMemoryHttpServer.Zip(("ui_effect_7.png", file.ToArray()))));
        window.Show();
        _game.Step(0.5);
        Do(EFFECT, "UIBulletin", 7);
        // The image does not have to be there in the next frame, so the screen is checked
        // repeatedly, up to the limit of 5.
        _game.WaitUntil(IsMarked, 5);

        _game.Sent.Clear();
        // Neither an unknown kind nor a path that leads nowhere may cause an answer or an
        // exception. The path must show up in the log.
        Do(UNKNOWN, "UIBulletin", WATCH);
        using var log = new TestLog();
        Do(BUTTON, "Nowhere/_at/all", CLICK);
        Assert.Equal("", Answers());
        Assert.Contains("Nowhere/_at/all", $"{log}");
    }

    [Fact]
    public void The_tooltip_is_that_of_the_control_under_the_pointer()
    {
        UIToolTip Tip(string text) => new(text);
        var window = Add(new UIWindow("Tools", _ => new Row
        {
            Children = [new Button("One") { With = [Tip("First")] }, new Button("Two") { With = [Tip("Second")] }],
        }));
        window.Show();
        _game.Step(0.3);
        // The window has buttons of its own without text. Leaving them out makes index 0 "One" and
        // index 1 "Two".
        var buttons = window.Node.All<Button>().Where(static button => button.Text != "").ToArray();
        var tip = Game.Persistent.GetBelow<TooltipFrame>()!;

        _game.Hover(buttons[0]);
        // The first tooltip waits for a moment, so nothing shows directly after the pointer
        // arrives.
        Assert.False(tip.IsOn);

        _game.Step(0.3);
        Assert.Equal("First", Screen.Find<Label>("UIToolTipManager/_text")!.Text);

        // On the next control, the tooltip appears without a delay.
        _game.Hover(buttons[1]);
        Assert.True(tip.IsOn);
        Assert.Equal("Second", Screen.Find<Label>("UIToolTipManager/_text")!.Text);

        // The control under the pointer can change or remove its tooltip. Other controls cannot remove it.
        UIToolTipManager.Display(buttons[1], static () => "Third");
        UIToolTipManager.Display(buttons[0], static () => "");
        Assert.Equal((true, "Third"), (tip.IsOn, Screen.Find<Label>("UIToolTipManager/_text")!.Text));

        // An empty text counts as no tooltip, and this time it comes from the control under the
        // pointer.
        UIToolTipManager.Display(buttons[1], static () => "");
        Assert.False(tip.IsOn);

        // A tooltip closes with its window, and when another window opens.
        foreach (var act in (Action[])[Add(new UIWindow("Other", static _ => new Row())).Show, window.Hide])
        {
            // Each pass shows the tooltip anew because the previous one closed it. The array is
            // built before the first pass, so the other window already exists but stays hidden
            // until its Show runs.
            UIToolTipManager.Display(buttons[1], static () => "Again");
            Assert.True(tip.IsOn);
            act();
            _game.Step(0.3);
            Assert.False(tip.IsOn);
        }
    }

    [Fact]
    public void A_truncated_label_shows_its_full_text_in_a_tooltip()
    {
        // At a width of 90 on one line the short name fits and the long one is cut. The angle
        // brackets are there to test the escaping.
        Label whole = new("Bram") { Width = 90, Lines = 1 }, cut = new("Old <Tollen>, Warden of the Slip") { Width = 90, Lines = 1, IsPlainText = true };
        _game.Show(new Plate { TakesPointer = true, Children = [new Column { Children = [whole, cut] }] });
        // The short label comes again at the end to show that the tooltip also goes away when the
        // pointer returns to a label that fits.
        foreach (var (label, isShown) in ((Label, bool)[])[(whole, false), (cut, true), (whole, false)])
        {
            _game.MovePointer(label.ScreenMiddle);
            _game.Step(0.5);
            Assert.Equal(isShown, _game.Locate("UIToolTipManager/_text").IsShown);
            // The label shows its text as it is, but the tooltip reads markup. Without escaping,
            // <Tollen> would be taken for a tag.
            if (isShown) Assert.Equal(Markup.Escape(cut.Text), _game.Text("UIToolTipManager/_text"));
        }
    }

    /// <summary>
    /// Enter has three possible uses here, and the order is checked: while the player types it
    /// sends the message, otherwise it answers an open pop-up, and only without a pop-up does it
    /// open the input.
    /// </summary>
    [Fact]
    public void Enter_opens_the_chat_input_and_sends_the_message()
    {
        Game.Root.Add(new UIChat());
        _game.Step();
        PopUp.Show(new PopUpData());
        _game.Step(0.5);
        _game.PressKey(Key.Enter);
        Assert.False(Focus.IsTyping);

        _game.PressKey(Key.Enter);
        Assert.True(Focus.IsTyping);
        // The last number of the command returns below as the code of the packet that is sent when
        // _cancel is clicked.
        Game.Input.Type($"#popup {(int)PopUpType.FULL} 276 2307 {UIBulletin.LIST}");
        var answered = false;
        // This pop-up opens while the player is typing. Enter must go to the chat input, so
        // OnAccept must not run.
        PopUp.Show(new PopUpData { OnAccept = () => answered = true });
        _game.Step();
        _game.PressKey(Key.Enter);
        Assert.False(Focus.IsTyping);
        Assert.Equal(PacketCode.TALK, _game.Sent.Last().Code);
        Assert.False(answered);

        _game.Click("_cancel");
        Assert.Equal(UIBulletin.LIST, _game.Sent.Last().Code);
        _game.PressKey(Key.Escape);
        Assert.False(UIPopUpManager.IsActiveInstance());
    }

    [Fact]
    public void A_window_can_be_dragged_by_its_header_and_remembers_its_position()
    {
        var window = Add(Window());
        window.Show();
        _game.Step(0.3);
        // Drags from a point in the window to the right and slightly down.
        void Drag(float x, float y, int distance)
        {
            // Starts from the current place of the window, so the same x and y hit the same part
            // of it after each move.
            var from = new Vector2(window.ScreenBox.Left + x, window.ScreenBox.Top + y);
            _game.Drag(from, from + new Vector2(distance, 40));
        }

        var before = window.ScreenBox;
        // 90 below the top is the content, where a drag must not move the window. 20 below the
        // top, used next, is the header.
        Drag(30, 90, distance: 100);
        Assert.Equal(before, window.ScreenBox);
        Drag(30, 20, distance: 100);
        Assert.Equal((before.Left + 100, before.Top + 40), (window.ScreenBox.Left, window.ScreenBox.Top));
        window.Hide();
        _game.Step(0.3);
        window.Show();
        _game.Step(0.3);
        Assert.Equal(before.Left + 100, window.ScreenBox.Left);

        // On a smaller screen the window comes back into view.
        Drag(30, 20, distance: 1600);
        window.Hide();
        _game.Step(0.3);
        Screen.Resize(720, 1080);
        window.Show();
        _game.Step(0.3);
        Assert.True(window.ScreenBox.Left < 720);
    }

    /// <summary>
    /// Here the window stays open during the resize, so it must be moved without a call to Show.
    /// The pop-up that has the window as its source must fit as well.
    /// </summary>
    [Fact]
    public void Open_windows_move_back_into_view_on_a_smaller_screen()
    {
        var window = Add(Window());
        window.Show();
        _game.Step(0.3);
        var header = new Vector2(window.ScreenBox.Left + 30, window.ScreenBox.Top + 20);
        _game.Drag(header, header + new Vector2(1700, 0));
        PopUp.Show(new PopUpData { Source = window.Node });

        // The full name is needed because Window alone means the helper method of this class.
        Talveria.Engine.Window.Resize(720, 1080);
        _game.Step(0.3);
        Assert.True(window.ScreenBox.Left < 720);
        Assert.InRange(_game.PopUp.ScreenBox.Right, 0, 720);
    }

    [Fact]
    public void A_message_grows_and_ends_exactly_at_its_normal_size()
    {
        var message = Game.Root.Add(new UIGlobalMessage
        {
            Caption = T(2307, "Do you really want to leave the game?", "value"), Animate = true, MaxScale = 1.2f, ScaleSpeed = 5,
        });
        _game.Step();
        Assert.True(message.Scale < 0.7f);
        _game.Step(5);
        // Compares without a tolerance. The animation must therefore end by setting exactly 1, and
        // not merely come close, although MaxScale is 1.2.
        Assert.Equal(1, message.Scale);
    }

    [Fact]
    public void A_countdown_continues_while_its_label_is_hidden()
    {
        var label = Game.Root.Add(new Label());
        var ends = 0;
        label.CountDown(new Talveria.Client.Foundation.Timer(3), static seconds => $"{seconds} left", () => ends++);
        Assert.Equal("3 left", label.Text);

        _game.Step(1.5);
        // 1.5 seconds are left and the label shows 2, so a started second counts as a whole one.
        Assert.Equal("2 left", label.Text);

        label.Visible = false;
        // Now 4.5 seconds have passed in total, so the countdown of 3 ends while the label is
        // hidden. It must show 0 afterwards and have called the end action just once.
        _game.Step(3);
        label.Visible = true;
        _game.Step(1);
        Assert.Equal(("0 left", 1), (label.Text, ends));
    }

    /// <summary>
    /// The word is an argument of the outer text. The label must resolve both again, not keep
    /// "Accept" from when it was created.
    /// </summary>
    [Fact]
    public void A_text_inside_another_one_follows_the_language()
    {
        TestTexts.Load((LanguageFile.Text, 98, "Accept"));
        var label = Game.Root.Add(new Label(T("{0} left", Phrase.Accept)));
        Assert.Equal("Accept left", label.Text);
        LanguageManager.GetLanguageText(LanguageFile.Text, 98)!.SetTranslation("Concordo");
        // Labels fetch their texts again on this event, so the translation has to be replaced
        // before it is raised.
        LanguageManager.OnChangeLanguage.Invoke();
        Assert.Equal("Concordo left", label.Text);
    }

    /// <summary>
    /// Only the part before the colon is shown: "Price: 5" gives "Price" and "Custo: 5" gives
    /// "Custo". The cut must be made again after each change of language.
    /// </summary>
    [Fact]
    public void The_title_of_a_price_follows_the_language()
    {
        TestTexts.Load((LanguageFile.Text, 98, "Price: 5"));
        var price = Game.Root.Add(new PriceTag { Title = T(98, "Price") });
        var label = price.Node.GetBelow<Label>()!;
        Assert.Equal("Price", label.Text);
        LanguageManager.GetLanguageText(LanguageFile.Text, 98)!.SetTranslation("Custo: 5");
        LanguageManager.OnChangeLanguage.Invoke();
        Assert.Equal("Custo", label.Text);
    }

    [Fact]
    public void Hidden_windows_also_follow_the_language()
    {
        TestTexts.Load((LanguageFile.Text, 98, "Accept"));
        var window = Add(new UIWindow(Phrase.Accept, static _ => new Button(Phrase.Accept)));
        window.Show();
        _game.Step(0.3);
        // The longer translation must make the window wider, which shows that its layout is also
        // renewed and not just the text.
        var width = window.Extent.X;
        window.Hide();
        _game.Step(0.3);
        LanguageManager.GetLanguageText(LanguageFile.Text, 98)!.SetTranslation("Concordo plenamente");
        LanguageManager.OnChangeLanguage.Invoke();
        window.Show();
        _game.Step(0.3);
        Assert.True(window.Extent.X > width);
    }

    /// <summary>
    /// A reward of 3 apples shows "3" in the normal colour. If it is lost, it shows "-3" in another
    /// colour.
    /// </summary>
    [Theory]
    [InlineData(true, "3")]
    [InlineData(false, "-3")]
    public void A_lost_reward_has_a_negative_count(bool success, string count)
    {
        var packet = new OutPacket(1).AddThing(new(ItemId.APPLE, 3));
        var reward = Game.Root.Add(new UIGenericRewardItem());
        reward.SetData(packet.AsReceived(), success);
        var slot = reward.Node.GetBelow<UIItemSlot>()!;
        Assert.Equal((count, success), (slot.Count, slot.CountColor == Theme.Bone));
    }

    [Fact]
    public void The_server_is_informed_once_when_a_tutorial_text_closes()
    {
        var window = Add(new UIWindow("", static window => new UITutorialMessage(window)));
        var id = 7u;
        // Reads id when it is called, so the assignment of 8 further down applies to the texts
        // sent after it.
        void SendText(params string[] pages) => _game.Receive(PacketCode.TUTORIAL, packet =>
        {
            packet.AddUInt32(id).AddInt32(0).AddString("Walking").AddUInt8((byte)pages.Length);
            foreach (var page in pages) packet.AddInt32(0).AddString(page);
        });
        (uint Id, bool SwitchesOff) Report()
        {
            // Single fails on no report as well as on two. Clearing the list afterwards lets the
            // next call count from zero.
            var report = Assert.Single(_game.AllSent(PacketCode.TUTORIAL));
            _game.Sent.Clear();
            return (report.GetUInt32(), report.GetBool());
        }

        SendText();
        Assert.False(window.IsOpen);
        SendText("Click on the ground.", "Turn the wheel.");
        Assert.Equal("Walking", window.Title.ToString());
        // Pages count from 1, so 2 is the second and last page here.
        window.Node.GetBelow<Pager>()!.Page = 2;
        Assert.Equal("Turn the wheel.", _game.Locate(window).Find<Label>("_contentText").Text);
        _game.PressKey(Key.Escape);
        // Closing with Escape reports false. Only the button that disables the texts reports true,
        // as checked below.
        Assert.Equal((7u, false), Report());

        SendText("Click on the ground.");
        Assert.False(_game.Locate(window).Find<Pager>("_pages").Visible);
        _game.Locate(window).Click("_disableButton");
        Assert.False(window.IsOpen);
        Assert.Equal((7u, true), Report());

        // A text without pages is ignored. A new text closes the previous one.
        SendText("Click on the ground.", "Turn the wheel.");
        id = 8;
        SendText();
        // The empty text with id 8 must leave the old one in place, so the next page is still that
        // of text 7.
        _game.Locate(window).Click("_nextButton");
        Assert.Equal("Turn the wheel.", _game.Locate(window).Text("_contentText"));
        SendText("Fight.");
        // Text 8 replaces text 7, which must be reported under its own id, not under that of its
        // successor. Text 8 is reported when it closes itself.
        Assert.Equal((7u, false), Report());
        _game.PressKey(Key.Escape);
        Assert.Equal((8u, false), Report());
    }
}
