/*
 * Lays out the collection window, with sections on the left and a paged grid of effect tiles on
 * the right. Choosing a section or a page only sends a request; the tiles and the pager change
 * when the answer arrives. Each tile draws itself from an Appearance in Show, and nothing here
 * buys or wears an effect.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

partial class UIAppearancesVisualEffect
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Appearances"), static _ => new UIAppearancesVisualEffect())
    {
        Size = WindowSize.Wide, With = [new MenuTile(MenuEntry.Appearances)],
    };

    [Gallery]
    static Locator Sample(GameDriver driver) => driver.Command("glow 0 3").Command("glow 0 5").Command("glow 0 1").Open<UIAppearancesVisualEffect>();

    SideList<Section> _sectionContent = null!;
    Rows<Appearance> _itemContent = null!;
    /// <summary>
    /// Kept apart from the rows, so that it can stay hidden while an answer is awaited. It appears
    /// only after an answer without sections or effects.
    /// </summary>
    EmptyState _empty = null!;
    Pager _page = null!;

    protected override Element Layout() => RecipePanel.ListWithDetails(
        RecipePanel.MakeScrollable(_sectionContent = new(static section => new ListRow(section.Name))
        {
            Key = static section => section.Id, Chosen = HandleSectionSelect,
        }),
        new Column
        {
            Gap = Theme.Gap,
            Children =
            [
                new Remark(Icon.Sparkles, T("Your collection. Unlock and wear them under Effects, in the menu.")),
                new ScrollView
                {
                    Grow = 1,
                    Children =
                    [
                        // The empty handler allows selecting tiles, which only highlights them.
                        _itemContent = new(static _ => new UIAppearancesVisualEffectItem())
                        {
                            Columns = 3, Gap = Theme.Gap, Key = static effect => effect.Id, Chosen = static _ => { },
                        },
                        _empty = new EmptyState(Icon.Sparkles, T("No effects of this kind")) { Visible = false },
                    ],
                },
                _page = new Pager { Align = Align.Centre, PageRequested = HandlePageChange },
            ],
        });
}

/// <summary>A tile for an effect. A locked effect is grey and shows its price.</summary>
public sealed class UIAppearancesVisualEffectItem : Card, IRow<Appearance>
{
    readonly Slot _icon = new() { IsSkill = true, BlocksPointer = false };
    readonly Label _nameText = new() { Look = Look.Value, Lines = 1, IsPlainText = true };
    readonly Label _unlockedContent = new(T("Owned")) { Look = Look.Quiet };
    readonly Chip _activeContent = new(T("In use"), Theme.Amber);
    readonly UICurrency _lockedContent = new() { HasEffect = false };

    /// <summary>
    /// The last row holds three alternatives, of which Show makes one visible.
    /// </summary>
    public UIAppearancesVisualEffectItem()
    {
        Height = 147;
        Add(new Column
        {
            Gap = Theme.Gap, AlignChildren = Align.Centre, Spread = Spread.Centre,
            Children = [_icon, _nameText, new Row { Height = 24, Children = [_unlockedContent, _activeContent, _lockedContent] }],
        });
    }

    /// <summary>
    /// Sets each visibility both ways, so calling it again with another effect leaves nothing of
    /// the previous one. Appearance.Read never marks a locked effect as active, so the label, chip
    /// and price exclude each other.
    /// </summary>
    public void Show(Appearance effect)
    {
        // The id here counts across types. For example, 515 % 512 = 3 and 3 % 10 = 3, which gives
        // the icon of skill 1218.
        _icon.Art.SetSkillIcon(VisualEffectData.SkillIconOf(effect.Id));
        _nameText.Text = effect.Name;
        _icon.IsGrey = _lockedContent.Visible = effect.Price is not null;
        _unlockedContent.Visible = effect is { Price: null, IsActive: false };
        _activeContent.Visible = effect.IsActive;
        // The pattern matches only if there is a price. Otherwise the old amount stays in the
        // control, which is hidden by then.
        if (effect.Price is var (currency, amount)) _lockedContent.SetPrice(currency, amount);
    }
}
