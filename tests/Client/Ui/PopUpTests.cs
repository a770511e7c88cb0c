/*
 * Checks message boxes and short notices: which keys and clicks answer them, what they show, and
 * how duplicates are treated. Boxes are opened by PopUp directly or by a packet of the server, and
 * UIPopUpManager tells whether one is open. Many tests depend on time, because a box accepts Enter
 * only after it has been open for a moment, so the steps between the key presses are part of what
 * is tested.
 */
using Talveria.Client.Ui;

namespace Talveria.Tests.Client;

public sealed class PopUpTests : IDisposable
{
    readonly TestGame _game = TestGame.InWorld();

    public void Dispose() => _game.Dispose();

    [Fact]
    public void Enter_accepts_a_message_box_only_after_the_player_had_time_to_read_it()
    {
        var answers = new List<int>();
        // Accepting the first box opens a second one at once, which sets the trap for the quick
        // second press.
        PopUp.Show(new PopUpData { OnAccept = () => { answers.Add(1); PopUp.Show(new PopUpData { OnAccept = () => answers.Add(2) }); } });
        // Enter fails after 0.1 seconds and works after 0.6. In the second box it fails after 0.35
        // and works after 0.85.
        _game.Step(0.1);
        _game.PressKey(Key.Enter);
        Assert.Empty(answers);

        _game.Step(0.5);
        _game.PressKey(Key.Enter);
        // The second of two quick presses does not accept the box that the first one opened.
        _game.Step(0.35);
        _game.PressKey(Key.Enter);
        Assert.Equal([1], answers);

        _game.Step(0.5);
        _game.PressKey(Key.Enter);
        Assert.Equal([1, 2], answers);
    }

    [Fact]
    public void An_open_message_box_follows_the_language()
    {
        // Boxes about the saved characters open before the languages are known.
        PopUp.Show(new PopUpData { TypePopUp = PopUpType.FULL, Content = T("Your bag is full.") });
        // The box is drawn once in the first language, so the change has to reach a box that is
        // already open.
        _game.Step();
        LanguageManager.AddLanguage("Portuguese");
        LanguageManager.ChangeLanguage("Portuguese", setting: false);
        _game.Step();
        Assert.Equal("Sua bolsa está cheia.", _game.PopUp.Text);
        Assert.Contains("Cancelar", _game.PopUp.Node.All<Button>().Select(static button => button.Text));
    }

    [Fact]
    public void Enter_closes_the_error_box_of_a_form_before_it_sends_the_form_again()
    {
        var sent = 0;
        var field = _game.Show(new TextField { Submitted = () => { sent++; PopUp.ShowError("Too short"); } });
        field.TakeFocus();
        // Each pair holds the forms sent so far and whether a box is open. The first Enter sends
        // the form and opens the error, the second closes the error and sends nothing, and the
        // next two repeat this.
        foreach (var expected in new[] { (1, true), (1, false), (2, true), (2, false) })
        {
            _game.Step(0.5);
            _game.PressKey(Key.Enter);
            Assert.Equal(expected, (sent, UIPopUpManager.IsActiveInstance()));
        }

        // Another player's question does not interrupt typing.
        PopUp.Show(new PopUpData { TypePopUp = PopUpType.FULL, DurationTime = 30 });
        Game.Input.Type("tide");
        _game.Step();
        Assert.Equal("tide", field.Text);
    }

    [Fact]
    public void A_double_click_on_a_message_box_does_not_click_the_button_behind_it()
    {
        var clicks = 0;
        // The button fills the whole area, so a second click that got through the closing box
        // would have to hit it.
        var button = _game.Show(new Button("Below") { Width = 1920, Height = 1080, Clicked = () => clicks++ });
        PopUp.Show(new PopUpData { TypePopUp = PopUpType.FULL });
        _game.Step(0.3);
        _game.DoubleClick(_game.PopUp.Node.All<Button>().First(static one => one.IsOn));
        Assert.Equal((0, false), (clicks, UIPopUpManager.IsActiveInstance()));

        // After the pause the button reacts again, and a double click on it counts once.
        _game.Step(0.5);
        _game.DoubleClick(button);
        Assert.Equal(1, clicks);
    }

    [Fact]
    public void Pooled_message_boxes_show_the_buttons_of_their_type()
    {
        PopUpData Box(PopUpType type, int id = 0) => new() { TypePopUp = type, Content = "Text", DurationTime = 1, InstanceId = id };
        // Types with two buttons precede types with one, so a reused box has to hide buttons left
        // from its previous use.
        foreach (var (type, buttons) in new[]
        {
            (PopUpType.CLEAN, 0), (PopUpType.FULL, 2), (PopUpType.SIMPLE, 1), (PopUpType.CHECKBOX, 2), (PopUpType.ERROR, 1),
        })
        {
            PopUp.Show(Box(type, id: 5));
            // A second box with the same instance id does not open beside the first.
            PopUp.Show(Box(type, id: 5));
            _game.Step();
            Assert.Equal(buttons, Assert.Single(TestGame.OpenPopUps).Node.All<Button>().Count(static button => button.IsOn));
            // The boxes have a duration of one second, so they are gone after 1.1.
            _game.Step(1.1);
            Assert.False(UIPopUpManager.IsActiveInstance());
        }
    }

    [Fact]
    public void The_server_gets_the_answer_to_its_question()
    {
        // The text ids of title and question. With -1, the buttons and the check box keep their default texts.
        void Ask() => _game.Receive(PacketCode.SHOW_GENERIC_POPUP, packet =>
            packet.AddUInt16(UIBulletin.LIST).AddUInt8((byte)PopUpType.CHECKBOX).AddInt32(276).AddInt32(2307).AddInt32(-1).AddInt32(-1).AddInt32(-1));

        // The repeated question opens no second box: a single answer below leaves none open.
        Ask();
        Ask();
        _game.PressKey(Key.Enter);
        Assert.True(UIPopUpManager.IsActiveInstance());
        _game.Click("_checkbox");
        _game.Click("_accept");
        // The last packet carries true for accepting.
        Assert.Equal((true, false), (_game.Sent.Last().GetBool(), UIPopUpManager.IsActiveInstance()));

        Ask();
        _game.PressKey(Key.Escape);
        // The first field of the question, here LIST, is the packet code under which the answer
        // goes back. Escape answers with false.
        Assert.Equal(UIBulletin.LIST, _game.Sent.Last().Code);
        Assert.False(_game.Sent.Last().GetBool());
    }

    [Fact]
    public void A_message_of_the_server_without_an_answer_blocks_no_keys()
    {
        const ushort NO_ANSWER = 0;

        var presses = 0;
        Game.Root.Add(new Node("key", new UIKeyBind(Key.F8) { Pressed = () => presses++ }));
        _game.Receive(PacketCode.SHOW_GENERIC_POPUP, static packet =>
            packet.AddUInt16(NO_ANSWER).AddUInt8((byte)PopUpType.SIMPLE).AddInt32(276).AddInt32(2307).AddInt32(-1).AddInt32(-1).AddInt32(-1));
        _game.PressKey(Key.F8);
        // The key reached its binding although the box is still open.
        Assert.Equal((1, 1), (presses, TestGame.OpenPopUps.Count));
    }

    [Fact]
    public void Messages_of_the_server_fit_the_screen_and_unknown_text_ids_give_the_default_texts()
    {
        // Text 276 is the one loaded here. The ids from 99990 on are unknown: the content then
        // stays empty, and the buttons fall back to their default texts.
        TestTexts.Load((LanguageFile.Text, 276, "Quit the game"));
        _game.Receive(PacketCode.SHOW_GENERIC_POPUP, static packet =>
            packet.AddUInt16(0).AddUInt8((byte)PopUpType.FULL).AddInt32(276).AddInt32(99_990).AddInt32(99_991).AddInt32(99_992).AddInt32(-1));
        var box = _game.Locate(_game.PopUp);
        Assert.Equal("Quit the game", string.Join(' ', box.Texts));
        Assert.Equal("Accept", box.Text("_accept"));
        Assert.Equal("Cancel", box.Text("_cancel"));

        _game.Accept();
        PopUp.ShowError(TextById(99_993));
        Assert.Contains("That did not work. Please try again.", _game.Locate(_game.PopUp).Texts);

        _game.Accept();
        // Two thousand words test the size of the box, and Accept has to get at its button
        // nevertheless.
        _game.Receive(PacketCode.MESSAGE_BOX, static packet => packet.AddString("").AddString(string.Join(' ', Enumerable.Repeat("tide", 2000))));
        _game.Accept();
    }

    [Fact]
    public void Enter_does_not_answer_a_box_that_opens_during_a_film()
    {
        Channels.CinematicState.Invoke(true);
        PopUp.ShowError("Too far");
        _game.Step(0.4);
        _game.PressKey(Key.Enter);
        Assert.True(UIPopUpManager.IsActiveInstance());

        // The next Enter follows without another step and works, so it was the film and not the
        // reading time that held back the first one.
        Channels.CinematicState.Invoke(false);
        _game.PressKey(Key.Enter);
        Assert.False(UIPopUpManager.IsActiveInstance());
    }

    [Fact]
    public void A_duplicate_message_box_does_not_open()
    {
        foreach (var text in (string[])["Too dear", "Too dear", "Too far"]) PopUp.ShowError(text);
        // Three calls with two different texts leave two boxes.
        Assert.Equal(2, Game.Persistent.All<UIPopUp>().Count(static one => one.IsOn));
    }

    [Fact]
    public void A_repeated_notice_stays_longer_instead_of_showing_twice()
    {
        int NoticesShown() => Game.Persistent.All<UIPopUpNotification>().Count(static one => one.IsOn);
        PopUp.ShowNotification("Too far");
        // The notices are checked 7 and 10 seconds after the first call. "Other", shown at 4, is
        // visible at 7 and gone at 10, so a notice lasts between 3 and 6 seconds. "Too far" from
        // second 0 would be over by 7 if the repetition had not extended it.
        _game.Step(4);
        PopUp.ShowNotification("Too far");
        PopUp.ShowNotification("Other");
        Assert.Equal(2, NoticesShown());

        _game.Step(3);
        Assert.Equal(2, NoticesShown());

        _game.Step(3);
        Assert.Equal(0, NoticesShown());

        // Once a notice has expired, the same text counts as new and shows again.
        PopUp.ShowNotification("Too far");
        Assert.Equal(1, NoticesShown());
    }
}
