using System.Numerics;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>A slot for an item or a skill, with its icon, rarity, texts and cooldown.</summary>
public class Slot : Control
{
    // Indexes in _texts
    const int CornerIndex = 0, CountIndex = 1, SecondsIndex = 2;

    /// <summary>Seconds for which the slot glows after a cooldown.</summary>
    const double GlowTime = 0.2;

    /// <summary>Seconds for which the slot is redrawn after a cooldown. Longer than the glow, so that none of it remains.</summary>
    const double GlowRedrawTime = 0.25;

    readonly TextBlock?[] _texts = new TextBlock?[3];

    double _coolingUntil;

    /// <summary>How long the whole cooldown takes.</summary>
    double _coolingTime;

    double _glowUntil;

    /// <summary>The remaining seconds as last drawn, and their text.</summary>
    int _secondsShown;
    string _seconds = "";

    public Slot(float size = 60)
    {
        Size = (size, size);
        Art = Add(new Picture { Name = "art" });
    }

    /// <summary>The icon of the item or skill.</summary>
    public Picture Art { get; }

    public Sprite? Sprite { get => Art.Sprite; set => Art.Sprite = value; }

    public bool IsEmpty => Art.Sprite is null || Art.Alpha <= 0;

    /// <summary>Whether the slot is for a skill. Skill icons have a background and fill the slot.</summary>
    public bool IsSkill
    {
        get;
        set
        {
            Set(ref field, value);
            CornerTextColor = value ? Theme.Bone : Theme.LevelText;
        }
    }

    /// <summary>The colour at the bottom of the slot; transparent for common items.</summary>
    public Color Rarity { get; set => Change(ref field, value); }

    /// <summary>The text at the top left: the level of an item, the key of a skill.</summary>
    public string CornerText { get; set => ChangeText(CornerIndex, ref field, value); } = "";
    public Color CornerTextColor { get; set => Change(ref field, value); } = Theme.LevelText;

    /// <summary>The text at the bottom right.</summary>
    public string Count { get; set => ChangeText(CountIndex, ref field, value); } = "";
    public Color CountColor { get; set => Change(ref field, value); } = Theme.Bone;

    /// <summary>An icon before the count, such as a heart before a companion's health.</summary>
    public Icon CountIcon { get; set => Change(ref field, value); }

    /// <summary>The icon that shows in an empty slot what belongs there.</summary>
    public Icon Sign { get; set => Change(ref field, value); }

    public bool IsSelected { get; set => Change(ref field, value); }

    /// <summary>Whether the icon is dimmed, because the item or skill cannot be used now.</summary>
    public bool IsDim { get; set => Tint(ref field, value); }

    /// <summary>Whether the icon is dimmed and grey, for example without enough mana.</summary>
    public bool IsGrey { get; set => Tint(ref field, value); }

    /// <summary>An icon over the art, such as a tick if claimed or a lock if locked.</summary>
    public Icon OverlayIcon { get; set => Change(ref field, value); }

    /// <summary>The border's colour without hover or selection; transparent for the default.</summary>
    public Color Edge { get; set => Change(ref field, value); }

    /// <summary>Whether the slot lies directly over the 3D scene, where it needs a shadow.</summary>
    public bool IsOnScene { get; set => Change(ref field, value); }

    /// <summary>The radius of the corners. Half of the slot's size makes it round.</summary>
    public float Corner
    {
        get;
        init
        {
            field = value;
            Art.Corner = value - 1;
        }
    } = Theme.Corner;

    bool IsRound => Corner > Theme.Corner;

    void Tint(ref bool field, bool value)
    {
        Change(ref field, value);
        Art.IsGrey = IsGrey;
        var strength = 1f;
        if (IsDim) strength = .38f;
        if (IsGrey) strength = .42f;
        Art.Color = Color.White.Fade(strength);
    }

    void ChangeText(int index, ref string field, string value)
    {
        _texts[index] = null;
        Change(ref field, value);
    }

    protected override void OnScale() => Array.Clear(_texts);

    /// <summary>Shades the slot for some seconds. The clear part grows clockwise until the cooldown ends.</summary>
    /// <param name="ofTotal">The length of the whole cooldown, if part of it has passed.</param>
    public void CoolDown(double seconds, double ofTotal = 0)
    {
        _coolingTime = Math.Max(ofTotal, seconds);
        _coolingUntil = Game.Clock.Now + seconds;
        _glowUntil = seconds > 0 ? _coolingUntil + GlowTime : 0;
        ShowCooling();
        Redraw();
    }

    void ShowCooling()
    {
        var left = _coolingUntil - Game.Clock.Now;
        if (left <= 0)
        {
            if (Game.Clock.Now < _glowUntil) Motion.RedrawFor(this, GlowRedrawTime);
            return;
        }
        // The edge of the shade goes once around the slot, so one redraw per pixel is enough.
        Motion.RedrawFor(this, left, Math.Clamp(_coolingTime / (4 * Width * Screen.Scale), 0, 0.1));
        Later(left, () => Motion.RedrawFor(this, GlowRedrawTime));
    }

    /// <summary>Resumes the animation of a cooldown when the slot is shown again.</summary>
    internal override void HandleOnChange()
    {
        base.HandleOnChange();
        if (IsOn) ShowCooling();
    }

    protected override Vector2 MeasureContent(Vector2 room) => new(60, 60);

    protected override void ArrangeContent(SKRect box)
    {
        var inset = IsSkill ? 1 : box.Width / 10;
        foreach (var child in VisibleChildren) child.ArrangeIn(child == Art ? SKRect.Inflate(box, -inset, -inset) : box);
    }

    protected override float DrawOverflow => IsOnScene ? Painter.OverflowOf(Shadow.Small) : 6;

    protected override void Draw(Painter painter)
    {
        if (IsOnScene) painter.DrawShadow(Box, Shadow.Small, Corner, .80f);
        painter.Fill(Box, Theme.Well, Theme.SlotLow, Corner);
        if (Rarity.A > 0 && !IsDim && !IsRound)
        {
            painter.Fill(new(Box.Left + 1, Box.Top + Box.Height / 4, Box.Right - 1, Box.Bottom - 1), Rarity.Transparent(), Rarity.Fade(.34f));
            painter.Fill(new(Box.Left + 1, Box.Bottom - 4, Box.Right - 1, Box.Bottom - 1), Rarity);
        }
        if (IsEmpty && Sign != Icon.None) painter.DrawIcon(Sign, SKRect.Inflate(Box, -Box.Width / 5, -Box.Width / 5), Theme.SlotIcon);
    }

    protected override void DrawOver(Painter painter)
    {
        // A skill's icon covers the rarity stripe from Draw.
        if (IsSkill && !IsRound && !IsDim) painter.Fill(new(Box.Left + 1, Box.Bottom - 4, Box.Right - 1, Box.Bottom - 1), Rarity);
        DrawCooldown(painter);
        DrawText(painter, CornerIndex, CornerText, Look.Value, Box.Left + 5, Box.Top + 1, Align.Start, IsDim ? Theme.Disabled : CornerTextColor);
        // The number needs a dark background over a skill's icon.
        if (IsSkill && Count != "")
            painter.Fill(new(Box.Right - 8 - 9 * Count.Length, Box.Bottom - 20, Box.Right - 1, Box.Bottom - 1), Theme.Void.Fade(.8f), 2);
        // Darkens the icon, so that the overlay icon stands out.
        if (OverlayIcon != Icon.None && !IsDim && !IsGrey)
            painter.Fill(SKRect.Inflate(Box, -1, -1), Theme.Void.Fade(.66f), Corner);
        painter.DrawIcon(OverlayIcon, SKRect.Inflate(Box, -Box.Width / 4, -Box.Width / 4), OverlayIcon == Icon.Check ? Theme.Good : Theme.Ash);
        DrawText(painter, CountIndex, Count, Look.Value, Box.Right - 4, Box.Bottom - 22, Align.End, CountColor);
        if (Count != "" && _texts[CountIndex] is { } count)
            painter.DrawIcon(CountIcon, SKRect.Create(Box.Right - 4 - count.Width - 13, Box.Bottom - 17, 12, 12), Theme.Bad);
        DrawBorder(painter);
    }

    void DrawBorder(Painter painter)
    {
        if (IsSelected)
        {
            painter.Border(Painter.Grow(Box, 1), Theme.Amber, Corner + 1, 2);
            return;
        }
        var usual = IsSkill ? Theme.SkillLine : Theme.SlotLine;
        var resting = Edge.A > 0 ? Edge : usual;
        painter.Border(Box, Color.Mix(resting, Theme.Bone, HoverStrength), Corner);
    }

    /// <summary>The strength of the hover highlight, from 0 to 1; always 0 if the slot takes no clicks.</summary>
    protected virtual float HoverStrength => this is IPointerClick ? Hover : 0;

    void DrawCooldown(Painter painter)
    {
        var now = Game.Clock.Now;
        if (now < _coolingUntil)
        {
            var left = _coolingUntil - now;
            var canvas = painter.Canvas;
            var saved = canvas.Save();
            if (IsRound) painter.ClipTo(Box, Corner);
            else canvas.ClipRect(painter.Pixels(Box));
            painter.ClockShade(Box, (float)(1 - left / _coolingTime), Theme.Void.Fade(.74f));
            canvas.RestoreToCount(saved);
            // 0 would look as if the skill were ready.
            var seconds = Math.Max(1, (int)Math.Round(left, MidpointRounding.AwayFromZero));
            if (seconds != _secondsShown)
            {
                _texts[SecondsIndex] = null;
                _seconds = seconds.ToString();
                _secondsShown = seconds;
            }
            DrawText(painter, SecondsIndex, _seconds, Look.Large, Box.MidX, Box.MidY - 12, Align.Centre, Theme.Bone);
        }
        else if (now < _glowUntil) painter.Glow(Box, Theme.Bone.Fade(.60f * (float)((_glowUntil - now) / GlowTime)));
    }

    void DrawText(Painter painter, int index, string text, Look look, float x, float y, Align align, Color color)
    {
        if (text == "") return;
        var block = _texts[index] ??= TextBlock.Of(text, look.OnScene, lines: 1, plain: true);
        painter.Text(block, x - align.LeadingSpace(block.Width), y, color);
    }
}
