using System.Numerics;
using SkiaSharp;
using Talveria.Client.Map;
using Talveria.Client.World;

namespace Talveria.Client.Ui;

/// <summary>Draws a unit's <see cref="Name3D"/>, from the bottom up: health, name, guild, markers and speech bubble.</summary>
public sealed class NamePlate : WorldLabel
{
    /// <summary>Added for riders, because the mounts are taller than <see cref="Name3D"/> assumes.</summary>
    static readonly Vector3 s_riding = new(0, .3f, 0);

    /// <summary>Added for players who sit on the ground, and on a chair.</summary>
    static readonly Vector3 s_sitting = new(0, -.65f, 0), s_onChair = new(0, -.4f, 0);

    /// <summary>The outline is wide enough to read a yellow name on a yellow background.</summary>
    static readonly Look s_name = Look.Value with { Line = 18, Halo = 1.75f }, s_guild = Look.Text with { Line = 18, Halo = 1.75f };

    /// <summary>Caches the letters of a single-coloured name, because each change of health or speech redraws it.</summary>
    static readonly Look s_plainName = s_name with { IsStamped = true };

    readonly Name3D _plate;
    readonly Label _name, _guild;
    readonly Picture _element, _emblem;
    readonly Bar _health;
    readonly Sign _target, _quest;
    readonly SpeechBubble _speech = new();

    /// <summary>Registers the plates of units and gates.</summary>
    [RunAtStart]
    static void Init()
    {
        Name3D.MakeNamePlate = static plate => new NamePlate(plate).Node;
        GateObject.MakeNamePlate = static gate => new GatePlate(gate).Node;
    }

    /// <summary>The monster type that the boss bar shows. It has no plate, which would repeat name and health.</summary>
    public static ushort? Boss { get; set; }

    static Vector3? PositionOf(Name3D plate) => plate.ToFollow switch
    {
        WorldCreature creature when creature.CreatureId == Boss => null,
        WorldPlayer { State: PlayerState.Sit } => plate.Node.Position + s_sitting,
        WorldPlayer { State: PlayerState.SitChair } => plate.Node.Position + s_onChair,
        WorldPlayer player when player.IsMount() => plate.Node.Position + s_riding,
        _ => plate.Node.Position,
    };

    public NamePlate(Name3D plate) : base(() => PositionOf(plate))
    {
        _plate = plate;
        AvoidsOverlap = true;
        // Some space above hats and helmets.
        Shift = new(0, -6);
        Foot = () => plate.ToFollow.NullIfDestroyed()?.Position;
        LabelledNode = () => plate.ToFollow.NullIfDestroyed()?.Node;
        StackedLabel = plate.Node.Add(_speech);
        Add(new Column
        {
            AlignChildren = Align.Centre,
            Children =
            [
                _quest = new Sign(33) { Top = Theme.SlateHigh, Bottom = Theme.Ink, Edge = Theme.Amber, Icon = Icon.Exclamation },
                _target = new Sign(18) { Edge = Theme.Void },
                new Row { Gap = 6, Children = [_emblem = new Picture { IsPixelArt = true }, _guild = Line(s_guild)] },
                new Row { Gap = 6, Children = [_element = new Picture { Size = (18, 18), Corner = Theme.Corner }, _name = Line(s_name)] },
                new Column { Padding = (0, 3, 0, 0), Children = [_health = new Bar(BarFill.Health, 6) { Width = 90 }] },
            ],
        });
    }

    /// <summary>The size of an emblem, at which each of its cells covers whole pixels. Otherwise some lines would vanish.</summary>
    static float EmblemSide => MathF.Max(2, MathF.Round(2 * Screen.Scale)) * GuildEmblemColor.SIDE / Screen.Scale;

    protected override void OnScale()
    {
        base.OnScale();
        Show();
    }

    static Label Line(Look look) => new() { Look = look, IsPlainText = true, Lines = 1 };

    protected override void OnCreate()
    {
        Listen(_plate.OnChange, Show);
        Listen(ViewportManager.OnTarget, _ => ShowTarget());
    }

    protected override void OnEnable() => Show();

    void Show()
    {
        _name.Visible = _plate.IsNameShown && _plate.Name != "";
        _name.Text = _plate.Name;
        (_name.Color, _name.BottomColor) = ColorsOfName();
        _name.Look = _name.Color == _name.BottomColor ? s_plainName : s_name;

        // A team is shown in the guild's line, even if the name is hidden, to tell friend from foe.
        var isTeam = _plate.GuildInfo is null;
        _guild.Visible = _plate.Guild != "" && (_plate.IsNameShown || isTeam);
        _guild.Text = _plate.Guild;
        _guild.Color = _plate.GuildColor == Color.White ? Theme.GuildLine : Color.Mix(_plate.GuildColor, Theme.Bone, .35f);
        _emblem.Sprite = _plate.TeamEmblem is { } team ? GuildEmblemColor.CreateEmblemSprite(team) : _plate.GuildInfo?.EmblemSprite;
        _emblem.Visible = _guild.Visible && _emblem.Sprite is not null;
        _emblem.Size = (EmblemSide, EmblemSide);

        _element.Sprite = ElementBadge.Get(_plate.ElementalAttribute);
        _element.Visible = _name.Visible && _element.Sprite is not null;

        // Set before Visible, because only a visible bar is animated.
        _health.Value = _plate.HP / 100f;
        _health.Visible = _plate.IsHPShown;
        _quest.Visible = _plate.IsQuestMarkerShown;
        _speech.Say(_plate.Dialog);
        ShowTarget();
    }

    void ShowTarget()
    {
        var isTarget = _plate.ToFollow is { } unit && unit.ID == ViewportManager.Target;
        if (isTarget) _target.Top = _target.Bottom = ViewportManager.ColorOfTarget(_plate.ToFollow!);
        _target.Visible = isTarget;
        var isMe = _plate.ToFollow is { IsMe: true };
        ProtectsUnit = isMe || _plate.ToFollow is { Type: WorldObjectType.Creature };
        HasPriority = isTarget || isMe || _plate.Dialog != "" || _plate.IsQuestMarkerShown;
    }

    /// <summary>Replaces a white name colour from the server by that of monsters, party members or others.</summary>
    (Color, Color) ColorsOfName()
    {
        if (_plate.NameColor != (Color.White, Color.White)) return _plate.NameColor;
        var color = _plate.ToFollow switch
        {
            { Type: WorldObjectType.Creature } => Theme.MonsterName,
            { } unit when WorldCallbacks.IsPartyMember(unit.ID) => Theme.PartyName,
            _ => Theme.Bone,
        };
        return (color, color);
    }

    /// <summary>A marker above the name: a lozenge, optionally with an icon.</summary>
    sealed class Sign : Element
    {
        public Sign(float size) => Size = (size, size + 3);

        public Color Top { get; set => Change(ref field, value); }
        public Color Bottom { get; set => Change(ref field, value); }
        public Color Edge { get; init; }
        public Icon Icon { get; init; }

        protected override void Draw(Painter painter)
        {
            var middle = new Vector2(Box.MidX, Box.Top + Box.Width / 2);
            painter.Lozenge(middle, Box.Width - 2, Top, Bottom, Edge, 1.5f);
            painter.DrawIcon(Icon, SKRect.Create(middle.X - 9, middle.Y - 9, 18, 18), Edge);
        }
    }

    /// <summary>The unit's speech. Its tip points to the unit even if the bubble has moved aside.</summary>
    internal sealed class SpeechBubble : WorldLabel
    {
        const int MAX_LINES = 4;
        const float TIP = 6, TIP_STEP = 24;

        readonly Label _text = new() { IsPlainText = true, Lines = MAX_LINES, TextAlign = Align.Centre };
        float _tip;

        // The bubble is positioned on top of the unit's plate, as its StackedLabel.
        public SpeechBubble() : base(static () => null)
        {
            AvoidsOverlap = true;
            HasPriority = true;
            AvoidsUnits = true;
            MaxWidth = 264;
            Padding = (12, 6, 12, 6 + TIP);
            Add(_text);
            Visible = false;
        }

        public void Say(string text)
        {
            _text.Text = text;
            Visible = text != "";
        }

        protected override void OnLateUpdate()
        {
            var limit = Math.Max(0, Extent.X / 2 - TIP * 3);
            var tip = Math.Clamp(-SidewaysShift, -limit, limit);
            // The tip ignores small changes, because each move redraws the bubble's lower edge.
            if (Math.Abs(tip - _tip) < TIP_STEP) return;
            _tip = tip;
            Redraw(Box with { Top = Box.Bottom - TIP * 2 - 2 });
        }

        protected override void Draw(Painter painter)
        {
            var box = Box with { Bottom = Box.Bottom - TIP };
            var tip = box.MidX + _tip;
            painter.Lozenge(new(tip, box.Bottom - 1), TIP * 2, Theme.Tip, Theme.Tip, Theme.SkillLine);
            painter.Fill(box, Theme.Tip, Theme.WindowCorner);
            painter.Border(box, Theme.SkillLine, Theme.WindowCorner);
            painter.Fill(new(tip - TIP + 1, box.Bottom - 3, tip + TIP - 1, box.Bottom), Theme.Tip);
        }
    }

    sealed class GatePlate : WorldLabel
    {
        readonly GateObject _gate;
        readonly Label _name;

        public GatePlate(GateObject gate) : base(static () => null)
        {
            _gate = gate;
            AvoidsOverlap = true;
            LabelledNode = () => gate.Node;
            // The parent marks the position of the gate's name.
            Follows = () => Node.Parent!.Position;
            _name = Add(new Label { Look = Look.Value.OnScene, Lines = 1 });
        }

        protected override void OnCreate()
        {
            Listen(_gate.OnChange, Show);
            Show();
        }

        void Show() => _name.Text = _gate.Name;
    }
}
