using Talveria.Art.Models;

namespace Talveria.Art.Figures;

/// <summary>Models of everything that is worn or held, by item id.</summary>
public static class Gear
{
    static readonly string[] Parts = ["", "", "Helm", "Armor", "Pants", "Gloves", "Boots"];

    public static readonly Dictionary<string, Recipe> Weapons = RecipeReader.Load("Weapons.txt");

    static readonly Rig Hand = new([]);

    public static void AddTo(ArtBook book)
    {
        foreach (var item in ItemEntry.All.Where(item => item.Slot is 0 or 1 && Weapons.ContainsKey(item.Model)))
            Add(item, () => Hold(item.Model, item.Tier), false);

        foreach (var set in ItemEntry.All.Where(item => item.Slot is >= 2 and <= 6 && People.Classes.ContainsKey(item.Model)).GroupBy(item => (item.Model, item.Tier)))
        {
            var parts = new Lazy<Dictionary<string, Model>>(() => People.Split(People.Dress(set.Key.Model, set.Key.Tier)).ToDictionary(part => part.Part, part => part.Model));
            foreach (var item in set)
                Add(item, () => parts.Value[Parts[item.Slot]], true);
        }

        void Add(ItemEntry item, Func<Model> build, bool skinned) =>
            book.Add(Catalog.ItemBundle($"{item.Id}"), bundle => bundle.Add($"{item.Id}.glb", ModelFile.Write(build(), skinned)));
    }

    /// <summary>A thing in the hand, in the space of the grip.</summary>
    public static Model Hold(string name, int tier) =>
        new() { Rig = Hand, Faces = Baker.Bake(Weapons[name].With([], Weapons["tiers"].Colors), Hand, new Finish(.92f, 1.05f, .3f), tier), Height = 1, Radius = .5f };
}
