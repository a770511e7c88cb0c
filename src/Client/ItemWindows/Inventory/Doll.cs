using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;
using static Talveria.Client.World.EquipmentType;

namespace Talveria.Client.ItemWindows;

/// <summary>The slots for what a character wears, around a stage for the figure. The window around it fills the slots.</summary>
/// <param name="prepare">Gives each slot its group, and whatever can be done with it.</param>
public sealed class Doll(Action<UIItemSlot> prepare) : Composite
{
    readonly UIItemSlot[] _slots = new UIItemSlot[WardrobeManager.Instance.MaxItems];

    FigureStage _stage = null!;

    public IReadOnlyList<UIItemSlot> Slots => _slots;
    public FigureStage Stage => _stage;

    /// <summary>The sign of a place where something is worn.</summary>
    public static Icon SignOf(int slot) => slot switch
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
    /// Hides the places that the class or the server does not have. A place that the class lacks still shows while something is worn there.
    /// </summary>
    /// <param name="carried">If any of these items suits the class all the same, its place shows, so that it can be dragged there.</param>
    public void ShowPlacesOf(CharacterClassData classData, IEnumerable<Item>? carried = null)
    {
        HideFor(CharacterClass.IllusionKnight, WEAPON_02);
        HideFor(CharacterClass.RageFighter, GLOVES);
        HideFor(CharacterClass.MagicGladiator, HELM);
        _slots[EARRING_R].Visible = _slots[EARRING_L].Visible = !FeatureManager.IsFeatureDisabled(FeatureId.Earrings);
        _slots[PENTAGRAM].Visible = !FeatureManager.IsFeatureDisabled(FeatureId.Elemental);

        void HideFor(byte classId, int place)
        {
            var isUsed = classData.Id != classId || _slots[place].GetItem() is not null;
            _slots[place].Visible = isUsed || carried?.Any(item => item.SlotId == place && item.IsClassAllowed(classId)) == true;
        }
    }

    protected override Element Layout() => new Row
    {
        Gap = Theme.Wide,
        AlignChildren = Align.Start,
        Children =
        [
            Places(HELM, ARMOR, GLOVES, PANTS, BOOTS, WINGS, MOUNT),
            new Column
            {
                Grow = 1,
                Gap = Theme.Gap,
                Children =
                [
                    _stage = new FigureStage { Height = 390 },
                    new Row { Gap = Theme.Gap, Align = Align.Centre, Children = [MakeSlot(WEAPON_01), MakeSlot(WEAPON_02)] },
                ],
            },
            Places(PENDANT, EARRING_R, EARRING_L, RING_01, RING_02, PENTAGRAM, PET),
        ],
    };

    Column Places(params int[] places) => new() { Gap = Theme.Gap, Children = [.. places.Select(MakeSlot)] };

    UIItemSlot MakeSlot(int id)
    {
        prepare(_slots[id] = new() { Id = id, Sign = SignOf(id) });
        return _slots[id];
    }
}
