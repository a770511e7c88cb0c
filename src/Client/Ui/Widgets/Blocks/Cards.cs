namespace Talveria.Client.Ui;

/// <summary>A sunken box. The constructor's elements form a column; <c>Children</c> are placed freely over it.</summary>
public class Card : Pickable
{
    public Card(params Element[] lines)
    {
        Padding = Theme.WideGap;
        if (lines.Length > 0) Lines = Add(new Column { Gap = Theme.Gap, Children = lines });
    }

    protected Column? Lines { get; }

    /// <summary>The border's colour while the card is neither hovered nor chosen. Transparent stands for the default.</summary>
    public Color Edge { get; set => Change(ref field, value); }

    /// <summary>Whether something can be claimed here. The card then looks chosen.</summary>
    public bool IsClaimable { get; set => Change(ref field, value); }

    protected virtual void DrawBackground(Painter painter) => painter.Fill(Box, Theme.Well.Fade(.72f), Theme.Corner);

    protected override void Draw(Painter painter)
    {
        DrawBackground(painter);
        painter.RowBackground(Box, Value || IsClaimable, HoverStrength / 2);
    }

    protected override void DrawOver(Painter painter)
    {
        var resting = Color.Mix(Edge.A > 0 ? Edge : Theme.SlotIcon, Theme.LineHigh, HoverStrength);
        painter.Border(Box, Value || IsClaimable ? Theme.Amber : resting, Theme.Corner);
    }

    /// <summary>The border of a raised card: bright under the pointer, thick and amber when chosen.</summary>
    protected void DrawRaisedBorder(Painter painter, Color resting)
    {
        if (Value || IsClaimable) painter.Border(Painter.Grow(Box, 1), Theme.Amber, Theme.Corner + 1, 2);
        else painter.Border(Box, Color.Mix(Edge.A > 0 ? Edge : resting, Theme.Bone, HoverStrength), Theme.Corner);
    }
}

/// <summary>A card with a light in its centre, for the main subject of a window. Its lines are centred.</summary>
public class Stage : Card
{
    public Stage(params Element[] lines) : base(lines)
    {
        if (Lines is not null)
        {
            Lines.AlignChildren = Align.Centre;
            Lines.Spread = Spread.Centre;
            Lines.Gap = Theme.WideGap;
        }
    }

    /// <summary>Tints the light, for example with the colour of a rarity.</summary>
    public Color Glow { get; set => Change(ref field, value); }

    /// <summary>Draws rays, as for a success: in the colour of <see cref="Glow"/>, or else in amber.</summary>
    public bool HasRays { get; set => Change(ref field, value); }

    protected override bool Clips => true;

    protected override void DrawBackground(Painter painter)
    {
        var light = Theme.Hex(0x2C404D);
        painter.RadialFill(Box, Glow.A > 0 ? Color.Mix(light, Glow, .13f) : light, Theme.Hex(0x131E26));
        if (!HasRays) return;
        painter.ClipTo(Box, Theme.Corner);
        painter.Rays(new(Box.MidX, Box.MidY - 18), Math.Min(Box.Width * .5f, Box.Height * .8f), Glow.A > 0 ? Glow : Theme.AmberLow);
    }
}

/// <summary>A raised card. <see cref="IsSoldOut"/> makes it pale; disabling it does not.</summary>
public class Tile(params Element[] lines) : Card(lines)
{
    /// <summary>The colour of a stripe on the left edge, which fades into the tile.</summary>
    public Color Stripe { get; set => Change(ref field, value); }

    public bool IsSoldOut { get => Alpha < 1; set => Alpha = value ? .5f : 1; }

    protected override void Draw(Painter painter)
    {
        painter.Fill(Box, Theme.Hex(0x20303C), Theme.Hex(0x1A2833), Theme.Corner);
        if (Stripe.A > 0) painter.Fill(Box with { Right = Box.MidX }, Stripe.Fade(.15f), Stripe.Transparent(), Theme.Corner, across: true);
    }

    protected override void DrawOver(Painter painter)
    {
        DrawRaisedBorder(painter, Theme.SlotLine);
        painter.Fill(Box with { Right = Box.Left + 3 }, Stripe, 1);
    }
}

/// <summary>A tile with an icon, a name and a value. A row holds two to four.</summary>
public sealed class InfoTile : Tile
{
    public InfoTile(Icon icon, Caption name, Caption value = default)
    {
        Height = 60;
        Grow = 1;
        Padding = (Theme.WideGap, 0);
        Text = new Label(value) { Look = Look.Strong, Lines = 1, ShrinksToFit = true };
        Add(new Row
        {
            Gap = Theme.WideGap,
            Children = [new Glyph(icon), new Column { Grow = 1, Children = [new Label(name) { Look = Look.Quiet, Lines = 1 }, Text] }],
        });
    }

    public Label Text { get; }
}
