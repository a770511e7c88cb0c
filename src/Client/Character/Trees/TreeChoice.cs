/*
 * Lists the majestic slots linked from a slot and hands the chosen one to a callback. Show
 * replaces both the list and the callback but does not open the window. The button hides the
 * window and then invokes the callback; closing the window in another way reports nothing.
 */
using Talveria.Client.Combat;
using Talveria.Client.Ui;

namespace Talveria.Client.Character;

/// <summary>Lets the player choose one of the paths that continue from a slot of the majestic tree.</summary>
public sealed class TreeChoice(UIWindow window) : Panel
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Choose a path"), static window => new TreeChoice(window)) { Kind = WindowKind.Dialog };

    /// <summary>The paths to choose from.</summary>
    Rows<SkillTreeMajesticData> _debuff = null!;
    Button _debuffButton = null!;
    Action<SkillTreeMajesticData>? _chosen;

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Children =
        [
            _debuff = new(Path) { Gap = Theme.Gap, Key = static path => path.Position, Chosen = _ => _debuffButton.Interactable = true },
            new Remark(Icon.Info, T("The others close until the tree is reset.")),
            new Footer(_debuffButton = new Button(T("Choose")) { Kind = ButtonKind.Primary, Clicked = HandleClickDebuff }) { HasEqualWidths = true },
        ],
    };

    static ListEntry Path(SkillTreeMajesticData path)
    {
        var slot = new Slot(48) { IsSkill = true, BlocksPointer = false };
        slot.Art.SetSkillIcon(path.Icon);
        return new(slot, TreeSlots.NameOf(path.SkillId), TreeSlots.DescribeEffect(path.SkillId, path.FormulaId, 1))
        {
            Name = $"{path.SkillId}", HasCheckBox = true, Height = 66, LineText = { Lines = 2 },
        };
    }

    public void Show(SkillTreeMajesticData choice, Action<SkillTreeMajesticData> chosen)
    {
        _chosen = chosen;
        // OfType drops links that lead to no majestic slot, null included. Distinct keeps a slot
        // that is linked twice from appearing as two rows with the same key.
        _debuff.Fill(choice.LinkData.Select(static link => link.Data).OfType<SkillTreeMajesticData>().Distinct());
        _debuff.SelectCurrentOrFirst();
        // Without paths nothing is selected and the button stays off. Otherwise the player can
        // confirm the preselected path at once.
        _debuffButton.Interactable = _debuff.HasSelected;
    }

    void HandleClickDebuff()
    {
        window.Hide();
        if (_debuff.Selected is { } path) _chosen?.Invoke(path);
    }
}
