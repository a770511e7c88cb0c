using System.Text.Json.Nodes;
using Talveria.Art.Models;
using Talveria.Art.Places;

namespace Talveria.Art.Effects;

/// <summary>Templates of things that come and go in the world: rings, gates, loot, and all effects.</summary>
public static class Objects
{
    const string Threat = "#ff5238";

    public static void AddTo(ArtBook book)
    {
        book.Add("built_in", bundle =>
        {
            Sprites.AddTo(bundle);
            Decals.AddTo(bundle);
        });

        Skills.AddTo(book);
        book.AddSheet("effects", EffectSheet.Draw);
        foreach (var group in EffectBook.Names.GroupBy(effect => effect.Bundle))
        {
            book.Add(group.Key, bundle =>
            {
                foreach (var effect in group)
                    Add(bundle, EffectBook.Make(effect.Family, effect.Name, effect.Color));
            });
        }

        book.Add("projectors", bundle =>
        {
            // Rings are laid under a unit at three times its radius.
            Add(bundle, Ring("Shadow", "blob", 1, "#0000006b", false));
            Add(bundle, Ring("Target", "ring", 1.35f, Threat, false));
            Add(bundle, Ring("PvP", "circle", 1.1f, "#ffffff", true));
        });
        book.Add("gates", bundle =>
        {
            for (var type = 0; type < 4; type++)
                Add(bundle, Gate(type));
        });
        book.Add("loot", bundle =>
        {
            foreach (var (name, model) in Loot.Models)
                bundle.Add(name + ".glb", ModelFile.Write(model));
            Add(bundle, Loot.Zen());
            Add(bundle, Loot.Item());
        });
        book.Add("effect", bundle =>
        {
            Add(bundle, EventObjects.Pedestal());
            foreach (var bed in EventObjects.PearlBeds())
                Add(bundle, bed);
            for (var kind = 1; kind <= 3; kind++)
                Add(bundle, Loot.Relic($"BloodCastleWeapon0{kind}"));
            for (var i = 0; i < 4; i++)
            {
                Add(bundle, Template.Node($"Corpse_{i}", Template.Component("Model", ("asset", "Grave"))));
                Add(bundle, Template.Node($"IObject_{i}", Template.Component("Model", ("asset", "Chest")),
                    Template.Component("ObjectInteractable"), Collider(1.1f, 1, .9f)));
            }
        });
    }

    public static void Add(Bundle bundle, JsonObject template) => bundle.Add(template["name"] + ".json", Template.Text(template));

    public static JsonObject Collider(float width, float height, float depth) =>
        Template.Component("Collider", ("center", Template.List(0, height / 2, 0)), ("size", Template.List(width, height, depth)));

    static JsonObject Ring(string name, string sprite, float width, string color, bool pulses) =>
        Template.Node(name, Template.Component("DecalController", ("decalObj", "Ring"), ("isOpacity", pulses), ("opacityRange", Template.List(.45f, 1))))
            .With(Template.Node("Ring", Template.Component("Decal", ("sprite", sprite), ("width", Template.Round(width)), ("color", color), ("blend", "mix"))));

    // An arch of two ribs; between them hangs the light of the old stones. The first kind is sealed.
    static JsonObject Gate(int type)
    {
        string[] colors = ["#8b8178", "#5ff0dc", "#ffb347", "#9fd8ff"];
        var light = EffectBook.Make("Gate", "Light", colors[type]);
        return Template.Node($"Gate_{type}", Template.Component("GateObject"),
            Template.Component("Model", ("asset", "GateArch"), ("colorA", colors[type])), Collider(4, 4.4f, 1.6f))
            .With(Template.Node("Name").At(0, 5, 0), light);
    }
}
