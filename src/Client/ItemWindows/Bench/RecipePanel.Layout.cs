using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

partial class RecipePanel
{
    Stage _stage = null!;
    Label _mixNameText = null!, _resultDisclaimerText = null!, _materialsHint = null!;
    MixResults _results = null!;
    Rows<MixMaterials> _materials = null!;
    TalismanToggle _talisman = null!;
    CraftingFooter _terms = null!;

    /// <summary>Lays out a window with a list of sections on the left and their panels beside it.</summary>
    public static Row ListWithDetails(Element sections, params Element[] panels)
    {
        foreach (var panel in panels) panel.Grow = 1;
        // Adds each Subject to the layout, so that its controls are named after the window's fields.
        foreach (var panel in panels.OfType<RecipePanel>()) panel.Build();
        return new() { Grow = 1, Gap = Theme.Margin, AlignChildren = Align.Stretch, Children = [sections, .. panels] };
    }

    /// <summary>Makes a list of sections scrollable.</summary>
    public static ScrollView MakeScrollable<TSection>(SideList<TSection> sections, float height = 534)
    {
        sections.MinHeight = height;
        return new() { Width = sections.Width, Children = [sections] };
    }

    /// <summary>Shows an item before and after a craft, with an arrow between them.</summary>
    public static Row BeforeAndAfter(Element before, Element after) => new()
    {
        Gap = Theme.WideGap,
        AlignChildren = Align.Start,
        Children = [before, new Stack { Height = 84, Children = [new Glyph(Icon.Right) { Color = Theme.Amber }] }, after],
    };

    protected override Element Layout()
    {
        // Hidden, but still created, if there is a Subject: each new recipe sets these labels.
        var overview = new Column
        {
            Gap = Theme.WideGap,
            Align = Align.Stretch,
            Visible = Subject is null,
            Children =
            [
                _mixNameText = new Label { Look = Look.Name, Lines = 1, IsPlainText = true, TextAlign = Align.Centre },
                _results = new MixResults(4),
                _resultDisclaimerText = new Label { Look = Look.Quiet, Lines = 2, TextAlign = Align.Centre },
            ],
        };
        _terms = new CraftingFooter(action, Submit);
        _terms.Amount.Changed = _ => Refresh();
        _terms.Amount.ValidityChanged = _ => Refresh();
        _terms.Amount.EditEnded = _ => LowerAmount();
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
