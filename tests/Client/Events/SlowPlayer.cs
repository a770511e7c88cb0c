using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.Map;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>Plays like a slow beginner: one click per second, no skills, and a potion at low health.</summary>
sealed class SlowPlayer(TestGame game)
{
    /// <summary>The percentage of health below which a potion is used.</summary>
    const int LOW_LIFE = 40;

    /// <summary>The greatest distance of a click on the ground, in cells. Targets within it are clicked directly.</summary>
    const int STRIDE = 6;

    /// <summary>Seconds until <see cref="Play"/> fails.</summary>
    const int PATIENCE = 360;

    /// <summary>The nearest visible person that a click would attack.</summary>
    public Person? NearestEnemyOf(Being me, float reach) => game.Realm.World.Near<Person>(me, reach).Find(person =>
        ViewportManager.FindPlayer(person.Index) is { } seen && AttackManager.IsAttackable(seen) && me.Map.IsClear(me.Place, person.Place));

    /// <summary>Clicks the chosen target, or the ground on the path to it, until done.</summary>
    public void Play(Func<Person, Being?> choose, Func<bool> isDone)
    {
        for (var end = game.Realm.Now + PATIENCE; !isDone(); game.Step(0.9))
        {
            Assert.True(game.Realm.Now < end, $"Not done in time. The player is at {game.Player.Person?.Place}.");
            if (game.Player.Person is not { IsDead: false } me || ViewportManager.Me is null) continue;
            if (me.LifePercent < LOW_LIFE) game.Click(game.Find<UIItemSlot>("ActionBarPotions/_potionBind0"));
            if (choose(me) is not { } target) continue;
            if (me.DistanceTo(target) < STRIDE && ViewportManager.FindUnit(target.Index) is { } unit && GameDriver.FindClickablePoint(unit.Node) is { } part)
                game.Click(part);
            else Approach(me, target);
        }
    }

    void Approach(Person me, Being target)
    {
        var path = PathFinder.FindPath(me.Place.X, me.Place.Y, target.Place.X, target.Place.Y) ?? [];
        foreach (var cell in path.Take(STRIDE).Reverse())
        {
            var place = ViewportManager.Me!.Position with { X = cell.X, Z = cell.Y };
            // The interface covers some cells.
            if (Screen.Hit(Camera.Main!.WorldToPixels(place).AsVector2()) is not null) continue;
            game.Click(place);
            return;
        }
    }
}
