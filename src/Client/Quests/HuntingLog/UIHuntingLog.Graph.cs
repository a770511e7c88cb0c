namespace Talveria.Client.Quests;

// The graph, which shows one quantity day by day.
partial class UIHuntingLog
{
    public enum GraphTypeData { NORMAL_DAMAGE, ELEMENTAL_DAMAGE, HEAL_AMOUNT, MONSTERS_KILLS, EXP_GAINED }

    static readonly Color[] s_colors = [Theme.Amber, Theme.Teal, Theme.Good, Theme.Bad, Theme.Ancient];

    GraphTypeData _graphTypeData;

    /// <summary>The top of the graph for a largest value: 100, 250, 500, 750, 1000, 2500 and so on.</summary>
    public static float ClosestPowerOfTen(float value)
    {
        // No log holds such a value.
        if (value <= -1) return -1;
        if (!(value > 100)) return 100;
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
        // A float does not hold a large round number exactly. As a decimal it is round again.
        var roundTop = (double)(decimal)top;
        // The line is drawn through whole numbers. The decimals of a rate stand in its tooltip.
        _graph.Show(drawn.Select(day => isTotal ? day.Totals[(int)type] : (long)day.Rate(type)), _days.Length, roundTop);
        _graph.Explain(drawn.Select(day => day.IsNull ? "" : day.Text(type, isTotal)));
    }
}
