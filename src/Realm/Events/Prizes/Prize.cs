using Talveria.Client.Items;
using Talveria.Client.World;
using static Talveria.Client.Items.ItemBuildDataFlag;

namespace Talveria.Realm;

/// <summary>The kinds of options that a player can choose for a prize. The values are flags in packets.</summary>
enum PrizeOption : uint
{
    Graded = WINGS_GRADED_OPTIONS, Elemental = WINGS_ELEMENTAL_OPTIONS, Earring = EARRING_OPTIONS, Guardian = GUARDIAN_MOUNT_OPTIONS,
    Elite = GUARDIAN_MOUNT_ELITE_OPTION, Element = ELEMENTAL_ATTRIBUTE, Excellent = EXCELLENT_OPTIONS, Harmony = HARMONY_OPTIONS,
}

/// <summary>A row of Prizes.txt, which explains the columns. It also builds the item that a player has configured.</summary>
sealed record Prize(uint Id, uint Section, Thing[] Things, int Price, int Limit, int Hours, PrizeOption[] Options, string Event = "", int? Day = null)
{
    /// <summary>The grade of chosen options.</summary>
    const byte GRADE = 2;

    /// <summary>The level and the tier of the gear that a row without items offers.</summary>
    const byte GEAR_LEVEL = 7, GEAR_TIER = 2;

    /// <summary>The items of which a character can choose one. A row without items offers gear of the character's class.</summary>
    public List<Thing> ItemsFor(Character character)
    {
        if (Things.Length > 0) return [.. Things];
        var gear = ItemList.Outfit(character.ClassData.Id, GEAR_TIER).Where(static worn => worn.Slot != EquipmentType.WEAPON_02);
        return [.. gear.OrderBy(static worn => worn.Slot).Select(static worn => new Thing(worn.Item) { Level = GEAR_LEVEL })];
    }

    public void WriteOffer(OutPacket packet, List<Thing> things)
    {
        var record = new FlaggedRecord();
        foreach (var kind in Options.Order().GroupBy(static kind => kind))
        {
            record.SetIf((uint)kind.Key, true);
            // Most kinds send the number of options to choose. Graded ones send a grade for each, and the element sends MAX, which allows any.
            if (kind.Key is PrizeOption.Graded or PrizeOption.Harmony) record.Body.AddList(kind, _ => record.Body.AddUInt8(GRADE));
            else record.Body.AddUInt8(kind.Key == PrizeOption.Element ? ElementAttributeType.MAX : (byte)kind.Count());
            if (kind.Key == PrizeOption.Elemental) record.Body.AddUInt8(GRADE);
        }
        if (things.Count > 1) record.List(ITEMS, things, thing => record.Body.AddThing(thing));
        record.Write(packet);
    }

    /// <summary>Builds the item that a packet describes. Null if its choices differ from what the prize offers.</summary>
    public Thing? Build(InPacket packet, List<Thing> things)
    {
        var flags = packet.GetChainedFlags();
        var choices = Enum.GetValues<PrizeOption>().Select(kind => (Kind: kind, Values: flags.HasId((uint)kind) ? Read(packet, kind) : [])).ToList();
        // With a single item, the client sends no item id.
        var only = things is [var single] ? single.Id : Item.Empty;
        var id = flags.HasId(ITEMS) ? packet.GetUInt16() : only;
        if (things.Find(thing => thing.Id == id) is not { } thing) return null;
        foreach (var (kind, values) in choices)
        {
            if (values.Distinct().Count() != values.Count || values.Count != Options.Count(option => option == kind)) return null;
            foreach (var (place, value) in values.Index())
                if (!Allowed(thing, kind, place).Any(allowed => allowed == value)) return null;
            if (values.Count > 0) thing = With(thing, kind, [.. values.Select(static value => (byte)value)]);
        }
        return thing;
    }

    static List<uint> Read(InPacket packet, PrizeOption kind) => kind is PrizeOption.Elite or PrizeOption.Element
        ? [packet.GetUInt8()]
        : packet.List(packet.GetUInt8(), list => kind == PrizeOption.Excellent ? list.GetUInt8() : list.GetUInt32());

    static IEnumerable<byte> Allowed(Thing thing, PrizeOption kind, int place) => kind switch
    {
        PrizeOption.Graded => OptionTables.WingsGraded,
        PrizeOption.Elemental => OptionTables.WingsElemental(place),
        PrizeOption.Earring => OptionTables.EarringOptionsOf(thing).Select(static option => option.Id),
        PrizeOption.Guardian => OptionTables.GuardianOptionsOf(thing),
        PrizeOption.Elite => OptionTables.EliteOptionsOf(thing),
        PrizeOption.Element => ElementAttributeType.All,
        PrizeOption.Excellent => OptionTables.ExcellentOptionsOf(thing),
        _ => OptionTables.HarmonyOptionsOf(thing),
    };

    static Thing With(Thing thing, PrizeOption kind, byte[] values) => kind switch
    {
        PrizeOption.Graded => thing with { WingsGradedOptions = Graded(values) },
        PrizeOption.Elemental => thing with { WingsElementalOptions = values, WingsElementalLevel = GRADE },
        PrizeOption.Earring => thing with { EarringOptions = OptionTables.EarringOptionsOf(thing).FindAll(option => values.Contains(option.Id)) },
        PrizeOption.Guardian => thing with { GuardianOptions = values },
        PrizeOption.Elite => thing with { GuardianEliteOption = values[0] },
        PrizeOption.Element => thing with { Element = values[0] },
        PrizeOption.Excellent => thing with { Excellent = (byte)values.Sum(static bit => 1 << bit) },
        _ => thing with { HarmonyEnhanced = Graded(values) },
    };

    static GradedOptionData[] Graded(byte[] ids) => [.. ids.Select(static id => new GradedOptionData(id, GRADE))];
}
