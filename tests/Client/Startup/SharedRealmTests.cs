using Talveria.Client.Startup;
using Talveria.Client.Ui;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>Players come into a realm in which others play, and leave it.</summary>
public sealed class SharedRealmTests : TwoPlayers
{
    /// <summary>Seconds in which a game that seeks its lost server would have found it again.</summary>
    const double WAY_BACK = 12;

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_login_somewhere_else_ends_the_first_visit_for_good(bool isChoosing)
    {
        if (isChoosing)
        {
            Channels.RequestLogout.Invoke(LogoutKind.CharacterSelect);
            Town.Until(() => SceneLoader.CurrentScene == SceneID.CharacterSelect);
        }
        var elsewhere = new OtherPlayer(Town, "Benno", Own.Account);
        Town.Step(WAY_BACK);
        Assert.Equal(SceneID.Login, SceneLoader.CurrentScene);
        Assert.Single(TestGame.Boxes);
        Assert.Equal("Your account has been logged in somewhere else.", Town.PopUp.Text);
        Assert.True(elsewhere.Session.IsPlaying);
    }

    [Fact]
    public void A_visitor_whose_realm_ends_is_told_and_seeks_it_no_longer()
    {
        Town.Realm.Get<NetworkAnswers>().SayGoodbye();
        Town.Step(WAY_BACK);
        Assert.Equal(SceneID.Login, SceneLoader.CurrentScene);
        Assert.Equal("The game that held this practice realm has ended, and the realm with it.", Town.PopUp.Text);
        // The other player has left the world in the ordinary way, too, so friends can read when that was.
        var other = Town.Realm.Accounts.Characters.First(static character => character.Name == "Bertram");
        Assert.NotEqual(0, other.Kept<FriendsAnswers.Circle>().LastSeen);
    }

    [Fact]
    public void Whoever_would_end_the_realm_of_others_is_asked_first()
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
