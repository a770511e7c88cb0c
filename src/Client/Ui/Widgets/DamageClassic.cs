using System.Globalization;
using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.World;

namespace Talveria.Client.Ui;

/// <summary>Shows rising damage numbers. The oldest is reused once it has faded, or when the server's limit is reached.</summary>
public sealed class DamageClassic : GameComponent
{
    const int DEFAULT_LIMIT = 30, MAX_LIMIT = 200;

    /// <summary>The gap between a number and the centre of its unit, so that the name stays readable.</summary>
    const float GAP = 54;

    /// <summary>The distance to the side for each unit of <see cref="DamageNumber.Move"/>.</summary>
    const float SCATTER = 6;

    /// <summary>Numbers closer than this, in cells, belong to one unit. They start below each other, so that they don't overlap.</summary>
    const float SAME_UNIT = 0.5f;

    // Oldest first.
    readonly List<DamageComponent> _numbers = [];
    int _limit = DEFAULT_LIMIT;

    [InGameplayScene(Dock.Scene)] static DamageClassic Numbers() => new();

    protected override void OnCreate()
    {
        Listen(AttackManager.OnDamageNumber, AddDamage);
        On(PacketCode.DAMAGE_SETTING, packet => SetLimit(Math.Clamp(packet.GetInt32(), 1, MAX_LIMIT)));
    }

    void SetLimit(int count)
    {
        _limit = count;
        while (_numbers.Count > count)
        {
            _numbers[0].Node.Destroy();
            _numbers.RemoveAt(0);
        }
    }

    void AddDamage(DamageNumber data)
    {
        var start = new Vector2(SideOf(data.Position) * (GAP + data.Move * SCATTER + DamageComponent.WidthOf(data) / 2), 0);
        foreach (var other in _numbers)
            if (other.Visible && Vector3.Distance(other.Data.Position, data.Position) < SAME_UNIT)
                start.Y = Math.Max(start.Y, other.Shift.Y + DamageComponent.HeightOf(data));
        // Even the lowest number must still rise to where the first one started.
        start.Y = Math.Min(start.Y, DamageComponent.RISE);
        var number = CreateOrReuse();
        _numbers.Add(number);
        number.SetDamage(data, start);
    }

    /// <summary>1 for the right or -1 for the left: away from the player's character, or, for that character, away from its target.</summary>
    static int SideOf(Vector3 place)
    {
        if (ViewportManager.Me is not { } me || Camera.Main is not { } camera) return 1;
        var isOwn = Vector3.Distance(place with { Y = me.Position.Y }, me.Position) < 0.01f;
        var other = isOwn ? ViewportManager.FindUnit(ViewportManager.Target) : me;
        return other is not null && camera.WorldToPixels(place).X >= camera.WorldToPixels(other.Position).X ? 1 : -1;
    }

    DamageComponent CreateOrReuse()
    {
        if (_numbers.Count == 0 || _numbers[0].Visible && _numbers.Count < _limit)
        {
            var made = new DamageComponent();
            Node.Add(made.Node);
            return made;
        }
        var oldest = _numbers[0];
        _numbers.RemoveAt(0);
        return oldest;
    }
}

/// <summary>A rising damage number or word. It is drawn once; rising and fading only change its layer.</summary>
public sealed class DamageComponent : WorldLabel
{
    /// <summary>How far a number rises on the screen.</summary>
    public const float RISE = 72;

    /// <summary>The lifetime of a number of size 1, in seconds. Larger ones stay longer.</summary>
    const float LIFE = 0.9f;

    /// <summary>The seconds at the end of its life in which a number fades out.</summary>
    const float FADE = 0.3f;

    /// <summary>A critical number starts enlarged by PUNCH_SCALE, and shrinks to its size within PUNCH seconds.</summary>
    const float PUNCH = 0.12f, PUNCH_SCALE = 1.4f;

    static readonly Look s_usual = Look.Damage with { IsStamped = true }, s_critical = Look.Critical with { IsStamped = true };
    static readonly Look s_word = s_usual with { Size = 18, Line = 21 };

    readonly Label[] _lines = [new(), new() { Alpha = 0.75f }, new() { Alpha = 0.5f }];
    Vector2 _start;
    double _born;

    public DamageComponent() : base(null!)
    {
        Follows = () => Data.Position;
        // Drawn above the name plates.
        Order++;
        Add(new Column { AlignChildren = Align.Centre, Children = _lines });
    }

    public DamageNumber Data { get; private set; }

    /// <summary>An estimate, because the width is needed before the layout.</summary>
    public static float WidthOf(DamageNumber data)
    {
        var letters = data.Word == DamageWord.None ? MyUtil.CheckNumberDigit(data.Damage) : 4;
        return LookOf(data).Size * 0.6f * letters;
    }

    public static float HeightOf(DamageNumber data) => LookOf(data).Line * (1 + data.RepeatCount);

    static Look LookOf(DamageNumber data)
    {
        if (data.Word != DamageWord.None) return s_word;
        return data.Size > 1 ? s_critical : s_usual;
    }

    public void SetDamage(DamageNumber data, Vector2 start)
    {
        Data = data;
        _start = start;
        _born = Game.Clock.Now;
        Visible = true;
        string text = data.Word switch
        {
            DamageWord.None => data.Damage.ToString(CultureInfo.InvariantCulture),
            DamageWord.Resist => T("Resisted"),
            DamageWord.Block => T("Blocked"),
            DamageWord.Parry => T("Parried"),
            DamageWord.Absorb => T("Absorbed"),
            DamageWord.Avoid => T("Avoided"),
            _ => T("Miss"),
        };
        for (var i = 0; i < _lines.Length; i++)
        {
            _lines[i].Visible = i <= data.RepeatCount;
            if (_lines[i].Visible)
            {
                _lines[i].Look = LookOf(data);
                _lines[i].Color = data.Color;
                _lines[i].Text = text;
            }
        }
        OnUpdate();
    }

    protected override void OnUpdate()
    {
        var age = (float)(Game.Clock.Now - _born);
        var life = LIFE * Data.Size;
        var left = 1 - Math.Min(1, age / life);
        Shift = _start - new Vector2(0, RISE * (1 - left * left));
        Alpha = Math.Clamp((life - age) / FADE, 0, 1);
        Scale = Data.Size > 1 ? float.Lerp(PUNCH_SCALE, 1, Math.Min(1, age / PUNCH)) : 1;
        Visible = age < life;
    }
}
