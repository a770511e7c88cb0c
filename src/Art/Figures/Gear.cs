using System.Numerics;
using System.Text.Json.Nodes;
using Talveria.Art.Models;
using Talveria.Art.Places;

namespace Talveria.Art.Figures;

/// <summary>Builds the models of equipment, mounts and pets.</summary>
public static class Gear
{
    static readonly string[] s_parts = ["Helm", "Armor", "Pants", "Gloves", "Boots"];

    public static readonly Dictionary<string, Recipe> Weapons = RecipeReader.Load("Weapons.txt");
    public static readonly Dictionary<string, Recipe> Companions = RecipeReader.Load("Companions.txt");

    // Item kinds that limit what the other hand can hold.
    const int Fist = 3, Arrow = 10, ShortSword = 81;

    // Item kinds of companions. The raven has kind 0, and is equipped in the left hand.
    const int Companion = 63, Raven = 0;

    static readonly Rig s_hand = new([]);

    // One table for equipment, mounts and companions, whose states have different names.
    static readonly string s_states = string.Concat(
    [
        .. new[] { "Idle", "IdleFly", "Safe", "Battle", "Unk0", "Unk1", "Unk4" }.Select(state => $"{state}\tidle\tloop\t\n"),
        .. new[] { "Move", "MoveFly", "Unk2" }.Select(state => $"{state}\twalk\tloop\t\n"),
        .. new[] { "Attack", "AttackFly", "AttackEarth", "AttackSummon", "AttackPlasma", "Unk3" }.Select(state => $"{state}\tattack\tonce\tIdle\n"),
        .. new[] { "Interrupt", "InterruptFly", "Equip" }.Select(state => $"{state}\thit\tonce\tIdle\n"),
    ]);

    static readonly string s_reaperStates = string.Concat(
    [
        "Idle01\tidle\tloop\t\n", "Walk\twalk\tloop\t\n", .. Enumerable.Range(1, 4).Select(i => $"Attack0{i}\tattack\tonce\tIdle01\n"),
        "Appear\thit\tonce\tAppearEnd\n", "AppearEnd\tidle\tonce\tIdle01\n", "Disappear\tdie\thold\t\n",
    ]);

    public static void AddTo(ArtBook book)
    {
        var sets = new Dictionary<(string, int), Lazy<Dictionary<string, Model>>>();
        foreach (var item in ItemEntry.All.Where(item => item.HasModel))
        {
            var set = (item.Model, item.Tier);
            if (item.IsArmour && !sets.ContainsKey(set))
                sets[set] = new(() => People.Split(People.ModelOf(item.Model, item.Tier)).ToDictionary(part => part.Part, part => part.Model));

            book.Add(Catalog.ItemBundle($"{item.Id}"), bundle =>
            {
                var model = item.IsArmour ? sets[set].Value[s_parts[item.Slot - ItemEntry.Helm]] : Build(item);
                Figure.Write(bundle, $"{item.Id}", model, model.Clips.Count > 0 ? s_states : null, Components(item, model));
            });
        }
        book.Add("built_in", bundle =>
        {
            bundle.Add(Template.Node("Soul", Template.Model("Soul", ("opacity", .6))));
            bundle.Add("Soul.glb", ModelFile.Write(Beasts.Build(Companions["soul"])));
        });
        book.Add("skill_effect", bundle =>
        {
            // The second blade is a separate node, because only the third attack shows it. It uses the root model's skeleton.
            bundle.Add(Template.Node("Reaper", Template.Model("Reaper"), Template.Component("SkillReaper", ("weapon", "Weapon")))
                .With(Template.Node("Weapon", Template.Model("ReaperBlade", ("skeleton", "")))));
            bundle.Add("Reaper.glb", ModelFile.Write(Beasts.Build(Companions["reaper"])));
            bundle.Add("Reaper.states.tsv", s_reaperStates);
            bundle.Add("ReaperBlade.glb", ModelFile.Write(Beasts.Build(Companions["reaper-blade"]) with { Clips = [] }));
        });
        // Weapons and shields are shown at tier 2 only.
        book.AddSheet("gear", () => Sheet.Draw(ItemEntry.All
            .Where(item => item.HasModel && !item.IsArmour)
            .Where(item => item.Tier == 2 || item.Slot >= ItemEntry.Wings || item.Kind is Raven or Arrow or Companion)
            .Select(item => (item.Name, Build(item))), 300, 8));
    }

    // The components that the game needs to equip an item.
    static IEnumerable<JsonObject> Components(ItemEntry item, Model model)
    {
        yield return Template.Component("Equipment");
        if (model.Rig == People.Rig)
            yield return Template.Component("BoneRemap");
        var own = Companions.TryGetValue(item.Model, out var recipe) ? recipe.Settings.GetValueOrDefault("is") : null;
        if (own is not null)
            yield return Template.Component(own[0], [.. own.Skip(1).Chunk(2).Select(pair => (pair[0], (JsonNode?)pair[1]))]);
    }

    /// <summary>The weapons that a class holds in images.</summary>
    public static (ItemEntry Right, ItemEntry? Left) WeaponsOf(int characterClass, int tier)
    {
        // A weapon for this class alone is preferred; one for all classes is the last choice.
        var right = ItemEntry.All.Where(item => item.Slot == ItemEntry.RightHand && item.Tier == tier && item.Classes.Contains(characterClass))
            .MinBy(item => (item.Classes.Length == People.ClassNames.Length, item.Classes.Length > 1, item.Id))!;
        if (right.Kind == ShortSword)
            return (right, right);
        var hasFreeHand = right.Hands == 1 && right.Kind != Fist;
        var left = ItemEntry.All.Where(item => item.Slot == ItemEntry.LeftHand && item.Classes.Contains(characterClass) && item.Kind != Raven)
            .Where(item => hasFreeHand || item.Kind == Arrow)
            .OrderBy(item => item.Classes.Length).ThenByDescending(item => item.Tier == tier).FirstOrDefault();
        return (right, left);
    }

    /// <summary>Builds any item except armour.</summary>
    public static Model Build(ItemEntry item)
    {
        if (!Companions.TryGetValue(item.Model, out var companion))
            return BuildWeapon(item.Model, item.Tier);
        if (item.Slot != ItemEntry.Wings)
            return Beasts.Build(companion);
        return Beasts.Build(Tiers.Apply(companion, item.Tier), .74f + .11f * item.Tier, item.Tier);
    }

    /// <summary>The two colours of an item's icon, for its body and its fittings. Armour without roles gets its most visible colours.</summary>
    public static IEnumerable<Vector3> ColorsOf(ItemEntry item, string? roles) =>
        roles?.Split('/').Select(role => ColorOf(item, role)) ?? People.VisibleColorsOf(s_parts[item.Slot - ItemEntry.Helm], item.Model, item.Tier);

    static Vector3 ColorOf(ItemEntry item, string role)
    {
        var recipe = item switch
        {
            { IsArmour: true } => Tiers.Apply(People.Complete(People.Classes[item.Model]), item.Tier),
            { Slot: ItemEntry.Wings } => Tiers.Apply(Companions[item.Model], item.Tier),
            _ => Companions.GetValueOrDefault(item.Model) ?? WeaponRecipe(item.Model, item.Tier),
        };
        // "accent>main" is accent at tier 1, and main from tier 2 on.
        var shown = role.Split('>')[item.Tier > 1 ? ^1 : 0];
        var isThere = recipe.Pieces.Any(piece => piece.Color == shown && piece.FromTier <= item.Tier && piece.ToTier >= item.Tier
            && (!item.IsArmour || People.PartOf(piece.Bone) == s_parts[item.Slot - ItemEntry.Helm]));
        if (!isThere) throw new FormatException($"Icons/Items.txt: {item.Name} has no colour {shown}");
        return Palette.Find(recipe, shown, item.Tier);
    }

    static Recipe WeaponRecipe(string name, int tier) => Tiers.FadeFirstTier(Weapons[name].Copy(colors: Weapons["tiers"].Colors), tier);

    /// <summary>Builds a weapon or shield relative to the grip bone. One that covers both hands uses the skeleton of players instead.</summary>
    public static Model BuildWeapon(string name, int tier)
    {
        var recipe = WeaponRecipe(name, tier);
        var rig = recipe.Pieces.All(piece => piece.Bone == "root") ? s_hand : People.Rig;
        return new() { Rig = rig, Faces = Baker.Bake(recipe, rig, new Finish(Foot: .92f, Top: 1.05f, Reach: .3f), tier), Height = 1, Radius = .5f };
    }
}
