/*
 * Plays the wheel of fortune through its window and checks what the client sent against what the
 * realm stored. The realm takes the payment and records the prize when a spin starts, and the
 * client's finish packet, sent when the wheel stops or the window closes, settles it. If that
 * packet never arrives, the prize goes to a shelf of parcels instead. Adding a code to
 * IgnoredCodes leaves that packet unanswered, which lets a test imitate a crash or supply its own
 * reply through Receive.
 */
using Talveria.Client.Commerce;
using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using Talveria.Client.Ui;
using Talveria.Realm;
using Purse = Talveria.Realm.Purse;

namespace Talveria.Tests.Client;

public sealed class WheelFortuneTests : IDisposable
{
    const string BUTTON = "UpperButtonsDock/Wheel";

    readonly TestGame _game = TestGame.InTown();

    public void Dispose() => _game.Dispose();

    long Balance => _game.Player.Purse[Purse.TALVERIANS];
    /// <summary>
    /// The realm's record of a prize not yet handed over. It becomes null once the spin is settled,
    /// so tests that need the prize later keep a copy.
    /// </summary>
    Thing? Won => _game.Player.Character.GetSaved<WheelAnswers.Spin>().Won;

    /// <summary>
    /// The pause gives the realm's answer time to arrive and the window time to appear.
    /// </summary>
    Locator Open()
    {
        _game.Click(BUTTON);
        _game.Step(0.3);
        return _game.Locate<WheelFortune>();
    }

    [Fact]
    public void A_spin_is_paid_once_and_gives_the_prize_under_the_pointer()
    {
        _game.Command("spins 1");
        var window = Open();
        var button = window.Find<Button>("_spinButton");
        var wheel = window.Find<PrizeWheel>("_wheel");
        button.Click();
        // The hub also starts a spin, so this second click must be ignored while the first spin
        // runs. The count of one spin packet below checks that.
        wheel.Hub.Click();
        _game.Step(0.1);
        var prize = Won!;
        var before = _game.Player.Bags.Count(prize.Id);
        // Eight seconds let the wheel come to rest, after which the client sends the finish packet
        // and the prize reaches the bags.
        _game.Step(8);
        Assert.Equal(1, _game.CountSent(PacketCode.WHEEL_FORTUNE_SPIN));
        Assert.Equal(1, _game.CountSent(PacketCode.WHEEL_FORTUNE_SPIN_FINISH));
        Assert.Equal(0, Balance);
        Assert.False(button.Interactable);
        Assert.Equal(before + prize.Count, _game.Player.Bags.Count(prize.Id));
        // Field is the index of the field under the pointer, so its tooltip must name the same
        // prize that the realm chose.
        Assert.Contains(Item.GetNameSimple(new(prize.Id)), wheel.Items[wheel.Field].Node.All<UIToolTip>().Single().Text.ToString());
        // Escape must close only the topmost window, the reward, and leave the wheel open.
        _game.PressKey(Key.Escape);
        Assert.Equal((false, true), (TestGame.IsOpen<UiGenericWindowReward>(), window.IsShown));
    }

    [Fact]
    public void Closing_the_window_ends_the_spin_and_allows_another()
    {
        _game.Command("spins 2");
        Open().Click("_spinButton");
        _game.Step(0.5);
        UIWindow.GetWindow<WheelFortune>()!.Hide();
        _game.Step(0.5);
        // The finish has to go out before the close, and each just once.
        Assert.Equal([PacketCode.WHEEL_FORTUNE_SPIN_FINISH, PacketCode.WHEEL_FORTUNE_CLOSE], _game.Sent.Select(static packet => packet.Code)
            .Where(static code => code is PacketCode.WHEEL_FORTUNE_SPIN_FINISH or PacketCode.WHEEL_FORTUNE_CLOSE));
        Assert.Null(Won);

        Open().Find<Button>("_spinButton").Click();
        _game.Step(0.1);
        Assert.Equal((0, true), (Balance, Won is not null));
    }

    [Fact]
    public void A_prize_is_held_for_the_player_if_the_game_ends_during_the_spin()
    {
        _game.Command("spins 1");
        Open().Click("_spinButton");
        var prize = Won!;
        // With both packets ignored, the realm never learns that the spin ended, as if the game
        // had crashed.
        _game.IgnoredCodes.UnionWith([PacketCode.WHEEL_FORTUNE_SPIN_FINISH, PacketCode.WHEEL_FORTUNE_CLOSE]);
        _game.Restart();
        Assert.Equal(prize.Id, Assert.Single(_game.Player.Character.GetSaved<GremoryAnswers.Shelf>().Parcels).Thing.Id);
        Assert.Null(Won);
    }

    [Fact]
    public void A_disconnect_keeps_the_prize_and_allows_another_spin()
    {
        _game.Command("spins 2");
        Open().Click("_spinButton");
        _game.CutConnection();
        _game.AwaitReconnect();
        Assert.Single(_game.Player.Character.GetSaved<GremoryAnswers.Shelf>().Parcels);
        // The first spin left enough for one more. The double click has to use that up and leave
        // one prize pending.
        Open().DoubleClick("_spinButton");
        Assert.Equal((0, true), (Balance, Won is not null));
    }

    [Fact]
    public void A_prize_without_its_image_shows_the_icon_and_an_unknown_field_is_ignored()
    {
        _game.Receive(PacketCode.WHEEL_FORTUNE_INFO, packet =>
        {
            // The number 3 announces the three fields that follow. Field 9 is not on the wheel,
            // field 1 names a picture that cannot be loaded, and field 2 has a real one.
            packet.AddThing(Thing.Currency(Purse.COINS)).AddInt64(long.MaxValue).AddInt64(1).AddBool(true);
            packet.AddString("").AddString("").AddString("").AddInt32(3);
            foreach (var (id, picture, amount) in new[] { (9, "", 1), (1, "Nothing", 3), (2, "WheelWings", 0) })
                packet.AddUInt8((byte)id).AddString(_game.Realm.Web.PictureUrl(picture)).AddThing(new(ItemId.BRIGHT_PEARL)).AddInt64(amount);
        });
        var items = _game.Locate<WheelFortune>().Find<PrizeWheel>("_wheel").Items;
        // Single also fails if a field shows its icon and its image at once.
        Picture Shown(int field) => items[field].Node.All<Picture>().Single(static picture => picture.IsOn);
        // Pictures load in the background, so the test waits until field 2 has its image and the
        // failed load is recorded. Only then does the sprite of field 1 show that the icon stayed.
        _game.WaitUntil(() => Shown(2).Sprite?.Width == 120 && _game.MissingAssets.Count > 0);
        Assert.NotNull(Shown(1).Sprite);
        // Only field 1 has a label: the amount 0 of field 2 shows none, and field 9 is dropped.
        Assert.Equal(["x3"], items.SelectMany(item => new Locator(_game, item.Node).Texts));
    }

    [Fact]
    public void A_refused_spin_can_be_tried_again()
    {
        const byte FAILED = 5;

        _game.Command("spins 1");
        // The realm stays silent, so the refusal below is the only answer and the button has to
        // wait for it.
        _game.IgnoredCodes.Add(PacketCode.WHEEL_FORTUNE_SPIN);
        var spin = Open().Click("_spinButton").Find<Button>("_spinButton");
        Assert.False(spin.Interactable);
        _game.Receive(PacketCode.WHEEL_FORTUNE_SPIN, static packet => packet.AddUInt8(FAILED));
        Assert.True(spin.Interactable);
    }

    [Fact]
    public void The_button_is_disabled_while_it_waits_and_shows_an_error_if_the_wheel_is_closed()
    {
        _game.IgnoredCodes.Add(PacketCode.WHEEL_FORTUNE_OPEN);
        _game.Click(BUTTON);
        // The menu entry shares the button's wait, so it sends no second request. The two counted
        // below come from the first click and the one after the wait.
        MenuTile.Of(MenuEntry.Wheel)!.Open();
        // After five seconds without an answer the button can be clicked again.
        _game.Step(5.1);
        _game.Click(BUTTON);
        _game.Receive(PacketCode.WHEEL_FORTUNE_OPEN, static packet => packet.AddBool(false).AddUInt8(0));
        // The wheel is closed now, so this click sends nothing.
        _game.Click(BUTTON);
        Assert.Equal((2, "The wheel of fortune is closed right now."), (_game.CountSent(PacketCode.WHEEL_FORTUNE_OPEN), _game.PopUp.Text));
    }

    [Fact]
    public void If_the_wheel_closes_while_its_window_is_open_the_message_appears_only_once()
    {
        const byte CLOSED = 1;

        _game.Command("spins 2");
        Open();
        _game.IgnoredCodes.Add(PacketCode.WHEEL_FORTUNE_OPEN);
        _game.Command("coins 5").Step(1.5);
        // This answer brings up the message. After it, another change of coins must not make the
        // open window ask again, since a further answer could repeat the message.
        _game.Receive(PacketCode.WHEEL_FORTUNE_OPEN, static packet => packet.AddBool(false).AddUInt8(CLOSED));
        _game.PopUp.Hide();
        var sent = _game.CountSent(PacketCode.WHEEL_FORTUNE_OPEN);
        _game.Command("coins 5").Step(1.5);
        Assert.Equal(sent, _game.CountSent(PacketCode.WHEEL_FORTUNE_OPEN));
    }
}
