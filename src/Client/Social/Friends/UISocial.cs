/*
 * Puts the social pages and both mailboxes into one window with tabs. SocialTab values serve as
 * tab indexes, so the enum and the pages in Layout must keep the same order. Opening or closing
 * the window resets the mailboxes, and switching to a mail tab requests its list. The number of
 * friend requests reaches its tab through a signal, not from the page directly.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Social;

/// <summary>The pages of the social window, in their order.</summary>
public enum SocialTab { Friends, Incoming, Blocked, Mail, SystemMail }

/// <summary>Friends, friend requests, blocked players and the two mailboxes, each on its own page.</summary>
public sealed partial class UISocial(UIWindow window) : Panel
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Friends and mail"), static window => new UISocial(window))
    {
        Size = WindowSize.NarrowAndHalf, With = [new MenuTile(MenuEntry.Friends)],
    };

    [Gallery] static Locator Sample(GameDriver driver) => driver.Command("friends").Command("friend").Command("friend").Open<UISocial>();
    [Gallery] static Locator Requests(GameDriver driver) => Sample(driver).Tab((int)SocialTab.Incoming);
    [Gallery] static Locator Blocked(GameDriver driver) => driver.Open<UISocial>().Tab((int)SocialTab.Blocked);
    [Gallery] static Locator Letters(GameDriver driver) => driver.Command("mail").Open<UISocial>().Tab((int)SocialTab.Mail).Click("_toggle");
    [Gallery] static Locator Notices(GameDriver driver) => driver.Command("mail").Open<UISocial>().Tab((int)SocialTab.SystemMail);

    TabPages _pages = null!;

    /// <summary><see cref="LetterBox"/> and <see cref="NoticeBox"/>, in the order of their tabs.</summary>
    UIMailbox[] _mailboxes = null!;

    UIMailbox LetterBox => _mailboxes[0];
    UIMailbox NoticeBox => _mailboxes[1];

    protected override Element Layout()
    {
        // Has to be created before the pages, because LetterBox and NoticeBox read this array.
        _mailboxes = [new(isSystem: false) { With = [new MenuTile(MenuEntry.Mail, OpenUnread)] }, new(isSystem: true)];
        return _pages = new TabPages(
            (SocialResults.Title, new UIFriendList()),
            (T("Requests"), new UIIncomingList()),
            (T(933, "Blocklist"), new UIBlockedList()),
            (T("Letters"), LetterBox),
            (T("Notices"), NoticeBox))
        {
            HasEqualWidths = true, Changed = HandleTab,
        };
    }

    protected override void OnCreate()
    {
        Listen(window.OnStateChangeEvent, HandleWindowState);
        Listen(Channels.IncomingFriendNumber, count => _pages[(int)SocialTab.Incoming].Count = count);
        ListenToMail();
    }

    public void ShowTab(SocialTab tab) => _pages.Selected = (int)tab;

    /// <summary>
    /// Runs on opening and on closing. Both clear the loaded marks and the search for unread mail;
    /// only opening goes on to request lists and select a page.
    /// </summary>
    void HandleWindowState(bool isShown)
    {
        foreach (var mailbox in _mailboxes) mailbox.IsLoaded = false;
        _seeksUnread = false;
        MarkUnread();
        if (!isShown) return;
        // The server sends one count for both mailboxes, so only their lists show which one has unread mail.
        if (_unreadCount > 0)
            foreach (var mailbox in _mailboxes) mailbox.RequestList();
        // Each opening starts on the friends page. Callers who want another one call ShowTab after
        // opening.
        ShowTab(SocialTab.Friends);
    }

    void HandleTab(int tab)
    {
        // Turns a tab into a mailbox index: Mail is 3, so tab 3 gives 0, the letters, and tab 4
        // gives 1, the notices. Tabs 0 to 2 request nothing.
        if (tab >= (int)SocialTab.Mail) _mailboxes[tab - (int)SocialTab.Mail].RequestList();
    }
}
