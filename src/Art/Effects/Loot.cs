using System.Text.Json.Nodes;
using Talveria.Art.Models;
using Talveria.Art.Places;

namespace Talveria.Art.Effects;

/// <summary>Templates of items and money on the ground.</summary>
static class Loot
{
    const float Scale = 1.2f;

    public static readonly IReadOnlyList<(string Name, Model Model)> Models = [.. Load()];

    public static JsonObject Zen() => Template.Node("LootZen", Template.Component("LootObject", ("body", "Body")), Template.Collider(1, .7f, 1))
        .With(Template.Node("Body").With(Shape("Coins"), Glint(.15f)), Pool("#e3b04c66"));

    // Shows the item's icon above the ground. The server decides which items have the highlight and the sparks.
    public static JsonObject Item() => Template.Node("LootObject",
            Template.Component("LootObject", ("body", "Body"), ("renderer", "Body/Icon"), ("highlight", "Glow"),
                ("highlightQuad", "Halo"), ("particles", "Sparks")),
            Template.Collider(1, 1.2f, 1))
        .With(
            Template.Node("Body").With(
                Template.Node("Icon", Template.Component("SpriteRenderer", ("size", Template.List(1, 1)), ("facesCamera", true))).At(0, .5f, 0),
                Glint(.6f)),
            Pool("#ffffff66"), EffectBook.Make("LootHalo", "Halo"), EffectBook.Make("Rare", "Sparks"));

    /// <summary>The sword of the Blood Keep event, in a beam of light. It is shown on the ground or above the player who carries it.</summary>
    public static JsonObject Relic(string name) => Template.Node(name).With(
        Template.Node("Blade", Template.Model("loot/Blade", ("colorA", "#5ff0dc"))).At(0, 2.2f, 0, EventObjects.Facing, 1.6f),
        EffectBook.Make("RelicBeam", "Beam", "#5ff0dc"));

    static JsonObject Glint(float height) => EffectBook.Make("LootGlint", "Glint").At(0, height, 0);

    static JsonObject Shape(string model) => Template.Node(model, Template.Model(model)).At(0, 0, 0, 0, Scale);

    static JsonObject Pool(string color) =>
        Template.Node("Glow", Template.Component("Decal", ("sprite", "pool"), ("width", 1.5), ("color", color), ("blend", "add")));

    static IEnumerable<(string, Model)> Load()
    {
        var recipes = RecipeReader.Load("Loot.txt");
        recipes.Remove("common", out var common);
        foreach (var (name, recipe) in recipes)
        {
            var rig = new Rig([]);
            yield return (name, new Model
            {
                Rig = rig, Faces = Baker.Bake(recipe.Copy(colors: common!.Colors), rig, Finish.Thing(.7f)), Height = .7f, Radius = .4f,
            });
        }
    }
}
