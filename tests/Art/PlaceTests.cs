/*
 * Checks the maps as data: which cells can be walked, what blocks them, what hides what, and how
 * long the first walk takes. Each test gets a place from Maps.Get and compares its plan of marks,
 * streets and paths with its spots or its grid of cells. The grid lies row by row behind a header
 * of Cells.Header entries, so a position belongs to entry Y * SIDE + X after it, with fractions
 * cut off. The first mark of a plan serves as the starting point for reachability and distances.
 */
using System.Numerics;
using Talveria.Art.Places;
using WalkAnswers = Talveria.Realm.WalkAnswers;

namespace Talveria.Tests.Art;

public class PlaceTests
{
    /// <summary>Cells along an edge of a map.</summary>
    const int SIDE = 256;

    public static TheoryData<string> AllMaps => [.. Maps.Bundles];

    [Theory]
    [MemberData(nameof(AllMaps))]
    public void Marks_can_be_reached_and_only_solid_objects_block(string map)
    {
        var place = Maps.Get(map);
        // The header is cut off before the search, so CanStand indexes the result without it.
        // Position (3.7, 2.2) is entry 2 * 256 + 3 = 515.
        var reached = Cells.FindReachable(place.Cells.AsSpan(Cells.Header), place.Plan.Marks[0].Position);
        bool CanStand(Vector2 at) => reached[(int)at.Y * SIDE + (int)at.X];

        Assert.All(place.Plan.Marks, mark => Assert.True(CanStand(mark.Position), $"{mark.Name} cannot be reached"));
        Assert.All(place.Spots, spot =>
        {
            var thing = Thing.All[spot.Thing];
            var hasRoom = thing.IsOpen || thing.IsSeat;
            // Things that do not block pass here. A blocking thing must leave its own cell free if
            // it is open or a seat, and must close it otherwise.
            Assert.False(thing.Blocks && hasRoom != CanStand(spot.Position), $"the {spot.Thing} at {spot.Position} should {(hasRoom ? "not " : "")}block");
            Assert.False(thing.IsWalkable && !CanStand(spot.Position), $"the {spot.Thing} at {spot.Position} cannot be crossed");
            Assert.All(place.Plan.Marks, mark => Assert.False(thing.IsUnderRoof(spot, mark.Position), $"the {spot.Thing} hides {mark.Name}"));
            Assert.InRange(place.HeightOf(spot), -10, 10);
        });
    }

    [Theory]
    [InlineData("world1")]
    [InlineData("world2")]
    [InlineData("world3")]
    public void A_landmark_is_visible_from_every_point_of_a_road(string map)
    {
        var place = Maps.Get(map);
        var landmarks = place.Spots.Where(spot => Thing.All[spot.Thing].IsLandmark).ToList();

        // The offset runs from the road point to the landmark, so the point is the origin of the
        // view. A landmark closer than 6 counts even when its position is off screen.
        Assert.All(place.Plan.Paths.Concat(place.Plan.Streets).SelectMany(road => road.Points), point => Assert.True(
            landmarks.Exists(spot => Thing.All[spot.Thing].Distance(spot, point) < 6 || IsOnScreen(spot.Position - point)), $"no landmark is visible from {point}"));

        // The camera looks down diagonally and shows a trapezoid.
        static bool IsOnScreen(Vector2 offset)
        {
            // Turns the offset by 45 degrees, so that up grows towards -X and +Y. The offset (-5,
            // 5) gives up 7.07 and aside 0 and is visible, while (5, -5) gives up -7.07 and falls
            // just below the lower edge.
            var up = (offset.Y - offset.X) / MathF.Sqrt(2);
            var aside = MathF.Abs(offset.X + offset.Y) / MathF.Sqrt(2);
            return up is > -7 and < 11 && aside < 12 + up * .4f;
        }
    }

    // NPCs behind a wall cannot be clicked.
    [Theory]
    [InlineData("world1")]
    [InlineData("world3")]
    public void No_wall_hides_a_merchant_from_the_street(string map)
    {
        var place = Maps.Get(map);
        bool Has(Vector2 at, int kinds) => (place.Cells[Cells.Header + (int)at.Y * SIDE + (int)at.X] & kinds) != 0;

        // A mark without a radius is the place of one NPC.
        foreach (var mark in place.Plan.Marks.Where(mark => mark.Radius == 0))
        {
            // Yaw is in degrees, and 0 faces +Y. The dot product below keeps only points in front
            // of the NPC.
            var (sin, cos) = MathF.SinCos(mark.Yaw * MathF.PI / 180);
            var streetPoints = place.Plan.Streets.Concat(place.Plan.Paths).SelectMany(road => road.Points).Append(place.Plan.Marks[0].Position)
                .Where(point => Vector2.Distance(point, mark.Position) < 12 && Vector2.Dot(point - mark.Position, new(sin, cos)) > 0)
                .Where(point => Has(point, Cells.Safe) && !Has(point, Cells.Wall | Cells.Low));
            // Samples the line from the point up to 39/40 of the way, so the NPC's exact position
            // is left out. Points are closer than 12, which keeps the samples less than 0.3 cells
            // apart.
            Assert.All(streetPoints, point => Assert.False(
                Enumerable.Range(0, 40).Any(step => Has(Vector2.Lerp(point, mark.Position, step / 40f), Cells.Wall)),
                    $"{mark.Name} at {mark.Position} is hidden from {point}"));
        }
    }

    [Fact]
    public void The_first_monsters_are_at_most_twenty_seconds_from_the_start()
    {
        // Both legs are straight lines from the first mark of their map, walked in town and run
        // outside.
        var secondsInTown = DistanceFromStart("world1", "GateRibwater") / WalkAnswers.WALK;
        var secondsOutside = DistanceFromStart("world2", "Burrs") / WalkAnswers.RUN;
        Assert.InRange(secondsInTown + secondsOutside, 0, 20);

        static float DistanceFromStart(string map, string to)
        {
            var marks = Maps.Get(map).Plan.Marks;
            return Vector2.Distance(marks[0].Position, marks.First(mark => mark.Name == to).Position);
        }
    }
}
