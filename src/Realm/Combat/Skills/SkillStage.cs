using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>An empty hunting ground where screenshots and tests can show any skill. Skills do no damage there.</summary>
public sealed class SkillStage
{
    /// <summary>The monster that serves as a target.</summary>
    const ushort BURR = 0;

    /// <summary>How far the caster stands to the left of the middle, unless the skill works around the caster.</summary>
    const float FROM_MIDDLE = 2.5f;

    readonly SimulatedGame _game;
    readonly Map _map;

    public SkillStage(SimulatedGame game)
    {
        // The player's character stands outside the screenshot.
        game.Command("peace").Warp(World.HUNTING_GROUND, Middle.X, Middle.Y - 9);
        _game = game;
        _map = game.Player.Person!.Map;
        foreach (var being in World.On(_map))
            if (being != game.Player.Person) World.Remove(being);
    }

    public static Vector2 Middle => new(80.5f, 132.5f);

    /// <summary>Every skill that has a name.</summary>
    public static IEnumerable<ushort> Skills => LanguageManager.GetTexts(LanguageFile.SkillName)!.Keys.Order().Select(static id => (ushort)id);

    public Person Caster { get; private set; } = null!;
    public Creature Target { get; private set; } = null!;

    World World => _game.Realm.World;

    /// <summary>Replaces the caster and the target, and shows the skill between them. The new caster's class knows the skill.</summary>
    public void Cast(ushort id)
    {
        Clear();
        var skill = SkillInfo.Of(id);
        var classId = skill.Classes.FirstOrDefault(CharacterClass.DarkWizard);
        var place = Middle - Vector2.UnitX * (skill.Shape is SkillShape.Around or SkillShape.Self ? 0.5f : FROM_MIDDLE);
        var classData = new CharacterClassData(classId, 0, 0, Version: 1, ModelChangeUp: 0);
        Caster = World.Spawn(new Person(World.NextIndex(), _map, place, 90, "", classData, ItemList.Outfit(classId, 2)) { IsControlled = true });
        Target = World.Spawn(BURR, _map, place + Vector2.UnitX * Math.Clamp(skill.Range, 2, 2 * FROM_MIDDLE));
        Target.IsControlled = true;
        // The client needs a moment to show both.
        _game.Step(1.2);
        var aim = skill.TargetType == SkillTargetType.NONE ? Caster.Place : Target.Place;
        _game.Realm.Get<AttackResolver>().Show(Caster, AttackType.SKILL, id, skill.IsHostile ? Target : Caster, aim, skill.TargetType);
    }

    public void Clear()
    {
        // Both are null before the first skill.
        foreach (var being in World.On(_map))
            if (being == Caster || being == Target) World.Remove(being);
    }
}
