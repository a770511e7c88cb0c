/*
 * Wins four timed events as a player would, with clicks on enemies and on the ground, for both new
 * and strong characters. Fight is the common loop: it attacks what is near, otherwise lets
 * StepTowards approach a goal, and stops when its condition holds. Three events need one such
 * fight around the start of the map, while FetchTheBlade chains several to carry out the steps of
 * the fourth. Positions come from the client's view, and only the match and the player's life are
 * read from the realm.
 */
using System.Numerics;
using Talveria.Client.Events;
using Talveria.Client.Map;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>Plays the timed events with clicks on the ground and on enemies.</summary>
public class EventClickTests
{
    /// <summary>The distance in cells within which enemies are attacked.</summary>
    const float SIGHT = 6;

    /// <summary>The greatest distance of a click on the ground.</summary>
    const float STRIDE = 3.5f;

    static Vector2 Here => WorldData.Vector3toVector2(ViewportManager.Me!.Position);

    static bool IsNear(WorldUnit unit) => Vector2.Distance(WorldData.Vector3toVector2(unit.Position), Here) < SIGHT;

    /// <summary>
    /// Clicks at most 3.5 cells ahead: with the goal 7 cells away, the point lies halfway. Within
    /// one cell there is no click, but time still passes, so a waiting loop goes on.
    /// </summary>
    static void StepTowards(TestGame game, Vector2 goal)
    {
        var place = Vector2.Lerp(Here, goal, Math.Min(1, STRIDE / Vector2.Distance(Here, goal)));
        if (Vector2.Distance(Here, goal) > 1) game.Click(WorldManager.GetHeight(place.X, place.Y));
        game.Step(0.7);
    }

    /// <summary>Attacks nearby enemies, and walks towards the goal while there are none.</summary>
    static void Fight(TestGame game, Vector2 goal, Func<bool> until)
    {
        WorldUnit? foe = null;
        // The limit of 400 turns at 0.7 seconds each gives a fight about 280 seconds of game time.
        for (var turn = 0; turn < 400 && !until(); turn++)
        {
            if (game.Player.Person is { } person && person.Life < person.MaxLife / 2) UserManager.HPPotionUse();
            // The foe is kept from turn to turn and replaced only when it is destroyed, dead,
            // hidden or out of reach, so the attacks stay on one enemy.
            if (foe is not { IsDestroyed: false, IsLive: true, Node.Active: true } || !IsNear(foe)) foe = ViewportManager.GetNearestTarget(0);
            if (foe is not null && IsNear(foe))
            {
                game.Click(foe.Position + Vector3.UnitY * 0.6f);
                game.Step(0.7);
            }
            else StepTowards(game, goal);
        }
        // The loop also ends when the turns run out, so the condition is checked once more.
        Assert.True(until());
    }

    [Theory]
    [InlineData("keep", false), InlineData("keep", true), InlineData("deck", false), InlineData("deck", true)]
    [InlineData("hold", false), InlineData("hold", true), InlineData("tide", false), InlineData("tide", true)]
    public void New_and_strong_characters_can_win(string name, bool isHero)
    {
        using var game = TestGame.InTown();
        if (isHero) game.Command("hero").Step(2);
        game.Command($"event {name}").Step(2);
        var match = game.Realm.All<EventAnswers>().Single(one => one.Name == name).Match!;
        if (name == "keep") FetchTheBlade(game, match);
        else Fight(game, match.Map.Start.Place, () => match.IsWon is not null);
        Assert.True(match.IsWon);
    }

    static void FetchTheBlade(TestGame game, Match match)
    {
        // The order matters: the door must fall before the statue can be reached, and the weapon
        // must be picked up before the way back. The last leg ends at Y below 70, a little before
        // the landing at 68, since StepTowards stops short of its goal.
        Vector2 beforeTheBridge = new(128.5f, 102), landing = new(128.5f, 68);
        Fight(game, beforeTheBridge, static () => BloodCastle.Instance.SubState >= BloodCastleSubState.DOOR_KILL);
        Fight(game, match.Mark("Statue").Place, static () => BloodCastle.Instance.SubState == BloodCastleSubState.DELIVER_WEAPON);
        game.Step(1.5).Locate<UIBloodCastleWeapon>().Click("_pickUpButton");
        Fight(game, landing, static () => Here.Y < 70);
        // The ferryman is farther south than any enemy.
        game.Click(Game.Root.All<WorldCreature>().MinBy(static one => one.Position.Z)!.Node);
        game.Step(3);
    }
}
