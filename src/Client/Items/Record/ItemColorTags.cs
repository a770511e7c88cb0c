namespace Talveria.Client.Items;

/// <summary>Formats texts in a colour of <see cref="ItemColorType"/>.</summary>
public static class ItemColorTags
{
    public static string SetColorID(this string text, int id) => $"<color=#{ItemColorType.GetColorString(id)}>{text}</color>";
    public static string SetColorID(this Caption text, int id) => text.ToString().SetColorID(id);
}
