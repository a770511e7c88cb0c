/*
 * Sets up the search filters, loads them from the server's settings and writes them back into a
 * search request. CreateFilters runs from OnCreate and fills the tiles whose choices the client
 * can list itself, while currencies and kinds of items arrive in packets. ReadFilters and
 * WriteFilters work on the same controls but in different field orders, so each must keep to the
 * order of its own packet. The item filter is chosen elsewhere: a request goes out through a
 * channel, and the chosen IDs come back through _itemFilterFinishEvent.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

// The search filters.
partial class UIAuctionHouse
{
    const int MAX_CHOSEN_ITEMS = 20;

    /// <summary>The initial index in <see cref="s_orders"/>: the lowest price first.</summary>
    const int FIRST_SORT = 2;

    readonly Signal<List<int>> _itemFilterFinishEvent = new();
    /// <summary>
    /// The item IDs that ReadFilters received for the item filter. The list is empty until then.
    /// </summary>
    List<int> _availabieItemFilterList = [];

    void CreateFilters()
    {
        Listen(_itemFilterFinishEvent, HandleItemFilterFinishEvent);
        _elementFilter.Fill(ElementAttributeType.All
            .Select(static element => new FilterTile.Choice((uint)element, Words: ElementAttributeType.GetCaption(element))));
        // An item's quality is one byte.
        _qualityFilter.Fill(from id in LanguageManager.GetTexts(LanguageFile.ItemQuality)?.Keys ?? []
                            where id is >= 0 and <= byte.MaxValue
                            select new FilterTile.Choice((uint)id, id, LanguageFile.ItemQuality));
        // Set silently, because the field's Changed handler starts a search.
        _sortField.SetSilently(FIRST_SORT);
        // By design, only this option is hidden until the server has sent its features.
        _options[AuctionHouseSearchFlag.PVP].Visible = false;
        HandleClickClear();
    }

    static Picture ElementPicture(FilterTile.Choice element) => new(ElementBadge.Get((int)element.Id));

    static Picture CurrencyPicture(FilterTile.Choice currency)
    {
        var picture = new Picture();
        picture.SetItemIcon(new Item((ushort)currency.Id));
        return picture;
    }

    /// <summary>
    /// Resets the tiles, ranges and options but leaves the sort order as it is.
    /// </summary>
    void HandleClickClear()
    {
        foreach (var filter in (FilterTile[])[_itemFilter, _currencyFilter, _equipmentFilter, _elementFilter, _qualityFilter]) filter.Clear();
        // WriteFilters sends both ends of a range in any case, so a cleared range has to span
        // everything from Min to Max.
        foreach (var range in _ranges) range.SetValues(range.Min, range.Max);
        foreach (var option in _options) option.Value = false;
    }

    void HandleClickItemFilter() => Channels.ItemFilterDisplay.Invoke(
        new(_availabieItemFilterList, [.. _itemFilter.Chosen.Select(static id => (int)id)], _itemFilterFinishEvent, MAX_CHOSEN_ITEMS));

    /// <summary>
    /// Offers just the given items and ticks them all: the IDs 5 and 9 become two choices, both
    /// chosen. ReadFilters uses it too, for the items of the last settings.
    /// </summary>
    void HandleItemFilterFinishEvent(List<int> items)
    {
        _itemFilter.Fill(items.Select(static id => new FilterTile.Choice((ushort)id, id, LanguageFile.ItemName)));
        _itemFilter.Choose(static _ => true);
    }

    /// <summary>Reads the available filters and the player's last settings.</summary>
    void ReadFilters(InPacket packet)
    {
        foreach (var range in _ranges)
        {
            // The four bytes of a range follow only if its flag is true. Reading them for a hidden
            // range would shift everything after it.
            range.Visible = packet.GetBool();
            if (!range.Visible) continue;
            // Arguments are evaluated as written, so the minimum is read first. The permitted span
            // comes before the chosen values.
            range.SetValueRange(minValue: packet.GetUInt8(), maxValue: packet.GetUInt8());
            range.SetValues(minValue: packet.GetUInt8(), maxValue: packet.GetUInt8());
        }
        _availabieItemFilterList = packet.List(packet.GetInt32(), ReadItemId);
        var types = packet.List(packet.GetUInt8(), static p => (Choice: new FilterTile.Choice(p.GetUInt8(), p.GetInt32()), IsOn: p.GetBool()));
        _equipmentFilter.Fill(types.Select(static type => type.Choice));
        _equipmentFilter.Choose(id => types.Exists(type => type.Choice.Id == id && type.IsOn));
        // Creating ChainedFlags consumes bytes of the packet, so these statements must stay in
        // this order.
        var options = new ChainedFlags(packet);
        foreach (var (id, option) in _options.Index()) option.Value = options.HasId((uint)id);
        _elementFilter.Choose(new ChainedFlags(packet).HasId);
        HandleItemFilterFinishEvent(packet.List(packet.GetInt32(), ReadItemId));
        var currencies = packet.List(packet.GetUInt8(), ReadItemId);
        // By design, the server can only tick currencies. In the other filters it can also clear ticks.
        _currencyFilter.Choose(id => currencies.Contains((int)id) || _currencyFilter.IsChosen(id));
        var features = new ChainedFlags(packet);
        _options[AuctionHouseSearchFlag.PVP].Visible = features.HasId(AuctionHouseFeature.PVP);
        _options[AuctionHouseSearchFlag.HARMONY].Visible = features.HasId(AuctionHouseFeature.HARMONY);
        _options[AuctionHouseSearchFlag.EXCELLENT].Visible = features.HasId(AuctionHouseFeature.EXCELLENT);
        _qualityFilter.Visible = features.HasId(AuctionHouseFeature.QUALITY);
        AllowDurations(features.HasId(AuctionHouseFeature.DURATION));
        _qualityFilter.Choose(new ChainedFlags(packet).HasId);

        static int ReadItemId(InPacket packet) => packet.GetUInt16();
    }

    void WriteFilters(OutPacket packet)
    {
        // Hidden ranges are sent as well, without a flag: three ranges make six bytes.
        foreach (var range in _ranges) packet.AddUInt8((byte)range.MinValue).AddUInt8((byte)range.MaxValue);
        // An option's index is its flag ID, so ticks on the first and fourth boxes send 0 and 3.
        var tickedOptions = _options.Index().Where(static option => option.Item.Value).Select(static option => (uint)option.Index);
        new ChainedFlags([.. tickedOptions]).Write(packet);
        new ChainedFlags(_equipmentFilter.Chosen).Write(packet);
        new ChainedFlags(_elementFilter.Chosen).Write(packet);
        packet.AddListWithInt32Count(_itemFilter.Chosen, id => packet.AddUInt16((ushort)id));
        packet.AddList(_currencyFilter.Chosen, id => packet.AddUInt16((ushort)id));
        packet.AddInt32(_sortField.Selected);
        new ChainedFlags(_qualityFilter.Chosen).Write(packet);
    }
}
