using Talveria.Client.Combat;
using Talveria.Client.World;

namespace Talveria.Client.Ui;

/// <summary>Samples of fights, with the 3D world.</summary>
static class FightSamples
{
    [Gallery(World = true)]
    static void FirstFight(GameDriver visitor)
    {
        visitor.Warp(GameDriver.HUNTING_GROUND, 69, 128);
        visitor.Step(4);
        var monster = visitor.Attack(SkillDef.FIRE_BALL);
        visitor.WaitUntil(() => monster.HP < 100);
        visitor.Step(0.1);
    }

    [Gallery(World = true)]
    static void OldTollen(GameDriver visitor)
    {
        visitor.Command("class 1").Command("hero").Warp(GameDriver.HUNTING_GROUND, 167, 58);
        visitor.Step(4);
        var boss = visitor.Attack();
        // With good luck, every hit is critical.
        visitor.Command("luck good").WaitUntil(() => boss.CurrentAction == CreatureAction.SpecialAttack);
        visitor.Step(1.2);
    }

    [Gallery(World = true)]
    static void Reaper(GameDriver visitor)
    {
        visitor.Command("class 5").Command("hero").Command("peace").Warp(GameDriver.HUNTING_GROUND, 69, 128);
        visitor.Step(4);
        // Darkness summons the reaper, and Deathside makes it attack.
        visitor.Attack(SkillDef.DARKNESS);
        visitor.Step(3);
        visitor.Attack(SkillDef.DEATHSIDE);
        visitor.Step(0.35);
    }

    /// <summary>Every kind of damage number at once.</summary>
    [Gallery(World = true)]
    static void DamageNumbers(GameDriver visitor)
    {
        visitor.Command("peace").Warp(GameDriver.HUNTING_GROUND, 71, 131);
        visitor.Step(4);
        visitor.Command("wounds").Step(0.15);
    }
}
