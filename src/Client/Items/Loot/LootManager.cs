using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.Map;
using Talveria.Client.World;

namespace Talveria.Client.Items;

/// <summary>Something that lies on the ground.</summary>
/// <param name="State">0 for a thing that lay there before. Any other number means that it falls just now, which is seen and heard.</param>
/// <param name="VFXFlags">Bits such as <see cref="HIGHLIGHT"/>.</param>
public sealed record LootData(uint Index, float X, float Y, byte State, Item Item, byte VFXFlags)
{
    public const byte HIGHLIGHT = 1, PARTICLES = 2;

    public Vector3 Position { get; } = WorldManager.GetHeight(X, Y);
    public LootObject? LootObject => Body.Node.Live()?.Get<LootObject>();

    internal Spawned Body { get; } = new();
}

/// <summary>Knows what lies on the ground around the character, and picks it up.</summary>
public static class LootManager
{
    /// <summary>Seconds until the next try after a request without an answer, or with a full bag.</summary>
    const double PACE = 5;

    /// <summary>Seconds until the hunt seeks again for a way that was not there.</summary>
    const double SEARCH_PAUSE = 1;

    /// <summary>Cells from which a click picks a thing up without a step.</summary>
    const float REACH = 1;

    /// <summary>Cells from which <see cref="LootClosestItem"/> takes a thing.</summary>
    const float CLOSE = 2;

    /// <summary>The results of a request for a thing. The player hears nothing of any other, such as that the thing is gone.</summary>
    const byte TAKEN = 0, NOT_YOURS = 2, TOO_FAR = 3, NO_ROOM = 4;

    static readonly Caption s_noRoomText = T(1322, "Your bag is full.");
    static readonly SortedList<uint, LootData> s_items = [];

    /// <summary>Things at hand that were clicked while a request was on its way.</summary>
    static readonly Queue<uint> s_wished = [];

    /// <summary>What was asked for lately. The hunt leaves it out for longer than a request waits, so other things have their turn.</summary>
    static readonly LeftOut<uint> s_asked = new(2 * PACE);
    static readonly AwaitedAnswers s_answers = new(PACE);
    static double s_nextAutoLoot, s_nextComplaint;

    /// <summary>All that lies there, by rising index.</summary>
    public static IList<LootData> ItemList => s_items.Values;

    public static bool IsDisplayItemName { get; private set; } = true;

    /// <summary>Whether coins that were picked up are announced like any other thing.</summary>
    public static bool IsDisplayZen { get; private set; } = true;

    public static bool IsLootAvailable => s_answers.Count == 0;

    public static Signal<LootData> LootAddEvent { get; } = new();

    /// <summary>Nothing lies under this index, whether or not anything did before.</summary>
    public static Signal<uint> LootRemoveEvent { get; } = new();

    [Wakes]
    static void Init()
    {
        Template.Register<LootObject>();
        PacketReceiver.Claim(PacketCode.VIEWPORT_ITEM, HandleViewportAdd);
        PacketReceiver.Claim(PacketCode.ITEM_LOOT, HandleLoot);
        ViewportManager.OnRemoveLoot.Bind(RemoveLoot);
        ViewportManager.OnRemoveAllLoot.Bind(RemoveAllLoot);
        NetworkManager.OnDisconnect.Bind(RemoveAllLoot);
        SceneLoader.OnLoadScene.Bind(static _ => Clear());
        GameplaySettings.OnItemNameState.Bind(UpdateDisplayNameStatus);
        GameplaySettings.OnZenLootDisplay.Bind(static value => IsDisplayZen = value);
        Game.OnRestart(static () =>
        {
            s_items.Clear();
            s_wished.Clear();
            s_asked.Clear();
            s_answers.Clear();
            s_nextAutoLoot = 0;
            s_nextComplaint = 0;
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

    // Coming and going

    static void HandleViewportAdd(InPacket packet)
    {
        if (!SceneLoader.IsGameplay) return;
        var loot = new LootData(
            Index: packet.GetUInt32(), X: packet.GetFloat(), Y: packet.GetFloat(),
            State: packet.GetUInt8(), Item: packet.GetItem(), VFXFlags: packet.GetUInt8());
        var isZen = loot.Item.Id == Item.Zen;
        // The server may have given this index to another thing before.
        RemoveLoot(loot.Index);
        AddLoot(loot);
        loot.Body.Want(AssetBundleID.LOOT, isZen ? "LootZen" : "LootObject", new AsyncData { Position = loot.Position }, body =>
        {
            if (body.Get<LootObject>() is { } shown) shown.SetData(loot);
            else loot.Body.Clear();
        });
        if (loot.State == 0) return;
        AudioManager.PlayClip(SoundOfFall(loot.Item));
    }

    static string SoundOfFall(Item item)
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
            // The object on the ground is used again, perhaps at once for another thing, so the own character stops walking to it.
            if (loot.Body.Node is { } body && AutoAttackProc.Instance.FollowingTarget == body) AutoAttackProc.EndFollowing();
            loot.Body.Clear();
        }
        LootRemoveEvent.Invoke(index);
    }

    public static void RemoveAllLoot()
    {
        foreach (var index in s_items.Keys.ToArray()) RemoveLoot(index);
    }

    /// <summary>Forgets all without a signal, as the windows that listen end with the scene.</summary>
    static void Clear()
    {
        foreach (var loot in ItemList) loot.Body.Clear();
        s_items.Clear();
    }

    // Picking up

    /// <summary>Asks for a thing or walks to it; false when it does neither.</summary>
    /// <param name="checkDistance">Whether to walk if the thing is not at hand.</param>
    public static bool Loot(uint index, bool checkDistance)
    {
        if (checkDistance)
        {
            if (GetLootData(index) is not { } loot || ViewportManager.Me is null) return false;
            if (!IsAtHand(loot)) return WalkTo(loot);
            // Nothing is on its way: what waited for an answer that never came is forgotten.
            if (IsLootAvailable) s_wished.Clear();
            else if (!s_wished.Contains(index)) s_wished.Enqueue(index);
        }
        if (!IsLootAvailable) return false;
        s_answers.Add();
        s_asked.Add(index);
        OutPacket.Create(PacketCode.ITEM_LOOT).AddUInt32(index).Send();
        return true;
    }

    static bool IsAtHand(LootData loot) =>
        ViewportManager.Me is { } me && WorldData.DistanceFloor(me.Position, loot.Position) <= WorldManager.ReachOf(loot.Position, REACH);

    static bool WalkTo(LootData loot)
    {
        if (loot.Body.Node is not { } body) return false;
        if (AutoAttackProc.Instance.FollowingTarget != body) AutoAttackProc.BeingFollowItem(body, () => Loot(loot.Index, checkDistance: true));
        return true;
    }

    /// <summary>Asks for a thing near by, the first by index. Only a test calls it.</summary>
    public static void LootClosestItem()
    {
        if (ViewportManager.Me is not { } me) return;
        var near = ItemList.FirstOrDefault(loot => WorldData.DistanceFloor(me.Position, loot.Position) <= CLOSE);
        if (near is not null) Loot(near.Index, checkDistance: false);
    }

    /// <summary>A step of the hunt: goes for the first thing that is wanted, has room and can be reached. False when there is none.</summary>
    /// <param name="isLootable">Is asked with the item and its place.</param>
    public static bool AutoLoot(Func<Item, float, float, bool> isLootable)
    {
        if (!IsLootAvailable || Game.Clock.Now < s_nextAutoLoot) return false;
        var lacksRoom = false;
        var lacksWay = false;
        for (var i = 0; i < s_items.Count; i++)
        {
            var loot = s_items.GetValueAtIndex(i);
            if (s_asked.Contains(loot.Index) || !isLootable(loot.Item, loot.X, loot.Y)) continue;
            if (!HasRoomFor(loot.Item)) lacksRoom = true;
            else if (!HasWayTo(loot)) lacksWay = true;
            else if (Loot(loot.Index, checkDistance: true))
            {
                // Coins always have room, so the hunt may never run out of things to pick up. The player still learns that others are left behind.
                if (lacksRoom) TellOfNoRoom();
                return true;
            }
        }
        if (lacksWay) s_nextAutoLoot = Game.Clock.Now + SEARCH_PAUSE;
        if (!lacksRoom) return false;
        s_nextAutoLoot = Game.Clock.Now + PACE;
        TellOfNoRoom();
        return false;
    }

    /// <summary>Says that the bag is full, but only now and then, for the hunt asks in every frame.</summary>
    static void TellOfNoRoom()
    {
        if (Game.Clock.Now < s_nextComplaint) return;
        s_nextComplaint = Game.Clock.Now + PACE;
        Channels.Complain(s_noRoomText);
    }

    static bool HasWayTo(LootData loot) =>
        IsAtHand(loot) || ViewportManager.Me?.HasWayTo(loot.Position) == true;

    /// <summary>Whether there is room for an item. Currencies need none.</summary>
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
                // In an automatic hunt the player has not asked for the thing, and need not hear of it.
                if (!AutoAttack.IsAutoAttack) Channels.Complain(T(1323, "This belongs to someone else for a moment longer."));
                break;
            case TOO_FAR:
                AutoAttack.Complain(T(1324, "You are too far away."));
                break;
            case NO_ROOM:
                AutoAttack.Complain(s_noRoomText);
                break;
        }
        while (IsLootAvailable && s_wished.TryDequeue(out var next))
            if (GetLootData(next) is { } wished && IsAtHand(wished)) Loot(next, checkDistance: false);
    }
}
