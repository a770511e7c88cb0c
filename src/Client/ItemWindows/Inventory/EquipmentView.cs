using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;
using static Talveria.Client.World.EquipmentType;

namespace Talveria.Client.ItemWindows;

/// <summary>The equipment slots around a preview of the character. The window that contains them fills them.</summary>
/// <param name="prepare">Sets each slot's storage and click handlers.</param>
public sealed class EquipmentView(Action<UIItemSlot> prepare) : Composite
{
    readonly UIItemSlot[] _slots = new UIItemSlot[WardrobeManager.Instance.MaxItems];

    CharacterPreview _stage = null!;

    public IReadOnlyList<UIItemSlot> Slots => _slots;
    public CharacterPreview Stage => _stage;

    /// <summary>The icon of an equipment slot.</summary>
    public static Icon IconOf(int slot) => slot switch
    {
        WEAPON_01 => Icon.Sword,
        WEAPON_02 => Icon.Shield,
        HELM => Icon.Helm,
        ARMOR => Icon.Armour,
        PANTS => Icon.Pants,
        GLOVES => Icon.Gloves,
        BOOTS => Icon.Boot,
        WINGS => Icon.Wings,
        PET => Icon.Paw,
        PENDANT => Icon.Amulet,
        RING_01 or RING_02 => Icon.Ring,
        MOUNT => Icon.Horse,
        PENTAGRAM => Icon.StarDisc,
        EARRING_R or EARRING_L => Icon.Earrings,
        _ => Icon.None,
    };

    /// <summary>
    /// Hides the slots that the class cannot use or that the server has disabled. A slot that the class cannot use stays visible while it is filled.
    /// </summary>
    /// <param name="carried">The inventory. If the class can wear one of its items in such a slot after all, the slot stays visible.</param>
    public void ShowSlotsOf(CharacterClassData classData, IEnumerable<Item>? carried = null)
    {
        HideFor(CharacterClass.IllusionKnight, WEAPON_02);
        HideFor(CharacterClass.RageFighter, GLOVES);
        HideFor(CharacterClass.MagicGladiator, HELM);
        _slots[EARRING_R].Visible = _slots[EARRING_L].Visible = !FeatureManager.IsFeatureDisabled(FeatureId.Earrings);
        _slots[PENTAGRAM].Visible = !FeatureManager.IsFeatureDisabled(FeatureId.Elemental);

        void HideFor(byte classId, int slot)
        {
            var isUsed = classData.Id != classId || _slots[slot].GetItem() is not null;
            _slots[slot].Visible = isUsed || carried?.Any(item => item.SlotId == slot && item.IsClassAllowed(classId)) == true;
        }
    }

    protected override Element Layout() => new Row
    {
        Gap = Theme.WideGap,
        AlignChildren = Align.Start,
        Children =
        [
            SlotColumn(HELM, ARMOR, GLOVES, PANTS, BOOTS, WINGS, MOUNT),
            new Column
            {
                Grow = 1,
                Gap = Theme.Gap,
                Children =
                [
                    _stage = new CharacterPreview { Height = 390 },
                    new Row { Gap = Theme.Gap, Align = Align.Centre, Children = [MakeSlot(WEAPON_01), MakeSlot(WEAPON_02)] },
                ],
            },
            SlotColumn(PENDANT, EARRING_R, EARRING_L, RING_01, RING_02, PENTAGRAM, PET),
        ],
    };

    Column SlotColumn(params int[] ids) => new() { Gap = Theme.Gap, Children = [.. ids.Select(MakeSlot)] };

    UIItemSlot MakeSlot(int id)
    {
        prepare(_slots[id] = new() { Id = id, Sign = IconOf(id) });
        return _slots[id];
    }
}
