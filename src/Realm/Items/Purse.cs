using System.Reflection;

namespace Talveria.Realm;

/// <summary>Marks a <c>const ushort</c> as the id of a currency, which is in the purse and takes no slot.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class CurrencyAttribute(long most = CurrencyAttribute.NO_LIMIT) : Attribute
{
    /// <summary>The default limit, too high to be reached. The client gets 0 instead, which means no limit.</summary>
    public const long NO_LIMIT = 999_999_999_999;

    public long Limit { get; } = most;
}

/// <summary>A character's currencies. The ids of other items work, too, and refer to the inventory.</summary>
public sealed class Purse(Character owner)
{
    [Currency] public const ushort COINS = 7183;

    /// <summary>The currency of the shop, which players get by topping up.</summary>
    [Currency] public const ushort TALVERIANS = 7196;

    static readonly Dictionary<ushort, long> s_most = AssemblyScanner.Members<CurrencyAttribute>()
        .ToDictionary(static id => (ushort)((FieldInfo)id).GetValue(null)!, static id => id.GetCustomAttribute<CurrencyAttribute>()!.Limit);

    public long Coins => this[COINS];
    public long this[ushort currency] => IsCurrency(currency) ? owner.Amounts.GetValueOrDefault(currency) : owner.Bags.Count(currency);

    public static bool IsCurrency(ushort id) => s_most.ContainsKey(id);

    public bool TryPay(long amount, ushort currency = COINS) => owner.Bags.Take(new Thing(currency, amount));

    /// <summary>Returns false if that would exceed the limit.</summary>
    public bool Give(long amount, ushort currency = COINS) => owner.Bags.Give(new Thing(currency, amount));

    internal bool Add(ushort currency, long amount)
    {
        if (amount < -this[currency] || amount > s_most[currency] - this[currency]) return false;
        owner.Amounts[currency] = this[currency] + amount;
        return true;
    }

    internal void Send() => owner.Player?.Send(PacketCode.CURRENCY_LIST, packet => packet.AddList(s_most.OrderBy(static one => one.Key != COINS), one =>
        packet.AddThing(Thing.Currency(one.Key)).AddInt64(this[one.Key]).AddInt64(LimitOf(one.Key))));

    internal void Send(ushort currency) =>
        owner.Player?.Send(PacketCode.CURRENCY_UPDATE, packet => packet.AddUInt16(currency).AddInt64(this[currency]).AddInt64(LimitOf(currency)));

    static long LimitOf(ushort currency) => s_most[currency] == CurrencyAttribute.NO_LIMIT ? 0 : s_most[currency];
}
