namespace Talveria.Engine;

/// <summary>Replaces an empty list: an icon, what is missing, how to get it, and at most one button.</summary>
public class EmptyState : Column
{
    public EmptyState(Icon icon, Caption name, Caption text = default, Button? button = null)
    {
        Padding = 36;
        AlignChildren = Align.Centre;
        Spread = Spread.Centre;
        Add(new Glyph(icon, 48) { Color = Theme.LineHigh });
        Add(new Spacer(12));
        Add(new Label(name) { Look = Look.Name, TextAlign = Align.Centre });
        if (!text.IsEmpty) Add(new Label(text) { Look = Look.Quiet, TextAlign = Align.Centre });
        if (button is null) return;
        Add(new Spacer(18));
        Add(button);
    }
}
