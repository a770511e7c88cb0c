using System.Text.Json.Nodes;
using Talveria.Art.Models;
using Talveria.Art.Places;

namespace Talveria.Art.Effects;

/// <summary>Adds the templates of objects that spawn at run time, such as gates, loot and effects.</summary>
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
                    bundle.Add(EffectBook.Make(effect.Family, effect.Name, effect.Color));
            });
        }

        book.Add("projectors", bundle =>
        {
            // Widths are relative: 1 is three times the radius of the unit that has the ring.
            bundle.Add(Ring("Shadow", "blob", 1, "#0000006b", false));
            bundle.Add(Ring("Target", "ring", 1.35f, Threat, false));
            bundle.Add(Ring("PvP", "circle", 1.1f, "#ffffff", true));
        });
        book.Add("gates", bundle =>
        {
            for (var type = 0; type < 4; type++)
                bundle.Add(Gate(type));
        });
        book.Add("loot", bundle =>
        {
            foreach (var (name, model) in Loot.Models)
                bundle.Add(name + ".glb", ModelFile.Write(model));
            bundle.Add(Loot.Zen());
            bundle.Add(Loot.Item());
        });
        book.Add("effect", bundle =>
        {
            bundle.Add(EventObjects.Pedestal());
            foreach (var bed in EventObjects.PearlBeds())
                bundle.Add(bed);
            // Servers use ids for three relics, four graves and five chests. All look the same, but the last chest is open.
            for (var id = 1; id <= 3; id++)
                bundle.Add(Loot.Relic($"BloodCastleWeapon0{id}"));
            for (var id = 0; id < 4; id++)
                bundle.Add(Template.Node($"Corpse_{id}", Template.Model("Grave")));
            for (var id = 0; id < 5; id++)
                bundle.Add(Chest(id, isOpen: id == 4));
        });
    }

    static JsonObject Chest(int id, bool isOpen)
    {
        var chest = Template.Node($"IObject_{id}", Template.Model(isOpen ? "OpenChest" : "Chest"),
            Template.Component("ObjectInteractable"), Template.Collider(1.1f, 1, .9f));
        // The light marks a full chest even if monsters hide it.
        return isOpen ? chest : chest.With(EffectBook.Make("Rare", "Light", "#ffc04a"));
    }

    static JsonObject Ring(string name, string sprite, float width, string color, bool pulses) =>
        Template.Node(name, Template.Component("DecalController", ("isOpacity", pulses), ("opacityRange", Template.List(.45f, 1))),
            Template.Component("Decal", ("sprite", sprite), ("width", Template.Round(width)), ("color", color), ("blend", "mix")));

    // An arch filled with light. The ring on the ground can be clicked too. Gates of type 0 lead nowhere, so their light is grey.
    static JsonObject Gate(int type)
    {
        string[] colors = ["#8b8178", "#5ff0dc", "#ffb347", "#9fd8ff"];
        var light = EffectBook.Make("Gate", "Light", colors[type]);
        return Template.Node($"Gate_{type}", Template.Component("GateObject"),
            Template.Scenery("GateArch", ("colorA", colors[type])), Template.Collider(4, 4.4f, 1.6f))
            .With(Template.Node("Name").At(0, 5, 0), Template.Node("Ring", Template.Collider(3.4f, .2f, 3.4f)), light);
    }
}
