using Talveria.Client.Combat;
using Talveria.Realm;

namespace Talveria.Bench;

/// <summary>
/// What the server sends while the crowd fights. Its players run about and strike, forty skills show at once, a hundred numbers are in
/// the air, a hundred things lie about, and the own character is hurt.
/// </summary>
sealed class Fight(Arena arena)
{
    /// <summary>Frames after which a fighter turns to a new place.</summary>
    const int TURN = 50;

    /// <summary>Frames until all things lie there and all effects are in the air.</summary>
    public const int LEAD_IN = 160;

    const int THINGS = 100, EFFECTS = 40, LINES_A_SECOND = 100;

    /// <summary>One of each shape: a bolt, a burst around the caster, arrows, a blessing, a storm on the ground, a whirling weapon.</summary>
    static readonly (ushort Id, byte Target)[] s_skills =
    [
        (4, SkillTargetType.SINGLE), (9, SkillTargetType.NONE), (24, SkillTargetType.SINGLE),
        (26, SkillTargetType.ALLY), (39, SkillTargetType.LOCATION), (41, SkillTargetType.NONE),
    ];

    /// <summary>The effects that have been made so far; the pools bring them back.</summary>
    SkillTemplate[] _made = [];
    int _frame, _casts, _said;
    double _linesDue;

    /// <summary>Whether the wanted effects are in the air. A few of them may just have ended.</summary>
    public bool IsFull => Effects >= EFFECTS - 4;

    int Effects => _made.Count(static effect => !effect.IsDestroyed && effect.Node.ActiveInTree);

    /// <summary>The packets of one frame.</summary>
    public void Send()
    {
        _frame++;
        // The effects are counted seldom, for a walk through the whole scene empties the caches of the processor.
        if (_frame < LEAD_IN || _frame % TURN == 0) _made = [.. Game.Root.All<SkillTemplate>()];
        if (_frame <= THINGS) Drop((uint)_frame, arena.PlaceOf(Arena.Players.ElementAt(_frame)));
        foreach (var index in Arena.Players.Where(index => (index + _frame) % TURN == 0))
        {
            var goal = arena.PlaceOf(index).X + ((index + _frame) / TURN % 2 == 0 ? 1 : -1);
            arena.Send(PacketCode.WALK, packet => packet.AddUInt32(index).AddUInt8(1).AddFloat(goal).AddFloat(arena.PlaceOf(index).Z));
        }
        if (_frame == 1) arena.Send(PacketCode.DAMAGE_SETTING, static packet => packet.AddInt32(100));
        Strike(Arena.Players.ElementAt(_frame * 7 % Arena.CROWD), Arena.Players.ElementAt((_frame * 7 + 1) % Arena.CROWD));
        if (_frame % 20 == 0) arena.Send(PacketCode.CHARACTER_POWERS, packet => packet.AddUInt8(0).AddInt32(40 + _frame % 90).AddInt32(134));
    }

    /// <summary>
    /// The packets of one frame, with a hundred lines a second in the channel that the chat shows. The crowd says them, so they
    /// stand over its heads too.
    /// </summary>
    public void SendWithChat()
    {
        Send();
        for (_linesDue += LINES_A_SECOND * Arena.FRAME; _linesDue >= 1; _linesDue--)
            arena.Send(PacketCode.TALK, packet => packet.AddUInt8(0).AddUInt32(Arena.Players.ElementAt(_said++ * 13 % Arena.CROWD)).AddString("Crier")
                .AddString($"Hold the gate, {_frame} more are on the bridge.").AddUInt8(0));
    }

    void Drop(uint index, System.Numerics.Vector3 place) => arena.Send(PacketCode.VIEWPORT_ITEM, packet => packet
        .AddUInt32(index).AddFloat(place.X).AddFloat(place.Z)
        .AddBool(true).AddThing(index % 2 == 0 ? Thing.Coins(index) : new(7169)).AddUInt8(index % 10 == 1 ? (byte)3 : (byte)1));

    /// <summary>Two wounds a frame keep a hundred numbers in the air.</summary>
    void Strike(uint attacker, uint victim)
    {
        var place = arena.PlaceOf(victim);
        var skill = Effects < EFFECTS ? s_skills[_casts++ % s_skills.Length] : default;
        arena.Send(PacketCode.ATTACK, packet => packet.AddUInt32(attacker).AddBool(skill.Id != 0).AddUInt16(skill.Id).AddUInt32(victim)
            .AddFloat(place.X).AddFloat(place.Z).AddFloat(0).AddInt32(0).AddUInt8(skill.Target).AddUInt8(0));
        foreach (var index in new[] { attacker, victim })
            arena.Send(PacketCode.DAMAGE, packet =>
                packet.AddUInt32(index).AddInt32(100 + (int)(_frame * index % 9000)).AddInt32(0).AddUInt32(_frame % 10 == 0 ? 3u : 0));
    }
}
