namespace Talveria.Client.Ui;

/// <summary>Selects one of several texts with two arrow buttons.</summary>
public sealed class UISwitchSelect : Composite
{
    readonly Button _previous = new(Icon.Left) { Kind = ButtonKind.Normal, AttachedSide = Corner.Right, IconSize = 15, Size = (36, 36), AllowsRapidClicks = true };
    readonly Button _next = new(Icon.Right) { Kind = ButtonKind.Normal, AttachedSide = Corner.Left, IconSize = 15, Size = (36, 36), AllowsRapidClicks = true };
    readonly Label _text = new() { Look = Look.Value, Lines = 1, Place = Place.On(Corner.Centre) };
    readonly Plate _well = new() { Grow = 1, MinWidth = 132, Height = 36, Corner = 0, Fill = Theme.Well, Border = Theme.Line };
    IReadOnlyList<Caption> _options = [];
    int _selected = -1;

    /// <summary>Whether the arrows wrap around at either end.</summary>
    public bool Loops { get; init; } = true;

    /// <summary>Makes the control high enough for two lines.</summary>
    public bool IsTall
    {
        init
        {
            if (value)
            {
                _text.Lines = 2;
                _text.TextAlign = Align.Centre;
                _previous.Height = 54;
                _well.Height = 54;
                _next.Height = 54;
            }
        }
    }

    public IReadOnlyList<Caption> Options
    {
        get => _options;
        set
        {
            _options = value;
            if (value.Count == 0) IsNext = true;
            SetSilently(_selected);
        }
    }

    /// <summary>-1 while there are no options.</summary>
    public int SelectedIndex
    {
        get => _selected;
        set
        {
            if (value == _selected || value < 0 || value >= _options.Count) return;
            SetSilently(value);
            Changed?.Invoke(value);
        }
    }

    public Action<int>? Changed { get; set; }

    /// <summary>Whether the last step went forwards; true before the first one, and again after the options were cleared.</summary>
    public bool IsNext { get; private set; } = true;

    public Color Color { set => _text.Color = value; }

    /// <summary>Takes another step in the last direction, for example to skip an unavailable option.</summary>
    public void Continue() => Step(IsNext ? 1 : -1);

    public void SetSilently(int value)
    {
        _selected = Math.Clamp(value, Math.Min(0, _options.Count - 1), _options.Count - 1);
        _text.Caption = _selected < 0 ? default : _options[_selected];
        _previous.Interactable = Loops || _selected > 0;
        _next.Interactable = Loops || _selected < _options.Count - 1;
    }

    protected override Element Layout()
    {
        _previous.Clicked = () => Step(-1);
        _next.Clicked = () => Step(1);
        _well.Add(_text);
        return new Row { Children = [_previous, _well, _next] };
    }

    void Step(int by)
    {
        var next = Loops ? (_selected + by + _options.Count) % Math.Max(1, _options.Count) : _selected + by;
        if (next < 0 || next >= _options.Count) return;
        IsNext = by > 0;
        SelectedIndex = next;
    }
}
