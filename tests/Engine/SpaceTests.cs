/*
 * Checks the geometry of the engine: positions passed down a tree of nodes, conversion between
 * world and pixels, ground heights, and rays against ground and colliders. Many tests compare two
 * independent routes to one result, such as HeightAt with Raycast or WorldToPixels with
 * RayThrough, so a change to one side must be matched on the other. Map builds a ground file in
 * memory and reads it back through GroundMap.Read, while Place hangs a component on a node below
 * Game.Root.
 */
using System.Buffers.Binary;
using System.Numerics;

namespace Talveria.Tests.Engine;

/// <summary>Tests node transforms, the camera, the ground and ray casts.</summary>
public sealed class SpaceTests : CleanStart
{
    /// <summary>
    /// Returns the component itself, so that a test can create, place and keep it in one
    /// expression.
    /// </summary>
    static T Place<T>(T component, Vector3 position, float yaw = 0) where T : Component
    {
        Game.Root.Add(new Node("", component) { LocalPosition = position, Yaw = yaw });
        return component;
    }

    static void AssertNear(Vector3 expected, Vector3 actual, float tolerance = 0.01f) =>
        Assert.True(Vector3.Distance(expected, actual) < tolerance, $"expected {expected}, got {actual}");

    [Fact]
    public void A_node_follows_its_ancestors_however_rarely_its_position_is_read()
    {
        var top = new Node();
        var middle = top.Add(new Node());
        var leaf = middle.Add(new Node { LocalPosition = Vector3.UnitY });
        // The middle node is read at even x and the leaf at multiples of 3, so moves pile up
        // unread. At x = 9 the leaf was last read at 6 and has missed two positions. A cached
        // position must therefore be renewed even if nobody read it, or its parent, in between.
        for (var x = 1; x <= 9; x++)
        {
            top.LocalPosition = new(x, 0, 0);
            if (x % 2 == 0) AssertNear(new(x, 0, 0), middle.Position);
            if (x % 3 == 0) AssertNear(new(x, 1, 0), leaf.Position);
        }
    }

    /// <summary>
    /// The three cases take away the first, the middle and the last sibling.
    /// </summary>
    [Theory, InlineData(0), InlineData(1), InlineData(2)]
    public void A_child_that_moves_to_another_parent_follows_it_and_its_siblings_stay(int leaving)
    {
        var first = new Node();
        var second = new Node();
        Node[] children = [first.Add(new Node()), first.Add(new Node()), first.Add(new Node())];
        // Reading the positions first gives any cached values a chance to go stale in the moves
        // below.
        foreach (var child in children) AssertNear(default, child.Position);
        children[leaving].SetParent(second);
        AssertNear(default, children[leaving].Position);

        // The parents move along different axes, so a child that follows the wrong one ends up in
        // a visibly wrong place.
        first.LocalPosition = Vector3.UnitX;
        second.LocalPosition = Vector3.UnitZ;
        foreach (var child in children) AssertNear(child == children[leaving] ? Vector3.UnitZ : Vector3.UnitX, child.Position);
    }

    [Fact]
    public void The_height_of_rough_ground_is_where_a_vertical_ray_hits_it()
    {
        var random = new Random(1);
        var map = Map(size: 4, _ => 3 * random.NextSingle());
        for (var i = 0; i < 200; i++)
        {
            var x = 4 * random.NextSingle();
            var z = 4 * random.NextSingle();
            // The heights stay below 3, so a ray from height 5 starts above the ground. It travels
            // 5 minus the height before it hits.
            Assert.Equal(5 - map.Raycast(new Ray(new(x, 5, z), -Vector3.UnitY))!.Value, map.HeightAt(x, z), 0.001f);
        }
    }

    /// <summary>Creates a ground map.</summary>
    /// <param name="size">Cells along an edge.</param>
    /// <param name="heightOf">Returns the height of a corner by its index. Each row has size + 1 corners.</param>
    static GroundMap Map(int size, Func<int, float> heightOf)
    {
        // The file starts with a tag and the size at offset 4. Each corner takes 16 bytes, of
        // which the first four hold the height and the others stay zero here. A map of size 4 has
        // 25 corners and thus 412 bytes.
        const int Header = 12, Corner = 16;

        var corners = (size + 1) * (size + 1);
        var file = new byte[Header + corners * Corner];
        "GRND"u8.CopyTo(file);
        BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(4), size);
        for (var i = 0; i < corners; i++) BinaryPrimitives.WriteSingleLittleEndian(file.AsSpan(Header + i * Corner), heightOf(i));
        return GroundMap.Read(file);
    }

    [Fact]
    public void The_camera_sees_x_to_the_right_and_z_ahead()
    {
        Window.Resize(1600, 900);
        var camera = Place(new Camera { Position = new(0, 2, -10), Target = new(0, 2, 0) }, default);

        var middle = camera.WorldToPixels(new(0, 2, 0));
        // The target lies in the centre of the 1600 x 900 window, and Z is its distance ahead of
        // the camera, from -10 to 0.
        AssertNear(new(800, 450, 10), middle, tolerance: 0.5f);
        Assert.True(camera.WorldToPixels(new(1, 2, 0)).X > 800);
        // Pixel rows count downwards, so a higher point has a smaller Y.
        Assert.True(camera.WorldToPixels(new(0, 3, 0)).Y < 450);
        // A point behind the camera has a negative Z, which tells it apart from one in view.
        Assert.True(camera.WorldToPixels(new(0, 2, -20)).Z < 0);
    }

    [Theory]
    [InlineData(0)]
    [InlineData(0.2f)]
    public void A_ray_through_a_pixel_hits_what_is_drawn_there(float shift)
    {
        Window.Resize(1600, 900);
        var camera = Place(new Camera { Position = new(9, 13, -9), Target = new(0, 0.6f, 0), Shift = shift }, default);
        foreach (var place in new Vector3[] { new(0, 0, 0), new(3, 1, 2), new(-4, 0, 1) })
        {
            var pixel = camera.WorldToPixels(place);
            var ray = camera.RayThrough(new(pixel.X, pixel.Y));
            // The dot product gives the point of the ray that is nearest to the place. The two
            // coincide only if the ray really passes through it, and the shift must enter both
            // conversions alike for that.
            AssertNear(place, ray.At(Vector3.Dot(place - ray.Origin, ray.Direction)));
        }
    }

    [Fact]
    public void Heights_and_rays_match_a_slope()
    {
        // A slope that rises by 0.5 per cell along x.
        var map = Map(size: 8, static corner => corner % 9 * 0.5f);
        // Nine corners make a row, so corner % 9 is the column and the height is x / 2.
        Assert.Equal(1.25f, map.HeightAt(2.5f, 3.3f), 3);
        // Points outside the map get the height at its edge.
        Assert.Equal(4, map.HeightAt(50, 3), 3);

        var random = new Random(3);
        for (var i = 0; i < 200; i++)
        {
            var target = new Vector3(0.1f + 7.8f * random.NextSingle(), 0, 0.1f + 7.8f * random.NextSingle());
            target.Y = map.HeightAt(target.X, target.Z);
            // The origin may lie outside the map. It is still above the slope, which changes by at
            // most 5 over 10 units while the origin is 14 higher than the target, so the target is
            // the first hit.
            var origin = target + new Vector3(random.NextSingle() * 20 - 10, 14, random.NextSingle() * 20 - 10);
            var direction = Vector3.Normalize(target - origin);
            AssertNear(target, origin + direction * map.Raycast(new Ray(origin, direction))!.Value);
        }
        Assert.Null(map.Raycast(new Ray(new(4, 10, 4), Vector3.UnitY)));
        // Unlike HeightAt, a ray doesn't extend the edge: beside the map it hits nothing.
        Assert.Null(map.Raycast(new Ray(new(-5, 10, 4), -Vector3.UnitY)));
    }

    [Fact]
    public void A_ray_hits_the_near_side_of_a_ridge_within_a_cell()
    {
        // One cell, with two opposite corners raised.
        var map = Map(size: 1, static corner => corner is 0 or 3 ? 2 : 0);
        // The ridge joins the raised corners at height 2, and the ray runs level at height 1. On
        // this side the height is 2 - 2 * (x - z), which is 1 at x = 0.75, z = 0.25. The opposite
        // ray must stop at the mirrored point, not at the far slope.
        AssertNear(new(0.75f, 1, 0.25f), HitFrom(new(2, 1, -1)));
        AssertNear(new(0.25f, 1, 0.75f), HitFrom(new(-1, 1, 2)));

        Vector3 HitFrom(Vector3 origin)
        {
            var ray = new Ray(origin, Vector3.Normalize(new Vector3(0.5f, 1, 0.5f) - origin));
            return ray.At(map.Raycast(ray)!.Value);
        }
    }

    [Fact]
    public void A_ray_hits_the_nearest_collider_in_the_given_layers()
    {
        var ray = new Ray(new(0, 1, -10), Vector3.UnitZ);
        // The yaw turns the width of 2 along the ray, so the near face is at z = 5 - 1 = 4, which
        // is 14 from the origin. Without the rotation it would be 14.5.
        var box = Place(new Collider { Size = new(2, 4, 1) }, new(0, 0, 5), yaw: 90);
        Assert.Equal(14, Picking.Raycast(ray)!.Value.Distance, 3);

        var capsule = Place(new Collider { Shape = ColliderShape.Capsule, Radius = 0.5f, Height = 2, Center = new(0, 1, 0) }, new(0, 0, 2));
        capsule.Node.Layer = 10;
        Assert.Same(capsule, Picking.Raycast(ray)!.Value.Collider);
        // The capsule's front is at z = 2 - 0.5 = 1.5.
        Assert.Equal(11.5f, Picking.Raycast(ray)!.Value.Distance, 3);
        // The mask has a bit per layer. Clearing bit 10 hides the capsule, and the box behind it
        // is found.
        Assert.Same(box, Picking.Raycast(ray, ~(1 << 10))!.Value.Collider);

        capsule.Enabled = false;
        // The ray passes 0.5 beside the centre and enters at z = -0.87, a distance of about 9.13.
        // That is nearer than the box but beyond the limit of 5 below.
        var sphere = Place(new Collider { Shape = ColliderShape.Sphere, Radius = 1 }, new(0.5f, 1, 0));
        Assert.Same(sphere, Picking.Raycast(ray)!.Value.Collider);
        Assert.Null(Picking.Raycast(ray, ~0, maxDistance: 5));
    }

    [Fact]
    public void Damaged_ground_is_refused()
    {
        Assert.Throws<InvalidDataException>(() => GroundMap.Read([]));
        // The header declares a large map, but the corners are missing.
        var file = new byte[12];
        "GRND"u8.CopyTo(file);
        // Size 500 calls for 501 * 501 corners of 16 bytes, about 4 MB.
        BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(4), 500);
        Assert.Throws<InvalidDataException>(() => GroundMap.Read(file));
    }
}
