/*
 * Shows one tutorial task, driven by server packets. HandleState reads the task's id and state,
 * refills title and objectives while it is in progress, and lets UpdateState switch between the
 * objectives and the reward row. Progress packets go straight to the objective list. The button
 * sends the stored id back in both states, and the answer is either a result text or a new state.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Quests;

/// <summary>The player's current task, below the minimap. Its button asks the server for directions, or for the reward.</summary>
public sealed class UITutorialQuest : Panel
{
    public const byte IN_PROGRESS = 0, COMPLETED = 1;

    static readonly ResultTexts s_results = new() { { 1, T(3072, "This step is not finished yet.") } };

    [InGameplayScene(Dock.Map, HudOrder.TutorialQuest)] static UITutorialQuest Part() => new() { Visible = false };

    [Gallery(World = true)]
    static void Sample(GameDriver driver)
    {
        driver.Command("steps").Click("UITutorialMessage/_closeButton");
        driver.Step(1);
    }

    [Gallery]
    static Locator Fight(GameDriver driver) =>
        driver.Command("steps 3").Command("deed loot 7169 1").Command("deed kill 0 2").Locate<UITutorialQuest>();
    [Gallery] static Locator Done(GameDriver driver) => driver.Command("steps 2").Command("deed visit 1 1").Locate<UITutorialQuest>();

    HudPanelHeader _head = null!;
    Column _stateContent = null!;
    ObjectiveList _objectives = null!;
    Row _rewardContent = null!;
    Button _selectButton = null!;
    uint _questId;

    protected override Element Layout()
    {
        // Built before the header, which takes this same column as an argument.
        _stateContent = new Column
        {
            Gap = 9,
            Padding = (0, 0, 0, 3),
            Children =
            [
                _objectives = new ObjectiveList(hasBars: false),
                _rewardContent = new Row
                {
                    Gap = 9,
                    Children =
                    [
                        new Picture(ItemArt.Gift.Sprite) { Size = (42, 42) },
                        new Label(T("Well done. A reward waits for you.")) { Color = Theme.Good, Grow = 1 },
                    ],
                },
                _selectButton = new Button(default(Caption))
                {
                    Clicked = () => SendRequest(PacketCode.TUTORIAL_QUEST_CLICK, packet => packet.AddUInt32(_questId),
                        answers: [PacketCode.TUTORIAL_QUEST_CLICK, PacketCode.TUTORIAL_QUEST_STATE]),
                },
            ],
        };
        return new HudPanel { Children = [_head = new HudPanelHeader(T(3071, "First steps"), _stateContent), _stateContent] };
    }

    protected override void OnCreate()
    {
        On(PacketCode.TUTORIAL_QUEST_STATE, HandleState);
        // The delegate binds to the list object here, so Layout must have filled _objectives
        // before.
        On(PacketCode.TUTORIAL_QUEST_OBJECTIVE, _objectives.ReadProgress);
        On(PacketCode.TUTORIAL_QUEST_CLICK, static packet => s_results.Show(packet));
    }

    protected override void OnEnable() => _head.IsFolded = false;

    void HandleState(InPacket packet)
    {
        // When the flag is false nothing more is read, and the previous id and title stay in
        // place.
        Visible = packet.GetBool();
        if (!Visible) return;
        _questId = packet.GetUInt32();
        var state = packet.GetUInt8();
        if (state == IN_PROGRESS)
        {
            // Title and objectives are read only in this state and in this order. A completed task
            // therefore keeps the title it had; an empty title falls back to the default.
            _head.Title = packet.GetString() is { Length: > 0 } title ? title : T(3071, "First steps");
            _objectives.Read(packet);
        }
        // A state other than COMPLETED gets the look of a task in progress.
        UpdateState(completed: state == COMPLETED);
    }

    void UpdateState(bool completed)
    {
        _objectives.Visible = !completed;
        _rewardContent.Visible = completed;
        _selectButton.Caption = completed ? T("Claim reward") : T("Show me how");
        _selectButton.Kind = completed ? ButtonKind.Primary : ButtonKind.Normal;
    }

    protected override void DrawOver(Painter painter)
    {
        // The reward row is visible only for a completed task, so it serves as the flag for the
        // border.
        if (_rewardContent.Visible) painter.Border(Box, Theme.Amber, Theme.Corner);
    }
}
