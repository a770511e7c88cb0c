using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.Social;
using Talveria.Client.World;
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

    /// <summary>How many things lie on the ground.</summary>
    const int THINGS = 100;

    /// <summary>How many effects of skills show at once.</summary>
    const int EFFECTS = 40;

    /// <summary>Lines of chat that <see cref="SendWithChat"/> sends in a second.</summary>
    const int LINES_A_SECOND = 100;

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
            const bool HAS_GOAL = true;
            arena.Send(PacketCode.WALK, packet => packet.AddUInt32(index).AddBool(HAS_GOAL).AddFloat(goal).AddFloat(arena.PlaceOf(index).Z));
        }
        // The packet says how many numbers of damage the game shows at once.
        if (_frame == 1) arena.Send(PacketCode.DAMAGE_SETTING, static packet => packet.AddInt32(100));
        Strike(Arena.Players.ElementAt(_frame * 7 % Arena.CROWD), Arena.Players.ElementAt((_frame * 7 + 1) % Arena.CROWD));
        // The own life goes up and down, out of 134 points.
        if (_frame % 20 == 0)
            arena.Send(PacketCode.CHARACTER_POWERS, packet => packet.AddUInt8((byte)UnitPower.Life).AddInt32(40 + _frame % 90).AddInt32(134));
    }

    /// <summary>
    /// The packets of one frame, with a hundred lines a second in the channel that the chat shows. The crowd says them, so they
    /// stand over its heads too.
    /// </summary>
    public void SendWithChat()
    {
        Send();
        for (_linesDue += LINES_A_SECOND * Arena.FRAME; _linesDue >= 1; _linesDue--)
        {
            var speaker = Arena.Players.ElementAt(_said++ * 13 % Arena.CROWD);
            const bool IS_SENT_TO_ME = false;
            arena.Send(PacketCode.TALK, packet => packet.AddUInt8((byte)ChatType.Normal).AddUInt32(speaker).AddString("Crier")
                .AddString($"Hold the gate, {_frame} more are on the bridge.").AddBool(IS_SENT_TO_ME));
        }
    }

    /// <summary>Lets coins or a potion fall to the ground. Every tenth thing sparkles like a rare one.</summary>
    void Drop(uint index, System.Numerics.Vector3 place)
    {
        const ushort POTION = 7169;
        const bool HAS_FALLEN = true;
        var looks = index % 10 == 1 ? (byte)(LootData.HIGHLIGHT | LootData.PARTICLES) : LootData.HIGHLIGHT;
        arena.Send(PacketCode.VIEWPORT_ITEM, packet => packet.AddUInt32(index).AddFloat(place.X).AddFloat(place.Z)
            .AddBool(HAS_FALLEN).AddThing(index % 2 == 0 ? Thing.Coins(index) : new(POTION)).AddUInt8(looks));
    }

    /// <summary>One player strikes another, with a skill while there are too few effects. Two wounds a frame keep a hundred numbers in the air.</summary>
    void Strike(uint attacker, uint victim)
    {
        var place = arena.PlaceOf(victim);
        var skill = Effects < EFFECTS ? s_skills[_casts++ % s_skills.Length] : default;
        var type = skill.Id == 0 ? AttackType.NORMAL : AttackType.SKILL;
        const float DIRECTION = 0;
        const int DATA = 0;
        const bool IS_SILENT = false;
        arena.Send(PacketCode.ATTACK, packet => packet.AddUInt32(attacker).AddUInt8((byte)type).AddUInt16(skill.Id).AddUInt32(victim)
            .AddFloat(place.X).AddFloat(place.Z).AddFloat(DIRECTION).AddInt32(DATA).AddUInt8(skill.Target).AddBool(IS_SILENT));
        var kind = _frame % 10 == 0 ? DamageData.TYPE_CRITICAL : DamageData.TYPE_NORMAL;
        const int LOST_SHIELD = 0;
        foreach (var index in new[] { attacker, victim })
        {
            var lostLife = 100 + (int)(_frame * index % 9000);
            arena.Send(PacketCode.DAMAGE, packet => packet.AddUInt32(index).AddInt32(lostLife).AddInt32(LOST_SHIELD).AddUInt32(kind));
        }
    }
}
