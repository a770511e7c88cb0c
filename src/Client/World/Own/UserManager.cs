namespace Talveria.Client.World;

/// <summary>The own character in the world: who it is, and where the server last put it.</summary>
public static partial class UserManager
{
    static UserManager()
    {
        SceneLoader.OnLoadScene.Bind(static scene =>
        {
            if (scene is SceneID.CharacterSelect or SceneID.CharacterCreate) InitCharacter();
            InitAutomaticMove();
        });
        GameplaySettings.OnExperienceGainDisplay.Bind(static value => IsDisplayExperience = value);
        Game.OnRestart(static () =>
        {
            IsDisplayExperience = true;
            InitCharacter();
            (MapChangeTimestamp, MovementSerial, AutomaticMoveSerial) = (0, 0, 0);
            IsLoadingWorld = false;
            s_pathMarks.Clear();
        });
    }

    /// <summary>Wakes the state; from here on it hears of scenes.</summary>
    public static void Init() { }

    /// <summary>Forgets who is being played.</summary>
    public static void InitCharacter()
    {
        (ID, Name, World, X, Y, Direction) = (0, "", 0, 0, 0, 0);
        Array.Clear(s_powers);
    }

    /// <summary>The number of the own unit.</summary>
    public static uint Index => NetworkManager.UnitIndex;

    /// <summary>The number of the character in the account.</summary>
    public static uint ID { get; set; }

    public static string Name { get; set; } = "";
    public static ushort World { get; set; }

    /// <summary>The place on the map; y runs along the world's z.</summary>
    public static float X { get; set; }
    public static float Y { get; set; }
    public static float Direction { get; set; }

    /// <summary>Goes with every step, so that the server can tell those on the last map from those on this one.</summary>
    public static long MapChangeTimestamp { get; set; }

    /// <summary>The server waits to hear that the world stands.</summary>
    public static bool IsLoadingWorld { get; set; }

    /// <summary>Counts the steps that were sent.</summary>
    public static int MovementSerial { get; set; }

    /// <summary>The server lets the character into the world; next comes the map.</summary>
    public static void Enter(WorldEntry entry)
    {
        (World, X, Y, Direction) = (entry.World, entry.X, entry.Y, entry.Direction);
        (MapChangeTimestamp, MovementSerial, IsLoadingWorld) = (entry.Stamp, 0, true);
    }

    /// <summary>The player wants to read how much experience he gains.</summary>
    public static bool IsDisplayExperience { get; private set; } = true;

    /// <summary>What the own character rides.</summary>
    public static EquipmentData? GetMountEquipment() => ViewportManager.Me?.GetMountEquipment();

    /// <summary>The own character was put somewhere else.</summary>
    public static Signal OnWorldTeleportEvent { get; } = new();

    /// <summary>The own character has come to another cell.</summary>
    public static Signal OnChangeCoordinateEvent { get; } = new();

    /// <summary>Names the walk on which the server leads the own character; 0 for none.</summary>
    public static long AutomaticMoveSerial { get; private set; }
}
