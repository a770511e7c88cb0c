using System.Numerics;
using System.Text.Json.Nodes;
using Talveria.Art.Models;
using Talveria.Art.Places;

namespace Talveria.Art.Figures;

/// <summary>Models of everything that is worn, held, ridden or led, by item id.</summary>
public static class Gear
{
    static readonly string[] s_parts = ["Helm", "Armor", "Pants", "Gloves", "Boots"];

    public static readonly Dictionary<string, Recipe> Weapons = RecipeReader.Load("Weapons.txt");
    public static readonly Dictionary<string, Recipe> Companions = RecipeReader.Load("Companions.txt");

    // Sub-kinds of items that decide what the other hand may hold.
    const int Fist = 3, Arrow = 10, ShortSword = 81;

    // Sub-kinds of what follows its owner about. The raven has none, and takes the slot of the left hand.
    const int Companion = 63, Raven = 0;

    static readonly Rig s_hand = new([]);

    // Worn things, mounts and companions ask for different names; one table serves all.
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
                sets[set] = new(() => People.Split(People.Dress(item.Model, item.Tier)).ToDictionary(part => part.Part, part => part.Model));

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
            // The second blade is a part of its own, shown for the third strike only. Its skeleton is the model at the root.
            bundle.Add(Template.Node("Reaper", Template.Model("Reaper"), Template.Component("SkillReaper", ("weapon", "Weapon")))
                .With(Template.Node("Weapon", Template.Model("ReaperBlade", ("skeleton", "")))));
            bundle.Add("Reaper.glb", ModelFile.Write(Beasts.Build(Companions["reaper"])));
            bundle.Add("Reaper.states.tsv", s_reaperStates);
            bundle.Add("ReaperBlade.glb", ModelFile.Write(Beasts.Build(Companions["reaper-blade"]) with { Clips = [] }));
        });
        // One tier shows how weapons look; what has no tiers is shown in any case.
        book.AddSheet("gear", () => Sheet.Draw(ItemEntry.All
            .Where(item => item.HasModel && !item.IsArmour)
            .Where(item => item.Tier == 2 || item.Slot >= ItemEntry.Wings || item.Kind is Raven or Arrow or Companion)
            .Select(item => (item.Name, Build(item))), 300, 8));
    }

    // What the game looks for on a thing, by the way it is carried.
    static IEnumerable<JsonObject> Components(ItemEntry item, Model model)
    {
        yield return Template.Component("Equipment");
        if (model.Rig == People.Rig)
            yield return Template.Component("BoneRemap");
        var own = Companions.TryGetValue(item.Model, out var recipe) ? recipe.Words.GetValueOrDefault("is") : null;
        if (own is not null)
            yield return Template.Component(own[0], [.. own.Skip(1).Chunk(2).Select(pair => (pair[0], (JsonNode?)pair[1]))]);
    }

    /// <summary>What a class holds in its right and left hand when it is dressed for a picture.</summary>
    public static (ItemEntry Right, ItemEntry? Left) ArmsOf(int characterClass, int tier)
    {
        // Best is a weapon for this class alone, and last comes one for everybody.
        var right = ItemEntry.All.Where(item => item.Slot == ItemEntry.RightHand && item.Tier == tier && item.Classes.Contains(characterClass))
            .MinBy(item => (item.Classes.Length == People.Names.Length, item.Classes.Length > 1, item.Id))!;
        if (right.Kind == ShortSword)
            return (right, right);
        var hasFreeHand = right.Hands == 1 && right.Kind != Fist;
        var left = ItemEntry.All.Where(item => item.Slot == ItemEntry.LeftHand && item.Classes.Contains(characterClass) && item.Kind != Raven)
            .Where(item => hasFreeHand || item.Kind == Arrow)
            .OrderBy(item => item.Classes.Length).ThenByDescending(item => item.Tier == tier).FirstOrDefault();
        return (right, left);
    }

    /// <summary>A thing that is no armour.</summary>
    public static Model Build(ItemEntry item)
    {
        if (!Companions.TryGetValue(item.Model, out var companion))
            return Hold(item.Model, item.Tier);
        return item.Slot == ItemEntry.Wings ? Beasts.Build(Tiers.Apply(companion, item.Tier), .74f + .11f * item.Tier) : Beasts.Build(companion);
    }

    /// <summary>The colours of an item's picture, for its body and its fittings: those of the named roles, or what is seen of it on its wearer.</summary>
    public static IEnumerable<Vector3> ColorsOf(ItemEntry item, string? roles) =>
        roles?.Split('/').Select(role => ColorOf(item, role)) ?? People.SeenOf(s_parts[item.Slot - ItemEntry.Helm], item.Model, item.Tier);

    static Vector3 ColorOf(ItemEntry item, string role)
    {
        var recipe = item switch
        {
            { IsArmour: true } => Tiers.Apply(People.Complete(People.Classes[item.Model]), item.Tier),
            { Slot: ItemEntry.Wings } => Tiers.Apply(Companions[item.Model], item.Tier),
            _ => Companions.GetValueOrDefault(item.Model) ?? Arm(item.Model, item.Tier),
        };
        // "accent>main": finer gear has another colour there.
        var shown = role.Split('>')[item.Tier > 1 ? ^1 : 0];
        var isThere = recipe.Pieces.Any(piece => piece.Color == shown && piece.FromTier <= item.Tier && piece.ToTier >= item.Tier
            && (!item.IsArmour || People.PartOf(piece.Bone) == s_parts[item.Slot - ItemEntry.Helm]));
        if (!isThere) throw new FormatException($"Icons/Items.txt: {item.Name} has no colour {shown}");
        return Palette.Find(recipe, shown, item.Tier);
    }

    static Recipe Arm(string name, int tier) => Tiers.Weather(Weapons[name].Copy(colors: Weapons["tiers"].Colors), tier);

    /// <summary>A thing in the hand, in the space of the grip. What covers both hands is worn like a glove instead.</summary>
    public static Model Hold(string name, int tier)
    {
        var recipe = Arm(name, tier);
        var rig = recipe.Pieces.All(piece => piece.Bone == "root") ? s_hand : People.Rig;
        return new() { Rig = rig, Faces = Baker.Bake(recipe, rig, new Finish(Foot: .92f, Top: 1.05f, Reach: .3f), tier), Height = 1, Radius = .5f };
    }
}
