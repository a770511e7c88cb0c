using System.Buffers.Binary;
using System.Numerics;
using Talveria.Art.Models;
using static Talveria.Art.Places.Noise;

namespace Talveria.Art.Places;

/// <summary>The look of the ground: materials, tint, shade around things, and lamplight. Writes the .ground file.</summary>
sealed class Surface
{
    // The bytes before the first corner, and those of each corner.
    const int Header = 12, Record = 16;

    readonly Plan _plan;
    readonly Land _land;
    readonly Weather _weather;

    // The ambient occlusion of each corner by things around it, from 0 (dark) to 1 (open).
    readonly float[] _open = new float[Land.Side * Land.Side];
    readonly Vector3[] _lamplight = new Vector3[Land.Side * Land.Side];

    // The materials of patches and slabs, weighted by how much of each corner they cover.
    readonly Vector4[] _patched = new Vector4[Land.Side * Land.Side];

    // How the colours of patches and slabs differ from those of their materials, with the same weights.
    readonly Vector3[] _dyed = new Vector3[Land.Side * Land.Side];

    public Surface(Plan plan, Land land, Weather weather, IReadOnlyList<Spot> spots, IReadOnlyList<Lamp> lamps)
    {
        _plan = plan;
        _land = land;
        _weather = weather;
        Array.Fill(_open, 1);
        foreach (var patch in plan.Patches)
            Lay(patch);
        foreach (var slab in plan.Slabs)
            Lay(slab);
        foreach (var spot in spots)
            Darken(spot, Thing.All[spot.Thing]);
        foreach (var lamp in lamps)
            Light(lamp);
    }

    public byte[] Write()
    {
        var bytes = new byte[Header + Land.Side * Land.Side * Record];
        "GRND"u8.CopyTo(bytes);
        BinaryPrimitives.WriteInt32LittleEndian(bytes.AsSpan(4), Land.Size);
        BinaryPrimitives.WriteSingleLittleEndian(bytes.AsSpan(8), Land.Water);
        Parallel.For(0, Land.Side, z =>
        {
            for (var x = 0; x < Land.Side; x++)
                Write(bytes.AsSpan(Header + (z * Land.Side + x) * Record, Record), x, z);
        });
        return bytes;
    }

    // docs/formats.md lists the fields of a record and their units.
    void Write(Span<byte> record, int x, int z)
    {
        var i = z * Land.Side + x;
        var weights = Weights(x, z);
        var tint = Tint(x, z, weights);
        BinaryPrimitives.WriteSingleLittleEndian(record, _land.Height[i]);

        var earth = Byte(weights.Y);
        var third = Byte(weights.Z);
        var fourth = Byte(weights.W);
        // The first material gets the remainder, so that the sum is 255 despite rounding.
        record[4] = (byte)Math.Max(0, 255 - earth - third - fourth);
        record[5] = earth;
        record[6] = third;
        record[7] = fourth;
        record[8] = Byte(tint.X / 2);
        record[9] = Byte(tint.Y / 2);
        record[10] = Byte(tint.Z / 2);
        record[11] = Byte(_open[i]);
        var lamp = _lamplight[i];
        record[12] = Byte(lamp.X / 2);
        record[13] = Byte(lamp.Y / 2);
        record[14] = Byte(lamp.Z / 2);
        record[15] = Byte((Land.Water - _land.Height[i]) * 64 / 255);
    }

    /// <summary>The ground's colour without the patterns of its materials.</summary>
    public Vector3 Color(int x, int z)
    {
        var weights = Weights(x, z);
        var colors = _weather.Materials;
        return (colors[0] * weights.X + colors[1] * weights.Y + colors[2] * weights.Z + colors[3] * weights.W)
            * Tint(x, z, weights) * _open[z * Land.Side + x];
    }

    /// <summary>The weights of the four materials at a corner. Their sum is 1.</summary>
    public Vector4 Weights(int x, int z)
    {
        var patched = _patched[z * Land.Side + x] * OffRoad(x, z);
        return Natural(x, z) * (1 - Vector4.Dot(patched, Vector4.One)) + patched;
    }

    /// <summary>The light that lamps throw on the ground.</summary>
    public Vector3 Lamplight(int x, int z) => _lamplight[z * Land.Side + x];

    // 0 on roads and at the water, which no patch covers, and 1 elsewhere.
    float OffRoad(int x, int z)
    {
        var i = z * Land.Side + x;
        return SmoothStep(MathF.Min(_land.PathDistance[i], _land.StreetDistance[i]) / 1.2f + .5f) * SmoothStep((_land.Height[i] - Land.Water) / .3f);
    }

    (Vector4 Material, Vector3 Dye) Coat(int material, string? color)
    {
        var dye = color is null ? Vector3.Zero : Palette.Linear(color) / _weather.Materials[material] - Vector3.One;
        return (Vector4.Zero.WithElement(material, 1), dye);
    }

    void Lay(Slab slab)
    {
        var (material, dye) = Coat(slab.Material, slab.Color);
        foreach (var (i, point) in Around((slab.From + slab.To) / 2, Vector2.Distance(slab.From, slab.To) / 2))
        {
            if (slab.Distance(point) > 0)
                continue;
            _patched[i] = material;
            _dyed[i] = dye;
        }
    }

    void Lay(Patch patch)
    {
        var (material, dye) = Coat(patch.Material, patch.Color);
        foreach (var (i, point) in Around(patch.Position, patch.Radius * 1.4f + 6))
        {
            // Patches are stretched along x, the direction of the wind.
            var distance = ((point - patch.Position) * new Vector2(.8f, 1.08f)).Length();
            var fray = MathF.Min(patch.Radius * 1.3f, 5) * (_land.Random(point.X, point.Y, 3.4f, 37) + .5f * _land.Random(point.X, point.Y, 1.5f, 38));
            var cover = SmoothStep((patch.Radius + fray - distance) / 3.2f + .5f);
            _patched[i] = Vector4.Lerp(_patched[i], material, cover);
            _dyed[i] = Vector3.Lerp(_dyed[i], dye, DyeCover(cover));
        }
    }

    // How far a layer replaces the colour underneath where it covers part of a corner. All materials of a corner share one tint,
    // so the tint changes before the material does. Otherwise, the colour underneath would also dye the edge of the layer.
    static float DyeCover(float cover) => MathF.Min(1, 2 * cover);

    Vector4 Natural(int x, int z)
    {
        var i = z * Land.Side + x;
        var point = new Vector2(x, z);
        var n = _land.Random(x, z, 2, 30);
        var slope = 1 - _land.Normal(x, z).Y;

        var shore = SmoothStep((Land.Water + .39f - _land.Height[i] + .15f * n) / .26f);
        // In some places, the bank of a creek is wider.
        var bank = SmoothStep((1.3f + 5 * _land.Random(x, z, 7, 39) - _land.CreekDistance[i]) / 1.6f + .5f);
        shore = MathF.Max(shore, bank * SmoothStep(_land.PathDistance[i]) * SmoothStep(_land.StreetDistance[i]));
        if (_plan.Dunes > 0)
        {
            var dune = _land.Random(x * .45f, z, 9, 34) + .3f * _land.Random(x, z, 4, 35) + _plan.Dunes - .5f;
            shore = MathF.Max(shore, SmoothStep(dune / .09f) * Unswept(i, point));
        }
        var rock = SmoothStep((slope - _weather.MinRockSlope) / .10f) * (1 - shore);
        var earth = .95f * Math.Clamp(.5f - _land.PathDistance[i] / 1.2f + .5f * n, 0, 1);
        if (_plan.Crops.Any(field => field.Contains(point)))
            earth = .8f;

        if (!_weather.HasPaving)
        {
            earth *= (1 - rock) * (1 - shore) * _weather.PathStrength;
            return new Vector4(1 - earth - rock - shore, earth, rock, shore);
        }

        // The third material is paving here instead of rock, so slopes are earth.
        var paving = Math.Clamp(.5f - _land.StreetDistance[i] / .9f + .7f * n, 0, 1);
        var rim = Math.Clamp(1.3f - MathF.Abs(_land.StreetDistance[i] - .9f) / .8f, 0, 1);
        foreach (var square in _plan.Squares)
        {
            var distance = Vector2.Distance(point, square.Position) + 1.6f * (_land.Random(x, z, 3, 31) + .5f);
            paving = MathF.Max(paving, Math.Clamp(1 - (distance - square.Radius) / 1.6f, 0, 1));
            rim = MathF.Max(rim, Math.Clamp(1 - MathF.Abs(distance - square.Radius - 1.2f) / 1.2f, 0, 1));
        }
        paving *= 1 - shore;
        earth = MathF.Min(MathF.Max(MathF.Max(earth, rock * .8f), rim * .7f), 1) * (1 - shore) * (1 - paving);
        return new Vector4(1 - paving - earth - shore, earth, paving, shore);
    }

    // 0 on streets and squares, which stay free of drifting sand, and 1 elsewhere.
    float Unswept(int i, Vector2 point) =>
        SmoothStep(_plan.Squares.Aggregate(_land.StreetDistance[i], (least, square) =>
            MathF.Min(least, Vector2.Distance(point, square.Position) - square.Radius)) / 1.5f + .5f);

    Vector3 Tint(int x, int z, Vector4 weights)
    {
        var i = z * Land.Side + x;
        var paving = _weather.HasPaving ? weights.Z : 0;
        var value = .84f + .28f * (_land.Random(x, z, 5, 32) + .5f) + .06f * Math.Clamp(_land.Height[i], -1, 3);
        var warm = _land.Random(x, z, 8, 33) + .5f;
        var tint = new Vector3(Lerp(.91f, 1.10f, warm), 1, Lerp(1.07f, .93f, warm)) * value;

        // Large areas have a mood: grass is pale and dry or dark and lush, snow is fresh or hard.
        var broad = _land.Random(x, z, 11, 40) + .35f * _land.Random(x, z, 3.5f, 41);
        var (pale, deep) = _weather.PatchTints;
        var mood = (pale - Vector3.One) * SmoothStep((broad - .08f) / .12f) + (deep - Vector3.One) * SmoothStep((-broad - .1f) / .12f);
        var dye = _dyed[i] * (1 - DyeCover(1 - OffRoad(x, z)));
        // Moods affect only the first material outside patches. A backdrop has none, so that its colour is even up to the horizon.
        var moody = _plan.BackdropCamera is null ? weights.X * (1 - Vector4.Dot(_patched[i], Vector4.One)) : 0;
        tint *= Vector3.One + dye + mood * moody;
        return Vector3.Lerp(tint, new Vector3(1 + .2f * _land.Random(x, z, 5, 32)), paving);
    }

    void Darken(Spot spot, Thing thing)
    {
        if (thing.Shade == 0)
            return;
        var shade = thing.Shade * spot.Scale;
        foreach (var (i, point) in Around(spot.Position, thing.Reach * spot.Scale + shade))
        {
            var distance = Math.Clamp(thing.Distance(spot, point) / shade, 0, 1);
            _open[i] *= 1 - .5f * MathF.Pow(1 - distance, 1.5f);
        }
    }

    void Light(Lamp lamp)
    {
        foreach (var (i, point) in Around(new Vector2(lamp.Position.X, lamp.Position.Z), lamp.Reach))
        {
            var toLamp = lamp.Position - new Vector3(point.X, _land.Height[i], point.Y);
            var distance = toLamp.Length();
            if (distance >= lamp.Reach)
                continue;
            var facing = MathF.Max(0, Vector3.Dot(_land.Normal((int)point.X, (int)point.Y), toLamp / distance));
            _lamplight[i] += lamp.Color * (lamp.Strength * (1 - distance / lamp.Reach) * (1 - distance / lamp.Reach) * (.35f + .65f * facing));
        }
    }

    static IEnumerable<(int, Vector2)> Around(Vector2 at, float reach)
    {
        for (var z = Math.Max(0, (int)(at.Y - reach)); z <= Math.Min(Land.Size, at.Y + reach + 1); z++)
        {
            for (var x = Math.Max(0, (int)(at.X - reach)); x <= Math.Min(Land.Size, at.X + reach + 1); x++)
                yield return (z * Land.Side + x, new Vector2(x, z));
        }
    }

    static byte Byte(float part) => (byte)Math.Clamp(MathF.Round(part * 255), 0, 255);
}
