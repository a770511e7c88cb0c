/*
 * Puts a second player beside the game in town and checks what that game shows and sends when a
 * session ends or the user quits. The tests for a lost session first cause the loss, then let
 * RECONNECT_TIME pass, and only then look at the scene and the message, so that an unwanted
 * reconnect would have had time to show.
 */
using Talveria.Client.Startup;
using Talveria.Client.Ui;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>Logins and logouts in a practice realm with several players.</summary>
public sealed class SharedRealmTests : TwoPlayers
{
    /// <summary>Seconds in which a game that tries to reconnect would have succeeded.</summary>
    const double RECONNECT_TIME = 12;

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void After_a_login_elsewhere_the_first_game_does_not_reconnect(bool isSelectingCharacter)
    {
        if (isSelectingCharacter)
        {
            Channels.RequestLogout.Invoke(LogoutKind.CharacterSelect);
            GameInTown.WaitUntil(() => SceneLoader.CurrentScene == SceneID.CharacterSelect);
        }
        // Logs in with the account that the game in town already uses, which ends the first
        // session while the new one plays on.
        var elsewhere = new OtherPlayer(GameInTown, "Benno", OwnSession.Account);
        GameInTown.Step(RECONNECT_TIME);
        Assert.Equal(SceneID.Login, SceneLoader.CurrentScene);
        Assert.Single(TestGame.OpenPopUps);
        Assert.Equal("Your account has been logged in somewhere else.", GameInTown.PopUp.Text);
        Assert.True(elsewhere.Session.IsPlaying);
    }

    [Fact]
    public void When_the_realm_ends_players_get_a_message_and_do_not_reconnect()
    {
        GameInTown.Realm.Get<NetworkAnswers>().LogOutAll();
        GameInTown.Step(RECONNECT_TIME);
        Assert.Equal(SceneID.Login, SceneLoader.CurrentScene);
        Assert.Equal("The game that held this practice realm has ended, and the realm with it.", GameInTown.PopUp.Text);
        // The other player was logged out as usual too, which saves the time for the friend list.
        var other = GameInTown.Realm.Accounts.Characters.First(static character => character.Name == "Bertram");
        Assert.NotEqual(0, other.GetSaved<FriendsAnswers.Circle>().LastSeen);
    }

    [Fact]
    public void Quitting_needs_a_confirmation_if_others_play_in_the_realm()
    {
        MenuTile.Of(MenuEntry.Quit)!.Open();
        Assert.StartsWith("Others still play in your practice realm", GameInTown.PopUp.Text);
        // A new message ignores keys at first, so without this half second the Escape below would
        // have no effect.
        GameInTown.Step(0.5);
        GameInTown.PressKey(Key.Escape);
        Assert.Empty(TestGame.OpenPopUps);
        // Escape must close the question without sending a logout. Accept then sends one, with the
        // kind as its first byte.
        Assert.Equal(0, GameInTown.CountSent(PacketCode.LOGOUT));
        MenuTile.Of(MenuEntry.Quit)!.Open();
        GameInTown.Accept();
        Assert.Equal((byte)LogoutKind.Quit, GameInTown.LastSent(PacketCode.LOGOUT).GetUInt8());
        Other.Session.Close();
        GameInTown.Step(0.5);
        Assert.False(AppHelper.HostsOthers());
    }
}
