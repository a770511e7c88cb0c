using Talveria.Client.Startup;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Engine;

namespace Talveria.Desktop;

partial class Tour
{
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
        foreach (var word in (string[])["ysmera.vale", "ysmera@ribwater.org", "seven tides", "seven tides"])
        {
            yield return Type(word);
            yield return Press(Key.Tab);
        }
        yield return Picture("register");
        yield return Click("LoginScreen/_registerConfirmButton");
        yield return Until("the channels", static () => Screen.Find<UIWindow>("UIChannel") is { IsOpen: true });
        yield return Pause(0.5);
        yield return Picture("channels");
        yield return Click("UIChannel/_selectButton");
        yield return Until("character creation", static () => SceneLoader.IsCharacterCreate);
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
        yield return Until("the world", static () => SceneLoader.IsGameplay && ViewportManager.Me is not null);
        yield return Pause(2);
        yield return Picture("town");

        yield return Press(Key.I);
        yield return Press(Key.B);
        yield return Pause(1);
        yield return Picture("bags");
    }
}
