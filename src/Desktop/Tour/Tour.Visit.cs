using System.Numerics;
using System.Reflection;
using Talveria.Client;
using Talveria.Client.Items;
using Talveria.Client.Map;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Desktop;

partial class Tour
{
    /// <summary>Marks a method as a station of the tour. Stations begin and end in town with all windows closed, and each has its own file.</summary>
    [AttributeUsage(AttributeTargets.Method)]
    sealed class StationAttribute(int order = 100) : Attribute
    {
        public int Order => order;
    }

    IEnumerable<Step> Visit() => Enter().Concat(
        from method in typeof(Tour).GetMethods(BindingFlags.Instance | BindingFlags.Static | BindingFlags.NonPublic)
        let station = method.GetCustomAttribute<StationAttribute>()
        where station is not null && Options.Current.Wants(method.Name)
        orderby station.Order, method.Name
        from step in (IEnumerable<Step>)method.Invoke(this, null)!
        select step).Concat(Leave());

    /// <summary>Registers or logs in, and enters the town.</summary>
    IEnumerable<Step> Enter()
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
        const string ACCOUNT = "ysmera.vale", PASSWORD = "seven tides";
        foreach (var step in Fill(ACCOUNT, "ysmera@ribwater.org", PASSWORD, PASSWORD)) yield return step;
        yield return Picture("register");
        yield return Click("LoginScreen/_registerConfirmButton");
        // On a second tour the account exists, so registering fails and the last channel is offered first.
        const string OTHER_CHANNELS = "LoginScreen/_channelStoredChangeButton";
        var answer = Until("an answer", static () => UIPopUpManager.IsActiveInstance()
            || Screen.Find<UIWindow>("UIChannel") is { IsOpen: true } || Screen.Find<Element>(OTHER_CHANNELS) is { IsOn: true });
        yield return answer;
        if (UIPopUpManager.IsActiveInstance())
        {
            yield return Click("UIPopUpManager/_accept");
            yield return Click("LoginScreen/_registerCancelButton");
            foreach (var step in Fill(ACCOUNT, PASSWORD)) yield return step;
            yield return Click("LoginScreen/_loginButton");
            yield return answer;
        }
        if (Screen.Find<Element>(OTHER_CHANNELS) is { IsOn: true }) yield return Click(OTHER_CHANNELS);
        yield return Until("the channels", static () => Screen.Find<UIWindow>("UIChannel") is { IsOpen: true });
        yield return Pause(0.5);
        yield return Picture("channels");
        yield return Click("UIChannel/_selectButton");
        yield return Until("the characters", static () => SceneLoader.IsCharacterCreate || SceneLoader.IsCharacterSelect);
        var isNew = SceneLoader.IsCharacterCreate;
        (int Class, string Name)[] missing = isNew
            ? [(CharacterClass.DarkLord, "Aldren"), (CharacterClass.Elf, "Sorrelle"), (CharacterClass.DarkKnight, "Ysmera")]
            : [];
        foreach (var (id, name) in missing)
        {
            var isLast = name == missing[^1].Name;
            yield return Click($"Qel_CharacterCreate/class{id}");
            yield return Click("Qel_CharacterCreate/_nameInput");
            yield return Type(name);
            yield return Pause(0.5);
            if (isLast) yield return Picture("create");
            yield return Click("Qel_CharacterCreate/_createButton");
            yield return Until("the characters", static () => SceneLoader.IsCharacterSelect);
            if (!isLast) yield return Click("Qel_CharacterSelect/_createButton");
        }
        yield return Click("Qel_CharacterSelect/Ysmera");
        yield return Pause(1);
        yield return Picture("characters");
        yield return Click("Qel_CharacterSelect/_playButton");
        yield return Until("the world", static () => SceneLoader.IsGameplay && ViewportManager.Me is not null);
        yield return Pause(2);
        yield return Picture("town");
        if (isNew) yield return Click("UITutorialMessage/_disableButton");
        // The box of the welcome package would interrupt some station.
        yield return Say("#welcome 0");
        yield return Belongings();
    }

    /// <summary>Receives an item right before the game ends. It must be saved like everything else.</summary>
    static IEnumerable<Step> Leave()
    {
        const ushort ALE = 7177;
        var ale = InventoryManager.Instance.GetItemAmount(ALE);
        yield return Say($"#item {ALE} 3");
        yield return Until("a last gift", () => InventoryManager.Instance.GetItemAmount(ALE) == ale + 3);
        yield return Belongings();
    }

    /// <summary>Writes the character's belongings into the step's name, so that the reports of two tours can be compared.</summary>
    static Step Belongings() => Until(string.Join(' ',
    [
        $"own level {CharacterManager.Level} coins {InventoryManager.Instance.Coins}",
        .. InventoryManager.Instance.GetItems().Select(static held => $"{held.Key}:{held.Value.Id}+{held.Value.Level}x{held.Value.Durability}"),
    ]), static () => true);

    static IEnumerable<Step> Fill(params string[] words) => words.SelectMany(static word => (Step[])[Type(word), Press(Key.Tab)]);

    /// <summary>Walks by clicks on the ground, each a few cells further along the path.</summary>
    static Step WalkTo(string name, Func<Vector2?> goal)
    {
        // Cells between the character and a click, and between the goal and the end of the walk.
        const int AHEAD = 6, NEAR = 4;
        return new($"walk to {name}", Steps, 60);

        IEnumerator<Wait> Steps()
        {
            yield return Wait.Until(() => goal() is not null && ViewportManager.Me is not null);
            while (ViewportManager.Me is { } me && goal() is { } target
                && WorldData.Distance2(me.Position, WorldManager.GetHeight(target.X, target.Y)) > NEAR)
            {
                if (PathFinder.Get(me.Position, WorldManager.GetHeight(target.X, target.Y)) is { Count: > 0 } path)
                {
                    var ahead = Math.Clamp(path.Count - 1 - NEAR, 0, AHEAD);
                    while (ahead > 0 && IsCovered(path[ahead])) ahead--;
                    var next = path[ahead];
                    var click = ClickWorld("", () => WorldManager.GetHeight(next.X, next.Y));
                    for (var steps = click.Do(); steps.MoveNext();) yield return steps.Current;
                }
                yield return Wait.Seconds(0.8);
            }
        }
    }

    /// <summary>Whether a click cannot hit the ground there, because it is off the screen or behind a unit, an object or the HUD.</summary>
    static bool IsCovered(Vector2 place)
    {
        if (Camera.Main is not { } camera) return false;
        var pixel = camera.WorldToPixels(WorldManager.GetHeight(place.X, place.Y)).AsVector2();
        if (pixel != Vector2.Clamp(pixel, Vector2.Zero, new(Window.Width - 1, Window.Height - 1))) return true;
        return Screen.Hit(pixel) is not null || Picking.Find(pixel) is not null;
    }
}
