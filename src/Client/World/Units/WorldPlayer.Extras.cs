using Talveria.Client.Items;
using static Talveria.Client.World.PlayerVisualEffect;

namespace Talveria.Client.World;

/// <summary>A visual effect that a player has bought.</summary>
/// <param name="Type">The part that shows the effect: one of the constants.</param>
public readonly record struct PlayerVisualEffect(byte Type, ushort ID)
{
    public const byte ON_BODY = 0, ON_WINGS = 1, ON_WEAPONS = 2, ON_MOUNT = 3;
}

/// <summary>A player's companion (tovra) and visual effects.</summary>
partial class WorldPlayer
{
    // The key of the body's effect. The keys of all other effects are equipment slots.
    const int BODY = 16;

    SpawnedObject? _tovra;

    /// <summary>The companion, even while it is hidden.</summary>
    public EquipmentData? TovraEquipment { get; private set; }
    public byte TovraSlot => TovraEquipment?.SlotId ?? 255;
    public TovraItem? Tovra => _tovra?.Node?.Get<TovraItem>();

    internal void HandlePet(InPacket packet) => SetTovra(packet.GetBool() ? packet.GetEquipmentData() : null);

    public void SetTovra(EquipmentData? record)
    {
        // Another tovra may have the same model in another size.
        if (record?.Id != TovraEquipment?.Id) ReleaseTovra();
        TovraEquipment = record;
        UpdateTovra();
    }

    public void DestroyTovra() => SetTovra(null);

    /// <summary>Shows or hides the companion according to the settings.</summary>
    internal void UpdateTovra()
    {
        if (TovraEquipment is not { } record || !ViewportManager.IsShown(ViewportManager.TovraDisplay, this))
        {
            ReleaseTovra();
            return;
        }
        (_tovra ??= new()).Load(record.Bundle, record.ModelName, new AsyncData { Parent = ViewportManager.PetRoot }, model =>
        {
            var scale = DatabaseManager.GetTovraScale(record.Id);
            if (scale != -1) model.LocalScale = new(scale);
            model.Get<TovraItem>()?.SetPlayer(this, record);
        });
    }

    void ReleaseTovra() => _tovra?.Clear();

    // Effects

    readonly Dictionary<int, (Node On, SpawnedObject Effect)> _visualEffects = [];

    public List<PlayerVisualEffect> VisualEffectList { get; } = [];

    internal void HandleVisualEffects(InPacket packet)
    {
        VisualEffectList.Clear();
        VisualEffectList.AddRange(packet.ReadToEnd(static p => new PlayerVisualEffect(p.GetUInt8(), p.GetUInt16())));
        UpdateVisualEffect();
    }

    /// <summary>Updates the effects after a change of the effects, the setting, the equipment or the mount.</summary>
    public void UpdateVisualEffect()
    {
        ShowVisualEffect(BODY, ON_BODY, Node);
        ShowVisualEffect(EquipmentType.WINGS, ON_WINGS, GetItemNode(EquipmentType.WINGS));
        ShowVisualEffect(EquipmentType.WEAPON_01, ON_WEAPONS, GetItemNode(EquipmentType.WEAPON_01));
        // A raven uses the slot of the second weapon, but gets no weapon effect.
        var hasRaven = GetEquipmentItemId(EquipmentType.WEAPON_02) == Item.Raven;
        ShowVisualEffect(EquipmentType.WEAPON_02, ON_WEAPONS, hasRaven ? null : GetItemNode(EquipmentType.WEAPON_02));
        ShowVisualEffect(EquipmentType.MOUNT, ON_MOUNT, MountNode);
    }

    void ShowVisualEffect(int key, byte type, Node? on)
    {
        // Only the last of several effects for the same part is shown.
        var wanted = VisualEffectList.FindLastIndex(effect => effect.Type == type);
        var isShown = wanted >= 0 && on is { ActiveInTree: true } && ViewportManager.IsShown(ViewportManager.VisualEffectDisplay, this);
        if (_visualEffects.TryGetValue(key, out var shown) && (!isShown || shown.On != on))
        {
            shown.Effect.Clear();
            _visualEffects.Remove(key);
        }
        if (!isShown) return;
        if (!_visualEffects.TryGetValue(key, out shown)) shown = _visualEffects[key] = (on!, new());
        shown.Effect.Load(AssetBundleID.VISUAL_EFFECT, $"Effect_{type}_{VisualEffectList[wanted].ID}", new AsyncData { Parent = on });
    }

    void RemoveVisualEffects()
    {
        foreach (var (_, effect) in _visualEffects.Values) effect.Clear();
        _visualEffects.Clear();
    }
}
