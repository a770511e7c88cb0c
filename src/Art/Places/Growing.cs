using System.Numerics;

namespace Talveria.Art.Places;

/// <summary>Scatters plants, stones and other small things over a map.</summary>
sealed class Growing
{
    // Spots are stored by square tiles of the map, so that a search for neighbours doesn't have to check all of them.
    const int Tile = 8, Tiles = Land.Size / Tile;

    // Cells along the edge of a chunk. The tufts of grass in each chunk are limited.
    const int Chunk = 16;

    // The most tufts of one kind in a chunk, because each one costs triangles.
    const int TuftsInChunk = 40;

    readonly Plan _plan;
    readonly Land _land;
    readonly Random _random;
    readonly List<Spot>[] _tiles = [.. Enumerable.Range(0, Tiles * Tiles).Select(_ => new List<Spot>())];
    readonly List<Spot> _obstacles = [];
    readonly Dictionary<(string Thing, int X, int Z), int> _tufts = [];

    Growing(Plan plan, Land land)
    {
        _plan = plan;
        _land = land;
        // Not string.GetHashCode, which changes from run to run.
        _random = new Random(plan.Name.Length * 7919 + plan.Name[0]);
        foreach (var spot in plan.Spots)
            Plant(spot);
    }

    public static List<Spot> Grow(Plan plan, Land land)
    {
        var growing = new Growing(plan, land);
        // Backdrops have no cliffs.
        IEnumerable<Spot> crags = plan.BackdropCamera is null ? growing.Crags() : [];
        // Things for a given ring go first, before random ones take up the space.
        var growths = plan.Growths.OrderBy(growth => growth.Ring is null);
        return [.. crags, .. growths.SelectMany(growing.Sow)];
    }

    // Covers cliffs with rocks, because the ground's texture is stretched on steep slopes.
    IEnumerable<Spot> Crags()
    {
        for (var z = 1; z < Land.Size - 1; z++)
        {
            for (var x = 1; x < Land.Size - 1; x++)
            {
                var at = new Vector2(x + .2f + .6f * _random.NextSingle(), z + .2f + .6f * _random.NextSingle());
                if (_land.Grade(x, z) < Cells.Steep || _land.HeightAt(at) < .2f
                    || Around(at).Any(other => Vector2.Distance(other.Position, at) < 1.45f))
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
            // Each thing of a clump is placed near the last one.
            for (var i = 0; i < growth.ClumpSize && left > 0; i++)
            {
                var spot = MakeSpot(growth, at);
                at += new Vector2(_random.NextSingle() - .5f, _random.NextSingle() - .5f) * 1.7f;
                if (!HasRoom(spot, Thing.All[spot.Thing], isAnywhere: growth.Ring is null))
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
            return BesideObstacle();
        return new Vector2(_random.NextSingle(), _random.NextSingle()) * Land.Size;
    }

    Vector2 Within(Disc ring)
    {
        var innerRadius = ring.Value;
        var (sin, cos) = MathF.SinCos(_random.NextSingle() * MathF.Tau);
        return ring.Position + new Vector2(sin, cos) * Noise.Lerp(innerRadius, ring.Radius, MathF.Sqrt(_random.NextSingle()));
    }

    // A point at the foot of a random obstacle.
    Vector2 BesideObstacle()
    {
        var spot = _obstacles[_random.Next(_obstacles.Count)];
        var angle = _random.NextSingle() * MathF.Tau;
        return spot.Position + new Vector2(MathF.Sin(angle), MathF.Cos(angle)) * (Thing.All[spot.Thing].Reach * spot.Scale + .3f + _random.NextSingle());
    }

    // Trees lean with the wind, which blows along +x. Everything else has a random rotation.
    Spot MakeSpot(Growth growth, Vector2 at) =>
        new(growth.Thing, at, Thing.All[growth.Thing].IsTree ? 180 + 60 * (_random.NextSingle() - .5f) : 360 * _random.NextSingle())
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
        var toCreek = _land.CreekDistance[i];
        var grade = _land.Grade((int)at.X, (int)at.Y);
        if (where == "shore")
            return _land.HeightAt(at) is > Land.Water - .22f and < Land.Water + .2f;
        if (_land.HeightAt(at) < -.2f)
            return false;
        var crops = _plan.Crops.Any(field => field.Contains(at));
        return !crops && where switch
        {
            "wood" => wood > .1f && grade < .8f,
            "meadow" => wood < .05f && grade < .5f,
            "bank" => toCreek is > 1 and < 5 && grade < .5f,
            "verge" => _land.PathDistance[i] is > .3f and < 2.2f || _land.StreetDistance[i] is > .6f and < 2.2f,
            "cliff" => grade > .35f,
            "edge" => _land.DistanceToCliff(at.X, at.Y) < 5 && grade < .8f,
            "ring" or "foot" or "any" => grade < .6f,
            _ => throw new FormatException($"unknown kind of place \"{where}\""),
        };
    }

    bool HasRoom(Spot spot, Thing thing, bool isAnywhere)
    {
        // In a backdrop, things must not be right in front of the camera, and are not needed outside its view.
        if (_plan.BackdropCamera is { } eye)
        {
            if (Vector2.Distance(new Vector2(eye.Position.X, eye.Position.Z), spot.Position) < 11)
                return false;
            if (!eye.Sees(spot.Position, thing.IsGrass ? 90 : 180))
                return false;
        }
        // A clump can extend beyond the edge of the map.
        if (spot.Position.X < 1 || spot.Position.Y < 1 || spot.Position.X > Land.Size - 1 || spot.Position.Y > Land.Size - 1)
            return false;
        return thing.IsGrass ? HasRoomForTuft(spot, isAnywhere) : HasRoomToStand(spot, thing, isAnywhere);
    }

    bool HasRoomForTuft(Spot spot, bool isAnywhere)
    {
        if (IsBare(spot.Position, isAnywhere) || _tufts.GetValueOrDefault(ChunkOf(spot)) >= TuftsInChunk)
            return false;
        return !Around(spot.Position).Any(other => Thing.All[other.Thing].Distance(other, spot.Position) < .15f);
    }

    static (string Thing, int X, int Z) ChunkOf(Spot spot) => (spot.Thing, (int)spot.Position.X / Chunk, (int)spot.Position.Y / Chunk);

    // Whether a point has no grass. On slabs and barren patches, grass grows only where a "strew" line adds it.
    bool IsBare(Vector2 at, bool isAnywhere)
    {
        var i = (int)at.Y * Land.Side + (int)at.X;
        if (_land.PathDistance[i] < .3f || _land.StreetDistance[i] < .6f || IsInSquare(at, .8f))
            return true;
        if (_land.DistanceToCliff(at.X, at.Y) < -12)
            return true;
        if (!isAnywhere)
            return false;
        return _land.DistanceToSlab(at) < .5f || _plan.Patches.Any(patch => patch.IsBarren && Vector2.Distance(patch.Position, at) < patch.Radius);
    }

    bool HasRoomToStand(Spot spot, Thing thing, bool isAnywhere)
    {
        var at = spot.Position;
        var i = (int)at.Y * Land.Side + (int)at.X;
        // The ground that a thing darkens also stays free of other things.
        var room = thing.Shade * spot.Scale;
        if (_land.PathDistance[i] <= room * .8f + .5f || _land.StreetDistance[i] <= room + .6f || IsInSquare(at, room + 1))
            return false;
        // On the screen, a tree's crown covers the ground behind its trunk, so no path may run there.
        var behind = at + (thing.IsTree && _plan.BackdropCamera is null ? new Vector2(-1.8f, 1.8f) : default);
        var j = Math.Min(Land.Size, (int)behind.Y) * Land.Side + Math.Max(0, (int)behind.X);
        if (_land.PathDistance[j] <= .5f || _land.StreetDistance[j] <= .5f)
            return false;
        if (_land.HeightAt(at) <= Land.Water || _land.DistanceToSlab(at) <= room + 1)
            return false;
        if (isAnywhere && _plan.Clearings.Concat(_plan.Rooms).Any(clearing => Vector2.Distance(clearing.Position, at) <= room + clearing.Radius))
            return false;
        // Tall things block clicks on people behind them, so they stay farther away from marks.
        if (_plan.Marks.Any(mark => Vector2.Distance(mark.Position, at) <= room + MathF.Max(mark.Radius, thing.IsLow ? 2 : 6)))
            return false;
        return Around(at).All(other => IsApart(other, at, room * (isAnywhere ? .75f : .5f)));
    }

    bool IsInSquare(Vector2 at, float margin) => _plan.Squares.Any(square => Vector2.Distance(square.Position, at) < square.Radius + margin);

    static bool IsApart(Spot other, Vector2 at, float room)
    {
        var thing = Thing.All[other.Thing];
        return thing.IsGrass || thing.Distance(other, at) > room && Vector2.Distance(other.Position, at) > thing.Shade * .6f * other.Scale + room;
    }

    IEnumerable<Spot> Around(Vector2 at) => TilesAround(at, Tile).SelectMany(tile => tile);

    void Plant(Spot spot)
    {
        if (Thing.All[spot.Thing].Blocks)
            _obstacles.Add(spot);
        // Around also searches the adjacent tiles, so only things larger than a tile are stored in several.
        var beyond = MathF.Max(0, Thing.All[spot.Thing].Reach * spot.Scale - Tile / 2);
        foreach (var tile in TilesAround(spot.Position, beyond))
            tile.Add(spot);
    }

    IEnumerable<List<Spot>> TilesAround(Vector2 at, float reach)
    {
        for (var z = Math.Max(0, (int)(at.Y - reach) / Tile); z <= Math.Min(Tiles - 1, (int)(at.Y + reach) / Tile); z++)
        {
            for (var x = Math.Max(0, (int)(at.X - reach) / Tile); x <= Math.Min(Tiles - 1, (int)(at.X + reach) / Tile); x++)
                yield return _tiles[z * Tiles + x];
        }
    }
}
