namespace Talveria.Client.Ui;

/// <summary>A short message with an icon, a title, a text and optional elements at the end.</summary>
public sealed class NotificationPlate : Plate
{
    readonly Glyph _icon;
    readonly Label _title, _text;
    readonly Row _row;

    public NotificationPlate(Icon icon = Icon.Bell)
    {
        Width = 432;
        Padding = (15, 12);
        Corner = Theme.WindowCorner;
        Fill = Theme.InkHigh;
        FillBottom = Theme.Ink;
        Border = Theme.Line;
        Shadow = Engine.Shadow.Medium;
        _icon = new(icon) { Color = Theme.Amber };
        _title = new() { Look = Look.Value };
        _text = new() { Look = Look.Quiet };
        _row = Add(new Row { Gap = 12, Children = [_icon, new Column { Grow = 1, Children = [_title, _text] }] });
        Title = default;
    }

    public Icon Icon { set => _icon.Icon = value; }

    /// <summary>Without a title, the text uses the normal style instead of the quiet one.</summary>
    public Caption Title
    {
        set
        {
            Set(_title, value);
            _text.Look = value.IsEmpty ? Look.Text : Look.Quiet;
        }
    }

    public Caption Text { set => Set(_text, value); }

    /// <summary>Elements after the text.</summary>
    public IReadOnlyList<Element> Extra
    {
        init
        {
            foreach (var element in value) _row.Add(element);
        }
    }

    static void Set(Label label, Caption text)
    {
        label.Caption = text;
        label.Visible = !text.IsEmpty;
    }
}
