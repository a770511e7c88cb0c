namespace Talveria.Client.Map;

/// <param name="Type">The number of the model. A gate of type 0 cannot be used.</param>
/// <param name="Y">The world's z.</param>
/// <param name="Distance">The greatest distance in cells from which the gate can be used.</param>
public readonly record struct GateData(ushort Id, string Name, byte Type, byte Flag, float X, float Y, float Direction, byte Distance)
{
    /// <summary>Whether the gate is used by coming near, without a click.</summary>
    public bool IsAutomatic => (Flag & 1) != 0;

    internal static GateData Read(InPacket packet) => new(
        Id: packet.GetUInt16(), Name: packet.GetString(), Type: packet.GetUInt8(), Flag: packet.GetUInt8(),
        X: packet.GetFloat(), Y: packet.GetFloat(), Direction: packet.GetFloat(), Distance: packet.GetUInt8());
}

/// <summary>The gates of the current map. The server sends them, and moves characters that use one.</summary>
public static class GateManager
{
    // The results of GATE_USE that need a message
    const byte REFUSED = 1, NOT_NOW = 2, LOW_LEVEL = 3, NEEDS_QUEST = 4;

    static readonly SortedList<ushort, GateData> s_gateData = [];
    static readonly List<GateObject> s_gates = [];
    static readonly AwaitedAnswers s_answers = new();

    static GateManager() => Game.OnRestart(() =>
    {
        s_gateData.Clear();
        s_gates.Clear();
        s_answers.Clear();
    });

    [RunAtStart]
    static void Init()
    {
        // Otherwise, the next character would see these gates until the server sends those of its own map.
        SceneLoader.OnLoadScene.AddPermanentListener(static scene => { if (scene != SceneID.Gameplay) s_gateData.Clear(); });
        PacketReceiver.RegisterHandler(PacketCode.GATE_USE, HandleUse);
        PacketReceiver.RegisterHandler(PacketCode.GATE_LIST, HandleList);
    }

    public static IList<GateData> Gates => s_gateData.Values;
    public static GateData? GetGateData(ushort id) => s_gateData.TryGetValue(id, out var gate) ? gate : null;

    public static bool IsGateRequest => s_answers.Count > 0;

    static void HandleList(InPacket packet)
    {
        CleanGates();
        s_gateData.Clear();
        foreach (var gate in packet.List(packet.GetInt32(), GateData.Read)) s_gateData[gate.Id] = gate;
        MiniMapManager.RemoveGates();
        foreach (var gate in s_gateData.Values) MiniMapManager.AddGate(gate);
        // While a map is loading, WorldLoader creates the gates at the end.
        if (!WorldManager.IsLoading) GenerateGates();
    }

    internal static void GenerateGates()
    {
        CleanGates();
        var world = WorldManager.World;
        foreach (var gate in s_gateData.Values)
            RCManagerAsync.LoadSceneObjectAsset(AssetBundleID.GATES, $"Gate_{gate.Type}",
                new AsyncData { Position = WorldManager.GetHeight(gate.X, gate.Y) }, node => Place(node, gate, world));
    }

    static void Place(Node? node, GateData gate, ushort world)
    {
        if (node is null) return;
        // The map or the list may have changed while the object was loading.
        if (world != WorldManager.World || GetGateData(gate.Id) != gate || s_gates.Exists(placed => placed.ID == gate.Id))
        {
            PoolManager.Despawn(node);
            return;
        }
        node.Position = WorldManager.GetHeight(gate.X, gate.Y);
        node.Yaw = gate.Direction;
        var placedGate = node.GetOrAdd<GateObject>();
        placedGate.Show(gate);
        s_gates.Add(placedGate);
    }

    public static void CleanGates()
    {
        foreach (var gate in s_gates) PoolManager.Despawn(gate.NullIfDestroyed());
        s_gates.Clear();
    }

    // Use

    /// <summary>Asks the player for confirmation. Returns the question, or null if the gate cannot be used now.</summary>
    public static PopUpData? OnClick(ushort id, Node? place = null)
    {
        if (IsGateRequest || GetGateData(id) is not { } gate) return null;
        var question = new PopUpData
        {
            TypePopUp = PopUpType.FULL,
            Title = T(445, "Gate"),
            Content = $"{T(443, "Travel to {0}?", gate.Name)}\n{T(444, "You will leave this place at once.")}",
            Accept = T(446, "Travel"),
            Cancel = T(447, "Stay"),
            DestroyOnSceneChange = true,
            Source = place,
            // The constant id keeps another click from opening a second box.
            InstanceId = int.MaxValue,
            OnAccept = () => Use(id),
        };
        PopUp.Show(question);
        return question;
    }

    /// <summary>Asks the server to move the character through a gate.</summary>
    public static void Use(ushort id)
    {
        if (IsGateRequest || GetGateData(id) is not { } gate) return;
        // By the rules of the game, a gate of type 0 also delays the next request, although it sends none.
        s_answers.Add();
        if (gate.Type != 0)
            OutPacket.Create(PacketCode.GATE_USE).AddUInt16(gate.Id).AddFloat(gate.X).AddFloat(gate.Y).AddFloat(gate.Direction).Send();
    }

    static void HandleUse(InPacket packet)
    {
        s_answers.Take();
        switch (packet.GetUInt8())
        {
            case REFUSED or NOT_NOW:
                Channels.ShowError(T(2440, "You cannot use this gate right now."));
                break;
            case LOW_LEVEL:
                PopUp.ShowNotification(T(2441, "You need level {0} to travel there.", packet.GetInt32()));
                break;
            case NEEDS_QUEST when DatabaseManager.GetJobQuestName(packet.GetUInt8()) is { Length: > 0 } quest:
                PopUp.ShowNotification(T(2442, "You must finish the quest \"{0}\" first.", quest));
                break;
        }
    }
}
