using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.Map;
using Talveria.Client.World;

namespace Talveria.Client.Ui;

/// <summary>A visitor could not do what was asked of them; the message says why.</summary>
public sealed class VisitException(string message) : Exception(message);

/// <summary>The hands and eyes of a player, for samples and tests. Each call runs the frames that it needs.</summary>
public abstract class Visitor
{
    /// <summary>Three maps of the practice realm.</summary>
    public const int TOWN = 0, HUNTING_GROUND = 1, SNOW = 2;

    const double FRAME = 0.02, LONGEST_FRAME = 0.1;

    /// <summary>Seconds that windows need to open.</summary>
    const double OPENING = 0.2;

    /// <summary>Runs one frame of the game and of whoever it talks to.</summary>
    protected abstract void Frame(double seconds);

    /// <summary>What went wrong so far; it often tells why something never came.</summary>
    protected abstract IEnumerable<string> Faults { get; }

    // Time

    public Visitor Step(double seconds = FRAME)
    {
        for (; seconds > 1e-9; seconds -= LONGEST_FRAME) Frame(Math.Min(seconds, LONGEST_FRAME));
        return this;
    }

    public void Until(Func<bool> condition, double seconds = 60)
    {
        var start = Game.Clock.RealNow;
        for (var steps = 0; !condition(); steps++, Step())
        {
            if (Game.Clock.RealNow > start + seconds)
                throw new VisitException($"It has not happened within {seconds} seconds.\n{string.Join("\n", Faults)}");
            // A step takes hardly any real time, but other threads need some, and more of it on a busy machine.
            if (!Background.IsInStep) Thread.Sleep(steps < 100 ? 1 : 4);
        }
    }

    /// <summary>Says a command of the practice realm in the chat, without its #.</summary>
    public Visitor Command(string line)
    {
        const byte ORDINARY_CHAT = 0;
        const string NO_RECEIVER = "";

        OutPacket.Create(PacketCode.TALK).AddUInt8(ORDINARY_CHAT).AddString(NO_RECEIVER).AddString($"#{line}").Send();
        Step();
        return this;
    }

    // Windows

    /// <summary>An element with all that is below it, or else the whole screen.</summary>
    public Sight Look(Element? element = null)
    {
        Step(OPENING);
        return new(this, element?.Node ?? Game.Root);
    }

    /// <summary>The element of a path, wherever it is.</summary>
    public Sight Look(string path) => new(this, Look().Find<Element>(path).Node);

    /// <summary>A part of the HUD, or the window around a panel as it is, open or not.</summary>
    public Sight Look<T>() where T : Element => Look(Around<T>());

    public Sight Open(WindowId id) => Open(UIWindow.GetWindow(id) ?? throw new VisitException($"There is no {id}."));

    /// <summary>Opens the window around a panel.</summary>
    public Sight Open<T>() where T : Element => Open(Around<T>() as UIWindow ?? throw new VisitException($"No window holds a {typeof(T).Name}."));

    Sight Open(UIWindow window)
    {
        if (!window.IsOpen) window.Show();
        return Look(window);
    }

    static Element Around<T>() where T : Element =>
        Game.Root.All<T>().Select(static panel => panel.Node.GetAbove<UIWindow>() ?? (Element)panel)
            .OrderByDescending(static one => one.IsOn).FirstOrDefault()
        ?? throw new VisitException($"There is no {typeof(T).Name}.");

    public T Find<T>(string path) where T : class => new Sight(this, Game.Root).Find<T>(path);

    /// <summary>What a label, a button or a field says.</summary>
    public string Text(string path) => new Sight(this, Game.Root).Text(path);

    /// <summary>The slot that shows a place of a storage.</summary>
    public UIItemSlot Slot(StorageType storage, int place) =>
        Game.Root.All<UIItemSlot>().Where(slot => slot.SlotGroup == storage && slot.RealSlot == place)
            .OrderByDescending(static slot => slot.IsOn).FirstOrDefault()
        ?? throw new VisitException($"No slot shows place {place} of {storage}.");

    // Message boxes

    /// <summary>The box that asks or tells something just now.</summary>
    public UIPopUp PopUp => Game.Persistent.All<UIPopUp>().LastOrDefault(static box => box.IsOpen) ?? throw new VisitException("No message box is open.");

    public void Accept() => Answer("_accept");
    public void Cancel() => Answer("_cancel");

    void Answer(string button)
    {
        Step(OPENING);
        new Sight(this, PopUp.Node).Click(button);
    }

    // Pointer and keys

    public void Click(string path) => Look().Click(path);

    /// <summary>Clicks a field and writes into it.</summary>
    public void Type(string path, string text) => Look().Type(path, text);

    /// <summary>Clicks a control, if a player could.</summary>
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

    /// <summary>Brings the pointer over an element, scrolling there if need be, and looks at it first.</summary>
    public void Hover(Element element)
    {
        if (Pointer.Reach(element) is null) throw Unreachable(element);
        if (element.IsFresh) Step(Pointer.Glance);
        Point(element.ScreenMiddle);
    }

    /// <summary>Drags an element onto another one, or else onto the ground.</summary>
    public void Drag(Element from, Element? to)
    {
        Hover(from);
        DragTo(() => to is null ? FreePlace() : to.ScreenMiddle);
    }

    public void Drag(Vector2 from, Vector2 to)
    {
        Point(from);
        DragTo(() => to);
    }

    void DragTo(Func<Vector2> goal)
    {
        Game.Input.Set(MouseButton.Left, true);
        Step();
        Point(goal());
        Game.Input.Set(MouseButton.Left, false);
        Step();
    }

    /// <summary>Presses a key, while another one is held, and lets it go.</summary>
    public void Strike(Key key, Key held = Key.None)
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
        Point(pixel);
        Press(MouseButton.Left);
    }

    /// <summary>Moves the pointer.</summary>
    public void Point(Vector2 pixel)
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

    /// <summary>A pixel without an element, sought from the right side of the screen, at half its height first.</summary>
    static Vector2 FreePlace()
    {
        foreach (var rowTenth in (int[])[5, 6, 7, 8, 9, 1, 2, 3, 4])
            for (var columnTenth = 9; columnTenth > 0; columnTenth--)
            {
                var pixel = new Vector2(columnTenth, rowTenth) / 10 * Screen.Size * Screen.Scale;
                if (Screen.Hit(pixel) is null) return pixel;
            }
        throw new VisitException("Elements cover the whole screen.");
    }

    static VisitException Unreachable(Element element) => new(!element.IsOn
        ? $"\"{element.Node}\" is hidden."
        : $"\"{element.Node}\" is out of reach; the pointer meets \"{Screen.Hit(element.ScreenMiddle)?.Node}\" there.");

    // The world

    /// <summary>Goes to a place of a map, and waits until it shows.</summary>
    public void Warp(int map, float x, float z)
    {
        var hasArrived = false;
        using var listening = WorldManager.OnLoadMapFinished.Listen(_ => hasArrived = true);
        // The command is made for players, who count maps from 1.
        Command(FormattableString.Invariant($"warp {map + 1} {x} {z}"));
        Until(() => hasArrived);
        AwaitWorld();
    }

    /// <summary>Waits until the own character stands on its map and the loading screen has gone.</summary>
    public void AwaitWorld()
    {
        Until(static () => SceneLoader.IsGameplay && ViewportManager.Me is not null && !WorldManager.IsLoading && !UserManager.IsLoadingWorld);
        // The people around come into view a little later than the own character.
        Step(0.7);
        Until(static () => Screen.Find<Element>("WorldLoading/_canvas") is not { IsOn: true });
    }

    /// <summary>Clicks a place of the world as the camera sees it.</summary>
    public void Click(Vector3 place, MouseButton button = MouseButton.Left)
    {
        Point(PixelOf(place));
        Press(button);
    }

    /// <summary>Clicks somebody or something in the world, as soon as nothing stands before it.</summary>
    public void Click(Node thing, MouseButton button = MouseButton.Left)
    {
        Vector3? seen = null;
        Until(() => (seen = SeenPartOf(thing)) is not null, 20);
        Click(seen!.Value, button);
    }

    /// <summary>
    /// Clicks the nearest monster, to strike it with the weapon or to use a skill on it; gives the one that was hit, for another may step
    /// before it.
    /// </summary>
    public WorldUnit Attack(ushort skill = 0)
    {
        var monster = ViewportManager.GetNearestTarget(skillId: 0) ?? throw new VisitException("No monster is near.");
        if (skill != 0) SkillManager.SelectSkill(skill);
        Click(monster.Node, skill == 0 ? MouseButton.Left : MouseButton.Right);
        return ViewportManager.FindUnit(ViewportManager.Target) ?? monster;
    }

    /// <summary>Steps before somebody of the town, by the number of their kind, and clicks them.</summary>
    public void TalkTo(ushort npc)
    {
        var place = LookFor(npc).Node;
        var front = place.Position + place.Forward;
        Warp(WorldManager.World, front.X, front.Z);
        Click(LookFor(npc).Node);
        Until(static () => ViewportManager.Me is { IsMove: false });
        // The answer takes a moment, and then its window opens.
        Step(2 * OPENING);
    }

    /// <summary>Finds somebody by the number of their kind. Whoever is not in view is looked for in the quarters around.</summary>
    WorldCreature LookFor(ushort npc)
    {
        // Nine quarters, three by three, with the own one in the middle.
        const int QUARTER = 28, QUARTERS = 9;

        var start = ViewportManager.Me!.Position;
        for (var way = 0; ; way++)
        {
            var npcs = ViewportManager.UnitList.OfType<WorldCreature>().Where(static one => one.Type == WorldObjectType.NPC);
            if (npcs.FirstOrDefault(one => one.CreatureId == npc) is { } found) return found;
            if (way == QUARTERS) throw new VisitException($"Nobody of kind {npc} stands around here.");
            Warp(WorldManager.World, start.X + (way % 3 - 1) * QUARTER, start.Z + (way / 3 - 1) * QUARTER);
        }
    }

    /// <summary>Where a click would meet a thing just now; none while something stands before it.</summary>
    public static Vector3? SeenPartOf(Node thing)
    {
        if (thing.GetBelow<Collider>() is not { Bounds: var (min, max) } collider) return null;
        foreach (var height in (float[])[0.5f, 0.8f, 0.2f])
        {
            var place = min + (max - min) * new Vector3(0.5f, height, 0.5f);
            if (Screen.Hit(PixelOf(place)) is null && Picking.Find(PixelOf(place)) == collider) return place;
        }
        return null;
    }

    static Vector2 PixelOf(Vector3 place) => (Camera.Main ?? throw new VisitException("No camera looks at the world.")).ToPicture(place).AsVector2();
}
