/*
 * Connects the view of the majestic tree to SkillTreeMajesticManager, which holds the levels of
 * skill slots and side slots separately. Clicks on choice slots go through Pick to the TreeChoice
 * dialog, and other slots take the base path. Spend then sends the request, after a detour through
 * TreeStats for side slots that give stats. Both routes end in Send, and HandleAdd applies the
 * accepted answer to the half of the tree that its type byte names.
 */
using Talveria.Client.Combat;
using Talveria.Client.Ui;

namespace Talveria.Client.Character;

/// <summary>The majestic tree of the player's character.</summary>
public sealed class UISkillTree4th() : TreePanel<MajesticTreeView>(PacketCode.MAJESTIC_SKILL_TREE_ADD, PacketCode.MAJESTIC_SKILL_TREE_RESET)
{
    /// <summary>The slot types in requests to spend points.</summary>
    const byte SKILL_SLOT = 0, SIDE_SLOT = 1;

    [SkillPage(SkillTab.MajesticTree)] static UISkillTree4th Page(UIWindow _) => new();

    [Gallery]
    static Locator Sample(GameDriver driver) =>
        driver.Command("hero").Command("majestic 10 1200 1201 1208 1209 1211 1221").Command("majestic 4 1202 1227")
            .Open(WindowId.Skill).Tab((int)SkillTab.MajesticTree);

    [Gallery] static Locator Sides(GameDriver driver) => Sample(driver).Click("UISkillTree4th/_page/_next");

    [Gallery]
    static Locator Choice(GameDriver driver)
    {
        Sample(driver).Click("Choice26");
        return driver.Locate<TreeChoice>();
    }

    [Gallery]
    static Locator Stats(GameDriver driver)
    {
        Sides(driver).Click("1138");
        driver.Locate<UISkillTreeAddPoints>().Click("_button");
        return driver.Locate<TreeStats>();
    }

    // Without spent points, the server refuses the reset.
    protected override bool CanReset => SkillTreeMajesticManager.DataCount > 0;

    protected override void OnCreate()
    {
        base.OnCreate();
        Listen(SkillTreeMajesticManager.OnUpdatePoints, points => View.Points = points);
        Listen(SkillTreeMajesticManager.OnUpdatePoints, static points => MenuTile.Of(MenuEntry.MajesticTree)?.HasNews = points > 0);
        Listen(SkillTreeMajesticManager.OnUpdateData, HandleUpdateData);
        // Skill slots and side slots report their changes through separate signals, so both are
        // needed to keep the state of the slots current.
        Listen(SkillTreeMajesticManager.UpdateDataEvent, _ => UpdateState());
        Listen(SkillTreeMajesticManager.UpdateSideDataEvent, _ => UpdateState());
        Listen(SkillTreeMajesticManager.OnQuestStatus, HandleSkillQuestStatus);
        View.Points = SkillTreeMajesticManager.Points;
        HandleUpdateData();
    }

    protected override void OnDisable()
    {
        // Both dialogs hold callbacks that send requests for this page, so they must not stay open
        // without it.
        UIWindow.GetWindow<TreeChoice>()?.Hide();
        UIWindow.GetWindow<TreeStats>()?.Hide();
    }

    void HandleUpdateData()
    {
        View.Show(SkillTreeMajesticManager.Tree);
        UpdateState();
    }

    protected override void Pick(ITreeSlot slot)
    {
        // A choice slot has no skill to spend points on. The player picks one of its paths
        // instead, and the request names that path, not the choice slot, with exactly 1 point.
        if (slot is not SkillTreeMajesticData { IsChoice: true } choice)
        {
            base.Pick(slot);
            return;
        }
        if (!choice.IsEnabled()) return;
        UIWindow.Open<TreeChoice>(this)?.Show(choice, path =>
        {
            // The tree may have changed while the dialog was open.
            if (choice.IsEnabled()) Send(SKILL_SLOT, path, points: 1);
        });
    }

    protected override void Spend(ITreeSlot slot, int points)
    {
        // Three cases: a skill slot and a side slot without stats are sent at once, differing only
        // in the type byte. A side slot with stats is sent when TreeStats returns the
        // distribution, so closing that dialog without an answer spends nothing here.
        if (slot is not SkillTreeMajesticSideData side)
        {
            Send(SKILL_SLOT, slot, points);
            return;
        }
        if (!side.GivesStats)
        {
            Send(SIDE_SLOT, side, points);
            return;
        }
        UIWindow.Open<TreeStats>(this)?.Show(side.GetStatPoints(points), stats =>
        {
            // The tree may have changed while the dialog was open.
            if (side.IsEnabled()) Send(SIDE_SLOT, side, points, stats);
        });
    }

    /// <summary>
    /// Writes type, section, position and points, then one Int32 for each stat. Without stats
    /// nothing follows the points: a path picked in TreeChoice gives 0, its section, its position
    /// and 1.
    /// </summary>
    void Send(byte type, ITreeSlot slot, int points, params int[] stats) => SendRequest(PacketCode.MAJESTIC_SKILL_TREE_ADD, packet =>
    {
        packet.AddUInt8(type).AddUInt8(slot.Section).AddUInt8(slot.Position).AddInt32(points);
        foreach (var stat in stats) packet.AddInt32(stat);
    });

    protected override void HandleAdd(InPacket packet)
    {
        var type = packet.GetUInt8();
        var section = packet.GetUInt8();
        var position = packet.GetUInt8();
        if (!IsAccepted(packet)) return;
        // Any type other than SKILL_SLOT is applied as a side slot. The level is the last byte and
        // is read only after acceptance.
        if (type == SKILL_SLOT) SkillTreeMajesticManager.UpdateLevel(section, position, packet.GetUInt8());
        else SkillTreeMajesticManager.UpdateSideLevel(section, position, packet.GetUInt8());
    }

    // Clears the levels without waiting for the new tree.
    protected override void OnReset() => SkillTreeMajesticManager.ResetData();
}
