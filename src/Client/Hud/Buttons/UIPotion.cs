/*
 * Shows a potion column on one side of the screen, with one instance per side. Zone changes,
 * finished map loads and the position setting all lead to Show, which requires both the chosen
 * side and a map where UISkillAction.IsNeeded holds.
 */
using Talveria.Client.Map;
using Talveria.Client.Ui;

namespace Talveria.Client.Hud;

/// <summary>The column of potions for players who move with the on-screen stick. A setting chooses its side of the screen.</summary>
sealed class UIPotion(PotionLayout side) : Panel
{
    [InGameplayScene(Dock.StickPotions)] static UIPotion Right() => new(PotionLayout.RightColumn);
    [InGameplayScene(Dock.StickPotionsLeft)] static UIPotion Left() => new(PotionLayout.LeftColumn) { Name = "UIPotionLeft" };

    bool _isChosen;

    protected override Element Layout() => new PotionBindView(side);

    protected override void OnCreate()
    {
        Listen(WorldManager.OnUpdateSafeZone, (isSafe, map) => Show(isSafe, map));
        Listen(WorldManager.OnLoadMapFinished, _ => Show(WorldManager.IsSafe, WorldManager.World));
        Follow(SettingId.PotionBindPositionNew, 0, (int value) =>
        {
            // 0 chooses the right column and any other value the left, so the two instances never
            // both count as chosen.
            _isChosen = side == (value == 0 ? PotionLayout.RightColumn : PotionLayout.LeftColumn);
            Show(WorldManager.IsSafe, WorldManager.World);
        });
    }

    void Show(bool isSafe, ushort map) => Visible = _isChosen && UISkillAction.IsNeeded(isSafe, map);
}
