using System.Numerics;

namespace Talveria.Client.Map;

/// <summary>The grid of a map: where characters can walk, and how high the ground is.</summary>
public sealed class MapEditor : Component
{
    public const int MAP_SIZE = 256;

    /// <summary>The length of the header in bytes.</summary>
    const int HEADER = 3;

    /// <summary>By the rules of the game, holes in the ground are never closed again where x or z is at least this.</summary>
    const int FAR_EDGE = 253;

    readonly byte[] _attributes = new byte[MAP_SIZE * MAP_SIZE];
    List<Floor> _floors = [];
    Ground? _ground;

    /// <summary>The cells from the bundle: an unused header, then a byte per cell, row by row along z.</summary>
    public byte[]? AttributesAsset { get; set; }

    public Color BackgroundColor { get; set; } = Color.Black;

    /// <summary>A byte per cell, row by row along z.</summary>
    internal ReadOnlySpan<byte> Attributes => _attributes;

    protected override void OnCreate()
    {
        if (AttributesAsset is { Length: >= HEADER + MAP_SIZE * MAP_SIZE } asset) asset.AsSpan(HEADER, _attributes.Length).CopyTo(_attributes);
        else if (AttributesAsset is not null) Log.Write("The map's cells are incomplete, so all of them are open.");
        AttributesAsset = null;
        _floors = Node.All<Floor>();
        _ground = Node.GetBelow<Ground>();
        for (var cell = 0; cell < _attributes.Length; cell++)
            if ((_attributes[cell] & TileType.Hole) != 0) _ground?.AddChasm(cell % MAP_SIZE, cell / MAP_SIZE);
        WorldManager.SetMapScene(this);
        this.Follow(SettingId.MapDisplay, true, ShowPatterns);
        this.Follow(SettingId.MapObjectDisplay, true, ShowObjects);
        this.Follow(SettingId.MapGrassDisplay, true, ShowGrass);
    }

    // Display settings

    void ShowPatterns(bool value)
    {
        if (_ground is not null) _ground.IsPlain = !value;
    }

    void ShowObjects(bool value)
    {
        if (Node.GetBelow<Props>() is { } props) props.ShowsThings = value;
        // Doors and roofs are hidden with their houses. Event objects stay visible, because they show what is open or closed.
        foreach (var child in Node.Children)
            if (child.GetBelow<Model>() is not null && child.Get<IEventObject>() is null) child.Active = value;
    }

    void ShowGrass(bool value)
    {
        if (Node.GetBelow<Props>() is { } props) props.ShowsGrass = value;
    }

    // Cells

    /// <summary>Sets or clears bits of a cell.</summary>
    public void UpdateAttribute(float x, float z, byte attribute, bool apply)
    {
        if (!IsOnMap(x, z)) return;
        ref var cell = ref _attributes[IndexOf(x, z)];
        var wasHole = IsHoleZone(x, z);
        cell = (byte)(apply ? cell | attribute : cell & ~attribute);
        if (IsHoleZone(x, z) != wasHole) _ground?.SetHole((int)x, (int)z, IsApplyHole(x, z));
    }

    public byte GetAttribute(float x, float z) => IsOnMap(x, z) ? _attributes[IndexOf(x, z)] : TileType.NotWalk;
    public bool IsWalkZone(float x, float z) => (GetAttribute(x, z) & TileType.Closed) == 0;
    public bool IsSafeZone(float x, float z) => (GetAttribute(x, z) & TileType.Safe) != 0;
    public bool IsHoleZone(float x, float z) => (GetAttribute(x, z) & TileType.Hole) != 0;

    /// <summary>Whether the ground of a cell is hidden after its hole bit has changed.</summary>
    public bool IsApplyHole(float x, float z) => x >= FAR_EDGE || z >= FAR_EDGE || IsHoleZone(x, z);

    /// <param name="type">The required space: <see cref="WorldManager.NO_CLEARANCE"/>, CELL or FEET.</param>
    public bool IsWalkZone(float x, float z, int type)
    {
        if (!IsWalkZone(x, z)) return false;
        if (type == WorldManager.NO_CLEARANCE) return true;
        var d = type == WorldManager.CELL_CLEARANCE ? 0.5f : 0.25f;
        return IsWalkZone(x + d, z + d) && IsWalkZone(x + d, z - d) && IsWalkZone(x - d, z + d) && IsWalkZone(x - d, z - d);
    }

    /// <summary>Whether a cell between two points blocks attacks.</summary>
    /// <param name="target">Whether the second point is a target, whose own cell is ignored.</param>
    public bool IsWall(Vector3 from, Vector3 to, bool target)
    {
        // Bresenham's line algorithm
        var x = Floor(from.X);
        var z = Floor(from.Z);
        var endX = Floor(to.X);
        var endZ = Floor(to.Z);
        var dx = Math.Abs((long)endX - x);
        var dz = Math.Abs((long)endZ - z);
        var stepX = endX < x ? -1 : 1;
        var stepZ = endZ < z ? -1 : 1;
        var major = Math.Max(dx, dz);
        var minor = Math.Min(dx, dz);
        var error = 0L;
        for (var k = 0L; k <= major; k++)
        {
            if (x is < 0 or >= MAP_SIZE || z is < 0 or >= MAP_SIZE) return true;
            var isEnd = target && x == endX && z == endZ;
            if (!isEnd && (_attributes[z * MAP_SIZE + x] & TileType.NotWalk) != 0) return true;
            var isDiagonal = error + minor > major / 2;
            error += isDiagonal ? minor - major : minor;
            if (isDiagonal || dx > dz) x += stepX;
            if (isDiagonal || dx <= dz) z += stepZ;
        }
        return false;

        static int Floor(float value) => (int)MathF.Floor(value);
    }

    public bool IsGrass(float x, float z) => IsOnMap(x, z) && _ground.NullIfDestroyed()?.Asset is { } ground && ground.IsGrass((int)x, (int)z);

    static bool IsOnMap(float x, float z) => x is >= 0 and < MAP_SIZE && z is >= 0 and < MAP_SIZE;
    static int IndexOf(float x, float z) => (int)z * MAP_SIZE + (int)x;

    // Heights

    /// <summary>Returns the point at which a ray from above hits a floor or the ground.</summary>
    public Vector3? Raycast(in Ray ray)
    {
        var nearest = Picking.Raycast(ray, 1 << Picking.GroundLayer)?.Distance ?? float.MaxValue;
        foreach (var floor in _floors)
            if (floor.IsOn && floor.Raycast(ray) is { } distance) nearest = Math.Min(nearest, distance);
        return nearest < float.MaxValue ? ray.At(nearest) : null;
    }

    /// <summary>Moves a point vertically onto the floor or the ground. Without either, it is returned unchanged.</summary>
    public Vector3 GetHeight(Vector3 position)
    {
        foreach (var floor in _floors)
            if (floor.IsOn && floor.HeightAt(position.X, position.Z) is { } height) return position with { Y = height };
        return _ground.NullIfDestroyed()?.Asset is { } map && position.X >= 0 && position.Z >= 0 && position.X <= map.Size && position.Z <= map.Size
            ? position with { Y = map.HeightAt(position.X, position.Z) }
            : position;
    }
}

/// <summary>Marks a map object that belongs to an event.</summary>
public interface IEventObject;
