using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.Map;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>Plays as an unhurried newcomer does: a click in a second, no skills, and a potion when life runs low.</summary>
sealed class ByHand(TestGame game)
{
    /// <summary>The percent of life below which a potion is drunk.</summary>
    const int LOW_LIFE = 40;

    /// <summary>Cells that a click on the ground leads on at the most. What is nearer is clicked itself.</summary>
    const int STRIDE = 6;

    /// <summary>Seconds until a player gives up.</summary>
    const int PATIENCE = 360;

    /// <summary>The nearest person in view whom a click would strike.</summary>
    public Person? FoeOf(Being me, float reach) => game.Realm.World.Near<Person>(me, reach).Find(person =>
        ViewportManager.FindPlayer(person.Index) is { } seen && AttackManager.IsAttackable(seen) && me.Map.IsClear(me.Place, person.Place));

    /// <summary>Clicks the being that the choice names, or the ground on the way there, until all is done. Fails after a few minutes.</summary>
    public void Play(Func<Person, Being?> choose, Func<bool> isDone)
    {
        for (var end = game.Realm.Now + PATIENCE; !isDone(); game.Step(0.9))
        {
            Assert.True(game.Realm.Now < end, $"It is not done in time; the player stands at {game.Player.Person?.Place}.");
            if (game.Player.Person is not { IsDead: false } me || ViewportManager.Me is null) continue;
            if (me.Health < LOW_LIFE) game.Click(game.Find<UIItemSlot>("ActionBarPotions/_potionBind0"));
            if (choose(me) is not { } target) continue;
            if (me.DistanceTo(target) < STRIDE && ViewportManager.FindUnit(target.Index) is { } unit && Visitor.SeenPartOf(unit.Node) is { } part)
                game.Click(part);
            else Approach(me, target);
        }
    }

    void Approach(Person me, Being target)
    {
        var way = PathFinder.FindPath(me.Place.X, me.Place.Y, target.Place.X, target.Place.Y) ?? [];
        foreach (var cell in way.Take(STRIDE).Reverse())
        {
            var place = ViewportManager.Me!.Position with { X = cell.X, Z = cell.Y };
            // A part of the interface covers some cells.
            if (Screen.Hit(Camera.Main!.ToPicture(place).AsVector2()) is not null) continue;
            game.Click(place);
            return;
        }
    }
}
