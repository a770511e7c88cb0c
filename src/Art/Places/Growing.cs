using System.Numerics;

namespace Talveria.Art.Places;

/// <summary>Lets things grow where the plan leaves room: woods, meadows, reeds along the shore.</summary>
sealed class Growing
{
    // What stands is kept by square tiles of the map, so that neighbours are found without a walk through all of it.
    const int Tile = 8, Tiles = Land.Size / Tile;

    // Tufts are counted in square chunks of the land. This is the number of cells along the edge of one.
    const int Chunk = 16;

    // The most tufts of one kind in a chunk.
    const int TuftsInChunk = 40;

    readonly Plan _plan;
    readonly Land _land;
    readonly Random _random;
    readonly List<Spot>[] _tiles = [.. Enumerable.Range(0, Tiles * Tiles).Select(_ => new List<Spot>())];
    readonly List<Spot> _standing = [];
    readonly Dictionary<(string Thing, int X, int Z), int> _tufts = [];

    Growing(Plan plan, Land land)
    {
        _plan = plan;
        _land = land;
        // Any number does that differs between maps and stays the same from run to run.
        _random = new Random(plan.Name.Length * 7919 + plan.Name[0]);
        foreach (var spot in plan.Spots)
            Plant(spot);
    }

    public static List<Spot> Grow(Plan plan, Land land)
    {
        var growing = new Growing(plan, land);
        // A view has no cliffs.
        IEnumerable<Spot> crags = plan.Eye is null ? growing.Crags() : [];
        // What the plan wants in one place comes first, before the rest of the map fills up.
        var growths = plan.Growths.OrderBy(growth => growth.Ring is null);
        return [.. crags, .. growths.SelectMany(growing.Sow)];
    }

    // A pattern smears on steep ground, so every cliff is faced with rocks.
    IEnumerable<Spot> Crags()
    {
        for (var z = 1; z < Land.Size - 1; z++)
        {
            for (var x = 1; x < Land.Size - 1; x++)
            {
                var at = new Vector2(x + .2f + .6f * _random.NextSingle(), z + .2f + .6f * _random.NextSingle());
                if (_land.Grade(x, z) < Cells.Steep || _land.HeightAt(at) < .2f
                    || Around(at).Any(other => Vector2.Distance(other.At, at) < 1.45f))
                    continue;
                var kind = _random.Next(3) == 0 ? "MossyCrag" : "Crag";
                var crag = new Spot(kind, at, 360 * _random.NextSingle()) { Scale = .8f + .45f * _random.NextSingle() };
                Plant(crag);
                yield return crag;
            }
        }
    }

    IEnumerable<Spot> Sow(Growth growth)
    {
        var left = growth.Count;
        for (var tries = growth.Count * 12; tries > 0 && left > 0; tries--)
        {
            var at = Pick(growth);
            if (!Suits(growth.Where, at))
                continue;
            // Grass stands in clumps, trees alone.
            for (var i = 0; i < growth.Clump && left > 0; i++)
            {
                var spot = Seed(growth, at);
                at += new Vector2(_random.NextSingle() - .5f, _random.NextSingle() - .5f) * 1.7f;
                if (!HasRoom(spot, Thing.All[spot.Thing], isWild: growth.Ring is null))
                    continue;
                left--;
                Plant(spot);
                if (Thing.All[spot.Thing].IsGrass)
                    _tufts[ChunkOf(spot)] = _tufts.GetValueOrDefault(ChunkOf(spot)) + 1;
                yield return spot;
            }
        }
    }

    Vector2 Pick(Growth growth)
    {
        if (growth.Ring is { } ring)
            return Within(ring);
        if (growth.Where == "foot")
            return BesideSomething();
        return new Vector2(_random.NextSingle(), _random.NextSingle()) * Land.Size;
    }

    Vector2 Within(Disc ring)
    {
        var innerRadius = ring.Value;
        var (sin, cos) = MathF.SinCos(_random.NextSingle() * MathF.Tau);
        return ring.At + new Vector2(sin, cos) * Noise.Lerp(innerRadius, ring.Radius, MathF.Sqrt(_random.NextSingle()));
    }

    // Grass, flowers and pebbles gather where something stands.
    Vector2 BesideSomething()
    {
        var spot = _standing[_random.Next(_standing.Count)];
        var way = _random.NextSingle() * MathF.Tau;
        return spot.At + new Vector2(MathF.Sin(way), MathF.Cos(way)) * (Thing.All[spot.Thing].Reach * spot.Scale + .3f + _random.NextSingle());
    }

    // Trees lean with the wind, which blows along +x; grass and stones may look anywhere.
    Spot Seed(Growth growth, Vector2 at) =>
        new(growth.Thing, at, Thing.All[growth.Thing].Leans ? 180 + 60 * (_random.NextSingle() - .5f) : 360 * _random.NextSingle())
        {
            Scale = Noise.Lerp(growth.Small, growth.Large, _random.NextSingle()),
            A = growth.Colors[_random.Next(growth.Colors.Length)],
        };

    bool Suits(string where, Vector2 at)
    {
        if (at.X < 1 || at.Y < 1 || at.X > Land.Size - 1 || at.Y > Land.Size - 1)
            return false;
        var i = (int)at.Y * Land.Side + (int)at.X;
        var wood = _land.Random(at.X, at.Y, 23, 20) + .4f * _land.Random(at.X, at.Y, 7, 21);
        var toCreek = _land.Creek[i];
        var grade = _land.Grade((int)at.X, (int)at.Y);
        if (where == "shore")
            return _land.HeightAt(at) is > Land.Water - .22f and < Land.Water + .2f;
        if (_land.HeightAt(at) < -.2f)
            return false;
        var crops = _plan.Crops.Any(field => field.Holds(at));
        return !crops && where switch
        {
            "wood" => wood > .1f && grade < .8f,
            "meadow" => wood < .05f && grade < .5f,
            "bank" => toCreek is > 1 and < 5 && grade < .5f,
            "verge" => _land.Path[i] is > .3f and < 2.2f || _land.Street[i] is > .6f and < 2.2f,
            "cliff" => grade > .35f,
            "edge" => _land.ToCliff(at.X, at.Y) < 5 && grade < .8f,
            "ring" or "foot" or "any" => grade < .6f,
            _ => throw new FormatException($"nothing grows in \"{where}\""),
        };
    }

    bool HasRoom(Spot spot, Thing thing, bool isWild)
    {
        // Nothing may stand right before the eye of a view, and nothing need stand where it doesn't see.
        if (_plan.Eye is { } eye)
        {
            if (Vector2.Distance(new Vector2(eye.Position.X, eye.Position.Z), spot.At) < 11)
                return false;
            if (!eye.Sees(spot.At, thing.IsGrass ? 90 : 180))
                return false;
        }
        if (spot.At.X < 1 || spot.At.Y < 1 || spot.At.X > Land.Size - 1 || spot.At.Y > Land.Size - 1)
            return false;
        return thing.IsGrass ? HasRoomForTuft(spot, isWild) : HasRoomToStand(spot, thing, isWild);
    }

    bool HasRoomForTuft(Spot spot, bool isWild)
    {
        if (IsBare(spot.At, isWild) || _tufts.GetValueOrDefault(ChunkOf(spot)) >= TuftsInChunk)
            return false;
        return !Around(spot.At).Any(other => Thing.All[other.Thing].Distance(other, spot.At) < .15f);
    }

    static (string Thing, int X, int Z) ChunkOf(Spot spot) => (spot.Thing, (int)spot.At.X / Chunk, (int)spot.At.Y / Chunk);

    // Where no grass grows. What a plan strews itself may also stand on slabs and patches.
    bool IsBare(Vector2 at, bool isWild)
    {
        var i = (int)at.Y * Land.Side + (int)at.X;
        if (_land.Path[i] < .3f || _land.Street[i] < .6f || IsInSquare(at, .8f))
            return true;
        if (_land.ToCliff(at.X, at.Y) < -12)
            return true;
        if (!isWild)
            return false;
        return _land.ToSlab(at) < .5f || _plan.Patches.Any(patch => patch.IsBarren && Vector2.Distance(patch.At, at) < patch.Radius);
    }

    bool HasRoomToStand(Spot spot, Thing thing, bool isWild)
    {
        var at = spot.At;
        var i = (int)at.Y * Land.Side + (int)at.X;
        var room = thing.Shade * spot.Scale;
        if (_land.Path[i] <= room * .8f + .5f || _land.Street[i] <= room + .6f || IsInSquare(at, room + 1))
            return false;
        // A crown hides what lies behind its trunk, up on the screen, so no path may lie there.
        var behind = at + (thing.Leans && _plan.Eye is null ? new Vector2(-1.8f, 1.8f) : default);
        var j = Math.Min(Land.Size, (int)behind.Y) * Land.Side + Math.Max(0, (int)behind.X);
        if (_land.Path[j] <= .5f || _land.Street[j] <= .5f)
            return false;
        if (_land.HeightAt(at) <= Land.Water || _land.ToSlab(at) <= room + 1)
            return false;
        if (isWild && _plan.Clearings.Concat(_plan.Rooms).Any(clearing => Vector2.Distance(clearing.At, at) <= room + clearing.Radius))
            return false;
        // Behind what is not low, people cannot be clicked, so it stays further from marks.
        if (_plan.Marks.Any(mark => Vector2.Distance(mark.At, at) <= room + MathF.Max(mark.Radius, thing.IsLow ? 2 : 6)))
            return false;
        return Around(at).All(other => IsApart(other, at, room * (isWild ? .75f : .5f)));
    }

    bool IsInSquare(Vector2 at, float margin) => _plan.Squares.Any(square => Vector2.Distance(square.At, at) < square.Radius + margin);

    static bool IsApart(Spot other, Vector2 at, float room)
    {
        var thing = Thing.All[other.Thing];
        return thing.IsGrass || thing.Distance(other, at) > room && Vector2.Distance(other.At, at) > thing.Shade * .6f * other.Scale + room;
    }

    IEnumerable<Spot> Around(Vector2 at)
    {
        var px = (int)at.X / Tile;
        var pz = (int)at.Y / Tile;
        for (var z = Math.Max(0, pz - 1); z <= Math.Min(Tiles - 1, pz + 1); z++)
        {
            for (var x = Math.Max(0, px - 1); x <= Math.Min(Tiles - 1, px + 1); x++)
            {
                foreach (var spot in _tiles[z * Tiles + x])
                    yield return spot;
            }
        }
    }

    void Plant(Spot spot)
    {
        if (Thing.All[spot.Thing].Blocks)
            _standing.Add(spot);
        // Around looks one tile further, so only a thing larger than a tile must stand in several.
        var beyond = MathF.Max(0, Thing.All[spot.Thing].Reach * spot.Scale - Tile / 2);
        for (var z = (int)(spot.At.Y - beyond) / Tile; z <= (int)(spot.At.Y + beyond) / Tile; z++)
        {
            for (var x = (int)(spot.At.X - beyond) / Tile; x <= (int)(spot.At.X + beyond) / Tile; x++)
                _tiles[z * Tiles + x].Add(spot);
        }
    }
}
