/*
 * Renders the sheet to image files and loads its item and skill pictures. Write restarts the game
 * for each size, adds a new sheet and saves it after a few steps. Item and Skill both go through
 * Find, which keeps each atlas it reads.
 */
namespace Talveria.Client.Ui;

partial class ControlSheet
{
    /// <summary>
    /// A null entry records a missing file, so the disk is checked once for each bundle.
    /// </summary>
    static readonly Dictionary<string, SpriteAtlas?> s_atlases = [];

    /// <summary>Saves images of the sheet for three screen sizes, without a window.</summary>
    public static void Write(string folder)
    {
        Directory.CreateDirectory(folder);
        foreach (var (width, height) in new[] { (1280, 720), (1920, 1080), (2560, 1440) })
        {
            Game.Restart();
            using var device = new BitmapDevice(width, height);
            Screen.Resize(width, height);
            Screen.Device = device;
            Game.Root.Add(new ControlSheet());
            for (var i = 0; i < 4; i++) Game.Step(0.1);
            device.Save(Path.Combine(folder, $"controls-{width}x{height}.png"), Color.Black);
            // Detached before the using disposes of the device at the end of the loop body.
            Screen.Device = null;
        }
        Game.Restart();
    }

    static Sprite? Item(int group, int index) => Find($"icon_item_v1_{group}", $"Atlas_{group}", $"Item_{group}_{index}");
    static Sprite? Skill(int id) => Find("icon_skill", "SkillsAtlas", $"{id}");

    /// <summary>Reads a sprite from the art folder, because the sheet runs without a server.</summary>
    static Sprite? Find(string bundle, string atlas, string sprite)
    {
        if (s_atlases.TryGetValue(bundle, out var known)) return known?.Find(sprite);
        var file = Path.Combine(ArtFolder.Path ?? "", bundle + ".zip");
        if (File.Exists(file)) known = SpriteAtlas.Read(new Bundle(bundle, File.ReadAllBytes(file)), atlas);
        s_atlases[bundle] = known;
        return known?.Find(sprite);
    }
}
