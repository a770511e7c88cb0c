namespace Talveria.Realm;

/// <summary>What the client shows in fights between two sides, in the ring and in events.</summary>
static class FightDisplay
{
    public const int BLUE = 0, RED = 1;

    static readonly string[] s_colors = ["83B5EE", "F0907C"];

    /// <summary>Shows a ring in a side's colour around a person's feet. If it is an enemy, a click attacks it.</summary>
    public static void ShowSide(this Session player, uint index, int side, bool isFoe)
    {
        const bool HAS_RING = true;

        if (isFoe) player.Foes.Add(index);
        player.Send(PacketCode.PVP, packet => packet.AddUInt32(index).AddBool(isFoe).AddBool(HAS_RING).AddString(s_colors[side]));
    }

    /// <summary>Starts the countdown at the top of the screen. Null hides it.</summary>
    public static void ShowClock(this Session player, uint? seconds) =>
        player.Send(PacketCode.TIMER, packet => packet.AddBool(seconds is not null).AddUInt32(seconds ?? 0));

    /// <param name="banner">One of <see cref="Client.Social.PvPBanner"/>.</param>
    public static void ShowBanner(this Session player, int banner) => player.Send(PacketCode.PVP_FINISH, packet =>
    {
        packet.AddUInt8((byte)banner);
        // The client ignores the last value.
        packet.AddUInt8(0);
    });
}
