using System.Text;

namespace Talveria.Client.Foundation;

// Tags that the text renderer understands.
public static partial class EngineExtensions
{
    public static string SetColor(this string text, Color color) => $"<color=#{color.RgbaHex}>{text}</color>";

    /// <param name="size">In percent of the usual size.</param>
    public static string SetSize(this string text, int size) => $"<size={size}%>{text}</size>";

    public static string SetColor(this Caption text, Color color) => text.ToString().SetColor(color);

    /// <summary>Appends a text in a colour; its transparency is left to the label.</summary>
    public static StringBuilder AppendColor(this StringBuilder builder, string text, ColorOrId color) =>
        builder.Append("<color=#").Append(color.Color.RgbHex).Append('>').Append(text).Append("</color>");

    public static StringBuilder AppendLineColor(this StringBuilder builder, string text, Color color) => builder.AppendColor(text, color).Append('\n');
    public static StringBuilder AppendTextId(this StringBuilder builder, Caption text) => builder.Append(text.ToString()).Append('\n');
    public static StringBuilder AppendTextIdColor(this StringBuilder builder, Caption text, Color color) => builder.AppendColor(text, color).Append('\n');

    /// <summary>A name that a player chose, to stand in a text with tags: short, on one line, and with its own tags shown as they stand.</summary>
    public static string AsName(this string name) => Markup.Escape(TextBlock.Cut(name, 32).ReplaceLineEndings(" "));

    public static string SanitizeIsLetterOrDigit(this string text) => string.Concat(text.Where(char.IsLetterOrDigit));
}
