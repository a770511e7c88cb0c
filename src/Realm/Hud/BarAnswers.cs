using Talveria.Client.Items;
using static Talveria.Realm.ItemId;

namespace Talveria.Realm;

/// <summary>Saves the potion bar, and sends the values of the status line.</summary>
sealed class BarAnswers : Answers
{
    const int SLOTS = 4;
    const byte TEST_SERVER = 1;

    /// <summary>The local time at which <see cref="PracticeRealm.Now"/> was 0. It changes if the machine sleeps or its clock is set.</summary>
    DateTime _start;

    public sealed class PotionBar
    {
        /// <summary>The item in each slot. At first, these are items that every new character has.</summary>
        public Dictionary<byte, ushort> Items { get; set; } =
            new() { [0] = SMALL_HEALING_POTION, [1] = SMALL_MANA_POTION, [2] = ANTIDOTE, [3] = RETURN_SCROLL };
    }

    public BarAnswers(PracticeRealm realm) : base(realm)
    {
        Every(1, CheckClock);
        OnEntered(SendPotions, HookOrder.Skills);
        On(PacketCode.POTION_BIND, SavePotions);
        OnEntered(static player =>
        {
            player.Send(PacketCode.SERVER_TYPE, TEST_SERVER);
            SendTime(player);
            // Frame rate, ping and time
            player.Send(PacketCode.GAME_INFO, static packet => packet.AddString("{0} · {1} · {2}"));
        });
    }

    /// <summary>Sends the time again after such a change, because the client keeps its own count.</summary>
    void CheckClock()
    {
        var start = RealTime.Clock.AddSeconds(-Realm.Now);
        if (Math.Abs((start - _start).TotalSeconds) < MINUTE / 2) return;
        _start = start;
        foreach (var player in Realm.Playing) SendTime(player);
    }

    static void SendTime(Session player)
    {
        var now = RealTime.Clock;
        player.Send(PacketCode.SERVER_TIME, packet => packet.AddUInt8((byte)now.Hour).AddUInt8((byte)now.Minute).AddUInt8((byte)now.Second));
    }

    /// <summary>Saves the player's bar, without items that cannot be on it.</summary>
    static void SavePotions(Session player, InPacket packet)
    {
        var binds = packet.List(packet.GetUInt8(), static p => (Slot: p.GetUInt8(), Item: p.GetUInt16()));
        var valid = binds.Where(static bind => bind.Slot < SLOTS && IsAllowed(bind.Item)).DistinctBy(static bind => bind.Slot);
        player.Character.GetSaved<PotionBar>().Items = valid.ToDictionary();

        static bool IsAllowed(ushort item) => new Thing(item).WithCalculatedValues().HasFlag(ItemChainedFlag.ACTION_BAR_BIND);
    }

    static void SendPotions(Session player) => player.Send(PacketCode.POTION_BIND, packet =>
        packet.AddList([.. player.Character.GetSaved<PotionBar>().Items], bind => packet.AddUInt8(bind.Key).AddThing(new(bind.Value))));
}
