using System.Numerics;

namespace Talveria.Realm;

// Whom companions strike, and whom they help.
partial class Companions
{
    /// <summary>Seconds that a blow takes, and a skill.</summary>
    const float BLOW = 0.55f, CAST = 0.8f;

    /// <summary>Percent of life below which somebody is healed.</summary>
    const int WOUNDED = 70;

    /// <summary>Lets any of the realm's own people go for a foe: a step nearer, or else a blow or a skill and a pause.</summary>
    /// <param name="power">Replaces the power of every skill, so that no class is harder to beat than another.</param>
    public void Engage(Person person, Being foe, int? power = null)
    {
        var skills = Known(person).Where(static skill => skill is { Power: > 0, IsHostile: true }).ToList();
        var skill = skills.Count > 0 ? Realm.Pick(skills) : null;
        // A cell of the range is left for a foe that steps away.
        var canCast = person.DistanceTo(foe) < skill?.Range - 1 && person.Map.IsClear(person.Place, foe.Place);
        var isNear = canCast || World.IsInReach(person, foe);
        // Several archers may come the same way, so one who walks does not stop where another stands.
        if (!isNear || person.Target is not null && World.IsTaken(person, person.Place, foe))
        {
            World.CloseIn(person, foe);
            return;
        }
        // Whoever is near enough for the weapon uses a skill only now and then.
        if (World.IsInReach(person, foe, slack: AttackAnswers.WeaponRange(person) - 1) && Realm.Random.Next(3) > 0) skill = null;
        Use(person, skill is null ? null : skill with { Power = power ?? skill.Power }, foe);
        // The realm's own people take their time, so that enough is left for others.
        person.Next += Realm.Random.NextDouble();
    }

    static IEnumerable<SkillInfo> Known(Person person) => SkillInfo.OfClass(person.ClassData.Id).Where(skill => skill.Level <= person.Level);

    void Use(Person person, SkillInfo? skill, Being target)
    {
        World.Halt(person);
        person.Face(target.Place);
        if (skill is not null) Sheet.Fill(person, Sheet.MANA, -skill.Mana);
        var aim = skill?.Shape == SkillShape.Around ? person.Place : target.Place;
        Realm.Get<AttackAnswers>().Attack(person, skill, 0, target, aim, skill is null ? BLOW : CAST);
        person.Next = Realm.Now + CAST + 0.3;
    }

    bool Fight(Person person, Orders orders, Vector2 around)
    {
        var band = Band(person);
        var monsters = Realm.Get<MonsterAnswers>();
        var near = World.Near<Being>(person.Map, around, orders.Reach).FindAll(one => Blows.CanMeet(person, one));
        var foe = near.Find(one => one == orders.Mark) ?? near.Where(IsFoe).MinBy(person.DistanceTo);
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
        if (orders.NextHelp > Realm.Now || person.Map.IsSafe(person.Place)) return false;
        var friends = Band(person).FindAll(static friend => !friend.IsDead);
        // In the order of the shapes, wounds are healed before boons are given.
        foreach (var skill in Known(person).OrderBy(static skill => skill.Shape))
        {
            var reached = friends.Where(friend => friend.DistanceTo(person) <= skill.Range);
            var needy = skill.Shape switch
            {
                SkillShape.Heal => reached.Where(static friend => friend.Health < WOUNDED).MinBy(static friend => friend.Health),
                SkillShape.Boon => reached.FirstOrDefault(friend => !friend.HasBuff(skill.Buff)),
                _ => null,
            };
            if (needy is null) continue;
            Use(person, skill, needy);
            orders.NextHelp = Realm.Now + skill.Cooldown;
            return true;
        }
        return false;
    }
}
