namespace Talveria.Engine;

/// <summary>Finds the game's art: the folder "art" beside the program, or "build/art" in a parent folder.</summary>
public static class ArtFolder
{
    public static string? Path { get; } = Find(AppContext.BaseDirectory);

    public static string? Find(string start)
    {
        var beside = System.IO.Path.Combine(start, "art");
        if (Directory.Exists(beside)) return beside;
        for (var folder = new DirectoryInfo(start); folder is not null; folder = folder.Parent)
            if (System.IO.Path.Combine(folder.FullName, "build", "art") is var art && Directory.Exists(art)) return art;
        return null;
    }
}
