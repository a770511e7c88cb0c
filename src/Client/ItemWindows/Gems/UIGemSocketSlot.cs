using System.Numerics;
using SkiaSharp;
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>A gem socket and its index in the item.</summary>
public sealed record IndexedGemSocket(byte Id, GemSocketData Data);

/// <summary>A gem socket, drawn as a diamond in its colour. It is crossed out if the item has no such socket.</summary>
public sealed class UIGemSocketSlot : UIItemSlot
{
    readonly Picture _socket;

    public UIGemSocketSlot(float size) : base(size)
    {
        _socket = Add(new Picture { Visible = false });
        _socket.Node.SiblingIndex = 0;
        Art.Scale = .62f;
    }

    public void SetData(GemSocketData? socket)
    {
        Interactable = _socket.Visible = socket is not null;
        if (socket is not null) _socket.SetGemSocketIcon(socket.ColorId);
        Assign(socket?.GemItem);
        Redraw();
    }

    public void Select(bool selected)
    {
        IsSelected = selected;
        Scale = selected ? 1.1f : 1;
    }

    protected override void Draw(Painter painter)
    {
        var middle = new Vector2(Box.MidX, Box.MidY);
        var edge = IsSelected ? Theme.Amber : Theme.Bone.Fade(Hover);
        if (_socket.Visible) painter.Lozenge(middle, Box.Width, Theme.Well.Transparent(), Theme.Well.Transparent(), edge, 2);
        else
        {
            painter.Lozenge(middle, Box.Width * .8f, Theme.Well, Theme.Well, Theme.Line);
            painter.DrawIcon(Icon.Close, SKRect.Create(Box.MidX - 8, Box.MidY - 8, 16, 16), Theme.SlotIcon);
        }
    }

    // Omits the square frame and the numbers of other slots, which do not fit a diamond.
    protected override void DrawOver(Painter painter) { }
}

/// <summary>A list row for a socket, with the bonuses of its gem.</summary>
public sealed class GemSocketRow : ListEntry, IRow<IndexedGemSocket>
{
    static readonly IndexedTexts s_empty = new(3054, "Empty red socket", "Empty blue socket", "Empty green socket", "Empty amber socket");

    readonly UIGemSocketSlot _slot;

    public GemSocketRow() : this(new UIGemSocketSlot(54)) { }

    GemSocketRow(UIGemSocketSlot slot) : base(slot)
    {
        _slot = slot;
        Height = float.NaN;
        MinHeight = 60;
        Title.Lines = 2;
        LineText.Lines = 2;
    }

    public void Show(IndexedGemSocket place)
    {
        var (color, gem, _) = place.Data;
        _slot.SetData(place.Data);
        Title.Caption = gem is null ? DescribeEmpty(color) : Item.GetNameSimple(gem);
        Title.Color = gem?.ThemedNameColor ?? Theme.Ash;
        Line = gem is null ? "" : GemTexts.Bonuses(gem);
    }

    static Caption DescribeEmpty(byte color) => color < ItemDescription.GEM_COLORS ? s_empty[color] : "";
}
