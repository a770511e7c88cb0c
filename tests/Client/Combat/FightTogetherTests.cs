/*
 * Checks what changes when two players fight side by side: where they stand around one monster,
 * who is credited with a kill, and how the death of a boss is announced. The first test lets the
 * client walk and attack through AttackManager. The other two act on the realm's world directly,
 * so no walking or attack timing affects their counts and messages.
 */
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
        GameInTown.Warp(TestGame.HUNTING_GROUND, 64, 121);
        var person = OwnSession.Person!;
        var start = person.Place;
        var monster = GameInTown.Realm.World.Spawn(0, person.Map, start + new Vector2(6, 0), 1);
        // Both walks need the same goal, so that a different end point shows the effect of the
        // other player standing on the usual one.
        monster.Speed = 0;
        var usual = WalkUpAndAttack();
        GameInTown.Realm.World.Teleport(person, start);
        GameInTown.Realm.World.Warp(Other.Session, person.Map.Number, usual);
        Other.Send(PacketCode.WORLD_LOADED);
        Assert.True(Vector2.Distance(usual, WalkUpAndAttack()) >= 0.8f);
        Assert.True(monster.Life < monster.MaxLife);

        // Returns where the character stands after its first new attack. Attacks are counted from
        // before the order, because those of the first walk would otherwise end the second wait at
        // once.
        Vector2 WalkUpAndAttack()
        {
            GameInTown.Step(1);
            var before = GameInTown.CountSent(PacketCode.ATTACK);
            AttackManager.ProcessAttack(monster.Index, false, AttackManager.NoPoint);
            GameInTown.WaitUntil(() => GameInTown.CountSent(PacketCode.ATTACK) > before, 10);
            GameInTown.Step(0.1);
            return new(ViewportManager.Me!.Position.X, ViewportManager.Me.Position.Z);
        }
    }

    [Fact]
    public void A_kill_counts_for_every_player_who_hit_the_monster()
    {
        var world = GameInTown.Realm.World;
        var blows = GameInTown.Realm.Get<AttackResolver>();
        var hunters = new[] { OwnSession, Other.Session };
        var burr = world.Spawn(0, world.Town, OwnSession.Person!.Place);
        // One point of damage from each is enough to be credited.
        foreach (var hunter in hunters) blows.DealDamage(hunter.Person!, burr, 1, 0);
        world.Kill(burr, OwnSession.Person);
        Assert.Equal([1, 1], hunters.Select(KillsOf));

        burr = world.Spawn(0, world.Town, OwnSession.Person!.Place);
        // Only the other player hits this burr, and the heal cancels that hit. The counts
        // therefore go from 1 and 1 to 2 for the killer and 1 for the other.
        blows.DealDamage(Other.Session.Person!, burr, 1, 0);
        // Once a monster is fully healed, earlier hits no longer count.
        world.Heal(burr, burr.MaxLife);
        world.Kill(burr, OwnSession.Person);
        Assert.Equal([2, 1], hunters.Select(KillsOf));

        // Quest 1 counts killed burrs.
        static int KillsOf(Session hunter) => QuestAnswers.ActiveQuests(hunter).Single(static errand => errand.Quest == 1).Amounts[0];
    }

    [Fact]
    public void The_death_of_a_boss_is_announced_once()
    {
        const ushort TOLLEN = 7;

        var world = GameInTown.Realm.World;
        var person = OwnSession.Person!;
        var boss = world.Spawn(TOLLEN, person.Map, person.Place, 1);
        // Both players take part, but the single message must name the one who kills.
        world.Hurt(boss, 1, person);
        world.Kill(boss, Other.Session.Person);
        GameInTown.Step(0.5);
        var news = Assert.Single(GameInTown.Locate<UIChat>().Tab((int)ChatType.System).Texts, static text => text.Contains("has slain"));
        Assert.StartsWith(Other.Session.Character.Name, news);
    }
}
