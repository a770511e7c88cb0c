/*
 * Gives each UI test a fresh game that draws into a 1920 by 1080 bitmap instead of a window. xUnit
 * creates a new instance for each test, so the constructor and Dispose surround every single test
 * and set up and clear the state that tests share through Game and Screen. The input helpers
 * change Game.Input and then run a frame, so the UI has had a step to react when they return.
 */
using SkiaSharp;

namespace Talveria.Tests.Engine;

/// <summary>Runs the UI without a window. Tests advance the frames themselves.</summary>
public abstract class UiFixture : IDisposable
{
    protected readonly BitmapDevice Device;

    protected UiFixture()
    {
        Game.Restart();
        // An error that the game reports becomes an exception, so it fails the test.
        Game.ErrorSink = (e, where) => throw new InvalidOperationException(where, e);
        Screen.Resize(1920, 1080);
        Device = new BitmapDevice(1920, 1080);
        Screen.Device = Device;
    }

    public void Dispose()
    {
        // Screen is static and would otherwise keep a disposed device.
        Screen.Device = null;
        Device.Dispose();
        Game.Restart();
    }

    /// <summary>Adds an element to the screen, and waits until it takes clicks.</summary>
    protected static T Show<T>(T element) where T : Element
    {
        Game.Root.Add(element);
        Step();
        AwaitClickable();
        return element;
    }

    /// <summary>Waits until new elements take clicks. A click on an element that has just appeared is ignored.</summary>
    protected static void AwaitClickable()
    {
        Step();
        // One long frame lets the whole reaction time pass.
        Step(Pointer.ReactionTime);
    }

    protected static void Step(double seconds = 0.02) => Game.Step(seconds);

    protected static void MoveTo(float x, float y)
    {
        Game.Input.MovePointer(new(x, y));
        Step();
    }

    protected static void MoveTo(Element element)
    {
        var box = element.ScreenBox;
        MoveTo(box.MidX, box.MidY);
    }

    protected static void Press(MouseButton button = MouseButton.Left)
    {
        Game.Input.Set(button, true);
        Step();
    }

    protected static void Release(MouseButton button = MouseButton.Left)
    {
        Game.Input.Set(button, false);
        Step();
    }

    protected static void Click(Element element)
    {
        MoveTo(element);
        Press();
        Release();
    }

    /// <summary>
    /// The keys in "with" go down before the main key and come up after it, so the frame sees the
    /// whole combination.
    /// </summary>
    protected static void PressKey(Key key, params Key[] with)
    {
        foreach (var held in with) Game.Input.Set(held, true);
        Game.Input.Set(key, true);
        Step();
        Game.Input.Set(key, false);
        foreach (var held in with) Game.Input.Set(held, false);
        Step();
    }

    protected static void Type(string text)
    {
        Game.Input.Type(text);
        Step();
    }

    /// <summary>
    /// The caller owns the bitmap and must dispose it.
    /// </summary>
    protected SKBitmap Capture()
    {
        using var image = Device.Take(Color.Black);
        return SKBitmap.FromImage(image);
    }
}
