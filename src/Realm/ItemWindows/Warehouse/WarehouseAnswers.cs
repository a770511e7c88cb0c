/*
 * Keeps a character's stored coins as a saved number, apart from the item storages. Entering the
 * realm sends the kind of currency and then the balance. A transfer is checked for distance and
 * amount, then goes to Deposit or Withdraw, which change the balance only after the purse has
 * accepted its side. The constructor also sets the rule that keeps marked items out of the
 * warehouse.
 */
using Talveria.Client.Items;

namespace Talveria.Realm;

/// <summary>The coins in a character's warehouse.</summary>
public sealed class Savings
{
    public const long MAX_COINS = 2_000_000_000;

    public long Coins { get; set; }
}

/// <summary>Moves coins to and from the warehouse. Items are moved by <see cref="ItemsAnswers"/>.</summary>
sealed class WarehouseAnswers : Answers
{
    const byte DONE = 0;

    public WarehouseAnswers(PracticeRealm realm) : base(realm)
    {
        OnEntered(static player =>
        {
            player.Send(PacketCode.WAREHOUSE_CURRENCY, static packet => packet.AddThing(Thing.Currency(Purse.COINS)));
            SendCoins(player);
        }, HookOrder.Storages);
        On(PacketCode.WAREHOUSE_MONEY_TRANSACTION, MoveCoins);
        SetStorageRule(StorageType.Warehouse, static (player, thing, _) =>
        {
            var isRefused = thing.WithCalculatedValues().HasFlag(ItemChainedFlag.WAREHOUSE);
            if (isRefused) player.Tell(T("This cannot go into the warehouse."));
            return !isRefused;
        });
    }

    /// <summary>Whether a player is near the keeper. If not, the chat says so, because the window stays open when the player leaves.</summary>
    public static bool IsAtKeeper(Session player)
    {
        var isAt = player.IsAt("VaultKeeper");
        if (!isAt) player.Tell(T("You are too far from the keeper."));
        return isAt;
    }

    static void SendCoins(Session player) => player.Send(PacketCode.WAREHOUSE_MONEY, packet => packet.AddInt64(player.Character.GetSaved<Savings>().Coins));

    static void MoveCoins(Session player, InPacket packet)
    {
        const byte DEPOSIT = 0, WITHDRAW = 1;
        const byte IMPOSSIBLE = 1, NO_AMOUNT = 2;

        var type = packet.GetUInt8();
        var amount = packet.GetInt64();
        // This answer stays if the player is too far away or the type is unknown.
        var result = IMPOSSIBLE;
        if (IsAtKeeper(player))
        {
            // Must come before both transfers: a negative deposit would pass the limit check in
            // Deposit.
            if (amount <= 0) result = NO_AMOUNT;
            else if (type == DEPOSIT) result = Deposit(player, amount);
            else if (type == WITHDRAW) result = Withdraw(player, amount);
        }
        // The balance goes out before the result, and after a refusal too.
        SendCoins(player);
        player.Send(PacketCode.WAREHOUSE_MONEY_TRANSACTION, result);
    }

    static byte Deposit(Session player, long amount)
    {
        const byte NOT_CARRIED = 4, VAULT_FULL = 5;

        var savings = player.Character.GetSaved<Savings>();
        // Compares with the room left, because adding a huge amount to the balance could overflow.
        // With 1,999,999,000 coins stored, 1,000 more fit and 1,001 are refused.
        if (amount > Savings.MAX_COINS - savings.Coins) return VAULT_FULL;
        if (!player.Purse.TryPay(amount)) return NOT_CARRIED;
        savings.Coins += amount;
        return DONE;
    }

    static byte Withdraw(Session player, long amount)
    {
        const byte NOT_STORED = 12, PURSE_FULL = 13;

        var savings = player.Character.GetSaved<Savings>();
        if (amount > savings.Coins) return NOT_STORED;
        // Bags.Put passes currencies to the purse whatever storage is named, so this needs no free
        // slot. The balance shrinks only once the purse has taken the coins.
        if (!player.Bags.Put(StorageType.Inventory, Thing.Coins(amount))) return PURSE_FULL;
        savings.Coins -= amount;
        return DONE;
    }
}
