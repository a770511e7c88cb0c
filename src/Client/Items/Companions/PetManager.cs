using Talveria.Client.World;

namespace Talveria.Client.Items;

/// <summary>Shows the attacks of tovras, which the server reports. Only the visible tovra of a player shoots.</summary>
static class PetManager
{
    [RunAtStart] static void Init() => PacketReceiver.RegisterHandler(PacketCode.PET_ATTACK, HandleAttack);

    static void HandleAttack(InPacket packet)
    {
        var slot = packet.GetUInt8();
        var owner = ViewportManager.FindPlayer(packet.GetUInt32());
        var target = ViewportManager.FindUnit(packet.GetUInt32());
        if (target is not null && owner?.TovraSlot == slot) owner.Tovra?.Attack(target);
    }
}
