/*
 * Joins a tree view to the server requests for spending and resetting points, with the packet
 * codes given by the derived panel. By default a picked slot goes out on Channels.SelectSkill, and
 * the confirmed points come back on Channels.SkillTreePointsAdd. HandleAddPoints checks them
 * before the derived Spend, and the server's answer arrives in HandleAdd. A quest status packet
 * switches between the open tree with its reset button and the overlay with the requirements.
 */
using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.Quests;
using Talveria.Client.Ui;

namespace Talveria.Client.Character;

/// <summary>A skill tree in which the player can spend and reset points. A locked tree lists the quests that unlock it.</summary>
public abstract class TreePanel<TView>(ushort addCode, ushort resetCode) : Panel where TView : TreeView, new()
{
    /// <summary>The item that a reset uses up.</summary>
    const ushort RESET_ITEM = 6811;

    /// <summary>
    /// Keyed by the result code in the server's answer: a result of 3 stands for a skill that must
    /// come first.
    /// </summary>
    static readonly ResultTexts s_addResults = new()
    {
        { 1, T(873, "You do not have enough points.") },
        { 2, T(874, "This skill has reached its highest level.") },
        { 3, T(875, "Another skill must come first.") },
        { 4, T(876, "Your class cannot learn this skill.") },
    };

    static readonly ResultTexts s_resetResults = new()
    {
        { 1, T(1158, "You do not have the item that this needs.") },
        { 2, T(1159, "There is nothing to reset.") },
    };

    Button _resetButton = null!, _questRequirementButton = null!;
    Plate _questOverlay = null!;
    Rows<(byte Quest, bool IsMet)> _quests = null!;
    /// <summary>
    /// Kept apart from the rows because a status packet may arrive while the panel is off.
    /// UpdateState fills the rows from it later.
    /// </summary>
    List<(byte, bool)> _requirements = [];

    protected TView View { get; private set; } = null!;

    protected abstract bool CanReset { get; }

    /// <summary>The title of the message box when the server refuses a request. By default, the title of all errors.</summary>
    protected virtual Caption RefusalTitle => default;

    /// <summary>Spends points on a slot. The caller has checked the slot and its limits.</summary>
    protected abstract void Spend(ITreeSlot slot, int points);

    /// <summary>Reads the server's answer to a request to spend points.</summary>
    protected abstract void HandleAdd(InPacket packet);

    /// <summary>Called when the server has accepted a reset. The new tree arrives separately.</summary>
    protected virtual void OnReset() { }

    protected bool IsAccepted(InPacket packet) => s_addResults.CheckResult(packet, errorTitle: RefusalTitle);

    protected virtual void Pick(ITreeSlot slot) => Channels.SelectSkill.Invoke(new(this, slot));

    protected override Element Layout()
    {
        // Replaces two defaults of the view: a slot is in colour when IsEnabled holds, even
        // without points, and a click goes to Pick. The view must exist before the overlay and the
        // buttons are added to it below.
        View = new() { IsOpen = static slot => slot.IsEnabled(), Picked = Pick };
        _quests = new(static quest => new UIQuestItem().Show(quest.Quest, quest.IsMet)) { Gap = Theme.Gap };
        View.AddOverlay(_questOverlay = new Plate
        {
            Name = nameof(_questOverlay), Width = 420, Place = Place.On(Corner.Centre), Visible = false,
            Fill = Theme.Ink, Border = Theme.Line, Corner = Theme.WindowCorner, Shadow = Shadow.Medium,
            Children = [new Column { Padding = Theme.SectionGap, Gap = Theme.Gap, Children = [new SectionHead(T("This tree is still closed")), _quests] }],
        });
        View.AddButtons(
            _questRequirementButton = new Button(Icon.Scroll, T("Requirements"))
            {
                Name = nameof(_questRequirementButton), Visible = false, Clicked = static () => OutPacket.SendSimple(PacketCode.JOB_QUEST_DIALOG),
            },
            _resetButton = new Button(Icon.Refresh, T("Reset")) { Name = nameof(_resetButton), Clicked = HandleClickReset });
        return View;
    }

    protected override void OnCreate()
    {
        // The channel is shared, so a panel takes just the requests that name it as their window.
        // Without this check, points confirmed for one tree would be handled by the others too.
        Listen(Channels.SkillTreePointsAdd, (request, points) => { if (request.Window == this) HandleAddPoints(request.Data, points); });
        On(addCode, HandleAdd);
        On(resetCode, packet => { if (s_resetResults.CheckResult(packet, errorTitle: RefusalTitle)) OnReset(); });
    }

    protected override void OnEnable() => UpdateState();

    protected void UpdateState()
    {
        // Changes that arrive while the panel is off are not lost, since OnEnable calls this
        // again.
        if (!IsOn) return;
        _resetButton.Interactable = CanReset;
        _quests.Fill(_requirements);
        View.Refresh();
    }

    /// <summary>
    /// Not bound to a packet code here, so a derived panel whose tree can be locked must register
    /// it. The packet holds the flag for the button, a count byte, and a quest with its state for
    /// each entry.
    /// </summary>
    protected void HandleSkillQuestStatus(InPacket packet)
    {
        _questRequirementButton.Visible = packet.GetBool();
        _requirements = packet.List(packet.GetUInt8(), static packet => (packet.GetUInt8(), packet.GetBool()));
        // Either sign is enough to close the tree. With a false flag and two quests, the overlay
        // lists the quests, while both the requirements button and the reset button are hidden.
        // With a false flag and no quests, the overlay goes and the reset button returns.
        _questOverlay.Visible = _questRequirementButton.Visible || _requirements.Count > 0;
        _resetButton.Visible = !_questOverlay.Visible;
        UpdateState();
    }

    void HandleAddPoints(ITreeSlot slot, int points)
    {
        // The dialog may be confirmed after the panel was turned off, and such points are dropped.
        if (!IsOn) return;
        // The first limit is the fewest points that one request may spend, the second the highest
        // level of the slot. At level 15 of 20 with a least of 1, 5 points pass and 6 are refused,
        // because 20 - 15 leaves 5. A refused request is written to the log and does not reach the
        // server.
        var (least, maxLevel) = slot.GetLimits();
        var where = $"Section: {slot.Section} - Position: {slot.Position}";
        if (!slot.IsEnabled()) Log.Write($"HandleAddPoints :: !IsEnabled :: {where}");
        else if (points < least) Log.Write($"HandleAddPoints :: points < skill_tree_info.Points :: {where} - Points: {points}");
        else if (points > maxLevel - slot.Level)
            Log.Write($"HandleAddPoints :: (points + level) > skill_tree_info.MaxLevel :: {where} - Points: {points}");
        else Spend(slot, points);
    }

    /// <summary>
    /// Changes nothing locally. The tree stays as it is until the server has answered and sent the
    /// new one.
    /// </summary>
    void HandleClickReset() => ConfirmPrice(
        "", T(941, "Do you want your points back? This uses one {0}.", Item.NameOf(RESET_ITEM)), () => SendRequest(resetCode), T("Reset"), (RESET_ITEM, 1));
}
