namespace Talveria.Client.Foundation;

/// <summary>The name of this edition of the game. It is set at start-up, before the text files are read.</summary>
public static class Edition
{
    const string STANDARD_NAME = "Reach";

    static Edition() => Game.OnRestart(static () => Name = STANDARD_NAME);

    /// <summary>Selects the text files that only this edition has; "" for none.</summary>
    public static string Name { get; set; } = STANDARD_NAME;

    /// <summary>Other editions change it here.</summary>
    public static string ProductName { get; set; } = "Talveria Reach";
}
