using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

/// <summary>A list of things that a search can ask for. The tile counts and names those that are chosen, and a click opens the list.</summary>
public sealed class FilterTile : Tile
{
    /// <param name="TextId">The text of <paramref name="File"/> that names the choice.</param>
    /// <param name="Words">The name of a choice that has no such text.</param>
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

    /// <summary>Makes the picture that stands before a choice in the list.</summary>
    public Func<Choice, Element>? PictureOf { get; init; }
    public IReadOnlyList<Choice> Choices { get; private set; } = [];

    /// <summary>The ids of the chosen ones, in the order of the list.</summary>
    public uint[] Chosen => [.. Choices.Select(static choice => choice.Id).Where(IsChosen)];

    public bool IsChosen(uint id) => _chosen.Contains(id);

    /// <summary>Replaces the choices. Those that were chosen before stay so if they are still among them.</summary>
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

/// <summary>The list of a <see cref="FilterTile"/>, to tick.</summary>
public sealed class FilterPicker(UIWindow window) : Panel
{
    [Stands(Dock.Windows)]
    static UIWindow Window() => new(T("Filter"), static window => new FilterPicker(window)) { Kind = WindowKind.Picker };

    TickList<FilterTile.Choice> _list = null!;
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

    /// <summary>Closes the list when the player leaves the page with its tile.</summary>
    protected override void OnUpdate()
    {
        if (window.IsOpen && _tile.Live() is { IsOn: false }) window.Hide();
    }

    UIAuctionHouseSearchEquipment TickBox(FilterTile.Choice choice)
    {
        var tile = _tile!;
        var box = new UIAuctionHouseSearchEquipment
        {
            Name = $"{choice.Id}", Lead = tile.PictureOf?.Invoke(choice), Value = tile.IsChosen(choice.Id), Changed = isOn => tile.Tick(choice.Id, isOn),
        };
        box.SetData(choice.Id, choice.TextId, choice.File, choice.Words);
        return box;
    }
}
