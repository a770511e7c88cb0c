/*
 * Checks the mailbox of the social window against a realm that runs inside the test: how letters
 * arrive, open, are answered, emptied and deleted, and what survives a lost connection or a
 * restart. Letters come from the realm's MailAnswers, from the mail command or from the welcome
 * letter that a new character has. Tests open a tab with Open, find its list through Mailbox and
 * open a row with Read, so a mailbox tab has to be on before the last two are used. Where the
 * windows could hide a fault, packets are sent or read directly.
 */
using Talveria.Client.Commerce;
using Talveria.Client.ItemWindows;
using Talveria.Client.Social;
using Talveria.Client.Ui;
using Talveria.Realm;

namespace Talveria.Tests.Client;

public sealed class MailTests : IDisposable
{
    /// <summary>
    /// Apples are what the welcome letter holds, and swords fill the bag.
    /// </summary>
    const ushort APPLE = 7168, SWORD = 0;

    /// <summary>
    /// The test framework creates a new instance of the class for each test, so no letter or item
    /// carries over from one to the next.
    /// </summary>
    readonly TestGame _game = TestGame.InTown();

    public void Dispose() => _game.Dispose();

    Bags Bags => _game.Player.Bags;
    /// <summary>
    /// Single throws unless exactly one mailbox is on. The search runs at each use, so the result
    /// stays right after a change of tab or a restart.
    /// </summary>
    static UIMailbox Mailbox => Game.Root.All<UIMailbox>().Single(static mailbox => mailbox.IsOn);

    Locator Open(SocialTab tab) => _game.Open<UISocial>().Tab((int)tab);

    /// <summary>
    /// Places count from 0 at the top, where the newest letter is.
    /// </summary>
    Locator Read(int place)
    {
        _game.Click(Mailbox.Node.GetBelow<VirtualList<MailModel>>()!.RowAt(place)!.Node.GetBelow<ListEntry>()!);
        return _game.Locate<UIMailRead>();
    }

    /// <summary>
    /// Stops at the question that the send button raises. The letter leaves when the caller accepts
    /// it, which lets a test change something in between.
    /// </summary>
    void Write(string to, string subject, string message)
    {
        Open(SocialTab.Mail).Click("_mailboxes0/Write");
        _game.Locate<UIMailWrite>().Type("_toInput", to).Type("_subjectInput", subject).Type("_messageInput", message).Click("_sendButton");
    }

    [Fact]
    public void The_mail_icon_opens_the_mailbox_with_unread_mail_even_if_the_window_is_open()
    {
        // Mail without a FromId lands among the notices, while the letters posted with one
        // elsewhere in these tests appear in the tab for personal mail.
        _game.Realm.Get<MailAnswers>().Post(_game.Player.Character, () => new("Harbour master", "Harbour dues"));
        _game.Step(0.3);
        // Both tabs have unread mail now, and the icon leads to the personal letter first. Once
        // that is read, it leads to the notices.
        Assert.Equal("Welcome ashore", ClickMailIcon());
        Read(0);
        _game.Step(0.3);
        Assert.Equal(["Notices"], TabsWithNews());
        // The menu must not cover the window that the icon opens.
        var menu = _game.Open<UIMenu>();
        Assert.Equal("Harbour dues", ClickMailIcon());
        Assert.False(menu.IsShown);

        _game.Realm.Get<MailAnswers>().Post(_game.Player.Character, () => new("Harbour master", "Spring tide"));
        _game.Step(0.3);
        Assert.Equal("Spring tide", ClickMailIcon());

        _game.Find<UIWindow>("UISocial").Hide();
        Open(SocialTab.SystemMail);
        _game.Step(0.3);
        // Neither notice was opened with Read, so showing their tab is enough to clear its mark.
        Assert.Empty(TabsWithNews());

        IEnumerable<string> TabsWithNews() =>
            from tab in _game.Find<UISocial>("UISocial").Node.All<Tab>() where tab.HasNews select $"{tab.Caption}";

        string ClickMailIcon()
        {
            _game.Click(Game.Root.All<UIMailNotification>().Single());
            _game.Step(0.5);
            // The subject at the top tells which tab was opened and whether its list is up to
            // date.
            return Mailbox.Models[0].Subject;
        }
    }

    [Fact]
    public void A_new_letter_is_added_to_the_open_list_without_changing_the_selection()
    {
        // Selecting comes before the new letter, so the pairs below show two things: the new
        // letter is put on top, and it does not inherit the selection of the row that was there.
        Open(SocialTab.Mail).Click("_mailboxes0/_selectAllButton");
        _game.Realm.Get<MailAnswers>().Post(_game.Player.Character, () => new("Vedra", "Tar") { FromId = 7 });
        _game.Step(0.3);
        Assert.Equal([("Tar", false), ("Welcome ashore", true)], Mailbox.Models.Select(static mail => ($"{mail.Subject}", mail.IsSelected)));
    }

    [Fact]
    public void A_letter_closes_if_the_connection_is_lost_before_its_text_arrives()
    {
        Open(SocialTab.Mail);
        // The realm gives no reply from here on, so the letter opens and keeps waiting for its
        // text.
        _game.Player.Server.IsSilent = true;
        var letter = Read(0);
        Assert.True(letter.IsShown);
        _game.CutConnection();
        _game.Step(1);
        Assert.False(letter.IsShown);
    }

    [Fact]
    public void Missing_letters_are_requested_again_after_a_reconnect()
    {
        // Without unread letters, the window does not reload itself after the reconnect.
        Open(SocialTab.Mail);
        Read(0);
        _game.Step(0.5);
        UIWindow.GetWindow<UISocial>()!.Hide();
        // The list is held back, so the reopened window stays empty although the realm has a
        // letter.
        _game.IgnoredCodes.Add(PacketCode.MAIL_LIST);
        Open(SocialTab.Mail);
        Assert.Empty(Mailbox.Models);
        _game.CutConnection();
        // Cleared after the cut and before the reconnect, so that the list can arrive through a
        // request made after the connection is back.
        _game.IgnoredCodes.Clear();
        _game.AwaitReconnect();
        _game.Step(1);
        Assert.NotEmpty(Mailbox.Models);
    }

    [Fact]
    public void Missing_letters_are_requested_again_when_their_tab_is_selected()
    {
        _game.IgnoredCodes.Add(PacketCode.MAIL_LIST);
        var window = Open(SocialTab.Mail);
        // The request times out after 15 seconds.
        _game.Step(16);
        _game.IgnoredCodes.Clear();
        // The connection was never lost here, so leaving the tab and returning is what has to
        // trigger the new request.
        window.Tab((int)SocialTab.Friends).Tab((int)SocialTab.Mail);
        _game.Step(0.5);
        Assert.NotEmpty(Mailbox.Models);
    }

    [Fact]
    public void An_attachment_cannot_be_taken_with_a_full_inventory_nor_taken_twice()
    {
        // Removes the apples the player starts with, so the count at the end comes from the
        // attachment alone.
        Bags.Take(new Thing(APPLE, Bags.Count(APPLE)));
        // Give returns false once nothing more fits, which ends the loop with a full bag.
        while (Bags.Give(new Thing(SWORD))) { }
        _game.Click("UIMailNotification");
        _game.Step(0.3);
        var letter = Read(0).Click("Attachment");
        _game.Step();
        Assert.StartsWith("Your bag is full.", _game.PopUp.Text);
        _game.Accept();
        // A letter that still holds something cannot be deleted, or its contents would be lost.
        Assert.False(letter.Find<Button>("_deleteButton").Interactable);
        Assert.False(Game.Root.GetBelow<UIMailNotification>()!.Visible);

        // Frees the room that the apples need.
        Bags.Take(new Thing(SWORD));
        letter.Click("Attachment");
        // Requesting it again, alone or with the whole letter, must not duplicate it.
        var id = Mailbox.Models[0].Id;
        OutPacket.Create(PacketCode.MAIL_GET_ATTACHMENT).AddUInt32(id).AddUInt8(0).Send();
        OutPacket.Create(PacketCode.MAIL_COLLECT).AddUInt8(0).AddUInt32(id).Send();
        _game.Step(0.2);
        Assert.Equal("This attachment has been taken already.", _game.PopUp.Text);
        _game.Accept();
        // One attachment is 5 apples. A single repeated request that got through would make it 10.
        Assert.Equal(5, Bags.Count(APPLE));
        letter.Click("_deleteButton");
        _game.Step();
        Assert.Empty(Mailbox.Models);
    }

    [Fact]
    public void Selected_letters_can_be_deleted_only_without_attachments()
    {
        var coins = _game.Player.Purse.Coins;
        _game.Command("mail");
        var window = Open(SocialTab.Mail).Click("_mailboxes0/_selectAllButton").Click("_mailboxes0/_mailRemoveButton");
        _game.Accept();
        _game.Step();
        // The deletion was confirmed but refused because of the attachments, which leaves one
        // message open and both letters in place.
        Assert.Single(TestGame.OpenPopUps);
        _game.Accept();
        Assert.Equal(2, Mailbox.Models.Count);

        _game.Realm.Get<MailAnswers>().Post(_game.Player.Character, () => new("Vedra", "Tar") { FromId = 7 });
        _game.Step(0.3);
        window.Click("_mailboxes0/_selectAllButton").Click("_mailboxes0/_mailCollectButton");
        _game.Accept();
        _game.Step(0.5);
        Assert.Contains("You have received", _game.Locate<UiGenericWindowReward>().Texts);
        _game.PressKey(Key.Escape);
        // Collecting marks the emptied letters as read. Tar held nothing to collect and stays
        // unread.
        Assert.Equal(["Tar"], Mailbox.Models.Where(static mail => !mail.IsRead).Select(static mail => $"{mail.Subject}"));
        window.Click("_mailboxes0/_mailRemoveButton");
        _game.Accept();
        // A restart loads the letters from the realm again, so a deletion that had merely changed
        // the window would show up here.
        _game.Restart();
        Open(SocialTab.Mail);
        _game.Step(0.5);
        // An empty list proves nothing while it is still loading, so this has to hold first.
        Assert.True(Mailbox.IsLoaded);
        Assert.Empty(Mailbox.Models);
        Assert.Equal(coins + 12_000, _game.Player.Purse.Coins);
    }

    [Fact]
    public void Notices_have_texts_for_their_data_items_and_links()
    {
        _game.Command("mail");
        Open(SocialTab.SystemMail);
        (string Beginning, bool HoldsItems)[] notices =
        [
            ("The harbour thanks you", true),
            ("The button below", false),
            ("The auction has closed at 25.000 <color", true),
            ("The auction has ended", true),
            ("You did not win the auction. Your 8.000", true),
            ($"Your character Sunniva ({DatabaseManager.GetCharacterName(2)}) was sold for 1.200 Talverians.", false),
            ("You have bought the character Halvard", false),
        ];
        // The table follows the order of the list from top to bottom, so the index of an entry is
        // also the row to read. A new notice in the mail command shifts the places used here and
        // in the other tests.
        foreach (var (place, (beginning, holdsItems)) in notices.Index())
        {
            Assert.StartsWith(beginning, Read(place).Text("_messageText"));
            Assert.Equal(holdsItems, _game.Find<UIMailRead>("UIMailRead").Node.All<UIItemSlot>().Any(static slot => slot.IsOn));
        }

        // The link opens the page of an update, and the game quits.
        Read(1).Click("_urlButton");
        _game.Accept();
        Assert.Single(_game.OpenedUrls);
        Assert.True(Game.WantsToQuit);
    }

    [Fact]
    public void A_coupon_lowers_the_price_of_a_top_up_and_an_offer_opens_the_shop()
    {
        _game.Command("mail");
        Open(SocialTab.SystemMail);
        Read(0).Click("_couponButton");
        Assert.Contains("€ 4.49", _game.Step(0.5).Locate<UIPayment>().Text("_packages"));
        _game.PressKey(Key.Escape);

        // Opens a letter by its id, without a click on its row.
        Channels.OpenMail.Invoke(Mailbox.Models[^1].Id);
        _game.Locate<UIMailRead>().Click("_shopButton");
        Assert.True(_game.Locate<UIInGameShop>().IsShown);
    }

    [Fact]
    public void A_letter_reaches_the_recipient_that_was_confirmed()
    {
        _game.Realm.Accounts.AddCharacter(_game.Player.Account, "Second", _game.Player.Character.ClassData);
        // The name is written in lower case on purpose: the realm has to find Second regardless of
        // case.
        Write("second", "Oil", "Two jars");
        // The recipient in the window changes while the question is open.
        Channels.WriteMail.Invoke("Corrin");
        _game.Accept();
        _game.Step();
        Assert.Equal("Your letter is on its way.", _game.PopUp.Text);

        // Without the first character, the game restarts with the second one.
        _game.Player.Account.Characters.Remove(_game.Player.Character);
        _game.Restart();
        Open(SocialTab.Mail);
        var letter = Read(0);
        // The sender's name has to be shown even though that character is no longer in the
        // account.
        Assert.Equal("Corva", letter.Text("_fromText"));
        Assert.Equal("Oil", letter.Text("_subjectText"));
        Assert.Equal("Two jars", letter.Text("_messageText"));
    }

    [Fact]
    public void A_reply_can_be_turned_into_a_new_letter()
    {
        // Sent by a letter that answers no other.
        const uint NO_MAIL = 0;

        Open(SocialTab.Mail);
        Read(0).Click("_answerButton");
        _game.Locate<UIMailWrite>().Type("_messageInput", "Two jars");
        // Pressing Write while the reply is open drops its link to the answered letter but keeps
        // the text typed so far, which is why no message is typed again below.
        _game.Locate<UISocial>().Click("_mailboxes0/Write");
        _game.Locate<UIMailWrite>().Type("_toInput", "Corrin").Type("_subjectInput", "Oil").Click("_sendButton");
        _game.Accept();
        var sent = _game.LastSent(PacketCode.MAIL_SEND);
        Assert.Equal("Corrin", sent.GetString());
        Assert.Equal("Oil", sent.GetString());
        Assert.Equal("Two jars", sent.GetString());
        // The fields are read in the order they were sent. The last one is the id of the answered
        // letter, and it would be that of the welcome letter if the link had survived.
        Assert.Equal(NO_MAIL, sent.GetUInt32());
    }

    [Fact]
    public void A_refused_letter_stays_open_and_simulated_players_reply()
    {
        // The id of the first mail of a new character.
        const uint WELCOME = 1;

        Write("Nemo", "Oil", "Two jars");
        _game.Accept();
        _game.Step();
        Assert.Equal("There is nobody by this name to write to.", _game.PopUp.Text);
        _game.Accept();
        // Escape must ask before it discards a text, and Cancel must bring the letter back
        // unchanged.
        _game.PressKey(Key.Escape);
        Assert.Equal("Do you want to throw this letter away?", _game.PopUp.Text);
        _game.Cancel();
        Assert.Equal("Two jars", _game.Locate<UIMailWrite>().Text("_messageInput"));

        // Answering turns the open letter into a reply: recipient and subject come from the
        // welcome letter, while the text of the refused letter stays.
        Read(0).Click("_answerButton");
        _game.Locate<UIMailWrite>().Click("_sendButton");
        _game.Accept();
        var sent = _game.LastSent(PacketCode.MAIL_SEND);
        Assert.Equal("Maedra", sent.GetString());
        Assert.Equal("Re: Welcome ashore", sent.GetString());
        Assert.Equal("Two jars", sent.GetString());
        Assert.Equal(WELCOME, sent.GetUInt32());
        _game.Step(9);
        // The welcome letter has been read, so the one unread letter is the reply that the
        // simulated player wrote within the nine seconds.
        Assert.Equal(1, Game.Root.GetBelow<UIMailNotification>()!.Count);
    }
}
