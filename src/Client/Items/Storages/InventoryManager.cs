namespace Talveria.Client.Items;

/// <summary>The inventory of the player's character: items in slots, and currencies, which need no slot.</summary>
public sealed partial class InventoryManager : StorageManager
{
    /// <param name="MaxAmount">The maximum amount; 0 if the server sends no limit.</param>
    public sealed record CurrencyData(Item Item, long Amount, long MaxAmount)
    {
        public ushort Id => Item.Id;
    }

    List<CurrencyData> _currencies = [];

    public InventoryManager() : base(maxItems: 30, pageSelect: Channels.InventoryExpansionBagSelect)
    {
        OnUpdateItems.AddPermanentListener(static () => OnFundsChange.Invoke());
        OnItemChange.AddPermanentListener(static () => OnFundsChange.Invoke());
    }

    [RunAtStart]
    static void Init()
    {
        PacketReceiver.RegisterHandler(PacketCode.CURRENCY_LIST, static packet => Instance.HandleCurrencyList(packet));
        PacketReceiver.RegisterHandler(PacketCode.CURRENCY_UPDATE, static packet => Instance.HandleCurrencyUpdate(packet));
    }

    public static InventoryManager Instance { get; } = new();

    /// <summary>The whole list of currencies was replaced.</summary>
    public static Signal OnCurrencyList { get; } = new();

    /// <summary>One amount in the list has changed.</summary>
    public static Signal<CurrencyData> OnUpdateCurrency { get; } = new();

    /// <summary>Currencies or items have changed, so prices may have become affordable or too high.</summary>
    public static Signal OnFundsChange { get; } = new();

    /// <summary>In the server's order.</summary>
    public IReadOnlyList<CurrencyData> Currencies => _currencies;

    public long Coins => GetCurrencyValueById(Item.Zen);

    public CurrencyData? GetCurrencyDataById(ushort itemId) => IndexOf(itemId) is >= 0 and var index ? _currencies[index] : null;
    public bool IsCurrency(ushort itemId) => IndexOf(itemId) >= 0;
    public long GetCurrencyValueById(ushort itemId) => GetCurrencyDataById(itemId)?.Amount ?? 0;

    /// <summary>The amount of a currency, or of an item in the slots if it is not a currency.</summary>
    public long GetCurrencyAmount(ushort itemId) => GetCurrencyDataById(itemId)?.Amount ?? GetItemAmount(itemId);
    public long GetCurrencyAmount(Item? item) => item is null ? 0 : GetCurrencyAmount(item.Id);

    public bool HasEnoughCurrency(ushort currencyId, long value) => value <= 0 || GetCurrencyAmount(currencyId) >= value;
    public bool HasEnoughCurrency(Item? item, long value) => value <= 0 || GetCurrencyAmount(item) >= value;

    /// <summary>Whether a payment may succeed. The server may also take items, but not currencies, from other storages.</summary>
    public bool CanTryToPay(ushort currencyId, long value) => HasEnoughCurrency(currencyId, value) || !IsCurrency(currencyId);

    /// <summary>The largest part of a sum that <see cref="CanTryToPay"/> allows.</summary>
    public long GetPayable(ushort currencyId, long sum) => GetCurrencyDataById(currencyId) is { } purse ? Math.Min(sum, purse.Amount) : sum;

    protected override void Reset()
    {
        base.Reset();
        _currencies = [];
    }

    int IndexOf(ushort itemId)
    {
        for (var i = 0; i < _currencies.Count; i++)
            if (_currencies[i].Id == itemId) return i;
        return -1;
    }

    void HandleCurrencyList(InPacket packet)
    {
        _currencies = [.. packet.List(packet.GetUInt8(), static p => new CurrencyData(p.GetItem(), p.GetInt64(), p.GetInt64()))];
        OnCurrencyList.Invoke();
        OnFundsChange.Invoke();
    }

    void HandleCurrencyUpdate(InPacket packet)
    {
        var index = IndexOf(packet.GetUInt16());
        if (index < 0) return;
        _currencies[index] = _currencies[index] with { Amount = packet.GetInt64(), MaxAmount = packet.GetInt64() };
        OnUpdateCurrency.Invoke(_currencies[index]);
        OnFundsChange.Invoke();
    }
}
