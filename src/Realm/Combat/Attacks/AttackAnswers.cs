using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>The attacks of people: what a player asks for is checked, shown at once, and lands when its motion does.</summary>
sealed class AttackAnswers : Answers
{
    /// <summary>Cells that an attack may reach beyond its range, because the game counts whole cells, and sees everybody a little late.</summary>
    const float SLACK = 1.2f;

    /// <summary>Cells from the middle of the largest body to its edge.</summary>
    const float GIANT = 4;

    /// <summary>The least seconds between two attacks.</summary>
    const float QUICKEST = 0.08f;

    /// <summary>Seconds that the motion of an attack takes at the most.</summary>
    const float SLOWEST = 1.5f;

    /// <summary>Seconds by which a request for a skill may come early, because not all travel equally fast.</summary>
    const float EARLY = 0.3f;

    /// <summary>Cells a second of whatever flies.</summary>
    const float FLIGHT = 18;

    /// <summary>Cells that a dash covers at the most.</summary>
    const float LONGEST_DASH = 10;

    /// <summary>The cosine of the angle to either side of straight ahead within which a fan harms.</summary>
    const float FAN_COSINE = 0.8f;

    /// <summary>Cells within which a skill for the party reaches its members.</summary>
    const float PARTY_REACH = 12;

    /// <summary>So many victims a chain has at the most.</summary>
    const int CHAIN_LINKS = 3;

    /// <summary>The skills that help all of a party who stand near.</summary>
    static readonly ushort[] s_forParty =
    [
        SkillDef.MANA_SHIELD, SkillDef.GREATER_FORTITUDE, SkillDef.CRITICAL_DAMAGE, SkillDef.FITNESS, SkillDef.DEFENSE_SUCCESS_RATE, SkillDef.OBSIDIAN,
        SkillDef.PARTY_HEALING,
    ];

    /// <summary>Stands in <see cref="_readyAt"/> for an attack of any kind.</summary>
    const ushort ANY_ATTACK = 0;

    /// <summary>When a character may use a skill again.</summary>
    readonly Dictionary<(Character, ushort Skill), double> _readyAt = [];

    public AttackAnswers(PracticeRealm realm) : base(realm)
    {
        On(PacketCode.ATTACK, Ask);
        On(PacketCode.POSITION, Dash);
    }

    Blows Blows => field ??= Realm.Get<Blows>();
    Ring Ring => field ??= Realm.Get<Ring>();

    public static int WeaponRange(Person person)
    {
        return person.Equipment.Any(IsShooting) ? 5 : 1;

        static bool IsShooting(Worn piece) =>
            piece.Slot == EquipmentType.WEAPON_01 && ItemList.Find(piece.Item)?.Kind is ItemKind2.BOW or ItemKind2.CROSSBOW or ItemKind2.MAGIC_GUN;
    }

    void Ask(Session player, InPacket packet)
    {
        SkipAttacker(packet);
        var target = World.Find(packet.GetUInt32());
        var isSkill = packet.GetBool();
        var id = packet.GetUInt16();
        var aim = packet.GetVector2();
        var direction = packet.GetFloat();
        // The game's clock, an unused field, and the speed of attacks, which the realm knows by itself.
        packet.Skip(sizeof(float) + sizeof(bool) + sizeof(int));
        var motion = packet.GetFloat();
        if (player.Person is not { IsDead: false } person || person.IsStunned()) return;
        // On the safe ground of some events people may still strengthen themselves.
        if (person.Map.IsSafe(person.Place) && !(isSkill && SkillInfo.Of(id) is { IsHostile: false })) return;
        if (_readyAt.GetValueOrDefault((player.Character, ANY_ATTACK)) > Realm.Now) return;

        byte rank = 0;
        if (isSkill && !player.Character.Kept<SkillBook>().Ranks.TryGetValue(id, out rank)) return;
        var skill = isSkill ? SkillInfo.Of(id) : null;
        // In a duel, a blow between a fighter and a spectator has no effect, and the player is told why.
        if (target is not null && skill?.TargetType != SkillTargetType.NONE && Ring.Parts(person, target)) Ring.Explain(player);
        var needsTarget = skill is null || skill.TargetType == SkillTargetType.SINGLE;
        if (needsTarget && (target is null || !Blows.CanMeet(person, target))) return;
        var range = skill?.Range ?? WeaponRange(person);
        var distance = target is null ? Vector2.Distance(person.Place, aim) : target.DistanceTo(person) - target.Body;
        // What one casts on oneself has no range.
        if (range > 0 && distance > range + SLACK) return;
        if (skill is not null && !Pay(player, person, skill)) return;

        _readyAt[(player.Character, ANY_ATTACK)] = Realm.Now + QUICKEST;
        person.Direction = direction;
        person.State = PlayerState.Normal;
        Attack(person, skill, rank, target, aim, Math.Clamp(motion, 0, SLOWEST));
    }

    /// <summary>Both requests begin with the number of whoever attacks, which can only be the player's own.</summary>
    static void SkipAttacker(InPacket packet) => packet.Skip(sizeof(uint));

    /// <summary>Takes the mana and stamina of a skill and begins its cooldown; false if it can't be used yet, or not at all.</summary>
    bool Pay(Session player, Person person, SkillInfo skill)
    {
        if (_readyAt.GetValueOrDefault((player.Character, skill.Id)) - Realm.Now is > EARLY and var wait)
        {
            // A game that has forgotten the cooldown, as after a new login, learns it again.
            player.Send(PacketCode.SKILL_CD, packet => packet.AddUInt16(skill.Id).AddFloat((float)wait));
            return false;
        }
        if (Sheet.Left(person, Sheet.MANA) < skill.Mana || Sheet.Left(person, Sheet.STAMINA) < skill.Stamina) return false;
        Sheet.Fill(person, Sheet.MANA, -skill.Mana);
        Sheet.Fill(person, Sheet.STAMINA, -skill.Stamina);
        _readyAt[(player.Character, skill.Id)] = Realm.Now + skill.Cooldown;
        return true;
    }

    void Dash(Session player, InPacket packet)
    {
        SkipAttacker(packet);
        var place = packet.GetVector2();
        var direction = packet.GetFloat();
        if (player.Person is not { IsDead: false } person) return;
        person.Direction = direction;
        var isWithinReach = Vector2.Distance(person.Place, place) <= LONGEST_DASH && person.Map.IsOpen(place);
        World.Put(person, isWithinReach ? place : person.Place, isOwnMove: isWithinReach);
    }

    /// <summary>Lets somebody attack, with the weapon or with a skill.</summary>
    /// <param name="motion">Seconds that its motion takes.</param>
    public void Attack(Person person, SkillInfo? skill, byte rank, Being? target, Vector2 aim, float motion)
    {
        person.WalkTo(null);
        var isFlying = skill is null ? WeaponRange(person) > 1 : skill.Shape is SkillShape.Bolt;
        var type = skill is null ? AttackType.NORMAL : AttackType.SKILL;
        Blows.Show(person, type, skill?.Id ?? 0, target, aim, skill?.TargetType ?? SkillTargetType.SINGLE, isFlying);

        var flight = isFlying && target is not null ? person.DistanceTo(target) / FLIGHT : 0;
        // The song of this skill breaks over the aim only after a while.
        if (skill?.Id == SkillDef.REQUIEM) flight = Skill_224.TargetEffectTime;
        Realm.Later(Math.Max(motion * AttackManager.IMPACT, flight), () =>
        {
            if (!World.Beings.Contains(person)) return;
            if (skill is null) Blows.Strike(person, target!);
            else if (skill.IsHostile) Harm(person, skill, rank, Victims(person, skill, target, aim));
            else
            {
                foreach (var friend in Friends(person, skill, target))
                    if (World.Beings.Contains(friend)) Help(person, skill, rank, friend);
            }
        });
        if (target is not null && skill?.IsHostile != false && Might.HasRaven(person)) Peck(person, target);
    }

    /// <summary>A raven strikes whom its master strikes; a fast one sometimes does so once more.</summary>
    void Peck(Person master, Being target)
    {
        if (!Blows.CanMeet(master, target)) return;
        World.Tell(master, PacketCode.DARK_RAVEN_ATTACK, packet => packet.AddUInt32(target.Index));
        Realm.Later(0.5, () => Blows.Strike(master, target, isPeck: true));
        if (Realm.Chance(Might.Raven(master, Gift.RavenSpeed))) Realm.Later(0.8, () => Blows.Strike(master, target, isPeck: true));
    }

    void Harm(Person person, SkillInfo skill, byte rank, List<Being> victims)
    {
        // One in so many points that a drain takes comes to the attacker.
        const int DRAINED_SHARE = 6;

        if (skill.Shape == SkillShape.Chain && victims.Count > 0)
            World.Tell(person, PacketCode.CHAIN_EFFECT, packet =>
            {
                // Only these two skills have links to show.
                packet.AddUInt16(skill.Id == SkillDef.CHAIN_LIGHTNING ? skill.Id : SkillDef.PLASMA_STORM).AddUInt32(person.Index);
                foreach (var victim in victims) packet.AddUInt32(victim.Index);
            });
        foreach (var victim in victims)
        {
            var isCurse = skill.Shape == SkillShape.Curse;
            var points = isCurse ? 0 : Blows.Strike(person, victim, skill.PowerAt(rank), skill.ElementOf(person));
            if (skill.Shape == SkillShape.Drain) World.Heal(person, points / DRAINED_SHARE);
            var hasHit = isCurse || points > 0;
            if (!hasHit || skill.Buff == 0) continue;
            if (BossAnswers.IsBoss(victim) && Buffs.Stuns(skill.Buff))
                Blows.Wound(person, victim, 0, DamageData.TYPE_RESIST);
            else World.Buff(victim, skill.Buff, skill.Seconds, person);
        }
    }

    /// <summary>Those whom a skill helps.</summary>
    IEnumerable<Person> Friends(Person person, SkillInfo skill, Being? target)
    {
        if (s_forParty.Contains(skill.Id)) return Realm.Get<Companions>().Band(person).Where(one => one.DistanceTo(person) <= PARTY_REACH);
        if (target is Person friend && skill.TargetType == SkillTargetType.ALLY && !Ring.Parts(person, friend)) return [friend];
        return [person];
    }

    void Help(Person person, SkillInfo skill, byte rank, Person friend)
    {
        if (skill.Id == SkillDef.RECOVERY) Sheet.Fill(friend, Sheet.SHIELD, Sheet.Most(friend, Sheet.SHIELD) * skill.PowerAt(rank) / 100);
        else if (skill.Shape == SkillShape.Heal) World.Heal(friend, friend.MaxLife * skill.PowerAt(rank) / 100 + (int)Growth.Of(person, Gift.Healing));
        else if (skill.Shape == SkillShape.Cure) World.Dispel(friend, Buffs.IsHarm);
        else if (skill.Shape == SkillShape.Blink) Blink(person, skill.Range);
        else World.Buff(friend, skill.Buff, skill.Seconds + (int)Growth.Of(person, Gift.Lasting), person);
    }

    /// <summary>
    /// Moves a person as far ahead as the way is free. The game ends a teleport only when the person is shown anew, so that happens even
    /// where there is no way.
    /// </summary>
    void Blink(Person person, int range)
    {
        const uint NO_KILLER = 0;

        person.Place = Map.Steps(person.Place, person.Place + range * Map.Towards(person.Direction))
            .TakeWhile(place => person.Map.IsOpen(place)).LastOrDefault(person.Place);
        foreach (var viewer in World.Viewers(person)) person.Show(viewer);
        // Whoever is shown anew stands upright, so the dead have to fall again.
        if (person.IsDead) World.Tell(person, PacketCode.DIE, static packet => packet.AddUInt32(NO_KILLER));
    }

    /// <summary>Those whom a skill harms. Of people, that is only the one it is aimed at, and the player's foes in a match.</summary>
    List<Being> Victims(Person person, SkillInfo skill, Being? target, Vector2 aim)
    {
        var near = World.Near<Being>(person, skill.Range + skill.Radius * CHAIN_LINKS + SLACK + GIANT)
            .FindAll(one => IsMeant(one) && Blows.CanMeet(person, one));
        if (skill.Shape == SkillShape.Chain) return Chain(near, target, skill.Radius);
        var ahead = Map.Towards(person.Direction);
        return near.FindAll(one =>
        {
            var way = one.Place - person.Place;
            var along = Vector2.Dot(way, ahead);
            var gap = way.Length() - one.Body;
            return one == target || skill.Shape switch
            {
                SkillShape.Around => gap <= skill.Radius,
                SkillShape.Ground or SkillShape.Curse => skill.Radius > 0 && Vector2.Distance(one.Place, aim) - one.Body <= skill.Radius,
                SkillShape.Line => along > 0 && gap <= skill.Range && Vector2.Distance(way, ahead * along) - one.Body <= skill.Radius,
                SkillShape.Fan => gap <= skill.Range && along >= way.Length() * FAN_COSINE,
                _ => false,
            };
        });

        bool IsMeant(Being one) => one == target || Blows.IsMonster(one) || person.Player?.Foes.Contains(one.Index) == true;
    }

    static List<Being> Chain(List<Being> near, Being? first, float jump)
    {
        var chain = new List<Being>();
        var link = first;
        while (link is not null && chain.Count < CHAIN_LINKS && near.Remove(link))
        {
            chain.Add(link);
            link = near.Where(one => one.DistanceTo(chain[^1]) - one.Body <= jump).MinBy(chain[^1].DistanceTo);
        }
        return chain;
    }
}
