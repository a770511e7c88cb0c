using System.Numerics;
using Talveria.Art.Places;

namespace Talveria.Tests.Art;

public class PlaceTests
{
    /// <summary>Cells along an edge of a map.</summary>
    const int SIDE = 256;

    public static TheoryData<string> AllMaps => [.. Maps.Bundles];

    [Theory]
    [MemberData(nameof(AllMaps))]
    public void People_can_walk_wherever_a_way_is_seen(string map)
    {
        var place = Maps.Get(map);
        var reached = Cells.Reach(place.Cells.AsSpan(Cells.Header), place.Plan.Marks[0].At);
        bool CanStand(Vector2 at) => reached[(int)at.Y * SIDE + (int)at.X];

        Assert.All(place.Plan.Marks, mark => Assert.True(CanStand(mark.At), $"nobody gets to {mark.Name}"));
        Assert.All(place.Spots, spot =>
        {
            var thing = Thing.All[spot.Thing];
            var hasRoom = thing.IsOpen || thing.IsSeat;
            Assert.False(thing.Blocks && hasRoom != CanStand(spot.At), $"the {spot.Thing} at {spot.At} is open and shut at once");
            Assert.False(thing.Carries && !CanStand(spot.At), $"nobody can cross the {spot.Thing} at {spot.At}");
            Assert.All(place.Plan.Marks, mark => Assert.False(thing.UnderRoof(spot, mark.At), $"the {spot.Thing} hides {mark.Name}"));
            Assert.InRange(place.HeightOf(spot), -10, 10);
        });
    }

    [Theory]
    [InlineData("world1")]
    [InlineData("world2")]
    [InlineData("world3")]
    public void No_view_from_a_road_is_without_a_landmark(string map)
    {
        var place = Maps.Get(map);
        var landmarks = place.Spots.Where(spot => Thing.All[spot.Thing].IsLandmark).ToList();

        Assert.All(place.Plan.Paths.Concat(place.Plan.Streets).SelectMany(road => road.Points), point => Assert.True(
            landmarks.Exists(spot => Thing.All[spot.Thing].Distance(spot, point) < 6 || IsOnScreen(spot.At - point)), $"nothing to see from {point}"));

        static bool IsOnScreen(Vector2 way)
        {
            var up = (way.Y - way.X) / MathF.Sqrt(2);
            var aside = MathF.Abs(way.X + way.Y) / MathF.Sqrt(2);
            return up is > -7 and < 11 && aside < 12 + up * .4f;
        }
    }

    // A click on somebody behind a wall does nothing.
    [Theory]
    [InlineData("world1")]
    [InlineData("world3")]
    public void Merchants_answer_everybody_on_the_street_before_them(string map)
    {
        var place = Maps.Get(map);
        bool Has(Vector2 at, int kinds) => (place.Cells[Cells.Header + (int)at.Y * SIDE + (int)at.X] & kinds) != 0;

        // A mark without a radius is somebody's own place, such as a merchant's rug.
        foreach (var mark in place.Plan.Marks.Where(mark => mark.Radius == 0))
        {
            var (sin, cos) = MathF.SinCos(mark.Yaw * MathF.PI / 180);
            var before = place.Plan.Streets.Concat(place.Plan.Paths).SelectMany(road => road.Points).Append(place.Plan.Marks[0].At)
                .Where(point => Vector2.Distance(point, mark.At) < 12 && Vector2.Dot(point - mark.At, new(sin, cos)) > 0)
                .Where(point => Has(point, Cells.Safe) && !Has(point, Cells.Wall | Cells.Low));
            Assert.All(before, point => Assert.False(
                Enumerable.Range(0, 40).Any(step => Has(Vector2.Lerp(point, mark.At, step / 40f), Cells.Wall)),
                    $"{mark.Name} at {mark.At} is hidden from {point}"));
        }
    }

    [Fact]
    public void The_first_monsters_are_twenty_seconds_from_the_start()
    {
        // Cells a second
        const float WALK = 3, RUN = 4.8f;

        Assert.InRange(Way("world1", "GateRibwater") / WALK + Way("world2", "Burrs") / RUN, 0, 20);

        static float Way(string map, string to)
        {
            var marks = Maps.Get(map).Plan.Marks;
            return Vector2.Distance(marks[0].At, marks.First(mark => mark.Name == to).At);
        }
    }
}
