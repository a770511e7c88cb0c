using SkiaSharp;
using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Hud;

/// <summary>The list of skills or items for an empty slot of the auto hunt window.</summary>
public sealed class UIAutoAttackPicker(UIWindow window) : Panel
{
    [InGameplayScene(Dock.Windows)] static UIWindow Window() => new(T("Choose"), static window => new UIAutoAttackPicker(window)) { Kind = WindowKind.Picker };

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        driver.Command("hero").Open<UIAutoAttack>().Click("_skills4");
        return driver.Locate<UIAutoAttackPicker>();
    }

    Rows<Element> _rows = null!;

    protected override Element Layout() => new ScrollView
    {
        Grow = 1, Children = [_rows = new(static row => row) { Empty = new EmptyState(Icon.Search, T("You have nothing that fits")) }],
    };

    public void Show(IEnumerable<Skill> skills, Action<Skill> pick) =>
        Show(T("Choose a skill"), skills.Select(skill => new UIAutoAttackSkillList(skill) { Clicked = CloseAnd(() => pick(skill)) }));

    public void Show(IEnumerable<(Item Item, int Amount)> items, Action<Item> pick) =>
        Show(T("Choose an item"), items.Select(held => new UIAutoAttackBuffList(held.Item, held.Amount) { Clicked = CloseAnd(() => pick(held.Item)) }));

    void Show(Caption title, IEnumerable<Element> rows)
    {
        window.Title = title;
        _rows.Fill([.. rows]);
    }

    Action CloseAnd(Action pick) => () =>
    {
        window.Hide();
        pick();
    };
}

/// <summary>A skill in the picker, with its rank if the server has skill ranks.</summary>
public sealed class UIAutoAttackSkillList : ItemRow
{
    public UIAutoAttackSkillList(Skill skill)
    {
        Slot.IsSkill = true;
        Slot.Art.SetSkillIcon(skill.Id);
        Title.Text = LanguageManager.GetText(LanguageFile.SkillName, skill.Id);
        if (!FeatureManager.IsFeatureDisabled(FeatureId.SkillUpgrade)) Line = SkillRank.NameOf(skill);
    }
}

/// <summary>An item in the picker, with the amount in the inventory.</summary>
public sealed class UIAutoAttackBuffList : ItemRow
{
    public UIAutoAttackBuffList(Item item, int amount) : base(item) => Slot.Count = CurrencyConverter.ConvertToString(amount);
}

/// <summary>A skill slot of the auto hunt window. It can be clicked while empty, and a right click clears it.</summary>
public sealed class UIAutoAttackSkillSlot : UISpellSlot
{
    readonly bool _hasConditions;

    public UIAutoAttackSkillSlot(bool hasConditions) =>
        (_hasConditions, TakesEmptyClicks, OnRightClick) = (hasConditions, true, static slot => slot.Unassign());

    protected override void DrawOver(Painter painter)
    {
        base.DrawOver(painter);
        if (!_hasConditions || !IsAssigned) return;
        var corner = SKRect.Create(Box.Right - 23, Box.Bottom - 23, 21, 21);
        painter.Fill(corner, Theme.Void, Theme.Corner);
        painter.DrawIcon(Icon.Sliders, SKRect.Inflate(corner, -3, -3), Theme.Amber);
    }
}

/// <summary>A text row with a remove button. Only the gallery uses it.</summary>
public sealed class UIAutoAttackItemList : Row
{
    readonly Label _text = new() { Grow = 1, Lines = 1 };

    [Gallery] static UIAutoAttackItemList Sample() => new() { Value = "Bright Pearl", Width = 324 };

    public UIAutoAttackItemList() => Children = [_text, new Button(Icon.Close) { Clicked = Destroy }];

    public string Value { get => _text.Text; set => _text.Text = value; }
}
