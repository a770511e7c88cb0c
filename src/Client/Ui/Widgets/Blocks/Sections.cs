namespace Talveria.Client.Ui;

/// <summary>The title of a section and a fading line, optionally followed by a value or a small button.</summary>
public sealed class SectionHead : Row
{
    public SectionHead(Caption name, params Element[] right)
    {
        Height = 30;
        Gap = Theme.WideGap;
        Title = Add(new Label(name) { Look = Look.Name, Lines = 1 });
        Add(new FadingLine { Grow = 1, Height = 30 });
        foreach (var element in right) Add(element);
    }

    public Label Title { get; }

    sealed class FadingLine : Element
    {
        protected override void Draw(Painter painter) => painter.LineAcross(Box.Left, Box.Right, Box.Top + 19, Theme.Line, Theme.Line.Transparent());
    }
}

/// <summary>A name, and its value on the right: a text, or anything else, such as a price or a switch.</summary>
public sealed class StatRow : Row
{
    readonly Glyph _sign = new(Icon.None, 18) { Visible = false };

    public StatRow(Caption name, Caption value = default)
    {
        MinHeight = 24;
        Gap = 9;
        Add(_sign);
        Title = Add(new Label(name) { Look = Look.Quiet, Lines = 1, Grow = 1 });
        Text = Add(new Label(value) { Look = Look.Value, Lines = 1 });
    }

    public StatRow(Caption name, params Element[] right) : this(name, default(Caption))
    {
        Text.Visible = false;
        foreach (var element in right) Add(element);
    }

    public Label Title { get; }
    public Label Text { get; }

    public Caption Value { set => Text.Caption = value; }

    /// <summary>The colour of the value: good, bad, or that of a rarity.</summary>
    public Color Color { set => Text.Color = value; }

    public Icon Icon
    {
        init
        {
            _sign.Icon = value;
            _sign.Visible = true;
        }
    }

    /// <summary>Makes the row higher in a striped list.</summary>
    protected override void OnCreate()
    {
        if (Parent is Listing { IsStriped: true })
        {
            MinHeight = Math.Max(MinHeight, 30);
            Padding = (Theme.WideGap, 0);
        }
    }
}

/// <summary>The footer of a window, under a line: information, a <see cref="Spacer"/>, then the buttons, the primary one last.</summary>
public sealed class Footer : Row
{
    public Footer(params Element[] children)
    {
        Gap = Theme.WideGap;
        Padding = (0, Theme.WideGap + 1, 0, 0);
        MinHeight = Theme.WideGap + 1 + 36;
        Spread = Spread.End;
        foreach (var child in children) Add(child);
    }

    /// <summary>The footer of a dialog: a cancel button and the action.</summary>
    public static Footer ForDialog(UIWindow window, Button action) => new(new Button(Phrase.Cancel) { Clicked = window.Hide }, action) { HasEqualWidths = true };

    /// <summary>The footer of a window that only informs: a close button, which Enter also triggers.</summary>
    public static Footer WithCloseButton(UIWindow window) => new(new Button(Phrase.Close) { Clicked = window.Hide })
    {
        HasEqualWidths = true, With = [new UIKeyBind(Key.Enter) { OverridesOthers = true, Pressed = window.Hide }],
    };

    /// <summary>Whether the buttons share the whole width equally, as in a dialog.</summary>
    public bool HasEqualWidths
    {
        init
        {
            foreach (var child in Node.Children) child.Get<Element>()!.Grow = value ? 1 : 0;
        }
    }

    protected override void Draw(Painter painter) => painter.LineAcross(Box.Left, Box.Right, Box.Top, Theme.LineHigh.Fade(.35f));
}

/// <summary>A small icon and a text: time left, a hint, a warning.</summary>
public sealed class Remark : Row
{
    public Remark(Icon icon, Caption text = default)
    {
        Gap = Theme.Gap;
        Sign = Add(new Glyph(icon, 15));
        Text = Add(new Label(text) { Look = Look.Quiet });
    }

    public Glyph Sign { get; }
    public Label Text { get; }
    public Color Color { set => Sign.Color = Text.Color = value; }
}

/// <summary>The list of a window's sections, on its left side. Set <see cref="Rows{T}.Chosen"/> to open the selected one.</summary>
public sealed class SideList<T> : Rows<T>
{
    /// <param name="make">A <see cref="ListRow"/>, or an <see cref="ListEntry"/> for two lines.</param>
    public SideList(Func<T, Toggle> make) : base(make) => (Width, Padding, Align) = (198, (0, 0, Theme.WideGap + 1, 0), Align.Stretch);

    protected override void Draw(Painter painter) => painter.LineDown(Box.Right - 1, Box.Top, Box.Bottom, Theme.LineHigh.Fade(.35f));
}
