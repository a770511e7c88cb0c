using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using Talveria.Client.Ui;
using static Talveria.Client.Quests.UIAchievementItem;

namespace Talveria.Client.Quests;

/// <summary>A page of the dailies window. A claim takes all available rewards of the page, which is then requested again.</summary>
/// <param name="locked">The text shown instead of the list until a class quest is done.</param>
abstract class DailyPage(AchivementTypeItem type, DailyPage.Codes codes, Caption locked, Caption notReached, Caption alreadyGiven, Caption noRoom)
    : Panel
{
    public sealed record Codes(ushort Data, ushort InProgress, ushort State, ushort Claim);

    readonly ClaimResults _results = new(T(2528, "Daily tasks"), notReached, alreadyGiven, noRoom);
    Column _content = null!;
    AchievementList _rows = null!;
    Stage _blockQuest = null!;
    Label _blockQuestText = null!;
    Remark _disclaimerText = null!;
    Button _claimAllButton = null!;

    /// <summary>The number of rewards that can be claimed.</summary>
    public int Amount { get; private set; }

    /// <summary>Called when <see cref="Amount"/> changes, and when the page is destroyed.</summary>
    public Action? Changed { get; set; }

    protected virtual Element[] Head() => [];

    /// <summary>
    /// Reads the fields before the rows. Returns a function that formats the countdown below the list, from the seconds until the list is
    /// reset.
    /// </summary>
    protected abstract Func<long, string> ReadHead(long left, InPacket packet);

    protected virtual void ReadTail(InPacket packet) { }

    protected override Element Layout()
    {
        Grow = 1;
        _blockQuestText = new Label { TextAlign = Align.Centre };
        _blockQuest = new Stage(new Glyph(Icon.Lock, 48) { Color = Theme.LineHigh }, _blockQuestText) { Visible = false };
        _content = new Column
        {
            Gap = 9,
            Children =
            [
                .. Head(),
                new ScrollView { Grow = 1, Children = [_rows = new(type, _ => ClaimAll())] },
                new Footer(
                    _disclaimerText = new Remark(Icon.Clock) { Grow = 1 },
                    _claimAllButton = new Button(T("Claim all")) { Kind = ButtonKind.Primary, Interactable = false, Clicked = ClaimAll }),
            ],
        };
        return new Stack { Children = [_content, _blockQuest] };
    }

    protected override void OnCreate()
    {
        On(codes.Data, HandleData);
        On(codes.InProgress, _rows.ReadProgress);
        On(codes.State, HandleState);
        On(codes.Claim, HandleClaim);
    }

    protected override void OnDestroy() => Changed?.Invoke();

    public void Load() => SendRequest(codes.Data);
    public void Clear() => _rows.Clear();

    void HandleData(InPacket packet)
    {
        var jobQuest = packet.GetUInt8();
        _blockQuest.Visible = jobQuest != 0;
        _content.Visible = jobQuest == 0;
        if (jobQuest != 0)
        {
            _blockQuestText.Caption = locked.With(UIQuestItem.NameOf(jobQuest));
            return;
        }
        var left = packet.GetInt64();
        // If no time is left, reloading at the end of the countdown would repeat endlessly.
        _disclaimerText.Text.CountDown(new(left), ReadHead(left, packet), left > 0 ? Load : null);
        _claimAllButton.Interactable = packet.GetBool();
        _rows.Read(packet);
        ReadTail(packet);
    }

    void HandleState(InPacket packet)
    {
        var before = Amount;
        // The sum of both pages must not overflow.
        Amount = Math.Clamp(packet.GetInt32(), 0, ushort.MaxValue);
        _claimAllButton.Interactable = Amount > 0;
        Changed?.Invoke();
        // A newly finished task also changes the totals above the list. The page stays usable while it loads them.
        if (IsOn && Amount > before) RequestInBackground(Load);
    }

    void ClaimAll()
    {
        if (_claimAllButton.Interactable) SendRequest(codes.Claim);
    }

    void HandleClaim(InPacket packet)
    {
        _results.Show(packet);
        Load();
    }

    protected static string Duration(long seconds) => MyUtil.SecToString(seconds, seconds: false);
}

/// <summary>The daily tasks, below the weekly rewards for their points.</summary>
sealed class DailyQuestPage() : DailyPage(
    AchivementTypeItem.DailyQuest,
    new(PacketCode.DAILY_QUEST_DATA, PacketCode.DAILY_QUEST_INPROGRESS, PacketCode.DAILY_QUEST_STATE, PacketCode.DAILY_QUEST_CLAIM),
    T(2541, "Daily tasks open after the quest \"{0}\"."),
    T(2534, "This task is not finished yet."), T(2535, "You already have this reward."), T(2536, Phrase.BagFull))
{
    Label _pointsText = null!;
    Bar _imageWeeklyBar = null!;
    Row _rewardsWeeklyContent = null!;

    protected override Element[] Head() =>
    [
        new Row
        {
            Height = 48,
            Gap = Theme.WideGap,
            Children =
            [
                _pointsText = new Label { Look = Look.Quiet, Width = 228, Lines = 2 },
                new Stack
                {
                    Grow = 1,
                    Height = 48,
                    Children =
                    [
                        new Row { Padding = (0, 0, 24, 0), Children = [_imageWeeklyBar = new Bar(BarFill.Progress, 9) { Grow = 1 }] },
                        _rewardsWeeklyContent = new Row(),
                    ],
                },
            ],
        },
    ];

    protected override Func<long, string> ReadHead(long left, InPacket packet)
    {
        var restOfWeek = packet.GetInt64() - left;
        var done = packet.GetInt32();
        var tasks = packet.GetInt32();
        var points = packet.GetInt32();
        var progress = packet.GetInt32();
        var goal = packet.GetInt32();
        // A negative number means that there is no value.
        _pointsText.Caption = T(2533, "Today: {0} of {1} tasks, {2} points<br><b>This week: {3} of {4} points</b>",
            done < 0 ? "-" : done, tasks, points, progress, goal);
        _imageWeeklyBar.SetAtOnce(goal == 0 ? 0 : (float)progress / goal);
        return seconds => T(2531, "New tasks in <b>{0}</b><br>New week in {1}", Duration(seconds), Duration(seconds + restOfWeek));
    }

    /// <summary>Places each weekly reward at the end of its section of the bar.</summary>
    protected override void ReadTail(InPacket packet)
    {
        _rewardsWeeklyContent.DestroyChildren();
        foreach (var (item, state) in packet.List(packet.GetUInt8(), static packet => (packet.GetItem(), packet.GetUInt8())))
        {
            var slot = new UIItemSlotSimpleWhitCheck();
            slot.Assign(item, state);
            _rewardsWeeklyContent.Add(new Row { Grow = 1, Spread = Spread.End, Children = [slot] });
        }
    }
}

/// <summary>The rewards for today's play time.</summary>
sealed class DailyPlayTimePage() : DailyPage(
    AchivementTypeItem.PlayTimeQuest,
    new(PacketCode.DAILY_PLAYTIME_DATA, PacketCode.DAILY_PLAYTIME_INPROGRESS, PacketCode.DAILY_PLAYTIME_STATE, PacketCode.DAILY_PLAYTIME_CLAIM),
    T(2542, "These rewards open after the quest \"{0}\"."),
    T(2537, "You have not played long enough for this reward."), T(2538, "You already have this reward."), T(2539, Phrase.BagFull))
{
    protected override Func<long, string> ReadHead(long left, InPacket packet) =>
        static seconds => T(2532, "New rewards in <b>{0}</b>", Duration(seconds));
}
