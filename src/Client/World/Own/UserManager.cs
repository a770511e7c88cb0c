namespace Talveria.Client.World;

/// <summary>The player's character in the world: its name, and where the server last put it.</summary>
public static partial class UserManager
{
    static UserManager()
    {
        SceneLoader.OnLoadScene.AddPermanentListener(static scene =>
        {
            if (scene is SceneID.CharacterSelect or SceneID.CharacterCreate) InitCharacter();
            InitAutomaticMove();
        });
        GameplaySettings.OnExperienceGainDisplay.AddPermanentListener(static value => IsDisplayExperience = value);
        Game.OnRestart(static () =>
        {
            IsDisplayExperience = true;
            InitCharacter();
            MapChangeTimestamp = 0;
            MovementSerial = 0;
            AutomaticMoveSerial = 0;
            IsLoadingWorld = false;
            s_pathMarks.Clear();
            s_refused.Clear();
            s_moved = null;
        });
    }

    [RunAtStart]
    static void Init()
    {
        PacketReceiver.RegisterHandler(PacketCode.CHARACTER_POWERS, HandlePowers);
        PacketReceiver.RegisterHandler(PacketCode.STORAGE_ITEMS, HandleStorageItems);
        PacketReceiver.RegisterHandler(PacketCode.STORAGE_ITEM_UPDATE, HandleStorageItemUpdate);
        PacketReceiver.RegisterHandler(PacketCode.STORAGE_ITEM_REMOVE, HandleStorageItemRemove);
        PacketReceiver.RegisterHandler(PacketCode.STORAGE_ITEM_MOVE, HandleStorageItemMove);
        PacketReceiver.RegisterHandler(PacketCode.RESPAWN, HandleRespawn);
        PacketReceiver.RegisterHandler(PacketCode.ITEM_USE, HandleItemUse);
        PacketReceiver.RegisterHandler(PacketCode.ITEM_DROP, HandleItemDrop);
        PacketReceiver.RegisterHandler(PacketCode.WARP, HandleWarp);
        PacketReceiver.RegisterHandler(PacketCode.EXPERIENCE, HandleExperience);
        PacketReceiver.RegisterHandler(PacketCode.ADD_EXPERIENCE, HandleAddExperience);
        PacketReceiver.RegisterHandler(PacketCode.ITEM_REPAIR, HandleItemRepair);
        PacketReceiver.RegisterHandler(PacketCode.ITEM_SPLIT, HandleItemSplit);
        PacketReceiver.RegisterHandler(PacketCode.VIEWPORT_LEVEL, HandleLevel);
        PacketReceiver.RegisterHandler(PacketCode.VIEWPORT_CLASS, HandleClass);
        PacketReceiver.RegisterHandler(PacketCode.CHANGE_NAME, HandleChangeName);
        PacketReceiver.RegisterHandler(PacketCode.UPDATE_NAME, HandleUpdateName);
        PacketReceiver.RegisterHandler(PacketCode.BROKEN_ITEM_RESTORE, HandleBrokenItemRestore);
        PacketReceiver.RegisterHandler(PacketCode.FIREWORKS, HandleFireworks);
        PacketReceiver.RegisterHandler(PacketCode.AUTOMATIC_MOVE, HandleAutomaticMove);
        PacketReceiver.RegisterHandler(PacketCode.JOB_QUEST_COMPLETE, HandleJobQuestComplete);
        PacketReceiver.RegisterHandler(PacketCode.ITEM_MULTIUSE, HandleItemUse);
    }

    /// <summary>Clears the data of the selected character.</summary>
    public static void InitCharacter()
    {
        ID = 0;
        Name = "";
        World = 0;
        X = 0;
        Y = 0;
        Direction = 0;
        Array.Clear(s_powers);
    }

    /// <summary>The index of the character's unit.</summary>
    public static uint Index => NetworkManager.UnitIndex;

    /// <summary>The id of the character in the account.</summary>
    public static uint ID { get; set; }

    public static string Name { get; set; } = "";
    public static ushort World { get; set; }

    /// <summary>The position on the map. Y is the z of the world.</summary>
    public static float X { get; set; }
    public static float Y { get; set; }
    public static float Direction { get; set; }

    /// <summary>The server's timestamp of the last warp. Sent with every step, so that the server can ignore those from before the warp.</summary>
    public static long MapChangeTimestamp { get; set; }

    /// <summary>True from a login or reconnect until the server is notified that the map has loaded.</summary>
    public static bool IsLoadingWorld { get; set; }

    /// <summary>Counts the steps that were sent.</summary>
    public static int MovementSerial { get; set; }

    /// <summary>Called when the server lets the character into the world, before the map is loaded.</summary>
    public static void EnterWorld(WorldEntry entry)
    {
        NotePlace(entry);
        MovementSerial = 0;
        IsLoadingWorld = true;
    }

    static void NotePlace(WorldEntry entry)
    {
        World = entry.World;
        X = entry.X;
        Y = entry.Y;
        Direction = entry.Direction;
        MapChangeTimestamp = entry.Stamp;
    }

    /// <summary>Whether the chat shows gained experience.</summary>
    public static bool IsDisplayExperience { get; private set; } = true;

    /// <summary>The mount of the player's character.</summary>
    public static EquipmentData? GetMountEquipment() => ViewportManager.Me?.GetMountEquipment();

    /// <summary>The server has put the player's character somewhere else.</summary>
    public static Signal OnWorldTeleportEvent { get; } = new();

    /// <summary>The player's character has entered another cell.</summary>
    public static Signal OnChangeCoordinateEvent { get; } = new();

    /// <summary>The id of the walk that the server has started; 0 for none.</summary>
    public static long AutomaticMoveSerial { get; private set; }
}
