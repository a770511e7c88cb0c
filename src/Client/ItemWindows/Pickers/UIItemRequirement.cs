using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>A request for the player to choose an item that meets a requirement of the server.</summary>
/// <param name="Subject">Writes the recipe and its material slot, or the section, to a packet.</param>
public sealed record ItemRequirementRequest(byte Type, Action<OutPacket> Subject, Action<ItemRequirementSelectedData> Accept)
{
    public const byte MIX_MATERIAL = 0, PET_TRAINER_UPGRADE = 1;

    public static ItemRequirementRequest ForMix(ushort recipe, byte materialSlot, Action<ItemRequirementSelectedData> accept) =>
        new(MIX_MATERIAL, packet => packet.AddUInt16(recipe).AddUInt8(materialSlot), accept);

    public static ItemRequirementRequest ForPetTrainer(uint section, Action<ItemRequirementSelectedData> accept) =>
        new(PET_TRAINER_UPGRADE, packet => packet.AddUInt32(section), accept);
}

/// <summary>The chosen item, after the server has accepted it.</summary>
/// <param name="Packet">The rest of the server's reply, for <see cref="ItemRequirementRequest.Accept"/> to read.</param>
public sealed record ItemRequirementSelectedData(byte Type, StorageType Storage, byte SlotId, Item Item, byte SuccessRate, InPacket Packet);

/// <summary>A list of the player's items that meet a requirement of the server. <see cref="Channels.ItemRequirementDisplay"/> opens it.</summary>
public sealed partial class UIItemRequirement(UIWindow window) : Panel
{
    const byte DONE = 0, UNKNOWN = 1;

    static readonly Caption s_unknown = T(2802, "No item is asked for here.");
    static readonly ResultTexts s_selectTexts = new() { { UNKNOWN, s_unknown }, { 2, T(2803, "This item does not meet the requirements.") } };

    ItemRequirementRequest? _request;

    /// <summary>Whether the server no longer asks for an item. Each request would then show the message about it again.</summary>
    bool _isUnknown;

    /// <summary>The item whose row is ticked.</summary>
    StorageItem? _tickedItem;

    /// <summary>The request whose item the server is checking. Null once another request is shown, so that a late reply is ignored.</summary>
    ItemRequirementRequest? _requestAtServer;

    protected override void OnCreate()
    {
        On(PacketCode.ITEM_REQUIREMENT_LIST, HandleList);
        On(PacketCode.ITEM_REQUIREMENT_SELECT, HandleSelect);
        Listen(Channels.ItemRequirementDisplay, HandleWindowDisplay);
        WhenFundsChange(window, () => { if (!_isUnknown) AskForList(); });
    }

    void HandleWindowDisplay(ItemRequirementRequest request)
    {
        _request = request;
        _requestAtServer = null;
        ShowList([], []);
        _itemsEmptyText.Visible = false;
        _itemsScrollRect.ScrollToTop();
        window.Show();
        AskForList();
    }

    void AskForList()
    {
        if (_request is { } request) SendRequest(PacketCode.ITEM_REQUIREMENT_LIST, packet => request.Subject(packet.AddUInt8(request.Type)));
    }

    void HandleList(InPacket packet)
    {
        if (!window.IsOpen) return;
        var result = packet.GetUInt8();
        _isUnknown = result == UNKNOWN;
        if (_isUnknown)
        {
            PopUp.Show("", s_unknown);
            ShowList([], []);
        }
        if (result != DONE) return;
        ShowList(
            packet.List(packet.GetInt32(), ReadRequirement),
            [.. packet.List(packet.GetInt32(), ItemPackets.GetSlotWithItem).Select(ChoiceSlot.LinkToStorage)]);
    }

    static string ReadRequirement(InPacket packet) => Describe(
        groupType: packet.GetUInt8(), id: packet.GetUInt16(), level: packet.GetUInt8(), amount: packet.GetInt32(), options: packet.GetUInt8());

    static string Describe(byte groupType, ushort id, byte level, int amount, byte options)
    {
        if (ItemGroupType.GetName(groupType, id) is not { Length: > 0 } name) return "";
        var levelText = level > 0 ? $" +{level}" : "";
        var line = $"* {name}{levelText} (x{amount})".SetColor(ItemColorType.GetColor(ItemColorType.LEVEL));
        if (options == 0) return line;
        var optionsText = T(2801, "options: {0}", options).SetColor(ItemColorType.GetColor(ItemColorType.EXCELLENT));
        return $"{line} ({optionsText})";
    }

    void ShowList(IEnumerable<string> requirements, List<StorageItem> candidates)
    {
        List<string> lines = [.. requirements.Where(static line => line != "")];
        _requirementsText.Text = string.Join('\n', lines);
        _requirements.Visible = lines.Count > 0;
        _oneOfThese.Visible = lines.Count > 1;
        _itemsScrollRect.Fill(candidates);
        _itemsEmptyText.Visible = _itemsScrollRect.Count == 0;
        Tick(_tickedItem?.IsCurrent() == true ? candidates.Find(_tickedItem.IsAt) : null);
    }

    void Tick(StorageItem? candidate)
    {
        _tickedItem = candidate;
        _buttonSelect.Interactable = candidate is not null;
        _itemsScrollRect.Refresh();
    }

    void HandleClickSelect()
    {
        if (_request is not { } request || _tickedItem is not { } ticked || !ticked.IsAvailable()) return;
        _requestAtServer = request;
        SendRequest(PacketCode.ITEM_REQUIREMENT_SELECT, packet => request.Subject(packet.AddUInt8(request.Type).AddSlot(ticked)));
    }

    void HandleSelect(InPacket packet)
    {
        if (!window.IsOpen || _requestAtServer is not { } request) return;
        _requestAtServer = null;
        if (!s_selectTexts.CheckResult(packet)) return;
        var type = packet.GetUInt8();
        var storage = (StorageType)packet.GetUInt8();
        var slot = packet.GetUInt8();
        var item = packet.GetItem();
        var successRate = packet.GetUInt8();
        request.Accept(new(type, storage, slot, item, successRate, packet));
        window.Hide();
    }
}
