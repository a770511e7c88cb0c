using Talveria.Client.World;

namespace Talveria.Client.Ui;

/// <summary>On a window that somebody in town has for us: they hear when it closes, which it does before another talk and on another map.</summary>
/// <param name="number">The number by which the server names the window, unless a packet of its own opens it.</param>
public sealed class NpcWindow(ushort? number = null) : Component
{
    protected override void OnCreate()
    {
        var window = Node.Get<UIWindow>()!;
        Listen(NpcManager.OnTalk, wanted =>
        {
            if (wanted == number && !window.IsOpen) window.Show();
        });
        Listen(NpcManager.OnNewTalk, window.Hide);
        Listen(UserManager.OnChangeMap, _ => window.Hide());
        Listen(window.OnStateChangeEvent, isOpen =>
        {
            if (!isOpen) NpcManager.CloseInterface();
        });
    }
}
