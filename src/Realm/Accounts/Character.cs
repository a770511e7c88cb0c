using System.Numerics;
using System.Text.Json;
using System.Text.Json.Serialization;
using Talveria.Client.Items;
using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>A character of an account, whether somebody plays it or not.</summary>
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

    /// <summary>The character's own points, by <see cref="CharacterStats"/>.</summary>
    public int[] Stats { get; set; } = [20, 20, 20, 20, 0];
    public int Points { get; set; }
    public long Experience { get; set; }

    /// <summary>What others see the character wear.</summary>
    public List<Worn> Equipment { get; init; } = [];
    public Worn? Mount { get; set; }
    public HashSet<ushort> Buffs { get; init; } = [];

    /// <summary>Buffs that end by themselves go along through gates, but are not saved.</summary>
    [JsonIgnore] public Dictionary<ushort, Spell> Spells { get; } = [];
    public byte PKLevel { get; set; } = PKLevelType.COMMON;

    /// <summary>When a character that was deleted is gone, by the realm's clock; 0 while it lives.</summary>
    public double GoneAt { get; set; }

    public ushort World { get; set; }
    public float X { get; set; }
    public float Y { get; set; }
    public float Direction { get; set; }

    /// <summary>Who plays the character just now, if anybody.</summary>
    [JsonIgnore] public Session? Player { get; internal set; }
    [JsonIgnore] public Bags Bags => field ??= new(this);
    [JsonIgnore] public Purse Purse => field ??= new(this);

    /// <summary>Whether the character has been given a beginner's things.</summary>
    [JsonInclude] internal bool HasBegun { get; set; }
    [JsonInclude] internal Dictionary<ushort, long> Amounts { get; set; } = [];
    [JsonInclude] internal Dictionary<StorageType, int> Expansions { get; set; } = [];

    /// <summary>The character's things as they are saved.</summary>
    [JsonInclude]
    List<Belonging>? Belongings
    {
        get => [.. Bags.Things.Select(static one => new Belonging(one.Key.Storage, one.Key.Slot, one.Value))];
        set
        {
            foreach (var one in value ?? [])
            {
                Bags.Things[new(one.Storage, one.Slot)] = one.Thing!;
                // The first saves lack HasBegun.
                HasBegun |= one.IsOld;
            }
        }
    }

    /// <summary>Says where the character will enter the world.</summary>
    public void Put(Map map, Vector2 place, float direction)
    {
        World = map.Number;
        X = place.X;
        Y = place.Y;
        Direction = direction;
    }

    private protected override void Lament(string loss)
    {
        base.Lament(loss);
        Player?.Tell(loss);
    }

    /// <summary>Shows everybody what the character wears in a slot from now on; null for nothing.</summary>
    internal void Dress(byte slot, Worn? piece)
    {
        var isShown = piece is null ? !Equipment.Exists(worn => worn.Slot == slot) : Equipment.Contains(piece.Value);
        if (isShown) return;
        Equipment.RemoveAll(worn => worn.Slot == slot);
        if (piece is not null) Equipment.Add(piece.Value);
        // A ridden mount is told in the slot of a pet, as by the command "ride". The game does not look at the slot.
        if (slot == EquipmentType.MOUNT) Ride(piece is { } mount ? mount with { Slot = EquipmentType.PET } : null);
        if (Player?.Server.Realm.World is not { } world) return;
        // The first bool would say that a whole ancient set is worn.
        if (piece is null) world.Tell(Player, PacketCode.EQUIPMENT_ITEM_REMOVE, packet => packet.AddBool(false).AddUInt8(slot));
        else world.Tell(Player, PacketCode.EQUIPMENT_ITEM_UPDATE, packet => packet.AddBool(false).AddEquipment(piece.Value));
        Player.Send(PacketCode.UI_EQUIPMENT, packet =>
        {
            // One slot has changed, and the bool says whether it holds anything.
            packet.AddUInt8(1).AddBool(piece is not null);
            if (piece is null) packet.AddUInt8(slot);
            else packet.AddEquipment(piece.Value);
        });
    }

    /// <summary>Mounts, or gets down, for all to see.</summary>
    internal void Ride(Worn? mount)
    {
        Mount = mount;
        if (Player?.Person is not { } person) return;
        person.Mount = mount;
        Player.Server.Realm.World.Tell(person, PacketCode.MOUNT_VIEWPORT, packet =>
        {
            packet.AddBool(mount is not null);
            if (mount is not null) packet.AddEquipment(mount.Value);
        });
    }
}

/// <summary>
/// A thing in its place. The first saves knew only the item, its level, its count and a colour, which the private members read.
/// </summary>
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
