/*
 * Requests pages of achievements, shows the answers and sends claims. Opening the window requests
 * the first page in progress, and closing it clears the rows. Each page that arrives while the
 * window is open sets the list type, which paging and reloads then reuse. The number from the
 * state packet goes through a shared channel to the HUD button, which works without the window
 * being open.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Quests;

/// <summary>The achievements window: a list of achievements in progress and one of completed ones. The server sends them page by page.</summary>
public sealed partial class UIAchievement(UIWindow window) : Panel
{
    /// <summary>The lists that can be requested.</summary>
    public const byte COMPLETED_LIST = 0, IN_PROGRESS_LIST = 1;

    /// <summary>
    /// In the order of the result bytes 1, 2 and 3. Result 4 has a general failure text, and 0
    /// plays a sound instead.
    /// </summary>
    static readonly ClaimResults s_results = new(T(2324, "Achievements"),
        T(2333, "You have not reached this yet."), T(2334, "You already have this reward."), T(2335, Phrase.BagFull));

    /// <summary>
    /// The list of the last page shown, not of the last request, so it changes only in HandleData.
    /// </summary>
    byte _listType = IN_PROGRESS_LIST;

    protected override void OnCreate()
    {
        On(PacketCode.ACHIEVEMENTS_DATA, HandleData);
        On(PacketCode.ACHIEVEMENTS_INPROGRESS, _achievements.ReadProgress);
        On(PacketCode.ACHIEVEMENTS_STATE, HandleState);
        On(PacketCode.ACHIEVEMENTS_CLAIM, HandleClaim);
        On(PacketCode.ACHIEVEMENTS_CLAIMALL, HandleClaimAll);
        Listen(window.OnStateChangeEvent, open =>
        {
            if (open) SendSearchListPage(IN_PROGRESS_LIST, 1);
            else _achievements.Clear();
        });
    }

    void SendSearchListPage(byte type, int page) => SendRequest(PacketCode.ACHIEVEMENTS_DATA, packet => packet.AddUInt8(type).AddInt32(page));

    void HandleData(InPacket packet)
    {
        // Points come first in the packet and are read even for a closed window; the rows are then
        // skipped.
        ReadPoints(packet);
        if (!window.IsOpen) return;
        _listType = packet.GetUInt8() == COMPLETED_LIST ? COMPLETED_LIST : IN_PROGRESS_LIST;
        var page = packet.GetInt32();
        var pages = packet.GetInt32();
        (_listType == COMPLETED_LIST ? _completedTab : _progressTab).SetSilently(true);
        _page.SetPages(page, pages);
        _achievements.Read(packet);
        // An empty page 3 requests page 2, and so on down to page 1, which may stay empty and
        // shows this notice.
        _nothing.Visible = _achievements.Count == 0;
        // Claiming the only achievement of the last page leaves it empty.
        if (page >= 2 && _achievements.Count == 0) SendSearchListPage(_listType, page - 1);
    }

    void ReadPoints(InPacket packet)
    {
        _pointsText.Text.Caption = T(2328, "Points: <b>{0}</b>", packet.GetInt32());
        _claimAllButton.Interactable = packet.GetBool();
    }

    void HandleState(InPacket packet)
    {
        var count = packet.GetInt32();
        Channels.AchievementNumberDisplay.Invoke(count);
        window.HasNews = count > 0;
        ReadPoints(packet);
    }

    void Claim(UIAchievementItem.Data data) => SendRequest(PacketCode.ACHIEVEMENTS_CLAIM, packet => packet.AddUInt32(data.ID).AddUInt32(data.Tier));

    void HandleClaim(InPacket packet)
    {
        // The fields must be read in this order: id, tier, result, and only after a success the
        // flag and the next tier.
        var id = packet.GetUInt32();
        var tier = packet.GetUInt32();
        var place = _achievements.IndexOf((id, tier));
        // Comes before the check of the place, so that the player learns the result even if the
        // row is no longer listed.
        var isGiven = s_results.Show(packet);
        if (place < 0 || !isGiven) return;
        var hasNextTier = packet.GetBool();
        // Replaces by place, because the next tier has another key than the row it follows.
        if (hasNextTier) _achievements.Show(place, UIAchievementItem.Data.Parse(packet));
        else _achievements.RemoveAt(place);
        // Other pages may still have achievements.
        if (_achievements.Count == 0) SendSearchListPage(_listType, _page.Page);
    }

    void HandleClaimAll(InPacket packet)
    {
        // Reloads after a failure too, and returns to the first page in progress from whichever
        // list is shown.
        s_results.Show(packet);
        SendSearchListPage(IN_PROGRESS_LIST, 1);
    }
}

/// <summary>The HUD button that is visible while achievements can be claimed.</summary>
public sealed class UIAchievementNotificationButton() : HudButton(MenuEntry.Achievements, Icon.Medal)
{
    [InGameplayScene(Dock.Signs, HudOrder.Achievements)] static UIAchievementNotificationButton Sign() => new() { ShowsOnlyWithNews = true };

    protected override void OnCreate()
    {
        base.OnCreate();
        Listen(Channels.AchievementNumberDisplay, count =>
        {
            // Count still holds the previous number here: going from 0 to 3 chimes, from 3 to 5
            // does not.
            if (count > 0 && Count == 0) UIAchievementMessage.Chime();
            Count = Math.Max(0, count);
        });
    }
}
