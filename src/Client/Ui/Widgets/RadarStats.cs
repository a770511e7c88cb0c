using Talveria.Client.World;

namespace Talveria.Client.Ui;

/// <summary>A radar chart of a character's five stats, with their names and values.</summary>
public sealed class RadarStats : Composite
{
    // Clockwise from the top.
    static readonly byte[] s_order =
        [CharacterStats.Strength, CharacterStats.Vitality, CharacterStats.Energy, CharacterStats.Leadership, CharacterStats.Agility];

    readonly int[] _stats = new int[5];
    int _min, _max = 3500;
    Radar _radar = null!;
    Label[] _radarStatsText = null!;

    protected override Element Layout()
    {
        _radarStatsText = [Value(), Value(), Value(), Value(), Value()];
        return new Stack
        {
            Size = (396, 366),
            Children =
            [
                _radar = new Radar(276) { Place = Place.At(60, 67) },
                Stat(CharacterStats.Strength, Corner.Top, 198, 16),
                Stat(CharacterStats.Vitality, Corner.TopRight, 396, 135),
                Stat(CharacterStats.Energy, Corner.Top, 279, 326),
                Stat(CharacterStats.Leadership, Corner.Top, 116, 326),
                Stat(CharacterStats.Agility, Corner.TopLeft, 0, 135),
            ],
        };

        static Label Value() => new("-") { Look = Look.Strong };

        Column Stat(int id, Corner corner, float x, float y) => new()
        {
            AlignChildren = corner switch { Corner.Top => Align.Centre, Corner.TopLeft => Align.Start, _ => Align.End },
            Gap = -3,
            Place = Place.On(Corner.TopLeft, corner, x, y),
            TakesPointer = true,
            With = [new UIToolTip(CharacterStats.GetStatDescription(id))],
            Children = [new Label(CharacterStats.GetStatName(id)) { Look = Look.Quiet }, _radarStatsText[id]],
        };
    }

    /// <summary>Shows stats relative to the highest one. Only dark lords use the fifth, so for others it does not count as the lowest.</summary>
    public void Show(CharacterClassData classData, IReadOnlyList<int> stats)
    {
        var considered = stats.Take(classData.Id == CharacterClass.DarkLord ? 5 : 4);
        Initialize(stats, considered.Min(), Math.Max(1, stats.Max()), true);
    }

    /// <param name="updateText">Whether the numbers change too, not only the shape.</param>
    public void Initialize(IReadOnlyList<int> stats, int min, int max, bool updateText)
    {
        SetRange(min, max);
        for (var i = 0; i < 5; i++) Set(i, stats[i], updateText);
        ShowShape();
    }

    /// <summary>Changes a single stat. The game's own windows always set all five at once.</summary>
    public void UpdateValue(int id, int value, bool updateText)
    {
        Set(id, value, updateText);
        ShowShape();
    }

    public void SetRange(int min, int max)
    {
        _min = min;
        _max = max;
    }

    void Set(int id, int value, bool updateText)
    {
        _stats[id] = value;
        if (updateText) _radarStatsText[id].Text = value == 0 ? "-" : CurrencyConverter.ConvertToString(value);
    }

    /// <summary>The distance of a stat's corner from the centre, from 0 to 1. It is at least a quarter for a stat above 0.</summary>
    float ShareOf(byte id)
    {
        if (_stats[id] <= 0 || _max <= 0) return 0;
        var least = Math.Max(_min, _max / 4);
        return Math.Min(_max, Math.Max(_stats[id], least)) / (float)_max;
    }

    void ShowShape() => _radar.Values = [.. s_order.Select(ShareOf)];
}
