/*
 * Takes a subscription token from the inventory through three server answers. The token data gives
 * its slot, tier and id and opens the window, the subscription data for that id fills in the
 * title, duration and benefits, and the answer to its use closes the window. _token holds the
 * current token all along, and its slot is marked busy on arrival and released by FreeSlot. The
 * use button works only once the subscription data has been read.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Commerce;

/// <summary>Shows the benefits of a token in the inventory before it is used. Its slot stays busy until the window closes.</summary>
public sealed class UISubscriptionToken(UIWindow window) : Panel
{
    static readonly ResultTexts
        s_dataTexts = new() { { 1, static packet => TextById(packet.GetInt32()) } },
        s_useTexts = new() { { 1, T(2964, "This token could not be used.") }, { 2, static packet => TextById(packet.GetInt32()) } };

    /// <summary>
    /// Storage and Slot together locate the item. Tier counts from 1, and Id is the key for
    /// requesting the subscription's data.
    /// </summary>
    readonly record struct Token(StorageType Storage, byte Slot, byte Tier, uint Id);

    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Subscription token"), static window => new UISubscriptionToken(window))
    {
        Kind = WindowKind.Dialog, DisconnectEvent = NetworkManager.OnDisconnect,
    };

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        driver.Command("token 3");
        // Uses the item in the highest occupied slot from 0 to 29. Last throws if all of them are
        // empty.
        UserManager.ItemUse(Enumerable.Range(0, 30).Last(static slot => InventoryManager.Instance.GetItem(slot) is not null));
        driver.Step(0.5);
        return driver.Locate<UISubscriptionToken>();
    }

    Token _token;
    Poster _poster = null!;
    Rows<string> _benefits = null!;
    Button _useButton = null!;

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Children =
        [
            _poster = new Poster { Height = 96 },
            new ScrollView { Height = 126, Children = [_benefits = new(static line => new UISubscriptionBenefit(line)) { Gap = 3 }] },
            Footer.ForDialog(window, _useButton = new Button(T("Use")) { Kind = ButtonKind.Primary, Clicked = HandleClickUse }),
        ],
    };

    protected override void OnCreate()
    {
        On(PacketCode.SUBSCRIPTION_TOKEN_DATA, HandleDataDisplay);
        OnCSS(PacketCodeCSS.SUBSCRIPTION_DATA, HandleData);
        On(PacketCode.SUBSCRIPTION_TOKEN_USE, HandleUse);
        WhenClosed(window, FreeSlot);
    }

    /// <summary>
    /// Works on _token, so it must run before another token is stored there.
    /// </summary>
    void FreeSlot() => StorageManager.SetBusy(_token.Storage, _token.Slot, false);

    /// <summary>
    /// Also runs before the result of new data is checked, so a failed answer leaves the button
    /// disabled. The poster's images are not touched.
    /// </summary>
    void Clear()
    {
        WithdrawQuestion();
        _poster.Title = "";
        _poster.Line = "";
        _useButton.Interactable = false;
        _benefits.Clear();
    }

    void HandleDataDisplay(InPacket packet)
    {
        var token = new Token((StorageType)packet.GetUInt8(), Slot: packet.GetUInt8(), Tier: packet.GetUInt8(), Id: packet.GetUInt32());
        // A token from another slot can arrive while the window is open. No closing releases the
        // first slot then, so it is done here; for the same slot nothing needs to be released.
        if (window.IsOpen && (token.Storage, token.Slot) != (_token.Storage, _token.Slot)) FreeSlot();
        _token = token;
        StorageManager.SetBusy(token.Storage, token.Slot, true, StorageManager.NO_TIMEOUT);
        Clear();
        // Tier 1 finds index 0, Deckhand. Tier 0 or 6 finds nothing: the error is logged and the
        // window opens all the same.
        if (SubscriptionRank.All.ElementAtOrDefault(token.Tier - 1) is { } rank) rank.ApplyTo(_poster, isToken: true);
        else Logger.LogException(new InvalidDataException($"There is no icon for a subscription token of tier {token.Tier}."), sendPacket: true);
        window.Show();
        // Sent after the window is shown, because HandleData drops its answer while the window is
        // closed.
        SendRequestCSS(PacketCodeCSS.SUBSCRIPTION_DATA, request => request.AddUInt32(token.Id));
    }

    void HandleData(InPacket packet)
    {
        if (!window.IsOpen) return;
        Clear();
        if (!s_dataTexts.CheckResult(packet)) return;
        _poster.Title = packet.GetString();
        _poster.Line = MyUtil.SecToString(packet.GetInt64(), seconds: false);
        _benefits.Fill(packet.List(packet.GetUInt8(), static line => line.GetString()));
        _useButton.Interactable = true;
    }

    void HandleClickUse()
    {
        // The question is answered later, when _token may already be another one. The copy ties
        // the request to the token that was asked about.
        var token = _token;
        Confirm(UISubscription.Title, T(2962, "Do you want to use up this token for its subscription?"), () =>
            SendRequest(PacketCode.SUBSCRIPTION_TOKEN_USE, packet => packet.AddUInt8((byte)token.Storage).AddUInt8(token.Slot).AddUInt32(token.Id)), acceptText: T("Use"));
    }

    /// <summary>
    /// After a failure the window stays open and the slot stays busy. After a success, hiding the
    /// window releases the slot.
    /// </summary>
    void HandleUse(InPacket packet)
    {
        if (!s_useTexts.CheckResult(packet)) return;
        window.Hide();
        PopUp.Show(UISubscription.Title, T(2963, "The subscription is yours."));
    }
}
