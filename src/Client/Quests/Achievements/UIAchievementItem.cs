using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using Talveria.Client.Ui;

namespace Talveria.Client.Quests;

/// <summary>A row for an achievement, a daily task or a play time reward, with its progress and its reward items.</summary>
public sealed class UIAchievementItem : Card, IRow<UIAchievementItem.Data>
{
    public enum AchivementTypeItem { Achievement, DailyQuest, PlayTimeQuest }

    /// <summary>The values of <see cref="Data.State"/>.</summary>
    public const byte IN_PROGRESS = 0, COMPLETED = 1, CLAIMED = 2;

    /// <param name="Time">The date on which the goal was reached, as text from the server.</param>
    public sealed record Data(uint ID, uint Tier, ObjectiveData Objective, string Time, byte State, List<Item> Rewards)
    {
        public static Data Parse(InPacket packet) => new(ID: packet.GetUInt32(), Tier: packet.GetUInt32(), new(packet, isAmount: true),
            Time: packet.GetString(), State: packet.GetUInt8(), packet.List(packet.GetUInt8(), ItemPackets.GetItem));
    }

    readonly AchivementTypeItem _type;
    readonly Picture _tierFrameImage = new() { Size = (48, 48) };
    readonly Picture[] _numbersImages = [new() { Size = (18, 18), Offset = new(6, 0) }, new() { Size = (18, 18) }];
    readonly UIToolTip _tierTip = new(default);
    readonly Label _nameText = new() { Look = Look.Value, Lines = 1, Grow = 1 }, _countText = new() { Look = Look.Value, Lines = 1 };
    readonly Label _timeText = new() { Lines = 1, Color = DatabaseManager.GetColor(ItemColorType.EXCELLENT) };
    readonly Bar _imageBar = new(BarFill.Progress, 9);
    readonly Row _rewardsContent = new() { Gap = Theme.Gap, MinWidth = 102, Spread = Spread.End };
    readonly List<UIItemSlotSimple> _rewards = [];
    readonly Badge _completedClaimedFrame = new(30) { Icon = Icon.Check, Fill = Theme.Good };
    readonly Button _button = new(T("Claim")) { Name = "_button", MinWidth = 78 };
    Data _data = null!;

    public UIAchievementItem(AchivementTypeItem type, Action<Data> claim)
    {
        _type = type;
        Height = 72;
        Padding = (Theme.WideGap, 0);
        // The button stays enabled after a click, because the request may go unanswered. A spinner blocks the list while it is pending.
        _button.Clicked = () => claim(_data);
        // The tier has a background of its own, so that it does not look like part of the text beside it.
        var digits = new Plate
        {
            Place = Place.On(Corner.BottomRight, -3, -3), Visible = type == AchivementTypeItem.Achievement, Fill = Theme.Void.Fade(.8f), BlocksPointer = false,
            Children = [new Row { Children = _numbersImages }],
        };
        var line = new Row { Gap = Theme.WideGap, Children = [_nameText, _countText] };
        Add(new Row
        {
            Gap = Theme.WideGap,
            Children =
            [
                new Stack { Children = [_tierFrameImage, digits], With = [_tierTip] },
                new Column { Grow = 1, Gap = Theme.Gap, Children = [line, _imageBar, _timeText] },
                _rewardsContent,
                _completedClaimedFrame,
                _button,
            ],
        });
    }

    public void Show(Data data)
    {
        var objective = data.Objective;
        var isClaimed = data.State == CLAIMED;
        _data = data;
        IsClaimable = data.State == COMPLETED;
        _tierFrameImage.SetDailyIcon($"T_{DatabaseManager.GetQuestIcon(objective.ConditionId)}_Icon");
        if (_type == AchivementTypeItem.Achievement) ShowTier(data.Tier);
        _nameText.Text = ObjectiveDefines.Build(objective, isObjective: false);
        var amount = CurrencyConverter.ConvertToString(objective.Amount);
        var maxAmount = CurrencyConverter.ConvertToString(objective.MaxAmount);
        _countText.Text = isClaimed ? "" : $"{amount}/{maxAmount}";
        _nameText.Color = _countText.Color = IsClaimable ? DatabaseManager.GetColor(ItemColorType.EXCELLENT) : Theme.Bone;
        _imageBar.Fill = IsClaimable ? BarFill.Done : BarFill.Progress;
        _imageBar.SetAtOnce(objective.Progress);
        _timeText.Caption = TimeOf(data);
        _timeText.Visible = _completedClaimedFrame.Visible = isClaimed;
        _imageBar.Visible = _button.Visible = !isClaimed;
        ShowRewards(isClaimed ? [] : data.Rewards);
        _button.Interactable = IsClaimable;
    }

    Caption TimeOf(Data data)
    {
        if (_type != AchivementTypeItem.Achievement) return T(1114, "Done for today");
        return data.Time == "" ? default : T(2364, "Reached on {0}", data.Time);
    }

    /// <summary>Shows the tier in digits that change to another metal every ten tiers.</summary>
    void ShowTier(uint tier)
    {
        var metal = tier / 10 + 1;
        _tierTip.Text = T(2332, "Tier {0}", tier);
        _numbersImages[0].Visible = tier >= 10;
        if (tier >= 10) _numbersImages[0].SetAchievementIcon($"T{metal}_{tier / 10}");
        _numbersImages[1].SetAchievementIcon($"T{metal}_{tier % 10}");
    }

    void ShowRewards(List<Item> items)
    {
        while (_rewards.Count < items.Count) _rewards.Add(_rewardsContent.Add(new UIItemSlotSimple()));
        foreach (var (place, slot) in _rewards.Index())
        {
            slot.Visible = place < items.Count;
            if (slot.Visible) slot.Assign(items[place], StorageType.None);
        }
    }
}

/// <summary>A list of <see cref="UIAchievementItem"/> rows, whose keys are id and tier.</summary>
public sealed class AchievementList : Rows<UIAchievementItem.Data>
{
    public AchievementList(UIAchievementItem.AchivementTypeItem type, Action<UIAchievementItem.Data> claim)
        : base(_ => new UIAchievementItem(type, claim))
    {
        Key = static data => (data.ID, data.Tier);
        Gap = Theme.Gap;
    }

    public void Read(InPacket packet) => Fill(packet.List(packet.GetUInt8(), UIAchievementItem.Data.Parse));

    /// <summary>Updates the row of an achievement, if the list contains it.</summary>
    public void ReadProgress(InPacket packet)
    {
        if (Count == 0) return;
        var data = UIAchievementItem.Data.Parse(packet);
        if (IndexOf((data.ID, data.Tier)) >= 0) Put(data);
    }
}

/// <summary>Reports the result of a claim by a sound or an error message.</summary>
sealed class ClaimResults(Caption title, Caption notReached, Caption alreadyGiven, Caption noRoom)
{
    readonly ResultTexts _texts = new(title: title) { { 1, notReached }, { 2, alreadyGiven }, { 3, noRoom }, { 4, T(420, Phrase.Failed) } };

    /// <summary>Reads the result. Returns whether the reward was given.</summary>
    public bool Show(InPacket packet)
    {
        var isGiven = _texts.CheckResult(packet);
        if (isGiven) AudioManager.PlayClip(new AudioEventData("MixSuccess", Force: true));
        return isGiven;
    }
}
