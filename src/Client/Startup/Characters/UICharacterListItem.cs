/*
 * Draws the rows of the character list, both those with a character and the empty ones. A
 * UICharacterListItem writes name and level once, when it is built; its Show is called on each
 * refresh to bring selection, state and map up to date. It passes the selection on to its
 * ClassTile, which recolours itself. EmptyCharacterRow shares the row height and DrawRow, and
 * paints its tile and text by hand at matching positions.
 */
using SkiaSharp;
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Startup;

/// <summary>A list row of a character: class icon, name, class, map or state, and level.</summary>
public sealed class UICharacterListItem : Toggle
{
    /// <summary>
    /// The list's view height and the empty rows are computed from this too.
    /// </summary>
    public const int HEIGHT = 99;

    readonly ClassTile _avatar;
    readonly Label _stateText;

    /// <summary>
    /// The state text stays blank until the first Show.
    /// </summary>
    public UICharacterListItem(CharacterListData character)
    {
        Character = character;
        Height = HEIGHT;
        Name = character.Name;
        Add(new Row
        {
            Padding = (18, 0),
            Gap = 15,
            Children =
            [
                _avatar = new ClassTile(character.ClassData),
                new Column
                {
                    Grow = 1,
                    Children =
                    [
                        new Label(character.Name) { Look = Look.Name, Lines = 1, IsPlainText = true },
                        _stateText = new Label { Look = Look.Quiet, Lines = 1 },
                    ],
                },
                new Label(character.Level.ToString()) { Look = Look.Large },
            ],
        });
    }

    public CharacterListData Character { get; }

    public void Show(bool isSelected)
    {
        // Set without notice, because Refresh is already applying a selection and Changed would
        // call Select again.
        SetSilently(isSelected);
        _avatar.IsSelected = isSelected;
        var stateText = Character.State switch
        {
            CharacterState.Deleted => T(1774, "Deleted"),
            CharacterState.TimeLocked or CharacterState.Locked => T(1768, "Locked"),
            CharacterState.Auctioned => T(2278, "On sale"),
            _ => default,
        };
        var hasStateText = !stateText.IsEmpty;
        // A state text replaces the map: "class, map" becomes "class, On sale". A disabled
        // character has neither, and the filter below then drops the empty part along with its
        // comma.
        var note = Character.State == CharacterState.Disabled ? "" : Character.MapName;
        if (hasStateText) note = stateText.SetColorID(ItemColorType.LOW_LEVEL);
        _stateText.Text = string.Join(", ", new[] { DatabaseManager.GetCharacterName(Character.ClassData), note }.Where(static part => part != ""));
        _avatar.Alpha = hasStateText ? 0.5f : 1;
        Interactable = Character.State != CharacterState.Disabled;
    }

    /// <summary>
    /// The marker in DrawOver sits on the left edge and reaches beyond the box. The list's left
    /// padding is also 12, which leaves room for it.
    /// </summary>
    protected override float DrawOverflow => 12;

    protected override void Draw(Painter painter) => DrawRow(painter, Box, Value, Hover);

    /// <summary>Draws the background of a row.</summary>
    internal static void DrawRow(Painter painter, SKRect box, bool isSelected, float hover)
    {
        // Selection wins over hover. The hover tint grows with its value: 0.5 gives an opacity of
        // 0.035.
        if (isSelected) painter.Fill(box, Theme.AmberLow.Fade(.22f), Theme.AmberLow.Transparent(), across: true);
        else if (hover > 0) painter.Fill(box, Theme.Bone.Fade(.07f * hover));
        painter.LineAcross(box.Left + 1, box.Right - 1, box.Bottom - 1, Theme.Line.Fade(.6f));
    }

    protected override void DrawOver(Painter painter)
    {
        if (Value) painter.Lozenge(new(Box.Left, Box.MidY), 19, Theme.Amber, Theme.Amber, Theme.Ink, 2);
    }
}

/// <summary>The icon of a class in a frame.</summary>
public sealed class ClassTile : Stack
{
    readonly Picture _emblem;

    public ClassTile(CharacterClassData classData, float size = 54)
    {
        Size = (size, size);
        // Two thirds of the tile: 36 for the default size of 54.
        _emblem = Add(new Picture { Size = (size * 2 / 3, size * 2 / 3), Place = Place.On(Corner.Centre) });
        _emblem.SetCharacterIcon(classData);
        // Runs the setter to give the emblem its first colour, so it has to come after _emblem is
        // assigned.
        IsSelected = false;
    }

    public bool IsSelected
    {
        get;
        set
        {
            field = value;
            _emblem.Color = value ? Theme.Amber : Theme.Ash;
            // The border colour is chosen in Draw, so a change needs a new drawing.
            Redraw();
        }
    }

    protected override void Draw(Painter painter)
    {
        painter.Fill(Box, Theme.Well, Theme.SlotLow, Theme.Corner);
        painter.Border(Box, IsSelected ? Theme.Amber : Theme.SlotLine, Theme.Corner);
    }
}

/// <summary>An empty row of the character list.</summary>
public sealed class EmptyCharacterRow : Pickable
{
    public EmptyCharacterRow() => Height = UICharacterListItem.HEIGHT;

    protected override void Draw(Painter painter)
    {
        UICharacterListItem.DrawRow(painter, Box, false, Hover);
        // Repeats the measures of a real row: padding 18 and a tile of 54, with 27 as its half. In
        // a row of 99 the tile runs from 22.5 to 76.5.
        var tile = SKRect.Create(Box.Left + 18, Box.MidY - 27, 54, 54);
        var color = Color.Mix(Theme.LineHigh, Theme.Bone, Hover);
        painter.Border(tile, Color.Mix(Theme.Line, Theme.LineHigh, Hover), Theme.Corner);
        // Taking 17 from each side of 54 leaves an icon of 20.
        painter.DrawIcon(Icon.Plus, SKRect.Inflate(tile, -17, -17), color);
        // The gap of 15 is that of a real row, so the text starts at 18 + 54 + 15 = 87, in line
        // with the names.
        painter.Text(T("Empty place"), Look.Hint.In(Color.Mix(Theme.Smoke, Theme.Bone, Hover)),
            new(tile.Right + 15, Box.Top, Box.Right, Box.Bottom), Align.Start);
    }
}
