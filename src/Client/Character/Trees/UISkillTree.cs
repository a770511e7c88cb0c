/*
 * Connects the view of the master tree to SkillTreeManager. OnCreate subscribes to the manager's
 * signals and then fills the view from its current values, so data that arrived earlier is shown,
 * too. Spend only sends a request. The level changes once HandleAdd reads an accepted answer and
 * passes it to the manager, whose signals refresh the page.
 */
using Talveria.Client.Combat;
using Talveria.Client.Ui;

namespace Talveria.Client.Character;

/// <summary>The master tree of the player's character.</summary>
public sealed class UISkillTree() : TreePanel<MasterTreeView>(PacketCode.SKILL_TREE_ADD, PacketCode.SKILL_TREE_RESET)
{
    [SkillPage(SkillTab.MasterTree)] static UISkillTree Page(UIWindow _) => new();

    [Gallery] static Locator Closed(GameDriver driver) => driver.Open(WindowId.Skill).Tab((int)SkillTab.MasterTree);
    [Gallery]
    static Locator Sample(GameDriver driver) =>
        Closed(driver.Command("hero").Command("master 301 20").Command("master 302 12").Command("master 304 6"));

    [Gallery]
    static Locator Dialog(GameDriver driver)
    {
        Sample(driver).Click("304");
        return driver.Locate<UISkillTreeAddPoints>();
    }

    protected override bool CanReset => SkillTreeManager.AddedPoints() > 0;

    protected override Caption RefusalTitle => T(239, "Skill tree");

    protected override void OnCreate()
    {
        base.OnCreate();
        Listen(SkillTreeManager.OnUpdatePoints, points => View.Points = points);
        Listen(SkillTreeManager.OnUpdatePoints, static points => MenuTile.Of(MenuEntry.MasterTree)?.HasNews = points > 0);
        Listen(SkillTreeManager.OnUpdateData, HandleUpdateData);
        // A new level leaves the shown slots in place and only refreshes their state, while
        // HandleUpdateData shows the whole tree again.
        Listen(SkillTreeManager.OnUpdateLevel, (_, _, _) => UpdateState());
        Listen(SkillTreeManager.OnQuestStatus, HandleSkillQuestStatus);
        View.Points = SkillTreeManager.Points;
        HandleUpdateData();
    }

    protected override void OnEnable()
    {
        base.OnEnable();
        // Some servers send this tree only on request.
        if (SkillTreeManager.GetDataCount() == 0) OutPacket.SendSimple(PacketCode.SKILL_TREE_LIST);
    }

    void HandleUpdateData()
    {
        View.Show(SkillTreeManager.Data, SkillTreeManager.MaxSections);
        UpdateState();
    }

    protected override void Spend(ITreeSlot slot, int points)
    {
        // The dialog has already disabled its button in this case.
        if (points > SkillTreeManager.Points) return;
        // Section and position name the slot, and HandleAdd reads the same pair from the answer.
        SendRequest(PacketCode.SKILL_TREE_ADD, packet => packet.AddUInt8(slot.Section).AddUInt8(slot.Position).AddInt32(points));
    }

    protected override void HandleAdd(InPacket packet)
    {
        var section = packet.GetUInt8();
        var position = packet.GetUInt8();
        // The order of reads is fixed: the level comes last and is read only if IsAccepted agrees,
        // so a refusal changes no level.
        if (IsAccepted(packet)) SkillTreeManager.UpdateLevel(section, position, packet.GetUInt8());
    }
}
