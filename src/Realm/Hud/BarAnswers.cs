using Talveria.Client.Items;
using static Talveria.Realm.ItemId;

namespace Talveria.Realm;

/// <summary>The potion bar, which is kept, and the status line.</summary>
sealed class BarAnswers : Answers
{
    const int SLOTS = 4;
    const byte TEST_SERVER = 1;

    /// <summary>When the realm's time began, by the clock that players were told last.</summary>
    DateTime _beginning;

    public sealed class PotionBar
    {
        /// <summary>The item of each place. A beginner finds there what lies in the bag: healing, mana, antidote, and the way home.</summary>
        public Dictionary<byte, ushort> Items { get; set; } =
            new() { [0] = SMALL_HEALING_POTION, [1] = SMALL_MANA_POTION, [2] = ANTIDOTE, [3] = RETURN_SCROLL };
    }

    public BarAnswers(PracticeRealm realm) : base(realm)
    {
        Every(1, CheckClock);
        Entered(SendPotions, Turn.Skills);
        On(PacketCode.POTION_BIND, KeepPotions);
        Entered(static player =>
        {
            player.Send(PacketCode.SERVER_TYPE, TEST_SERVER);
            SendTime(player);
            player.Send(PacketCode.GAME_INFO, static packet => packet.AddString("{0} · {1} · {2}"));
        });
    }

    /// <summary>Tells players the time again when the machine has slept or its clock was set, for the game counts on by itself.</summary>
    void CheckClock()
    {
        var beginning = RealTime.Clock.AddSeconds(-Realm.Now);
        if (Math.Abs((beginning - _beginning).TotalSeconds) < MINUTE / 2) return;
        _beginning = beginning;
        foreach (var player in Realm.Playing) SendTime(player);
    }

    static void SendTime(Session player)
    {
        var now = RealTime.Clock;
        player.Send(PacketCode.SERVER_TIME, packet => packet.AddUInt8((byte)now.Hour).AddUInt8((byte)now.Minute).AddUInt8((byte)now.Second));
    }

    /// <summary>Keeps what the player has put on the bar, except for things that do not belong there.</summary>
    static void KeepPotions(Session player, InPacket packet)
    {
        var binds = packet.List(packet.GetUInt8(), static p => (Place: p.GetUInt8(), Item: p.GetUInt16()));
        var kept = binds.Where(static bind => bind.Place < SLOTS && Belongs(bind.Item)).DistinctBy(static bind => bind.Place);
        player.Character.Kept<PotionBar>().Items = kept.ToDictionary();

        static bool Belongs(ushort item) => new Thing(item).Complete().Has(ItemChainedFlag.ACTION_BAR_BIND);
    }

    static void SendPotions(Session player) => player.Send(PacketCode.POTION_BIND, packet =>
        packet.AddList([.. player.Character.Kept<PotionBar>().Items], bind => packet.AddUInt8(bind.Key).AddThing(new(bind.Value))));
}
