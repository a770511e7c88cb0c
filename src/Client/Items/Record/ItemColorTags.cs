namespace Talveria.Client.Items;

/// <summary>Texts in one of the colours of <see cref="ItemColorType"/>.</summary>
public static class ItemColorTags
{
    public static string SetColorID(this string text, int id) => $"<color=#{ItemColorType.GetColorString(id)}>{text}</color>";
    public static string SetColorID(this Caption text, int id) => text.ToString().SetColorID(id);
}
