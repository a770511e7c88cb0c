/*
 * Plays friend requests between two players who share one realm: the client under test and Other,
 * who acts through raw packets. The shared setup, including Choose, comes from TwoPlayers. A
 * request travels from one side to the other, the answer names the requester by character ID, and
 * the tests then read the friend list, chat and pop-ups of the client.
 */
using Talveria.Client.Items;
using Talveria.Client.Social;
using Talveria.Client.Ui;
using Talveria.Realm;

namespace Talveria.Tests.Client;

public sealed class FriendsTogetherTests : TwoPlayers
{
    [Fact]
    public void A_player_becomes_a_friend_only_after_accepting_the_request()
    {
        Choose("Friend");
        Assert.Empty(TestGame.OpenPopUps);
        // The answer carries the ID of the player who asked, not of the one who answers.
        Other.Send(PacketCode.SOCIAL_INCOMING_RESPONSE, packet => packet.AddUInt32(OwnSession.Character.Id).AddUInt8(NO));
        Assert.Empty(Game.Root.GetBelow<UIFriendList>()!.Models);
        Assert.Contains("Bertram does not want to be your friend just now.", GameInTown.Locate<UIChat>().Tab((int)ChatType.System).Texts);

        GameInTown.Open<UISocial>().Click("AddFriend");
        GameInTown.Locate<UISocialAdd>().Type("_addInput", "Bertram").Click("_addButton");
        GameInTown.Step();
        // The list is usable again although Bertram has not answered yet: it waits for the realm
        // to take the request, not for the other player's decision.
        Assert.False(Request.IsWaiting(Game.Root.GetBelow<UIFriendList>()!));
        Other.Send(PacketCode.SOCIAL_INCOMING_RESPONSE, packet => packet.AddUInt32(OwnSession.Character.Id).AddUInt8(YES));
        Assert.Equal("Bertram is on your list of friends now.", GameInTown.PopUp.Text);
        Assert.Equal("Bertram", Assert.Single(Game.Root.GetBelow<UIFriendList>()!.Models).Name);
    }

    [Fact]
    public void Friends_are_told_about_a_new_name_a_death_and_a_removal()
    {
        Other.Send(PacketCode.SOCIAL_FRIEND_ADD, static packet => packet.AddString("corva"));
        GameInTown.Click("UIIncomingFriendButton");
        GameInTown.Locate<UISocial>().Click("Accept");
        GameInTown.Step();
        Assert.Equal("Bertram", Assert.Single(Game.Root.GetBelow<UIFriendList>()!.Models).Name);
        // Fields are read in the order they were written, so the success flag has to be taken
        // before the ID.
        var added = Other.Last(PacketCode.SOCIAL_FRIEND_ADD);
        Assert.True(added.GetSuccess());
        Assert.Equal(OwnSession.Character.Id, added.GetUInt32());

        Other.Send(PacketCode.TALK, static packet => packet.AddUInt8((byte)ChatType.Whisper).AddString("Corva").AddString("ahoy"));
        var whispers = GameInTown.Step(0.5).Locate<UIChat>().Tab((int)ChatType.Whisper);
        Assert.Equal("Bertram", whispers.Text("_nameInput"));
        // Selecting the message before the rename fills _selectedText, which must later change
        // from Bertram to Bertold along with the reply field and the old chat line.
        whispers.Click("UIChatMessage");
        Other.Session.Bags.Give(new Thing(Item.ChangeNameTicket()));
        Other.Send(PacketCode.CHANGE_NAME, static packet => packet.AddString("Bertold"));
        Assert.Equal("Bertold", Assert.Single(Game.Root.GetBelow<UIFriendList>()!.Models).Name);
        Assert.Equal("Bertold", whispers.Text("_nameInput"));
        Assert.Equal("Bertold", whispers.Text("_selectedText"));
        Assert.Equal("[From <b>Bertold</b>] ahoy", Assert.Single(whispers.Texts, static text => text.Contains("ahoy")));
        Assert.Contains("Bertram is called Bertold now.", GameInTown.Locate<UIChat>().Tab((int)ChatType.System).Texts);

        GameInTown.Realm.World.Kill(Other.Session.Person!);
        Assert.Contains("Bertold has fallen.", GameInTown.Step(0.3).Locate<UIChat>().Tab((int)ChatType.System).Texts);

        // Bertram removes the friend, yet it is the own list that must become empty: a removal
        // ends the friendship on both sides.
        Other.Send(PacketCode.SOCIAL_FRIEND_REMOVE, packet => packet.AddUInt32(OwnSession.Character.Id));
        Assert.Empty(Game.Root.GetBelow<UIFriendList>()!.Models);
    }

    [Fact]
    public void Blocking_a_player_withdraws_the_friend_request()
    {
        Choose("Friend");
        GameInTown.Open<UISocial>().Tab((int)SocialTab.Blocked).Click("Block");
        GameInTown.Locate<UISocialAdd>().Type("_addInput", "Bertram").Click("_addButton");
        GameInTown.Step();
        // Bertram still says yes, but the block has already withdrawn the request, so his late
        // answer must not create a friendship.
        Other.Send(PacketCode.SOCIAL_INCOMING_RESPONSE, packet => packet.AddUInt32(OwnSession.Character.Id).AddUInt8(YES));
        Assert.Empty(Game.Root.GetBelow<UIFriendList>()!.Models);
    }
}
