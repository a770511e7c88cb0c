using System.Globalization;
using System.Text.RegularExpressions;
using NCalc;

namespace Talveria.Client.Assets;

/// <summary>How a formula's value is rounded.</summary>
public enum FormulaRoundType { None, Floor, Ceil, Round }

/// <summary>Evaluates the formulas of the tables, and caches their values by level, even random ones.</summary>
public static partial class FormulaManager
{
    // Far longer than any real formula. The parser is recursive, so a huge one could overflow the stack.
    const int MAX_LENGTH = 1000;

    const ExpressionOptions OPTIONS = ExpressionOptions.IgnoreCaseAtBuiltInFunctions | ExpressionOptions.NoCache;

    static readonly Dictionary<(int Type, int Id, int Level), float> s_values = [];

    static FormulaManager() => Game.OnRestart(s_values.Clear);

    /// <summary>The value at a level; 0 if the formula is missing or invalid. Errors are reported on every call.</summary>
    public static float GetValue(int type, int id, int level, FormulaRoundType roundType, int roundDecimals)
    {
        if (!s_values.TryGetValue((type, id, level), out var value))
        {
            var formula = DatabaseManager.GetFormulaData(type, id);
            if (formula == "") return 0;
            try
            {
                s_values[(type, id, level)] = value = Evaluate(formula, level);
            }
            catch (Exception e)
            {
                Logger.LogException(e, sendPacket: true, $"type: {type} - id: {id} - level: {level}");
                return 0;
            }
        }
        return roundType switch
        {
            FormulaRoundType.Floor => MathF.Floor(value),
            FormulaRoundType.Ceil => MathF.Ceiling(value),
            FormulaRoundType.Round => Round(value, roundDecimals),
            _ => value,
        };
    }

    public static int GetValueInt(int type, int id, int level) => (int)GetValue(type, id, level, FormulaRoundType.Floor, 0);

    /// <summary>Evaluates a formula without the tables or the cache. Throws if it is invalid.</summary>
    public static float Evaluate(string formula, int level)
    {
        var text = MyUtil.Format(formula, level);
        if (text.Length > MAX_LENGTH) throw new FormatException("The formula is too long.");
        // Integers become floating-point numbers, because large products would overflow.
        var expression = new Expression(WholeNumber().Replace(text, "$0.0").Replace("^", "**"), OPTIONS)
        {
            Parameters = { ["PI"] = Math.PI, ["e"] = Math.E },
            Functions =
            {
                // The evaluator's own "round" requires the number of decimals.
                ["round"] = static values => Math.Round(ToDouble(values.Evaluate(0)), values.Count > 1 ? (int)ToDouble(values.Evaluate(1)) : 0),
                ["rnd"] = static values => Game.Random.NextDouble() * ToDouble(values.Evaluate(0)),
            },
        };
        var result = (float)ToDouble(expression.Evaluate());
        return float.IsFinite(result) ? result : throw new ArithmeticException("The result of the formula is not a finite number.");

        static double ToDouble(object? value) => Convert.ToDouble(value, CultureInfo.InvariantCulture);
    }

    [GeneratedRegex(@"(?<![\w.])\d+(?![\w.])")] private static partial Regex WholeNumber();

    // Rounds halves to even.
    static float Round(float value, int decimals)
    {
        var scale = Math.Pow(10, decimals);
        // Numbers this large have no decimals.
        return Math.Abs(value) >= 1e16 ? value : (float)(Math.Round(value * scale) / scale);
    }
}
