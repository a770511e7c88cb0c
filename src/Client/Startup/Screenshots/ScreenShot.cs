using System.Numerics;

namespace Talveria.Client.Startup;

/// <summary>
/// A tool for those who make icons: at the key C it pictures each child of <see cref="Parent"/> by itself on a clear ground,
/// or without a parent whatever its camera sees.
/// </summary>
/// <param name="camera">A camera that draws into a picture of its own.</param>
public sealed class ScreenShot(Camera camera) : Component
{
    /// <param name="File">The name of the item's model.</param>
    sealed record SimpleItemData(byte Type, ushort Index, string File);

    /// <summary>The type of helms. The other pieces have the next ones, in the order of <see cref="s_armour"/>.</summary>
    const int FIRST_ARMOUR = 7;

    static readonly string[] s_armour = ["Helm", "Armor", "Pant", "Glove", "Boot"];

    /// <summary>From where a model is seen: its front, a little from the side and from above.</summary>
    static readonly Vector3 s_side = Vector3.Normalize(new(0.45f, 0.35f, 1));

    readonly OrderedDictionary<ushort, SimpleItemData> _items = [];
    Node[] _models = [];

    public Node? Parent { get; init; }

    /// <summary>Pictures are named as their models are, not after items.</summary>
    public bool Monster { get; init; }

    protected override void OnCreate()
    {
        // Still pictures need no more frames.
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
        // Items with a newer model are in a list of their own, with the gender for which it is made.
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
        // Here 0 is female, unlike in the data of a class.
        return $"{piece}_{(gender != 0 ? "Male" : "Female")}_{index}";
    }

    /// <summary>Reads a list line by line. Without it, or from a damaged line on, pictures have the names of their models.</summary>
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

    /// <param name="name">The name of the file; empty for one made of the time.</param>
    IEnumerator<Wait> CaptureSimple(string name)
    {
        name = name == "" ? $"Screenshot_.{Game.Clock.Now:0.00}" : Path.GetFileName(name);
        // A frame is drawn after its routines have run, so its picture is there in the next.
        yield return Wait.EndOfFrame;
        yield return Wait.Frame;
        var folder = Directory.CreateDirectory(Path.Combine(DataFolder.Path!, "ScreenShots")).FullName;
        camera.Picture!.Save(Path.Combine(folder, name + ".png"));
        Log.Write($"ScreenShot: {name}");
    }

    /// <summary>Moves the camera so far from a thing that it fills the picture, be it a ring or a giant.</summary>
    void Aim(Node thing)
    {
        if (thing.GetBelow<Model>() is not { } model) return;
        var (centre, radius) = model.Bounds;
        if (radius <= 0) return;
        var distance = radius / MathF.Sin(float.DegreesToRadians(camera.Field / 2));
        camera.Node.Position = centre + s_side * distance;
        camera.Near = distance / 10;
        camera.Far = distance * 2;
        camera.LookAt(centre);
    }
}
