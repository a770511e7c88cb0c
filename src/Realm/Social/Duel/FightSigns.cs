namespace Talveria.Realm;

/// <summary>What every fight between sides shows, in the ring or on the ground of an event.</summary>
static class FightSigns
{
    public const int BLUE = 0, RED = 1;

    static readonly string[] s_colors = ["83B5EE", "F0907C"];

    /// <summary>Puts a ring in the colour of a side around somebody's feet. A click on a foe strikes.</summary>
    public static void ShowSide(this Session player, uint index, int side, bool isFoe)
    {
        const bool HAS_RING = true;

        if (isFoe) player.Foes.Add(index);
        player.Send(PacketCode.PVP, packet => packet.AddUInt32(index).AddBool(isFoe).AddBool(HAS_RING).AddString(s_colors[side]));
    }

    /// <summary>Lets the clock at the top count down; without seconds it goes.</summary>
    public static void ShowClock(this Session player, uint? seconds) =>
        player.Send(PacketCode.TIMER, packet => packet.AddBool(seconds is not null).AddUInt32(seconds ?? 0));

    /// <param name="banner">One of <see cref="Client.Social.PvPBanner"/>.</param>
    public static void ShowBanner(this Session player, int banner) => player.Send(PacketCode.PVP_FINISH, packet =>
    {
        packet.AddUInt8((byte)banner);
        // The game has no use for the last value.
        packet.AddUInt8(0);
    });
}
