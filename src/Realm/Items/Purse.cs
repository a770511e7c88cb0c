using System.Reflection;

namespace Talveria.Realm;

/// <summary>Marks a <c>const ushort</c> as the id of a currency, which is in the purse and takes no slot.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class CurrencyAttribute : Attribute;

/// <summary>A character's currencies. The ids of other items work, too, and refer to the inventory.</summary>
public sealed class Purse(Character owner)
{
    [Currency] public const ushort COINS = 7183;

    /// <summary>The currency of the shop, which players get by topping up.</summary>
    [Currency] public const ushort TALVERIANS = 7196;

    public const long MAX_AMOUNT = 999_999_999_999;

    /// <summary>Sent as the limit, because players hardly ever reach <see cref="MAX_AMOUNT"/>.</summary>
    const long NO_LIMIT = 0;

    static readonly ushort[] s_currencies =
        [.. AssemblyScanner.Members<CurrencyAttribute>().Select(static id => (ushort)((FieldInfo)id).GetValue(null)!).OrderBy(static id => id != COINS)];

    public long Coins => this[COINS];
    public long this[ushort currency] => IsCurrency(currency) ? owner.Amounts.GetValueOrDefault(currency) : owner.Bags.Count(currency);

    public static bool IsCurrency(ushort id) => s_currencies.Contains(id);

    public bool TryPay(long amount, ushort currency = COINS) => owner.Bags.Take(new Thing(currency, amount));

    /// <summary>Returns false if that would exceed the limit.</summary>
    public bool Give(long amount, ushort currency = COINS) => owner.Bags.Give(new Thing(currency, amount));

    internal bool Add(ushort currency, long amount)
    {
        if (amount < -this[currency] || amount > MAX_AMOUNT - this[currency]) return false;
        owner.Amounts[currency] = this[currency] + amount;
        return true;
    }

    internal void Send() => owner.Player?.Send(PacketCode.CURRENCY_LIST, packet => packet.AddList(s_currencies, currency =>
        packet.AddThing(Thing.Currency(currency)).AddInt64(this[currency]).AddInt64(NO_LIMIT)));

    internal void Send(ushort currency) =>
        owner.Player?.Send(PacketCode.CURRENCY_UPDATE, packet => packet.AddUInt16(currency).AddInt64(this[currency]).AddInt64(NO_LIMIT));
}
