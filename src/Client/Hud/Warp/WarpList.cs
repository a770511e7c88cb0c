using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Hud;

/// <summary>A list of warp destinations, the requirements of the selected one, and the travel button.</summary>
/// <param name="travelCode">The code of the packet that requests the warp.</param>
public abstract partial class WarpList(UIWindow window, ushort travelCode) : Panel
{
    /// <summary>The window that sent the last request. All lists arrive with the same packet code, so they are for that window.</summary>
    static WarpList? s_requester;

    List<TeleportData> _teleportData = [];
    ushort _selectedId;

    /// <summary>The number of the image that is shown, or -1 before the first.</summary>
    int _currentMapId = -1;

    protected UIWindow Window => window;
    protected bool IsEmpty => _teleportData.Count == 0;

    /// <summary>Whether an arriving list is for this window. A list that was not requested is for the warp window.</summary>
    bool ReceivesLists => s_requester.NullIfDestroyed() is { } requester ? requester == this : this is UIWarp;

    protected override void OnCreate()
    {
        On(PacketCode.WARP_LIST, packet => { if (ReceivesLists) HandleList(packet); });
        WhenFundsChange(window, Refresh);
        Listen(CharacterManager.OnUpdateLevel, _ => Refresh());
        WhenOpened(window, () =>
        {
            SelectMarked();
            Refresh();
            ShowChoice();
        });
    }

    protected void AskList(Action<OutPacket>? body = null)
    {
        s_requester = this;
        SendRequest(PacketCode.WARP_LIST, body);
    }

    void HandleList(InPacket packet)
    {
        _teleportData = [.. packet.List(packet.GetInt32(), TeleportData.Read).DistinctBy(static place => place.Id)];
        var initialId = packet.GetUInt16();
        PvpTab.Visible = packet.GetBool();
        if (Find(initialId) is { IsNormal: true }) _selectedId = initialId;
        else if (Find(_selectedId) is null) _selectedId = 0;
        NormalTab.Value = true;
        BuildTab(isNormal: true);
    }

    TeleportData? Find(ushort id) => _teleportData.Find(place => place.Id == id);

    void BuildTab(bool isNormal)
    {
        _teleportContent.Fill(_teleportData.Where(place => place.IsNormal == isNormal));
        _teleportContent.Select(_selectedId);
        Refresh();
        ShowChoice();
    }

    void ShowChoice() => _teleportContent.Reveal(_selectedId);

    /// <summary>Selects the destination with a quest mark. The quest may have begun after the list arrived.</summary>
    void SelectMarked()
    {
        if (IsMarked(_teleportContent.Selected) || _teleportContent.Models.FirstOrDefault(IsMarked) is not { } marked) return;
        _teleportContent.Select(marked.Id);

        bool IsMarked(TeleportData? place) => _teleportContent.FindRow<UIWarpItem>(place?.Id) is { HasQuestMark: true };
    }

    void HandleSelectTeleport(TeleportData place)
    {
        _selectedId = place.Id;
        Refresh();
    }

    void Refresh()
    {
        if (!window.IsOpen) return;
        // A destination that was selected on the other tab is not visible, so the player cannot travel there.
        var place = _teleportContent.Models.FirstOrDefault(place => place.Id == _selectedId);
        _card.Alpha = place is null ? 0 : 1;
        _button.Interactable = place is not null;
        if (place is null) return;
        var quest = DatabaseManager.GetJobQuest(place.Quest);
        _name.Text = place.Name;
        _requiredQuest.Visible = quest is not null;
        _requiredMoney.Visible = place.Price > 0;
        Require(_requiredLevel, T(425, "From level {0}", place.Level), CharacterManager.Level >= place.Level);
        Require(_requiredQuest, T(1366, "Quest: {0}", quest?.Name ?? ""), quest is null || CharacterManager.IsChangeUP(quest.ChangeUp));
        Require(_requiredMoney, T(426, "{0} coins", CurrencyConverter.ConvertToString(place.Price)),
            InventoryManager.Instance.Coins >= place.Price);
        // Map images are numbered from 1, maps from 0.
        var picture = place.DisplayMapId + 1;
        if (_currentMapId == picture) return;
        _currentMapId = picture;
        // The protocol requires a request for the map's spots with each image, although only the world map shows them.
        CharacterManager.SendWorldSpot(place.DisplayMapId);
        _miniMap.LoadMap(_currentMapId);
    }

    void Require(Remark line, Caption text, bool isMet)
    {
        line.Text.Caption = text;
        line.Color = isMet ? Theme.Bone : DatabaseManager.GetColor(ItemColorType.LOW_LEVEL);
        _button.Interactable &= isMet;
    }

    void OnClickTravel()
    {
        if (!window.IsOpen || _selectedId == 0) return;
        window.Hide();
        OutPacket.Create(travelCode).AddUInt16(_selectedId).Send();
    }
}
