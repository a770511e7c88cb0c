/*
 * Shows the player's buffs as a grid of icons that grows from the bottom right corner, and lets
 * the player fold it away. Each change in BuffManager runs UpdateBuff, which hands every icon its
 * buff, or null to hide it. From then on an icon looks after itself: it redraws its time bar as
 * the time runs down, and builds its tooltip while hovered or pressed.
 */
using SkiaSharp;
using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Hud;

/// <summary>The buffs of the player's character, above the mana bar, with seven icons per row.</summary>
sealed class UIBuff : Panel
{
    const int BUFFS_PER_LINE = 7;
    const float STEP = UIBuffIcon.SIZE + Theme.Gap;

    [InGameplayScene(Dock.Buffs)] static UIBuff Part() => new();

    /// <summary>One icon per buff. Unused icons at the end are hidden and reused later.</summary>
    readonly List<UIBuffIcon> _icons = [];
    Stack _container = null!;
    Button _buttonArrow = null!;

    protected override Element Layout() => new Row
    {
        Gap = Theme.Gap,
        Children =
        [
            _buttonArrow = new Button(Icon.Right)
            {
                Kind = ButtonKind.Normal, Size = (18, 36), IconSize = 12, Align = Align.End, Clicked = OnClickStateButton,
            },
            _container = new Stack(),
        ],
    };

    protected override void OnCreate()
    {
        Listen(BuffManager.OnChange, UpdateBuff);
        UpdateBuff();
    }

    /// <summary>
    /// Icons are added but not removed, and an icon's place depends only on its index. The folded
    /// state is left alone, so new buffs do not unfold the grid.
    /// </summary>
    void UpdateBuff()
    {
        var buffs = BuffManager.Buffs;
        Visible = buffs.Count > 0;
        while (_icons.Count < buffs.Count)
        {
            var (line, column) = Math.DivRem(_icons.Count, BUFFS_PER_LINE);
            _icons.Add(_container.Add(new UIBuffIcon { Place = Place.On(Corner.BottomRight, column * STEP, line * STEP) }));
        }
        // This must run before the return below, so that the last buff's icon is cleared too.
        for (var i = 0; i < _icons.Count; i++) _icons[i].SetData(i < buffs.Count ? buffs[i] : null);
        // With no buffs, the size below would be negative.
        if (!Visible) return;
        var columns = Math.Min(buffs.Count, BUFFS_PER_LINE);
        // Rounds up: 9 buffs give (9 + 6) / 7 = 2 lines. The size then drops the gap after the
        // last icon.
        var lines = (buffs.Count + BUFFS_PER_LINE - 1) / BUFFS_PER_LINE;
        _container.Size = (columns * STEP - Theme.Gap, lines * STEP - Theme.Gap);
    }

    void OnClickStateButton()
    {
        _container.Visible = !_container.Visible;
        _buttonArrow.Icon = _container.Visible ? Icon.Right : Icon.Left;
    }

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        // Nine buffs fill one row of seven and begin a second.
        foreach (var id in (int[])[1, 2, 5, 7, 11, 17, 55, 63, 101]) driver.Command($"buff {id}");
        return driver.Locate<UIBuff>();
    }
}

/// <summary>The icon of a buff, with a bar for the remaining time and a tooltip.</summary>
sealed class UIBuffIcon : Slot
{
    public const float SIZE = 36;
    const int NAME_COLOR = 3, TIME_COLOR = 6;

    BuffData? _buff;
    /// <summary>
    /// The clock time before which OnUpdate skips the redraw.
    /// </summary>
    double _nextRedraw;

    public UIBuffIcon() : base(SIZE) => (IsSkill, IsOnScene) = (true, true);

    public void SetData(BuffData? buff)
    {
        Visible = buff is not null;
        // An unchanged buff keeps its tooltip and redraw time, although UpdateBuff calls this for
        // all icons on every change.
        if (buff == _buff) return;
        _buff = buff;
        _nextRedraw = 0;
        UIToolTipManager.Hide(this);
        if (buff is null) return;
        Art.SetBuffIcon(buff.IconId, buff.IconVersion);
        Redraw();
        // The pointer may still be on the icon, so the tooltip hidden above is opened again for
        // the new buff.
        OnStateChange();
    }

    protected override void OnUpdate()
    {
        // Buffs without a duration and buffs that have run out need no redraw. At scale 1, a buff
        // of 72 seconds is redrawn every 72 / 36 = 2 seconds.
        if (_buff is not { Duration: > 0, RemainTime: > 0 } buff || Game.Clock.Now < _nextRedraw) return;
        // One redraw per pixel of the bar is enough.
        _nextRedraw = Game.Clock.Now + buff.Duration / (SIZE * Screen.Scale);
        Redraw();
    }

    protected override void DrawOver(Painter painter)
    {
        base.DrawOver(painter);
        if (_buff is not { Duration: > 0 } buff) return;
        // The bar is 34 units wide, so half the time left fills 17. The remaining time is held at
        // zero or above, or the right edge would pass the left one.
        var bar = new SKRect(Box.Left + 1, Box.Bottom - 4, Box.Right - 1, Box.Bottom - 1);
        painter.Fill(bar, Theme.Void.Fade(.8f));
        painter.Fill(bar with { Right = bar.Left + bar.Width * (float)Math.Max(0, buff.RemainTime / buff.Duration) }, Theme.Bone);
    }

    protected override void OnStateChange()
    {
        if (_buff is not { } buff || !IsHovered && !IsPressed) UIToolTipManager.Hide(this);
        else UIToolTipManager.Display(this, () => (NameOf(buff), "", Describe(buff)));
    }

    static string NameOf(BuffData buff) =>
        LanguageManager.GetText(LanguageFile.BuffName, buff.Id, buff.Name).SetColor(DatabaseManager.GetColor(NAME_COLOR));

    static ToolTipText Describe(BuffData buff)
    {
        var lines = new ToolTipText();
        if (LanguageManager.GetText(LanguageFile.BuffDescription, buff.Id, buff.Description) is { Length: > 0 } description)
            lines.Line(buff.Parameters.Length > 0 ? CurrencyConverter.Fill(description, buff.Parameters) : description);
        foreach (var (id, color, value, type) in buff.Attributes)
        {
            // A value that is not an int is cast to float, and the same value is passed for both
            // amounts.
            var line = value is int whole
                ? ItemToolTipManager.BuildAttribute(id, whole, whole, type)
                : ItemToolTipManager.BuildAttribute(id, (float)value, (float)value, type);
            if (line != "") lines.Line(line, color);
        }
        if (buff.Level > 0) lines.Line(T(1357, "Strength {0}", buff.Level), Theme.Amber);
        // Rounds up, so 0.2 seconds still reads as 1. At zero or less, the line is left out.
        var left = (long)Math.Ceiling(buff.RemainTime);
        if (left > 0) lines.Line(T(212, "Ends in {0}", Durations.Left(left)), TIME_COLOR);
        return lines;
    }
}
