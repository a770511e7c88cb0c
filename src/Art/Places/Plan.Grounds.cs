using System.Numerics;
using static Talveria.Art.Models.RecipeReader;

namespace Talveria.Art.Places;

/// <summary>The terrain around a map's slabs.</summary>
public enum Surroundings { Land, Sea, Abyss }

/// <summary>A level rectangle of ground. A colour replaces that of its material.</summary>
public sealed record Slab(Vector2 From, Vector2 To, int Material, string? Color)
{
    public float Distance(Vector2 point) => Vector2.Distance(point, Vector2.Clamp(point, From, To));
}

/// <summary>Things that the game moves or hides together. Their positions are relative to the group, and they don't close any cells.</summary>
/// <param name="Spot">The position of the group. Its Thing is the component that moves or hides it.</param>
/// <param name="Properties">The component's properties, as "name=value".</param>
public sealed record Group(Spot Spot, string[] Properties, List<Spot> Things);

/// <summary>Reads the words that only a few maps need.</summary>
partial class Plan
{
    public Surroundings Surroundings { get; private set; }

    /// <summary>The distance of the cliffs from the middle of the map. They keep players away from its edge, so that nobody sees beyond it.</summary>
    public float Bounds { get; private set; } = 98;

    /// <summary>How much higher the ground is beside paths and rooms.</summary>
    public float Banks { get; private set; }

    /// <summary>An effect that follows the player, such as snowfall.</summary>
    public string? AmbientEffect { get; private set; }

    public List<Slab> Slabs { get; } = [];
    public List<Group> Groups { get; } = [];

    Group? _group;

    // What "put", "row" and "arc" add between "group" and "end" belongs to the group.
    List<Spot> CurrentSpots => _group?.Things ?? Spots;

    void ReadRareWord(string[] words)
    {
        switch (words[0])
        {
            case "around": Surroundings = Enum.Parse<Surroundings>(words[1], ignoreCase: true); break;
            case "bounds": Bounds = Number(words[1]); break;
            case "banks": Banks = Number(words[1]); break;
            case "drift": AmbientEffect = words[1]; break;
            case "slab": Slabs.Add(new Slab(Place(words[2]), Place(words[3]), Material(words[1]), words.ElementAtOrDefault(4))); break;
            case "arc": CurrentSpots.AddRange(Arc(words)); break;
            case "group": Groups.Add(_group = new Group(new Spot(words[1], Place(words[2]), Number(words[3])), words[4..], [])); break;
            case "end": _group = null; break;
            default: throw new FormatException("unknown word");
        }
    }

    // "arc Rampart 4 128,128 54 5 175": things every 4 cells along an arc around a point, from one bearing to the other, facing outwards.
    IEnumerable<Spot> Arc(string[] words)
    {
        var middle = Place(words[3]);
        var radius = Number(words[4]);
        var from = Number(words[5]) + _turn;
        var to = Number(words[6]) + _turn;
        var count = (int)MathF.Ceiling(float.DegreesToRadians(to - from) * radius / Number(words[2]));
        for (var i = 0; i < count; i++)
        {
            var yaw = float.Lerp(from, to, (i + .5f) / count);
            var (sin, cos) = MathF.SinCos(float.DegreesToRadians(yaw));
            yield return Options(new Spot(words[1], middle + radius * new Vector2(sin, cos), yaw), words);
        }
    }
}
