using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.Map;
using Talveria.Client.World;

namespace Talveria.Client.Ui;

/// <summary>A step of a <see cref="GameDriver"/> failed.</summary>
public sealed class GameDriverException(string message) : Exception(message);

/// <summary>Plays the game by code, for samples and tests. Each call runs the frames that it needs.</summary>
public abstract class GameDriver
{
    /// <summary>The indices of three maps.</summary>
    public const int TOWN = 0, HUNTING_GROUND = 1, SNOW = 2;

    const double FRAME = 0.02, LONGEST_FRAME = 0.1;

    /// <summary>Seconds until a window has opened.</summary>
    const double OPENING = 0.2;

    /// <summary>Runs one frame of the game and its servers.</summary>
    protected abstract void Frame(double seconds);

    /// <summary>The errors so far. They often explain why <see cref="WaitUntil"/> timed out.</summary>
    protected abstract IEnumerable<string> Errors { get; }

    // Time

    public GameDriver Step(double seconds = FRAME)
    {
        for (; seconds > 1e-9; seconds -= LONGEST_FRAME) Frame(Math.Min(seconds, LONGEST_FRAME));
        return this;
    }

    /// <summary>Runs frames until the condition holds, for at most so many seconds of game time.</summary>
    public void WaitUntil(Func<bool> condition, double seconds = 60)
    {
        var start = Game.Clock.RealNow;
        for (var steps = 0; !condition(); steps++, Step())
        {
            if (Game.Clock.RealNow > start + seconds)
                throw new GameDriverException($"The condition was not met within {seconds} seconds.\n{string.Join("\n", Errors)}");
            // Background threads need wall-clock time, of which a step takes hardly any.
            if (!Background.RunsOnMainThread) Thread.Sleep(steps < 100 ? 1 : 4);
        }
    }

    /// <summary>Sends a chat command of the practice realm, which is given without its #.</summary>
    public GameDriver Command(string line)
    {
        const byte ORDINARY_CHAT = 0;
        const string NO_RECEIVER = "";

        OutPacket.Create(PacketCode.TALK).AddUInt8(ORDINARY_CHAT).AddString(NO_RECEIVER).AddString($"#{line}").Send();
        Step();
        return this;
    }

    // Windows

    /// <summary>An element with everything in it, or the whole screen.</summary>
    public Locator Locate(Element? element = null)
    {
        Step(OPENING);
        return new(this, element?.Node ?? Game.Root);
    }

    /// <summary>The element at a path, anywhere on the screen.</summary>
    public Locator Locate(string path) => new(this, Locate().Find<Element>(path).Node);

    /// <summary>A part of the HUD, or the window around a panel, open or not.</summary>
    public Locator Locate<T>() where T : Element => Locate(Around<T>());

    public Locator Open(WindowId id) => Open(UIWindow.GetWindow(id) ?? throw new GameDriverException($"There is no {id}."));

    /// <summary>Opens the window around a panel.</summary>
    public Locator Open<T>() where T : Element => Open(Around<T>() as UIWindow ?? throw new GameDriverException($"No window holds a {typeof(T).Name}."));

    Locator Open(UIWindow window)
    {
        if (!window.IsOpen) window.Show();
        return Locate(window);
    }

    static Element Around<T>() where T : Element =>
        Game.Root.All<T>().Select(static panel => panel.Node.GetAbove<UIWindow>() ?? (Element)panel)
            .OrderByDescending(static one => one.IsOn).FirstOrDefault()
        ?? throw new GameDriverException($"There is no {typeof(T).Name}.");

    public T Find<T>(string path) where T : class => new Locator(this, Game.Root).Find<T>(path);

    /// <summary>The text of a label, a button or a field.</summary>
    public string Text(string path) => new Locator(this, Game.Root).Text(path);

    /// <summary>The element that shows a slot of a storage.</summary>
    public UIItemSlot Slot(StorageType storage, int index) =>
        Game.Root.All<UIItemSlot>().Where(slot => slot.SlotGroup == storage && slot.RealSlot == index)
            .OrderByDescending(static slot => slot.IsOn).FirstOrDefault()
        ?? throw new GameDriverException($"Slot {index} of {storage} is not shown.");

    // Message boxes

    /// <summary>The topmost open message box.</summary>
    public UIPopUp PopUp => Game.Persistent.All<UIPopUp>().LastOrDefault(static box => box.IsOpen) ?? throw new GameDriverException("No message box is open.");

    public void Accept() => Answer("_accept");
    public void Cancel() => Answer("_cancel");

    void Answer(string button)
    {
        Step(OPENING);
        new Locator(this, PopUp.Node).Click(button);
    }

    // Pointer and keys

    public void Click(string path) => Locate().Click(path);

    /// <summary>Clicks a text field and types into it.</summary>
    public void Type(string path, string text) => Locate().Type(path, text);

    /// <summary>Clicks a control. Throws if it is hidden or covered.</summary>
    public void Click(Element control)
    {
        if (!Pointer.Click(control)) throw Unreachable(control);
        Step();
    }

    public void RightClick(Element control)
    {
        Hover(control);
        Press(MouseButton.Right);
    }

    public void DoubleClick(Element control)
    {
        Hover(control);
        Press(MouseButton.Left);
        Press(MouseButton.Left);
    }

    /// <summary>Scrolls to an element if needed, waits until it accepts clicks, and moves the pointer there.</summary>
    public void Hover(Element element)
    {
        if (Pointer.FindClickTarget(element) is null) throw Unreachable(element);
        if (element.IsTooNewToClick) Step(Pointer.ReactionTime);
        MovePointer(element.ScreenMiddle);
    }

    /// <summary>Drags an element onto another one, or onto the world.</summary>
    public void Drag(Element from, Element? to)
    {
        Hover(from);
        DragTo(() => to is null ? FindFreePixel() : to.ScreenMiddle);
    }

    public void Drag(Vector2 from, Vector2 to)
    {
        MovePointer(from);
        DragTo(() => to);
    }

    void DragTo(Func<Vector2> goal)
    {
        Game.Input.Set(MouseButton.Left, true);
        Step();
        MovePointer(goal());
        Game.Input.Set(MouseButton.Left, false);
        Step();
    }

    /// <summary>Presses and releases a key, optionally with a modifier.</summary>
    public void PressKey(Key key, Key held = Key.None)
    {
        foreach (var isDown in (bool[])[true, false])
        {
            if (held != Key.None) Game.Input.Set(held, isDown);
            Game.Input.Set(key, isDown);
            Step();
        }
    }

    public void Click(Vector2 pixel)
    {
        MovePointer(pixel);
        Press(MouseButton.Left);
    }

    public void MovePointer(Vector2 pixel)
    {
        Game.Input.MovePointer(pixel);
        Step();
    }

    void Press(MouseButton button)
    {
        Game.Input.Set(button, true);
        Step();
        Game.Input.Set(button, false);
        Step();
    }

    /// <summary>Finds a pixel without an element, starting at the right at half height.</summary>
    static Vector2 FindFreePixel()
    {
        foreach (var rowTenth in (int[])[5, 6, 7, 8, 9, 1, 2, 3, 4])
            for (var columnTenth = 9; columnTenth > 0; columnTenth--)
            {
                var pixel = new Vector2(columnTenth, rowTenth) / 10 * Screen.Size * Screen.Scale;
                if (Screen.Hit(pixel) is null) return pixel;
            }
        throw new GameDriverException("Elements cover the whole screen.");
    }

    static GameDriverException Unreachable(Element element) => new(!element.IsOn
        ? $"\"{element.Node}\" is hidden."
        : $"\"{element.Node}\" cannot be clicked, because the pointer hits \"{Screen.Hit(element.ScreenMiddle)?.Node}\".");

    // The world

    /// <summary>Warps to a position of a map, and waits until it is visible.</summary>
    public void Warp(int map, float x, float z)
    {
        var hasArrived = false;
        using var listening = WorldManager.OnLoadMapFinished.Listen(_ => hasArrived = true);
        // In the command, map numbers begin at 1.
        Command(FormattableString.Invariant($"warp {map + 1} {x} {z}"));
        WaitUntil(() => hasArrived);
        AwaitWorld();
    }

    /// <summary>Waits until the player's character is on its map and the loading screen is hidden.</summary>
    public void AwaitWorld()
    {
        WaitUntil(static () => SceneLoader.IsGameplay && ViewportManager.Me is not null && !WorldManager.IsLoading && !UserManager.IsLoadingWorld);
        // Other characters appear a little later than the player's.
        Step(0.7);
        WaitUntil(static () => Screen.Find<Element>("WorldLoading/_canvas") is not { IsOn: true });
    }

    /// <summary>Clicks the pixel at which the camera shows a position.</summary>
    public void Click(Vector3 place, MouseButton button = MouseButton.Left)
    {
        MovePointer(PixelOf(place));
        Press(button);
    }

    /// <summary>Clicks a character or an object in the world, as soon as nothing covers it.</summary>
    public void Click(Node thing, MouseButton button = MouseButton.Left)
    {
        Vector3? seen = null;
        WaitUntil(() => (seen = FindClickablePoint(thing)) is not null, 20);
        Click(seen!.Value, button);
    }

    /// <summary>
    /// Attacks the nearest monster with the weapon or a skill. Returns the monster that was hit by the click, because another one may be in
    /// front.
    /// </summary>
    public WorldUnit Attack(ushort skill = 0)
    {
        var monster = ViewportManager.GetNearestTarget(skillId: 0) ?? throw new GameDriverException("No monster is near.");
        if (skill != 0) SkillManager.SelectSkill(skill);
        Click(monster.Node, skill == 0 ? MouseButton.Left : MouseButton.Right);
        return ViewportManager.FindUnit(ViewportManager.Target) ?? monster;
    }

    /// <summary>Warps to an NPC of this map, given by its creature id, and clicks it.</summary>
    public void TalkTo(ushort npc)
    {
        var place = LookFor(npc).Node;
        var front = place.Position + place.Forward;
        Warp(WorldManager.World, front.X, front.Z);
        Click(LookFor(npc).Node);
        WaitUntil(static () => ViewportManager.Me is { IsMove: false });
        // Waits for the answer and for its window.
        Step(2 * OPENING);
    }

    /// <summary>Finds an NPC by its creature id. If it is out of view, warps through the areas around.</summary>
    WorldCreature LookFor(ushort npc)
    {
        // A grid of 3 × 3 areas, with the starting position in the middle.
        const int AREA_SIZE = 28, AREAS = 9;

        var start = ViewportManager.Me!.Position;
        for (var area = 0; ; area++)
        {
            var npcs = ViewportManager.UnitList.OfType<WorldCreature>().Where(static one => one.Type == WorldObjectType.NPC);
            if (npcs.FirstOrDefault(one => one.CreatureId == npc) is { } found) return found;
            if (area == AREAS) throw new GameDriverException($"There is no NPC {npc} nearby.");
            Warp(WorldManager.World, start.X + (area % 3 - 1) * AREA_SIZE, start.Z + (area / 3 - 1) * AREA_SIZE);
        }
    }

    /// <summary>A visible point of an object, where a click would hit it; null while something covers it.</summary>
    public static Vector3? FindClickablePoint(Node thing)
    {
        if (thing.GetBelow<Collider>() is not { Bounds: var (min, max) } collider) return null;
        foreach (var height in (float[])[0.5f, 0.8f, 0.2f])
        {
            var place = min + (max - min) * new Vector3(0.5f, height, 0.5f);
            if (Screen.Hit(PixelOf(place)) is null && Picking.Find(PixelOf(place)) == collider) return place;
        }
        return null;
    }

    static Vector2 PixelOf(Vector3 place) => (Camera.Main ?? throw new GameDriverException("There is no camera.")).WorldToPixels(place).AsVector2();
}
