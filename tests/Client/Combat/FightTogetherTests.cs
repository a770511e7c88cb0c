using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.Social;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

public sealed class FightTogetherTests : TwoPlayers
{
    [Fact]
    public void Two_players_attack_the_same_monster_from_different_places()
    {
        Town.Warp(TestGame.HUNTING_GROUND, 64, 121);
        var person = Own.Person!;
        var start = person.Place;
        var monster = Town.Realm.World.Spawn(0, person.Map, start + new Vector2(6, 0), 1);
        monster.Speed = 0;
        var usual = WalkUpAndAttack();
        Town.Realm.World.Put(person, start);
        Town.Realm.World.Warp(Other.Session, person.Map.Number, usual);
        Other.Send(PacketCode.WORLD_LOADED);
        Assert.True(Vector2.Distance(usual, WalkUpAndAttack()) >= 0.8f);
        Assert.True(monster.Life < monster.MaxLife);

        Vector2 WalkUpAndAttack()
        {
            Town.Step(1);
            var before = Town.CountSent(PacketCode.ATTACK);
            AttackManager.ProcessAttack(monster.Index, false, AttackManager.NoPoint);
            Town.Until(() => Town.CountSent(PacketCode.ATTACK) > before, 10);
            Town.Step(0.1);
            return new(ViewportManager.Me!.Position.X, ViewportManager.Me.Position.Z);
        }
    }

    [Fact]
    public void A_kill_counts_for_every_player_who_hit_the_monster()
    {
        var world = Town.Realm.World;
        var blows = Town.Realm.Get<Blows>();
        var hunters = new[] { Own, Other.Session };
        var burr = world.Spawn(0, world.Town, Own.Person!.Place);
        foreach (var hunter in hunters) blows.Wound(hunter.Person!, burr, 1, 0);
        world.Kill(burr, Own.Person);
        Assert.Equal([1, 1], hunters.Select(KillsOf));

        burr = world.Spawn(0, world.Town, Own.Person!.Place);
        blows.Wound(Other.Session.Person!, burr, 1, 0);
        // Once a monster is fully healed, earlier hits no longer count.
        world.Heal(burr, burr.MaxLife);
        world.Kill(burr, Own.Person);
        Assert.Equal([2, 1], hunters.Select(KillsOf));

        // Quest 1 counts killed burrs.
        static int KillsOf(Session hunter) => QuestAnswers.UnderWay(hunter).Single(static errand => errand.Quest == 1).Amounts[0];
    }

    [Fact]
    public void The_death_of_a_boss_is_announced_once()
    {
        const ushort TOLLEN = 7;

        var world = Town.Realm.World;
        var person = Own.Person!;
        var boss = world.Spawn(TOLLEN, person.Map, person.Place, 1);
        world.Hurt(boss, 1, person);
        world.Kill(boss, Other.Session.Person);
        Town.Step(0.5);
        var news = Assert.Single(Town.Look<UIChat>().Tab((int)ChatType.System).Texts, static text => text.Contains("has slain"));
        Assert.StartsWith(Other.Session.Character.Name, news);
    }
}
