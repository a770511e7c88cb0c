using Talveria.Client.Items;
using Talveria.Client.Map;

namespace Talveria.Client.World;

/// <summary>The effects of highly upgraded equipment, complete sets and elemental creatures.</summary>
partial class WorldUnit
{
    /// <summary>Items above this level glow.</summary>
    const int GLOWS_ABOVE = 14;

    /// <summary>A complete set glows from this level on.</summary>
    const int FIRST_SET_GLOW = 10;

    /// <summary>The glows of each equipment slot, with the index of their bone.</summary>
    static readonly (int Point, string Asset)[][] s_glows =
    [
        [(9, "ItemLevel_Weapon")],
        [(10, "ItemLevel_Weapon")],
        [(0, "ItemLevel_Helm")],
        [(1, "ItemLevel_ArmorLeft"), (2, "ItemLevel_ArmorRight")],
        [(3, "ItemLevel_PantLeft"), (4, "ItemLevel_PantRight")],
        [(5, "ItemLevel_GloveLeft"), (6, "ItemLevel_GloveRight")],
        [(7, "ItemLevel_BootLeft"), (8, "ItemLevel_BootRight")],
    ];

    // One for each bone above.
    readonly SpawnedObject?[] _levelGlows = new SpawnedObject?[11];

    // One for each set level from 10 to 12. A higher level also shows the glows of the lower ones.
    readonly SpawnedObject?[] _setGlows = new SpawnedObject?[3];

    readonly SpawnedObject _ancientEffect = new(), _elementEffect = new();

    /// <summary>Shows or hides the effects of all equipment after the setting has changed.</summary>
    internal void UpdateItemEffects()
    {
        for (var slot = 0; slot < SLOTS; slot++)
        {
            UpdateEquipmentLevelEffect(slot);
            if (EquipmentManager.IsVisualEffect) GetEquipment(slot)?.CreateEffects();
            else GetEquipment(slot)?.RemoveEffects();
        }
        UpdateEquipmentSetLevelEffect();
    }

    void UpdateEquipmentLevelEffect(int slot)
    {
        if (slot >= s_glows.Length) return;
        var isShown = EquipmentManager.IsVisualEffect && GetEquipment(slot) is not null && GetEquipmentLevel(slot) > GLOWS_ABOVE;
        foreach (var (point, asset) in s_glows[slot])
        {
            if (isShown && _bones?.GetLevelBone(point) is { } bone)
                (_levelGlows[point] ??= new()).Load(AssetBundleID.EFFECT_ITEM, asset, new AsyncData { Parent = bone });
            else _levelGlows[point]?.Clear();
        }
    }

    /// <summary>Updates the glow of a complete set.</summary>
    public void UpdateEquipmentSetLevelEffect()
    {
        var level = EquipmentManager.IsVisualEffect && _bones is not null ? GetEquipmentSetMinLevel() : 0;
        for (var i = 0; i < _setGlows.Length; i++)
        {
            if (level >= FIRST_SET_GLOW + i) (_setGlows[i] ??= new()).Load(AssetBundleID.EFFECT, $"SetLevel{FIRST_SET_GLOW + i}", InBody);
            else _setGlows[i]?.Clear();
        }
    }

    /// <summary>The lowest level in a complete set; 0 if a piece is missing.</summary>
    public int GetEquipmentSetMinLevel()
    {
        // These classes cannot wear one of the five pieces, so it counts as worn.
        var count = ClassData.Id is CharacterClass.MagicGladiator or CharacterClass.RageFighter ? 1 : 0;
        var level = int.MaxValue;
        for (var slot = EquipmentType.HELM; slot <= EquipmentType.BOOTS; slot++)
        {
            if (_worn[slot] is not { } data) continue;
            count++;
            level = Math.Min(level, data.Level);
        }
        return count < 5 ? 0 : level;
    }

    /// <summary>Shows or hides the effect of a complete ancient set.</summary>
    public void SetFullAncientSet(bool value)
    {
        if (value) _ancientEffect.Load(AssetBundleID.EFFECT, "FullAncient", new AsyncData { Parent = Node });
        else _ancientEffect.Clear();
    }

    public void UpdateElementalAttribute(byte value)
    {
        if (value == ElementalAttribute) return;
        ElementalAttribute = value;
        if (Type == WorldObjectType.Creature && ElementAttributeType.Is(value))
            _elementEffect.Load(AssetBundleID.EFFECT, $"ElementalAttribute_{value}", new AsyncData { Parent = Node, Follow = true });
        else _elementEffect.Clear();
        NamePlate?.SetElementalAttribute(value);
        UpdateBodyElementalMaterial();
    }

    void UpdateBodyElementalMaterial() => _bodyModel.Node.NullIfDestroyed()?.Get<ElementalMaterial>()?.SetElementalAttribute(ElementalAttribute);
}
