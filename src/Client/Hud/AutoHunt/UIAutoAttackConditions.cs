using Talveria.Client.Combat;
using Talveria.Client.Ui;

namespace Talveria.Client.Hud;

/// <summary>The dialog for the conditions under which auto hunt uses a skill.</summary>
public sealed class UIAutoAttackConditions(UIWindow window) : Panel
{
    /// <summary>The longest delay that can be set here, in seconds.</summary>
    const int MAX_DELAY = 100;

    internal static Caption Off => T(965, "Off");

    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Conditions"), static window => new UIAutoAttackConditions(window)) { Kind = WindowKind.Dialog };

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        UIWindow.Open<UIAutoAttackConditions>()!.Show(1, SkillManager.GetSkill(SkillManager.GetSkillBind(0)));
        return driver.Locate<UIAutoAttackConditions>();
    }

    Rows<Skill> _skill = null!;
    UISlider _delay = null!, _basicCondition = null!, _subCondition = null!;
    Button _apply = null!;
    int _slot = 1;

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Children =
        [
            _skill = new(static skill => new UIAutoAttackSkillList(skill)),
            _delay = new UISlider(T("Wait between uses")) { Describe = static seconds => seconds == 0 ? Off : T("{0} s", seconds) },
            _basicCondition = new UISlider(T("When to use"))
            {
                Names = [T("Always"), T(961, "Enemies in range"), T(962, "Enemies that attack me")], Changed = _ => EnableNumber(),
            },
            _subCondition = new UISlider(T("At least")) { Names = ["1", "2", "3", "4"] },
            new Remark(Icon.Info, T("Of skills 2 to 5, the first that is ready is used. If it waits, the others have their turn.")),
            Footer.ForDialog(window, _apply = new Button(T("Apply")) { Kind = ButtonKind.Primary, Clicked = Apply }),
        ],
    };

    /// <param name="slot">The skill's slot, from 1. The main skill in slot 0 has no conditions.</param>
    public void Show(int slot, Skill? skill)
    {
        _slot = slot;
        window.Title = T(954, "Conditions for skill {0}", slot + 1);
        _skill.Fill(skill is null ? [] : [skill]);
        var data = AutoAttack.SkillData[slot - 1];
        // A longer delay that is already stored must not be shortened by opening this dialog.
        _delay.Max = Math.Max(MAX_DELAY, (int)data.Delay);
        _delay.Value = data.Delay;
        _basicCondition.Value = data.BasicCondition;
        _subCondition.Value = data.SubCondition;
        EnableNumber();
    }

    /// <summary>Enables the slider for the number of enemies, unless the skill is always used.</summary>
    void EnableNumber() => _subCondition.SetState(_basicCondition.Value > 0);

    void Apply()
    {
        AutoAttack.SkillData[_slot - 1] = new((ushort)_delay.Value, (byte)_basicCondition.Value, (byte)_subCondition.Value);
        window.Hide();
    }
}
