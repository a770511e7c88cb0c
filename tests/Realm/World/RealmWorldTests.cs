/*
 * Checks the simulated world from two sides: what the realm holds, read through _game.Realm.World,
 * and what the player's client shows, read from ViewportManager. The tests change the realm by
 * command, packet or direct call, then call Step so that time passes and the effects can reach the
 * client. After the player warps, WORLD_LOADED is sent by hand before the test goes on.
 */
using System.Numerics;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Realm;

public sealed class RealmWorldTests : IDisposable
{
    readonly TestGame _game = TestGame.InWorld(ArtFolder.Path);

    public void Dispose() => _game.Dispose();

    [Fact]
    public void The_town_has_simulated_players_and_a_gate_to_the_hunting_ground()
    {
        _game.Command("warp 1");
        OutPacket.SendSimple(PacketCode.WORLD_LOADED);
        _game.Step(0.5);
        Assert.True(ViewportManager.UnitList.OfType<WorldPlayer>().Count() > 6);
        Assert.Contains(ViewportManager.UnitList, unit => unit.Type == WorldObjectType.NPC && unit.MovementSpeed == 0);

        // Positions are copied values, so the dictionary keeps the old places while the units
        // move.
        var starts = ViewportManager.UnitList.ToDictionary(unit => unit.ID, unit => unit.Position);
        _game.Step(20);
        Assert.Contains(ViewportManager.UnitList, unit => starts.TryGetValue(unit.ID, out var start) && Vector3.Distance(start, unit.Position) > 1);

        // The gate is too far away.
        OutPacket.Create(PacketCode.GATE_USE).AddUInt16(1).Send();
        _game.Step();
        Assert.Equal(World.TOWN, _game.Player.Character!.World);
        _game.Command("warp 1 170 126");
        OutPacket.SendSimple(PacketCode.WORLD_LOADED);
        _game.Step();
        OutPacket.Create(PacketCode.GATE_USE).AddUInt16(1).Send();
        _game.Step(0.2);
        Assert.Equal(World.HUNTING_GROUND, _game.Player.Character!.World);
    }

    [Fact]
    public void There_are_monsters_for_every_level_up_to_400()
    {
        var world = _game.Realm.World;
        var creatures = world.MapNumbers.SelectMany(number => world.On(world.Map(number))).OfType<Creature>();
        var levels = creatures.Where(static creature => AttackResolver.IsMonster(creature) && !BossAnswers.IsBoss(creature))
            .Select(static creature => creature.Level).ToList();
        // For player level 100 the limits are min(70, 97) = 70 and max(110, 101) = 110. For level
        // 5 they are min(3.5, 2) = 2 and max(5.5, 6) = 6. So the fixed distances decide at low
        // levels and the percentages at high ones.
        Assert.All(Enumerable.Range(1, 400), level => Assert.Contains(levels, monster => Suits(monster, level)));

        // Up to 3 levels or 30% below the player, and 1 level or 10% above.
        static bool Suits(int monster, int player) => monster >= Math.Min(0.7 * player, player - 3) && monster <= Math.Max(1.1 * player, player + 1);
    }

    [Theory]
    [InlineData(World.TOWN, "Start")]
    [InlineData(World.HUNTING_GROUND, "Crabs")]
    [InlineData(World.HUNTING_GROUND, "Golems")]
    [InlineData(World.HUNTING_GROUND, "Warden")]
    public void Roaming_beings_avoid_each_other_and_obstacles(ushort number, string mark)
    {
        var world = _game.Realm.World;
        var map = world.Map(number);
        // Beings that fight may stand closer.
        _game.Command("peace");
        foreach (var hunter in world.On(map).Where(being => being.IsControlled)) world.Remove(hunter);
        // The player stands outside the area, so that nobody has to avoid the character.
        var ground = map.Find(mark)!.Value;
        // With a center at X 100 and a radius of 10, the player would stand at X 87, which is 3
        // beyond the edge.
        world.Warp(_game.Player, number, ground.Place with { X = ground.Place.X - ground.Radius - 3 });
        OutPacket.SendSimple(PacketCode.WORLD_LOADED);
        _game.Step(0.2);
        var others = world.Near<Being>(_game.Player.Person!, 25);
        var starts = others.ConvertAll(being => being.Place);

        // 60 steps of 0.5 cover 30 seconds. The places are checked after each step, since a
        // collision could be over by the end.
        for (var i = 0; i < 60; i++)
        {
            _game.Step(0.5);
            Assert.All(others, being =>
            {
                // The 0.1 tolerates slight overlaps: a being with a radius of 0.5 needs only 0.4
                // of open ground.
                Assert.True(map.IsOpen(being.Place, being.Radius - 0.1f), $"A being stands in an obstacle at {being.Place}.");
                Assert.DoesNotContain(others, other => other != being && other.DistanceTo(being) < being.Radius + other.Radius - 0.1f);
            });
        }
        // Beings that never moved would pass the checks above, so at least one must have left its
        // place.
        Assert.NotEqual(starts, others.ConvertAll(being => being.Place));
    }

    [Fact]
    public void Changes_of_attack_speed_level_and_health_are_sent_to_other_players()
    {
        _game.Command("warp 1");
        OutPacket.SendSimple(PacketCode.WORLD_LOADED);
        var other = new OtherPlayer(_game, "Pell").Session;
        _game.Step(0.5);
        var world = _game.Realm.World;
        var person = other.Person!;
        var speed = CombatFormulas.AttackSpeed(person);
        Assert.Equal(speed, Seen().AttackSpeed);

        // The buff lasts 9 seconds, so it still works after the step of 2.
        world.Buff(person, Buffs.HASTE, seconds: 9);
        _game.Step(2);
        Assert.True(CombatFormulas.AttackSpeed(person) > speed);
        Assert.Equal(CombatFormulas.AttackSpeed(person), Seen().AttackSpeed);

        // A new level also restores the health.
        world.Hurt(person, person.MaxLife / 2);
        // Half of the life is gone at this point, so the 100 below shows that it was restored.
        CharacterSheet.SetLevel(other, 30);
        _game.Step(0.5);
        Assert.Equal((30, 100), (Seen().Level, Seen().HP));

        WorldPlayer Seen() => ViewportManager.FindPlayer(person.Index)!;
    }

    [Fact]
    public void Players_who_meet_a_killer_later_also_see_the_status()
    {
        _game.Command("warp 1");
        OutPacket.SendSimple(PacketCode.WORLD_LOADED);
        var other = new OtherPlayer(_game, "Pell").Session;
        var place = other.Person!.Place;
        // The two must be out of sight of each other when the status changes, so that the client
        // learns it from the data sent at the next meeting and not from the change itself.
        MoveTo(place + new Vector2(World.HIDE_DISTANCE + 9, 0));
        _game.Realm.Get<CommandAnswers>().Run(other, $"killer {PKLevelType.KILLER}");
        MoveTo(place);
        Assert.Equal(PKLevelType.KILLER, ViewportManager.FindPlayer(other.Index)!.PKLevel);

        void MoveTo(Vector2 where)
        {
            _game.Realm.World.Teleport(other.Person!, where);
            _game.Step(0.5);
        }
    }

    sealed class LowestNumbers : Random
    {
        /// <summary>
        /// Only this overload returns 0; the other methods of Random keep their behavior.
        /// </summary>
        public override int Next(int maxValue) => 0;
    }

    [Fact]
    public void A_simulated_player_who_sits_does_not_change_the_pose_before_walking()
    {
        var person = _game.Realm.World.SimulatedPlayersInTown.First(static person => person is { Mount: null, IsControlled: false });
        person.WalkTo(null);
        person.State = PlayerState.Sit;
        person.NextActionTime = 0;
        // With these numbers, simulated players rest and do not walk.
        _game.Realm.Random = new LowestNumbers();
        _game.Step(0.2);
        // Shows that a decision was made. Without this check, a person who did nothing at all
        // would pass as well.
        Assert.True(person.NextActionTime > 0);
        Assert.Equal(PlayerState.Sit, person.State);
    }

    [Fact]
    public void A_second_death_after_an_early_revival_lasts_the_full_time()
    {
        var world = _game.Realm.World;
        var person = world.SimulatedPlayersInTown.First();
        world.Kill(person);
        _game.Step(3);
        person.Life = person.MaxLife;
        // The deaths are at 0 and 3 seconds, the checks at 6 and 9. A revival left over from the
        // first death would already show at 6, while the one that belongs to the second death must
        // come between the two checks.
        world.Kill(person);
        _game.Step(3);
        Assert.True(person.IsDead);
        _game.Step(3);
        Assert.False(person.IsDead);
    }

    [Fact]
    public void All_outfits_fit_their_class()
    {
        for (byte id = 0; id < Character.CLASSES; id++)
            for (var tier = 1; tier <= 3; tier++)
            {
                var outfit = ItemList.Outfit(id, tier);
                Assert.Equal(outfit.Count, outfit.DistinctBy(piece => piece.Slot).Count());
                Assert.True(outfit.Count >= 6);
                Assert.All(outfit, piece => Assert.True(ItemList.Find(piece.Item)!.Fits(id)));
            }
    }
}
