namespace Talveria.Client.Foundation;

/// <summary>How the player moves: with the on-screen stick and its keys, or by clicking on the ground.</summary>
public static class Movement
{
    public const int STICK = 0, CLICKS = 1;
}

/// <summary>Forwards the settings of units and messages as signals. Maps read their settings directly.</summary>
public sealed class GameplaySettings : Component
{
    /// <summary>The options are: nobody, the player's character, everybody.</summary>
    const int EVERYBODY = 2;

    /// <summary>The options are: nobody, creatures, players, all.</summary>
    const int ALL = 3;

    public static Signal<bool> OnDialogState { get; } = new();
    public static Signal<bool> OnItemNameState { get; } = new();
    public static Signal<bool> OnExperienceGainDisplay { get; } = new();
    public static Signal<bool> OnZenLootDisplay { get; } = new();
    public static Signal<bool> OnEnemyDamageDisplay { get; } = new();
    public static Signal<int> OnTovraDisplay { get; } = new();
    public static Signal<int> OnEquipmentDisplay { get; } = new();
    public static Signal<int> OnShadowDisplay { get; } = new();

    /// <summary>The percentage of other players that are shown.</summary>
    public static Signal<int> OnPlayerSoulDisplay { get; } = new();

    /// <summary>The percentage of monsters that are shown.</summary>
    public static Signal<int> OnMonsterSoulDisplay { get; } = new();

    public static Signal<int> OnPlayerVisualEffectDisplay { get; } = new();
    public static Signal<int> OnNameDisplay { get; } = new();
    public static Signal<int> OnHPDisplay { get; } = new();
    public static Signal<int> OnMovementType { get; } = new();
    public static Signal<int> OnMountDisplay { get; } = new();

    protected override void OnCreate()
    {
        this.Follow(SettingId.DialogDisplay, true, OnDialogState.Invoke);
        this.Follow(SettingId.ItemNameFloor, true, OnItemNameState.Invoke);
        this.Follow(SettingId.DisplayExperienceGain, true, OnExperienceGainDisplay.Invoke);
        this.Follow(SettingId.DisplayZenLoot, true, OnZenLootDisplay.Invoke);
        this.Follow(SettingId.DisplayDamageEnemies, true, OnEnemyDamageDisplay.Invoke);
        this.Follow(SettingId.TovraDisplayNew, EVERYBODY, OnTovraDisplay.Invoke);
        this.Follow(SettingId.EquipmentDisplayNew, EVERYBODY, OnEquipmentDisplay.Invoke);
        this.Follow(SettingId.ShadowDisplayNew, ALL, OnShadowDisplay.Invoke);
        this.Follow(SettingId.PlayerSoulDisplay, 100, OnPlayerSoulDisplay.Invoke);
        this.Follow(SettingId.MonsterSoulDisplay, 100, OnMonsterSoulDisplay.Invoke);
        this.Follow(SettingId.PlayerVisualEffectDisplayNew, EVERYBODY, OnPlayerVisualEffectDisplay.Invoke);
        this.Follow(SettingId.NameDisplayNew, ALL, OnNameDisplay.Invoke);
        this.Follow(SettingId.HPDisplayNew, ALL, OnHPDisplay.Invoke);
        // This default never applies, because InitScene stores a value first.
        this.Follow(SettingId.MovementTypeNew, Movement.STICK, OnMovementType.Invoke);
        this.Follow(SettingId.MountDisplayNew, EVERYBODY, OnMountDisplay.Invoke);
    }
}
