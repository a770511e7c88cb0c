/*
 * Turns one line of text into a Sample that plays it against a SimulatedGame. Read cuts the script
 * into steps and has ReadStep translate each into an action, all before the sample exists, so a
 * malformed step throws before the first one has run. The actions then run in script order when
 * the sample is given its driver. What depends on the running game, such as which creature has a
 * role, is looked up only at that time.
 */
using System.Globalization;
using Talveria.Client;
using Talveria.Client.Ui;
using Talveria.Realm;

namespace Talveria.Desktop;

/// <summary>Turns the steps of the option --do, separated by semicolons, into a gallery sample. They start in town.</summary>
static class Script
{
    /// <summary>
    /// Goes into the error message for an unknown step, and has to be kept in line with the cases
    /// of ReadStep by hand.
    /// </summary>
    const string STEPS =
        "#command, wait SECONDS, key KEY, open WINDOWID, click PATH, hover PATH, type PATH TEXT, talk NPC, attack [SKILL], accept, picture NAME";

    public static Sample Read(string script, string folder)
    {
        // Empty pieces are dropped, so "wait 1;; accept;" gives two steps. A semicolon always
        // separates, even within the text of a type step.
        Action<SimulatedGame>[] steps =
            [.. script.Split(';', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries).Select(line => ReadStep(line, folder))];
        // The gallery names the last image after the sample.
        return new("end", ShowsWorld: true, driver =>
        {
            foreach (var step in steps) step((SimulatedGame)driver);
            return null;
        });
    }

    /// <summary>
    /// Splitting into at most three parts keeps the spaces of a typed text: "type A/b seven tides"
    /// gives "type", "A/b" and "seven tides". The cases are tried in order, so "talk 300" goes by
    /// number and "talk smith" by role. An argument that does not parse, as in "wait long", falls
    /// through to the exception.
    /// </summary>
    static Action<SimulatedGame> ReadStep(string line, string folder) => line.Split(' ', 3) switch
    {
        [['#', ..], ..] => town => town.Command(line[1..]),
        ["wait", var text] when double.TryParse(text, CultureInfo.InvariantCulture, out var seconds) => town => town.Step(seconds),
        ["key", var text] when Enum.TryParse<Key>(text, ignoreCase: true, out var key) => town => town.PressKey(key),
        ["open", var text] when Enum.TryParse<WindowId>(text, ignoreCase: true, out var id) => town => town.Open(id),
        ["click", var path] => town => town.Click(path),
        ["hover", var path] => town => town.Locate().Hover(path),
        ["type", var path, var text] => town => town.Type(path, text),
        ["talk", var text] when ushort.TryParse(text, out var npc) => town => town.TalkTo(npc),
        ["talk", var role] => town => town.TalkTo(town.Realm.World.Beings.OfType<Creature>().FirstOrDefault(npc => npc.Role?.Name == role)?.Id
            ?? throw new GameDriverException($"Nobody in town is the {role}.")),
        ["attack"] => static town => town.Attack(),
        ["attack", var text] when ushort.TryParse(text, out var skill) => town => town.Attack(skill),
        ["accept"] => static town => town.Accept(),
        ["picture", var name] => town => town.SaveScreenshot(Path.Combine(folder, name + ".png")),
        _ => throw new Options.InvalidOptionException($"\"{line}\" is not a step. Steps are {STEPS}."),
    };
}
