/*
 * Lets the player pick from choices that arrive in a packet, and writes the picked keys into
 * another packet. The filter owns the state: Choices pairs keys with names, and _activeList holds
 * the chosen keys. The picker keeps no selection of its own: it draws a box for a choice, and a
 * changed tick goes back through Choose, which redraws the field. ReadChoices has to run before
 * ReadSelected, because names are looked up at the moment the selection is set.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Social;

/// <summary>A field that shows which of the server's choices are selected. A click opens the list to change them.</summary>
public sealed class UIPartyFinderRecruitFilter : Card
{
    public const int NO_CAP = -1;

    readonly Caption _noneText;
    readonly Label _selectedText = new() { Lines = 1, IsPlainText = true, Grow = 1 };
    readonly Count _countText = new();
    List<int> _activeList = [];

    public UIPartyFinderRecruitFilter(Caption title, Caption noneText)
    {
        _noneText = noneText;
        Height = 36;
        Padding = (Theme.WideGap, 0, 9, 0);
        Edge = Theme.Line;
        Clicked = () => UIWindow.Open<UIPartyFinderRecruitPicker>(this)?.Show(title, this);
        Add(new Row { Gap = Theme.Gap, Children = [_selectedText, _countText, new Glyph(Icon.Right, 15)] });
        UpdateData();
    }

    public List<(int Key, string Name)> Choices { get; private set; } = [];
    public int MaxCount { get; set; } = NO_CAP;

    /// <summary>Creates the icon in front of a choice in the list.</summary>
    public Func<int, Element>? PictureOf { get; init; }

    public bool IsChosen(int key) => _activeList.Contains(key);

    public void ReadChoices(InPacket packet, Func<InPacket, int> readKey)
    {
        // An open list would still show the old choices.
        UIWindow.GetWindow<UIPartyFinderRecruitPicker>()?.Hide();
        var choices = packet.List(packet.GetUInt8(), packet => (Key: readKey(packet), Name: packet.GetString()));
        // Keeps the first choice for a key. A repeated key would give two boxes with the same Id,
        // and its name would appear twice in the field.
        Choices = [.. choices.DistinctBy(static choice => choice.Key)];
    }

    public void ReadSelected(InPacket packet, Func<InPacket, int> readKey) => Choose(packet.List(packet.GetUInt8(), readKey));

    public void Choose(List<int> keys)
    {
        // Keeps the passed list itself, so whoever hands it over must not change it afterwards.
        _activeList = keys;
        UpdateData();
    }

    public void Write(OutPacket packet, Action<int> writeKey) => packet.AddList(_activeList, writeKey);

    void UpdateData()
    {
        // A chosen key without a choice yields no name but still counts: keys 3 and 9, with a
        // choice for 3 alone, show one name and the number 2.
        var names = from key in _activeList join choice in Choices on key equals choice.Key select choice.Name;
        _selectedText.Caption = _activeList.Count == 0 ? _noneText : string.Join(", ", names);
        _countText.Value = _activeList.Count;
    }
}

/// <summary>The list of a filter's choices. Each change applies at once, so that a post can be sent while the list is open.</summary>
public sealed class UIPartyFinderRecruitPicker(UIWindow window) : Panel
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Choose classes"), static window => new UIPartyFinderRecruitPicker(window)) { Kind = WindowKind.Picker };

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        driver.Command("applicants").Open<UIPartyFinderRecruit>().Click("_classFilter");
        return driver.Locate<UIPartyFinderRecruitPicker>();
    }

    CheckBoxList<(int Key, string Name)> _content = null!;
    UIPartyFinderRecruitFilter _filter = null!;

    IEnumerable<Toggle> Boxes => _content.Boxes.Each<Toggle>();

    protected override Element Layout() => _content = new(window, T("With nothing ticked, any will do."), BoxOf);

    public void Show(Caption title, UIPartyFinderRecruitFilter filter)
    {
        window.Title = title;
        // BoxOf reads _filter, so it has to be set before the boxes are filled.
        _filter = filter;
        _content.Boxes.Fill(filter.Choices);
        UpdateToggleState();
    }

    /// <summary>
    /// Value is assigned before Changed, so the initial tick cannot run TakeTicks.
    /// </summary>
    CheckBox BoxOf((int Key, string Name) choice) => new(choice.Name)
    {
        Name = $"{choice.Key}", Id = choice.Key, LeadingElement = _filter.PictureOf?.Invoke(choice.Key),
        Value = _filter.IsChosen(choice.Key), Changed = _ => TakeTicks(),
    };

    void TakeTicks()
    {
        _filter.Choose([.. from box in Boxes where box.Value select box.Id]);
        UpdateToggleState();
    }

    void UpdateToggleState()
    {
        // With MaxCount 2 and two boxes ticked, the rest are locked. Ticked boxes stay usable, so
        // that a choice can be taken back.
        var hasRoom = _filter.MaxCount == UIPartyFinderRecruitFilter.NO_CAP || Boxes.Count(static box => box.Value) < _filter.MaxCount;
        foreach (var box in Boxes) box.Interactable = hasRoom || box.Value;
    }
}
