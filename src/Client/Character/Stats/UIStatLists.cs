/*
 * Shows two neighbouring sections of CharacterManager's stat rows side by side, and refills them
 * when the page is enabled and after list, transfer or language changes. A change of one value
 * puts just that row, found by section and id. The class serves two pages that differ in their
 * first section and captions. Each row is drawn by UIStatDetail, which also looks up whether part
 * of the value is converted into another.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Character;

/// <summary>Two lists of values that result from stats and gear. The server defines the rows and their names.</summary>
/// <param name="firstSection">The section of the rows in the left list. The right list shows the next section.</param>
public sealed class UIStatLists(int firstSection, Caption left, Caption right) : Panel
{
    /// <summary>
    /// Covers sections 0 and 1; the elemental page below covers 2 and 3.
    /// </summary>
    [CharacterPage(CharacterTab.Details)]
    static UIStatLists Detailed(UIWindow _) => new(0, T("Attack"), T("Defence")) { Name = "UIDetailedStats" };

    [CharacterPage(CharacterTab.Elements)]
    static UIStatLists Elemental(UIWindow _) => new(2, T("Elemental attack"), T("Defence")) { Name = "UIElementalStats" };

    [Gallery] static Locator Details(GameDriver driver) => driver.Command("hero").Open(WindowId.Character).Click("Details");
    [Gallery] static Locator Elements(GameDriver driver) => driver.Command("hero").Open(WindowId.Character).Click("Elements");

    Rows<StatData>[] _lists = null!;

    protected override Element Layout()
    {
        _lists = [NewList(), NewList()];
        return new Row { Gap = Theme.Margin, AlignChildren = Align.Stretch, Children = [Pane(left, _lists[0]), Pane(right, _lists[1])] };

        // Rows are identified by Id, which has to be unique within a list; HandleUpdateStatList
        // drops duplicates before filling.
        static Rows<StatData> NewList() => new(static _ => new UIStatDetail())
        {
            IsStriped = true, Key = static row => row.Id, Empty = new EmptyState(Icon.Bars, T("Nothing to show yet")),
        };

        static Column Pane(Caption name, Element list) => new()
        {
            Width = 336, Gap = Theme.Gap, Children = [new SectionHead(name), new ScrollView { Grow = 1, Children = [list] }],
        };
    }

    protected override void OnCreate()
    {
        Listen(CharacterManager.OnUpdateStatList, HandleUpdateStatList);
        Listen(CharacterManager.OnUpdateStatTransferValue, HandleUpdateStatList);
        Listen(LanguageManager.OnChangeLanguage, HandleUpdateStatList);
        Listen(CharacterManager.OnUpdateStatValue, (section, id) =>
        {
            // The section minus the first section is the list's index: on the elemental page,
            // section 3 gives 1, while section 0 gives -2, which finds no list, so the update is
            // ignored.
            if (IsOn && CharacterManager.GetStatData(section, id) is { } row) _lists.ElementAtOrDefault(section - firstSection)?.Put(row);
        });
    }

    protected override void OnEnable() => HandleUpdateStatList();

    void HandleUpdateStatList()
    {
        if (!IsOn) return;
        // Of rows that share an id within a section, the first one is kept.
        foreach (var (index, list) in _lists.Index())
            list.Fill(CharacterManager.StatDataList.Where(row => row.Section == firstSection + index).DistinctBy(static row => row.Id));
    }
}

/// <summary>A value of the player's character. If part of it is converted into another value, an icon and a tooltip explain this.</summary>
sealed class UIStatDetail : Row, IRow<StatData>
{
    const byte WHOLE = 0, TWO_WHOLE = 1, FRACTION = 2;

    readonly Label _nameText = new() { Lines = 1, Grow = 1 }, _valueText = new() { Look = Look.Value, Lines = 1 };
    readonly Glyph _warning = new(Icon.Warn, 15) { Color = Theme.Amber };
    readonly UIToolTip _transfer = new(default);

    public UIStatDetail()
    {
        Height = 30;
        Gap = Theme.Gap;
        Padding = (Theme.WideGap, 0);
        TakesPointer = true;
        Children = [_nameText, _warning, _valueText];
        Node.Add(_transfer);
    }

    /// <summary>
    /// The tooltip is set on each call, also to nothing, so that an element shown again with other
    /// data does not keep an old explanation.
    /// </summary>
    public void Show(StatData row)
    {
        var transfer = CharacterManager.GetStatTransferData(row.Section, row.Id);
        _nameText.Text = NameOf(row);
        _nameText.Color = ItemColorType.GetColor(row.Color);
        _valueText.Text = ValueOf(row);
        _valueText.Color = ItemColorType.GetColor(row.ValueColor);
        _warning.Visible = transfer is not null;
        _transfer.Text = transfer is { } data ? Explain(row, data) : default;
    }

    /// <summary>
    /// The row's own text and the receiver's text serve as formats for the limit and the
    /// transferred amount. Without data for the receiver, there is no explanation.
    /// </summary>
    static Caption Explain(StatData row, StatTransferData transfer)
    {
        if (CharacterManager.GetStatData(row.Section, transfer.SubId) is not { } receiver) return default;
        return T(1305, "{0}: at most {1} come from your stats. What they bring beyond that turns into {2}, {3} for each point: {4} now.",
            NameOf(row), CurrencyConverter.Fill(row.Value, transfer.Limit),
            NameOf(receiver), transfer.TransferRate, CurrencyConverter.Fill(receiver.Value, transfer.Transfer));
    }

    static string NameOf(StatData row) => LanguageManager.GetText(LanguageFile.CharacterStatToolTip, row.ToolTipId);

    /// <summary>
    /// The arms are tried in order, so the dash wins for every type when both values are 0. A
    /// Value1 of 12.7 becomes 12 under WHOLE, because the cast drops the fraction, while FRACTION
    /// passes it on uncut. An unknown type gives an empty text.
    /// </summary>
    static string ValueOf(StatData row) => row switch
    {
        { Value1: 0, Value2: 0 } => "-",
        { Type: WHOLE } => CurrencyConverter.Fill(row.Value, (long)row.Value1),
        { Type: TWO_WHOLE } => CurrencyConverter.Fill(row.Value, (long)row.Value1, (long)row.Value2),
        { Type: FRACTION } => CurrencyConverter.Fill(row.Value, row.Value1),
        _ => "",
    };
}
