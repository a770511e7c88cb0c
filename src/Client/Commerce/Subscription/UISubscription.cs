/*
 * Asks the connect server for offers when the window opens, shows one card per level and starts
 * purchases. A list packet holds the web endpoint, the offers and then the token offers; both
 * groups are keyed by level, so an offer finds its token under its own level. The endpoint decides
 * whether a purchase leads to the web page or to a transaction request, whose answer goes to the
 * external SDK. _isPaying marks only the SDK path, and opening or closing the window resets it.
 */
using Talveria.Client.Startup;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Commerce;

/// <summary>The subscriptions that the connect server offers. They are paid on its web page, or else through the publisher's SDK.</summary>
public sealed partial class UISubscription(UIWindow window) : Panel
{
    public static readonly Caption Title = T(2905, "Subscription");

    Dictionary<byte, SubscriptionData> _tokenData = [];
    string _endpoint = "";
    bool _isPaying;

    /// <summary>The account's level when the offers were requested.</summary>
    byte _shownLevel;

    /// <summary>
    /// 0 stands for no active subscription, since real levels start at 1. An expiry therefore
    /// counts as a change of level too.
    /// </summary>
    static byte OwnLevel => LoginData.Subscription.IsActive() ? LoginData.Subscription.Level : (byte)0;

    protected override void OnCreate()
    {
        OnCSS(PacketCodeCSS.SUBSCRIPTION_LIST, HandleList);
        OnCSS(PacketCodeCSS.SUBSCRIPTION_TRANSACTION, HandleTransaction);
        Listen(window.OnStateChangeEvent, HandleWindowDisplay);
        // The channel list raises this signal; everything else uses the window's ToggleEvent.
        Listen(Channels.DisplaySubscriptionShop, window.Toggle);
        Listen(Channels.ExternalPayment, HandleExternalSDKPayment);
        Listen(LoginData.Subscription.OnUpdate, HandleOwnSubscription);
    }

    /// <summary>
    /// Runs on opening and on closing. Old cards are removed before the request, so that no
    /// outdated offer can be clicked while the answer is pending.
    /// </summary>
    void HandleWindowDisplay(bool value)
    {
        _isPaying = false;
        ShowWaiting(value);
        if (!value) return;
        ClearCards();
        AskForList();
    }

    /// <summary>Reloads the offers when the account's level has changed, for example after a token was used.</summary>
    void HandleOwnSubscription()
    {
        // Only a change of level reloads: going from 0 to 2 does, a longer duration at level 2
        // does not. During an SDK payment the cards stay as they are.
        if (window.IsOpen && !_isPaying && OwnLevel != _shownLevel) AskForList();
    }

    void AskForList()
    {
        // Noted before the answer arrives, so that further updates at the same level do not send
        // the request again.
        _shownLevel = OwnLevel;
        SendRequestCSS(PacketCodeCSS.SUBSCRIPTION_LIST, static packet => packet.AddUInt32(LoginData.AccountID));
    }

    void ClearCards()
    {
        // The dialog holds offers of the list that is being removed, so it goes too.
        UIWindow.GetWindow<UISubscriptionSelection>()?.Hide();
        _items.DestroyChildren();
        _empty.Visible = _held.Visible = false;
    }

    /// <summary>
    /// Ignores an answer that comes after closing, because the next opening asks again. A failed
    /// answer carries a text id in place of the offers, so _endpoint and _tokenData keep their
    /// former values.
    /// </summary>
    void HandleList(InPacket packet)
    {
        if (!window.IsOpen) return;
        ClearCards();
        if (!packet.GetSuccess())
        {
            PopUp.ShowError(TextById(packet.GetInt32()));
            _empty.Visible = true;
            return;
        }
        _endpoint = packet.GetString();
        var offers = ReadOffers(packet);
        _tokenData = ReadOffers(packet);
        // Both lists must be read before the first card is built, because a single token changes
        // how all cards look. IsSecondary uses the offer's own state, as the card's state is then
        // Acquire.
        foreach (var offer in offers.Values.OrderBy(static offer => offer.Level))
            _items.Add(new UISubscriptionItem(offer, offersToken: _tokenData.Count > 0, () => HandlePurchase(offer))
            {
                Name = $"{offer.Level}", IsSecondary = offer.State == SubscriptionState.Renew, OpensSelection = _tokenData.ContainsKey(offer.Level),
            });
        _empty.Visible = offers.Count == 0;
        // Three cards fit the normal width; a fourth or fifth level needs the full one.
        window.Width = (offers.Count > 3 ? WindowSize.Full : WindowSize.WideAndHalf).Width;
        ShowHeld();
    }

    /// <summary>
    /// Each record begins with its level, and the SubscriptionData constructor reads the rest. A
    /// record of too high a level, such as 5, is still read in full before it is dropped, or the
    /// next one would start at the wrong byte. If a level occurs twice, the later record wins.
    /// </summary>
    static Dictionary<byte, SubscriptionData> ReadOffers(InPacket packet)
    {
        Dictionary<byte, SubscriptionData> offers = [];
        foreach (var offer in packet.List(packet.GetUInt8(), static record => new SubscriptionData(record.GetUInt8(), record)))
            if (offer.Level < SubscriptionRank.All.Length) offers[offer.Level] = offer;
        return offers;
    }

    /// <summary>Shows the account's subscription. Not needed without token offers, because a card shows it then.</summary>
    void ShowHeld()
    {
        var own = LoginData.Subscription;
        // The account's level counts from 1, so level 2 finds index 1, Mate. A level outside the
        // table gives null and no chip.
        if (_tokenData.Count == 0 || !own.IsActive() || SubscriptionRank.All.ElementAtOrDefault(own.Level - 1) is not { } rank) return;
        _held.Show(T("{0}: active for {1}", rank.Name, Durations.Coarse(own.GetRemainingTime())), Theme.Good, Icon.Check);
    }

    void HandlePurchase(SubscriptionData offer)
    {
        if (_tokenData.TryGetValue(offer.Level, out var token)) UIWindow.Open<UISubscriptionSelection>(this)?.Show(offer, token, Purchase);
        else Purchase(offer.Id);
    }

    void Purchase(uint id)
    {
        if (_endpoint == "")
        {
            _isPaying = true;
            SendRequestCSS(PacketCodeCSS.SUBSCRIPTION_TRANSACTION, packet => packet.AddUInt32(LoginData.AccountID).AddUInt32(id)
                .AddUInt32(LoginData.GetChannelId()).AddUInt32(UserManager.ID).AddString(UserManager.Name).AddInt32(CharacterManager.Level));
            return;
        }
        ShowWaiting(true);
        Confirm(WebCheckout.Question(Title, WebCheckout.WithToken(_endpoint, id, LoginData.JWT), isOpened =>
        {
            ShowWaiting(false);
            if (isOpened) window.Hide();
        }));
    }

    void HandleTransaction(InPacket packet)
    {
        if (_isPaying) ShowWaiting(true);
        // Even after the window was closed, because the server has begun the payment.
        ExternalSDKWrapper.Pay(packet);
    }

    /// <summary>
    /// Ignores results when this window has no SDK payment running, for example because it was
    /// closed meanwhile. Hiding the window also resets _isPaying through HandleWindowDisplay.
    /// </summary>
    void HandleExternalSDKPayment(bool hasPaid)
    {
        if (!_isPaying) return;
        window.Hide();
        if (!hasPaid) PopUp.ShowNotification(T("No payment was made."));
    }
}

/// <summary>The subscription button of the HUD. The server shows and hides it.</summary>
public sealed class UISubscriptionButton() : HudButton(MenuEntry.Subscription)
{
    [InGameplayScene(Dock.UpperButtons, HudOrder.Subscription)] static UISubscriptionButton Button() => new();

    protected override void OnCreate()
    {
        base.OnCreate();
        On(PacketCode.SUBSCRIPTION_BUTTON, packet => Visible = packet.GetBool());
        Visible = false;
    }
}
