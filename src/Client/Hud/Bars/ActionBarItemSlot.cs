using Talveria.Client.Ui;

namespace Talveria.Client.Hud;

/// <summary>Beside an item slot of the action bar: tells the rest of the game when it is filled or emptied.</summary>
sealed class ActionBarItemSlot : Component
{
    protected override void OnCreate()
    {
        var slot = Node.Get<UIItemSlot>()!;
        slot.OnAssign += Channels.ActionBarItemAssign.Invoke;
        slot.OnUnassign += Channels.ActionBarItemUnassign.Invoke;
    }
}
