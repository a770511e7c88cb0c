namespace Talveria.Client.World;

/// <summary>The player's setting for the glows and effects of equipment.</summary>
public static class EquipmentManager
{
    [RunAtStart]
    static void Init()
    {
        GlobalSettings.OnItemVisualEffect.AddPermanentListener(UpdateVisualEffect);
        Game.OnRestart(static () => IsVisualEffect = true);
        // The signal was already raised at startup, before this method ran.
        UpdateVisualEffect(SettingsManager.GetBool(SettingId.ItemVisualEffect, true));
    }

    public static bool IsVisualEffect { get; private set; } = true;

    public static void UpdateVisualEffect(bool value)
    {
        if (value == IsVisualEffect) return;
        IsVisualEffect = value;
        foreach (var unit in ViewportManager.UnitList) unit.UpdateItemEffects();
    }
}

/// <summary>The sound of a weapon that changes its look.</summary>
public sealed class EquipmentSound
{
    public string AssetName { get; set; } = "";
}

/// <summary>Switches a weapon between its looks for safe zones and for battle.</summary>
public sealed class EquipmentController : Component
{
    static readonly int s_safe = AnimationState.HashOf("Safe"), s_battle = AnimationState.HashOf("Battle");

    IDisposable? _subscription;
    WorldUnit? _unit;

    public EquipmentSound SafeSound { get; set; } = new();
    public EquipmentSound BattleSound { get; set; } = new();

    public void SetUnit(WorldUnit unit)
    {
        _unit = unit;
        Subscribe(unit);
        Show(unit.IsSafe());
    }

    protected override void OnEnable()
    {
        if (_unit.NullIfDestroyed() is not { } unit) return;
        Subscribe(unit);
        Node.Get<Animator>()?.Play(unit.IsSafe() ? s_safe : s_battle);
    }

    void Subscribe(WorldUnit unit)
    {
        _subscription?.Dispose();
        _subscription = unit.OnUpdateSafeZone.Listen(Show);
    }

    void Show(bool isSafe)
    {
        if (Node.Get<Animator>() is not { } animator) return;
        animator.Play(isSafe ? s_safe : s_battle);
        if ((isSafe ? SafeSound : BattleSound).AssetName is { Length: > 0 } sound) AudioManager.PlayClip(sound);
    }

    protected override void OnDisable()
    {
        _subscription?.Dispose();
        _subscription = null;
    }
}
