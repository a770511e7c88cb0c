/*
 * Builds an item from a server packet by reading its record front to back. The constructor takes
 * the id, durability and flags, then runs six readers in a fixed order, which all advance the same
 * packet. Many fields are only present if their flag is set; others depend on a count, a bool or
 * the item id. A read that is added, skipped, moved or given another width therefore shifts
 * everything after it. Results land in properties, in the values kept per flag, or in the timers.
 */
using Talveria.Client.World;
using static Talveria.Client.Items.ItemChainedFlag;

namespace Talveria.Client.Items;

// The server writes the fields in this order, not in that of their flags.
partial class Item
{
    public Item(InPacket packet)
    {
        // The icon defaults to the item's own id; ReadLooks replaces it if the ICON flag is set.
        Id = IconId = packet.GetUInt16();
        Durability = packet.GetUInt16();
        // Must be read before the readers run, since they ask HasChainedId which fields follow.
        Flags = packet.GetChainedFlags();

        ReadBasics(packet);
        ReadValues(packet);
        ReadTimers(packet);
        ReadOptions(packet);
        ReadAttributes(packet);
        ReadLooks(packet);
    }

    /// <summary>Reads the attributes that an upgrade offers. They aren't part of the record, but follow it in some packets.</summary>
    public void ParseUpgradeAttribute(uint attributeType, InPacket packet)
    {
        // The type comes from the caller, not from the packet. The count is read after the limits,
        // directly before the entries.
        UpgradeAttributeId = attributeType;
        UpgradeAttributeColorId = packet.GetUInt8();
        UpgradeAttributesMin = packet.GetUInt8();
        UpgradeAttributesMax = packet.GetUInt8();
        UpgradeAttributes = packet.List(packet.GetUInt8(), ItemUpgradeAttributeData.Read);
    }

    void ReadBasics(InPacket packet)
    {
        if (HasChainedId(NAME)) Name = packet.GetString();
        ReadBytes(packet, KIND_1, KIND_2, KIND_3);
        if (HasChainedId(LEVEL)) Level = packet.GetUInt8();
        if (HasChainedId(LUCK)) Luck = packet.GetUInt8();
        if (HasChainedId(ADDITIONAL_OPTION))
        {
            Option = packet.GetUInt8();
            // The first argument is evaluated before Map runs, so the count byte comes off the
            // packet ahead of the entries. The other lists and maps here rely on the same order.
            OptionMap = packet.Map(packet.GetUInt8(), p => p.GetUInt8(), p => p.GetUInt16());
        }
        if (HasChainedId(EXCELLENT)) Excellent = packet.GetUInt8();
        if (HasChainedId(ANCIENT))
        {
            SetOptionId = packet.GetUInt16();
            SetStatId = packet.GetUInt8();
            SetStatValue = packet.GetInt32();
            SetItems = packet.List(packet.GetUInt8(), p => p.GetItem());
            SetOptions = packet.Map(packet.GetUInt8(), p => p.GetUInt8(), p => p.List(p.GetUInt8(), SetOptionData.Read));
        }
        if (HasChainedId(HARMONY))
        {
            HarmonyId = packet.GetUInt8();
            HarmonyLevel = packet.GetUInt8();
            // ReadOptions overwrites this if the item also has entries in HarmonyEnhanced.
            HarmonyValid = packet.GetBool();
        }
        if (HasChainedId(PVP)) OptionPvP = packet.GetUInt8();
        if (HasChainedId(SOCKET_BONUS)) SocketBonus = packet.GetUInt8();
        if (HasChainedId(RESISTANCE)) Resistance = packet.Map(packet.GetUInt8(), p => p.GetUInt8(), p => p.GetUInt8());
        // Maps a class id to the advancement needed: with a value of 2, IsClassAllowed accepts a
        // character of that class whose ChangeUp is 2 or more.
        if (HasChainedId(CLASS_REQUIREMENT)) RequiredClass = packet.Map(packet.GetUInt8(), p => p.GetUInt8(), p => p.GetUInt8());
    }

    void ReadValues(InPacket packet)
    {
        if (HasChainedId(DAMAGE))
        {
            DamageMin = packet.GetInt32();
            DamageMax = packet.GetInt32();
        }
        // The flags are listed in reading order, so sorting them would assign numbers to the wrong
        // values.
        ReadNumbers(packet, WIZARDRY_POWER, CURSE_POWER, PET_POWER, ATTACK_SPEED, DEFENSE, DEFENSE_SUCCESS_RATE);
        if (HasChainedId(REQUIRED_LEVEL)) RequiredLevel = packet.GetInt32();
        if (HasChainedId(REQUIRED_STAT)) RequiredStat = packet.Map(packet.GetUInt8(), p => p.GetUInt8(), p => p.GetInt32());
        if (HasChainedId(ELEMENTAL_DAMAGE))
        {
            ElementalDamageMin = packet.GetInt32();
            ElementalDamageMax = packet.GetInt32();
        }
        ReadNumbers(packet, ELEMENTAL_DEFENSE, ELEMENTAL_DEFENSE_SUCCESS_RATE);
        if (HasChainedId(DURABILITY))
        {
            MaxDurability = packet.GetUInt16();
            DurabilityPercent = packet.GetFloat();
            DurabilityPercentBase = packet.GetFloat();
        }
        ReadNumbers(packet, DAMAGE_INCREASE, DAMAGE_ABSORB, PHYSICAL_DAMAGE, WIZARDRY_DAMAGE, CURSE_DAMAGE);
        if (HasChainedId(BUFF_DURATION)) BuffDuration = packet.GetInt32();
        if (HasChainedId(EXPERIENCE)) Experience = packet.GetInt64();
        if (HasChainedId(CURRENCY_AMOUNT)) Amount = packet.GetInt64();
        if (HasChainedId(QUALITY))
        {
            Quality = packet.GetUInt8();
            QualityColorId = packet.GetUInt8();
            QualityDisplayFrame = packet.GetBool();
            QualityMaxLevel = packet.GetUInt8();
        }
        if (HasChainedId(QUALITY_ATTRIBUTES)) ReadQualityAttributes(packet);
        if (HasChainedId(ITEM_LEVEL)) ItemLevel = packet.GetInt32();
        if (HasChainedId(STACK))
        {
            // The number of pieces in the stack, and the maximum.
            AddChainedFlagValue(STACK, 0, packet.GetInt32());
            AddChainedFlagValue(STACK, 1, packet.GetInt32());
        }
        // This count is four bytes wide, unlike the one-byte counts of the other lists.
        if (HasChainedId(ITEM_BAG)) ItemsBagData = packet.List(packet.GetInt32(), p => new ItemBagData(p));
        if (HasChainedId(REPAIR))
        {
            RepairItem = packet.GetItem();
            RepairPrice = packet.GetInt64();
        }
    }

    void ReadQualityAttributes(InPacket packet)
    {
        QualityAttributes = packet.List(packet.GetUInt8(), ItemStatAttributeData.Read);
        var upgrades = packet.GetUInt8();
        // With a count of 0 the record holds no limits or colour either, so reading on would
        // consume the next field. Otherwise the colour comes last, whereas ParseUpgradeAttribute
        // reads it first.
        if (upgrades == 0) return;

        UpgradeQualityAttributes = packet.List(upgrades, ItemUpgradeAttributeData.ReadColored);
        UpgradeQualityAttributesMin = packet.GetUInt8();
        UpgradeQualityAttributesMax = packet.GetUInt8();
        UpgradeQualityAttributesColorId = packet.GetUInt8();
    }

    void ReadTimers(InPacket packet)
    {
        // These three flags share one field.
        if (HasChainedId(EXPIRE) || HasChainedId(EXCHANGE_TIME) || HasChainedId(RETURN_NPC)) ReadTimer(packet, ItemTimer.ID.EXPIRE);
        if (HasChainedId(BROKEN)) ReadTimer(packet, ItemTimer.ID.BROKEN);
        if (HasChainedId(PET_EXPERIENCE))
        {
            PetExperience = packet.GetInt32();
            PetMaxExperience = packet.GetInt32();
            PetLevel = packet.GetInt32();
        }
        // Keyed by socket. A socket missing from this map counts as blocked in
        // IsPentagramSocketBlocked, so an entry without ranks differs from no entry.
        if (HasChainedId(PENTAGRAM_ERRTEL_LIST)) ErrtelList = packet.Map(packet.GetUInt8(), p => p.GetUInt8(), PentagramErrtel.Read);
        if (HasChainedId(TOVRA_BONUS)) ReadTimer(packet, ItemTimer.ID.TOVRA_BONUS);
        if (HasChainedId(GUARDIAN_MOUNT_OPTION_CHANGE))
        {
            GuardianMountOptionChangeCount = packet.GetUInt8();
            GuardianMountOptionChangeCountMax = packet.GetUInt8();
        }
    }

    // Most of these fields are always present and have no flag.
    void ReadOptions(InPacket packet)
    {
        // The count byte is present even for an item without these options; the bonus and the
        // validity follow only if it is above 0.
        HarmonyEnhanced = packet.List(packet.GetUInt8(), GradedOptionData.Read);
        if (HarmonyEnhanced.Count > 0)
        {
            HarmonyBonus = packet.GetUInt8();
            HarmonyValid = packet.GetBool();
        }
        if (HasChainedId(WINGS_GRADED_OPTIONS)) WingsGradedOptions = packet.List(packet.GetUInt8(), GradedOptionData.Read);
        if (HasChainedId(WINGS_ELEMENTAL_OPTIONS)) WingsElementalOptions = packet.List(packet.GetUInt8(), p => p.GetUInt8());
        if (HasChainedId(WINGS_ELEMENTAL_LEVEL)) WingsElementalLevel = packet.GetUInt8();
        MasteryBonus = packet.GetUInt8();
        EarringOptions = packet.List(packet.GetUInt8(), GradedOptionData.Read);
        GuardianMountOptions = packet.List(packet.GetUInt8(), p => p.GetUInt8());
        if (GuardianMountOptions.Count > 0) GuardianMountEliteOption = packet.GetUInt8();
        ElementalAttribute = packet.GetUInt8();
        ErrtelOptions = packet.List(packet.GetUInt8(), GradedOptionData.Read);
        SocketOptions = packet.List(packet.GetUInt8(), SocketOptionData.Read);
        // Chosen by item id, as no flag announces it. Distinct runs on the finished list, so
        // repeated names are still taken off the packet.
        if (Id == PandoraPickaxe) PandoraPickaxeMaps = [.. packet.List(packet.GetUInt8(), p => p.GetString()).Distinct()];
    }

    void ReadAttributes(InPacket packet)
    {
        // Groups without attributes are read and then dropped, so HasAttributes doesn't find them.
        if (HasChainedId(ATTRIBUTES)) Attributes = packet.List(packet.GetUInt8(), ItemAttributeGroup.Read).FindAll(group => group.Attributes.Count > 0);
        if (HasChainedId(STAT_ATTRIBUTES)) StatAttributes = packet.List(packet.GetUInt8(), ItemStatAttributeData.Read);
        if (HasChainedId(RANDOM_ATTRIBUTES)) RandomAttributes = packet.List(packet.GetUInt8(), ItemStatAttributeData.Read);
        if (HasChainedId(GEM_SOCKET)) GemSockets = packet.List(packet.GetUInt8(), GemSocketData.Read);
        if (HasChainedId(GEM_ATTRIBUTES))
        {
            // The bool picks one of two layouts: a list of lists, or a single list. The property
            // for the other layout isn't set here.
            if (packet.GetBool()) RandomGemAttributes = packet.List(packet.GetUInt8(), p => p.List(p.GetUInt8(), ItemStatAttributeData.Read));
            else GemAttributes = packet.List(packet.GetUInt8(), ItemStatAttributeData.Read);
        }
        if (HasChainedId(UPGRADE_TYPE)) UpgradeType = packet.GetUInt8();
    }

    void ReadLooks(InPacket packet)
    {
        if (HasChainedId(APPEND_ITEM)) AppendItem = packet.GetItem();
        if (HasChainedId(ICON)) IconId = packet.GetUInt16();
        if (HasChainedId(SLOT)) SlotId = packet.GetUInt8();
        // Uses the same key as the first timer of ReadTimers, so the season pass value wins if
        // both are present.
        if (HasChainedId(SEASON_PASS)) ReadTimer(packet, ItemTimer.ID.EXPIRE);
        if (HasChainedId(SEASON_PASS_EXP_TICKET)) AddChainedFlagValue(SEASON_PASS_EXP_TICKET, 0, packet.GetInt32());
        // Has to come after both reads of the EXPIRE timer: SetTimerStatic does nothing without a
        // timer, and a later read would replace the marked one.
        if (HasChainedId(EXPIRE_STATIC)) SetTimerStatic(ItemTimer.ID.EXPIRE, true);
        ReadBytes(packet, HARMONY_TYPE, EXCELLENT_TYPE, MASTERY_EQUIPMENT_TYPE);
        ReadNumbers(packet, BASE_LEVEL);
        if (HasChainedId(BUFF)) AddChainedFlagValue(BUFF, 0, packet.GetUInt16());
        ReadBytes(packet, TOVRA_LEVEL, TOVRA_TYPE);
        foreach (var flag in (ReadOnlySpan<uint>)[TOVRA_ATTRIBUTE, TOVRA_SPECIAL_ATTRIBUTE])
        {
            if (!HasChainedId(flag)) continue;
            AddChainedFlagValue(flag, 0, packet.GetUInt8());
            AddChainedFlagValue(flag, 1, packet.GetInt32());
        }
        if (HasChainedId(TOVRA_UPGRADE))
        {
            TovraUpgradeItem = packet.GetItem();
            TovraUpgradeItemAmount = packet.GetInt32();
        }
        if (HasChainedId(TOVRA_EVOLVE))
        {
            TovraEvolveItem = packet.GetItem();
            TovraEvolveItemAmount = packet.GetInt32();
        }
        if (HasChainedId(EQUIPMENT_DATA)) EquipmentData = packet.GetEquipmentData();
        ReadBytes(packet, VERSION);
        if (HasChainedId(NAME_COLOR)) NameColor = packet.GetColorFromBytes();
        // If both the colour and the colour id are present, both are read and the id wins, as it
        // comes second. The frame colour below works alike.
        if (HasChainedId(NAME_COLOR_ID)) NameColor = DatabaseManager.GetColor(packet.GetUInt8());
        if (HasChainedId(FRAME_COLOR)) FrameColor = packet.GetColorFromBytes();
        if (HasChainedId(FRAME_COLOR_ID)) FrameColor = DatabaseManager.GetColor(packet.GetUInt8());
        if (HasChainedId(SELL_PRICE))
        {
            SellCurrency = packet.GetItem();
            SellPrice = packet.GetInt64();
        }
    }

    /// <summary>
    /// Setting through the indexer replaces a timer with the same id, where Add would throw. This
    /// matters for EXPIRE, which two fields can fill.
    /// </summary>
    void ReadTimer(InPacket packet, ItemTimer.ID id) => _timers[id] = new(packet.GetInt32());

    /// <summary>
    /// Reads one byte per flag the item has, in the order given, and keeps it as value 0 of that
    /// flag. Absent flags consume nothing: with only KIND_1 and KIND_3 set, the first call reads
    /// two bytes.
    /// </summary>
    void ReadBytes(InPacket packet, params ReadOnlySpan<uint> flags)
    {
        foreach (var flag in flags)
            if (HasChainedId(flag)) AddChainedFlagValue(flag, 0, packet.GetUInt8());
    }

    /// <summary>
    /// Works like ReadBytes, but takes four bytes per flag. A flag passed to the wrong one of the
    /// two would leave the packet three bytes off.
    /// </summary>
    void ReadNumbers(InPacket packet, params ReadOnlySpan<uint> flags)
    {
        foreach (var flag in flags)
            if (HasChainedId(flag)) AddChainedFlagValue(flag, 0, packet.GetInt32());
    }
}
