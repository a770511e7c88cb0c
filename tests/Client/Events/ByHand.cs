using System.Numerics;
using Talveria.Client.Map;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>Plays as an unhurried newcomer does: a click in a second, no skills, and a potion when life runs low.</summary>
sealed class ByHand(TestGame game)
{
    const int LOW_LIFE = 40, STRIDE = 6;

    public int Deaths { get; private set; }

    /// <summary>Clicks whom the choice names, or the way there, until it is done.</summary>
    public void Play(Func<Person, Being?> choose, Func<bool> isDone)
    {
        for (var wasDead = false; !isDone(); game.Step(0.9))
        {
            if (game.Player.Person is not { } me || ViewportManager.Me is null) continue;
            if (me.IsDead && !wasDead) Deaths++;
            if (wasDead = me.IsDead) continue;
            if (me.Health < LOW_LIFE) game.Strike(Key.Q);
            if (choose(me) is not { } target) continue;
            if (me.DistanceTo(target) < STRIDE && ViewportManager.FindUnit(target.Index) is { } unit && Visitor.SeenPartOf(unit.Node) is { } part) game.Click(part);
            else Approach(me, target);
        }
    }

    void Approach(Person me, Being target)
    {
        var way = PathFinder.FindPath(me.Place.X, me.Place.Y, target.Place.X, target.Place.Y) ?? [];
        foreach (var cell in way.Take(STRIDE).Reverse().ToList())
        {
            var place = ViewportManager.Me!.Position with { X = cell.X, Z = cell.Y };
            if (Screen.Hit(Camera.Main!.ToPicture(place).AsVector2()) is not null) continue;
            game.Click(place);
            return;
        }
    }
}
