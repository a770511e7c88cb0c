/*
 * Holds two dialogs for the guild window: one to write an announcement, one to choose a member's
 * rank. Both work alike: Show takes the current data and a callback, and the confirm button hides
 * the window and passes the result to that callback. Neither sends a packet itself, so the caller
 * decides what a confirmation does. Closing a dialog in another way leaves the callback uncalled.
 */
using Talveria.Client.Startup;
using Talveria.Client.Ui;

namespace Talveria.Client.Social;

/// <summary>The guild master writes an announcement to all members.</summary>
public sealed class UIGuildAnnouncementEditor(UIWindow window) : Panel
{
    /// <summary>
    /// Counts characters and limits what can be typed into the field.
    /// </summary>
    const int LONGEST = 120;

    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Announcement"), static window => new UIGuildAnnouncementEditor(window)) { Kind = WindowKind.Dialog };

    Action<string>? _confirmed;
    TextField _announcementInput = null!;
    Button _confirmButton = null!;

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Children =
        [
            _announcementInput = new TextField
            {
                Lines = 4, Limit = LONGEST, Placeholder = T("What should your guild know?"),
                Changed = _ => _announcementInput.Clean(NameGenerator.ValidateTextLength),
            },
            new Remark(Icon.Horn, T("All who are online see it at once.")),
            Footer.ForDialog(window,
                _confirmButton = new Button(T("Announce")) { Kind = ButtonKind.Primary, Clicked = HandleClickAnnouncementConfirm }),
        ],
    };

    /// <summary>
    /// Starts with the text that the caller passes, so that an announcement can be edited instead
    /// of written anew.
    /// </summary>
    public void Show(string announcement, Action<string> confirmed)
    {
        _confirmed = confirmed;
        _announcementInput.SetTextSilently(announcement);
        _announcementInput.TakeFocus();
    }

    void HandleClickAnnouncementConfirm()
    {
        window.Hide();
        // The text is read at the click, after hiding, so the field must keep its content when the
        // window closes.
        _confirmed?.Invoke(_announcementInput.Text);
    }

    [Gallery]
    static Locator Sample(GameDriver driver) =>
        driver.Command("found").Open<UIGuild>().Click("_announcementButton").Driver.Locate<UIGuildAnnouncementEditor>();
}

/// <summary>The guild master changes a member's rank.</summary>
public sealed class UIGuildRank(UIWindow window) : Panel
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Change rank"), static window => new UIGuildRank(window)) { Kind = WindowKind.Dialog };

    Action<byte>? _confirmed;
    /// <summary>
    /// Holds a single row, which shows whose rank is about to change. Fill replaces it at the next
    /// Show.
    /// </summary>
    Rows<GuildMember> _member = null!;
    Rows<byte> _ranks = null!;
    Button _confirmButton = null!;

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Children =
        [
            new Card(_member = new(static member => new UIGuildMember(member))) { Padding = 3 },
            _ranks = new(static rank => new ListEntry(new Glyph(UIGuildMember.IconOf(rank)), GuildRankingType.GetName(rank)) { Height = 42, HasCheckBox = true })
            {
                // Rows can be selected only if Chosen is set.
                IsStriped = true, Chosen = static _ => { },
            },
            new Remark(Icon.Info, T("Assistants invite players, too.")),
            Footer.ForDialog(window, _confirmButton = new Button(T("Change")) { Kind = ButtonKind.Primary, Clicked = HandleClickRankConfirm }),
        ],
    };

    /// <summary>
    /// The steps depend on their order: the ranks must be filled before one can be selected, and
    /// the window is placed last, when its height is known.
    /// </summary>
    public void Show(GuildMember member, Action<byte> confirmed)
    {
        _confirmed = confirmed;
        _member.Fill([member]);
        // Only these four ranks can be given here, and they appear in this order.
        _ranks.Fill([GuildRankingType.ASSISTANT, GuildRankingType.BATTLE_MASTER, GuildRankingType.RANGED, GuildRankingType.NORMAL]);
        // By design, this rank is preselected, whatever rank the member has.
        _ranks.Select(GuildRankingType.NORMAL);
        // The ranks have made the window taller, so it has to be positioned again.
        window.ShowFor(window.Owner);
    }

    void HandleClickRankConfirm()
    {
        window.Hide();
        // Passes on the selected row's value. If the player confirms without touching the list,
        // that is NORMAL, even for a member who had a higher rank.
        _confirmed?.Invoke(_ranks.Selected);
    }

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        var guild = driver.Command("found").Open<UIGuild>().Tab(1);
        // Picks a member first, because the rank button acts on the selected one.
        driver.Click(guild.Find<Rows<GuildMember>>("_members").RowAt(2));
        return guild.Click("_memberRankButton").Driver.Locate<UIGuildRank>();
    }
}
