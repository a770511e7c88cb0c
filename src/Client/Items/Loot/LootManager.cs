using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.Map;
using Talveria.Client.World;

namespace Talveria.Client.Items;

/// <summary>An item on the ground.</summary>
/// <param name="State">0 for an item that was there before. Any other value means that it drops now, with an animation and a sound.</param>
/// <param name="VFXFlags">Bits such as <see cref="HIGHLIGHT"/>.</param>
public sealed record LootData(uint Index, float X, float Y, byte State, Item Item, byte VFXFlags)
{
    public const byte HIGHLIGHT = 1, PARTICLES = 2;

    public Vector3 Position { get; } = WorldManager.GetHeight(X, Y);
    public LootObject? LootObject => Body.Node.NullIfDestroyed()?.Get<LootObject>();

    internal SpawnedObject Body { get; } = new();
}

/// <summary>The items on the ground around the player's character, and the requests to pick them up.</summary>
public static class LootManager
{
    /// <summary>Seconds until the next attempt after an unanswered request, or with a full inventory.</summary>
    const double RETRY_DELAY = 5;

    /// <summary>Seconds until auto hunt searches again for a path to an item that it could not reach.</summary>
    const double PATH_RETRY_DELAY = 1;

    /// <summary>The distance in cells at which a clicked item is picked up without walking.</summary>
    const float REACH = 1;

    /// <summary>The range of <see cref="LootClosestItem"/> in cells.</summary>
    const float CLOSE_RANGE = 2;

    /// <summary>The results of a pick-up request. Other results, such as an item that is gone, show no message.</summary>
    const byte TAKEN = 0, NOT_YOURS = 2, TOO_FAR = 3, NO_ROOM = 4;

    static readonly Caption s_noRoomText = T(1322, "Your bag is full.");
    static readonly SortedList<uint, LootData> s_items = [];

    /// <summary>Items within reach that were clicked while another request was pending.</summary>
    static readonly Queue<uint> s_queued = [];

    /// <summary>Recently requested items. Auto hunt skips them for longer than a request can wait, so that it also tries the others.</summary>
    static readonly TemporarySet<uint> s_requested = new(2 * RETRY_DELAY);
    static readonly AwaitedAnswers s_answers = new(RETRY_DELAY);
    static double s_nextAutoLoot, s_nextFullMessage;

    /// <summary>All items on the ground, sorted by index.</summary>
    public static IList<LootData> ItemList => s_items.Values;

    public static bool IsDisplayItemName { get; private set; } = true;

    /// <summary>Whether a notification is shown for received coins too.</summary>
    public static bool IsDisplayZen { get; private set; } = true;

    /// <summary>Whether no pick-up request is pending.</summary>
    public static bool IsLootAvailable => s_answers.Count == 0;

    public static Signal<LootData> LootAddEvent { get; } = new();

    /// <summary>No item has this index any more. Also raised if none had it before.</summary>
    public static Signal<uint> LootRemoveEvent { get; } = new();

    [RunAtStart]
    static void Init()
    {
        Template.Register<LootObject>();
        PacketReceiver.RegisterHandler(PacketCode.VIEWPORT_ITEM, HandleViewportAdd);
        PacketReceiver.RegisterHandler(PacketCode.ITEM_LOOT, HandleLoot);
        ViewportManager.OnRemoveLoot.AddPermanentListener(RemoveLoot);
        ViewportManager.OnRemoveAllLoot.AddPermanentListener(RemoveAllLoot);
        NetworkManager.OnDisconnect.AddPermanentListener(RemoveAllLoot);
        SceneLoader.OnLoadScene.AddPermanentListener(static _ => Clear());
        GameplaySettings.OnItemNameState.AddPermanentListener(UpdateDisplayNameStatus);
        GameplaySettings.OnZenLootDisplay.AddPermanentListener(static value => IsDisplayZen = value);
        Game.OnRestart(static () =>
        {
            s_items.Clear();
            s_queued.Clear();
            s_requested.Clear();
            s_answers.Clear();
            s_nextAutoLoot = 0;
            s_nextFullMessage = 0;
            IsDisplayItemName = true;
            IsDisplayZen = true;
        });
    }

    public static LootData? GetLootData(uint index) => s_items.GetValueOrDefault(index);
    public static bool IsLoot(uint index) => s_items.ContainsKey(index);
    public static int GetLootAmount() => s_items.Count;

    public static void UpdateDisplayNameStatus(bool value)
    {
        if (value == IsDisplayItemName) return;
        IsDisplayItemName = value;
        foreach (var loot in ItemList) loot.LootObject?.SetDisplayName();
    }

    // Adding and removing

    static void HandleViewportAdd(InPacket packet)
    {
        if (!SceneLoader.IsGameplay) return;
        var loot = new LootData(
            Index: packet.GetUInt32(), X: packet.GetFloat(), Y: packet.GetFloat(),
            State: packet.GetUInt8(), Item: packet.GetItem(), VFXFlags: packet.GetUInt8());
        var isZen = loot.Item.Id == Item.Zen;
        // The server may have used this index for another item before.
        RemoveLoot(loot.Index);
        AddLoot(loot);
        loot.Body.Load(AssetBundleID.LOOT, isZen ? "LootZen" : "LootObject", new AsyncData { Position = loot.Position }, body =>
        {
            if (body.Get<LootObject>() is { } shown) shown.SetData(loot);
            else loot.Body.Clear();
        });
        if (loot.State == 0) return;
        AudioManager.PlayClip(DropSoundOf(loot.Item));
    }

    static string DropSoundOf(Item item)
    {
        if (item.Kind2 is ItemKind2.JEWEL or ItemKind2.JEWEL_BUNDLE or ItemKind2.JEWEL_SPECIAL) return "Jewel";
        return item.Id == Item.Zen ? "DropZen" : "DropItem";
    }

    static void AddLoot(LootData data)
    {
        s_items.Add(data.Index, data);
        LootAddEvent.Invoke(data);
    }

    public static void RemoveLoot(uint index)
    {
        if (s_items.Remove(index, out var loot))
        {
            // The node returns to its pool and may show another item at once, so the character must not keep walking to it.
            if (loot.Body.Node is { } body && AutoAttackProc.Instance.FollowingTarget == body) AutoAttackProc.EndFollowing();
            loot.Body.Clear();
        }
        LootRemoveEvent.Invoke(index);
    }

    public static void RemoveAllLoot()
    {
        foreach (var index in s_items.Keys.ToArray()) RemoveLoot(index);
    }

    /// <summary>Removes all items without a signal, because the windows that listen are closed with the scene.</summary>
    static void Clear()
    {
        foreach (var loot in ItemList) loot.Body.Clear();
        s_items.Clear();
    }

    // Picking up

    /// <summary>Requests an item or walks to it. Returns false if it does neither.</summary>
    /// <param name="checkDistance">Whether to walk if the item is out of reach.</param>
    public static bool Loot(uint index, bool checkDistance)
    {
        if (checkDistance)
        {
            if (GetLootData(index) is not { } loot || ViewportManager.Me is null) return false;
            if (!IsInReach(loot)) return WalkTo(loot);
            // Answers send the queued clicks. Clicks that are left without a pending request follow one that was never answered.
            if (IsLootAvailable) s_queued.Clear();
            else if (!s_queued.Contains(index)) s_queued.Enqueue(index);
        }
        if (!IsLootAvailable) return false;
        s_answers.Add();
        s_requested.Add(index);
        OutPacket.Create(PacketCode.ITEM_LOOT).AddUInt32(index).Send();
        return true;
    }

    static bool IsInReach(LootData loot) =>
        ViewportManager.Me is { } me && WorldData.DistanceFloor(me.Position, loot.Position) <= WorldManager.ExtendReach(loot.Position, REACH);

    static bool WalkTo(LootData loot)
    {
        if (loot.Body.Node is not { } body) return false;
        if (AutoAttackProc.Instance.FollowingTarget != body) AutoAttackProc.BeingFollowItem(body, () => Loot(loot.Index, checkDistance: true));
        return true;
    }

    /// <summary>Requests the first item in range, by index. No control calls it yet, only a test.</summary>
    public static void LootClosestItem()
    {
        if (ViewportManager.Me is not { } me) return;
        var near = ItemList.FirstOrDefault(loot => WorldData.DistanceFloor(me.Position, loot.Position) <= CLOSE_RANGE);
        if (near is not null) Loot(near.Index, checkDistance: false);
    }

    /// <summary>One step of auto hunt: requests or approaches the first item that is wanted, fits and can be reached; false if there is none.</summary>
    /// <param name="isLootable">Called with the item and its coordinates.</param>
    public static bool AutoLoot(Func<Item, float, float, bool> isLootable)
    {
        if (!IsLootAvailable || Game.Clock.Now < s_nextAutoLoot) return false;
        var lacksRoom = false;
        var lacksPath = false;
        for (var i = 0; i < s_items.Count; i++)
        {
            var loot = s_items.GetValueAtIndex(i);
            if (s_requested.Contains(loot.Index) || !isLootable(loot.Item, loot.X, loot.Y)) continue;
            if (!HasRoomFor(loot.Item)) lacksRoom = true;
            else if (!HasPathTo(loot)) lacksPath = true;
            else if (Loot(loot.Index, checkDistance: true))
            {
                // Coins always fit, so auto hunt may never run out of items to pick up. The player must still hear of those left behind.
                if (lacksRoom) ReportFullInventory();
                return true;
            }
        }
        if (lacksPath) s_nextAutoLoot = Game.Clock.Now + PATH_RETRY_DELAY;
        if (!lacksRoom) return false;
        s_nextAutoLoot = Game.Clock.Now + RETRY_DELAY;
        ReportFullInventory();
        return false;
    }

    /// <summary>Reports a full inventory, but only every few seconds, because auto hunt repeats its attempts.</summary>
    static void ReportFullInventory()
    {
        if (Game.Clock.Now < s_nextFullMessage) return;
        s_nextFullMessage = Game.Clock.Now + RETRY_DELAY;
        Channels.ShowError(s_noRoomText);
    }

    static bool HasPathTo(LootData loot) =>
        IsInReach(loot) || ViewportManager.Me?.HasPathTo(loot.Position) == true;

    /// <summary>Whether an item fits into its storage. Currencies always do.</summary>
    public static bool HasRoomFor(Item item)
    {
        if (item.Id == Item.Zen || InventoryManager.Instance.IsCurrency(item.Id)) return true;
        return item.IsTovra ? TovraManager.Instance.CanAddItem(item) : InventoryManager.Instance.CanAddItem(item);
    }

    static void HandleLoot(InPacket packet)
    {
        s_answers.Take();
        if (!SceneLoader.IsGameplay) return;
        var result = packet.GetUInt8();
        switch (result)
        {
            case TAKEN:
                var index = packet.GetUInt32();
                if (GetLootData(index) is { } loot) AudioManager.PlayClip(loot.Item.Id == Item.Zen ? "DropZen" : "GetItem");
                RemoveLoot(index);
                break;
            case NOT_YOURS:
                // During auto hunt the player did not request this item, so no message is needed.
                if (!AutoAttack.IsAutoAttack) Channels.ShowError(T(1323, "This belongs to someone else for a moment longer."));
                break;
            case TOO_FAR:
                AutoAttack.TryShowError(T(1324, "You are too far away."));
                break;
            case NO_ROOM:
                AutoAttack.TryShowError(s_noRoomText);
                break;
        }
        while (IsLootAvailable && s_queued.TryDequeue(out var next))
            if (GetLootData(next) is { } queuedLoot && IsInReach(queuedLoot)) Loot(next, checkDistance: false);
    }
}
