/*
 * Tests the recipes, models, clips and drawn outlines of the art. Many tests build a query that
 * yields a sentence for each offence and then assert that there is none, so a failure names every
 * culprit at once. They run over all classes, tiers, items or creatures, so new entries are tested
 * without a change here. Geometry is checked after the faces have been put in place by the pose of
 * their bones. Triangle serves the search for faces that lie in one plane.
 */
using System.Numerics;
using SharpGLTF.Schema2;
using Talveria.Art.Figures;
using Talveria.Art.Icons;
using Talveria.Art.Models;
using Talveria.Art.Places;
using Face = Talveria.Art.Models.Face;
using Model = Talveria.Art.Models.Model;

namespace Talveria.Tests.Art;

public class ModelTests
{
    /// <summary>
    /// Each row is a faulty recipe and a part of the message it must cause. A line with # starts a
    /// named model and is no remark, so the last row fails because it names a twice.
    /// </summary>
    [Theory]
    [InlineData("head b6 .3 .4 .3 0 0 0 skin", "before the first name")]
    [InlineData("# a\nhead b6 .3 x .3 0 0 0 skin", "line 2")]
    [InlineData("# a\nhead plate .3 1 .3 0 0 0 skin", "outline")]
    [InlineData("# a\nhead box .3 1 .3 0 0 0 skin q=3", "unknown option q=3")]
    [InlineData("# a\n# a", "line 2")]
    public void Errors_in_recipes_have_clear_messages(string text, string reason) =>
        Assert.Contains(reason, Assert.Throws<FormatException>(() => RecipeReader.Read(text, "test")).Message);

    [Fact]
    public void A_model_is_the_same_each_time_and_opens_as_gltf()
    {
        var hound = Creature.All.First(creature => creature.Model == "hound");
        var file = ModelFile.Write(Creatures.Build(hound));
        // Builds the hound a second time, so chance or an unstable order in building or writing
        // would show as different bytes.
        Assert.Equal(file, ModelFile.Write(Creatures.Build(hound)));

        var model = ModelRoot.ParseGLB(file);
        Assert.Equal(["idle", "look", "walk", "attack", "swipe", "roar", "hit", "die"], model.LogicalAnimations.Select(clip => clip.Name));
        // Compares the triangles the model claims with those read back from the file, which must
        // hold a single mesh.
        Assert.Equal(Creatures.Build(hound).Triangles, model.LogicalMeshes.Single().Primitives.Sum(part => part.GetTriangleIndices().Count()));
    }

    [Fact]
    public void Every_action_of_people_has_a_clip()
    {
        var states = People.States().Split('\n', StringSplitOptions.RemoveEmptyEntries).Select(line => line.Split('\t')).ToArray();
        const int Actions = 419;
        // The order counts too: the first column must run from Unk0 to Unk418 without a gap.
        Assert.Equal(Enumerable.Range(0, Actions).Select(i => $"Unk{i}"), states.Select(state => state[0]));
        Assert.All(states, state => Assert.Contains(state[1], Motions.All));
    }

    [Fact]
    public void Weapons_do_not_cut_through_the_body_that_holds_them()
    {
        // Tries each class and tier with every right-hand weapon of that tier it may use, in the
        // first moment of the weapon's stance. The arms are left out of the body, as they have to
        // touch what they hold. The left hand is tested just once, together with the class's own
        // right-hand weapon; in all other cases its item is null and drops out.
        var cuts =
            from id in Enumerable.Range(0, People.ClassNames.Length)
            from tier in new[] { 1, 2, 3 }
            let figure = People.ModelOf(People.ClassNames[id], tier)
            let own = Gear.WeaponsOf(id, tier)
            from weapon in ItemEntry.All
            where weapon.Slot == ItemEntry.RightHand && weapon.Tier == tier && weapon.Classes.Contains(id)
            let places = People.Rig.Pose(Motions.All[Motions.StanceOf(weapon)].PoseAt(0, People.Rig, People.Soles))
            let body = new RayScene(figure.Faces.Where(face => !IsOnArm(face.Bone)).Select(face => Put(face.Corners, places[face.Bone])))
            from hand in new[] { (Item: weapon, Grip: "gripR"), (Item: weapon == own.Right ? own.Left : null, Grip: "gripL") }
            where hand.Item is not null
            where Gear.Build(hand.Item!).Faces.Exists(face => Cuts(Put(face.Corners, places[People.Rig[hand.Grip]]), body))
            select $"{hand.Item!.Name} cuts the {People.ClassNames[id]} of tier {tier}";
        Assert.True(!cuts.Any(), string.Join("\n", cuts));

        static bool IsOnArm(int bone) => People.Rig.Joints[bone].Name is "handL" or "handR" or "foreL" or "foreR";
        // Moves corners from the space of a bone to that of the whole figure, so that weapon and
        // body can be compared.
        static Vector3[] Put(Vector3[] corners, Matrix4x4 place) => [.. corners.Select(corner => Vector3.Transform(corner, place))];

        // Whether an edge of the face intersects the body.
        static bool Cuts(Vector3[] corners, RayScene body)
        {
            // The remainder closes the outline: with four corners, the last edge runs from corner
            // 3 to corner 0.
            for (var i = 0; i < corners.Length; i++)
            {
                var edge = corners[(i + 1) % corners.Length] - corners[i];
                // The length ends the ray at the next corner, so a body part further along the
                // same line does not count.
                if (body.Blocked(corners[i], Vector3.Normalize(edge), edge.Length())) return true;
            }
            return false;
        }
    }

    [Fact]
    public void Items_have_the_colours_of_their_icons()
    {
        // A tint may name several colours parted by a slash, and each that starts with # must be
        // on some face. Tints written otherwise are passed over. The comparison is by text, so
        // Palette.Hex and the tints must spell a colour alike.
        var wrong =
            from item in ItemEntry.All
            where item is { HasModel: true, IsArmour: false }
            let colors = Gear.Build(item).Faces.Select(face => Palette.Hex(face.Color)).ToHashSet()
            from tint in ItemLook.Of(item.Id).Tint.Split('/')
            where tint.StartsWith('#') && !colors.Contains(tint)
            select $"{item.Name} has no {tint}";
        Assert.True(!wrong.Any(), string.Join("\n", wrong));
    }

    [Fact]
    public void Classes_and_tiers_have_different_outlines()
    {
        const int Size = 48;
        var figures = from name in People.ClassNames from tier in new[] { 1, 2, 3 } select (Name: name, Tier: tier, Filled: Fill(People.ModelOf(name, tier)));
        // The list keeps the drawn figures. Without it, the query below would draw them again for
        // each pair.
        var outlines = figures.ToList();
        // Compares each tier with the next of the same class, and classes within a tier. CompareTo
        // below 0 takes each pair of classes once and none with itself. Tiers must differ by 6
        // percent, classes by 12.
        var alike =
            from one in outlines
            from other in outlines
            let isNextTier = one.Name == other.Name && other.Tier == one.Tier + 1
            let isOtherClass = one.Tier == other.Tier && one.Name.CompareTo(other.Name) < 0
            where isNextTier || isOtherClass
            let share = Difference(one.Filled, other.Filled)
            where share < (isNextTier ? .06f : .12f)
            select $"{one.Name} of tier {one.Tier} and {other.Name} of tier {other.Tier}: {share:0.00}";
        Assert.True(!alike.Any(), string.Join("\n", alike));

        // The share of the pixels covered by either outline that only one of them covers.
        static float Difference(bool[] one, bool[] other)
        {
            // If 100 pixels are covered by either and 90 by both, the result is .1: enough between
            // tiers, too little between classes.
            var pixels = one.Zip(other).ToLookup(pixel => (pixel.First, pixel.Second));
            return 1 - (float)pixels[(true, true)].Count() / (one.Length - pixels[(false, false)].Count());
        }

        static bool[] Fill(Model figure)
        {
            // Every figure is turned by the same angle and stands in the first moment of idle, so
            // only its shape can make a difference.
            var stage = new Stage().Add(figure, Matrix4x4.CreateRotationY(-.42f), Motions.All["idle"].PoseAt(0, figure.Rig, figure.Soles));
            var view = Matrix4x4.CreateLookAt(new(0, 2.2f, 6), new(0, 1.15f, 0), Vector3.UnitY);
            // The view is 3 units wide and 48 pixels across, so a pixel stands for a sixteenth of
            // a unit. Without perspective, depth does not change the size.
            using var picture = stage.Draw(Size, Size, view, Matrix4x4.CreateOrthographic(3, 3, .1f, 20));
            // A pixel counts as covered from about half opacity, so faint edges do not.
            return [.. picture.Pixels.Select(pixel => pixel.Alpha > 127)];
        }
    }

    [Fact]
    public void A_thin_layer_does_not_shade_the_surface_beside_it()
    {
        // A thin black layer lies on a white slab and leaves its rim free.
        var slab = RecipeReader.Read("# slab\nroot box 2 1 2 0 0 0 #ffffff\nroot box 1.8 .01 1.8 0 1.01 0 #000000", "test")["slab"];
        // The black layer has no red, so the colour test picks the white slab, and the normal
        // picks its top. Being free, that face must stay at .9 or more in all its values.
        var rim = Baker.Bake(slab, new Rig([]), Finish.Thing(1)).Find(static face => face.Color.X > 0 && face.Normal.Y > .9f)!;
        Assert.All(rim.Openness, static open => Assert.InRange(open, .9f, 1));
    }

    [Fact]
    public void Faces_of_different_colours_do_not_overlap_in_one_plane()
    {
        // The smallest overlap that flickers visibly, in square cells.
        const float Seen = .01f;
        (string Name, Model Model)[] models =
        [
            .. Thing.All.Select(static thing => (thing.Key, thing.Value.Model)),
            .. Creature.All.Select(static creature => (creature.Name, Creatures.Build(creature))),
            .. ItemEntry.All.Where(static item => item is { HasModel: true, IsArmour: false }).Select(static item => (item.Name, Gear.Build(item))),
        ];
        // Every model compares its triangles in pairs, which grows with the square of their
        // number, so the models are spread over the processors.
        var flickering = models.AsParallel().Select(static thing => (thing.Name, Area: Shared(thing.Model))).Where(static thing => thing.Area > Seen).ToList();
        Assert.True(flickering.Count == 0, string.Join("\n", flickering));

        static float Shared(Model model)
        {
            var places = model.Rig.Pose();
            // Faces that point down or are buried cannot be seen.
            var triangles = model.Faces.Where(static face => face.Openness.Max() > .3f).SelectMany(face => Triangle.Of(face, places[face.Bone]))
                .Where(static triangle => triangle.Normal.Y > -.3f).ToArray();
            // Skip takes each pair once. MayOverlap sorts out most work cheaply before AreaIn
            // tries its 200 points.
            return triangles.Select((triangle, i) => triangles.Skip(i + 1).Where(triangle.MayOverlap).Sum(triangle.AreaIn)).Sum();
        }
    }

    /// <summary>
    /// One corner and the two edges that leave it. Any point of the triangle is A + u * AB + v *
    /// AC, with u and v not below 0 and their sum not above 1.
    /// </summary>
    readonly record struct Triangle(Vector3 Color, Vector3 A, Vector3 AB, Vector3 AC)
    {
        /// <summary>Sample points per triangle.</summary>
        const int Points = 200;

        /// <summary>The largest distance at which two faces flicker.</summary>
        const float Near = .0002f;

        /// <summary>
        /// Points along the normal and is twice as long as the area is large; Normal, AreaIn and
        /// Holds all rest on it.
        /// </summary>
        readonly Vector3 _cross = Vector3.Cross(AB, AC);

        /// <summary>
        /// A triangle without area has no direction and gives NaN, which fails every comparison, so
        /// Shared drops it.
        /// </summary>
        public Vector3 Normal => Vector3.Normalize(_cross);

        /// <summary>
        /// Cuts a face into a fan around its first corner: four corners give the triangles 0 1 2
        /// and 0 2 3. This holds for convex faces.
        /// </summary>
        public static IEnumerable<Triangle> Of(Face face, Matrix4x4 place)
        {
            var corners = Array.ConvertAll(face.Corners, corner => Vector3.Transform(corner, place));
            return Enumerable.Range(1, corners.Length - 2).Select(i => new Triangle(face.Color, corners[0], corners[i] - corners[0], corners[i + 1] - corners[0]));
        }

        /// <summary>
        /// A quick test for pairs worth sampling. Overlaps of one colour cannot be seen. The
        /// normals may differ by less than 2 degrees, which also leaves out faces turned against
        /// each other. The distance of .1 is only rough; Holds applies the strict one.
        /// </summary>
        public bool MayOverlap(Triangle other) =>
            Color != other.Color && Vector3.Dot(Normal, other.Normal) > .9995f && MathF.Abs(Vector3.Dot(A - other.A, Normal)) < .1f;

        /// <summary>The area of this triangle that overlaps with another in the same plane.</summary>
        public float AreaIn(Triangle other)
        {
            var shared = 0;
            for (var i = 0; i < Points; i++)
            {
                // Spreads the points evenly over the triangle.
                var u = (i + .5f) * .7548777f % 1;
                var v = (i + .5f) * .5698403f % 1;
                // The numbers fill a square, half of which lies outside the triangle. That half is
                // turned back in: .8 and .7 become .2 and .3.
                if (u + v > 1)
                {
                    u = 1 - u;
                    v = 1 - v;
                }
                if (other.Holds(A + u * AB + v * AC)) shared++;
            }
            // Each point stands for a 200th of the area. In a triangle of area 2, 50 hits give .5.
            return _cross.Length() / 2 / Points * shared;
        }

        bool Holds(Vector3 point)
        {
            var away = point - A;
            var square = _cross.LengthSquared();
            // Solves away = u * AB + v * AC for u, and the next line for v. A point beside the
            // plane gets values as well, so the return also tests its distance from the plane.
            // Points on an edge count as inside.
            var u = Vector3.Dot(Vector3.Cross(away, AC), _cross) / square;
            var v = Vector3.Dot(Vector3.Cross(AB, away), _cross) / square;
            return u >= 0 && v >= 0 && u + v <= 1 && MathF.Abs(Vector3.Dot(away, Normal)) < Near;
        }
    }

    [Fact]
    public void Figures_have_a_limited_number_of_triangles()
    {
        const int MaxPerPerson = 600, MaxPerMonster = 320;
        // Counts a person together with the weapons of class and tier. An empty left hand adds
        // nothing.
        var heavy =
            from id in Enumerable.Range(0, People.ClassNames.Length)
            from tier in new[] { 1, 2, 3 }
            let arms = Gear.WeaponsOf(id, tier)
            let triangles = People.ModelOf(People.ClassNames[id], tier).Triangles + Gear.Build(arms.Right).Triangles
                + (arms.Left is null ? 0 : Gear.Build(arms.Left).Triangles)
            where triangles > MaxPerPerson
            select $"{People.ClassNames[id]} of tier {tier} with {arms.Right.Name} and {arms.Left?.Name}: {triangles}";
        Assert.True(!heavy.Any(), string.Join("\n", heavy));
        // The lower bound of 1 also catches a creature that comes out empty. Those of kind npc are
        // not limited.
        Assert.All(Creature.All.Where(creature => creature.Kind != "npc"), creature => Assert.InRange(Creatures.Build(creature).Triangles, 1, MaxPerMonster));
    }
}
