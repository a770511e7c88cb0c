using System.Numerics;

namespace Talveria.Realm;

// Attacks, heals and buffs of companions
partial class Companions
{
    /// <summary>The duration of a normal attack and of a skill, in seconds.</summary>
    const float ATTACK_TIME = 0.55f, SKILL_TIME = 0.8f;

    /// <summary>Companions heal people whose health is below this percentage.</summary>
    const int WOUNDED = 70;

    /// <summary>Lets any simulated player fight: it comes closer, or attacks once and pauses.</summary>
    /// <param name="power">Replaces the power of every skill, so that no class is harder to beat than another.</param>
    public void Engage(Person person, Being foe, int? power = null)
    {
        var skills = Known(person).Where(static skill => skill is { Power: > 0, IsHostile: true }).ToList();
        var skill = skills.Count > 0 ? Realm.Pick(skills) : null;
        // One cell less, in case the enemy moves away.
        var canCast = person.DistanceTo(foe) < skill?.Range - 1 && person.Map.IsClear(person.Place, foe.Place);
        var isNear = canCast || World.IsInReach(person, foe);
        // Several archers may take the same path, so none of them stops where another stands.
        if (!isNear || person.Target is not null && World.IsTaken(person, person.Place, foe))
        {
            World.CloseIn(person, foe);
            return;
        }
        // Within weapon range, two of three attacks are normal ones.
        if (World.IsInReach(person, foe, slack: AttackAnswers.WeaponRange(person) - 1) && Realm.Random.Next(3) > 0) skill = null;
        Use(person, skill is null ? null : skill with { Power = power ?? skill.Power }, foe);
        // Simulated players attack more slowly, to leave enough monsters for others.
        person.NextActionTime += Realm.Random.NextDouble();
    }

    static IEnumerable<SkillInfo> Known(Person person) => SkillInfo.OfClass(person.ClassData.Id).Where(skill => skill.Level <= person.Level);

    void Use(Person person, SkillInfo? skill, Being target)
    {
        World.Halt(person);
        person.Face(target.Place);
        if (skill is not null) CharacterSheet.Fill(person, CharacterSheet.MANA, -skill.Mana);
        var aim = skill?.Shape == SkillShape.Around ? person.Place : target.Place;
        Realm.Get<AttackAnswers>().Attack(person, skill, 0, target, aim, skill is null ? ATTACK_TIME : SKILL_TIME);
        person.NextActionTime = Realm.Now + SKILL_TIME + 0.3;
    }

    bool Fight(Person person, Orders orders, Vector2 around)
    {
        var band = GroupOf(person);
        var monsters = Realm.Get<MonsterAnswers>();
        var near = World.Near<Being>(person.Map, around, orders.Reach).FindAll(one => AttackResolver.CanHit(person, one));
        var foe = near.Find(one => one == orders.PriorityTarget) ?? near.Where(IsFoe).MinBy(person.DistanceTo);
        if (foe is not null) Engage(person, foe);
        return foe is not null;

        bool IsFoe(Being one)
        {
            if (orders.IsFoe is { } isFoe) return isFoe(one);
            return one is Creature monster && band.Contains(monsters.FoeOf(monster));
        }
    }

    bool Help(Person person, Orders orders)
    {
        if (orders.NextSupportTime > Realm.Now || person.Map.IsSafe(person.Place)) return false;
        var friends = GroupOf(person).FindAll(static friend => !friend.IsDead);
        // SkillShape.Heal comes before Boon, so healing has priority over buffs.
        foreach (var skill in Known(person).OrderBy(static skill => skill.Shape))
        {
            var reached = friends.Where(friend => friend.DistanceTo(person) <= skill.Range);
            var needy = skill.Shape switch
            {
                SkillShape.Heal => reached.Where(static friend => friend.LifePercent < WOUNDED).MinBy(static friend => friend.LifePercent),
                SkillShape.Boon => reached.FirstOrDefault(friend => !friend.HasBuff(skill.Buff)),
                _ => null,
            };
            if (needy is null) continue;
            Use(person, skill, needy);
            orders.NextSupportTime = Realm.Now + skill.Cooldown;
            return true;
        }
        return false;
    }
}
