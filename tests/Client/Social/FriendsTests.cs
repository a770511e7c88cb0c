/*
 * Drives the friends and blocked windows of a simulated client in town and checks them against the
 * realm that answers it. Most input goes through Enter, which fills the add dialog, or
 * ReceiveFriend, which feeds the client a friend row without the realm taking part. Results are
 * read from the list models, the pop-ups and the packets that were sent. xUnit creates a new
 * object for each test case, so _game starts fresh and Dispose ends it.
 */
using Talveria.Client.Social;
using Talveria.Client.Ui;
using Talveria.Realm;

namespace Talveria.Tests.Client;

public sealed class FriendsTests : IDisposable
{
    readonly TestGame _game = TestGame.InTown();

    public void Dispose() => _game.Dispose();

    /// <summary>
    /// Names come in the order of the rows, so comparing them with an array checks the sorting as
    /// well as the content.
    /// </summary>
    static string[] Friends => [.. Game.Root.GetBelow<UIFriendList>()!.Models.Select(static friend => friend.Name)];

    /// <summary>
    /// The button must belong to the tab that is showing, because it opens the dialog that the
    /// second line fills. The last step lets the answer arrive before the caller looks at the
    /// result.
    /// </summary>
    void Enter(string button, string name)
    {
        _game.Locate<UISocial>().Click(button);
        _game.Locate<UISocialAdd>().Type("_addInput", name).Click("_addButton");
        _game.Step();
    }

    void ReceiveFriend(uint id, string name, bool isOnline, int secondsOffline) => _game.Receive(PacketCode.SOCIAL_FRIEND_STATE, packet =>
        packet.AddUInt32(id).AddString(name).AddClass(new(0, 0, 0, 1, 0)).AddBool(isOnline).AddInt32(secondsOffline));

    [Fact]
    public void Friends_requests_and_blocked_players_are_saved_and_blocked_players_are_muted()
    {
        _game.PressKey(Key.F);
        // The field removes characters that names cannot contain.
        Enter("AddFriend", "<sen ara>");
        _game.Accept();
        _game.Locate<UISocial>().Tab((int)SocialTab.Blocked);
        Enter("Block", "Corrin");
        _game.PressKey(Key.F);

        // Two requests are needed: accepting the first makes Maedra a friend, while Odrec's must
        // survive the restart unanswered.
        _game.Command("friend").Command("friend");
        _game.Click("UIIncomingFriendButton");
        _game.Locate<UISocial>().Click("Accept");
        _game.Step();
        _game.Restart();
        Assert.Equal(["Senara", "Maedra"], Friends);
        Assert.Equal("Odrec", Assert.Single(Game.Root.GetBelow<UIIncomingList>()!.Models).Name);
        // This absence proves something only together with the last assertion, where the same
        // command does show Corrin once he is unblocked.
        Assert.DoesNotContain(_game.Command("gossip").Locate<UIChat>().Texts, static text => text.Contains("Corrin"));

        _game.Open<UISocial>().Tab((int)SocialTab.Blocked).Click("Unblock");
        _game.Accept();
        Assert.Contains(_game.Command("gossip").Locate<UIChat>().Texts, static text => text.Contains("Corrin"));
    }

    [Fact]
    public void Nobody_is_both_a_friend_and_blocked()
    {
        _game.Open<UISocial>();
        Enter("AddFriend", "Corrin");
        _game.Accept();
        _game.Locate<UISocial>().Tab((int)SocialTab.Blocked);
        Enter("Block", "Corrin");
        Assert.Empty(Friends);
        _game.Locate<UISocial>().Tab((int)SocialTab.Friends);
        // The opposite direction: befriending a blocked player lifts the block.
        Enter("AddFriend", "Corrin");
        Assert.Equal(["Corrin"], Friends);
        Assert.Empty(Game.Root.GetBelow<UIBlockedList>()!.Models);
    }

    [Theory]
    [InlineData("", false)]
    [InlineData("Cor", true)]
    public void Escape_closes_a_dialog_unless_text_was_typed(string typed, bool staysOpen)
    {
        _game.Open<UISocial>().Click("AddFriend");
        // Typing without choosing a field relies on the dialog taking the focus when it opens.
        Game.Input.Type(typed);
        _game.Step();
        _game.PressKey(Key.Escape);
        Assert.Equal(staysOpen, TestGame.IsOpen<UISocialAdd>());
        Assert.True(TestGame.IsOpen<UISocial>());
    }

    [Theory]
    [InlineData("Nemo", "There is nobody by this name.")]
    [InlineData("corva", "You cannot choose yourself.")]
    [InlineData("Maedra", "This player is your friend already.")]
    public void A_refused_friend_request_shows_the_reason(string name, string why)
    {
        _game.Command("friends").Open<UISocial>();
        Enter("AddFriend", name);
        Assert.Equal(why, _game.PopUp.Text);
    }

    [Fact]
    public void An_unanswered_request_blocks_the_friend_list_for_five_seconds()
    {
        ReceiveFriend(1, "Senara", true, 0);
        // With this code ignored the request gets no answer, so only the time limit can release
        // the list.
        _game.IgnoredCodes.Add(PacketCode.SOCIAL_FRIEND_ADD);
        _game.Open<UISocial>();
        Enter("AddFriend", "Maedra");
        _game.Step(4);
        Assert.Throws<GameDriverException>(() => _game.Locate<UISocial>().Click("_whisperButton"));
        // Brings the wait to at least 5.1 seconds, just past the limit; the 4 seconds before were
        // still within it.
        _game.Step(1.1);
        _game.Locate<UISocial>().Click("_whisperButton");
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_whisper_to_a_friend_can_be_typed_even_before_the_hint_is_closed(bool isClosed)
    {
        ReceiveFriend(1, "Senara", true, 0);
        _game.Open<UISocial>().Click("_whisperButton");
        if (isClosed) _game.Accept();
        Game.Input.Type("low tide");
        _game.PressKey(Key.Enter);
        var said = _game.LastSent(PacketCode.TALK);
        Assert.Equal((byte)ChatType.Whisper, said.GetUInt8());
        Assert.Equal("Senara", said.GetString());
        Assert.Equal("low tide", said.GetString());
        _game.Step(0.2);
        Assert.False(Focus.IsTyping);
        Assert.Empty(TestGame.OpenPopUps);
    }

    [Fact]
    public void The_confirmed_friend_is_removed_even_if_the_rows_are_reordered()
    {
        ReceiveFriend(1, "Long", false, 9000);
        ReceiveFriend(2, "Here", true, 0);
        ReceiveFriend(3, "Short", false, 60);
        // Online friends come first, then the offline ones by shortest absence: 60 seconds before
        // 9000.
        Assert.Equal(["Here", "Short", "Long"], Friends);

        _game.Open<UISocial>().Click("Remove");
        // Here was the top row when Remove was clicked. With 99,000 seconds offline it drops to
        // the bottom while the question is open, so looking up the first row again would remove
        // Short, whose ID is 3.
        ReceiveFriend(2, "Here", false, 99_000);
        Assert.Equal(["Short", "Long", "Here"], Friends);
        _game.Accept();
        Assert.Equal(2u, _game.LastSent(PacketCode.SOCIAL_FRIEND_REMOVE).GetUInt32());
    }
}
