using System.Text;

namespace Talveria.Client.Foundation;

/// <summary>A colour, given directly or by its id in the palette.</summary>
public readonly record struct ColorOrId(Color Color)
{
    public static implicit operator ColorOrId(Color color) => new(color);
    public static implicit operator ColorOrId(int id) => new(DatabaseManager.GetColor(id));
}

/// <summary>A shared builder for longer texts. Take the result out before other code can use the builder.</summary>
public static class StringBuilderManager
{
    static readonly StringBuilder s_builder = new();

    public static void Append(string text) => s_builder.Append(text);
    public static void AppendLine() => s_builder.Append('\n');
    public static void AppendFormat(string format, params ReadOnlySpan<object?> values) => s_builder.Append(MyUtil.BuildString(format, values));
    public static void AppendColor(string text, ColorOrId color) => s_builder.AppendColor(text, color);
    public static void AppendFormatColor(string format, ColorOrId color, params ReadOnlySpan<object?> values) =>
        AppendColor(MyUtil.BuildString(format, values), color);

    /// <param name="size">In percent of the normal size.</param>
    public static void AppendFormatColorSize(string format, ColorOrId color, int size, params ReadOnlySpan<object?> values) =>
        AppendColor(MyUtil.BuildString(format, values).SetSize(size), color);

    public static void Clear() => s_builder.Clear();
    public static bool IsEmpty() => s_builder.Length == 0;

    public static string ToString(bool autoClean)
    {
        var text = s_builder.ToString();
        if (autoClean) Clear();
        return text;
    }
}
