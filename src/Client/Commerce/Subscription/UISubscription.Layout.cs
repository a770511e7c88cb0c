/*
 * Builds two windows around the same subscription panel, one docked in the gameplay scene and one
 * for the login scene, and the dialog that asks whether to buy an offer for oneself or as a token.
 * The panel's layout creates only empty containers; the packet handlers of UISubscription fill the
 * row of cards and the chip. If a level has both kinds of offer, UISubscription opens the dialog
 * and passes in the two offers with a purchase callback, which receives the id of the chosen one.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

partial class UISubscription
{
    const float HEIGHT = 456;

    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(Title, static window => new UISubscription(window))
    {
        Size = (WindowSize.WideAndHalf.Width, HEIGHT), ToggleEvent = Channels.SubscriptionWindowDisplay, With = [new MenuTile(MenuEntry.Subscription)],
    };

    /// <summary>The subscription window of the login scene, where some channels are for subscribers only.</summary>
    public static UIWindow LoginWindow() => new(Title, static window => new UISubscription(window))
    {
        Size = (WindowSize.WideAndHalf.Width, HEIGHT), Place = Place.On(Corner.Centre),
    };

    [Gallery] static Locator Sample(GameDriver driver) => driver.Command("subscribe 2 12").Open<UISubscription>();

    Row _items = null!;
    Chip _held = null!;
    EmptyState _empty = null!;

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Children =
        [
            _empty = new EmptyState(Icon.Crown, T("No subscriptions right now")) { Visible = false },
            _items = new Row { Grow = 1, Gap = Theme.WideGap },
            _held = new Chip(),
        ],
    };
}

/// <summary>The choice between a subscription and a token for it.</summary>
public sealed class UISubscriptionSelection(UIWindow window) : Panel
{
    [InGameplayScene(Dock.Windows)]
    public static UIWindow Window() => new(T("For you, or as a token?"), static window => new UISubscriptionSelection(window))
    {
        Kind = WindowKind.Dialog, Width = WindowSize.Wide.Width,
    };

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        // Cards are named after their offer's level, which counts from 0, so this clicks the
        // Captain card. The dialog opens only if that level has a token too.
        driver.Command("subscribe 3 12").Open<UISubscription>().Click("2/_buyButton");
        return driver.Locate<UISubscriptionSelection>();
    }

    Row _selectionData = null!;

    protected override Element Layout() => _selectionData = new Row { Gap = Theme.WideGap, Height = 345 };

    public void Show(SubscriptionData offer, SubscriptionData token, Action<uint> purchase)
    {
        _selectionData.DestroyChildren();
        _selectionData.Add(new UISubscriptionItem(offer, offersToken: false, () => Choose(offer)) { Name = "subscription" });
        // AsToken has to come after the constructor, which draws the card with the plain level
        // icon and the rank's name as title.
        _selectionData.Add(new UISubscriptionItem(token, offersToken: true, () => Choose(token)) { Name = "token", IsSecondary = true }.AsToken());

        void Choose(SubscriptionData chosen)
        {
            window.Hide();
            purchase(chosen.Id);
        }
    }
}
