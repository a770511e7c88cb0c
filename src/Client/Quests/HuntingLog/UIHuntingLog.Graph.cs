namespace Talveria.Client.Quests;

// The graph, which shows one value per day.
partial class UIHuntingLog
{
    public enum GraphTypeData { NORMAL_DAMAGE, ELEMENTAL_DAMAGE, HEAL_AMOUNT, MONSTERS_KILLS, EXP_GAINED }

    static readonly Color[] s_colors = [Theme.Amber, Theme.Teal, Theme.Good, Theme.Bad, Theme.Ancient];

    GraphTypeData _graphTypeData;

    /// <summary>The top of the y axis for a largest value: 100, 250, 500, 750, 1000, 2500 and so on.</summary>
    public static float ClosestPowerOfTen(float value)
    {
        // Not used for logs, whose values are never negative.
        if (value <= -1) return -1;
        if (value <= 100) return 100;
        for (var power = 1000.0; ; power *= 10)
        {
            for (var quarters = 1; quarters < 4; quarters++)
                if (power * quarters / 4 > value) return (float)(power * quarters / 4);
            if (value <= power) return (float)power;
        }
    }

    void OnClickToggleGraph(int id)
    {
        _graphTypeData = (GraphTypeData)id;
        UpdateGraphData();
    }

    void UpdateGraphData()
    {
        var type = _graphTypeData;
        var isTotal = _huntingShowAccumulatedToggle.Value;
        var drawn = _days.Take(_daysLastMap);
        var top = ClosestPowerOfTen(_days.Select(day => isTotal ? day.Totals[(int)type] : day.Rate(type)).DefaultIfEmpty().Max());
        _graph.Color = s_colors[(int)type];
        // Floats cannot store large round numbers exactly. The conversion to decimal rounds to seven digits and restores them.
        var roundTop = (double)(decimal)top;
        // The line uses whole numbers. Only the tooltips show the decimals of a rate.
        _graph.Show(drawn.Select(day => isTotal ? day.Totals[(int)type] : (long)day.Rate(type)), _days.Length, roundTop);
        _graph.SetToolTips(drawn.Select(day => day.IsNull ? "" : day.Text(type, isTotal)));
    }
}
