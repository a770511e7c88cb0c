/*
 * Drives the reward window in a running test town. The `reward` command gives items and opens the
 * window, the game is stepped, and the tests read back the slots, the purse and the input focus.
 * The last test skips the command and plays the reveal animation directly. The game belongs to one
 * test, and Dispose ends it.
 */
using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using Talveria.Client.Ui;

namespace Talveria.Tests.Client;

public sealed class RewardTests : IDisposable
{
    readonly TestGame _game = TestGame.InTown();

    public void Dispose() => _game.Dispose();

    Locator Window => _game.Locate<UiGenericWindowReward>();
    /// <summary>
    /// Only slots that are not destroyed count, so after a second reward or a close the result
    /// holds just what is still on show.
    /// </summary>
    string[] Counts => [.. Window.Node.All<UIItemSlot>().Where(static slot => !slot.IsDestroyed).Select(static slot => slot.Count)];

    [Fact]
    public void A_reward_is_received_and_shown_until_the_next_one_or_until_the_window_is_closed()
    {
        var coins = _game.Player.Purse.Coins;
        _game.Command("reward 7183x1500000 7181x2 7178x5").Step(0.5);
        // The slot shortens 1,500,000 to 1M, so only the purse can prove the full amount.
        Assert.Equal(["1M", "2", "5"], Counts);
        Assert.Contains("Bright Pearl", Window.Texts);
        Assert.Equal(coins + 1_500_000, _game.Player.Purse.Coins);

        _game.Command("reward 7177x3").Step(0.5);
        Assert.Equal(["3"], Counts);

        Window.Click("_buttonClose");
        Assert.Empty(Counts);
    }

    [Theory]
    [InlineData(Key.Enter)]
    [InlineData(Key.PadEnter)]
    [InlineData(Key.Escape)]
    public void A_key_closes_the_reward_and_Enter_opens_the_chat_even_while_it_fades_out(Key key)
    {
        _game.Command("reward 7181").Step(0.5);
        _game.PressKey(key);
        Assert.False(Focus.IsTyping);
        // No step separates the two key presses, so the second one arrives before the fade-out can
        // finish.
        _game.PressKey(Key.Enter);
        Assert.True(Focus.IsTyping);
        Assert.Empty(Counts);
    }

    [Fact]
    public void A_reward_stays_in_front_of_a_window_that_is_opened_later()
    {
        _game.Command("reward 7181").Step(0.5);
        _game.Open(WindowId.Skill);
        Assert.Same(UIWindow.GetWindow<UiGenericWindowReward>(), UIWindow.FocusedWindow);
        Window.Click("_buttonClose");
        Assert.Equal(WindowId.Skill, UIWindow.FocusedWindow!.WindowId);
    }

    /// <summary>
    /// In the last case the first item could be given alone, but the impossible count of the second
    /// keeps the whole reward from showing.
    /// </summary>
    [Theory]
    [InlineData("")]
    [InlineData("ale")]
    [InlineData("7181x-1")]
    [InlineData("7181x-")]
    [InlineData("7181 21x999")]
    public void A_reward_that_cannot_be_given_is_not_shown(string items)
    {
        _game.Command($"reward {items}");
        Assert.False(UIWindow.GetWindow<UiGenericWindowReward>()!.IsOpen);
    }

    /// <summary>
    /// The glow is dark at 0.02 s, full at 0.17 s and dark again at 0.34 s. A failure is checked at
    /// the peak, where a flash would show.
    /// </summary>
    [Theory]
    [InlineData(true, 0.02, 0)]
    [InlineData(true, 0.17, 1)]
    [InlineData(true, 0.34, 0)]
    [InlineData(false, 0.17, 0)]
    public void A_success_flashes_once(bool success, double seconds, float alpha)
    {
        UIWindow.Find<UiGenericWindowReward>()!.Node.GetBelow<ItemReveal>()!.Show([Item.Coins], success: success);
        _game.Step(seconds);
        Assert.Equal(alpha, Screen.Find<Element>("UiGenericWindowReward/_glows")!.Alpha);
    }
}
