using System.Numerics;

namespace Talveria.Client.Startup;

/// <summary>
/// A tool for making icons. The key C saves an image of each child of <see cref="Parent"/> on a transparent background, or,
/// without a parent, of what the camera sees.
/// </summary>
/// <param name="camera">A camera that renders to a texture.</param>
public sealed class ScreenShot(Camera camera) : Component
{
    /// <param name="File">The name of the item's model.</param>
    sealed record SimpleItemData(byte Type, ushort Index, string File);

    /// <summary>The item type of helms. The other pieces have the next types, in the order of <see cref="s_armour"/>.</summary>
    const int FIRST_ARMOUR = 7;

    static readonly string[] s_armour = ["Helm", "Armor", "Pant", "Glove", "Boot"];

    /// <summary>The direction from a model to the camera: in front, slightly to the side and above.</summary>
    static readonly Vector3 s_viewDirection = Vector3.Normalize(new(0.45f, 0.35f, 1));

    readonly OrderedDictionary<ushort, SimpleItemData> _items = [];
    Node[] _models = [];

    public Node? Parent { get; init; }

    /// <summary>Whether images are named after their models, not after items.</summary>
    public bool Monster { get; init; }

    protected override void OnCreate()
    {
        // Still images need no more frames.
        Window.FrameCap = 30;
        LoadItems();
        _models = [.. Parent?.Children ?? []];
        foreach (var model in _models) model.Active = false;
    }

    protected override void OnUpdate()
    {
        if (Game.Input.WasPressed(Key.C)) Capture();
    }

    public Routine Capture() => Run(Parent is null ? CaptureSimple("") : CaptureC());

    public string GetName(string name) =>
        !Monster && _items.Values.FirstOrDefault(item => item.File == name) is { } found ? $"Item_{found.Type}_{found.Index}" : name;

    void LoadItems()
    {
        // Items with a newer model are listed separately, with the gender that it is made for.
        var genders = new Dictionary<ushort, int>();
        Read("ItemNewModel.txt", line => genders[line.ReadItem()] = line.GetInt32());
        Read("Item.txt", line =>
        {
            var type = line.GetUInt8();
            var index = line.GetUInt16();
            var file = line.GetString();
            var key = GameDefines.ItemId(type, index);
            if (genders.TryGetValue(key, out var gender)) file = NameNewModel(type, index, gender);
            _items.Add(key, new(type, index, file));
        });
    }

    static string NameNewModel(byte type, ushort index, int gender)
    {
        if (s_armour.ElementAtOrDefault(type - FIRST_ARMOUR) is not { } piece) return $"Item_{type}_{index}";
        // In this list, 0 is female. In CharacterClassData, 0 is male.
        return $"{piece}_{(gender != 0 ? "Male" : "Female")}_{index}";
    }

    /// <summary>Reads a table up to its first damaged line. Images of items that are not read are named after their models.</summary>
    static void Read(string list, Action<LineReader> take)
    {
        if (DataFolder.Find(Path.Combine("Database", list)) is not { } path) return;
        try
        {
            foreach (var line in new FileReader(File.ReadAllText(path)).Lines) take(line);
        }
        catch (Exception e) { Log.Write($"{list} cannot be read to its end: {e.Message}"); }
    }

    IEnumerator<Wait> CaptureC()
    {
        foreach (var model in _models)
        {
            model.Active = true;
            Aim(model);
            yield return Wait.End(Run(CaptureSimple(GetName(model.Name))));
            model.Active = false;
        }
    }

    /// <param name="name">The file name; if empty, it is made from the game time.</param>
    IEnumerator<Wait> CaptureSimple(string name)
    {
        name = name == "" ? $"Screenshot_.{Game.Clock.Now:0.00}" : Path.GetFileName(name);
        // Waits until a whole frame is drawn, even if Capture is called between two.
        yield return Wait.EndOfFrame;
        yield return Wait.Frame;
        var folder = Directory.CreateDirectory(Path.Combine(DataFolder.Path!, "ScreenShots")).FullName;
        camera.Picture!.Save(Path.Combine(folder, name + ".png"));
        Log.Write($"ScreenShot: {name}");
    }

    /// <summary>Moves the camera so that a model of any size fills the image.</summary>
    void Aim(Node node)
    {
        if (node.GetBelow<Model>() is not { } model) return;
        var (centre, radius) = model.Bounds;
        if (radius <= 0) return;
        var distance = radius / MathF.Sin(float.DegreesToRadians(camera.Field / 2));
        camera.Node.Position = centre + s_viewDirection * distance;
        camera.Near = distance / 10;
        camera.Far = distance * 2;
        camera.LookAt(centre);
    }
}
