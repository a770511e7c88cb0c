/*
 * Checks the chat panel, the store of messages behind it and the messages shown over the game.
 * Tests act as the player, by typing through Write and Say, and as the server, by handing packets
 * to the client, for which ReceiveLine covers ordinary chat lines. AssertSent then reads the last
 * chat packet that went out, while Lines reads what the selected tab lists. What is typed or
 * listed depends on the selected tab and the focus left by earlier calls, so the order of calls
 * within a test matters.
 */
using Talveria.Client.Commerce;
using Talveria.Client.Events;
using Talveria.Client.Hud;
using Talveria.Client.Map;
using Talveria.Client.Social;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Tests.Client;

public sealed class ChatTests : IDisposable
{
    /// <summary>A channel that does not exist.</summary>
    const ChatType UNKNOWN = (ChatType)9;

    /// <summary>
    /// xUnit creates a new instance of the class for each test case, so each has its own game, and
    /// Dispose ends it.
    /// </summary>
    readonly TestGame _game = TestGame.InTown();

    public void Dispose() => _game.Dispose();

    /// <summary>
    /// Chat finds controls to click and read, Panel gives the component's own state, and List holds
    /// the ids of messages rather than their texts.
    /// </summary>
    Locator Chat => _game.Locate<UIChat>();
    UIChat Panel => Game.Root.GetBelow<UIChat>()!;
    VirtualList<uint> List => Chat.Find<VirtualList<uint>>("_scrollRect");
    /// <summary>
    /// Contains the lines of the selected tab only, in the order of the list. Each listed id must
    /// still be in the store, or the lookup fails.
    /// </summary>
    string[] Lines => [.. List.Models.Select(static id => ChatManager.Instance.FindMessage(id)!.Text)];

    /// <summary>
    /// An incoming line has a number between the channel and the name. An outgoing one, as read in
    /// AssertSent, has none.
    /// </summary>
    void ReceiveLine(ChatType type, string name, string text) =>
        _game.Receive(PacketCode.TALK, packet => packet.AddUInt8((byte)type).AddUInt32(uint.MaxValue).AddString(name).AddString(text).AddUInt8(0));

    /// <summary>
    /// Enter is pressed only if nothing has the focus yet, because in a line being typed it would
    /// send the text. Repeated calls therefore continue the same line, which lets tests type letter
    /// by letter.
    /// </summary>
    void Write(string text)
    {
        if (!Focus.IsTyping) _game.PressKey(Key.Enter);
        Game.Input.Type(text);
        _game.Step();
    }

    /// <summary>
    /// With an empty text this sends whatever the line already contains.
    /// </summary>
    void Say(string text)
    {
        Write(text);
        _game.PressKey(Key.Enter);
    }

    /// <summary>
    /// Each read moves on through the packet, so channel, recipient and text must be read in this
    /// order. The recipient is empty unless the line is addressed to somebody.
    /// </summary>
    void AssertSent(ChatType channel, string text, string to = "")
    {
        var sent = _game.LastSent(PacketCode.TALK);
        Assert.Equal(channel, (ChatType)sent.GetUInt8());
        Assert.Equal(to, sent.GetString());
        Assert.Equal(text, sent.GetString());
    }

    /// <summary>
    /// If a channel is refused, its prefix is still removed and the text goes to the current
    /// channel. Prefixes are taken one after another, so "/n /all ahoy" ends in Global. Cases
    /// without a refusal pass an empty array, which checks that no message appears.
    /// </summary>
    [Theory]
    [InlineData("  ahoy ", ChatType.Normal)]
    [InlineData("/n /all ahoy", ChatType.Global)]
    [InlineData("/p ahoy", ChatType.Normal, "You are not in a party")]
    [InlineData("/g ahoy", ChatType.Normal, "You are not in a guild")]
    [InlineData("/r ahoy", ChatType.Normal, "Nobody has whispered to you yet")]
    // Players cannot write in the System channel.
    [InlineData("/s ahoy", ChatType.Normal)]
    public void A_prefix_selects_its_channel_if_that_is_available_and_is_not_sent(string typed, ChatType channel, params string[] refusal)
    {
        Say(typed);
        AssertSent(channel, "ahoy");
        Assert.Equal(refusal, _game.Locate<UIEventMessage>().Texts);
    }

    [Fact]
    public void Simulated_players_write_in_the_world_channel_every_few_minutes()
    {
        Chat.Tab((int)ChatType.Global);
        // One of them writes every three minutes.
        _game.Step(400);
        // 400 seconds hold the lines due at 180 and 360, and a third if the first comes early.
        // Equal lines count once.
        Assert.InRange(Lines.Distinct().Count(), 2, 3);
    }

    [Fact]
    public void A_tab_lists_its_channel_and_other_tabs_mark_new_lines()
    {
        Say("#help");
        Assert.Contains(Lines, static line => line.StartsWith("#hero"));
        ReceiveLine(ChatType.Global, "Senara", "Lamp oil!");
        ReceiveLine(ChatType.SystemSimple, "", "Quietly");
        ReceiveLine(UNKNOWN, "Pell", "Nowhere");
        // The line in the unknown channel must mark no tab.
        Assert.Equal(["World", "System"], from tab in Chat.Node.All<Tab>() where tab.HasNews select tab.Caption.ToString());
        Assert.Empty(_game.Locate<UIEventMessage>().Texts);

        Chat.Tab((int)ChatType.System);
        Assert.Equal(["Quietly"], Lines);

        Chat.Click("_moreButton");
        _game.Click("Minimize");
        // The minimized chat lists only the World channel.
        Assert.Equal(["Senara: Lamp oil!"], Lines);
    }

    /// <summary>
    /// Thirty lines are more than the panel can show, so the list is scrolled to its end, where a
    /// row could be cut off at the top.
    /// </summary>
    [Fact]
    public void The_top_line_is_not_cut_off_at_any_size()
    {
        const int SIZES = 3, LINES = 30;

        Chat.Tab((int)ChatType.Global);
        for (var i = 0; i < LINES; i++) ReceiveLine(ChatType.Global, "Senara", "Lamp oil!");
        for (var i = 0; i < SIZES; i++)
        {
            AssertWholeTopLine();
            // F4 switches to the next size.
            _game.PressKey(Key.F4);
        }
        Chat.Click("_moreButton");
        _game.Click("Minimize");
        AssertWholeTopLine();

        void AssertWholeTopLine()
        {
            _game.Step(0.5);
            // Rows that are not drawn are null and are passed over. One drawn row must begin
            // within half a unit of the top of the list.
            Assert.Contains(Enumerable.Range(0, LINES), i => List.RowAt(i) is { } row && Math.Abs(row.Box.Top - List.Box.Top) < 0.5f);
        }
    }

    [Fact]
    public void Enter_does_not_focus_the_chat_while_a_window_uses_it()
    {
        Assert.Equal("Press Enter to write", Chat.Find<TextField>("_input").Placeholder);
        _game.Open(WindowId.Inventory);
        Assert.Equal("Click here to write", Chat.Find<TextField>("_input").Placeholder);
        // Typing anyway shows a message, and the letters trigger no shortcuts.
        foreach (var key in (Key[])[Key.Enter, Key.H, Key.E, Key.L, Key.L, Key.O]) _game.PressKey(key);
        Assert.Equal(["Close the window to write, or click the chat's line."], _game.Locate<UIEventMessage>().Texts);
        // The inventory still has the focus, so none of the letters has opened or closed a window.
        Assert.True(UIWindow.FocusedWindow == UIWindow.GetWindow(WindowId.Inventory));

        _game.PressKey(Key.Escape);

        // This dialog uses Enter although it has no WindowId.
        UIWindow.Open<UISeasonPassTickets>();
        _game.Step(0.5).PressKey(Key.Enter);
        Assert.False(Focus.IsTyping);
    }

    [Fact]
    public void Without_a_guild_nothing_can_be_written_in_the_guild_channel()
    {
        Chat.Tab((int)ChatType.Guild);
        foreach (var key in (Key[])[Key.Enter, Key.H, Key.I]) _game.PressKey(key);
        Assert.Contains("You are not in a guild", _game.Locate<UIEventMessage>().Texts);
        Assert.False(Focus.IsTyping);
        Assert.False(UIWindow.IsWindowOpen());
    }

    [Fact]
    public void An_error_is_drawn_above_windows_and_an_older_message_behind_them_is_hidden()
    {
        var messages = _game.Find<UIEventMessage>("UIEventMessage");
        var lane = messages.Parent!;
        ChatManager.AddEventMessage("The gates are open.");
        _game.Step();
        Assert.Equal(Layers.Hud, lane.Order);
        Assert.Equal(1, messages.Alpha);

        // A message that a window covers only partly is hidden, too.
        _game.Open<UIMap>();
        _game.Open(WindowId.Inventory);
        _game.Step(0.3);
        Assert.Equal(Layers.Hud, lane.Order);
        Assert.Equal(0, messages.Alpha);

        // One Escape for each of the two open windows.
        _game.PressKey(Key.Escape);
        _game.PressKey(Key.Escape);

        Channels.ShowError("You are too far away.");
        _game.Step(3);
        // The same error again restarts the time.
        Channels.ShowError("You are too far away.");
        // Six seconds after the first error the lane is still raised, and at eight it is back. An
        // error thus lasts more than three and at most five seconds, and without the restart it
        // would be over here.
        _game.Step(3);
        Assert.Equal(Layers.Requests, lane.Order);
        _game.Step(2);
        Assert.Equal(Layers.Hud, lane.Order);
    }

    [Fact]
    public void A_hidden_chat_opens_for_one_line_and_the_server_can_hide_tabs()
    {
        // The unknown channel comes first, to show that it does not keep the entry after it from
        // being applied.
        ChatType[] hidden = [UNKNOWN, ChatType.Global];
        _game.Receive(PacketCode.CHAT_TAB, packet => packet.AddList(hidden, tab => packet.AddUInt8((byte)tab).AddString("").AddBool(false)));
        // Tabs are indexed by the number of their channel, so a hidden tab keeps its place in the
        // list.
        Assert.False(Chat.Node.All<Tab>()[(int)ChatType.Global].Visible);
        Chat.Click("_moreButton");
        _game.Click("Hide");
        // Enter opens the hidden chat, and sending the line hides it again.
        Say("ahoy");
        AssertSent(ChatType.Normal, "ahoy");
        Assert.Equal(UIChat.ChatState.Hidden, Panel.State);
    }

    [Fact]
    public void Whispers_suggest_names_and_can_be_answered()
    {
        _game.Command("friends");
        Chat.Tab((int)ChatType.Whisper).Type("_nameInput", "c");
        // Single proves that the letter suggests just one friend, and returns the entry to click.
        _game.Click(Assert.Single(Chat.Find<Element>("_suggestedNames").Node.All<Pickable>()));
        Say("hello");
        AssertSent(ChatType.Whisper, "hello", to: "Corrin");
        _game.Step(2);
        Assert.Contains("[To <b>Corrin</b>] hello", Chat.Texts);
        Assert.Contains("[From <b>Corrin</b>] Well met, Corva. Fair wind to you.", Chat.Texts);

        ReceiveLine(ChatType.Whisper, "Senara", "Psst");
        // Notices of the auction house are listed as whispers, but cannot be answered.
        _game.Receive(PacketCode.AUCTION_HOUSE_NOTIFICATION, static packet => packet.AddUInt8(0));
        // The newest name comes first. The notice arrived last but is not at the front, so /r
        // still answers Senara.
        Assert.Equal(["Senara", "Corrin", ""], ChatManager.Instance.GetLastWhisperMessageNames(3));
        Chat.Tab((int)ChatType.Normal);
        Say("/r yes");
        AssertSent(ChatType.Whisper, "yes", to: "Senara");
        Say("/w Corrin well met, friend");
        AssertSent(ChatType.Whisper, "well met, friend", to: "Corrin");

        // While another tab is selected, whispers appear at the top of the screen.
        Chat.Tab((int)ChatType.Normal);
        _game.WaitUntil(() => _game.Locate<UIEventMessage>().Texts.Any(static text => text.StartsWith("[From <b>Corrin</b>] ", StringComparison.Ordinal)), 5);
        // Typed letter by letter, the name is taken out of the line as soon as it is complete, and
        // "ah" stays. Say then adds "oy", which makes "ahoy".
        foreach (var letter in "/w Senara ah") Write($"{letter}");
        Say("oy");
        AssertSent(ChatType.Whisper, "ahoy", to: "Senara");

        // If names may contain spaces, text pasted with the prefix is the message, and text typed after it is the name.
        _game.Receive(PacketCode.CHARACTER_FILTER, static packet => packet.AddString("").AddString("").AddBool(false).AddString(""));
        // No name is given here, so the message goes to Senara, who was addressed last.
        Say("/w well met");
        AssertSent(ChatType.Whisper, "well met", to: "Senara");
        foreach (var letter in "/w Ansa Wick") Write($"{letter}");
        Assert.Equal("Ansa Wick", Chat.Find<TextField>("_nameInput").Text);
        // F3 disables the name field. The name is still sent, but the message is public.
        _game.PressKey(Key.F3);
        Say("aloud");
        AssertSent(ChatType.Normal, "aloud", to: "Ansa Wick");
        // The prefix returns to whispering, and the name from the field is used again.
        Say("/w in private");
        AssertSent(ChatType.Whisper, "in private", to: "Ansa Wick");
    }

    [Fact]
    public void The_whisper_tab_answers_the_last_whisper_and_keeps_a_message_without_a_name()
    {
        _game.PressKey(Key.F3);
        Assert.Equal(ChatType.Whisper, Panel.CurrentType);
        _game.PressKey(Key.Enter);
        // Enter in an empty line sends nothing and gives up the focus.
        _game.PressKey(Key.Enter);
        Assert.False(Focus.IsTyping);
        // The line goes out without a recipient. The text is kept, and the focus moves to the name
        // field so that the name can be added.
        Say("anybody?");
        AssertSent(ChatType.Whisper, "anybody?");
        Assert.True(Chat.Find<TextField>("_nameInput").HasFocus);

        Focus.Set(null);
        ReceiveLine(ChatType.Whisper, "Ansa", "Hear the news?");
        Chat.Click("_nameInput");
        // The name field has the focus, so Write adds to it without pressing Enter. The typed name
        // must win over Ansa, who whispered last.
        foreach (var letter in "Corrin") Write($"{letter}");
        _game.PressKey(Key.Enter);
        // Nothing new is typed: this sends the "anybody?" that was kept.
        Say("");
        AssertSent(ChatType.Whisper, "anybody?", to: "Corrin");
        // With the name field empty, the next whisper decides who is answered.
        Chat.Find<TextField>("_nameInput").Text = "";
        ReceiveLine(ChatType.Whisper, "Senara", "Psst");
        Say("yes");
        AssertSent(ChatType.Whisper, "yes", to: "Senara");
    }

    [Fact]
    public void After_a_warp_only_a_message_from_just_before_it_is_shown()
    {
        ChatManager.AddEventMessage("Everybody is your foe");
        // After three seconds the message is too old to be shown again on the other map.
        _game.Step(3);
        _game.Warp(TestGame.HUNTING_GROUND, 68, 121);
        Assert.Empty(_game.Locate<UIEventMessage>().Texts);

        ChatManager.AddEventMessage("Everybody is your foe");
        // Half a second already makes the first message too old, while the second is sent right
        // before the warp and must be the only one left.
        _game.Step(0.5);
        ChatManager.AddEventMessage("You have left the match");
        _game.Command("warp 1 128 130").WaitUntil(static () => WorldManager.IsLoading);
        _game.WaitUntil(() => _game.Locate<UIEventMessage>().Texts.SequenceEqual(["You have left the match"]), 10);
    }

    [Fact]
    public void Notices_have_their_colour_and_channel_and_a_new_scene_clears_lines_and_selection()
    {
        var store = ChatManager.Instance;
        // Ids start at 0 again in a new scene. A selection that outlived the change would mark the
        // first new message.
        store.SetSelectedMessage(0);
        SceneLoader.SetCurrentScene(SceneID.Gameplay);
        _game.Receive(PacketCode.MESSAGE, static packet => packet.AddUInt8((byte)ChatType.SystemSimple).AddUInt32(0x7F030201).AddString("Quiet"));
        _game.Receive(PacketCode.MONSTER_KILL_NOTIFICATION, static packet => packet.AddString("Pell").AddUInt16(7).AddString("Ribwater"));
        // This becomes message 2, after the quiet line and the kill. "Passing" is only shown and
        // not stored, so there is no message 3.
        Channels.WhisperNotice.Invoke("Sent", Color.White);
        ChatManager.AddEventMessage("Passing");

        var kill = $"Pell has slain {LanguageManager.GetText(LanguageFile.Monster, 7)} in Ribwater.";
        // Messages are queued while the loading screen is visible.
        Assert.Empty(_game.Locate<UIEventMessage>().Texts);
        _game.WaitUntil(() => _game.Locate<UIEventMessage>().Texts.Any());
        Assert.Equal([kill], _game.Locate<UIEventMessage>().Texts);
        _game.Step(2);
        Assert.Equal(["Passing"], _game.Locate<UIEventMessage>().Texts);
        // An error goes ahead of the message on display, which comes back once the error is over.
        Channels.ShowError("Too far");
        Assert.Equal(["Too far"], _game.Locate<UIEventMessage>().Texts);
        _game.Step(2);
        Assert.Equal(["Passing"], _game.Locate<UIEventMessage>().Texts);
        // The lowest byte is red: 0x01, 0x02 and 0x03 become the colour 1, 2, 3.
        Assert.Equal(new Color(1, 2, 3), store.FindMessage(0)!.Color);
        Assert.False(store.IsMessageSelected(0));
        Assert.Equal(ChatType.Whisper, store.FindMessage(2)!.Type);
        Assert.Null(store.FindMessage(3));
    }

    [Theory]
    [InlineData("party", "/p", ChatType.Party)]
    [InlineData("found", "/g", ChatType.Guild)]
    public void Party_and_guild_members_answer_in_their_channel_unless_it_is_muted(string command, string prefix, ChatType channel)
    {
        _game.Command(command);
        _game.Step(1);
        // The prefix also selects the channel's tab, so Lines counts the lines of that channel
        // from here on.
        Say($"{prefix} thanks");
        AssertSent(channel, "thanks");
        _game.Step(2);
        // The player's own line and an answer.
        Assert.Equal(2, Lines.Length);

        Chat.Click("_moreButton");
        _game.Click("Mute");
        // The switch is found by the name of the enum value, so the two must stay the same.
        _game.Click($"ChatSettings/{channel}");
        _game.PressKey(Key.Escape);
        Say("thanks again");
        _game.Step(2);
        // Only the player's own line was added.
        Assert.Equal(3, Lines.Length);
    }

    [Fact]
    public void Simulated_players_answer_greetings_and_questions_but_no_other_lines()
    {
        var before = Lines.Length;
        Say("What a tide.");
        _game.Step(2);
        Assert.Equal(before + 1, Lines.Length);
        // Contains a greeting and a question, but gets one answer, the one to the question. With
        // the remark before it, that makes three new lines.
        Say("Hello, where do I go?");
        _game.Step(2);
        Assert.Contains("Follow the lamps", Lines[^1]);
        Assert.Equal(before + 3, Lines.Length);

        Say("Hello!");
        _game.Step(2);
        Assert.Contains("Well met", Lines[^1]);
        // "disponível" contains "nível", but is no question about levels.
        Sender.SendLanguage("Portuguese");
        Say("Alguém disponível?");
        _game.Step(2);
        Assert.Contains("Difícil dizer", Lines[^1]);
        Say("Oi gente, tudo bem?");
        _game.Step(2);
        Assert.Contains("Que bom ver você", Lines[^1]);
    }

    [Fact]
    public void Typing_triggers_no_shortcuts_and_the_arrow_keys_recall_sent_lines()
    {
        foreach (var text in (string[])["one", "two", "one"]) Say(text);
        var place = ViewportManager.Me!.Position;
        _game.PressKey(Key.Enter);
        // Up goes back through "two" and "one" and then starts again at "two". The recalled line
        // replaces what was typed, so only "two" is left for the "!" to follow.
        foreach (var key in (Key[])[Key.I, Key.F, Key.W, Key.Up, Key.Up, Key.Up]) _game.PressKey(key);
        Assert.Null(UIWindow.FocusedWindow);
        Assert.Equal(place, ViewportManager.Me.Position);
        // Duplicates are stored once, so the third Up recalls "two" like the first.
        Say("!");
        AssertSent(ChatType.Normal, "two!");
    }

    [Fact]
    public void Lines_expire_and_the_selection_is_cleared_with_them()
    {
        Chat.Tab((int)ChatType.Global);
        // Sets how long lines are kept, in seconds.
        _game.Receive(PacketCode.CHAT_SETTINGS, static packet => packet.AddInt32(10));
        ReceiveLine(ChatType.Global, "Senara", "Old");
        // Selecting a line locks the list and opens the menu for its sender. Both depend on the
        // line, so the lock must go when the line expires.
        Chat.Click("UIChatMessage");
        Assert.True(Panel.LockChat);
        Assert.True(Chat.Find<Element>("_socialMenu").IsOn);

        // Expired lines are removed every 30 seconds. The new line is less than 10 seconds old then.
        _game.Step(22);
        ReceiveLine(ChatType.Global, "Senara", "New");
        _game.Step(7);
        Assert.Equal(["Senara: New"], Lines);
        Assert.False(Panel.LockChat);

        Chat.Click("UIChatMessage").Click("WriteTo");
        Assert.Equal("Senara", _game.Locate<UIMailWrite>().Text("_toInput"));
    }

    [Fact]
    public void Many_lines_need_few_rows_and_the_list_scrolls_to_new_ones_unless_locked()
    {
        Chat.Tab((int)ChatType.Global);
        // The lengths run from 0 to 59 letters, so the rows differ in height. Scrolling to the end
        // must work without assuming equal rows.
        for (var i = 0; i < 300; i++) ReceiveLine(ChatType.Global, "Crier", new string('W', i % 60));
        Assert.Equal(300, Lines.Length);
        Assert.InRange(List.Box.Bottom - List.RowAt(299)!.Box.Bottom, 0, 6);
        // Only the rows in view exist as elements, so 300 messages may need no more than 30.
        Assert.InRange(Chat.Node.All<Pickable>().Count, 1, 30);

        Chat.Click("_lockButton");
        ReceiveLine(ChatType.Global, "Crier", "One more");
        Assert.False(List.IsAtEnd);
    }

    /// <summary>
    /// The pieces try to break the layout with huge text, line breaks, indents and broken tags, a
    /// word without spaces, and scripts of both directions.
    /// </summary>
    [Theory]
    [InlineData("<size=1000%>", 1)]
    [InlineData("<br>\n", 200)]
    [InlineData("<indent=99%>{0} {9 </color></b>", 30)]
    [InlineData("W", 1000)]
    [InlineData("塩の船 سفينة ", 100)]
    public void Long_and_formatted_messages_stay_within_their_row(string piece, int times)
    {
        // A row has at most six lines of this height.
        const int LINE = 21;

        // The closing letter leaves something visible to measure, even where the rest is only
        // markup.
        var text = string.Concat(Enumerable.Repeat(piece, times)) + "x";
        Chat.Tab((int)ChatType.Global);
        var size = Panel.Extent;
        // The text is used as the name too, since the row shows both.
        ReceiveLine(ChatType.Global, text, text);
        var row = Chat.Find<Element>("UIChatMessage");
        Assert.Equal(size, Panel.Extent);
        // At least one line and at most six, so between 21 and 126 units high.
        Assert.InRange(row.Extent.Y, LINE, 6 * LINE);
        Assert.InRange(row.Node.GetBelow<Label>()!.Extent.X, 1, size.X);
    }
}
