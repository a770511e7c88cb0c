using Talveria.Client.Startup;
using Talveria.Client.Ui;
using static Talveria.Client.World.GuildEmblemColor;

namespace Talveria.Client.Social;

partial class UIGuildCreate
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T(675, "Create a guild"), static window => new UIGuildCreate(window))
    {
        Kind = WindowKind.Dialog, DisconnectEvent = NetworkManager.OnDisconnect, With = [new NpcWindow()],
    };

    Rows<int> _emblem = null!;
    Rows<byte> _color = null!;
    TextField _nameInput = null!;
    Button _createButton = null!;

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Children =
        [
            new Row
            {
                Gap = 9,
                Children =
                [
                    new Card(_emblem = new(id => new UIGuildCreateEmblem(_fields, id, Paint) { Name = $"{id}" }) { Columns = SIDE })
                    {
                        Size = (259, 259), Padding = Theme.Gap,
                    },
                    // Colours can be selected only if Chosen is set.
                    _color = new(static id => new UIGuildCreateColor(id) { Name = $"{id}" }) { Columns = 2, Gap = 4, Grow = 1, Chosen = static _ => { } },
                ],
            },
            new Remark(Icon.Mouse, T("The left button paints, the right one erases.")),
            _nameInput = new TextField { Changed = _ => _nameInput.Clean(NameGenerator.ValidateName), Submitted = HandleClickCreate },
            Footer.ForDialog(window, _createButton = new Button(Icon.Pennant, T("Create")) { Kind = ButtonKind.Primary, Clicked = HandleClickCreate }),
        ],
    };

    /// <summary>Clears the emblem. The first time, also selects a colour, so that the first stroke is visible.</summary>
    void BeginPainting()
    {
        const byte WHITE = 3;

        Array.Clear(_fields);
        _emblem.Redraw();
        if (_emblem.Count > 0) return;
        // The grid begins with the top row, but the field indices with the bottom row.
        _emblem.Fill(Enumerable.Range(0, PIXEL_COUNT).Select(static cell => (SIDE - 1 - cell / SIDE) * SIDE + cell % SIDE));
        _color.Fill(Enumerable.Range(0, COLORS).Select(static id => (byte)id));
        _color.Select(WHITE);
    }

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        var form = UIGuildView.Sample(driver).Click("_createButton").Driver.Locate<UIGuildCreate>();
        foreach (var field in (int[])[3, 4, 9, 10, 11, 12, 13, 14, 16, 19, 20, 23, 24, 27, 28, 31, 35, 36, 51, 52, 59, 60]) form.Click($"_emblem/{field}");
        form.Click("_color/5");
        for (var field = 41; field < 47; field++) form.Click($"_emblem/{field}");
        return form.Type("_nameInput", "Keelhaulers");
    }
}

/// <summary>A field of the emblem. A click or a drag across it paints it.</summary>
sealed class UIGuildCreateEmblem : Element, IPointerOver, IPointerPress
{
    readonly byte[] _fields;
    readonly int _id;
    readonly Action<int, MouseButton, bool> _paint;
    bool _isHovered;

    /// <param name="paint">Called with the field, the button, and whether it was just pressed.</param>
    public UIGuildCreateEmblem(byte[] fields, int id, Action<int, MouseButton, bool> paint)
    {
        _fields = fields;
        _id = id;
        _paint = paint;
        Height = 247f / SIDE;
        TakesPointer = true;
    }

    void IPointerPress.OnPointerDown(PointerEvent e) => _paint(_id, e.Button, true);
    void IPointerPress.OnPointerUp(PointerEvent e) { }

    void IPointerOver.OnPointerEnter(PointerEvent e)
    {
        Change(ref _isHovered, true);
        Brush();
    }

    /// <summary>Paints again, so that the stroke continues from here even after a long pause on this field.</summary>
    void IPointerOver.OnPointerExit(PointerEvent e)
    {
        Change(ref _isHovered, false);
        Brush();
    }

    void Brush()
    {
        if (IsHeld(MouseButton.Right)) _paint(_id, MouseButton.Right, false);
        else if (IsHeld(MouseButton.Left)) _paint(_id, MouseButton.Left, false);

        // A press in this frame came after the pointer moved, so OnPointerDown handles it.
        static bool IsHeld(MouseButton button) => Game.Input.IsDown(button) && !Game.Input.WasPressed(button);
    }

    protected override void Draw(Painter painter)
    {
        // Empty fields form a chequerboard.
        var empty = (_id + _id / SIDE) % 2 == 0 ? Theme.SlotLow : Theme.InkHigh;
        painter.Fill(Box, _fields[_id] != 0 ? GetColor(_fields[_id]) : empty);
        if (_isHovered) painter.Border(Box, Theme.Bone, width: 2);
    }
}

/// <summary>A colour to paint with; the first one erases.</summary>
sealed class UIGuildCreateColor : Pickable
{
    public UIGuildCreateColor(byte id) => (Id, Height) = (id, 28.5f);

    protected override float DrawOverflow => 3;

    protected override void Draw(Painter painter)
    {
        painter.Fill(Box, Id == 0 ? Theme.Well : GetColor(Id), Theme.Corner);
        if (Id == 0) painter.DrawIcon(Icon.Close, Painter.Grow(Box, -6), Theme.Ash);
        painter.Border(Box, Color.Mix(Theme.LineHigh.Fade(.6f), Theme.Bone, HoverStrength), Theme.Corner);
        if (Value) painter.Border(Painter.Grow(Box, 3), Theme.Amber, Theme.Corner + 2, 2);
    }
}
