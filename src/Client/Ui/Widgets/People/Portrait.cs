using System.Numerics;
using SkiaSharp;
using Talveria.Client.World;

namespace Talveria.Client.Ui;

/// <summary>The icon of a character's class. For a place in a party it also shows the level, or that the place is free or closed.</summary>
public sealed class Portrait : Column
{
    readonly Plate _tile;
    readonly Picture _emblem = new() { Color = Theme.Bone };
    readonly Glyph _sign, _crown = new(Icon.Crown, 18) { Color = Theme.Gold, Place = Place.At(0, 0), Offset = new(-9, -10), Visible = false };
    readonly Label _level = new() { Look = Look.Quiet, Lines = 1, Height = 21, Visible = false };

    /// <param name="size">36, 42 or 48 for a player.</param>
    public Portrait(CharacterClassData? classData = null, float size = 42)
    {
        Width = size;
        AlignChildren = Align.Centre;
        _sign = new(Icon.None, size / 2) { Color = Theme.Line };
        _tile = Add(new Plate { Size = (size, size), Padding = size / 12, TakesPointer = false, Children = [_emblem, _sign, _crown] });
        Add(_level);
        Show(classData);
    }

    /// <summary>A small portrait, for a list of classes.</summary>
    public static Portrait OfClass(int id) => new(new CharacterClassData((byte)id, ChangeUp: 0, Gender: 0, Version: 1, ModelChangeUp: 0), 30);

    public bool IsOffline { get => Alpha < 1; set => Alpha = value ? .45f : 1; }
    public bool IsLeader { get => _crown.Visible; set => _crown.Visible = value; }

    /// <summary>Shows a level below the portrait; 0 only reserves the space for it.</summary>
    public int Level
    {
        set
        {
            _level.Text = value > 0 ? $"{value}" : "";
            _level.Visible = true;
        }
    }

    /// <summary>Whether the free place is closed to other players.</summary>
    public bool IsClosed
    {
        get => _sign.Icon == Icon.Lock;
        set
        {
            _sign.Icon = value ? Icon.Lock : Icon.Person;
            _sign.Color = value ? Theme.LineHigh : Theme.Line;
        }
    }

    /// <summary>Null shows a free place.</summary>
    public void Show(CharacterClassData? classData)
    {
        var isFree = classData is null;
        _emblem.SetCharacterIcon(classData);
        _sign.Visible = isFree;
        IsClosed = false;
        _tile.Fill = isFree ? Theme.Well : Theme.SlateHigh;
        _tile.FillBottom = isFree ? Theme.SlotLow : Theme.InkHigh;
        _tile.Border = isFree ? Theme.SlotLine : Theme.MenuLine;
    }
}

/// <summary>A guild's emblem as pixel art. That of the player's own guild is on a pennant.</summary>
public sealed class Emblem : Element
{
    const float ON_PENNANT = 64;

    readonly float _side;

    /// <param name="size">A multiple of <see cref="GuildEmblemColor.SIDE"/>.</param>
    public Emblem(Sprite? sprite = null, float size = 40) => (Sprite, _side, Size) = (sprite, size, (size, size));

    /// <summary>See <see cref="GuildEmblemColor.CreateEmblemSprite"/>.</summary>
    public Sprite? Sprite { get; set => Change(ref field, value); }

    public bool HasPennant { get; private init; }

    public static Emblem OnPennant(Sprite? sprite = null) => new(sprite, ON_PENNANT) { HasPennant = true, Size = (96, 132) };

    protected override float DrawOverflow => 6;

    protected override void Draw(Painter painter)
    {
        if (HasPennant) DrawPennant(painter);
        if (Sprite is null) return;
        var box = SKRect.Create(Box.MidX - _side / 2, HasPennant ? Box.Top + 21 : Box.MidY - _side / 2, _side, _side);
        painter.Border(Painter.Grow(box, 1), Theme.Void);
        painter.Sprite(Sprite, box, Color.White, isPixelArt: true);
    }

    void DrawPennant(Painter painter)
    {
        Cloth(new(6, 0), new(90, 0), new(90, 132), new(48, 111), new(6, 132), Theme.Void.Fade(.35f), 3);
        Cloth(new(6, 0), new(90, 0), new(90, 132), new(48, 111), new(6, 132), Theme.Hex(0xDDD0B2));
        Cloth(new(48, 0), new(90, 0), new(90, 132), new(48, 111), new(48, 0), Theme.Hex(0xAC9B7A, .45f));
        painter.Polygon([At(new(6, 114)), At(new(48, 96)), At(new(90, 114)), At(new(90, 120)), At(new(48, 102)), At(new(6, 120))], Theme.Hex(0xCF4F3C));
        painter.Fill(Box with { Bottom = Box.Top + 6 }, Theme.Hex(0xA77B56), Theme.Hex(0x6E4E39), 2);

        Vector2 At(Vector2 point) => point + new Vector2(Box.Left, Box.Top);

        void Cloth(Vector2 a, Vector2 b, Vector2 c, Vector2 d, Vector2 e, Color color, float shift = 0)
        {
            var by = new Vector2(shift);
            painter.Polygon([At(a + by), At(b + by), At(c + by), At(d + by), At(e + by)], color);
        }
    }
}
