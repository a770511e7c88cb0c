namespace Talveria.Client.World;

/// <summary>The level, stats and potion bar of the player's character. Every scene change clears them, and the server sends them again.</summary>
public static partial class CharacterManager
{
    static readonly List<int> s_allowedClasses = [];

    static CharacterManager()
    {
        GameplaySettings.OnMovementType.AddPermanentListener(SetMovementType);
        SceneLoader.OnLoadScene.AddPermanentListener(static scene =>
        {
            if (scene is SceneID.CharacterSelect or SceneID.CharacterCreate) ClassData = default;
            Clear();
        });
        Game.OnRestart(static () =>
        {
            ClassData = default;
            MovementType = 0;
            AttackSpeed = 0;
            s_allowedClasses.Clear();
            Clear();
        });
        Clear();
    }

    [RunAtStart]
    static void Init()
    {
        PacketReceiver.RegisterHandler(PacketCode.POTION_BIND, HandlePotionBind);
        PacketReceiver.RegisterHandler(PacketCode.CHARACTER_POINTS, HandlePoints);
        PacketReceiver.RegisterHandler(PacketCode.CHARACTER_STATS, HandleStats);
        PacketReceiver.RegisterHandler(PacketCode.CHARACTER_DETAILED_STATS, HandleDetailedStats);
        PacketReceiver.RegisterHandler(PacketCode.CHARACTER_ELEMENTAL_STATS, HandleElementalStats);
        PacketReceiver.RegisterHandler(PacketCode.MESSAGE_ID, HandleMessageID);
        PacketReceiver.RegisterHandler(PacketCode.STAT_FRUIT_DATA, HandleFruitData);
        PacketReceiver.RegisterHandler(PacketCode.STAT_FRUIT, HandleFruitUse);
        PacketReceiver.RegisterHandler(PacketCode.STAT_TRANSFER_DATA, HandleStatTransfer);
        PacketReceiver.RegisterHandler(PacketCode.WORLD_SPOT, HandleWorldSpot);
        PacketReceiver.RegisterHandler(PacketCode.ATTACK_SPEED, HandleAttackSpeed);
        PacketReceiver.RegisterHandler(PacketCode.RESET_DATA, HandleResetData);
        PacketReceiver.RegisterHandler(PacketCode.CHARACTER_CREATE_LIST, HandleCharacterCreateList);
        PacketReceiver.RegisterHandler(PacketCode.CHARACTER_STATS_LIST, HandleStatsList);
    }

    public static CharacterClassData ClassData { get; set; }

    /// <summary>-1 until the server has sent it.</summary>
    public static int Level { get; private set; }

    /// <summary>The number of rebirths.</summary>
    public static int Resets { get; private set; }

    /// <summary>One of <see cref="Movement"/>.</summary>
    public static int MovementType { get; private set; }
    public static int AttackSpeed { get; private set; }

    /// <summary>True during the teleport skill, when the player cannot move the character.</summary>
    public static bool IsTeleporting { get; set; }

    public static Signal<int> OnUpdateLevel { get; } = new();
    public static Signal UpdateResetsEvent { get; } = new();

    /// <summary>The ids of the classes in which players can create characters.</summary>
    public static IReadOnlyList<int> AllowedClasses => s_allowedClasses;
    public static bool IsClassAllowed(int classId) => s_allowedClasses.Contains(classId);

    /// <summary>Whether the character has reached this tier of its class.</summary>
    public static bool IsChangeUP(int tier) => ClassData.ChangeUp >= tier;

    public static void SetMovementType(int value)
    {
        MovementType = value;
        StickController.SetState(value == Movement.STICK);
    }

    internal static void UpdateLevel(int level)
    {
        Level = level;
        OnUpdateLevel.Invoke(level);
        Channels.SkillBindState.Invoke();
    }

    static void HandleAttackSpeed(InPacket packet) => AttackSpeed = packet.GetInt32();

    static void HandleResetData(InPacket packet)
    {
        Resets = packet.GetInt32();
        UpdateResetsEvent.Invoke();
    }

    static void HandleCharacterCreateList(InPacket packet)
    {
        s_allowedClasses.Clear();
        s_allowedClasses.AddRange(packet.List(packet.GetUInt8(), static p => (int)p.GetUInt8()));
    }

    /// <summary>Shows one of the client's own messages, chosen by the server.</summary>
    static void HandleMessageID(InPacket packet)
    {
        // The first field is unused.
        packet.Skip(sizeof(byte));
        var kind = packet.GetUInt32();
        var color = MyUtil.ToColor(packet.GetUInt32());
        var text = kind switch
        {
            0 => T(879, Phrase.BagFull),
            1 => T(880, "The market has closed."),
            2 => T(881, Phrase.TooFar),
            3 => T(882, "Your weapon is nearly worn out."),
            4 => T(929, "The gates of the event are open."),
            5 => T(930, "Your letter has been sent."),
            6 => T(931, "Your letter could not be sent."),
            7 => T(1180, "Your pet is tired."),
            8 => T(1358, "Your ammunition is running out."),
            _ => default,
        };
        // Messages about mail are added to the whispers.
        if (kind is 5 or 6) Channels.WhisperNotice.Invoke(text, color);
        else if (!text.IsEmpty) Channels.EventMessage.Invoke(text, color);
    }

    /// <summary>Clears everything except the class, movement type, attack speed and allowed classes.</summary>
    static void Clear()
    {
        Level = -1;
        Resets = 0;
        IsTeleporting = false;
        ClearStats();
        ClearPotionBinds();
        ClearWorldSpots();
    }
}
