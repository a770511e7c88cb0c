/*
 * Shows the character of a listing and handles its purchase. OnShowCharacterInfo stores the
 * listing, passes it to the page viewers and asks the server about it; HandleOpen then acts only
 * on a refusal. The buy button leads through a confirmation to a request, whose answer HandleBuy
 * turns into a message. Both handlers use Leave when the window has to close.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Commerce;

/// <summary>The details of a character on sale, in several pages, and the button to buy it.</summary>
public sealed partial class UiCharacterAHInfo(UIWindow window) : Panel
{
    /// <summary>
    /// Both answers share this code. The code for a sold or withdrawn character differs between
    /// them, 2 in HandleOpen and 5 in HandleBuy, so each handler declares its own.
    /// </summary>
    const byte UNAVAILABLE = 1;

    static readonly Caption s_gone = T(2294, "This character is no longer on sale.");

    /// <summary>
    /// Null until the first character is shown. It stays set after the window closes, so
    /// OnCloseForce checks the window as well as the ID.
    /// </summary>
    UiCharacterAH.CharacterData? _characterData;

    protected override void OnCreate()
    {
        On(PacketCode.CHARACTER_ACTION_HOUSE_INFO_REQUEST, HandleOpen);
        On(PacketCode.CHARACTER_AUCTION_HOUSE_BUY, HandleBuy);
        WhenFundsChange(window, ShowPrice);
    }

    public void OnShowCharacterInfo(UiCharacterAH.CharacterData listed)
    {
        _characterData = listed;
        window.Title = listed.Name.ToSafeName();
        foreach (var page in _pages) page.Viewer.OnShowCharacterInfo(listed);
        // The features are checked anew for each character, so a change takes effect the next time
        // one is shown.
        _sections.Fill(_pages.Where(static page => page.Feature is not { } feature || !FeatureManager.IsFeatureDisabled(feature)));
        _sections.Select(_pages[0]);
        ShowPrice();
        OutPacket.Create(PacketCode.CHARACTER_ACTION_HOUSE_INFO_REQUEST).AddUInt32(listed.Id).Send();
    }

    void ShowPrice()
    {
        if (_characterData is { } listed) _buyButton.Interactable = _price.Show(listed.CurrencyItem, listed.Price);
    }

    /// <summary>Closes the window when its character is no longer on sale. During the player's own purchase, <see cref="HandleBuy"/> does it.</summary>
    public void OnCloseForce(uint id)
    {
        if (window.IsOpen && _characterData?.Id == id && !Request.IsWaiting(this)) Leave(s_gone);
    }

    void Leave(Caption why)
    {
        PopUp.Show(UiCharacterAH.Title, why);
        window.Hide();
    }

    void HandleOpen(InPacket packet)
    {
        const byte GONE = 2;

        // The answer can arrive after the player has closed the window, and a message would then
        // be out of place.
        if (!window.IsOpen) return;
        var result = packet.GetUInt8();
        if (result == UNAVAILABLE) Leave(UiCharacterAH.Unavailable);
        else if (result == GONE) Leave(s_gone);
    }

    void OnClickButtonBuy()
    {
        if (_characterData is not { } listed) return;
        var question = T(2273, "Do you want to buy <b>{0}</b> ({1}, level {2}) for {3} {4}?", listed.Name.ToSafeName(),
            DatabaseManager.GetCharacterName(listed.ClassData), listed.Level,
            CurrencyConverter.ConvertToString(listed.Price), Item.GetNameSimple(listed.CurrencyItem));
        // The callback keeps the listing from the question, so the ID sent is the one the player
        // confirmed, even if _characterData changes meanwhile.
        ConfirmPrice(UiCharacterAH.Title, question,
            () => SendRequest(PacketCode.CHARACTER_AUCTION_HOUSE_BUY, packet => packet.AddUInt32(listed.Id)), T("Buy"), (listed.CurrencyItem.Id, listed.Price));
    }

    void HandleBuy(InPacket packet)
    {
        const byte DONE = 0, GONE = 5;

        var result = packet.GetUInt8();
        var text = result switch
        {
            DONE => T(2293, "The character is yours. It waits in your character list."),
            GONE => T(2284, Phrase.NotForSale),
            6 => T(2285, "You cannot pay for this character."),
            7 => T(2286, "Your account has no room for another character."),
            9 => T(2308, "This character can be bought in {0}.", MyUtil.SecToString(packet.GetInt64(), seconds: true)),
            _ => UiCharacterAH.DescribeRefusal(result, packet),
        };
        // Results 0, 1 and 5 close the window along with the message. Result 6, for example, only
        // shows its text and leaves the window open.
        if (result is DONE or UNAVAILABLE or GONE) Leave(text);
        else if (!text.IsEmpty) PopUp.Show(UiCharacterAH.Title, text);
    }
}
