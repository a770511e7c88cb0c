using Talveria.Client.ItemWindows;

namespace Talveria.Client.Commerce;

// The search for packages that contain an item.
partial class UIInGameShop
{
    const int NONE = -1;

    /// <summary>The items that a player can search for.</summary>
    List<ushort> _itemFilterList = [];
    int _selectedFilterItemId = NONE;

    void HandleFilterDatabase(InPacket packet) => _itemFilterList = packet.List(packet.GetInt32(), static packet => packet.GetUInt16());

    void HandleFilter(string text)
    {
        var isBlank = string.IsNullOrWhiteSpace(text);
        var found = isBlank ? [] : _itemFilterList.FindAll(id => MyUtil.ContainsIgnoringAccents(ItemFilterModel.NameOf(id), text));
        _searchPanel.Visible = true;
        _searchRows.Fill(found.Select(static (id, index) => new ItemFilterModel(id) { IsOn = index == 0 }));
        // A cleared field leaves the panel empty: nothing was searched.
        if (isBlank) _searchRows.Empty?.Visible = false;
        HandleSelectItemFilter(found is [var first, ..] ? first : NONE);
    }

    void HandleSelectItemFilter(int id)
    {
        _selectedFilterItemId = id;
        _searchButton.Interactable = id != NONE;
    }

    void HandleClickSearch()
    {
        _searchPanel.Visible = false;
        if (_selectedFilterItemId == NONE) return;
        SendItemFilter([(ushort)_selectedFilterItemId]);
        _searchField.SetTextSilently(ItemFilterModel.NameOf(_selectedFilterItemId));
    }

    /// <summary>Searches when the player presses Enter. Without a match, the panel stays open to say so.</summary>
    void SubmitSearch()
    {
        if (_selectedFilterItemId != NONE) HandleClickSearch();
    }

    void ResetSearch()
    {
        HandleSelectItemFilter(NONE);
        _searchField.SetTextSilently("");
        _searchPanel.Visible = false;
    }

    static void SendItemFilter(IReadOnlyList<ushort> ids)
    {
        if (ids.Count > 0) OutPacket.Create(PacketCode.IN_GAME_SHOP_FILTER_ITEM, packet => packet.AddList(ids, id => packet.AddUInt16(id))).Send();
    }
}
