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
            Town.Until(() => SceneLoader.CurrentScene == SceneID.CharacterSelect);
        }
        var elsewhere = new OtherPlayer(Town, "Benno", Own.Account);
        Town.Step(RECONNECT_TIME);
        Assert.Equal(SceneID.Login, SceneLoader.CurrentScene);
        Assert.Single(TestGame.Boxes);
        Assert.Equal("Your account has been logged in somewhere else.", Town.PopUp.Text);
        Assert.True(elsewhere.Session.IsPlaying);
    }

    [Fact]
    public void When_the_realm_ends_players_get_a_message_and_do_not_reconnect()
    {
        Town.Realm.Get<NetworkAnswers>().SayGoodbye();
        Town.Step(RECONNECT_TIME);
        Assert.Equal(SceneID.Login, SceneLoader.CurrentScene);
        Assert.Equal("The game that held this practice realm has ended, and the realm with it.", Town.PopUp.Text);
        // The other player was logged out as usual too, which saves the time for the friend list.
        var other = Town.Realm.Accounts.Characters.First(static character => character.Name == "Bertram");
        Assert.NotEqual(0, other.Kept<FriendsAnswers.Circle>().LastSeen);
    }

    [Fact]
    public void Quitting_needs_a_confirmation_if_others_play_in_the_realm()
    {
        AppHelper.HostsOthers = () => Town.Realm.PlayingCount > 1;
        MenuTile.Of(MenuEntry.Quit)!.Choose();
        Assert.StartsWith("Others still play in your practice realm", Town.PopUp.Text);
        Town.Step(0.5);
        Town.Strike(Key.Escape);
        Assert.Empty(TestGame.Boxes);
        Assert.Equal(0, Town.CountSent(PacketCode.LOGOUT));
        MenuTile.Of(MenuEntry.Quit)!.Choose();
        Town.Accept();
        Assert.Equal((byte)LogoutKind.Quit, Town.LastSent(PacketCode.LOGOUT).GetUInt8());
        Other.Session.Close();
        Town.Step(0.5);
        Assert.False(AppHelper.HostsOthers());
        AppHelper.HostsOthers = static () => false;
    }
}
