using Talveria.Client.Combat;
using Talveria.Client.Ui;

namespace Talveria.Client.Hud;

/// <summary>The dialog for the item qualities that auto hunt picks up.</summary>
public sealed class UIAutoAttackQualities(UIWindow window) : Panel
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Choose qualities"), static window => new UIAutoAttackQualities(window)) { Kind = WindowKind.Picker };

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        driver.Open<UIAutoAttack>().Tab(1).Click("_qualityFilterButton");
        return driver.Locate<UIAutoAttackQualities>();
    }

    CheckBoxList<uint> _list = null!;
    Action? _whenChanged;

    /// <summary>The ids of all qualities. An item's quality is one byte, so larger ids are left out.</summary>
    static IEnumerable<uint> All => LanguageManager.GetTexts(LanguageFile.ItemQuality)?.Keys
        .Select(static id => (uint)id).Where(static id => id <= byte.MaxValue).Order() ?? Enumerable.Empty<uint>();

    public static IEnumerable<uint> Chosen => All.Where(AutoAttack.LootQualityFlags.HasId);

    protected override Element Layout() => _list = new(window, T("Items of these qualities are picked up."), BoxFor);

    public void Show(Action whenChanged)
    {
        _whenChanged = whenChanged;
        _list.Boxes.Fill([.. All]);
    }

    /// <summary>Creates the check box of a quality. The auction house's filters use the same class.</summary>
    UIAuctionHouseSearchEquipment BoxFor(uint id)
    {
        var box = new UIAuctionHouseSearchEquipment { Value = AutoAttack.LootQualityFlags.HasId(id) };
        box.SetData(id, (int)id, LanguageFile.ItemQuality);
        box.Changed = isOn =>
        {
            AutoAttack.LootQualityFlags = new([.. isOn ? Chosen.Append(id) : Chosen.Where(other => other != id)]);
            _whenChanged?.Invoke();
        };
        return box;
    }
}
