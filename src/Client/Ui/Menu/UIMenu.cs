namespace Talveria.Client.Ui;

/// <summary>The menu, with a tile for everything that the player can open. Escape opens it when nothing is left to close.</summary>
public sealed class UIMenu(UIWindow window) : Panel
{
    const int COLUMNS = 8;
    const float TILE = 114;

    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Menu"), static window => new UIMenu(window))
    {
        Name = "Menu", Width = WindowSize.Full.Width, Place = Place.On(Corner.Centre), Order = Layers.Menu,
    };

    Rows<IGrouping<MenuGroup, MenuTile>> _groups = null!;

    protected override Element Layout() => _groups = new Rows<IGrouping<MenuGroup, MenuTile>>(Group) { Gap = Theme.Gap };

    Element Group(IGrouping<MenuGroup, MenuTile> tiles)
    {
        var isGame = tiles.Key == MenuGroup.Game;
        var row = new Row
        {
            Children =
            [
                new Label(NameOf(tiles.Key)) { Look = Look.Name, Lines = 1, Grow = 1 },
                new Grid
                {
                    Width = COLUMNS * (TILE + Theme.Gap) - Theme.Gap, Columns = COLUMNS, Cell = (TILE, isGame ? 72 : 84), Gap = Theme.Gap,
                    Children = [.. tiles.Select(tile => new TileButton(tile) { Clicked = tile.Open })],
                },
            ],
        };
        return isGame ? new Column { Gap = 3, Children = [new Divider { Height = 9 }, row] } : row;
    }

    static Caption NameOf(MenuGroup group) => group switch
    {
        MenuGroup.Hero => T("Hero"),
        MenuGroup.Adventure => T("Adventure"),
        MenuGroup.People => T("People"),
        MenuGroup.Events => T("Events"),
        MenuGroup.Market => T("Market"),
        _ => T("Game"),
    };

    protected override void OnCreate()
    {
        Listen(UIManager.OnPressEscape, window.Show);
        WhenOpened(window, Fill);
        // Delayed to the next frame, so that the tiles of a scene that is being destroyed cause no work.
        Listen(MenuTile.OnChange, _ => { if (window.IsOpen) Later(0, Fill); });
        Listen(MenuTile.OnChoose, window.Hide);
        // Enter opens the chat's text field, and then letters are no longer the shortcuts on the tiles.
        Listen(UIManager.OnPressEnter, window.Hide);
        // The menu would cover a window that opens now. Message boxes are drawn above the menu, so they don't close it.
        Listen(UIWindow.OnFront, other => { if (other != window && other is not UIPopUp) window.Hide(); });
    }

    void Fill()
    {
        var tiles = MenuTile.All.OrderBy(static tile => (tile.Entry.Group, tile.Entry.Order));
        _groups.Fill(tiles.GroupBy(static tile => tile.Entry.Group));
    }

    sealed class TileButton : Button
    {
        readonly MenuTile _tile;

        public TileButton(MenuTile tile) : base(Icon.None)
        {
            _tile = tile;
            var entry = tile.Entry;
            Node.Name = entry.Name;
            Add<Element>(entry.Icon == Icon.None
                ? new Picture(entry.Art.Sprite) { Size = (48, 48), Place = Place.On(Corner.Top, 0, 6) }
                : new Glyph(entry.Icon) { Place = Place.On(Corner.Top, 0, 14) });
            Add(new Label(entry.Text) { Lines = 1, TextAlign = Align.Centre, Place = Place.Along(Corner.Bottom, (1, 7)) });
            if (entry.Shortcut != default) Add(KeyOf(entry.Shortcut));
        }

        static readonly Look s_key = Look.Value.In(Theme.Smoke) with { Line = 18 };

        /// <summary>An arrow replaces the word "Shift", which does not fit beside the icon.</summary>
        static Row KeyOf(Shortcut shortcut) => new()
        {
            Place = Place.At(6, 2),
            Children =
            [
                new Glyph(Icon.ArrowUp, 15) { Color = Theme.Smoke, Visible = shortcut.Modifier != Key.None },
                new Label($"{new Shortcut(shortcut.Key)}") { Look = s_key },
            ],
        };

        /// <summary>The lozenge on the corner extends beyond the button.</summary>
        protected override float DrawOverflow => 9;

        protected override void Draw(Painter painter)
        {
            painter.Fill(Box, Color.Mix(Theme.Well.Fade(.72f), Theme.SlateHigh, Hover), Theme.Corner);
            painter.Border(Box, Color.Mix(Color.Mix(Theme.SlotLine, Theme.Smoke, Hover), Theme.Amber, Press), Theme.Corner);
            if (_tile.HasNews) HudButton.DrawNews(painter, Box);
        }
    }
}
