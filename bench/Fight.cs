using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.Social;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Bench;

/// <summary>
/// Sends the packets of a fight: the crowd moves and attacks, the player's character is hurt, and 40 skill effects, 100 damage numbers
/// and 100 dropped items are on screen.
/// </summary>
sealed class Fight(Arena arena)
{
    /// <summary>Frames from one move of a player to the next.</summary>
    const int MOVE_INTERVAL = 50;

    /// <summary>Frames until all items have dropped and all effects are running.</summary>
    public const int LEAD_IN = 160;

    /// <summary>Dropped items on the ground.</summary>
    const int ITEMS = 100;

    /// <summary>Skill effects that run at the same time.</summary>
    const int EFFECTS = 40;

    /// <summary>Chat lines per second of <see cref="SendWithChat"/>.</summary>
    const int LINES_A_SECOND = 100;

    /// <summary>Skills with different effects: a bolt, a burst around the caster, arrows, a blessing, a storm on the ground, a whirling weapon.</summary>
    static readonly (ushort Id, byte Target)[] s_skills =
    [
        (4, SkillTargetType.SINGLE), (9, SkillTargetType.NONE), (24, SkillTargetType.SINGLE),
        (26, SkillTargetType.ALLY), (39, SkillTargetType.LOCATION), (41, SkillTargetType.NONE),
    ];

    /// <summary>All effects created so far. They are pooled, so inactive ones are used again.</summary>
    SkillTemplate[] _created = [];
    int _frame, _casts, _linesSent;
    double _linesDue;

    /// <summary>Whether enough effects are running. A few may have ended in the last frame.</summary>
    public bool IsFull => Effects >= EFFECTS - 4;

    int Effects => _created.Count(static effect => !effect.IsDestroyed && effect.Node.ActiveInTree);

    /// <summary>Sends the packets of one frame.</summary>
    public void Send()
    {
        _frame++;
        // Searching evicts the CPU caches and slows down timed frames, so it is rare after the lead-in.
        if (_frame < LEAD_IN || _frame % MOVE_INTERVAL == 0) _created = [.. Game.Root.All<SkillTemplate>()];
        if (_frame <= ITEMS) Drop((uint)_frame, arena.PlaceOf(Arena.Players.ElementAt(_frame)));
        foreach (var index in Arena.Players.Where(index => (index + _frame) % MOVE_INTERVAL == 0))
        {
            var goal = arena.PlaceOf(index).X + ((index + _frame) / MOVE_INTERVAL % 2 == 0 ? 1 : -1);
            const bool HAS_GOAL = true;
            arena.Send(PacketCode.WALK, packet => packet.AddUInt32(index).AddBool(HAS_GOAL).AddFloat(goal).AddFloat(arena.PlaceOf(index).Z));
        }
        // The most damage numbers that the game shows at once.
        if (_frame == 1) arena.Send(PacketCode.DAMAGE_SETTING, static packet => packet.AddInt32(100));
        Strike(Arena.Players.ElementAt(_frame * 7 % Arena.CROWD), Arena.Players.ElementAt((_frame * 7 + 1) % Arena.CROWD));
        // The player's health goes up and down; its maximum is 134.
        if (_frame % 20 == 0)
            arena.Send(PacketCode.CHARACTER_POWERS, packet => packet.AddUInt8((byte)UnitPower.Life).AddInt32(40 + _frame % 90).AddInt32(134));
    }

    /// <summary>
    /// Sends the packets of one frame, and 100 chat lines a second. The crowd is their sender, so they also show over the
    /// players' heads.
    /// </summary>
    public void SendWithChat()
    {
        Send();
        for (_linesDue += LINES_A_SECOND * Arena.FRAME; _linesDue >= 1; _linesDue--)
        {
            var speaker = Arena.Players.ElementAt(_linesSent++ * 13 % Arena.CROWD);
            const bool IS_SENT_TO_ME = false;
            arena.Send(PacketCode.TALK, packet => packet.AddUInt8((byte)ChatType.Normal).AddUInt32(speaker).AddString("Crier")
                .AddString($"Hold the gate, {_frame} more are on the bridge.").AddBool(IS_SENT_TO_ME));
        }
    }

    /// <summary>Drops coins or a potion. Every tenth item sparkles like a rare one.</summary>
    void Drop(uint index, System.Numerics.Vector3 place)
    {
        const ushort POTION = 7169;
        const bool HAS_FALLEN = true;
        var looks = index % 10 == 1 ? (byte)(LootData.HIGHLIGHT | LootData.PARTICLES) : LootData.HIGHLIGHT;
        arena.Send(PacketCode.VIEWPORT_ITEM, packet => packet.AddUInt32(index).AddFloat(place.X).AddFloat(place.Z)
            .AddBool(HAS_FALLEN).AddThing(index % 2 == 0 ? Thing.Coins(index) : new(POTION)).AddUInt8(looks));
    }

    /// <summary>One player attacks another, with a skill if too few effects are running. Both lose health, which keeps 100 damage numbers on screen.</summary>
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
