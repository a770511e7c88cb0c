using Talveria.Client.Commerce;
using Talveria.Client.Ui;
using Talveria.Realm;

namespace Talveria.Tests.Client;

public sealed class WelcomePackageTests : IDisposable
{
    readonly TestGame _game = TestGame.InTown();

    public void Dispose() => _game.Dispose();

    static UIWindow Window => UIWindow.GetWindow<UIWelcomePackage>()!;

    void PlayAMinute()
    {
        _game.Player.Report(Deed.MINUTE);
        // The package is given on a return to town.
        _game.Warp(TestGame.TOWN, 128, 130);
    }

    [Theory]
    [InlineData(true, 1)]
    [InlineData(false, 14)]
    public void The_package_is_given_once_even_if_the_tutorial_is_skipped_or_ignored(bool skips, int minutes)
    {
        _game.Player.Account.GetSaved<WelcomeAnswers.Welcome>().IsGiven = false;
        _game.Command("steps 1").Step(0.5);
        PlayAMinute();
        if (skips) _game.Click("UITutorialMessage/_disableButton");
        // If the tutorial is ignored, the package comes after 15 minutes: one above, and 14 here.
        for (var i = 0; i < minutes; i++)
        {
            Assert.Empty(_game.PopUps);
            PlayAMinute();
        }
        // The message box does not block other windows.
        _game.PressKey(Key.I);
        Assert.True(UIWindow.GetWindow(WindowId.Inventory)!.IsOpen);
        _game.Accept();
        Assert.Superset(new HashSet<string> { "Healing Potion", "x50", "Learner's Luck", "3 hours" }, _game.Locate<UIWelcomePackage>().Texts.ToHashSet());

        _game.Restart();
        PlayAMinute();
        Assert.Single(_game.PopUps);
        Assert.Equal(2, _game.Player.Bags.Count(Season.TICKET));
        Assert.Equal(120, CombatFormulas.ExperiencePercent(_game.Player));
    }

    [Fact]
    public void Reading_stops_at_an_unknown_type_and_the_window_closes_ten_seconds_after_each_opening()
    {
        // No message, then an item, a buff, an entry of the unknown type 7, and an item that must be ignored
        _game.Receive(PacketCode.WELCOME_PACKAGE, static packet => packet.AddInt32(0)
            .AddUInt8(0).AddThing(new(ItemId.APPLE)).AddUInt32(0).AddUInt16(0)
            .AddUInt8(1).AddUInt16(19).AddString("Sea legs").AddUInt32(3600).AddUInt8(1)
            .AddUInt8(7).AddUInt8(0).AddThing(new(ItemId.SMALL_HEALING_POTION)).AddUInt32(0).AddUInt16(5));
        Assert.False(Window.IsOpen || _game.PopUps.Count > 0);

        Window.Show();
        _game.Step(3);
        Assert.Equal(["Apple", "-", "Sea legs", "1 hour"], _game.Locate<UIWelcomePackage>().Texts.Where(static text => text is not ("Welcome" or "Close")));
        Window.Hide();
        Window.Show();
        _game.Step(9);
        Assert.True(Window.IsOpen);
        _game.Step(1.1);
        Assert.False(Window.IsOpen);
    }
}
