using Talveria.Client.Combat;
using Talveria.Client.World;

namespace Talveria.Client.Ui;

/// <summary>Samples of fights, with the 3D world.</summary>
static class FightSamples
{
    [Gallery(World = true)]
    static void FirstFight(GameDriver driver)
    {
        driver.Warp(GameDriver.HUNTING_GROUND, 69, 128);
        driver.Step(4);
        var monster = driver.Attack(SkillDef.FIRE_BALL);
        driver.WaitUntil(() => monster.HP < 100);
        driver.Step(0.1);
    }

    [Gallery(World = true)]
    static void OldTollen(GameDriver driver)
    {
        driver.Command("class 1").Command("hero").Warp(GameDriver.HUNTING_GROUND, 167, 58);
        driver.Step(4);
        var boss = driver.Attack();
        // With good luck, every hit is critical.
        driver.Command("luck good").WaitUntil(() => boss.CurrentAction == CreatureAction.SpecialAttack);
        driver.Step(1.2);
    }

    [Gallery(World = true)]
    static void Reaper(GameDriver driver)
    {
        driver.Command("class 5").Command("hero").Command("peace").Warp(GameDriver.HUNTING_GROUND, 69, 128);
        driver.Step(4);
        // Darkness summons the reaper, and Deathside makes it attack.
        driver.Attack(SkillDef.DARKNESS);
        driver.Step(3);
        driver.Attack(SkillDef.DEATHSIDE);
        driver.Step(0.35);
    }

    /// <summary>Every kind of damage number at once.</summary>
    [Gallery(World = true)]
    static void DamageNumbers(GameDriver driver)
    {
        driver.Command("peace").Warp(GameDriver.HUNTING_GROUND, 71, 131);
        driver.Step(4);
        driver.Command("wounds").Step(0.15);
    }
}
