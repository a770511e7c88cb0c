using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>Checks the attacks that players request, shows them at once, and applies their effect when the animation hits.</summary>
sealed class AttackAnswers : Answers
{
    /// <summary>Tolerance for the range, in cells. The client counts whole cells, and sees others with a delay.</summary>
    const float SLACK = 1.2f;

    /// <summary>An upper limit for the radius of a body, in cells.</summary>
    const float GIANT = 4;

    /// <summary>The shortest time between two attacks, in seconds.</summary>
    const float QUICKEST = 0.08f;

    /// <summary>The longest accepted attack animation, in seconds.</summary>
    const float SLOWEST = 1.5f;

    /// <summary>A skill is accepted this many seconds before its cooldown ends, because network delay varies.</summary>
    const float EARLY = 0.3f;

    /// <summary>The speed of projectiles, in cells per second.</summary>
    const float FLIGHT = 18;

    /// <summary>The longest accepted dash, in cells.</summary>
    const float LONGEST_DASH = 10;

    /// <summary>The cosine of half the opening angle of a <see cref="SkillShape.Fan"/>.</summary>
    const float FAN_COSINE = 0.8f;

    /// <summary>The range of skills that help the whole party, in cells.</summary>
    const float PARTY_REACH = 12;

    /// <summary>The most victims of a chain.</summary>
    const int CHAIN_LINKS = 3;

    /// <summary>Skills that help the whole party, not only one person.</summary>
    static readonly ushort[] s_forParty =
    [
        SkillDef.MANA_SHIELD, SkillDef.GREATER_FORTITUDE, SkillDef.CRITICAL_DAMAGE, SkillDef.FITNESS, SkillDef.DEFENSE_SUCCESS_RATE, SkillDef.OBSIDIAN,
        SkillDef.PARTY_HEALING,
    ];

    /// <summary>The key in <see cref="_readyAt"/> for attacks of any kind.</summary>
    const ushort ANY_ATTACK = 0;

    /// <summary>When a character may use a skill again.</summary>
    readonly Dictionary<(Character, ushort Skill), double> _readyAt = [];

    public AttackAnswers(PracticeRealm realm) : base(realm)
    {
        On(PacketCode.ATTACK, HandleAttack);
        On(PacketCode.POSITION, HandleDash);
    }

    AttackResolver AttackResolver => field ??= Realm.Get<AttackResolver>();
    RingFights RingFights => field ??= Realm.Get<RingFights>();

    public static int WeaponRange(Person person)
    {
        return person.Equipment.Any(IsShooting) ? 5 : 1;

        static bool IsShooting(Worn piece) =>
            piece.Slot == EquipmentType.WEAPON_01 && ItemList.Find(piece.Item)?.Kind is ItemKind2.BOW or ItemKind2.CROSSBOW or ItemKind2.MAGIC_GUN;
    }

    void HandleAttack(Session player, InPacket packet)
    {
        SkipAttacker(packet);
        var target = World.Find(packet.GetUInt32());
        var isSkill = packet.GetBool();
        var id = packet.GetUInt16();
        var aim = packet.GetVector2();
        var direction = packet.GetFloat();
        // The client's time, an unused field, and the attack speed, which the realm calculates itself.
        packet.Skip(sizeof(float) + sizeof(bool) + sizeof(int));
        var motion = packet.GetFloat();
        if (player.Person is not { IsDead: false } person || person.IsStunned()) return;
        // Buffs and heals work in safe zones, too. Some events begin in one.
        if (person.Map.IsSafe(person.Place) && !(isSkill && SkillInfo.Of(id) is { IsHostile: false })) return;
        if (_readyAt.GetValueOrDefault((player.Character, ANY_ATTACK)) > Realm.Now) return;

        byte rank = 0;
        if (isSkill && !player.Character.GetSaved<SkillBook>().Ranks.TryGetValue(id, out rank)) return;
        var skill = isSkill ? SkillInfo.Of(id) : null;
        // Fighters and spectators of a duel cannot affect each other. The player is told so once.
        if (target is not null && skill?.TargetType != SkillTargetType.NONE && RingFights.AreSeparated(person, target)) RingFights.ExplainSeparation(player);
        var needsTarget = skill is null || skill.TargetType == SkillTargetType.SINGLE;
        if (needsTarget && (target is null || !AttackResolver.CanHit(person, target))) return;
        var range = skill?.Range ?? WeaponRange(person);
        var distance = target is null ? Vector2.Distance(person.Place, aim) : target.DistanceTo(person) - target.Radius;
        // Range 0 means that the skill is for the caster only.
        if (range > 0 && distance > range + SLACK) return;
        if (skill is not null && !Pay(player, person, skill)) return;

        _readyAt[(player.Character, ANY_ATTACK)] = Realm.Now + QUICKEST;
        person.Direction = direction;
        person.State = PlayerState.Normal;
        Attack(person, skill, rank, target, aim, Math.Clamp(motion, 0, SLOWEST));
    }

    /// <summary>Skips the attacker's index, with which both requests begin. It is always the player's character.</summary>
    static void SkipAttacker(InPacket packet) => packet.Skip(sizeof(uint));

    /// <summary>Takes the mana and stamina of a skill and starts its cooldown. Returns false if the skill cannot be used now.</summary>
    bool Pay(Session player, Person person, SkillInfo skill)
    {
        if (_readyAt.GetValueOrDefault((player.Character, skill.Id)) - Realm.Now is > EARLY and var wait)
        {
            // The client may have lost the cooldown, for example after a new login.
            player.Send(PacketCode.SKILL_CD, packet => packet.AddUInt16(skill.Id).AddFloat((float)wait));
            return false;
        }
        if (CharacterSheet.CurrentOf(person, CharacterSheet.MANA) < skill.Mana || CharacterSheet.CurrentOf(person, CharacterSheet.STAMINA) < skill.Stamina) return false;
        CharacterSheet.Fill(person, CharacterSheet.MANA, -skill.Mana);
        CharacterSheet.Fill(person, CharacterSheet.STAMINA, -skill.Stamina);
        _readyAt[(player.Character, skill.Id)] = Realm.Now + skill.Cooldown;
        return true;
    }

    void HandleDash(Session player, InPacket packet)
    {
        SkipAttacker(packet);
        var place = packet.GetVector2();
        var direction = packet.GetFloat();
        if (player.Person is not { IsDead: false } person) return;
        person.Direction = direction;
        var isWithinReach = Vector2.Distance(person.Place, place) <= LONGEST_DASH && person.Map.IsOpen(place);
        World.Teleport(person, isWithinReach ? place : person.Place, isOwnMove: isWithinReach);
    }

    /// <summary>Starts an attack with a skill, or with the weapon if there is none.</summary>
    /// <param name="motion">The duration of the animation, in seconds.</param>
    public void Attack(Person person, SkillInfo? skill, byte rank, Being? target, Vector2 aim, float motion)
    {
        person.WalkTo(null);
        var isFlying = skill is null ? WeaponRange(person) > 1 : skill.Shape is SkillShape.Bolt;
        var type = skill is null ? AttackType.NORMAL : AttackType.SKILL;
        AttackResolver.Show(person, type, skill?.Id ?? 0, target, aim, skill?.TargetType ?? SkillTargetType.SINGLE, isFlying);

        var flight = isFlying && target is not null ? person.DistanceTo(target) / FLIGHT : 0;
        // The client shows the effect at the target only after this time.
        if (skill?.Id == SkillDef.REQUIEM) flight = Skill_224.TargetEffectTime;
        Realm.Later(Math.Max(motion * AttackManager.IMPACT_FRACTION, flight), () =>
        {
            if (!World.Beings.Contains(person)) return;
            if (skill is null) AttackResolver.Attack(person, target!);
            else if (skill.IsHostile) Harm(person, skill, rank, Victims(person, skill, target, aim));
            else
            {
                foreach (var friend in Friends(person, skill, target))
                    if (World.Beings.Contains(friend)) Help(person, skill, rank, friend);
            }
        });
        if (target is not null && skill is null or { IsHostile: true } && CombatFormulas.HasRaven(person)) AttackWithRaven(person, target);
    }

    /// <summary>Lets the raven attack its master's target. A fast raven sometimes attacks twice.</summary>
    void AttackWithRaven(Person master, Being target)
    {
        if (!AttackResolver.CanHit(master, target)) return;
        World.SendToViewers(master, PacketCode.DARK_RAVEN_ATTACK, packet => packet.AddUInt32(target.Index));
        Realm.Later(0.5, () => AttackResolver.Attack(master, target, isRaven: true));
        if (Realm.Chance(CombatFormulas.RavenChance(master, StatBonus.RavenSpeed))) Realm.Later(0.8, () => AttackResolver.Attack(master, target, isRaven: true));
    }

    void Harm(Person person, SkillInfo skill, byte rank, List<Being> victims)
    {
        const int DRAIN_DIVISOR = 6;

        if (skill.Shape == SkillShape.Chain && victims.Count > 0)
            World.SendToViewers(person, PacketCode.CHAIN_EFFECT, packet =>
            {
                // The client has effects for the chains of these two attacks only.
                packet.AddUInt16(skill.Id == SkillDef.CHAIN_LIGHTNING ? skill.Id : SkillDef.PLASMA_STORM).AddUInt32(person.Index);
                foreach (var victim in victims) packet.AddUInt32(victim.Index);
            });
        foreach (var victim in victims)
        {
            var isCurse = skill.Shape == SkillShape.Curse;
            var points = isCurse ? 0 : AttackResolver.Attack(person, victim, skill.PowerAt(rank), skill.ElementOf(person));
            if (skill.Shape == SkillShape.Drain) World.Heal(person, points / DRAIN_DIVISOR);
            var hasHit = isCurse || points > 0;
            if (!hasHit || skill.Buff == 0) continue;
            if (BossAnswers.IsBoss(victim) && Buffs.Stuns(skill.Buff))
                AttackResolver.DealDamage(person, victim, 0, DamageData.TYPE_RESIST);
            else World.Buff(victim, skill.Buff, skill.BuffSeconds, person);
        }
    }

    /// <summary>Returns everybody whom a skill helps.</summary>
    IEnumerable<Person> Friends(Person person, SkillInfo skill, Being? target)
    {
        if (s_forParty.Contains(skill.Id)) return Realm.Get<Companions>().GroupOf(person).Where(one => one.DistanceTo(person) <= PARTY_REACH);
        if (target is Person friend && skill.TargetType == SkillTargetType.ALLY && !RingFights.AreSeparated(person, friend)) return [friend];
        return [person];
    }

    void Help(Person person, SkillInfo skill, byte rank, Person friend)
    {
        if (skill.Id == SkillDef.RECOVERY) CharacterSheet.Fill(friend, CharacterSheet.SHIELD, CharacterSheet.MaxOf(friend, CharacterSheet.SHIELD) * skill.PowerAt(rank) / 100);
        else if (skill.Shape == SkillShape.Heal) World.Heal(friend, friend.MaxLife * skill.PowerAt(rank) / 100 + (int)Bonuses.Of(person, StatBonus.Healing));
        else if (skill.Shape == SkillShape.Cure) World.Dispel(friend, Buffs.IsHarmful);
        else if (skill.Shape == SkillShape.Blink) Blink(person, skill.Range);
        else World.Buff(friend, skill.Buff, skill.BuffSeconds + (int)Bonuses.Of(person, StatBonus.Lasting), person);
    }

    /// <summary>
    /// Teleports a person straight ahead, up to the first obstacle. The client ends a teleport only when the person is sent again, so that
    /// happens even if the person could not move.
    /// </summary>
    void Blink(Person person, int range)
    {
        const uint NO_KILLER = 0;

        person.Place = Map.PointsAlong(person.Place, person.Place + range * Map.DirectionOf(person.Direction))
            .TakeWhile(place => person.Map.IsOpen(place)).LastOrDefault(person.Place);
        foreach (var viewer in World.Viewers(person)) person.Show(viewer);
        // The client shows a person who is sent again as alive.
        if (person.IsDead) World.SendToViewers(person, PacketCode.DIE, static packet => packet.AddUInt32(NO_KILLER));
    }

    /// <summary>Returns everybody whom a skill harms: other people only as its target, or as opponents in a match.</summary>
    List<Being> Victims(Person person, SkillInfo skill, Being? target, Vector2 aim)
    {
        var near = World.Near<Being>(person, skill.Range + skill.Radius * CHAIN_LINKS + SLACK + GIANT)
            .FindAll(one => IsEnemy(one) && AttackResolver.CanHit(person, one));
        if (skill.Shape == SkillShape.Chain) return Chain(near, target, skill.Radius);
        var ahead = Map.DirectionOf(person.Direction);
        return near.FindAll(one =>
        {
            var way = one.Place - person.Place;
            var along = Vector2.Dot(way, ahead);
            var gap = way.Length() - one.Radius;
            return one == target || skill.Shape switch
            {
                SkillShape.Around => gap <= skill.Radius,
                SkillShape.Ground or SkillShape.Curse => skill.Radius > 0 && Vector2.Distance(one.Place, aim) - one.Radius <= skill.Radius,
                SkillShape.Line => along > 0 && gap <= skill.Range && Vector2.Distance(way, ahead * along) - one.Radius <= skill.Radius,
                SkillShape.Fan => gap <= skill.Range && along >= way.Length() * FAN_COSINE,
                _ => false,
            };
        });

        bool IsEnemy(Being one) => one == target || AttackResolver.IsMonster(one) || person.Player?.Foes.Contains(one.Index) == true;
    }

    static List<Being> Chain(List<Being> near, Being? first, float jump)
    {
        var chain = new List<Being>();
        var link = first;
        while (link is not null && chain.Count < CHAIN_LINKS && near.Remove(link))
        {
            chain.Add(link);
            link = near.Where(one => one.DistanceTo(chain[^1]) - one.Radius <= jump).MinBy(chain[^1].DistanceTo);
        }
        return chain;
    }
}
