using System.Text;

namespace Talveria.Client.Foundation;

// Rich text tags
public static partial class EngineExtensions
{
    public static string SetColor(this string text, Color color) => $"<color=#{color.RgbaHex}>{text}</color>";

    /// <param name="size">In percent of the normal size.</param>
    public static string SetSize(this string text, int size) => $"<size={size}%>{text}</size>";

    public static string SetColor(this Caption text, Color color) => text.ToString().SetColor(color);

    /// <summary>Appends coloured text. The alpha of the colour is ignored.</summary>
    public static StringBuilder AppendColor(this StringBuilder builder, string text, ColorOrId color) =>
        builder.Append("<color=#").Append(color.Color.RgbHex).Append('>').Append(text).Append("</color>");

    public static StringBuilder AppendLineColor(this StringBuilder builder, string text, Color color) => builder.AppendColor(text, color).Append('\n');
    public static StringBuilder AppendTextId(this StringBuilder builder, Caption text) => builder.Append(text.ToString()).Append('\n');
    public static StringBuilder AppendTextIdColor(this StringBuilder builder, Caption text, Color color) => builder.AppendColor(text, color).Append('\n');

    /// <summary>Makes a player-chosen name safe for rich text: shortened, on one line, with its tags escaped.</summary>
    public static string ToSafeName(this string name) => Markup.Escape(TextBlock.Truncate(name, 32).ReplaceLineEndings(" "));

    public static string SanitizeIsLetterOrDigit(this string text) => string.Concat(text.Where(char.IsLetterOrDigit));
}
