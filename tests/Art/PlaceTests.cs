using System.Numerics;
using Talveria.Art.Places;

namespace Talveria.Tests.Art;

public class PlaceTests
{
    [Theory]
    [InlineData("world1")]
    [InlineData("world2")]
    [InlineData("world3")]
    public void One_walks_where_one_sees_a_way(string map)
    {
        var place = Maps.Get(map);
        var reached = Cells.Reach(place.Cells.AsSpan(3), place.Plan.Marks[0].At);
        bool CanStand(Vector2 at) => reached[(int)at.Y * 256 + (int)at.X];

        Assert.All(place.Plan.Marks, mark => Assert.True(CanStand(mark.At), $"nobody gets to {mark.Name}"));
        Assert.All(place.Spots, spot =>
        {
            var thing = Thing.All[spot.Thing];
            Assert.False(thing.Blocks && (thing.IsOpen || thing.IsSeat) != CanStand(spot.At), $"the {spot.Thing} at {spot.At} is open and shut at once");
            Assert.False(thing.Carries && !CanStand(spot.At), $"one cannot cross the {spot.Thing} at {spot.At}");
            Assert.All(place.Plan.Marks, mark => Assert.False(thing.UnderRoof(spot, mark.At), $"the {spot.Thing} hides {mark.Name}"));
            Assert.InRange(place.HeightOf(spot), -10, 10);
        });
    }
}
