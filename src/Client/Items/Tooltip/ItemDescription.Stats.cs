using System.Globalization;
using System.Text.RegularExpressions;
using Talveria.Client.Combat;
using Talveria.Client.World;
using static Talveria.Client.Items.ItemColorType;
using static Talveria.Client.World.CharacterStats;
using Flag = Talveria.Client.Items.ItemChainedFlag;

namespace Talveria.Client.Items;

// The values and requirements of an item. Each line is a text of ItemToolTipText, and Rule fills its placeholders by the id of the text.
partial class ItemDescription
{
    /// <summary>The ids of lines that other methods use or treat specially.</summary>
    const int BROKEN = 38, BUFF_DURATION = 158, REPAIR_PRICE = 198, SEASON_EXPERIENCE = 205, PICKAXE_MAPS = 775;

    /// <summary>The skills of the master tree that make the raven stronger.</summary>
    const int RAVEN_DAMAGE = 526, RAVEN_SCEPTRE = 529, RAVEN_CRITICAL = 530, RAVEN_EXCELLENT = 534, RAVEN_SPEED = 536, RAVEN_DOUBLE = 538,
        RAVEN_IGNORE = 539;

    /// <summary>The values for a line's placeholders, and its colour unless the caller chooses it.</summary>
    sealed record Filling(object?[] Values, ColorOrId? Color = null);

    void WriteBaseStats()
    {
        const ushort FIRST_CHARM = 6710, LAST_CHARM = 6714;

        var group = lines.BeginGroup();
        if (item.SlotId == EquipmentType.MOUNT) Add(495);
        // Added damage by type, the item's damage, speed, defence, and changes to damage dealt and taken.
        Add(1042, 1043, 1044);
        Add(DamageLine());
        Add(6, 358, 3, 359, 5, 26, 27);
        var isCharm = item.Id is >= FIRST_CHARM and <= LAST_CHARM;
        if (item.Kind2 != ItemKind2.PENTAGRAM && !isCharm)
        {
            // Durability, life or amount.
            if (!item.IsStackable) Add(item.SlotId is EquipmentType.PET or EquipmentType.MOUNT ? 56 : 8);
            else if (item.Durability > 0) Add(2);
        }
        // Resistances.
        Add(337, 338, 339, 340, 341, 342, 343);
        // The required level and stats, each followed by the missing amount.
        if (item.IsWearable && data.AddRequirements)
            Add(item.IsMasteryDK ? [9, 10, 47, 48, 12, 17, 13, 18, 15, 20] : [9, 10, 11, 16, 12, 17, 13, 18, 14, 19, 15, 20]);
        // Bonuses for pets and magic, and those of gloves and boots from level 5 on.
        Add(21, 22, 23);
        if (item is { Kind2: ItemKind2.GLOVES, Level: > 4 }) Add(24);
        if (item is { Kind2: ItemKind2.BOOTS, Level: > 4 }) Add(25);

        void Add(params ReadOnlySpan<int> ids) => AddToolTips(group, COMMON, ids);
    }

    /// <summary>The id of the damage line, which depends on the kind of weapon.</summary>
    int DamageLine() => item.Kind2 switch
    {
        ItemKind2.PENTAGRAM => 357,
        ItemKind2.LONG_WEAPON => 50,
        _ => Has(Flag.TWO_HAND) ? 1 : 0,
    };

    void WriteClasses()
    {
        if (!item.IsWearable || Has(Flag.ALL_CLASS_ALLOWED) || item.RequiredClass.Count == 0) return;
        var own = CharacterManager.ClassData;
        var isListed = item.IsClassAllowed(own.Id);
        if (item.ClassNames is not { Length: > 0 } names) lines.Separate();
        else lines.Heading(T(2853, "Made for")).Line($"<i>{names}</i>", isListed ? COMMON : LOW_LEVEL);
        if (isListed && !item.IsClassAllowed(own)) lines.AddClassChange(own.Id, item.GetRequiredClass(own.Id));
    }

    void WriteCompanion()
    {
        if (item.Kind2 == ItemKind2.GUARDIAN_MOUNT) WriteGuardianChanges(addLimit: true);
        if (item.Id == Item.Horse) AddToolTips(lines.BeginGroup(), OPTION, 232, 214);
        if (item.Id == Item.Raven) AddToolTips(lines.BeginGroup(), OPTION, 30, 31, 32, 33, 34, 35, 36);
    }

    public void WriteTableLines()
    {
        var group = lines.BeginGroup();
        foreach (var (id, color) in DatabaseManager.GetItemToolTip(item.Id)?.TextList ?? []) AddToolTip(group, id, color);
    }

    void AddToolTips(ToolTipText.Group group, int colorId, params ReadOnlySpan<int> ids)
    {
        foreach (var id in ids) AddToolTip(group, id, colorId);
    }

    void AddToolTip(ToolTipText.Group group, int id, int colorId = COMMON)
    {
        if (Rule(id) is not { } filling || Text(LanguageFile.ItemToolTipText, id) is not { Length: > 0 } text) return;
        var hadBegun = group.HasBegun;
        group.Line(ReferenceEquals(filling, s_plain) ? Unescape(text) : CurrencyConverter.Fill(text, filling.Values), filling.Color ?? colorId);
        // If this line is the first of its group, the next one still gets a blank line before it.
        if (id == SEASON_EXPERIENCE) group.HasBegun = hadBegun;
        if (id != PICKAXE_MAPS) return;
        lines.Blank();
        foreach (var map in item.PandoraPickaxeMaps) lines.Line(map, COMMON);
    }

    /// <summary>For texts without placeholders. Only these can contain escape sequences such as \n.</summary>
    static readonly Filling s_plain = new([]);

    /// <summary>The values and the colour of a line; null if the item does not have the line.</summary>
    Filling? Rule(int id)
    {
        var level = CharacterManager.Level;
        var petLevel = item.PetLevel;
        var leadership = CharacterManager.GetTotalStat(Leadership);
        ColorOrId? raised = item.IsExcellent ? OPTION : null;
        // On excellent shields, only the chance to block is coloured.
        var raisedDefense = Has(Flag.DEFENSE_SUCCESS_RATE) ? null : raised;
        return id switch
        {
            0 or 1 or 50 => When(Has(Flag.DAMAGE), raised, item.DamageMin, item.DamageMax),
            2 => When(item.IsStackable, Color.White, item.Durability),
            3 => Of(Flag.DEFENSE, raisedDefense),
            // These lines are never shown.
            4 or 7 => null,
            5 => Of(Flag.DEFENSE_SUCCESS_RATE, raised),
            6 => Of(Flag.ATTACK_SPEED, Color.White),
            8 => When(item.MaxDurability >= 1, Theme.NearestColor(ItemDurabilityState.GetColor(item.DurabilityPercentBase)), item.Durability, item.MaxDurability),

            9 => When(Has(Flag.REQUIRED_LEVEL), level < item.RequiredLevel ? LOW_LEVEL : null, item.RequiredLevel),
            10 => When(Has(Flag.REQUIRED_LEVEL) && level < item.RequiredLevel, LOW_LEVEL, item.RequiredLevel - level),
            >= 11 and <= 15 => When(Needed(id - 11) >= 1, Missing(id - 11) > 0 ? LOW_LEVEL : COMMON, Needed(id - 11)),
            >= 16 and <= 20 => When(Needed(id - 16) >= 1 && Missing(id - 16) > 0, LOW_LEVEL, Missing(id - 16)),
            47 => new([Needed(Strength), Needed(Energy)], MissesBoth() ? LOW_LEVEL : COMMON),
            48 => When(MissesBoth(), LOW_LEVEL, Missing(Strength), Missing(Energy)),

            21 => Of(Flag.PET_POWER, OPTION),
            22 => Of(Flag.WIZARDRY_POWER, OPTION),
            23 => Of(Flag.CURSE_POWER, OPTION),
            24 or 25 => new([], OPTION),
            26 => Of(Flag.DAMAGE_INCREASE),
            27 => Of(Flag.DAMAGE_ABSORB),

            // The raven's values depend on its level, the player's leadership, and skills of the master tree.
            30 => RavenDamage(petLevel * 15 + leadership / 8 + 180, petLevel * 15 + leadership / 4 + 200),
            31 => Above0(petLevel + leadership / 15 + 1000),
            32 => Above0(petLevel * 4 / 5 + leadership / 50 + (int)SkillTreeManager.GetValue(RAVEN_SPEED) + 20),
            33 => RavenChance(RAVEN_CRITICAL, leadership / 100 + petLevel / 10 + 4),
            34 => RavenChance(RAVEN_EXCELLENT, leadership / 200 + petLevel / 20 + 3),
            35 => RavenChance(RAVEN_DOUBLE, leadership / 300 + petLevel / 30 + 2),
            36 => RavenChance(RAVEN_IGNORE, leadership / 400 + petLevel / 40 + 1),
            71 => new([item.PetExperience, item.PetMaxExperience]),
            72 => new([petLevel]),
            214 => new([(petLevel + 30) / 2]),
            232 => new([CharacterManager.GetStat(Agility) / 20 + petLevel * 2 + 5]),

            BROKEN => item.GetRemainTimer(ItemTimer.ID.BROKEN) is >= 1 and var left ? new([MyUtil.SecToString(left, seconds: false)]) : null,
            56 or 94 => new([item.Durability]),
            BUFF_DURATION => new([MyUtil.SecToString(item.BuffDuration, seconds: true)]),
            REPAIR_PRICE => new([item.RepairPrice, Item.GetNameSimple(item.RepairItem)]),
            199 => When(item.Experience >= 1, null, CurrencyConverter.ConvertToString(item.Experience)),
            200 => When(item.Amount >= 1, null, CurrencyConverter.ConvertToString(item.Amount)),
            215 => When(item.Amount >= 1, null, CurrencyConverter.ConvertToString(item.Amount), Item.GetNameSimple(item)),
            SEASON_EXPERIENCE => new([item.GetChainedFlagValue(Flag.SEASON_PASS_EXP_TICKET)]),

            334 => When(level >= 2, OPTION, level / 2),
            335 => When(level >= 12, OPTION, level / 12, level / 25),
            >= 337 and <= 343 => Above0(item.GetResistanceValue((byte)(id - 337))),
            357 => When(Has(Flag.ELEMENTAL_DAMAGE), raised, item.ElementalDamageMin, item.ElementalDamageMax),
            358 => Of(Flag.ELEMENTAL_DEFENSE, raised),
            359 => Of(Flag.ELEMENTAL_DEFENSE_SUCCESS_RATE, raised),
            >= 434 and <= 439 => new([item.Level + (item.IsExcellent ? 3 : 1)]),
            PICKAXE_MAPS => When(item.PandoraPickaxeMaps.Count > 0, null),
            1042 => Of(Flag.PHYSICAL_DAMAGE),
            1043 => Of(Flag.WIZARDRY_DAMAGE),
            1044 => Of(Flag.CURSE_DAMAGE),
            1055 => Above0(DamageOfLevel()),
            _ => s_plain,
        };

        // From level 10 on, a second formula is added.
        int DamageOfLevel()
        {
            const int FORMULAS = 11;

            var basic = FormulaManager.GetValueInt(FORMULAS, 0, item.Level);
            return item.Level < 10 ? basic : basic + FormulaManager.GetValueInt(FORMULAS, 1, item.Level);
        }
    }

    static Filling? When(bool isShown, ColorOrId? color, params object?[] values) => isShown ? new(values, color) : null;
    static Filling? Above0(int value) => When(value > 0, null, value);
    Filling? Of(uint flag, ColorOrId? color = null) => When(Has(flag), color, item.GetChainedFlagValue(flag));

    int Needed(int stat) => item.GetRequiredStat((byte)stat);
    int Missing(int stat) => Needed(stat) - CharacterManager.GetStat(stat);
    bool MissesBoth() => Missing(Strength) > 0 && Missing(Energy) > 0;

    /// <summary>A chance in percent, including the bonus of a master tree skill.</summary>
    static Filling? RavenChance(int skill, int percent) => SkillTreeManager.GetValue(skill) + percent is > 0 and var sum ? new([sum]) : null;

    static Filling? RavenDamage(int least, int most)
    {
        var hasScepter = WardrobeManager.Instance.GetItem(EquipmentType.WEAPON_01)?.Kind2 == ItemKind2.SCEPTER;
        var added = (int)SkillTreeManager.GetValue(RAVEN_DAMAGE) + (hasScepter ? (int)SkillTreeManager.GetValue(RAVEN_SCEPTRE) : 0);
        return When(least + added >= 1 && most + added >= 1, null, least + added, most + added);
    }

    static string Unescape(string text) => Escape().Replace(text, static match => match.ValueSpan[1] switch
    {
        'n' => "\n",
        't' => "\t",
        'u' => ((char)int.Parse(match.ValueSpan[2..], NumberStyles.HexNumber, CultureInfo.InvariantCulture)).ToString(),
        _ => "\\",
    });

    [GeneratedRegex(@"\\([nt\\]|u[0-9A-Fa-f]{4})")]
    private static partial Regex Escape();
}
