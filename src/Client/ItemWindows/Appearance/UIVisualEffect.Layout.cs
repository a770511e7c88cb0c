/*
 * Lays out the effects shop: a tab for each type, the list of that type's effects, and beside it
 * the preview, a remark, the price and the action buttons. The tabs pass their type to
 * HandleTabValueChanged, which refills the list, and choosing a row updates the preview and
 * buttons. Two orders matter here: tabs follow s_types, and buttons follow the state constants of
 * VisualEffectData.
 */
using Talveria.Client.Ui;
using static Talveria.Client.World.PlayerVisualEffect;

namespace Talveria.Client.ItemWindows;

partial class UIVisualEffect
{
    /// <summary>The effect type of each tab.</summary>
    static readonly byte[] s_types = [ON_BODY, ON_WEAPONS, ON_WINGS, ON_MOUNT];

    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(MenuEntry.Effects.Text, static _ => new UIVisualEffect())
    {
        Size = WindowSize.Wide, With = [new MenuTile(MenuEntry.Effects), new FeatureElement(FeatureId.VisualEffects)],
    };

    [Gallery(World = true)]
    static void Sample(GameDriver driver)
    {
        var window = driver.Command("hero").Command("glow 0 2").Command("glow 0 1").Open<UIVisualEffect>();
        // Counts from 0, so this clicks the third row.
        driver.Click(window.Node.All<UIVisualEffectItem>().ElementAt(2));
        driver.Step(3);
    }

    ScrollView _scrollRect = null!;
    Rows<VisualEffectData> _effects = null!;
    CharacterPreview _stage = null!;
    Remark _remark = null!;
    PriceTag _price = null!;

    /// <summary>One button for each state of an effect. Only the one for the selected effect's state is visible.</summary>
    Button[] _buttons = null!;

    protected override Element Layout()
    {
        // The index of each button is the state it acts on: 0 for LOCKED, 1 for OWNED, 2 for
        // ACTIVE. UpdateButtons and Request index the array by state, so a new or moved button
        // must keep this match.
        _buttons =
        [
            new Button(Icon.OpenLock, T("Unlock")) { Kind = ButtonKind.Primary, Visible = false, Clicked = HandleClickUnlock },
            new Button(Icon.Sparkles, T("Wear")) { Kind = ButtonKind.Primary, Visible = false, Clicked = HandleClickActivate },
            new Button(T("Take off")) { Visible = false, Clicked = HandleClickDeactivate },
        ];
        // Ids are unique only within a type. They suffice as keys because FillList shows one type
        // at a time.
        _effects = new(static _ => new UIVisualEffectItem())
        {
            Key = static effect => effect.Id, Chosen = HandleSelectItem, Empty = new EmptyState(Icon.Sparkles, T("No effects of this kind")),
        };
        _remark = new Remark(Icon.Info) { Visible = false, Spread = Spread.Centre };
        // The tab's index selects its type, so the third tab, index 2, gives ON_WINGS. Reordering
        // the tabs without s_types would show the wrong effects.
        return new Column
        {
            Grow = 1,
            Gap = Theme.WideGap,
            Children =
            [
                new Tabs(T("Body"), T("Weapon"), T("Wings"), T("Mount")) { Selected = 0, Changed = tab => HandleTabValueChanged(s_types[tab]) },
                new Row
                {
                    Grow = 1,
                    Gap = Theme.Margin,
                    AlignChildren = Align.Stretch,
                    Children =
                    [
                        _scrollRect = new ScrollView { Width = 324, Children = [_effects] },
                        new Column
                        {
                            Grow = 1,
                            Gap = Theme.WideGap,
                            Children = [_stage = new CharacterPreview { Grow = 1 }, _remark, _price = new PriceTag { Visible = false }, .. _buttons],
                        },
                    ],
                },
            ],
        };
    }
}

/// <summary>A list row for an effect, with its price and a padlock, a tick if it is owned, or a label if it is worn.</summary>
public sealed class UIVisualEffectItem : ListEntry, IRow<VisualEffectData>
{
    readonly UISpellSlot _icon;
    readonly UICurrency _currency = new() { HasEffect = false };
    readonly Glyph _locked = new(Icon.Lock, 15), _owned = new(Icon.Check, 18) { Color = Theme.Good };
    readonly Chip _active = new(T("In use"), Theme.Amber);

    /// <summary>
    /// Creates the slot first, because both the base constructor and the field need the same
    /// instance.
    /// </summary>
    public UIVisualEffectItem() : this(new UISpellSlot(48) { BlocksPointer = false }) { }

    UIVisualEffectItem(UISpellSlot icon) : base(icon)
    {
        _icon = icon;
        Title.Lines = 2;
        Right = [_currency, _locked, _owned, _active];
    }

    /// <summary>
    /// Runs again for a row when UpdateState puts a changed effect, so it sets each mark on or off.
    /// State 1, for example, hides the price, padlock and label and leaves the tick.
    /// </summary>
    public void Show(VisualEffectData effect)
    {
        _icon.Art.SetSkillIcon(VisualEffectData.SkillIconOf(effect.Id));
        Title.Text = effect.Name;
        _currency.SetPrice(effect.CurrencyItem, effect.Price);
        _currency.Visible = _locked.Visible = effect.State == VisualEffectData.LOCKED;
        _owned.Visible = effect.State == VisualEffectData.OWNED;
        _active.Visible = effect.State == VisualEffectData.ACTIVE;
    }
}
