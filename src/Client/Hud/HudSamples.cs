/*
 * Stages HUD situations by driving the game with commands, clicks and key presses. Hunt sets up
 * the fight that both world samples share, and each sample then opens a tooltip or a potion choice
 * and steps the game on before it ends.
 */
using Talveria.Client.Combat;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Hud;

/// <summary>Gallery pictures of the HUD during a fight, for mouse and stick.</summary>
static class HudSamples
{
    [Gallery(World = true)]
    static void WithTheMouse(GameDriver driver)
    {
        Hunt(driver);
        driver.Locate("UIBuff").Hover("UIBuffIcon");
        driver.Step(0.5);
    }

    [Gallery]
    static void ChoosingAPotion(GameDriver driver) => driver.Locate("ActionBarPotions").RightClick("_potionBind2").Click("_potionBind2").Driver.Step(0.3);

    [Gallery(World = true)]
    static void WithTheStick(GameDriver driver)
    {
        // The setting is changed before Hunt, so the whole fight is staged with stick movement.
        SettingsManager.Change(SettingId.MovementTypeNew, Movement.STICK);
        Hunt(driver);
        driver.Locate("UIPotion").RightClick("_potionBind3").Click("_potionBind3");
        driver.Step(0.3);
    }

    static void Hunt(GameDriver driver)
    {
        driver.Command("level 60").Command("peace").Command("buff 1 60").Command("buff 11 20").Warp(GameDriver.HUNTING_GROUND, 68, 130);
        // Waits until the name of the map has faded out.
        driver.Step(5);
        driver.Command("hurt 25").PressKey(Key.D2);
        // A target must be near the place of the warp, because a null result would throw here.
        ViewportManager.Target = ViewportManager.GetNearestTarget(0)!.ID;
        SkillManager.SetSkillCooldown(SkillManager.GetSkillBind(2), 6);
        driver.Step(1.5);
    }
}
