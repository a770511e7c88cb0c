using System.Numerics;
using Talveria.Client.Map;
using Talveria.Client.World;

namespace Talveria.Client.Ui;

/// <summary>
/// Closes a window that belongs to a talk: before the next talk, and when the player walks or warps away. A window that comes only after the
/// player has left closes at once.
/// </summary>
public class TalkWindow : Component
{
    /// <summary>Cells that the player may walk from where the talk began.</summary>
    const float EARSHOT = 6;

    Vector3 _began;
    bool _wasGliding;

    protected UIWindow Window => field ??= Node.GetAbove<UIWindow>()!;

    protected override void OnCreate()
    {
        Listen(NpcManager.OnNewTalk, Window.Hide);
        Listen(UserManager.OnWorldTeleportEvent, Window.Hide);
        // The window shows what was said in the old language.
        Listen(LanguageManager.OnChangeLanguage, Window.Hide);
        Listen(Window.OnStateChangeEvent, isOpen =>
        {
            _began = ViewportManager.Me?.Position ?? default;
            if (!isOpen) NpcManager.EndTalk();
            // Others still have to hear that the window is open, before they hear that it is closed.
            else if (NpcManager.IsAnswerUnwanted) Later(0, Window.Hide);
        });
    }

    protected override void OnUpdate()
    {
        if (!Window.IsOpen || ViewportManager.Me is not { } me) return;
        // A player whom the server carries to the talk is not leaving it. The last stride of that way may be long.
        if (me.IsGliding || _wasGliding) _began = me.Position;
        else if (WorldData.Distance2(me.Position, _began) > EARSHOT) Window.Hide();
        _wasGliding = me.IsGliding;
    }
}

/// <summary>Ties a window to somebody in town: the server opens it, and hears when the player closes it.</summary>
/// <param name="number">The number by which the server names the window, unless a packet of its own opens it.</param>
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
