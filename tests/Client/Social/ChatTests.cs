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
    /// <summary>A channel that the game does not have.</summary>
    const ChatType UNKNOWN = (ChatType)9;

    readonly TestGame _game = TestGame.InTown();

    public void Dispose() => _game.Dispose();

    Sight Chat => _game.Look<UIChat>();
    UIChat Panel => Game.Root.GetBelow<UIChat>()!;
    LongList<uint> List => Chat.Find<LongList<uint>>("_scrollRect");
    string[] Lines => [.. List.Models.Select(static id => ChatManager.Instance.FindMessage(id)!.Text)];

    void Hear(ChatType type, string name, string text) =>
        _game.Receive(PacketCode.TALK, packet => packet.AddUInt8((byte)type).AddUInt32(uint.MaxValue).AddString(name).AddString(text).AddUInt8(0));

    void Write(string text)
    {
        if (!Focus.IsTyping) _game.Strike(Key.Enter);
        Game.Input.Type(text);
        _game.Step();
    }

    void Say(string text)
    {
        Write(text);
        _game.Strike(Key.Enter);
    }

    /// <summary>Checks the last line that the game has sent.</summary>
    void AssertSent(ChatType channel, string text, string to = "")
    {
        var sent = _game.LastSent(PacketCode.TALK);
        Assert.Equal(channel, (ChatType)sent.GetUInt8());
        Assert.Equal(to, sent.GetString());
        Assert.Equal(text, sent.GetString());
    }

    [Theory]
    [InlineData("  ahoy ", ChatType.Normal)]
    [InlineData("/n /all ahoy", ChatType.Global)]
    [InlineData("/p ahoy", ChatType.Normal, "You are not in a party")]
    [InlineData("/g ahoy", ChatType.Normal, "You are not in a guild")]
    [InlineData("/r ahoy", ChatType.Normal, "Nobody has whispered to you yet")]
    [InlineData("/s ahoy", ChatType.Normal)]
    public void A_prefix_chooses_a_channel_that_is_open_and_is_not_sent(string typed, ChatType channel, params string[] refusal)
    {
        Say(typed);
        AssertSent(channel, "ahoy");
        Assert.Equal(refusal, _game.Look<UIEventMessage>().Texts);
    }

    [Fact]
    public void The_town_has_something_to_say_to_the_world_every_few_minutes()
    {
        Chat.Tab((int)ChatType.Global);
        // Somebody speaks every three minutes.
        _game.Step(400);
        Assert.InRange(Lines.Distinct().Count(), 2, 3);
    }

    [Fact]
    public void A_tab_lists_its_channel_and_the_others_show_news()
    {
        Say("#help");
        Assert.Contains(Lines, static line => line.StartsWith("#hero"));
        Hear(ChatType.Global, "Senara", "Lamp oil!");
        Hear(ChatType.SystemSimple, "", "Quietly");
        Hear(UNKNOWN, "Pell", "Nowhere");
        Assert.Equal(["World", "System"], from tab in Chat.Node.All<Tab>() where tab.HasNews select tab.Caption.ToString());
        Assert.Empty(_game.Look<UIEventMessage>().Texts);

        Chat.Tab((int)ChatType.System);
        Assert.Equal(["Quietly"], Lines);

        Chat.Click("_moreButton");
        _game.Click("Minimize");
        Assert.Equal(["Senara: Lamp oil!"], Lines);
    }

    [Fact]
    public void The_top_line_is_not_cut_off_at_any_size()
    {
        const int SIZES = 3, LINES = 30;

        Chat.Tab((int)ChatType.Global);
        for (var i = 0; i < LINES; i++) Hear(ChatType.Global, "Senara", "Lamp oil!");
        for (var i = 0; i < SIZES; i++)
        {
            AssertWholeTopLine();
            _game.Strike(Key.F4);
        }
        Chat.Click("_moreButton");
        _game.Click("Minimize");
        AssertWholeTopLine();

        void AssertWholeTopLine()
        {
            _game.Step(0.5);
            Assert.Contains(Enumerable.Range(0, LINES), i => List.RowAt(i) is { } row && Math.Abs(row.Box.Top - List.Box.Top) < 0.5f);
        }
    }

    [Fact]
    public void Enter_begins_no_line_while_it_belongs_to_a_window()
    {
        Assert.Equal("Press Enter to write", Chat.Find<TextField>("_input").Placeholder);
        _game.Open(WindowId.Inventory);
        Assert.Equal("Click here to write", Chat.Find<TextField>("_input").Placeholder);
        // A player who types all the same is told so, and the letters open no windows.
        foreach (var key in (Key[])[Key.Enter, Key.H, Key.E, Key.L, Key.L, Key.O]) _game.Strike(key);
        Assert.Equal(["Close the window to write, or click the chat's line."], _game.Look<UIEventMessage>().Texts);
        Assert.True(UIWindow.FocusedWindow == UIWindow.GetWindow(WindowId.Inventory));

        _game.Strike(Key.Escape);

        // This dialog has no id, and takes Enter all the same.
        UIWindow.Open<UISeasonPassTickets>();
        _game.Step(0.5).Strike(Key.Enter);
        Assert.False(Focus.IsTyping);
    }

    [Fact]
    public void The_channel_of_a_guild_takes_no_words_from_a_player_without_one()
    {
        Chat.Tab((int)ChatType.Guild);
        foreach (var key in (Key[])[Key.Enter, Key.H, Key.I]) _game.Strike(key);
        Assert.Contains("You are not in a guild", _game.Look<UIEventMessage>().Texts);
        Assert.False(Focus.IsTyping);
        Assert.False(UIWindow.IsWindowOpen());
    }

    [Fact]
    public void Only_a_refusal_lifts_the_top_lane_over_the_windows()
    {
        var messages = _game.Find<UIEventMessage>("UIEventMessage");
        var lane = messages.Parent!;
        ChatManager.AddEventMessage("The gates are open.");
        _game.Step();
        Assert.Equal(Layers.Hud, lane.Order);
        Assert.Equal(1, messages.Alpha);

        // A message must not look out from behind a window, either.
        _game.Open<UIMap>();
        _game.Open(WindowId.Inventory);
        _game.Step(0.3);
        Assert.Equal(Layers.Hud, lane.Order);
        Assert.Equal(0, messages.Alpha);

        _game.Strike(Key.Escape);
        _game.Strike(Key.Escape);

        Channels.Complain("You are too far away.");
        _game.Step(3);
        Channels.Complain("You are too far away.");
        _game.Step(3);
        Assert.Equal(Layers.Requests, lane.Order);
        _game.Step(2);
        Assert.Equal(Layers.Hud, lane.Order);
    }

    [Fact]
    public void A_hidden_chat_comes_for_one_line_and_the_server_may_take_tabs_away()
    {
        ChatType[] hidden = [UNKNOWN, ChatType.Global];
        _game.Receive(PacketCode.CHAT_TAB, packet => packet.AddList(hidden, tab => packet.AddUInt8((byte)tab).AddString("").AddBool(false)));
        Assert.False(Chat.Node.All<Tab>()[(int)ChatType.Global].Visible);
        Chat.Click("_moreButton");
        _game.Click("Hide");
        Say("ahoy");
        AssertSent(ChatType.Normal, "ahoy");
        Assert.Equal(UIChat.ChatState.Hidden, Panel.State);
    }

    [Fact]
    public void A_name_is_completed_and_the_whisper_is_answered()
    {
        _game.Command("friends");
        Chat.Tab((int)ChatType.Whisper).Type("_nameInput", "c");
        _game.Click(Assert.Single(Chat.Find<Element>("_suggestedNames").Node.All<Pickable>()));
        Say("hello");
        AssertSent(ChatType.Whisper, "hello", to: "Corrin");
        _game.Step(2);
        Assert.Contains("[To <b>Corrin</b>] hello", Chat.Texts);
        Assert.Contains("[From <b>Corrin</b>] Well met, Corva. Fair wind to you.", Chat.Texts);

        Hear(ChatType.Whisper, "Senara", "Psst");
        // The auction house tells its news among the whispers, but nobody can answer it.
        _game.Receive(PacketCode.AUCTION_HOUSE_NOTIFICATION, static packet => packet.AddUInt8(0));
        Assert.Equal(["Senara", "Corrin", ""], ChatManager.Instance.GetLastWhisperMessageNames(3));
        Chat.Tab((int)ChatType.Normal);
        Say("/r yes");
        AssertSent(ChatType.Whisper, "yes", to: "Senara");
        Say("/w Corrin well met, friend");
        AssertSent(ChatType.Whisper, "well met, friend", to: "Corrin");

        // While another tab shows, the answer stands at the top of the screen.
        Chat.Tab((int)ChatType.Normal);
        _game.Until(() => _game.Look<UIEventMessage>().Texts.Any(static text => text.StartsWith("[From <b>Corrin</b>] ", StringComparison.Ordinal)), 5);
        foreach (var letter in "/w Senara ah") Write($"{letter}");
        Say("oy");
        AssertSent(ChatType.Whisper, "ahoy", to: "Senara");

        // Where names may have blanks, only a name that is typed letter by letter is taken for one.
        _game.Receive(PacketCode.CHARACTER_FILTER, static packet => packet.AddString("").AddString("").AddBool(false).AddString(""));
        Say("/w well met");
        AssertSent(ChatType.Whisper, "well met", to: "Senara");
        foreach (var letter in "/w Ansa Wick") Write($"{letter}");
        Assert.Equal("Ansa Wick", Chat.Find<TextField>("_nameInput").Text);
        // F3 switches the name off. It still goes along, but everybody hears the words.
        _game.Strike(Key.F3);
        Say("aloud");
        AssertSent(ChatType.Normal, "aloud", to: "Ansa Wick");
    }

    [Fact]
    public void Among_the_whispers_the_last_one_is_answered_and_words_without_a_name_wait()
    {
        _game.Strike(Key.F3);
        Assert.Equal(ChatType.Whisper, Panel.CurrentType);
        _game.Strike(Key.Enter);
        _game.Strike(Key.Enter);
        Assert.False(Focus.IsTyping);
        Say("anybody?");
        AssertSent(ChatType.Whisper, "anybody?");
        Assert.True(Chat.Find<TextField>("_nameInput").HasFocus);

        Focus.Set(null);
        Hear(ChatType.Whisper, "Ansa", "Hear the news?");
        Chat.Click("_nameInput");
        foreach (var letter in "Corrin") Write($"{letter}");
        _game.Strike(Key.Enter);
        Say("");
        AssertSent(ChatType.Whisper, "anybody?", to: "Corrin");
        Chat.Find<TextField>("_nameInput").Text = "";
        Hear(ChatType.Whisper, "Senara", "Psst");
        Say("yes");
        AssertSent(ChatType.Whisper, "yes", to: "Senara");
    }

    [Fact]
    public void A_message_of_one_land_does_not_hang_over_the_next()
    {
        ChatManager.AddEventMessage("Everybody is your foe");
        _game.Step(3);
        _game.Warp(TestGame.HUNTING_GROUND, 68, 121);
        Assert.Empty(_game.Look<UIEventMessage>().Texts);

        ChatManager.AddEventMessage("Everybody is your foe");
        _game.Step(0.5);
        ChatManager.AddEventMessage("You have left the match");
        _game.Command("warp 1 128 130").Until(static () => WorldManager.IsLoading);
        _game.Until(() => _game.Look<UIEventMessage>().Texts.SequenceEqual(["You have left the match"]), 10);
    }

    [Fact]
    public void Notices_have_their_colours_and_homes_and_a_new_scene_forgets_lines_and_selection()
    {
        var store = ChatManager.Instance;
        store.SetSelectedMessage(0);
        SceneLoader.Enter(SceneID.Gameplay);
        _game.Receive(PacketCode.MESSAGE, static packet => packet.AddUInt8((byte)ChatType.SystemSimple).AddUInt32(0x7F030201).AddString("Quiet"));
        _game.Receive(PacketCode.MONSTER_KILL_NOTIFICATION, static packet => packet.AddString("Pell").AddUInt16(7).AddString("Ribwater"));
        Channels.WhisperNotice.Invoke("Sent", Color.White);
        ChatManager.AddEventMessage("Passing");

        var kill = $"Pell has slain {LanguageManager.GetText(LanguageFile.Monster, 7)} in Ribwater.";
        // Messages wait while the loading picture covers the screen.
        Assert.Empty(_game.Look<UIEventMessage>().Texts);
        _game.Until(() => _game.Look<UIEventMessage>().Texts.Any());
        Assert.Equal([kill], _game.Look<UIEventMessage>().Texts);
        _game.Step(2);
        Assert.Equal(["Passing"], _game.Look<UIEventMessage>().Texts);
        Channels.Complain("Too far");
        Assert.Equal(["Too far"], _game.Look<UIEventMessage>().Texts);
        _game.Step(2);
        Assert.Equal(["Passing"], _game.Look<UIEventMessage>().Texts);
        Assert.Equal(new Color(1, 2, 3), store.FindMessage(0)!.Color);
        Assert.False(store.IsMessageSelected(0));
        Assert.Equal(ChatType.Whisper, store.FindMessage(2)!.Type);
        Assert.Null(store.FindMessage(3));
    }

    [Theory]
    [InlineData("party", "/p", ChatType.Party)]
    [InlineData("found", "/g", ChatType.Guild)]
    public void Party_and_guild_answer_in_their_channels_unless_muted(string command, string prefix, ChatType channel)
    {
        _game.Command(command);
        _game.Step(1);
        Say($"{prefix} thanks");
        AssertSent(channel, "thanks");
        _game.Step(2);
        // The player's own line and an answer.
        Assert.Equal(2, Lines.Length);

        Chat.Click("_moreButton");
        _game.Click("Mute");
        _game.Click($"ChatSettings/{channel}");
        _game.Strike(Key.Escape);
        Say("thanks again");
        _game.Step(2);
        // Only the player's own line has come.
        Assert.Equal(3, Lines.Length);
    }

    [Fact]
    public void A_greeting_or_a_question_in_the_open_finds_an_answer_and_a_remark_finds_none()
    {
        var before = Lines.Length;
        Say("What a tide.");
        _game.Step(2);
        Assert.Equal(before + 1, Lines.Length);
        Say("Hello, where do I go?");
        _game.Step(2);
        Assert.Contains("Follow the lamps", Lines[^1]);
        Assert.Equal(before + 3, Lines.Length);

        Say("Hello!");
        _game.Step(2);
        Assert.Contains("Well met", Lines[^1]);
        // The word contains "nível", which must not be taken for a question about levels.
        Sender.SendLanguage("Portuguese");
        Say("Alguém disponível?");
        _game.Step(2);
        Assert.Contains("Difícil dizer", Lines[^1]);
        Say("Oi gente, tudo bem?");
        _game.Step(2);
        Assert.Contains("Que bom ver você", Lines[^1]);
    }

    [Fact]
    public void Typing_strikes_no_key_and_the_arrows_bring_back_what_was_said()
    {
        foreach (var text in (string[])["one", "two", "one"]) Say(text);
        var place = ViewportManager.Me!.Position;
        _game.Strike(Key.Enter);
        foreach (var key in (Key[])[Key.I, Key.F, Key.W, Key.Up]) _game.Strike(key);
        Assert.Null(UIWindow.FocusedWindow);
        Assert.Equal(place, ViewportManager.Me.Position);
        // The game keeps each line once, and Up begins with the second line.
        Say("!");
        AssertSent(ChatType.Normal, "two!");
    }

    [Fact]
    public void Lines_expire_and_take_the_selection_with_them()
    {
        Chat.Tab((int)ChatType.Global);
        _game.Receive(PacketCode.CHAT_SETTINGS, static packet => packet.AddInt32(10));
        Hear(ChatType.Global, "Senara", "Old");
        Chat.Click("UIChatMessage");
        Assert.True(Panel.LockChat);
        Assert.True(Chat.Find<Element>("_socialMenu").IsOn);

        // The game looks for old lines every 30 seconds. By then the new one is younger than ten.
        _game.Step(22);
        Hear(ChatType.Global, "Senara", "New");
        _game.Step(7);
        Assert.Equal(["Senara: New"], Lines);
        Assert.False(Panel.LockChat);

        Chat.Click("UIChatMessage").Click("WriteTo");
        Assert.Equal("Senara", _game.Look<UIMailWrite>().Text("_toInput"));
    }

    [Fact]
    public void A_flood_is_kept_whole_in_a_few_rows_and_the_list_follows_it_unless_locked()
    {
        Chat.Tab((int)ChatType.Global);
        for (var i = 0; i < 300; i++) Hear(ChatType.Global, "Crier", new string('W', i % 60));
        Assert.Equal(300, Lines.Length);
        Assert.InRange(List.Box.Bottom - List.RowAt(299)!.Box.Bottom, 0, 6);
        Assert.InRange(Chat.Node.All<Pickable>().Count, 1, 30);

        Chat.Click("_lockButton");
        Hear(ChatType.Global, "Crier", "One more");
        Assert.False(List.IsAtEnd);
    }

    [Theory]
    [InlineData("<size=1000%>", 1)]
    [InlineData("<br>\n", 200)]
    [InlineData("<indent=99%>{0} {9 </color></b>", 30)]
    [InlineData("W", 1000)]
    [InlineData("塩の船 سفينة ", 100)]
    public void The_words_of_strangers_keep_to_their_row(string piece, int times)
    {
        // A row has at most six lines of this height.
        const int LINE = 21;

        var text = string.Concat(Enumerable.Repeat(piece, times)) + "x";
        Chat.Tab((int)ChatType.Global);
        var size = Panel.Extent;
        Hear(ChatType.Global, text, text);
        var row = Chat.Find<Element>("UIChatMessage");
        Assert.Equal(size, Panel.Extent);
        Assert.InRange(row.Extent.Y, LINE, 6 * LINE);
        Assert.InRange(row.Node.GetBelow<Label>()!.Extent.X, 1, size.X);
    }
}
