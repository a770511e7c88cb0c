/*
 * Stores the display settings for units and brings the units in view into line when one changes.
 * The static constructor calls BindSettings, which subscribes to GameplaySettings, and then Reset,
 * which fills in the defaults through ResetSettings. Most listeners pass through Set, which stores
 * the value and runs an update on each unit in s_units. The two percentage settings go to
 * UpdateVisible instead, which shows or hides models until their number fits, and which RemoveUnit
 * also triggers because a removal changes the total.
 */
namespace Talveria.Client.World;

/// <summary>The player's display settings for units.</summary>
partial class ViewportManager
{
    /// <summary>The values of the settings for shadows, names and health; 0 is nobody. NPCs show their names at every value but 0.</summary>
    public const int SHOW_CREATURES = 1, SHOW_PLAYERS = 2, SHOW_ALL = 3;

    /// <summary>The values of the settings for equipment, mounts, companions and visual effects; 0 is nobody.</summary>
    const int ONLY_ME = 1, EVERYBODY = 2;

    public static int CurrentShadowStatus { get; private set; }

    /// <summary>Whether speech bubbles are shown.</summary>
    public static bool IsDialogDisplay { get; private set; }

    public static int NameDisplayStatus { get; private set; }
    public static int HPDisplayStatus { get; private set; }

    /// <summary>The percentage of other players, or creatures, that show their full model.</summary>
    public static int PlayerSoulDisplay { get; private set; }
    public static int MonsterSoulDisplay { get; private set; }

    public static int TovraDisplay { get; private set; }
    public static int EquipmentDisplay { get; private set; }
    public static int MountDisplay { get; private set; }
    public static int VisualEffectDisplay { get; private set; }

    /// <summary>Whether a setting with the values ONLY_ME and EVERYBODY includes this unit.</summary>
    public static bool IsShown(int setting, WorldUnit unit) => setting == EVERYBODY || setting == ONLY_ME && unit.IsMe;

    /// <summary>
    /// Writes the properties directly and updates no unit. That suffices because Reset, its caller,
    /// has already emptied s_units.
    /// </summary>
    static void ResetSettings()
    {
        CurrentShadowStatus = SHOW_ALL;
        NameDisplayStatus = SHOW_ALL;
        HPDisplayStatus = SHOW_ALL;
        PlayerSoulDisplay = 100;
        MonsterSoulDisplay = 100;
        TovraDisplay = EVERYBODY;
        EquipmentDisplay = EVERYBODY;
        MountDisplay = EVERYBODY;
        VisualEffectDisplay = EVERYBODY;
        IsDialogDisplay = true;
    }

    /// <summary>
    /// Must run only once, since the listeners are permanent and a second call would add them
    /// again. Each listener reads the current property when the setting changes and hands Set a
    /// setter, because a property cannot be passed by reference.
    /// </summary>
    static void BindSettings()
    {
        GameplaySettings.OnShadowDisplay.AddPermanentListener(static value =>
            Set(CurrentShadowStatus, value, v => CurrentShadowStatus = v, static unit => unit.CreateShadow()));
        GameplaySettings.OnDialogState.AddPermanentListener(static value => Set(IsDialogDisplay, value, v => IsDialogDisplay = v, static unit => unit.SetDialogDisplay()));
        GameplaySettings.OnNameDisplay.AddPermanentListener(static value =>
            Set(NameDisplayStatus, value, v => NameDisplayStatus = v, static unit => unit.SetDisplayName(true)));
        GameplaySettings.OnHPDisplay.AddPermanentListener(static value => Set(HPDisplayStatus, value, v => HPDisplayStatus = v, static unit => unit.UpdateDisplayHP()));
        GameplaySettings.OnTovraDisplay.AddPermanentListener(static value => Set(TovraDisplay, value, v => TovraDisplay = v, static unit => unit.ToPlayer?.UpdateTovra()));
        GameplaySettings.OnEquipmentDisplay.AddPermanentListener(static value =>
            Set(EquipmentDisplay, value, v => EquipmentDisplay = v, static unit => unit.ToPlayer?.UpdateEquipmentDisplay()));
        GameplaySettings.OnMountDisplay.AddPermanentListener(static value =>
            Set(MountDisplay, value, v => MountDisplay = v, static unit => unit.ToPlayer?.UpdateMountDisplay()));
        GameplaySettings.OnPlayerVisualEffectDisplay.AddPermanentListener(static value =>
            Set(VisualEffectDisplay, value, v => VisualEffectDisplay = v, static unit => unit.ToPlayer?.UpdateVisualEffect()));
        // The percentages bypass Set, because whether one unit is shown depends on how many others
        // are. The value must be stored first, as UpdateVisiblePlayers reads it from the property.
        GameplaySettings.OnPlayerSoulDisplay.AddPermanentListener(static value =>
        {
            PlayerSoulDisplay = value;
            UpdateVisiblePlayers();
        });
        GameplaySettings.OnMonsterSoulDisplay.AddPermanentListener(static value =>
        {
            MonsterSoulDisplay = value;
            UpdateVisibleMonsters();
        });
    }

    /// <summary>
    /// Stores the value before the updates, because apply receives only the unit and not the new
    /// value. An unchanged value costs no pass over the units. The apply action must not add or
    /// remove units, or the loop over s_units would throw.
    /// </summary>
    static void Set<T>(T old, T value, Action<T> store, Action<WorldUnit> apply) where T : IEquatable<T>
    {
        if (old.Equals(value)) return;
        store(value);
        foreach (var unit in s_units.Values) apply(unit);
    }

    /// <summary>The percentage of other players that currently show their full model.</summary>
    public static int GetPercentOfActivePlayers() => GetShare<WorldPlayer>();
    /// <summary>
    /// Counts by class, so NPCs and summoned creatures are included, not just monsters.
    /// </summary>
    public static int GetPercentOfActiveMonsters() => GetShare<WorldCreature>();

    public static void UpdateVisiblePlayers() => UpdateVisible<WorldPlayer>(PlayerSoulDisplay);
    public static void UpdateVisibleMonsters() => UpdateVisible<WorldCreature>(MonsterSoulDisplay);

    static int GetShare<T>() where T : WorldUnit
    {
        var (all, shown) = Count<T>();
        // Rounds down, so 2 shown of 3 gives 66. With no units of this type the result is 0, which
        // avoids a division by zero.
        return all == 0 ? 0 : shown * 100 / all;
    }

    static (int All, int Shown) Count<T>() where T : WorldUnit
    {
        var all = 0;
        var shown = 0;
        foreach (var unit in s_units.Values)
        {
            // The player's own character is in s_units too, but it counts neither as present nor
            // as shown, and UpdateVisible skips it likewise.
            if (unit is not T || unit == Me) continue;
            all++;
            if (unit.IsVisible) shown++;
        }
        return (all, shown);
    }

    /// <summary>
    /// Changes as few models as it can. With 7 other players and a setting of 50, wantedCount is 7
    /// * 50 / 100 = 3; if 5 are shown, the first 2 visible ones are hidden and the loop ends.
    /// Because of the rounding, a single unit at 50 percent is hidden.
    /// </summary>
    static void UpdateVisible<T>(int wanted) where T : WorldUnit
    {
        var (all, shown) = Count<T>();
        // Compares numbers, because a percentage that cannot be met exactly would change models at every call.
        var wantedCount = all * wanted / 100;
        // Goes by ascending index, so units with low indices are the first to be shown or hidden.
        foreach (var unit in s_units.Values)
        {
            if (shown == wantedCount) return;
            var isMissing = shown < wantedCount;
            // When models are missing, this skips units already visible; when there are too many,
            // it skips those already hidden.
            if (unit is not T || unit == Me || unit.IsVisible == isMissing) continue;
            unit.SetVisibleStatus(isMissing);
            // Moves the count one step towards wantedCount, so the direction cannot flip during a
            // call.
            shown += isMissing ? 1 : -1;
        }
    }
}
