namespace Talveria.Client.Ui;

/// <summary>A HUD panel with a translucent background. Its children form a column.</summary>
public class HudPanel : Column
{
    public HudPanel() => (Padding, Gap, TakesPointer) = ((Theme.WideGap, 9), Theme.Gap, true);

    protected override void Draw(Painter painter) => painter.Fill(Box, Theme.Glass, Theme.Corner);
}

/// <summary>The header of a HUD panel: its title, and an arrow that collapses the rest.</summary>
public sealed class HudPanelHeader(Caption title, Element content) : Composite
{
    readonly Label _title = new(title) { Look = Look.Name, Lines = 2, Grow = 1 };
    Button _foldButton = null!;

    public Caption Title { set => _title.Caption = value; }

    public bool IsFolded
    {
        get => !content.Visible;
        set
        {
            content.Visible = !value;
            _foldButton.Icon = value ? Icon.Down : Icon.Up;
        }
    }

    protected override Element Layout() => new Row
    {
        Children = [_title, _foldButton = new Button(Icon.Up) { Size = (24, 24), IconSize = 15, Clicked = () => IsFolded = !IsFolded }],
    };
}
