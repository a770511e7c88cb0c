using Talveria.Client.Ui;
using static Talveria.Client.World.PlayerVisualEffect;

namespace Talveria.Client.ItemWindows;

partial class UIVisualEffect
{
    /// <summary>The types of effects in the order of the tabs.</summary>
    static readonly byte[] s_types = [ON_BODY, ON_WEAPONS, ON_WINGS, ON_MOUNT];

    [Stands(Dock.Windows)]
    static UIWindow Window() => new(MenuEntry.Effects.Text, static _ => new UIVisualEffect())
    {
        Size = WindowSize.Wide, With = [new MenuTile(MenuEntry.Effects), new FeatureElement(FeatureId.VisualEffects)],
    };

    [Gallery(World = true)]
    static void Sample(Visitor visitor)
    {
        var window = visitor.Command("hero").Command("glow 0 2").Command("glow 0 1").Open<UIVisualEffect>();
        visitor.Click(window.Node.All<UIVisualEffectItem>().ElementAt(2));
        visitor.Step(3);
    }

    ScrollView _scrollRect = null!;
    Rows<VisualEffectData> _effects = null!;
    FigureStage _stage = null!;
    Remark _remark = null!;
    PriceTag _price = null!;

    /// <summary>A button for each state of an effect, by the number of the state. Only that for the chosen effect shows.</summary>
    Button[] _buttons = null!;

    protected override Element Layout()
    {
        _buttons =
        [
            new Button(Icon.OpenLock, T("Unlock")) { Kind = ButtonKind.Primary, Visible = false, Clicked = HandleClickUnlock },
            new Button(Icon.Sparkles, T("Wear")) { Kind = ButtonKind.Primary, Visible = false, Clicked = HandleClickActivate },
            new Button(T("Take off")) { Visible = false, Clicked = HandleClickDeactivate },
        ];
        _effects = new(static _ => new UIVisualEffectItem())
        {
            Key = static effect => effect.Id, Chosen = HandleSelectItem, Empty = new EmptyState(Icon.Sparkles, T("No effects of this kind")),
        };
        _remark = new Remark(Icon.Info) { Visible = false, Spread = Spread.Centre };
        return new Column
        {
            Grow = 1,
            Gap = Theme.Wide,
            Children =
            [
                new Tabs(T("Body"), T("Weapon"), T("Wings"), T("Mount")) { Selected = 0, Changed = place => HandleTabValueChanged(s_types[place]) },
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
                            Gap = Theme.Wide,
                            Children = [_stage = new FigureStage { Grow = 1 }, _remark, _price = new PriceTag { Visible = false }, .. _buttons],
                        },
                    ],
                },
            ],
        };
    }
}

/// <summary>An effect in the list: its price behind a lock, a tick once it is owned, or that it is worn.</summary>
public sealed class UIVisualEffectItem : Entry, IRow<VisualEffectData>
{
    readonly UISpellSlot _picture;
    readonly UICurrency _currency = new() { HasEffect = false };
    readonly Glyph _locked = new(Icon.Lock, 15), _owned = new(Icon.Check, 18) { Color = Theme.Good };
    readonly Chip _active = new(T("In use"), Theme.Amber);

    public UIVisualEffectItem() : this(new UISpellSlot(48) { BlocksPointer = false }) { }

    UIVisualEffectItem(UISpellSlot picture) : base(picture)
    {
        _picture = picture;
        Title.Lines = 2;
        Right = [_currency, _locked, _owned, _active];
    }

    public void Show(VisualEffectData effect)
    {
        _picture.Art.SetSkillIcon(VisualEffectData.PictureOf(effect.Id));
        Title.Text = effect.Name;
        _currency.SetPrice(effect.CurrencyItem, effect.Price);
        _currency.Visible = _locked.Visible = effect.State == VisualEffectData.LOCKED;
        _owned.Visible = effect.State == VisualEffectData.OWNED;
        _active.Visible = effect.State == VisualEffectData.ACTIVE;
    }
}
