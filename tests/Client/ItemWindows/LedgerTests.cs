using System.Numerics;
using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>
/// Thousands of dealings by chance. The test keeps books of its own, from the prices that the game shows and the answers that it gets.
/// </summary>
public sealed class LedgerTests : IDisposable
{
    const ushort SMITH = 300, APOTHECARY = 301, KEEPER = 303;

    static readonly StorageType[] s_storages = [StorageType.Inventory, StorageType.Warehouse, StorageType.Wardrobe, StorageType.Trade01];

    readonly TestGame _game = TestGame.InTown(CharacterClass.DarkKnight);
    readonly Random _random = new(12);

    /// <summary>The outcomes that chance has brought so far. At the end all that matter must be among them.</summary>
    readonly HashSet<string> _seen = [];

    /// <summary>How many of each kind the player should own, by these books.</summary>
    Dictionary<(ushort Id, int Level), long> _books = [];

    public void Dispose() => _game.Dispose();

    [Fact, Long]
    public void Nothing_is_made_or_lost_and_both_sides_agree()
    {
        _game.Command("coins 60000").TalkTo(SMITH);
        CallKeeper();
        _books = Owned();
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
                < 199 => CutOff,
                _ => Restart,
            };
            act();
            _game.Step(0.06);
            foreach (var _ in TestGame.Boxes) _game.Accept();
            Check($"{act.Method.Name} in turn {turn}");
        }
        // Most dealings are known by the result byte of their answer.
        string[] outcomes = ["Sell 0", "Buy 0", "Buy 2", "Buy 3", "BuyBack 0", "Bank 0", "Bank 1", "Bank 12", "Trade 1", "Trade 2", "Trade cut", "Restart"];
        Assert.Empty(outcomes.Except(_seen));
    }

    // The books

    void Book(Item item, int sign) => Book((item.Id, item.Level), sign * CountOf(item));
    void Book(long coins) => Book((Item.Zen, 0), coins);
    void Book((ushort, int) kind, long count) => _books[kind] = _books.GetValueOrDefault(kind) + count;
    static long CountOf(Item item) => item.IsStackable ? item.Durability : 1;

    Dictionary<(ushort, int), long> Owned() => s_storages.SelectMany(_game.Player.Bags.In).Select(static one => one.Thing)
        .Append(Thing.Coins(_game.Player.Purse.Coins + _game.Player.Character.Kept<Savings>().Coins))
        .GroupBy(static thing => (thing.Id, (int)thing.Level)).ToDictionary(static kind => kind.Key, static kind => kind.Sum(static thing => thing.Count));

    void Check(string after)
    {
        foreach (var type in s_storages)
        {
            var storage = StorageManager.Get(type)!;
            Same(_game.Player.Bags.In(type).Select(static one => ((int)one.Spot.Slot, one.Thing.Id, (int)one.Thing.Level, one.Thing.Count)),
                storage.GetItems().Select(static one => (one.Key, one.Value.Id, (int)one.Value.Level, CountOf(one.Value))));
            Same([], Enumerable.Range(0, 64).Where(storage.IsBusy));
        }
        Same([(_game.Player.Purse.Coins, _game.Player.Character.Kept<Savings>().Coins)],
            [(InventoryManager.Instance.GetCurrencyAmount(Item.Zen), WarehouseManager.Instance.Money)]);
        Same(_books.Where(static one => one.Value != 0), Owned().Where(static one => one.Value != 0));

        void Same<TOne>(IEnumerable<TOne> expected, IEnumerable<TOne> found)
        {
            var odd = expected.ToHashSet();
            odd.SymmetricExceptWith(found);
            Assert.True(odd.Count == 0, $"After {after}: {string.Join(", ", odd)}");
        }
    }

    /// <summary>Acts, and returns the result byte of the answer; -1 if none comes.</summary>
    /// <param name="skip">How many bytes of the answer stand before the result.</param>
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

    // The dealings

    TOne? Any<TOne>(IReadOnlyCollection<TOne> all) => all.ElementAtOrDefault(_random.Next(all.Count));

    /// <summary>Something out of a storage; its first slot without an item if it is empty.</summary>
    StorageItem AnyIn(StorageType type)
    {
        var (slot, item) = Any(StorageManager.Get(type)!.GetItems());
        return new(type, slot, item);
    }

    /// <summary>The bag comes up three times as often as each other storage.</summary>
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
        Book(item, -1);
        Book(item.SellPrice);
    }

    void Buy()
    {
        var ware = Any(_game.Find<Rows<Ware>>("UIVendor/_items").Models)!;
        if (ResultOf("Buy", PacketCode.NPC_ITEM_BUY, () => UIWindow.Find<UIVendor>()!.HandleItemBuy(ware)) == 0) Bought(ware);
    }

    void BuyBack()
    {
        OutPacket.SendSimple(PacketCode.ITEM_RECOVERY_LIST);
        _game.Step();
        if (Any(_game.Find<Rows<Ware>>("UIVendor/_buyback").Models) is not { } ware) return;
        UIWindow.Find<UIVendor>()!.HandleItemBuyback(ware);
        var result = ResultOf("BuyBack", PacketCode.ITEM_RECOVERY_GET, _game.Accept);
        if (result == 0) Bought(ware);
        // A question whose price cannot be paid stays open.
        else if (result < 0 && TestGame.Boxes.Count > 0) _game.Cancel();
    }

    void Bought(Ware ware)
    {
        Book(ware.Item, 1);
        Book(-ware.Price);
    }

    void Bank() => ResultOf("Bank", PacketCode.WAREHOUSE_MONEY_TRANSACTION, () => OutPacket.Create(PacketCode.WAREHOUSE_MONEY_TRANSACTION)
        .AddUInt8((byte)_random.Next(3)).AddInt64(_random.Next(5) == 0 ? _game.Player.Purse.Coins : _random.Next(-500, 30_000)).Send());

    void Trade()
    {
        // Merchants pay little. Without new coins the player would soon be refused everything.
        _game.Command("coins 9000");
        Book(9000);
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
        // Of twelve trades one ends by a restart and one by a cut link, and the player closes three. The others are left to their end.
        var way = _random.Next(12);
        if (way < 2)
        {
            (way == 0 ? (Action)Restart : CutOff)();
            _seen.Add("Trade cut");
        }
        else if (ResultOf("Trade", PacketCode.TRADE_CLOSE, way < 5 ? window.Hide : () => _game.Step(1.5)) == 1)
        {
            given.ForEach(item => Book(item, -1));
            got.ForEach(item => Book(item, 1));
            Book(coins);
        }
        Assert.False(UIWindow.IsWindowOpen(WindowId.Trade));
    }

    /// <summary>Breaks the link while the request to move an item is on its way. Either the request is lost, or only its answer.</summary>
    void CutOff()
    {
        var server = _game.Player.Server;
        var isAnswerLost = _random.Next(2) == 0;
        server.IsSilent = isAnswerLost;
        server.HangsUpAt = isAnswerLost ? null : PacketCode.STORAGE_ITEM_MOVE;
        Move();
        _game.Step();
        server.IsSilent = false;
        server.HangsUpAt = null;
        if (_game.Realm.Players.Any()) _game.CutLink();
        _game.ComeBack();
        Visit();
    }

    void Restart()
    {
        _game.Restart();
        _seen.Add("Restart");
        Visit();
    }

    void Visit()
    {
        while (UIWindow.IsWindowOpen()) _game.Strike(Key.Escape);
        _game.TalkTo(_random.Next(3) == 0 ? SMITH : APOTHECARY);
        if (_random.Next(5) > 0) CallKeeper();
    }

    /// <summary>Brings the keeper of the warehouse over, so that both the merchant and the warehouse are within reach.</summary>
    void CallKeeper() => _game.Realm.World.Put(
        _game.Realm.World.Beings.OfType<Creature>().Single(static one => one.Id == KEEPER), _game.Player.Person!.Place + new Vector2(4, 4));
}
