using Talveria.Client.Items;
using Talveria.Client.World;
using static Talveria.Realm.ItemId;

namespace Talveria.Realm;

/// <summary>A character that the town sells. It is computed from its row alone, so the buyer gets exactly the character that was shown.</summary>
/// <param name="Hours">The time from listing until the character can be bought.</param>
sealed record Veteran(string Name, byte Class, byte Gender, int Level, string Seller, int Hours)
{
    const int WINGS_FROM_LEVEL = 180;

    /// <summary>The levels above which a veteran has the two skill trees.</summary>
    const int MASTER_ABOVE = 300, MAJESTIC_ABOVE = 400;

    /// <summary>The minimum number of stat points left for the buyer to spend.</summary>
    const int FREE_POINTS = 35;

    public static IReadOnlyList<Veteran> All { get; } = Catalogue.Read<Veteran>("Veterans");

    public CharacterClassData ClassData => new(Class, Level switch
    {
        > MAJESTIC_ABOVE => CharacterClass.ChangeUp.MAJESTIC,
        > MASTER_ABOVE => CharacterClass.ChangeUp.MASTER,
        _ => CharacterClass.ChangeUp.NONE,
    }, Gender, Version: 1, ModelChangeUp: 0);

    /// <summary>Gives a new character the veteran's level, stats, skills and items.</summary>
    public Character SetUp(Character character)
    {
        var first = StartupAnswers.NewStats(Class);
        var points = CharacterSheet.POINTS_PER_LEVEL * (Level - 1);
        // Most points go to the stats that are highest in a new character of the class.
        character.Stats = [.. first.Select(stat => stat + (points - FREE_POINTS) * stat * stat / first.Sum(static other => other * other))];
        character.Level = Level;
        character.Points = points - StatAnswers.SpentPoints(character);
        character.HasBegun = true;
        Outfit(character.Bags);
        character.GetSaved<BarAnswers.PotionBar>().Items = new() { [0] = HEALING_POTION, [1] = MANA_POTION };
        foreach (var (index, skill) in SkillInfo.OfClass(Class).Where(skill => skill.Level <= Level).Index())
            SkillAnswers.Learn(character.GetSaved<SkillBook>(), skill.Id, (byte)Math.Max(0, Level / 120 - index % 3));
        if (Level > MASTER_ABOVE) MasterTreeAnswers.SpendPoints(character);
        if (Level > MAJESTIC_ABOVE) MajesticTreeAnswers.SpendPoints(character);
        return character;
    }

    void Outfit(Bags bags)
    {
        var tier = Math.Min(3, 1 + Level / 100);
        var plus = (byte)Math.Min(13, 3 + Level / 50);
        foreach (var piece in ItemList.Outfit(Class, tier))
        {
            // One of the six excellent options, depending on the slot
            var excellent = Level > MASTER_ABOVE ? 1 << piece.Slot % 6 : 0;
            Wear(piece.Slot, new(piece.Item) { Level = plus, Luck = 1, Excellent = (byte)excellent });
        }
        Wear(EquipmentType.RING_01, new(EMBER_RING));
        Wear(EquipmentType.PENDANT, new(STORM_PENDANT));
        // The wings of tier 3 are too rare for a veteran.
        var wings = ItemList.All.LastOrDefault(item => item is { Slot: EquipmentType.WINGS, Tier: < 3 } && item.Fits(Class));
        if (Level >= WINGS_FROM_LEVEL && wings is not null) Wear(EquipmentType.WINGS, new(wings.Id) { Level = plus });
        for (var page = 1; page < tier; page++) bags.AddPage(StorageType.Inventory);
        bags.Put(StorageType.Inventory,
            ItemList.Outfit(Class, Math.Max(1, tier - 1)).Select(static piece => new Thing(piece.Item) { Level = 4, Option = 1 }));
        bags.Put(StorageType.Inventory, new(HEALING_POTION, Level), new(MANA_POTION, Level / 2), new(BRIGHT_PEARL, Level / 20),
            Thing.Coins(Level * (Level % 7 + 2) * 150));
        var tovras = Tovras.Breeds.Values.Take(tier + 1).Select(static breed => (breed.Type, Thing: new Thing(breed.Id) { Level = 2 })).ToList();
        bags.Replace(new(StorageType.Tovra, (byte)TovraManager.GetEquipmentSlot(tovras[0].Type)), tovras[0].Thing);
        bags.Put(StorageType.Tovra, tovras.Skip(1).Select(static tovra => tovra.Thing));

        void Wear(int slot, Thing thing) => bags.Replace(new(StorageType.Wardrobe, (byte)slot), thing);
    }
}
