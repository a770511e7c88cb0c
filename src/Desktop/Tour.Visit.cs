/*
 * Plays a new player's first session as a sequence of steps: registering, creating characters,
 * looking around town and walking through the gate to the next map. Visit yields the steps one by
 * one, and most of them rely on the window or scene that an earlier step brought up. WalkTo packs
 * a whole walk into a single step, finding the path anew after each click, and asks IsCovered
 * which cells it can click.
 */
using System.Numerics;
using Talveria.Client.Map;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Desktop;

partial class Tour
{
    /// <summary>
    /// The code between two yields runs only when the next step is requested. The caller must
    /// therefore carry out each step before it asks for another, or the conditions below would read
    /// the game's state too early.
    /// </summary>
    IEnumerable<Step> Visit()
    {
        yield return Until("the start screen", static () => SceneLoader.IsLogin);
        yield return Pause(0.5);
        yield return Picture("start");
        yield return Click("StartCorners/_settingsButton");
        yield return Pause(0.5);
        yield return Picture("settings");
        yield return Press(Key.Escape);
        yield return Pause(0.3);

        yield return Click("LoginScreen/_registerButton");
        // Tab alone moves between the fields, so the words must stand in the order of the form,
        // with the password twice.
        foreach (var word in (string[])["ysmera.vale", "ysmera@ribwater.org", "seven tides", "seven tides"])
        {
            yield return Type(word);
            yield return Press(Key.Tab);
        }
        yield return Picture("register");
        yield return Click("LoginScreen/_registerConfirmButton");
        // Who has been here before is offered the last channel first.
        const string OTHER_CHANNELS = "LoginScreen/_channelStoredChangeButton";
        // Either sign ends the wait, so the next line has to check again which of them it was.
        yield return Until("an answer", static () => Screen.Find<UIWindow>("UIChannel") is { IsOpen: true } || Screen.Find<Element>(OTHER_CHANNELS) is { IsOn: true });
        if (Screen.Find<Element>(OTHER_CHANNELS) is { IsOn: true }) yield return Click(OTHER_CHANNELS);
        yield return Until("the channels", static () => Screen.Find<UIWindow>("UIChannel") is { IsOpen: true });
        yield return Pause(0.5);
        yield return Picture("channels");
        yield return Click("UIChannel/_selectButton");
        yield return Until("character creation", static () => SceneLoader.IsCharacterCreate);
        // The character with id 1 must stay last. After each of the others the loop goes back from
        // the character list to creation, while after id 1 it stays in the list, where Ysmera is
        // then chosen. The picture is also taken for id 1 only, when her name is filled in.
        foreach (var (id, name) in ((int, string)[])[(4, "Odrec"), (2, "Corrin"), (1, "Ysmera")])
        {
            yield return Click($"Qel_CharacterCreate/class{id}");
            yield return Click("Qel_CharacterCreate/_nameInput");
            yield return Type(name);
            yield return Pause(0.5);
            if (id == 1) yield return Picture("create");
            yield return Click("Qel_CharacterCreate/_createButton");
            yield return Until("the characters", static () => SceneLoader.IsCharacterSelect);
            if (id != 1) yield return Click("Qel_CharacterSelect/_createButton");
        }
        yield return Click("Qel_CharacterSelect/Ysmera");
        yield return Pause(1);
        yield return Picture("characters");
        yield return Click("Qel_CharacterSelect/_playButton");
        // The scene alone is not enough, because the walks below also need the player's own
        // character.
        yield return Until("the world", static () => SceneLoader.IsGameplay && ViewportManager.Me is not null);
        yield return Pause(2);
        yield return Picture("town");
        yield return Click("UITutorialMessage/_closeButton");

        // Each line is typed between two presses of Enter. The second command brings up the
        // question that is awaited after the loop.
        foreach (var line in (string[])["#notify The Ghost Tide, It rises this evening.", "#popup 2 276 2307"])
        {
            yield return Press(Key.Enter);
            yield return Type(line);
            yield return Press(Key.Enter);
        }
        yield return Until("a question", UIPopUpManager.IsActiveInstance);
        yield return Click("SignsDock/Notifications");
        yield return Pause(0.5);
        yield return Picture("question");
        // The question must be gone before the walk, because an active pop-up is later taken for
        // the gate's own question.
        yield return Click("_cancel");
        yield return Press(Key.Escape);

        yield return Click("BarDock/_menuButton");
        yield return Pause(0.5);
        yield return Picture("menu");
        yield return Click("UIMenu/Inventory");
        yield return Pause(1);
        yield return Picture("bags");
        yield return Press(Key.I);

        // Out of the town, through the gate, onto the next map.
        yield return WalkTo("the gate", static () => GateManager.Gates is [var gate, ..] ? new(gate.X, gate.Y) : null);
        yield return Picture("gate");
        // The last click of the walk may have met the gate itself.
        if (!UIPopUpManager.IsActiveInstance())
            yield return ClickWorld("the gate", static () => WorldManager.GetHeight(GateManager.Gates[0].X, GateManager.Gates[0].Y) + Vector3.UnitY);
        // Answers the gate's question, whether the walk or the extra click raised it.
        yield return Click("UIPopUpManager/_accept");
        // The world's number is not enough: the map must also have finished loading before the
        // next walk.
        yield return Until("the next map", static () => WorldManager.World == 1 && !WorldManager.IsLoading);
        yield return Pause(3);
        yield return Picture("ribwater");
        yield return WalkTo("the burrs", static () => new(68, 130));
        yield return Pause(2);
        yield return Picture("beasts");
    }

    /// <summary>Leads the character by clicks on the ground, each a few cells further along the way.</summary>
    static Step WalkTo(string name, Func<Vector2?> goal)
    {
        // NEAR serves twice: it ends the walk, and it keeps the clicks that many path entries
        // short of the goal.
        const int AHEAD = 6, NEAR = 4;
        return new($"walk to {name}", Steps, 60);

        IEnumerator<Wait> Steps()
        {
            // The goal may be unknown at first, for example while there are no gates yet.
            yield return Wait.Until(() => goal() is not null && ViewportManager.Me is not null);
            // The goal is read again in each round. The walk also ends if the goal or the
            // character disappears.
            while (ViewportManager.Me is { } me && goal() is { } target && WorldData.Distance2(me.Position, WorldManager.GetHeight(target.X, target.Y)) > NEAR)
            {
                // Without a path nothing is clicked, and the search is repeated after the wait
                // below.
                if (PathFinder.Get(me.Position, WorldManager.GetHeight(target.X, target.Y)) is { Count: > 0 } path)
                {
                    // With 20 entries, 20 - 1 - 4 = 15 is limited to index 6; with 8 entries the
                    // index is 3; with 3 entries, -2 is raised to 0. Covered cells then move the
                    // click back towards the start, and entry 0 is clicked even if it is covered.
                    var ahead = Math.Clamp(path.Count - 1 - NEAR, 0, AHEAD);
                    while (ahead > 0 && IsCovered(path[ahead])) ahead--;
                    var next = path[ahead];
                    var click = ClickWorld("", () => WorldManager.GetHeight(next.X, next.Y));
                    // Runs the click's own waits inside this step, so that the whole walk counts
                    // as one step.
                    for (var steps = click.Do(); steps.MoveNext();) yield return steps.Current;
                }
                // Lets the character get ahead before the path is computed from the new position.
                yield return Wait.Seconds(0.8);
            }
        }
    }

    /// <summary>Somebody or something stands before that place, and a click there would mean them.</summary>
    static bool IsCovered(Vector2 place)
    {
        // Without a camera nothing can be tested, and the place counts as free.
        if (Camera.Main is not { } camera) return false;
        var pixel = camera.ToPicture(WorldManager.GetHeight(place.X, place.Y));
        // The ray goes through the pixel at which the place appears, so it meets whatever a click
        // there would meet first.
        return Picking.Cast(camera.RayThrough(new(pixel.X, pixel.Y))) is { Collider: not null };
    }
}
