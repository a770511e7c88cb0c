/*
 * Keeps the season pass window in step with the server. Opening it, a changed number of tickets or
 * the end of the quest countdown requests all the data, and HandleInformation passes each module
 * of the answer to its reader, which updates the controls built by Layout. The readers share one
 * packet and its position, so each must consume exactly its own fields. A quest update replaces a
 * single entry of the stored list, and a level-up only plays an effect. The last level and the
 * ticket items are kept for the dialog and the shop that the buttons open.
 */
using Talveria.Client.Items;
using Talveria.Client.Quests;
using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

/// <summary>The season pass: levels, rewards and quests. The server sends it in modules: first all, then only those that change.</summary>
public sealed partial class UISeasonPass(UIWindow window) : Panel
{
    /// <summary>The IDs of the modules.</summary>
    public const byte LEVEL = 0, BENEFITS = 1, DAILY = 2, TICKETS = 3, EXPERIENCE_BAR = 4, BENEFIT_LIST = 5, QUEST_LIST = 6;

    const int QUESTS_PER_PAGE = 8;
    const double LEVEL_UP_TIME = 1.5;

    public sealed record QuestData(byte Id, int Experience, ObjectiveData Objective, byte Step, byte MaxStep, int TotalExperience, byte Status)
    {
        public const byte NOT_BEGUN = 0, UNDER_WAY = 1, DONE = 2;

        public static QuestData Read(InPacket packet) => new(
            Id: packet.GetUInt8(), Experience: packet.GetInt32(), Objective: new(packet, isAmount: true),
            Step: packet.GetUInt8(), MaxStep: packet.GetUInt8(), TotalExperience: packet.GetInt32(), Status: packet.GetUInt8());
    }

    /// <summary>
    /// The displayed categories by ID, through which Unlock finds its row.
    /// </summary>
    readonly Dictionary<byte, UISeasonPassCategory> _categories = [];
    List<QuestData> _questData = [];
    List<ushort> _itemTicketList = [];
    SeasonLevel _level;
    Routine? _levelUp;
    /// <summary>
    /// The number of tickets at the last ticket module. OnCreate compares it with the inventory to
    /// notice a change.
    /// </summary>
    long _heldTickets;
    /// <summary>
    /// True from opening until the first experience bar, so the track jumps to the current level
    /// once and later updates leave the player's scroll position alone.
    /// </summary>
    bool _isJustOpened;

    protected override void OnCreate()
    {
        On(PacketCode.SEASON_PASS_INFORMATION, HandleInformation);
        On(PacketCode.SEASON_PASS_LEVEL_UP, _ => HandleLevelUp());
        On(PacketCode.SEASON_PASS_QUEST_UPDATE, HandleQuestUpdate);
        Listen(window.OnStateChangeEvent, HandleWindowStateChange);
        // Funds can change without affecting the tickets, so only a different count is worth a
        // request.
        WhenFundsChange(window, () => { if (CountTickets() != _heldTickets) AskForAll(); });
    }

    void HandleWindowStateChange(bool value)
    {
        // Nothing else hides the effect: its animation ends fully transparent but still visible.
        _levelUpEffect.Visible = false;
        _isJustOpened = value;
        if (value) AskForAll();
    }

    void AskForAll() => SendRequest(PacketCode.SEASON_PASS_INFORMATION);

    void HandleInformation(InPacket packet)
    {
        // Ignored while the window is closed, because opening it requests everything again.
        if (!window.IsOpen || !packet.GetSuccess()) return;
        // Ends at the announced number of modules or at the end of the packet, whichever comes
        // first.
        for (var left = packet.GetUInt8(); left > 0 && !packet.IsEmpty(); left--) ReadModule(packet.GetUInt8(), packet);
    }

    void ReadModule(byte id, InPacket packet)
    {
        // The ID comes without a length, so a module cannot be skipped. A new one needs a case
        // here that reads all its bytes.
        switch (id)
        {
            case LEVEL: ReadLevelModule(packet); break;
            case BENEFITS: ReadBenefitModule(packet); break;
            case DAILY: ReadNumbers(packet, _completedQuests.Text, _questsInProgress.Text, _gainedExperience.Text); break;
            case TICKETS: ReadTicketModule(packet); break;
            case EXPERIENCE_BAR: ReadExperienceBarModule(packet); break;
            case BENEFIT_LIST: ReadBenefitListModule(packet); break;
            case QUEST_LIST: ReadQuestListModule(packet); break;
        }
    }

    void ReadLevelModule(InPacket packet)
    {
        _level = SeasonLevel.Read(packet);
        _level.Show(_levelBadge, _experienceBar);
    }

    static void ReadNumbers(InPacket packet, params ReadOnlySpan<Label> labels)
    {
        // Reads one number per label, so the order in which the caller passes the labels is the
        // order in the packet.
        foreach (var label in labels) label.Text = CurrencyConverter.ConvertToString(packet.GetInt32());
    }

    void ReadBenefitModule(InPacket packet)
    {
        _benefitContent.DestroyChildren();
        _periodText.Caption = T(3009, "Season: {0}", packet.GetString());
        for (var left = packet.GetUInt8(); left > 0 && !packet.IsEmpty(); left--)
        {
            // The category's ID
            packet.Skip(sizeof(byte));
            var color = packet.GetColor();
            var available = packet.GetBool();
            // The group receives the packet at its current position, so the colour and the flag
            // must be read before.
            _benefitContent.Add(new UISeasonPassBenefitGroup(packet, color, available, isOnTrack: false));
        }
    }

    void ReadTicketModule(InPacket packet)
    {
        ReadNumbers(packet, _totalTicketsText, _nextLevelTicketsText, _maxLevelTicketsText);
        _useTicketButton.Interactable = packet.GetBool();
        _buyTicketButton.Interactable = packet.GetBool();
        _itemTicketList = packet.List(packet.GetUInt8(), static id => id.GetUInt16());
        // The first item provides the icon for all tickets. If the list is empty, the icon stays
        // as it was.
        if (_itemTicketList is [var ticket, ..]) _ticketIcon.SetItemIcon(ticket);
        // Counted after the list is replaced, so that later comparisons refer to the same items.
        _heldTickets = CountTickets();
    }

    long CountTickets() => _itemTicketList.Sum(static id => InventoryManager.Instance.GetItemAmount(id));

    void ReadExperienceBarModule(InPacket packet)
    {
        var current = packet.GetUInt8();
        var count = packet.GetUInt8();
        // The experience, and the amount for the last level. The window shows neither.
        packet.Skip(2 * sizeof(int));
        // The first value fills the thin bar behind the whole track, the second only the level
        // after the current one.
        var fill = packet.GetFloat();
        var progress = packet.GetFloat();
        var bar = new Bar(BarFill.Progress, 6);
        bar.SetAtOnce(fill);
        _levelTrack.Fill(Enumerable.Range(1, count).Select(MakeLevel), bar);
        // Fill has already given the bar the new length, against which the scroll position is
        // clamped. Level 7 scrolls to (7 - 1 - 3) * 96 = 288, while levels 1 to 4 stay at 0.
        if (_isJustOpened) _trackBar.GoTo(current);
        _isJustOpened = false;

        // With 4 as the current level, 1 to 4 are completed, 4 is marked, 5 shows the progress and
        // the others show 0.
        UISeasonPassLevel MakeLevel(int level) =>
            new(level, completed: level <= current, progress: level == current + 1 ? progress : 0, current: level == current);
    }

    void ReadBenefitListModule(InPacket packet)
    {
        // Rows and dictionary are emptied together, or Unlock could reach a destroyed category.
        _categoryContent.DestroyChildren();
        _categories.Clear();
        foreach (var category in packet.List(packet.GetUInt8(), record => new UISeasonPassCategory(record, _trackBar, HandleCategoryClick)))
        {
            // If the server repeats an id, its last category counts.
            _categories.GetValueOrDefault(category.Id)?.Destroy();
            _categories[category.Id] = _categoryContent.Add(category);
        }
    }

    void ReadQuestListModule(InPacket packet)
    {
        _questData = packet.List(packet.GetUInt8(), QuestData.Read);
        var time = packet.GetInt64();
        // With no time left, the countdown would end immediately and request the data in an endless loop.
        Action? atEnd = time > 0 ? AskForAll : null;
        _remainingTime.Text.CountDown(new(time), static left => T(3060, "New quests in {0}", MyUtil.SecToString(left, seconds: true)), atEnd);
        // The page is kept while it still has a quest: page 2 needs at least 9, and with 8 the
        // pager returns to page 1.
        var isKept = (_questPage.Page - 1) * QUESTS_PER_PAGE < _questData.Count;
        _questPage.SetPageData(_questData.Count, QUESTS_PER_PAGE, isKept ? _questPage.Page : 1);
        ShowQuests();
    }

    void ShowQuests() => _quests.Fill(_questPage.Slice(_questData));

    void HandleQuestUpdate(InPacket packet)
    {
        if (!window.IsOpen) return;
        var quest = QuestData.Read(packet);
        var place = _questData.FindIndex(known => known.Id == quest.Id);
        // An update for a quest that is not in the list is dropped. A known one keeps its place,
        // so the page does not shift.
        if (place < 0) return;
        _questData[place] = quest;
        ShowQuests();
    }

    void HandleLevelUp()
    {
        if (!window.IsOpen) return;
        // A second level-up may come within the 1.5 seconds, and two animations would then set the
        // same properties.
        _levelUp?.Stop();
        _levelUpEffect.Visible = true;
        _levelUp = Tween(LEVEL_UP_TIME, GrowAndFade);
    }

    void GrowAndFade(float t)
    {
        // As t runs from 0 to 1, the rays grow to 2.5 times their size. The square keeps them
        // bright at first: halfway, alpha is still 0.75.
        _levelUpEffect.Scale = 1 + 1.5f * t;
        _levelUpEffect.Rotation = 60 * t;
        _levelUpEffect.Alpha = 1 - t * t;
    }

    void HandleClickTicketUse() => UIWindow.Open<UISeasonPassTickets>(this)?.Show(_level);
    void HandleClickTicketBuy() => Channels.InGameShopOpenFilter.Invoke(new(Open: true, _itemTicketList));
    void HandleCategoryClick(UISeasonPassCategory category) => UIWindow.Find<UISeasonPassUpgrade>()?.Show(category);

    /// <summary>
    /// Does nothing if no category with this ID has been received.
    /// </summary>
    public void Unlock(byte category) => _categories.GetValueOrDefault(category)?.Unlock();
}

/// <summary>A season level and the progress to the next one. At the last level, <see cref="ExperienceNeeded"/> is 0.</summary>
public readonly record struct SeasonLevel(byte Level, int Experience, int ExperienceNeeded)
{
    public static SeasonLevel Read(InPacket packet) => new(Level: packet.GetUInt8(), Experience: packet.GetInt32(), ExperienceNeeded: packet.GetInt32());

    public void Show(Badge badge, Bar bar)
    {
        badge.Text = $"{Level}";
        bar.Text = ExperienceNeeded > 0 ? $"{CurrencyConverter.ConvertToString(Experience)}/{CurrencyConverter.ConvertToString(ExperienceNeeded)}" : "";
        // The last level gets a full bar, which also avoids a division by zero. Otherwise 150 of
        // 600 fills a quarter; without the cast, the integer division would give 0.
        bar.SetAtOnce(ExperienceNeeded > 0 ? (float)Experience / ExperienceNeeded : 1);
    }
}
