using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

partial class RecipePanel
{
    Stage _stage = null!;
    Label _mixNameText = null!, _resultDisclaimerText = null!, _materialsHint = null!;
    MixResults _results = null!;
    Rows<MixMaterials> _materials = null!;
    TalismanToggle _talisman = null!;
    Terms _terms = null!;

    /// <summary>The sections of a bench down its left side, and what stands beside them.</summary>
    public static Row Beside(Element sections, params Element[] benches)
    {
        foreach (var bench in benches) bench.Grow = 1;
        // A window names the controls in its tree after its fields. Those on a stage are there only once their bench is built.
        foreach (var bench in benches.OfType<RecipePanel>()) bench.Build();
        return new() { Grow = 1, Gap = Theme.Margin, AlignChildren = Align.Stretch, Children = [sections, .. benches] };
    }

    /// <summary>A list of sections that may be longer than the window.</summary>
    public static ScrollView Scrolled<TSection>(SideList<TSection> sections, float height = 534)
    {
        sections.MinHeight = height;
        return new() { Width = sections.Width, Children = [sections] };
    }

    /// <summary>Shows a change on a stage: what is laid there, an arrow, and what it becomes.</summary>
    public static Row Change(Element before, Element after) => new()
    {
        Gap = Theme.Wide,
        AlignChildren = Align.Start,
        Children = [before, new Stack { Height = 84, Children = [new Glyph(Icon.Right) { Color = Theme.Amber }] }, after],
    };

    protected override Element Layout()
    {
        // Every recipe fills these labels, but a craft with a subject of its own hides them.
        var overview = new Column
        {
            Gap = Theme.Wide,
            Align = Align.Stretch,
            Visible = Subject is null,
            Children =
            [
                _mixNameText = new Label { Look = Look.Name, Lines = 1, Plain = true, TextAlign = Align.Centre },
                _results = new MixResults(4),
                _resultDisclaimerText = new Label { Look = Look.Quiet, Lines = 2, TextAlign = Align.Centre },
            ],
        };
        _terms = new Terms(action, Submit);
        _terms.Amount.Changed = _ => Refresh();
        _terms.Amount.Validated = _ => Refresh();
        _terms.Amount.Ended = _ => LowerAmount();
        return new Column
        {
            Gap = Theme.Gap,
            Grow = 1,
            Children =
            [
                _stage = new Stage(Subject is null ? [overview] : [overview, Subject]) { Height = 219 },
                new SectionHead(T("Materials")),
                new ScrollView
                {
                    Grow = 1,
                    Children =
                    [
                        _materials = new(_ => new UIMixMaterialItem(Choose) { Emptied = Refresh }) { Columns = 6, Gap = 3 },
                        _materialsHint = new Label { Look = Look.Quiet },
                    ],
                },
                _talisman = new TalismanToggle(LUCK_TALISMAN, T("Talisman of Luck"), Refresh) { Align = Align.Start, Visible = false },
                .. Extras,
                _terms,
            ],
        };
    }
}
