using System.Numerics;
using System.Text.Json;
using System.Text.Json.Serialization;
using Talveria.Client.Items;
using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>A character of an account, played or not.</summary>
public sealed class Character(uint id, string name, CharacterClassData classData) : Keeper
{
    public const int CLASSES = 14;

    internal static readonly Caption[] ClassNames =
    [
        T("Wizard"), T("Knight"), T("Archer"), T("Spellblade"), T("Lord"), T("Summoner"),
        T("Brawler"), T("Lancer"), T("Runecaster"), T("Duelist"), T("Gunner"), T("Lightkeeper"), T("Stargazer"), T("Mirror Knight"),
    ];

    public uint Id { get; } = id;
    public string Name { get; set; } = name;
    public CharacterClassData ClassData { get; set; } = classData;
    public int Level { get; set; } = 1;

    /// <summary>Stats without bonuses, indexed by <see cref="CharacterStats"/>.</summary>
    public int[] Stats { get; set; } = [20, 20, 20, 20, 0];
    public int Points { get; set; }
    public long Experience { get; set; }

    /// <summary>The equipment that other players see.</summary>
    public List<Worn> Equipment { get; init; } = [];
    public Worn? Mount { get; set; }
    public HashSet<ushort> Buffs { get; init; } = [];

    /// <summary>Temporary buffs. They continue after a warp, but are not saved.</summary>
    [JsonIgnore] public Dictionary<ushort, TemporaryBuff> TemporaryBuffs { get; } = [];
    public byte PKLevel { get; set; } = PKLevelType.COMMON;

    /// <summary>When a deleted character is removed for good, in the realm's time; 0 if it is not deleted.</summary>
    public double GoneAt { get; set; }

    public ushort World { get; set; }
    public float X { get; set; }
    public float Y { get; set; }
    public float Direction { get; set; }

    /// <summary>The connection that plays the character; null if there is none.</summary>
    [JsonIgnore] public Session? Player { get; internal set; }
    [JsonIgnore] public Bags Bags => field ??= new(this);
    [JsonIgnore] public Purse Purse => field ??= new(this);

    /// <summary>Whether the character has received its first items.</summary>
    [JsonInclude] internal bool HasBegun { get; set; }
    [JsonInclude] internal Dictionary<ushort, long> Amounts { get; set; } = [];
    [JsonInclude] internal Dictionary<StorageType, int> Expansions { get; set; } = [];

    /// <summary>The character's items as they are saved.</summary>
    [JsonInclude]
    List<Belonging>? Belongings
    {
        get => [.. Bags.Things.Select(static entry => new Belonging(entry.Key.Storage, entry.Key.Slot, entry.Value))];
        set
        {
            foreach (var saved in value ?? [])
            {
                Bags.Things[new(saved.Storage, saved.Slot)] = saved.Thing!;
                // Saves in the old format have no HasBegun.
                HasBegun |= saved.IsOld;
            }
        }
    }

    public void SetEntryPlace(Map map, Vector2 place, float direction)
    {
        World = map.Number;
        X = place.X;
        Y = place.Y;
        Direction = direction;
    }

    private protected override void ReportLoss(string subject)
    {
        base.ReportLoss(subject);
        Player?.Tell(T("Some of what was saved could not be read: {0}.", subject));
    }

    /// <summary>Changes the visible item in a slot, and shows it to all players nearby; null empties the slot.</summary>
    internal void SetVisibleItem(byte slot, Worn? piece)
    {
        var isShown = piece is null ? !Equipment.Exists(worn => worn.Slot == slot) : Equipment.Contains(piece.Value);
        if (isShown) return;
        Equipment.RemoveAll(worn => worn.Slot == slot);
        if (piece is not null) Equipment.Add(piece.Value);
        if (slot == EquipmentType.MOUNT) SetMount(piece);
        if (Player?.Server.Realm.World is not { } world) return;
        // The first bool would mean a complete ancient set.
        if (piece is null) world.SendToViewers(Player, PacketCode.EQUIPMENT_ITEM_REMOVE, packet => packet.AddBool(false).AddUInt8(slot));
        else world.SendToViewers(Player, PacketCode.EQUIPMENT_ITEM_UPDATE, packet => packet.AddBool(false).AddEquipment(piece.Value));
        Player.Send(PacketCode.UI_EQUIPMENT, packet =>
        {
            // The number of changed slots, and whether the slot is filled
            packet.AddUInt8(1).AddBool(piece is not null);
            if (piece is null) packet.AddUInt8(slot);
            else packet.AddEquipment(piece.Value);
        });
    }

    /// <summary>Changes the mount, and shows it to all players nearby; null dismounts.</summary>
    internal void SetMount(Worn? mount)
    {
        Mount = mount;
        if (Player?.Person is not { } person) return;
        person.Mount = mount;
        Player.Server.Realm.World.SendToViewers(person, PacketCode.MOUNT_VIEWPORT, packet =>
        {
            packet.AddBool(mount is not null);
            if (mount is not null) packet.AddEquipment(mount.Value);
        });
    }
}

/// <summary>A saved item and its slot. The private members read the old format, which had only an id, a level, a count and a colour.</summary>
sealed record Belonging(StorageType Storage, byte Slot, Thing? Thing = null) : IJsonOnDeserialized
{
    public Thing? Thing { get; private set; } = Thing;
    public bool IsOld => Item is not null;

    [JsonInclude, JsonIgnore(Condition = JsonIgnoreCondition.WhenWriting)] ushort? Item { get; init; }
    [JsonInclude, JsonIgnore(Condition = JsonIgnoreCondition.WhenWriting)] byte Level { get; init; }
    [JsonInclude, JsonIgnore(Condition = JsonIgnoreCondition.WhenWriting)] int Count { get; init; } = 1;
    [JsonInclude, JsonIgnore(Condition = JsonIgnoreCondition.WhenWriting)] Color? Rarity { get; init; }

    void IJsonOnDeserialized.OnDeserialized() =>
        Thing ??= new(Item ?? throw new JsonException(), Count) { Level = Level, NameColor = Rarity, FrameColor = Rarity };
}
