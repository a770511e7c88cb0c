namespace Talveria.Client.Ui;

/// <summary>The buttons at the bottom right: the most used menu entries, and the menu itself.</summary>
sealed class MenuBar : Panel
{
    const float SIZE = 48, GLYPH = 24;

    static readonly (MenuEntry Entry, Icon Icon)[] s_buttons =
    [
        (MenuEntry.Equipment, Icon.Person), (MenuEntry.Inventory, Icon.Bag), (MenuEntry.Skills, Icon.Star), (MenuEntry.Quests, Icon.Bookmark),
        (MenuEntry.Map, Icon.Map), (MenuEntry.Guild, Icon.Pennant), (MenuEntry.Friends, Icon.People),
    ];

    [InGameplayScene(Dock.Bar)] static MenuBar Bar() => new();

    HudButton _equipmentButton = null!, _menuButton = null!;

    protected override Element Layout()
    {
        HudButton[] buttons = [.. s_buttons.Select(static button => new HudButton(button.Entry, button.Icon) { Size = (SIZE, SIZE), IconSize = GLYPH })];
        _menuButton = new(Icon.Grid, T("{0} ({1})", T("Menu"), "Esc")) { Size = (SIZE, SIZE), IconSize = GLYPH };
        return new Row { Gap = Theme.Gap, Children = [.. buttons, _menuButton] };
    }

    protected override void OnCreate()
    {
        // The first button. Not set in Layout, which would rename it after this field.
        _equipmentButton = Node.GetBelow<HudButton>()!;
        Listen(MenuTile.OnChange, _ => ShowNews());
        ShowNews();
        if (UIWindow.GetWindow<UIMenu>() is not { } menu) return;
        _menuButton.Clicked = menu.Toggle;
        Listen(menu.OnStateChangeEvent, isOpen => _menuButton.IsActive = isOpen);
    }

    void ShowNews()
    {
        _equipmentButton.HasNews = MenuTile.Of(MenuEntry.Stats) is { HasNews: true };
        _menuButton.HasNews = MenuTile.All.Any(static tile => tile.HasNews && !IsBehindButton(tile.Entry));
    }

    /// <summary>Whether a button of the bar opens the entry. The stats are a page of the equipment window.</summary>
    static bool IsBehindButton(MenuEntry entry) => entry == MenuEntry.Stats || s_buttons.Any(button => button.Entry == entry);
}
