using System.Numerics;
using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>
/// Buys, sells, moves and trades at random. The test tracks the expected items and coins by the displayed prices and the received results.
/// </summary>
public sealed class LedgerTests : IDisposable
{
    const ushort SMITH = 300, APOTHECARY = 301, KEEPER = 303;

    static readonly StorageType[] s_storages = [StorageType.Inventory, StorageType.Warehouse, StorageType.Wardrobe, StorageType.Trade01];

    readonly TestGame _game = TestGame.InTown(CharacterClass.DarkKnight);
    readonly Random _random = new(12);

    /// <summary>The outcomes so far. At the end, all important ones must have occurred.</summary>
    readonly HashSet<string> _seen = [];

    /// <summary>How many of each item the player should own, coins included.</summary>
    Dictionary<(ushort Id, int Level), long> _expected = [];

    public void Dispose() => _game.Dispose();

    [Fact, Long]
    public void No_items_or_coins_are_duplicated_or_lost_and_client_and_server_agree()
    {
        _game.Command("coins 60000").TalkTo(SMITH);
        CallKeeper();
        _expected = CountOwned();
        for (var turn = 0; turn < 3000; turn++)
        {
            Action act = _random.Next(200) switch
            {
                < 70 => Move,
                < 90 => Split,
                < 115 => Sell,
                < 155 => Buy,
                < 170 => BuyBack,
                < 185 => Bank,
                < 196 => Trade,
                < 199 => Disconnect,
                _ => Restart,
            };
            act();
            _game.Step(0.06);
            foreach (var _ in TestGame.OpenPopUps) _game.Accept();
            Check($"{act.Method.Name} in turn {turn}");
        }
        // Most outcomes are an action with the result byte of its answer.
        string[] outcomes = ["Sell 0", "Buy 0", "Buy 2", "Buy 3", "BuyBack 0", "Bank 0", "Bank 1", "Bank 12", "Trade 1", "Trade 2", "Trade interrupted", "Restart"];
        Assert.Empty(outcomes.Except(_seen));
    }

    // Expected items

    void Record(Item item, int sign) => Record((item.Id, item.Level), sign * CountOf(item));
    void Record(long coins) => Record((Item.Zen, 0), coins);
    void Record((ushort, int) kind, long count) => _expected[kind] = _expected.GetValueOrDefault(kind) + count;
    static long CountOf(Item item) => item.IsStackable ? item.Durability : 1;

    Dictionary<(ushort, int), long> CountOwned() => s_storages.SelectMany(_game.Player.Bags.In).Select(static one => one.Thing)
        .Append(Thing.Coins(_game.Player.Purse.Coins + _game.Player.Character.GetSaved<Savings>().Coins))
        .GroupBy(static thing => (thing.Id, (int)thing.Level)).ToDictionary(static kind => kind.Key, static kind => kind.Sum(static thing => thing.Count));

    void Check(string after)
    {
        foreach (var type in s_storages)
        {
            var storage = StorageManager.Get(type)!;
            AssertSame(_game.Player.Bags.In(type).Select(static one => ((int)one.Spot.Slot, one.Thing.Id, (int)one.Thing.Level, one.Thing.Count)),
                storage.GetItems().Select(static one => (one.Key, one.Value.Id, (int)one.Value.Level, CountOf(one.Value))));
            AssertSame([], Enumerable.Range(0, 64).Where(storage.IsBusy));
        }
        AssertSame([(_game.Player.Purse.Coins, _game.Player.Character.GetSaved<Savings>().Coins)],
            [(InventoryManager.Instance.GetCurrencyAmount(Item.Zen), WarehouseManager.Instance.Money)]);
        AssertSame(_expected.Where(static one => one.Value != 0), CountOwned().Where(static one => one.Value != 0));

        void AssertSame<TOne>(IEnumerable<TOne> expected, IEnumerable<TOne> found)
        {
            var differences = expected.ToHashSet();
            differences.SymmetricExceptWith(found);
            Assert.True(differences.Count == 0, $"After {after}: {string.Join(", ", differences)}");
        }
    }

    /// <summary>Runs an action and returns the result byte of the answer, or -1 without an answer.</summary>
    /// <param name="skip">The number of bytes before the result.</param>
    int ResultOf(string name, ushort code, Action act, int skip = 0)
    {
        var result = -1;
        using var listening = PacketReceiver.Listen(code, packet =>
        {
            packet.Skip(skip);
            result = packet.GetUInt8();
        });
        act();
        _game.Step(0.06);
        _seen.Add($"{name} {result}");
        return result;
    }

    // Actions

    TOne? Any<TOne>(IReadOnlyCollection<TOne> all) => all.ElementAtOrDefault(_random.Next(all.Count));

    /// <summary>A random item in a storage. An empty storage gives its first slot, without an item.</summary>
    StorageItem AnyIn(StorageType type)
    {
        var (slot, item) = Any(StorageManager.Get(type)!.GetItems());
        return new(type, slot, item);
    }

    /// <summary>The inventory is three times as likely as each other storage.</summary>
    StorageType AnyStorage() => s_storages[Math.Max(0, _random.Next(-2, s_storages.Length))];

    void Move()
    {
        var from = AnyIn(AnyStorage());
        UserManager.StorageItemMove(from.StorageId, from.SlotId, AnyStorage(), _random.Next(32));
    }

    void Split()
    {
        var held = AnyIn(StorageType.Inventory);
        if (held.Reserve()) Sender.SendItemSplit(held.StorageId, held.SlotId, (ushort)_random.Next(20));
    }

    void Sell()
    {
        if (AnyIn(AnyStorage()) is not { Item: { } item } held) return;
        var result = ResultOf("Sell", PacketCode.NPC_ITEM_SELL, skip: 2, act: () =>
        {
            Channels.ItemSell.Invoke(held);
            if (held.StorageId is StorageType.Wardrobe or StorageType.Inventory && item.HasChainedId(ItemChainedFlag.EXPENSIVE)) _game.Accept();
        });
        if (result != 0) return;
        Record(item, -1);
        Record(item.SellPrice);
    }

    void Buy()
    {
        var ware = Any(_game.Find<Rows<Ware>>("UIVendor/_items").Models)!;
        if (ResultOf("Buy", PacketCode.NPC_ITEM_BUY, () => UIWindow.Find<UIVendor>()!.HandleItemBuy(ware)) == 0) RecordPurchase(ware);
    }

    void BuyBack()
    {
        OutPacket.SendSimple(PacketCode.ITEM_RECOVERY_LIST);
        _game.Step();
        if (Any(_game.Find<Rows<Ware>>("UIVendor/_buyback").Models) is not { } ware) return;
        UIWindow.Find<UIVendor>()!.HandleItemBuyback(ware);
        var result = ResultOf("BuyBack", PacketCode.ITEM_RECOVERY_GET, _game.Accept);
        if (result == 0) RecordPurchase(ware);
        // The confirmation stays open if the player cannot pay.
        else if (result < 0 && TestGame.OpenPopUps.Count > 0) _game.Cancel();
    }

    void RecordPurchase(Ware ware)
    {
        Record(ware.Item, 1);
        Record(-ware.Price);
    }

    void Bank() => ResultOf("Bank", PacketCode.WAREHOUSE_MONEY_TRANSACTION, () => OutPacket.Create(PacketCode.WAREHOUSE_MONEY_TRANSACTION)
        .AddUInt8((byte)_random.Next(3)).AddInt64(_random.Next(5) == 0 ? _game.Player.Purse.Coins : _random.Next(-500, 30_000)).Send());

    void Trade()
    {
        // Merchants pay little, so without new coins the player could soon buy nothing.
        _game.Command("coins 9000");
        Record(9000);
        _game.Command("trade").Accept();
        _game.Step(0.1);
        if (UIWindow.GetWindow(WindowId.Trade) is not { IsOpen: true } window) return;
        for (var i = _random.Next(6); i > 0; i--)
        {
            if (_random.Next(3) > 0) UserManager.MoveToFreeSlot(AnyIn(StorageType.Inventory), StorageType.Trade01);
            else Move();
            _game.Step(0.06);
        }
        OutPacket.Create(PacketCode.TRADE_MONEY_SET).AddInt64(_random.Next(-500, 20_000)).Send();
        _game.Step(0.8);
        Check("an offer");

        var given = TradeManager.Instance.GetItems().Values.ToList();
        var got = window.Node.All<UIItemSlot>().Where(static slot => slot.SlotGroup == StorageType.Trade02)
            .Select(static slot => slot.GetItem()).OfType<Item>().ToList();
        var coins = _game.Find<Element>("UITrade/_theirs").Node.GetBelow<UICurrency>()!.Value
            - _game.Find<Element>("UITrade/_mine").Node.GetBelow<UICurrency>()!.Value;
        OutPacket.Create(PacketCode.TRADE_PROCESS).AddUInt8(1).Send();
        _game.Step(_random.NextDouble());
        // Of twelve trades, a restart ends one, a disconnect ends one, and the player cancels three. The others run to the end.
        var ending = _random.Next(12);
        if (ending < 2)
        {
            (ending == 0 ? (Action)Restart : Disconnect)();
            _seen.Add("Trade interrupted");
        }
        else if (ResultOf("Trade", PacketCode.TRADE_CLOSE, ending < 5 ? window.Hide : () => _game.Step(1.5)) == 1)
        {
            given.ForEach(item => Record(item, -1));
            got.ForEach(item => Record(item, 1));
            Record(coins);
        }
        Assert.False(UIWindow.IsWindowOpen(WindowId.Trade));
    }

    /// <summary>Disconnects while an item is being moved, so that either the request or its answer is lost.</summary>
    void Disconnect()
    {
        var server = _game.Player.Server;
        var isAnswerLost = _random.Next(2) == 0;
        server.IsSilent = isAnswerLost;
        server.DisconnectsAt = isAnswerLost ? null : PacketCode.STORAGE_ITEM_MOVE;
        Move();
        _game.Step();
        server.IsSilent = false;
        server.DisconnectsAt = null;
        if (_game.Realm.Players.Any()) _game.CutConnection();
        _game.AwaitReconnect();
        VisitMerchant();
    }

    void Restart()
    {
        _game.Restart();
        _seen.Add("Restart");
        VisitMerchant();
    }

    void VisitMerchant()
    {
        while (UIWindow.IsWindowOpen()) _game.PressKey(Key.Escape);
        _game.TalkTo(_random.Next(3) == 0 ? SMITH : APOTHECARY);
        if (_random.Next(5) > 0) CallKeeper();
    }

    /// <summary>Moves the warehouse keeper to the player, so that merchant and warehouse are both in range.</summary>
    void CallKeeper() => _game.Realm.World.Teleport(
        _game.Realm.World.Beings.OfType<Creature>().Single(static one => one.Id == KEEPER), _game.Player.Person!.Place + new Vector2(4, 4));
}
