namespace Talveria.Bench;

/// <summary>
/// What the server sends while the crowd fights. So far they run about and the own character is hurt; the 40 skill effects,
/// 100 damage numbers and 100 things on the ground belong into <see cref="Send"/>.
/// </summary>
sealed class Fight(Arena arena)
{
    /// <summary>Frames after which a fighter turns to a new place.</summary>
    const int TURN = 50;

    int _frame;

    /// <summary>The packets of one frame.</summary>
    public void Send()
    {
        _frame++;
        foreach (var index in Arena.Players.Where(index => (index + _frame) % TURN == 0))
        {
            var goal = arena.PlaceOf(index).X + ((index + _frame) / TURN % 2 == 0 ? 1 : -1);
            arena.Send(PacketCode.WALK, packet => packet.AddUInt32(index).AddUInt8(1).AddFloat(goal).AddFloat(arena.PlaceOf(index).Z));
        }
        if (_frame % 20 == 0) arena.Send(PacketCode.CHARACTER_POWERS, packet => packet.AddUInt8(0).AddInt32(40 + _frame % 90).AddInt32(134));
    }
}
