using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

/// <summary>A search filter with several choices. The tile shows how many are ticked, its tooltip names them, and a click opens the list.</summary>
public sealed class FilterTile : Tile
{
    /// <param name="TextId">The ID of the choice's name in <paramref name="File"/>.</param>
    /// <param name="Words">The name, if no language file contains it.</param>
    public sealed record Choice(uint Id, int TextId = 0, LanguageFile File = LanguageFile.Text, Caption Words = default)
    {
        public string Text => Words.IsEmpty ? LanguageManager.GetText(File, TextId) : Words.ToString();
    }

    readonly HashSet<uint> _chosen = [];
    readonly Glyph _sign;
    readonly Count _count = new() { Place = Place.On(Corner.TopRight) };
    readonly UIToolTip _toolTip = new("");

    public FilterTile(Icon icon, Caption name, Caption heading)
    {
        Height = 84;
        Width = 84;
        Grow = 1;
        Padding = Theme.Gap;
        Heading = heading;
        With = [_toolTip];
        _sign = new(icon, 36);
        var text = new Label(name) { Look = Look.Value, Lines = 1 };
        Add(new Column { AlignChildren = Align.Centre, Spread = Spread.Centre, Gap = 3, Children = [_sign, text] });
        Add(_count);
        Clicked = () => UIWindow.Open<FilterPicker>(this)?.Show(this);
    }

    public Caption Heading { get; }

    /// <summary>Creates the icon of a choice in the list.</summary>
    public Func<Choice, Element>? PictureOf { get; init; }
    public IReadOnlyList<Choice> Choices { get; private set; } = [];

    /// <summary>The IDs of the ticked choices, in list order.</summary>
    public uint[] Chosen => [.. Choices.Select(static choice => choice.Id).Where(IsChosen)];

    public bool IsChosen(uint id) => _chosen.Contains(id);

    /// <summary>Replaces the choices. Those that are still in the list stay ticked.</summary>
    public void Fill(IEnumerable<Choice> choices)
    {
        Choices = [.. choices.DistinctBy(static choice => choice.Id)];
        Choose(IsChosen);
    }

    public void Choose(Func<uint, bool> isChosen)
    {
        var ids = Choices.Select(static choice => choice.Id).Where(isChosen).ToList();
        _chosen.Clear();
        _chosen.UnionWith(ids);
        Refresh();
        UIWindow.Find<FilterPicker>()?.Follow(this);
    }

    public void Clear() => Choose(static _ => false);

    internal void Tick(uint id, bool isOn)
    {
        if (isOn) _chosen.Add(id);
        else _chosen.Remove(id);
        Refresh();
    }

    protected override void OnCreate()
    {
        Listen(LanguageManager.OnChangeLanguage, Refresh);
        Refresh();
    }

    void Refresh()
    {
        var names = Choices.Where(choice => IsChosen(choice.Id)).Select(static choice => choice.Text).ToList();
        _count.Value = names.Count;
        _sign.Color = names.Count > 0 ? Theme.Amber : Theme.Ash;
        _toolTip.Text = names.Count == 0 ? "" : string.Join('\n', [Heading.SetColorID(ItemColorType.LEVEL), .. names]);
    }
}

/// <summary>The window with the choices of a <see cref="FilterTile"/>.</summary>
public sealed class FilterPicker(UIWindow window) : Panel
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Filter"), static window => new FilterPicker(window)) { Kind = WindowKind.Picker };

    CheckBoxList<FilterTile.Choice> _list = null!;
    FilterTile? _tile;

    protected override Element Layout() => _list = new(window, T("With nothing ticked, you see everything."), TickBox);

    public void Show(FilterTile tile)
    {
        _tile = tile;
        window.Title = tile.Heading;
        _list.Boxes.Fill(tile.Choices);
    }

    internal void Follow(FilterTile changed)
    {
        if (window.IsOpen && changed == _tile) Show(changed);
    }

    /// <summary>Closes the window when its tile is hidden, for example by a change of tab.</summary>
    protected override void OnUpdate()
    {
        if (window.IsOpen && _tile.NullIfDestroyed() is { IsOn: false }) window.Hide();
    }

    UIAuctionHouseSearchEquipment TickBox(FilterTile.Choice choice)
    {
        var tile = _tile!;
        var box = new UIAuctionHouseSearchEquipment
        {
            Name = $"{choice.Id}", LeadingElement = tile.PictureOf?.Invoke(choice), Value = tile.IsChosen(choice.Id), Changed = isOn => tile.Tick(choice.Id, isOn),
        };
        box.SetData(choice.Id, choice.TextId, choice.File, choice.Words);
        return box;
    }
}
