using System.Reflection;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Character;

/// <summary>The tabs of the skill window, in display order.</summary>
public enum SkillTab { Skills, MasterTree, MajesticTree }

/// <summary>
/// Marks a static method that creates a page of the skill window. Tabs without such a method are not shown.
/// <c>[SkillPage(SkillTab.MasterTree)] static UISkillTree Page(UIWindow window) => new();</c>
/// </summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class SkillPageAttribute(SkillTab tab) : RegisteredMethodAttribute
{
    public SkillTab Tab => tab;
}

/// <summary>The skill window, without the content of its pages.</summary>
public sealed class UISkill(UIWindow window) : PagedPanel<SkillTab>(window)
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Skills"), static window => new UISkill(window))
    {
        WindowId = WindowId.Skill, Size = WindowSize.Wide, Help = new(HelpTopic.SKILLS),
    };

    /// <summary>Opens the window on a tab, if it has that tab.</summary>
    public static void Open(SkillTab which) => UIWindow.Find<UISkill>()?.Show(which);

    protected override IEnumerable<(SkillTab, MethodInfo)> PageMethods =>
        RegisteredMethods.With<SkillPageAttribute>().Select(static found => (found.Attribute.Tab, found.Method));

    protected override TabInfo Describe(SkillTab tab) => tab switch
    {
        SkillTab.Skills => new(MenuEntry.Skills.Text, HelpPart: 1, MenuEntry.Skills),
        SkillTab.MasterTree => new(MenuEntry.MasterTree.Text, HelpPart: 2, MenuEntry.MasterTree, FeatureId.SkillTreeMaster),
        _ => new(MenuEntry.MajesticTree.Text, HelpPart: 3, MenuEntry.MajesticTree, FeatureId.SkillTreeMajestic),
    };

    protected override void OnCreate()
    {
        // Unlike most windows, this one is meant to close on a map change.
        Listen(UserManager.OnChangeMap, _ => Frame.Hide());
    }
}
