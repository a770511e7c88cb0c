using System.Diagnostics;
using System.Globalization;
using System.Numerics;

namespace Talveria.Desktop;

/// <summary>Plays the game automatically. Writes numbered screenshots and a report with a line for each step, then ends the game.</summary>
sealed partial class Tour(string folder) : Component
{
    /// <summary>
    /// An action, or something to wait for. A step fails if it takes longer than its timeout in seconds, or if the game or the realm
    /// logs an error.
    /// </summary>
    sealed record Step(string Name, Func<IEnumerator<Wait>> Do, double Timeout = 20);

    int _pictures;

    /// <summary>Whether all steps succeeded, and no error was logged while the game closed.</summary>
    public bool Succeeded { get => field && Log.ErrorCount == 0; private set; }

    protected override void OnStart()
    {
        Window.ListensToDevices = false;
        Directory.CreateDirectory(folder);
        foreach (var old in Directory.GetFiles(folder, "??-*.png")) File.Delete(old);
        Run(Play());
    }

    IEnumerator<Wait> Play()
    {
        using var report = new StreamWriter(Path.Combine(folder, "tour.txt")) { AutoFlush = true };
        var failed = false;
        foreach (var step in Visit())
        {
            var began = Stopwatch.GetTimestamp();
            var ended = false;
            var running = Run(Follow(step.Do(), () => ended = true));
            while (running.IsRunning && Stopwatch.GetElapsedTime(began).TotalSeconds < step.Timeout) yield return Wait.Frame;
            running.Stop();
            failed = !ended || Log.ErrorCount > 0;
            var seconds = Stopwatch.GetElapsedTime(began).TotalSeconds.ToString("0.0", CultureInfo.InvariantCulture);
            report.WriteLine($"{(failed ? "FAILED" : "ok")}\t{seconds} s\t{step.Name}");
            if (failed) break;
        }
        if (failed)
        {
            Window.TakePicture(Path.Combine(folder, $"{++_pictures:00}-failed.png"));
            yield return Wait.Frame;
        }
        Succeeded = !failed;
        // Ends the game by a signal, to test that nothing is lost when it is terminated from outside.
        if (OperatingSystem.IsWindows()) Game.Quit();
        else Process.Start("sh", ["-c", $"kill {Environment.ProcessId}"]).Dispose();
    }

    static IEnumerator<Wait> Follow(IEnumerator<Wait> steps, Action ended)
    {
        while (steps.MoveNext()) yield return steps.Current;
        ended();
    }

    // Steps

    static Step Until(string name, Func<bool> condition, double timeout = 20)
    {
        return new(name, Steps, timeout);

        IEnumerator<Wait> Steps() { yield return Wait.Until(condition); }
    }

    static Step Pause(double seconds)
    {
        return new($"wait {seconds.ToString(CultureInfo.InvariantCulture)} s", Steps, seconds + 20);

        IEnumerator<Wait> Steps() { yield return Wait.RealSeconds(seconds); }
    }

    static Step Type(string text)
    {
        return new($"type {text}", Steps);

        IEnumerator<Wait> Steps()
        {
            foreach (var letter in text)
            {
                Game.Input.Type(letter.ToString());
                yield return Wait.Frame;
            }
        }
    }

    static Step Press(Key key)
    {
        return new($"press {key}", Steps);

        IEnumerator<Wait> Steps()
        {
            Game.Input.Set(key, true);
            yield return Wait.Frame;
            Game.Input.Set(key, false);
            yield return Wait.Frame;
        }
    }

    /// <summary>Clicks the control with this path as soon as it is visible, enabled and not covered.</summary>
    static Step Click(string path)
    {
        return new($"click {path}", Steps);

        IEnumerator<Wait> Steps()
        {
            yield return Wait.Until(() => Screen.Find<Element>(path) is { IsOn: true });
            // A new control has no position before the next layout.
            yield return Wait.Frame;
            yield return Wait.Until(() => Screen.Find<Element>(path) is { IsOn: true, IsUsable: true } control
                && Screen.Hit(control.ScreenMiddle)?.Node.IsSameOrBelow(control.Node) == true);
            // The game ignores clicks on controls that have only just appeared under the pointer.
            Game.Input.MovePointer(Screen.Find<Element>(path)!.ScreenMiddle);
            yield return Wait.RealSeconds(Pointer.ReactionTime);
            foreach (var wait in ClickAt(Screen.Find<Element>(path)!.ScreenMiddle, MouseButton.Left)) yield return wait;
        }
    }

    /// <summary>Clicks a position in the world.</summary>
    static Step ClickWorld(string name, Func<Vector3?> place, MouseButton button = MouseButton.Left)
    {
        return new($"click {name}", Steps);

        IEnumerator<Wait> Steps()
        {
            yield return Wait.Until(() => place() is not null && Camera.Main is not null);
            foreach (var wait in ClickAt(Camera.Main!.WorldToPixels(place()!.Value).AsVector2(), button)) yield return wait;
        }
    }

    static IEnumerable<Wait> ClickAt(Vector2 pixel, MouseButton button)
    {
        Game.Input.MovePointer(pixel);
        yield return Wait.Frame;
        Game.Input.Set(button, true);
        yield return Wait.Frame;
        Game.Input.Set(button, false);
        yield return Wait.Frame;
    }

    /// <summary>Sends a chat message, or a command of the practice realm if it begins with #.</summary>
    static Step Say(string line)
    {
        return new($"say {line}", Steps);

        IEnumerator<Wait> Steps()
        {
            foreach (var step in (Step[])[Press(Key.Enter), Type(line), Press(Key.Enter)])
                for (var steps = step.Do(); steps.MoveNext();) yield return steps.Current;
        }
    }

    Step Picture(string name)
    {
        return new($"picture {name}", Steps);

        IEnumerator<Wait> Steps()
        {
            var path = Path.Combine(folder, $"{++_pictures:00}-{name}.png");
            Window.TakePicture(path);
            yield return Wait.Until(() => File.Exists(path));
        }
    }
}
