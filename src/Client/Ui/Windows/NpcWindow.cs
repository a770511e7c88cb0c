using Talveria.Client.World;

namespace Talveria.Client.Ui;

/// <summary>On a window that somebody in town has for us: it opens with their answer, and they hear when it closes.</summary>
/// <param name="number">The number by which the server names the window.</param>
public sealed class NpcWindow(ushort number) : Component
{
    protected override void OnCreate()
    {
        var window = Node.Get<UIWindow>()!;
        Listen(NpcManager.OnTalk, wanted =>
        {
            if (wanted == number && !window.IsOpen) window.Show();
        });
        Listen(window.OnStateChangeEvent, isOpen =>
        {
            if (!isOpen) NpcManager.CloseInterface();
        });
    }
}
