using System.Numerics;
using static Talveria.Client.World.EquipmentChainedFlag;

namespace Talveria.Client.World;

/// <summary>The equipment slots. A unit wears those up to PET; its mount is separate.</summary>
public static class EquipmentType
{
    public const byte WEAPON_01 = 0;
    public const byte WEAPON_02 = 1;
    public const byte HELM = 2;
    public const byte ARMOR = 3;
    public const byte PANTS = 4;
    public const byte GLOVES = 5;
    public const byte BOOTS = 6;
    public const byte WINGS = 7;
    public const byte PET = 8;
    public const byte PENDANT = 9;
    public const byte RING_01 = 10;
    public const byte RING_02 = 11;
    public const byte MOUNT = 12;
    public const byte PENTAGRAM = 13;
    public const byte EARRING_R = 14;
    public const byte EARRING_L = 15;
}

/// <summary>The flags of an equipment record. Some describe the item, others mean that a field follows.</summary>
public static class EquipmentChainedFlag
{
    public const uint EXCELLENT = 0;
    public const uint ANCIENT = 1;
    public const uint TWO_HAND = 2;
    public const uint ADDITIVE = 3;
    public const uint KIND_1 = 4;
    public const uint KIND_2 = 5;
    public const uint KIND_3 = 6;
    public const uint ILLUSION = 7;
    public const uint LEVEL = 8;
    public const uint SHADER_COLOR = 9;
    public const uint POSITION = 10;
    public const uint ROTATION = 11;
    public const uint MODEL_NAME = 12;
    public const uint MODEL_SLOT = 13;
    public const uint VERSION = 14;
    public const uint SHOW_SKIN = 15;
    public const uint DARK_RAVEN = 16;
    public const uint HELD = 17;
}

/// <summary>A colour for one material of a model, or for all of them.</summary>
public readonly record struct EquipmentShaderData(byte R, byte G, byte B, byte MeshIndex)
{
    public const byte ALL_MESHES = 255;

    public static EquipmentShaderData Read(InPacket packet) =>
        new(packet.GetUInt8(), packet.GetUInt8(), packet.GetUInt8(), packet.GetUInt8());
}

/// <summary>The item in one equipment slot of a unit.</summary>
public sealed class EquipmentData
{
    public EquipmentData(InPacket packet)
    {
        SlotId = packet.GetUInt8();
        Id = packet.GetUInt16();
        Flags = packet.GetChainedFlags();

        if (HasFlag(LEVEL)) Level = packet.GetUInt8();
        if (HasFlag(KIND_1)) Kind1 = packet.GetUInt8();
        if (HasFlag(KIND_2)) Kind2 = packet.GetUInt8();
        if (HasFlag(KIND_3)) Kind3 = packet.GetUInt8();
        if (HasFlag(SHADER_COLOR)) ShaderData = packet.List(packet.GetUInt8(), EquipmentShaderData.Read);
        if (HasFlag(POSITION)) Position = packet.GetVector3();
        if (HasFlag(ROTATION)) Rotation = packet.GetVector3();
        if (HasFlag(MODEL_NAME)) ModelName = packet.GetString();
        else ModelName = HasFlag(MODEL_SLOT) ? $"{Id}_{SlotId}" : $"{Id}";
        if (HasFlag(VERSION)) Version = packet.GetUInt8();
        if (HasFlag(HELD)) Held = packet.GetBool();
    }

    public byte SlotId { get; }

    /// <summary>0xFFFF is an empty slot.</summary>
    public ushort Id { get; }

    public ChainedFlags Flags { get; }
    public byte Level { get; }

    // Three item categories. Only Kind2 affects how a unit holds the item.
    public int Kind1 { get; }

    /// <summary>One of <see cref="Items.ItemKind2"/>.</summary>
    public int Kind2 { get; }
    public int Kind3 { get; }
    public IReadOnlyList<EquipmentShaderData> ShaderData { get; } = [];

    // Position and rotation (in degrees) of the model; zero without their flags.
    public Vector3 Position { get; }
    public Vector3 Rotation { get; }

    public string ModelName { get; }
    public byte Version { get; } = 1;

    /// <summary>With the HELD flag: whether the weapon is always in the hand (true) or always sheathed (false).</summary>
    public bool Held { get; }

    public bool ShowSkin => HasFlag(SHOW_SKIN);
    public string Bundle => AssetBundleID.GetItemModelBundle(Version, ModelName);
    public string ItemPath => $"Items/V{Version}/";
    public string MountPath => $"Mounts/V{Version}/";
    public string TovraPath => $"Tovra/V{Version}/";

    public bool HasFlag(uint id) => Flags.HasId(id);

    /// <summary>Compares only level, flags and kinds.</summary>
    public bool Equals(EquipmentData? other) =>
        other != null && Level == other.Level && Flags.Equals(other.Flags)
        && (Kind1, Kind2, Kind3) == (other.Kind1, other.Kind2, other.Kind3);
}
