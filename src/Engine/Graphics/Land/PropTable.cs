using System.Numerics;

namespace Talveria.Engine;

/// <summary>The static objects of a map, read from its table, with their models.</summary>
public sealed class PropTable
{
    /// <summary>Neighbouring props are copied into one mesh, so a few lines with a large model could use up the memory.</summary>
    const int MaxProps = 100_000, MaxVertices = 10_000_000;

    public enum Kind : byte { Model, Template, Grass, Decal }

    public readonly record struct Prop(Kind Kind, string Name, ModelAsset? Model, Vector3 Place, float Yaw, float Scale, Color? ColorA, Color? ColorB)
    {
        public Matrix4x4 World => Matrix4x4.CreateScale(Scale) * Matrix4x4.CreateRotationY(Yaw * (MathF.PI / 180)) * Matrix4x4.CreateTranslation(Place);

        /// <summary>The reach along each of the model's axes. Only for props with a model.</summary>
        internal Vector3 Extent => Vector3.Max(Vector3.Abs(Model!.Min), Vector3.Abs(Model.Max)) * Scale;

        /// <summary>The radius around its place that contains the model.</summary>
        public float Reach => Extent.Length();
    }

    public List<Prop> Props { get; private init; } = [];

    /// <summary>The bundle that contains the templates.</summary>
    internal Bundle SourceBundle { get; private init; } = null!;

    internal static PropTable Read(Bundle home, string text)
    {
        var props = new List<Prop>();
        var vertices = 0;
        foreach (var line in Table.Lines(text))
        {
            if (line.Length < 5) continue;
            var kind = (Kind)Math.Clamp((int)Table.Number(line[0]), 0, 3);
            var model = kind is Kind.Model or Kind.Grass ? Assets.Get<ModelAsset>(home, line[1]) : null;
            if (kind is Kind.Model or Kind.Grass && model is null) continue;
            vertices += model?.Parts.Sum(static part => part.Vertices.Length) ?? 0;
            if (props.Count == MaxProps || vertices > MaxVertices) throw new InvalidDataException("The map has too many props.");
            var scale = line.Length > 6 ? Table.Number(line[6]) : 1;
            props.Add(new(kind, line[1], model, new(Table.Number(line[2]), Table.Number(line[3]), Table.Number(line[4])),
                Table.Number(line.ElementAtOrDefault(5)), scale, ColorOf(line.ElementAtOrDefault(7)), ColorOf(line.ElementAtOrDefault(8))));
        }
        return new PropTable { Props = props, SourceBundle = home };
    }

    static Color? ColorOf(string? text) => Color.TryParse(text, out var color) ? color : null;
}

/// <summary>The fixed lamps of a map. Their light on the ground is part of the ground file.</summary>
public sealed class LampTable
{
    /// <summary>Every vertex of every prop loops over all lamps.</summary>
    const int MaxLamps = 1000;

    internal (Vector3 Place, Vector3 Color, float Reach)[] Lamps { get; private init; } = [];

    internal static LampTable Read(string text)
    {
        var lamps = new List<(Vector3 Place, Vector3 Color, float Reach)>();
        foreach (var line in Table.Lines(text))
        {
            if (line.Length < 8) continue;
            var numbers = Array.ConvertAll(line, Table.Number);
            var place = new Vector3(numbers[0], numbers[1], numbers[2]);
            var color = new Vector3(numbers[3], numbers[4], numbers[5]);
            var strength = numbers[6];
            lamps.Add((place, color * strength, Math.Max(0.1f, numbers[7])));
        }
        if (lamps.Count > MaxLamps) throw new InvalidDataException("The map has too many lamps.");
        return new() { Lamps = [.. lamps] };
    }

    /// <summary>The light on a surface that never moves.</summary>
    internal Vector3 On(Vector3 place, Vector3 normal)
    {
        var sum = Vector3.Zero;
        foreach (var (lamp, color, reach) in Lamps)
        {
            if (Vector3.DistanceSquared(lamp, place) >= reach * reach) continue;
            sum += Lamp.LightOf(lamp, color, reach, place) * (0.35f + 0.65f * Math.Max(0, Vector3.Dot(normal, Vector3.Normalize(lamp - place))));
        }
        return sum;
    }

    /// <summary>The light on a moving model, whatever the direction of its surfaces.</summary>
    internal Vector3 LightAt(Vector3 place)
    {
        var sum = Vector3.Zero;
        foreach (var (lamp, color, reach) in Lamps) sum += Lamp.LightOf(lamp, color, reach, place);
        return sum;
    }
}
