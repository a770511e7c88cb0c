using System.Numerics;
using Talveria.Client.Map;
using Talveria.Client.World;

namespace Talveria.Client.Ui;

/// <summary>
/// Closes the window of a conversation with an NPC when the next one begins, and when the player walks or warps away. If the player left
/// before the window opened, it closes immediately.
/// </summary>
public class TalkWindow : Component
{
    /// <summary>How many cells the player may walk away.</summary>
    const float MAX_DISTANCE = 6;

    Vector3 _start;
    bool _wasGliding;

    protected UIWindow Window => field ??= Node.GetAbove<UIWindow>()!;

    protected override void OnCreate()
    {
        Listen(NpcManager.OnNewTalk, Window.Hide);
        Listen(UserManager.OnWorldTeleportEvent, Window.Hide);
        // The window shows texts in the old language.
        Listen(LanguageManager.OnChangeLanguage, Window.Hide);
        Listen(Window.OnStateChangeEvent, isOpen =>
        {
            _start = ViewportManager.Me?.Position ?? default;
            if (!isOpen) NpcManager.EndTalk();
            // Closes a frame later, so that the other listeners are told about the opening first.
            else if (NpcManager.IsAnswerUnwanted) Later(0, Window.Hide);
        });
    }

    protected override void OnUpdate()
    {
        if (!Window.IsOpen || ViewportManager.Me is not { } me) return;
        // The server may move the player to the NPC, which is not leaving. The last step of that movement may be long.
        if (me.IsGliding || _wasGliding) _start = me.Position;
        else if (WorldData.Distance2(me.Position, _start) > MAX_DISTANCE) Window.Hide();
        _wasGliding = me.IsGliding;
    }
}

/// <summary>Connects a window to an NPC: the server opens it, and is informed when it closes.</summary>
/// <param name="number">The server's number for the window. Null if a separate packet opens it.</param>
public sealed class NpcWindow(ushort? number = null) : TalkWindow
{
    protected override void OnCreate()
    {
        base.OnCreate();
        Listen(NpcManager.OnTalk, wanted =>
        {
            if (wanted == number && !Window.IsOpen) Window.Show();
        });
        Listen(Window.OnStateChangeEvent, isOpen =>
        {
            if (!isOpen) NpcManager.CloseInterface();
        });
    }
}
