using Talveria.Client.Items;
using Talveria.Client.Map;
using Talveria.Client.Social;
using Talveria.Client.World;

namespace Talveria.Client.Events;

/// <summary>The map's pearl beds (mining areas), and the one that the player inspects or mines. The server decides the outcomes.</summary>
public static class PandoraManager
{
    public const ushort NONE = ushort.MaxValue;

    /// <summary>The outcomes that remove an area. Any other number is its new stage.</summary>
    public const byte LAST_STAGE = 5, FAILED = 6, TAKEN = 7;

    /// <summary>Actions of the player's character that are sent to other players.</summary>
    internal const ushort ACTION_DIRECTION = 0, ACTION_MINING = 1;

    public sealed record Area(ushort Index, byte ID, float X, float Y) : PandoraData(Index, ID, X, Y)
    {
        public byte Stage { get; internal set; }

        /// <summary>True while the outcome of an attempt is pending, until a timeout.</summary>
        public bool IsBusy => PendingOutcomes.Count > 0;
        internal AwaitedAnswers PendingOutcomes { get; } = new(Request.TIMEOUT);
        public PandoraMiningArea? MiningArea => Model.Node.NullIfDestroyed()?.Get<PandoraMiningArea>();
        internal SpawnedObject Model { get; } = new();
    }

    static readonly Color s_successColor = new(255, 255, 133);
    static readonly Dictionary<ushort, Area> s_miningList = [];

    /// <summary>Opens the mining window.</summary>
    public static Signal PandoraDisplayEvent { get; } = new();

    /// <summary>Raised when the stage of an area has changed, or the area was replaced or removed.</summary>
    public static Signal<ushort> OnStatus { get; } = new();

    public static ushort CurrentMiningArea { get; private set; } = NONE;

    [RunAtStart]
    static void Init()
    {
        Template.Register<PandoraMiningArea>();
        PacketReceiver.RegisterHandler(PacketCode.MINING_ZONE, HandleZone);
        PacketReceiver.RegisterHandler(PacketCode.MINING_STATUS, HandleStatus);
        WardrobeManager.OnItemChangeEvent.AddPermanentListener(UpdateVisible);
        UserManager.OnChangeCoordinateEvent.AddPermanentListener(EndMining);
        ViewportManager.OnUnitDeath.AddPermanentListener(static unit => { if (unit.IsMe) EndMining(); });
        SceneLoader.OnLoadScene.AddPermanentListener(static _ => InitList());
        NetworkManager.OnDisconnect.AddPermanentListener(InitList);
        Game.OnRestart(static () =>
        {
            s_miningList.Clear();
            CurrentMiningArea = NONE;
        });
    }

    public static Area? GetData(ushort index) => s_miningList.GetValueOrDefault(index);
    public static bool IsMiningArea(ushort index) => s_miningList.ContainsKey(index);

    /// <summary>Whether the player holds a pickaxe with at least this durability.</summary>
    public static bool IsPickaxe(int value, bool notify)
    {
        if (WardrobeManager.Instance.GetItem(EquipmentType.WEAPON_01) is not { Id: Item.PandoraPickaxe } pickaxe) return false;
        if (value <= 0 || pickaxe.Durability >= value) return true;
        if (notify) PopUp.Show(T(1518, "Pearl bed"), T(2543, "Your pickaxe is too worn for the next stage. Repair it first."));
        return false;
    }

    static bool HoldsPickaxe => IsPickaxe(0, notify: false);

    // The areas

    static void HandleZone(InPacket packet)
    {
        var chosen = CurrentMiningArea;
        if (packet.GetBool())
        {
            InitList();
            while (!packet.IsEmpty()) CreateMiningArea(packet);
        }
        else CreateMiningArea(packet);
        // The current area was replaced or removed, so the mining window must reload its data or close.
        if (chosen != CurrentMiningArea) OnStatus.Invoke(chosen);
    }

    static void InitList()
    {
        EndMining();
        foreach (var index in s_miningList.Keys.ToArray()) RemoveMiningArea(index);
    }

    static void CreateMiningArea(InPacket packet)
    {
        var area = new Area(packet.GetUInt16(), ID: packet.GetUInt8(), X: packet.GetFloat(), Y: packet.GetFloat()) { Stage = packet.GetUInt8() };
        RemoveMiningArea(area.Index);
        s_miningList[area.Index] = area;
        MiniMapManager.AddMiningArea(area);
        area.Model.Load(AssetBundleID.EFFECT, $"MiningArea_{area.ID}", place: null, model =>
        {
            if (model.Get<PandoraMiningArea>() is not { } shown)
            {
                area.Model.Clear();
                return;
            }
            shown.Index = area.Index;
            // The ground height is known only now: the map may still have been loading when the packet came.
            model.Position = WorldManager.GetHeight(area.X, area.Y);
            shown.EndMining();
            shown.UpdateStage(area.Stage);
            shown.SetVisible(HoldsPickaxe);
        });
    }

    static void RemoveMiningArea(ushort index)
    {
        if (s_miningList.Remove(index, out var area)) area.Model.Clear();
        if (index == CurrentMiningArea) CurrentMiningArea = NONE;
        MiniMapManager.RemoveMiningArea(index);
    }

    static void UpdateVisible()
    {
        foreach (var area in s_miningList.Values) area.MiningArea?.SetVisible(HoldsPickaxe);
    }

    // Mining

    /// <summary>Opens the mining window and requests the area's data.</summary>
    public static void RequestData(ushort index)
    {
        if (Choose(index) is null) return;
        PandoraDisplayEvent.Invoke();
        SendDataRequest(index);
    }

    /// <summary>Requests an area's data. The area becomes the current one again if the server had replaced it.</summary>
    internal static void SendDataRequest(ushort index)
    {
        CurrentMiningArea = index;
        OutPacket.Create(PacketCode.MINING_DATA).AddUInt16(index).Send();
    }

    public static void Take()
    {
        if (CurrentMiningArea != NONE) OutPacket.Create(PacketCode.MINING_TAKE).AddUInt16(CurrentMiningArea).Send();
    }

    /// <summary>Begins an attempt on the current area.</summary>
    public static void Continue()
    {
        if (CurrentMiningArea == NONE || Choose(CurrentMiningArea) is not var (me, area)) return;
        me.PlayAnimation(CharacterAction.Mining, loop: false);
        area.BeginMining();
        ViewportManager.SendAction(ACTION_MINING, me.LootAtDirection, ViewportManager.NO_TARGET);
    }

    /// <summary>Makes an area the current one and turns the player's character towards it. Returns null if either is busy.</summary>
    static (WorldPlayer Me, PandoraMiningArea Area)? Choose(ushort index)
    {
        if (GetData(index) is not { IsBusy: false, MiningArea: { } area }) return null;
        if (ViewportManager.Me is not { } me || me.IsNonLoopAnimation()) return null;
        me.SetMoving(false);
        me.SetDirection(area.Node.Position, smooth: true);
        EndMining();
        CurrentMiningArea = index;
        return (me, area);
    }

    /// <summary>Cancels an attempt, without a packet to the server.</summary>
    public static void EndMining()
    {
        if (CurrentMiningArea == NONE) return;
        GetData(CurrentMiningArea)?.MiningArea?.EndMining();
        CurrentMiningArea = NONE;
    }

    /// <summary>Reports a complete attempt to the server, which answers with the outcome.</summary>
    internal static void SendEndMining(ushort index)
    {
        if (index != CurrentMiningArea || GetData(index) is not { IsBusy: false } area) return;
        CurrentMiningArea = NONE;
        area.PendingOutcomes.Add();
        OutPacket.Create(PacketCode.MINING_STATUS).AddUInt16(index).Send();
    }

    static void HandleStatus(InPacket packet)
    {
        var index = packet.GetUInt16();
        var stage = packet.GetUInt8();
        if (stage <= LAST_STAGE) Announce("Jewel", T(1525, "The clam opens wider: more pearls!"), s_successColor);
        if (stage == FAILED)
            Announce("MineFail", T(1526, "The clam snaps shut and sinks, with all that you had found."),
                ItemColorType.GetColor(ItemColorType.LOW_LEVEL));

        if (stage is LAST_STAGE or FAILED or TAKEN) RemoveMiningArea(index);
        else if (GetData(index) is { } area)
        {
            area.Stage = stage;
            area.PendingOutcomes.Clear();
            area.MiningArea?.UpdateStage(stage);
        }
        OnStatus.Invoke(index);

        static void Announce(string sound, string text, Color color)
        {
            AudioManager.PlayClip(new AudioEventData(sound, Force: true));
            ChatManager.Instance.AddMessage(ChatType.System, "", text, color);
        }
    }
}
