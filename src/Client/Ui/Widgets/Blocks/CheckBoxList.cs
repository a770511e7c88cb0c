namespace Talveria.Client.Ui;

/// <summary>The content of a window with check boxes: a help text, the boxes in a striped list, and a close button.</summary>
public sealed class CheckBoxList<TModel> : Column
{
    public CheckBoxList(UIWindow window, Caption help, Func<TModel, CheckBox> make)
    {
        Gap = Theme.WideGap;
        Add(new Card(new Remark(Icon.Info, help) { Sign = { Color = Theme.Amber }, Text = { Look = Look.Text, Grow = 1 } }));
        Add(new ScrollView { Grow = 1, Children = [Boxes = new(make) { IsStriped = true }] });
        Add(new Footer(new Button(T("Done")) { Kind = ButtonKind.Primary, Clicked = window.Hide }) { HasEqualWidths = true });
    }

    public Rows<TModel> Boxes { get; }
}
