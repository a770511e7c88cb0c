/*
 * Turns an item into the binary record that the client reads: an id, a 16-bit number, and a
 * flagged record whose flags tell which optional fields its body contains. Write creates the
 * record and passes it through the six Write methods for groups of fields, which append to the
 * same body, so both their order and the order of statements inside them are part of the format.
 * Fields without a flag are found by position, by the count of a list, or by the item's id. Items
 * inside items, such as gems, seeds and prices, go through AddNested, which calls Write again for
 * a complete record of their own.
 */
using Talveria.Client.Items;
using static Talveria.Client.Items.ItemChainedFlag;

namespace Talveria.Realm;

// The fields are in the order in which the client reads them, not in the order of their flags.
partial record Thing
{
    /// <summary>
    /// The id written where a nested item is expected but there is none. The client still finds a
    /// full record there, so the fields after it stay in place.
    /// </summary>
    const ushort NO_ITEM = 0xFFFF;

    /// <summary>Writes the fields that are set. Packets to players use <see cref="Records.AddThing"/>, which adds the calculated values.</summary>
    public void Write(OutPacket packet)
    {
        // Starts with the marks, which is how flags without a field, such as BIND, get into the
        // record. A mark can also be the flag of a field; that field must then be written even if
        // its value is null, hence the fallbacks for null further down.
        var record = new FlaggedRecord([.. Marks]);
        WriteBasics(record, record.Body);
        WriteValues(record, record.Body);
        WriteTimers(record, record.Body);
        WriteOptions(record, record.Body);
        WriteAttributes(record, record.Body);
        WriteLooks(record, record.Body);
        // Comes last because the flags are complete only after all fields are added. The 16-bit
        // number is the current durability if there is one, 1 for a currency, and otherwise the
        // count, capped at 65535. So a weapon with durability (61, 122) writes 61, and a stack of
        // 70000 writes 65535, with the larger count following in the STACK field.
        record.Write(packet.AddUInt16(Id).AddUInt16(Durability?.Now ?? (IsCurrency ? (ushort)1 : ushort.CreateSaturating(Count))));
    }

    /// <summary>
    /// The calls on record and on body append to the same buffer, so the two kinds can be mixed but
    /// not reordered.
    /// </summary>
    void WriteBasics(FlaggedRecord record, OutPacket body)
    {
        if (record.SetIf(NAME, Name is not null)) body.AddString(Name);
        record.Byte(KIND_1, Kind1).Byte(KIND_2, Kind2).Byte(KIND_3, Kind3);
        // Level, luck, excellent options and the PvP option are plain bytes in which 0 means
        // unset, so a 0 is left out together with its flag.
        if (record.SetIf(LEVEL, Level > 0)) body.AddUInt8(Level);
        if (record.SetIf(LUCK, Luck > 0)) body.AddUInt8(Luck);
        // Either part is enough to set the flag, and then both are written: an item with only an
        // OptionMap sends an Option of 0 before the list.
        if (record.SetIf(ADDITIONAL_OPTION, Option > 0 || OptionMap.Count > 0))
            body.AddUInt8(Option).AddList(OptionMap, one => body.AddUInt8(one.Key).AddUInt16(one.Value));
        if (record.SetIf(EXCELLENT, Excellent > 0)) body.AddUInt8(Excellent);
        if (record.SetIf(ANCIENT, Ancient is not null))
        {
            // Null if only the flag is set, which still requires the fields.
            var set = Ancient ?? new(0);
            body.AddUInt16(set.Id).AddUInt8(set.StatId).AddInt32(set.StatValue).AddList(set.Pieces, piece => AddNested(body, piece));
            body.AddList(set.Options, group =>
                body.AddUInt8(group.Group).AddList(group.Options, one => body.AddUInt8(one.Id).AddInt32(one.Value).AddBool(one.IsMastery)));
        }
        if (record.SetIf(HARMONY, Harmony, out var harmony)) body.AddUInt8(harmony.Id).AddUInt8(harmony.Level).AddBool(HarmonyValid);
        if (record.SetIf(PVP, OptionPvP > 0)) body.AddUInt8(OptionPvP);
        record.Byte(SOCKET_BONUS, SocketBonus);
        record.List(RESISTANCE, Resistance, one => body.AddUInt8(one.Id).AddUInt8(one.Value));
        record.List(CLASS_REQUIREMENT, RequiredClass, one => body.AddUInt8(one.Class).AddUInt8(one.Tier));
    }

    void WriteValues(FlaggedRecord record, OutPacket body)
    {
        record.Numbers(DAMAGE, Damage).Number(WIZARDRY_POWER, WizardryPower).Number(CURSE_POWER, CursePower).Number(PET_POWER, PetPower);
        record.Number(ATTACK_SPEED, AttackSpeed).Number(DEFENSE, Defense).Number(DEFENSE_SUCCESS_RATE, DefenseSuccessRate);
        record.Number(REQUIRED_LEVEL, RequiredLevel).List(REQUIRED_STAT, RequiredStat, one => body.AddUInt8(one.Stat).AddInt32(one.Value));
        record.Numbers(ELEMENTAL_DAMAGE, ElementalDamage);
        record.Number(ELEMENTAL_DEFENSE, ElementalDefense).Number(ELEMENTAL_DEFENSE_SUCCESS_RATE, ElementalDefenseSuccessRate);
        if (record.SetIf(DURABILITY, Durability, out var durability))
        {
            // The cast prevents integer division, and the lower bound of 1 prevents division by
            // zero when the maximum is 0. For (61, 122) the body gets 122, 50 and 0.5; the current
            // value of 61 is already in the header.
            var left = (float)durability.Now / Math.Max(1, (int)durability.Max);
            body.AddUInt16(durability.Max).AddFloat(100 * left).AddFloat(left);
        }
        record.Number(DAMAGE_INCREASE, DamageIncrease).Number(DAMAGE_ABSORB, DamageAbsorb).Number(PHYSICAL_DAMAGE, PhysicalDamage);
        record.Number(WIZARDRY_DAMAGE, WizardryDamage).Number(CURSE_DAMAGE, CurseDamage).Number(BUFF_DURATION, BuffDuration);
        if (record.SetIf(EXPERIENCE, Experience, out var experience)) body.AddInt64(experience);
        // The header of a currency has only a 1, so its real amount goes here in 64 bits.
        // WithoutAmount sets the count of a currency to 0, which drops this field.
        if (record.SetIf(CURRENCY_AMOUNT, IsCurrency && Count > 0)) body.AddInt64(Count);
        if (record.SetIf(QUALITY, Quality, out var quality))
            body.AddUInt8(quality.Quality).AddUInt8(quality.ColorId).AddBool(quality.DisplayFrame).AddUInt8(quality.MaxLevel);
        // One flag covers two lists, and both are written even if one is empty.
        if (record.SetIf(QUALITY_ATTRIBUTES, QualityAttributes.Count > 0 || QualityUpgrade is not null))
        {
            AddStats(body, QualityAttributes).AddList(QualityUpgrade?.Attributes ?? [], one =>
                body.AddUInt32(one.Id).AddInt32(one.MinValue).AddInt32(one.MaxValue).AddUInt8(one.Type).AddUInt8(one.ColorId));
            // Minimum, maximum and colour follow only a non-empty upgrade list. The sample gloves
            // with a fixed attribute send one attribute and an empty list, and nothing more; the
            // preview gloves send an empty list, two possible attributes, and then 1, 1 and the
            // colour.
            if (QualityUpgrade is { Attributes.Count: > 0 } upgrade) body.AddUInt8(upgrade.Min).AddUInt8(upgrade.Max).AddUInt8(upgrade.ColorId);
        }
        record.Number(ITEM_LEVEL, ItemLevel);
        // Depends on the size of a full stack, not on the count, so a single item of a stackable
        // kind has this field, too. Counts beyond the range of an int are capped.
        if (record.SetIf(STACK, IsStack)) body.AddInt32(int.CreateSaturating(Count)).AddInt32(MaxStackSize);
        if (record.SetIf(ITEM_BAG, Box.Count > 0)) body.AddListWithInt32Count(Box, entry => WriteEntry(body, entry));
        if (record.SetIf(REPAIR, RepairPrice is not null)) AddNested(body, RepairPrice?.WithoutAmount()).AddInt64(RepairPrice?.Count ?? 0);
    }

    /// <summary>
    /// An entry of a box has its own set of flags, ItemBagData.Flag, and must not use those of
    /// items. Its id goes in front of the record, which is written at the end of the last
    /// statement.
    /// </summary>
    static void WriteEntry(OutPacket packet, BoxEntry entry)
    {
        // Being excellent has no value to send, so this flag is set from the start instead of
        // together with a field.
        var record = new FlaggedRecord(entry.IsExcellent ? [ItemBagData.Flag.EXCELLENT] : []);
        record.Numbers(ItemBagData.Flag.STACK, entry.Count).Bytes(ItemBagData.Flag.LEVEL, entry.Level).Byte(ItemBagData.Flag.LUCK, entry.Luck);
        record.Bytes(ItemBagData.Flag.OPTION, entry.Option).Byte(ItemBagData.Flag.ANCIENT, entry.Ancient).Bytes(ItemBagData.Flag.SOCKET, entry.Sockets);
        if (record.SetIf(ItemBagData.Flag.EXPIRATION_TIME, entry.Expire, out var expire)) record.Body.AddInt64(expire);
        record.Byte(ItemBagData.Flag.QUALITY, entry.Quality);
        record.Byte(ItemBagData.Flag.KIND_1, entry.Kind1).Byte(ItemBagData.Flag.KIND_2, entry.Kind2).Byte(ItemBagData.Flag.KIND_3, entry.Kind3);
        record.Byte(ItemBagData.Flag.COLOR_ID, entry.ColorId).Color(ItemBagData.Flag.COLOR, entry.Color).Write(packet.AddUInt16(entry.Id));
    }

    /// <summary>
    /// EXCHANGE_TIME and RETURN_NPC come from the marks. If one of them is there, the condition
    /// below stops before SetIf, so EXPIRE is not added and the time is written once, for the state
    /// that the mark names.
    /// </summary>
    void WriteTimers(FlaggedRecord record, OutPacket body)
    {
        // These three flags share one field.
        if (HasFlag(EXCHANGE_TIME) || HasFlag(RETURN_NPC) || record.SetIf(EXPIRE, Expire is not null)) body.AddInt32(Expire ?? 0);
        record.Number(BROKEN, Broken);
        if (record.SetIf(PET_EXPERIENCE, Pet, out var pet)) body.AddInt32(pet.Experience).AddInt32(pet.MaxExperience).AddInt32(pet.Level);
        record.List(PENTAGRAM_ERRTEL_LIST, Errtels, socket =>
        {
            // An open socket without an errtel gets an empty list of ranks.
            var ranks = socket.Errtel?.ErrtelOptions ?? [];
            body.AddUInt8(socket.Socket).AddList(ranks.Index(), rank => body.AddUInt8((byte)rank.Index).AddUInt8(rank.Item.Id).AddUInt8(rank.Item.Grade));
            // The item follows only a non-empty list of ranks. For the sample pentagram, socket 0
            // sends the ranks (0, 1, 7), (1, 3, 4) and (2, 5, 0) and then the errtel, while
            // sockets 1 and 2 end after their empty lists.
            if (ranks.Count > 0) AddNested(body, socket.Errtel);
        });
        record.Number(TOVRA_BONUS, TovraBonus).Bytes(GUARDIAN_MOUNT_OPTION_CHANGE, GuardianOptionChanges);
    }

    // Most of these fields have no flag, and are always written.
    void WriteOptions(FlaggedRecord record, OutPacket body)
    {
        AddGraded(body, HarmonyEnhanced);
        // No flag announces these two fields; they depend on the count of the list before them. An
        // item without enhanced harmony sends just the empty list.
        if (HarmonyEnhanced.Count > 0) body.AddUInt8(HarmonyBonus).AddBool(HarmonyValid);
        if (record.SetIf(WINGS_GRADED_OPTIONS, WingsGradedOptions.Count > 0)) AddGraded(body, WingsGradedOptions);
        record.List(WINGS_ELEMENTAL_OPTIONS, WingsElementalOptions, id => body.AddUInt8(id)).Byte(WINGS_ELEMENTAL_LEVEL, WingsElementalLevel);
        AddGraded(body.AddUInt8(MasteryBonus), EarringOptions).AddList(GuardianOptions, id => body.AddUInt8(id));
        // Present only after a non-empty list of guardian options. Null becomes 255, so that 0
        // remains a real option.
        if (GuardianOptions.Count > 0) body.AddUInt8(GuardianEliteOption ?? byte.MaxValue);
        AddGraded(body.AddUInt8(Element), ErrtelOptions).AddList(Sockets, socket =>
        {
            // Step counts from 0, so level 3 is sent as 2. An empty socket sends 255 and 0 and has
            // no seed record after it.
            body.AddUInt8(socket.Id).AddUInt8(socket.Step);
            if (socket.Id != SeedSocket.EMPTY) AddNested(body, socket.Seed);
        });
        // This list has no flag, so only the item's id tells that it is there. The pickaxe has to
        // send it even when it is empty.
        if (Id == Item.PandoraPickaxe) body.AddList(PickaxeMaps, name => body.AddString(name));
    }

    void WriteAttributes(FlaggedRecord record, OutPacket body)
    {
        // The attributes in a group have no colour of their own, because the group has one. That
        // is why AddStats, which adds a colour to each attribute, does not fit here.
        record.List(ATTRIBUTES, Attributes, group => body.AddUInt32(group.Id).AddBool(group.IsActive).AddUInt8(group.ColorId)
            .AddList(group.Attributes, one => body.AddUInt32(one.Id).AddInt32(one.Value).AddUInt8(one.Type)));
        if (record.SetIf(STAT_ATTRIBUTES, StatAttributes.Count > 0)) AddStats(body, StatAttributes);
        if (record.SetIf(RANDOM_ATTRIBUTES, RandomAttributes.Count > 0)) AddStats(body, RandomAttributes);
        record.List(GEM_SOCKET, GemSockets, socket =>
        {
            // The bool tells whether a gem record and its availability follow. An empty socket
            // ends here, and its IsAvailable is not sent.
            body.AddUInt8(socket.ColorId).AddBool(socket.Gem is not null);
            if (socket.Gem is not null) AddNested(body, socket.Gem).AddBool(socket.IsAvailable);
        });
        if (record.SetIf(GEM_ATTRIBUTES, GemAttributes.Count + RandomGemAttributes.Count > 0))
        {
            // The bool tells which form follows: true for a list of groups, false for a single
            // list. If both are set, the random groups are sent and GemAttributes is left out.
            if (RandomGemAttributes.Count > 0) body.AddBool(true).AddList(RandomGemAttributes, group => AddStats(body, group));
            else AddStats(body.AddBool(false), GemAttributes);
        }
        record.Byte(UPGRADE_TYPE, UpgradeType);
    }

    void WriteLooks(FlaggedRecord record, OutPacket body)
    {
        if (record.SetIf(APPEND_ITEM, Appended is not null)) AddNested(body, Appended);
        if (record.SetIf(ICON, Icon, out var icon)) body.AddUInt16(icon);
        record.Byte(SLOT, Slot).Number(SEASON_PASS, SeasonPass).Number(SEASON_PASS_EXP_TICKET, SeasonPassExperience);
        record.Byte(HARMONY_TYPE, HarmonyType).Byte(EXCELLENT_TYPE, ExcellentType)
            .Byte(MASTERY_EQUIPMENT_TYPE, MasteryEquipmentType).Number(BASE_LEVEL, BaseLevel);
        if (record.SetIf(BUFF, Buff, out var buff)) body.AddUInt16(buff);
        record.Byte(TOVRA_LEVEL, TovraLevel).Byte(TOVRA_TYPE, TovraType);
        if (record.SetIf(TOVRA_ATTRIBUTE, TovraAttribute, out var attribute)) body.AddUInt8(attribute.Id).AddInt32(attribute.Value);
        if (record.SetIf(TOVRA_SPECIAL_ATTRIBUTE, TovraSpecialAttribute, out var special)) body.AddUInt8(special.Id).AddInt32(special.Value);
        // The amounts for upgrading and evolving a tovra are 32-bit, unlike those of repair and
        // sell prices, so they have to fit into an int.
        if (record.SetIf(TOVRA_UPGRADE, TovraUpgrade is not null)) AddNested(body, TovraUpgrade?.WithoutAmount()).AddInt32((int)(TovraUpgrade?.Count ?? 0));
        if (record.SetIf(TOVRA_EVOLVE, TovraEvolve is not null)) AddNested(body, TovraEvolve?.WithoutAmount()).AddInt32((int)(TovraEvolve?.Count ?? 0));
        if (record.SetIf(EQUIPMENT_DATA, Equipment, out var equipment)) body.AddEquipment(equipment);
        record.Byte(VERSION, Version).Color(NAME_COLOR, NameColor).Byte(NAME_COLOR_ID, NameColorId)
            .Color(FRAME_COLOR, FrameColor).Byte(FRAME_COLOR_ID, FrameColorId);
        // The price is an item without its amount, followed by the amount in 64 bits. Coins(1500)
        // gives a coin record without CURRENCY_AMOUNT and then 1500. If the flag is only a mark,
        // an empty item and 0 are written.
        if (record.SetIf(SELL_PRICE, SellPrice is not null)) AddNested(body, SellPrice?.WithoutAmount()).AddInt64(SellPrice?.Count ?? 0);
    }

    /// <summary>The item without its amount, for packets that send the amount separately.</summary>
    public Thing WithoutAmount() => this with { Count = IsCurrency ? 0 : 1 };

    /// <summary>
    /// Adds the data of ItemList but no calculated values, so a price or gem does not bring further
    /// calculated prices with it. Returns the outer body, so that callers can append the fields
    /// that follow the nested record.
    /// </summary>
    static OutPacket AddNested(OutPacket body, Thing? thing)
    {
        (thing?.WithListData() ?? new(NO_ITEM)).Write(body);
        return body;
    }

    static OutPacket AddGraded(OutPacket body, IEnumerable<GradedOptionData> options) =>
        body.AddList(options, one => body.AddUInt8(one.Id).AddUInt8(one.Grade));

    /// <summary>
    /// Each attribute takes 10 bytes: 4 for the id, 4 for the value, and 1 each for type and
    /// colour.
    /// </summary>
    static OutPacket AddStats(OutPacket body, IEnumerable<ItemStatAttributeData> attributes) =>
        body.AddList(attributes, one => body.AddUInt32(one.Id).AddInt32(one.Value).AddUInt8(one.Type).AddUInt8(one.ColorId));
}
