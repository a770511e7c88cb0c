using static Talveria.Client.Combat.SkillChainedId;

namespace Talveria.Client.Combat;

/// <summary>The properties that a skill may have. Some have no value.</summary>
public static class SkillChainedId
{
    public const uint LEARNED = 0;
    public const uint LEVEL = 1;
    public const uint UPGRADE_AVAILABLE = 2;
    public const uint DAMAGE = 3;
    public const uint MANA = 4;
    public const uint STAMINA = 5;

    /// <summary>In cells; 0 means unlimited.</summary>
    public const uint RANGE = 6;
    public const uint ELEMENTAL_ATTRIBUTE = 7;
    public const uint ELEMENTAL_IMPRINT = 8;

    /// <summary>In milliseconds.</summary>
    public const uint COOLDOWN = 9;
    public const uint REQUIRED_LEVEL = 10;
    public const uint REQUIRED_STRENGTH = 11;
    public const uint REQUIRED_AGILITY = 12;
    public const uint REQUIRED_VITALITY = 13;
    public const uint REQUIRED_ENERGY = 14;
    public const uint REQUIRED_LEADERSHIP = 15;
    public const uint REQUIRED_CHANGEUP = 16;
    public const uint BUFF_CHECK = 19;
    public const uint ATTACK_SPEED = 20;

    /// <summary>1 aims at the caster's own position.</summary>
    public const uint TARGET_AREA = 21;

    /// <summary>One of <see cref="SkillTargetType"/>.</summary>
    public const uint TARGET_TYPE = 22;

    /// <summary>0 is an attack, 1 a buff. Other types only affect <see cref="Skill.IsPeaceful"/> and <see cref="Skill.IsAutoHuntAttack"/>.</summary>
    public const uint TYPE = 23;
    public const uint BUFF_ID = 24;
    public const uint EQUIPMENT = 25;

    /// <summary>The server refuses the skill for now, usually because of the equipment.</summary>
    public const uint DISABLED = 26;

    /// <summary>The ammunition for the skill is not equipped.</summary>
    public const uint AMMUNITION_REQUIRED = 27;
    public const uint BUFF_REQUIRED = 28;
    public const uint MOVE_TO_POSITION = 29;
    public const uint MOVE_TO_TARGET = 30;
    public const uint BUFF_GROUP_ID = 31;
}

/// <summary>What a skill is aimed at.</summary>
public static class SkillTargetType
{
    public const byte SINGLE = 0;
    public const byte LOCATION = 1;
    public const byte NONE = 2;
    public const byte ALLY = 3;
    public const byte TARGET_BUFF = 4;
}

/// <summary>A skill as sent by the server: properties by <see cref="SkillChainedId"/>, and requirements.</summary>
public sealed partial class Skill
{
    /// <summary>The element of skills that use the character's own.</summary>
    public const byte CHARACTER_ELEMENT = 6;

    readonly ChainedFlags _flags;
    readonly Dictionary<uint, int> _flagsValues = [];
    readonly List<SkillEquipmentRequirementGroup> _allowedEquipment = [];
    readonly List<SkillEquipmentRequirementGroup> _deniedEquipment = [];
    readonly List<ushort> _allowedBuff = [];
    readonly List<ushort> _deniedBuff = [];

    public Skill() => _flags = new();

    /// <summary>A skill with only an ID.</summary>
    public Skill(ushort id) : this() => Id = id;

    public Skill(ushort id, InPacket packet)
    {
        Id = id;
        _flags = packet.GetChainedFlags();

        // The packet holds the values in this order, not by ID.
        Read(p => p.GetUInt8(), LEVEL);
        Read(p => p.GetInt32(), DAMAGE, MANA, STAMINA, RANGE);
        Read(p => p.GetUInt8(), ELEMENTAL_ATTRIBUTE);
        Read(p => p.GetInt32(), ELEMENTAL_IMPRINT, COOLDOWN, ATTACK_SPEED, REQUIRED_LEVEL,
            REQUIRED_STRENGTH, REQUIRED_AGILITY, REQUIRED_VITALITY, REQUIRED_ENERGY, REQUIRED_LEADERSHIP);
        Read(p => p.GetUInt8(), REQUIRED_CHANGEUP, TARGET_AREA, TARGET_TYPE, TYPE);
        Read(p => p.GetUInt16(), BUFF_ID);
        if (HasChainedId(EQUIPMENT))
        {
            _allowedEquipment = packet.List(packet.GetUInt8(), SkillEquipmentRequirementGroup.Read);
            _deniedEquipment = packet.List(packet.GetUInt8(), SkillEquipmentRequirementGroup.Read);
        }
        if (HasChainedId(BUFF_REQUIRED))
        {
            _allowedBuff = packet.List(packet.GetUInt8(), p => p.GetUInt16());
            _deniedBuff = packet.List(packet.GetUInt8(), p => p.GetUInt16());
        }
        Read(p => p.GetUInt16(), BUFF_GROUP_ID);

        void Read(Func<InPacket, int> read, params ReadOnlySpan<uint> ids)
        {
            foreach (var property in ids)
                if (HasChainedId(property)) _flagsValues[property] = read(packet);
        }
    }

    Skill(Skill other)
    {
        Id = other.Id;
        _flags = new(other._flags);
        _flagsValues = new(other._flagsValues);
        _allowedEquipment = [.. other._allowedEquipment];
        _deniedEquipment = [.. other._deniedEquipment];
        _allowedBuff = [.. other._allowedBuff];
        _deniedBuff = [.. other._deniedBuff];
    }

    public ushort Id { get; init; }

    public bool IsLearned => HasChainedId(LEARNED);
    public bool IsAttack => GetChainedValue(TYPE) == 0;
    public bool IsBuff => GetChainedValue(TYPE) == 1;

    /// <summary>The skill may be used in the safe zones of events.</summary>
    public bool IsPeaceful => GetChainedValue(TYPE) is >= 1 and <= 3;

    /// <summary>The player can select the skill as an attack for auto hunt.</summary>
    public bool IsAutoHuntAttack => GetChainedValue(TYPE) is not (1 or 3 or 5);

    public Skill GetCopy() => new(this);

    public bool HasChainedId(uint id) => _flags.HasId(id);

    public int GetChainedValue(uint id, int defaultValue = 0) => _flagsValues.GetValueOrDefault(id, defaultValue);

    public Skill AddChainedValue(uint id, int value)
    {
        _flags.Add(id);
        _flagsValues[id] = value;
        return this;
    }
}
