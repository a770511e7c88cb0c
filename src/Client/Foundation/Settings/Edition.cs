namespace Talveria.Client.Foundation;

/// <summary>Which edition of the game this is, as far as the foundation cares. The start sets it before anything is read.</summary>
public static class Edition
{
    const string USUAL = "Reach";

    static Edition() => Game.OnRestart(static () => Name = USUAL);

    /// <summary>Names the files and defaults that belong to one edition only; "" has none.</summary>
    public static string Name { get; set; } = USUAL;

    public static string ProductName { get; set; } = "Talveria Reach";
}
