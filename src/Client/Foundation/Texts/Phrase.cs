/*
 * Holds ready-made captions that carry English words and, for some, a text id, but no values. When
 * Localization resolves one, a non-empty server text with that id wins; otherwise the English
 * words go to Translations.Of with the current text language. Rewording an entry therefore also
 * changes what is looked up there. Passing an entry to T with another id takes over its words
 * alone, so T(1163, Phrase.NoCoins) tries text 1163 first.
 */
namespace Talveria.Client.Foundation;

/// <summary>Texts that several features share. Where the server has a special id for one of them, write <c>T(1163, Phrase.NoCoins)</c>.</summary>
public static class Phrase
{
    /// <summary>
    /// An entry without a number has id 0, which skips the server's file. NeedsLevel has no value
    /// here, so resolving it directly leaves {0} in the text; T(0, Phrase.NeedsLevel, 20) fills in
    /// 20.
    /// </summary>
    public static readonly Caption
        Accept = T(98, "Accept"),
        Cancel = T(99, "Cancel"),
        OK = T("OK"),
        Yes = T("Yes"),
        No = T("No"),
        Back = T("Back"),
        Close = T("Close"),
        PleaseNote = T(356, "Please note"),
        Notice = T(2578, "Notice"),
        NoCoins = T("You do not have enough coins."),
        BagFull = T("Your bag is full."),
        Moved = T("An item has been moved. Please choose it again."),
        TooFar = T("You are too far away."),
        NotOpen = T("This is not open to you right now."),
        AlreadyIn = T("You are in it already."),
        NeedsLevel = T("You need level {0} for this."),
        LevelTooLow = T("Your level is too low for this."),
        NameTaken = T("This name is already taken."),
        Failed = T("That did not work. Please try again."),
        WalkCloser = T(935, "You are too far away. Walk closer first."),
        BadName = T(85, "This name does not work. Please check its length and letters."),
        ChannelFull = T(3150, "This channel is full. Please choose another one."),
        NotNow = T(320, "That is not possible right now."),
        NotHere = T(858, "You cannot do this here."),
        NotAllowed = T(1907, "You are not allowed to do this."),
        WhileTrading = T(855, "You cannot do this while you are trading."),
        ItemLocked = T(856, "This item is locked."),
        Impossible = T(462, "That cannot be done."),
        WrongItem = T(586, "You do not have the right item for this."),
        UnfitItem = T(587, "That cannot be done with this item."),
        NoRepair = T(1744, "This item cannot be repaired."),
        CannotPay = T(1909, "You do not have enough to pay for this."),
        BagLacks = T("Your bag does not hold enough for this."),
        NotForSale = T("This is no longer for sale."),
        PileTooSmall = T(870, "This pile is too small."),
        NoSuchItem = T(857, "There is no such item in this place.");
}
