/*
 * Runs the prize exchange as a chain of requests and answers. Opening the window requests the
 * sections, choosing a section requests its prizes, and choosing a prize opens
 * UISpecialEventPurchase, whose confirmed purchase returns through HandlePurchaseProcess. The
 * prizes, currency and points belong to the selected section, and SwitchTo clears them together.
 * Answers about prizes, points and purchases carry a section id, so that a late one cannot
 * overwrite the section now on screen.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Events;

/// <summary>The prize exchange. Each section has its own prizes, and points to pay for them.</summary>
public sealed partial class UISpecialEvent(UIWindow window) : Panel
{
    public const int PRIZES_PER_PAGE = 8;

    /// <summary>The section of free prizes, each of which disappears once it is taken.</summary>
    public const uint GIFTS = 0;
    const uint NO_SECTION = uint.MaxValue;

    static readonly Caption s_refused = T(1651, "You cannot have this prize right now.");
    static readonly ResultTexts s_refusals = new(s_refused)
    {
        { 2, T(2428, "You do not have enough points.") },
        { 3, T(349, Phrase.BagFull) },
    };

    /// <summary>
    /// Sorted by prize id, which sets the order of the pages and of the poster's icons. A prize
    /// that is replaced under the same id keeps its place.
    /// </summary>
    readonly SortedList<uint, SpecialRewardItemData> _items = [];
    uint _selectedSection = NO_SECTION;
    /// <summary>
    /// Null for gifts, while prizes are loading, and when the server names no currency item.
    /// </summary>
    Item? _currency;
    int _points;

    protected override void OnCreate()
    {
        On(PacketCode.SPECIAL_REWARD_LIST, HandleList);
        On(PacketCode.SPECIAL_REWARD_ITEMS, HandleItems);
        On(PacketCode.SPECIAL_REWARD_POINTS, HandlePoints);
        On(PacketCode.SPECIAL_REWARD_EXCHANGE, HandleExchange);
        Listen(window.OnStateChangeEvent, HandleWindowState);
    }

    void HandleWindowState(bool isOpen)
    {
        if (!isOpen)
        {
            // Sent whenever the window closes, so that the server is told the exchange is no
            // longer open.
            OutPacket.SendSimple(PacketCode.SPECIAL_REWARD_CLOSE);
            return;
        }
        // Null counts as "selected section not found", so this clears whatever was left from the
        // last visit before the new list is requested.
        ShowSections(null);
        SendRequest(PacketCode.SPECIAL_REWARD_LIST);
    }

    void HandleList(InPacket packet)
    {
        // A list that arrives after the window was closed is ignored.
        if (window.IsOpen) ShowSections(packet.List(packet.GetUInt8(), SpecialEventSectionModel.Read));
    }

    /// <param name="sections">Null until the server has sent them.</param>
    void ShowSections(List<SpecialEventSectionModel>? sections)
    {
        // If the selected section still exists, its prizes stay.
        if (sections?.Exists(one => one.Id == _selectedSection) != true) SwitchTo(NO_SECTION);
        // The id is the key of the list, so of two sections with the same id only the first is
        // kept.
        _sections.Fill(sections?.DistinctBy(static one => one.Id) ?? []);
        // There are three states: null hides both the content and the notice, an empty list shows
        // the notice, and one or more sections show the content.
        _content.Visible = sections is [_, ..];
        _noSections.Visible = sections is [];
        _sections.SelectCurrentOrFirst();
    }

    /// <summary>Clears the previous section's prizes and points, and closes the purchase window.</summary>
    void SwitchTo(uint section)
    {
        _selectedSection = section;
        UIWindow.GetWindow<UISpecialEventPurchase>()?.Hide();
        _items.Clear();
        ResetPoints();
        // With no items this turns the empty notice on, so it must run before the line that hides
        // it.
        ShowPrizes();
        // The new section's prizes are still loading.
        _noPrizes.Visible = false;
    }

    void HandleSelectSection(SpecialEventSectionModel section)
    {
        // Choosing a loaded section again changes nothing, but one that has no prizes is requested
        // again.
        if (section.Id == _selectedSection && _items.Count > 0) return;
        SwitchTo(section.Id);
        _poster.Title = section.Name;
        // The scenery is generated from this text. With the section's name, it would change with the language.
        _poster.Scenery = new($"{section.Id}");
        SendRequest(PacketCode.SPECIAL_REWARD_ITEMS, packet => packet.AddUInt32(section.Id));
    }

    void HandleItems(InPacket packet)
    {
        // The player may have chosen another section since the request was sent.
        if (packet.GetUInt32() != _selectedSection) return;
        ResetPoints();
        if (_selectedSection != GIFTS)
        {
            // The packet has the points before the currency, but SetPoints shows both, so the
            // points wait here until the currency is stored.
            var points = packet.GetInt32();
            _currency = packet.GetBool() ? packet.GetItem() : null;
            SetPoints(points);
        }
        _items.Clear();
        // The returned list is not needed, because ParseReward stores each prize in the section as
        // it is read.
        packet.List(packet.GetUInt8(), ParseReward);
        ShowPrizes(_prizePage.Page);
    }

    /// <summary>Reads a prize and adds it to the section, or replaces it there.</summary>
    SpecialRewardItemData ParseReward(InPacket packet)
    {
        var prize = new SpecialRewardItemData(packet);
        return _items[prize.Id] = prize;
    }

    public SpecialRewardItemData? FindItem(uint rewardId) => _items.GetValueOrDefault(rewardId);

    /// <summary>
    /// The page data must be set before the grid is filled, because the pager cuts the slice. With
    /// 19 prizes, the pages hold 8, 8 and 3.
    /// </summary>
    void ShowPrizes(int page = 1)
    {
        _prizePage.SetPageData(_items.Count, PRIZES_PER_PAGE, page);
        _poster.Icons.Show([.. _items.Values.Take(3).Select(static prize => prize.Item)]);
        _noPrizes.Visible = _items.Count == 0;
        HandlePageChanged();
    }

    void HandlePageChanged() => _prizes.Fill(_prizePage.Slice(_items.Values));

    void ResetPoints()
    {
        _currency = null;
        _points = 0;
        _pointsText.Text = "";
        _purse.Visible = false;
    }

    /// <summary>
    /// Also passes the points to the purchase window, so that a purchase in preparation sees the
    /// new balance.
    /// </summary>
    void SetPoints(int points)
    {
        if (_selectedSection == GIFTS) return;
        _points = points;
        _purse.Visible = true;
        _currencyIcon.Visible = _currency is not null;
        _pointsText.Text = $"{Item.GetNameSimple(_currency)} x{CurrencyConverter.ConvertToString(points)}";
        _currencyIcon.Assign(_currency);
        UIWindow.Find<UISpecialEventPurchase>()?.UpdatePoints(points);
    }

    void HandlePoints(InPacket packet)
    {
        if (packet.GetUInt32() != _selectedSection) return;
        SetPoints(packet.GetInt32());
        // The cards were built with the old points, so the grid is filled again.
        HandlePageChanged();
    }

    void HandleSelectPrize(SpecialRewardItemData prize)
    {
        // Gifts cost no points.
        var points = _selectedSection == GIFTS ? int.MaxValue : _points;
        UIWindow.Open<UISpecialEventPurchase>(this)?.HandleSelectPrize(prize, _currency, points);
    }

    public void Deselect() => _prizes.Select(null);

    public void HandlePurchaseProcess(SpecialEventPurchaseProcess process)
    {
        // The section may have been changed or reloaded while the purchase window was open, so the
        // prize is looked up again before anything is sent.
        if (FindItem(process.PrizeId) is null)
        {
            PopUp.ShowError(s_refused);
            return;
        }
        SendRequest(PacketCode.SPECIAL_REWARD_EXCHANGE, packet =>
        {
            // The bool tells the server whether the player's choices follow; they are written only
            // when it is true.
            packet.AddUInt32(_selectedSection).AddUInt32(process.PrizeId).AddBool(process.ItemBuildSend is not null);
            process.ItemBuildSend?.Write(packet);
        });
    }

    void HandleExchange(InPacket packet)
    {
        if (!s_refusals.CheckResult(packet)) return;
        PopUp.Show("", T(1652, "The prize is yours."));
        // The success message comes before this check, so the player sees it even after changing
        // section. Only the update of the display is skipped.
        if (packet.GetUInt32() != _selectedSection) return;
        if (_selectedSection == GIFTS)
        {
            // The rest of the answer depends on the section. For gifts it is the id of the prize
            // taken, otherwise the new points followed by the prize's full record.
            _items.Remove(packet.GetUInt32());
            ShowPrizes();
            return;
        }
        SetPoints(packet.GetInt32());
        // Replaces the stored prize, so that values such as the purchased amount and the cooldown
        // are those after the purchase.
        ParseReward(packet);
        ShowPrizes(_prizePage.Page);
    }
}
