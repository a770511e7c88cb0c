using System.Diagnostics;
using System.Globalization;
using System.Numerics;

namespace Talveria.Desktop;

/// <summary>Plays a visit by itself, step by step, writes numbered pictures and a line for each step, and ends the game.</summary>
sealed partial class Tour(string folder) : Component
{
    /// <summary>
    /// One thing that the visitor does or waits for. A step fails when it takes longer than its patience, in seconds, or when game
    /// or realm report a fault meanwhile.
    /// </summary>
    sealed record Step(string Name, Func<IEnumerator<Wait>> Do, double Patience = 20);

    int _pictures;

    /// <summary>Whether all steps went well, and the closing of the game after them.</summary>
    public bool Succeeded { get => field && Log.Faults == 0; private set; }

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
            while (running.IsRunning && Stopwatch.GetElapsedTime(began).TotalSeconds < step.Patience) yield return Wait.Frame;
            running.Stop();
            failed = !ended || Log.Faults > 0;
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
        // Ends like a game whose terminal is closed, by which nothing may be lost.
        if (OperatingSystem.IsWindows()) Game.Quit();
        else Process.Start("sh", ["-c", $"kill {Environment.ProcessId}"]).Dispose();
    }

    static IEnumerator<Wait> Follow(IEnumerator<Wait> steps, Action ended)
    {
        while (steps.MoveNext()) yield return steps.Current;
        ended();
    }

    // What a visitor can do

    static Step Until(string name, Func<bool> condition, double patience = 20)
    {
        return new(name, Steps, patience);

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

    /// <summary>Clicks a control by its path as soon as it is there, usable, and nothing lies over it.</summary>
    static Step Click(string path)
    {
        return new($"click {path}", Steps);

        IEnumerator<Wait> Steps()
        {
            yield return Wait.Until(() => Screen.Find<Element>(path) is { IsOn: true });
            // The control has its place only after the next layout.
            yield return Wait.Frame;
            yield return Wait.Until(() => Screen.Find<Element>(path) is { IsOn: true, IsUsable: true } control
                && Screen.Hit(control.ScreenMiddle)?.Node.IsBelow(control.Node) == true);
            // A press that comes before anybody can have seen what it meets does not count.
            Game.Input.MovePointer(Screen.Find<Element>(path)!.ScreenMiddle);
            yield return Wait.RealSeconds(Pointer.Glance);
            foreach (var wait in ClickAt(Screen.Find<Element>(path)!.ScreenMiddle, MouseButton.Left)) yield return wait;
        }
    }

    /// <summary>Clicks a place of the world as the main camera sees it.</summary>
    static Step ClickWorld(string name, Func<Vector3?> place, MouseButton button = MouseButton.Left)
    {
        return new($"click {name}", Steps);

        IEnumerator<Wait> Steps()
        {
            yield return Wait.Until(() => place() is not null && Camera.Main is not null);
            foreach (var wait in ClickAt(Camera.Main!.ToPicture(place()!.Value).AsVector2(), button)) yield return wait;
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

    /// <summary>Writes a line into the chat.</summary>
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
