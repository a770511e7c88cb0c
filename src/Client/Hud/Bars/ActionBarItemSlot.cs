using Talveria.Client.Ui;

namespace Talveria.Client.Hud;

/// <summary>Reports through <see cref="Channels"/> when the item slot on its node is filled or cleared.</summary>
sealed class ActionBarItemSlot : Component
{
    protected override void OnCreate()
    {
        var slot = Node.Get<UIItemSlot>()!;
        slot.OnAssign += Channels.ActionBarItemAssign.Invoke;
        slot.OnUnassign += Channels.ActionBarItemUnassign.Invoke;
    }
}
