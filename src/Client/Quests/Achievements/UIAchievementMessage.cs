/*
 * Shows a banner for each notification packet, one at a time and in order of arrival.
 * HandleNotification turns the packet into a queue entry and makes the panel visible, which starts
 * ShowAll through OnEnable. ShowAll takes entries until the queue is empty and then hides the
 * panel. An entry that arrives while a banner is up is picked up by the same loop.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Quests;

/// <summary>The banner that announces reached goals and new daily rewards, one after the other.</summary>
public sealed class UIAchievementMessage : Panel
{
    /// <summary>The types of notifications.</summary>
    public const byte ACHIEVEMENT = 0, DAILY_QUEST = 1, PLAY_TIME = 2, DAILY_REWARD = 3, HUNTING_GOAL = 4;

    /// <summary>Seconds that a banner takes to fade in or out, and that it stays visible.</summary>
    const double FADE = 0.25, STAYS = 3;

    sealed record AchievementData(byte Type, uint Id = 0, uint TierId = 0, ObjectiveData? Objective = null);

    [InGameplayScene(Dock.BottomLane, HudOrder.AchievementBanner)] static UIAchievementMessage Banner() => new() { Visible = false, BlocksPointer = false };

    [Gallery] static Locator Sample(GameDriver driver) => driver.Command("level 60").Locate<UIAchievementMessage>();

    readonly Queue<AchievementData> _achievementQueue = [];
    Picture _icon = null!;
    Label _titleText = null!, _tierText = null!, _nameText = null!;

    protected override Element Layout() => new Row
    {
        MinWidth = 480,
        Height = 66,
        Padding = (72, 0),
        Gap = Theme.WideGap,
        Spread = Spread.Centre,
        Children =
        [
            _icon = new Picture { Size = (48, 48) },
            new Column
            {
                Children =
                [
                    new Row
                    {
                        Gap = 9,
                        Children = [_titleText = new Label { Look = Look.Value.In(Theme.Amber) }, _tierText = new Label { Look = Look.Quiet }],
                    },
                    _nameText = new Label { Look = Look.Name, Lines = 1, MaxWidth = 600 },
                ],
            },
        ],
    };

    protected override void Draw(Painter painter)
    {
        const float EDGE = 96;
        // The three fills share their edges: the glass fades in over the left 96 units, stays
        // solid, and fades out over the right 96. At the minimum width of 480, 288 units stay
        // solid.
        painter.Fill(Box with { Right = Box.Left + EDGE }, Theme.Glass.Transparent(), Theme.Glass, 0, across: true);
        painter.Fill(Box with { Left = Box.Left + EDGE, Right = Box.Right - EDGE }, Theme.Glass);
        painter.Fill(Box with { Left = Box.Right - EDGE }, Theme.Glass, Theme.Glass.Transparent(), 0, across: true);
    }

    internal static void Chime() => AudioManager.PlayClip(new AudioEventData("AchievementUnlocked", Force: true));

    protected override void OnCreate() => On(PacketCode.ACHIEVEMENTS_NOTIFICATION, HandleNotification);

    void HandleNotification(InPacket packet)
    {
        var type = packet.GetUInt8();
        // For DAILY_REWARD only the type is read. For other types the arguments are evaluated from
        // left to right, so their order must match the packet: Id, TierId, objective.
        _achievementQueue.Enqueue(type == DAILY_REWARD
            ? new(type)
            : new(type, Id: packet.GetUInt32(), TierId: packet.GetUInt32(), new(packet, isAmount: false)));
        Visible = true;
    }

    protected override void OnEnable() => Run(ShowAll());

    IEnumerator<Wait> ShowAll()
    {
        while (_achievementQueue.TryDequeue(out var news))
        {
            Show(news);
            // Set before the first wait, so that the new texts do not show at full strength ahead
            // of the fade.
            Alpha = 0;
            Chime();
            yield return Wait.End(this.FadeTo(1, FADE));
            yield return Wait.Seconds(STAYS);
            yield return Wait.End(this.FadeTo(0, FADE));
        }
        // The next notification needs this: OnEnable runs again only when the panel goes from
        // hidden to visible. Otherwise its entry would stay in the queue.
        Visible = false;
    }

    void Show(AchievementData news)
    {
        // An unknown type keeps the title of the banner before it.
        _titleText.Caption = news.Type switch
        {
            ACHIEVEMENT => T(2336, "Achievement reached"),
            DAILY_QUEST => T(2554, "Daily task done"),
            PLAY_TIME => T(2555, "Reward for your time"),
            DAILY_REWARD => Phrase.Notice,
            HUNTING_GOAL => T(3067, "Hunting goal reached"),
            _ => _titleText.Caption,
        };
        // Tier 0 counts as no tier. The default caption also clears the tier left by the banner
        // before.
        _tierText.Caption = news is { Type: ACHIEVEMENT, TierId: not 0 } ? T(2332, "Tier {0}", news.TierId) : default;
        _nameText.Caption = news.Objective is null ? T(2675, "You have a new daily reward.") : ObjectiveDefines.Build(news.Objective, isObjective: false);
        _icon.SetDailyIcon($"T_{DatabaseManager.GetQuestIcon(news.Objective?.ConditionId ?? 0)}_Icon");
    }
}
