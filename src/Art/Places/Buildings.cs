using System.Numerics;
using System.Text.Json.Nodes;
using Talveria.Art.Effects;
using Talveria.Art.Models;
using static Talveria.Art.Models.RecipeReader;

namespace Talveria.Art.Places;

/// <summary>Makes the nodes of things that react to players or events, such as doors, gates, roofs and seats.</summary>
static class Buildings
{
    // The offset of an open grate. It sinks into the ground, because its frame is too low to hide a raised one.
    const float OpenHeight = -3.1f;

    /// <summary>Makes a node for a thing, with a child for each interactive part. Returns null if the thing has none.</summary>
    public static JsonObject? Make(Spot spot, float height)
    {
        // Recipes are right-handed and scenes are left-handed, so x is negated.
        var words = Thing.All[spot.Thing].Recipe.Settings;
        var parts = new List<JsonObject>();
        if (words.TryGetValue("cover", out var cover))
            parts.Add(Template.Node("Roof", Model(cover[0], spot), Template.Component("AI_Roof")));
        if (words.TryGetValue("door", out var door))
            parts.Add(Template.Node("Door", Model(door[0], spot), Template.Component("AI_SimpleDoor", ("openAudioAsset", "DoorOpen")))
                .At(-Number(door[1]), 0, Number(door[2])));
        if (words.TryGetValue("wings", out var wings))
        {
            for (var side = -1; side <= 1; side += 2)
                parts.Add(Template.Node(side < 0 ? "Left" : "Right", Model(wings[0], spot),
                    Template.Component("AI_GateDoor", ("translateX", -side * Number(wings[3])))).At(side * Number(wings[1]), 0, Number(wings[2])));
        }
        if (words.TryGetValue("sink", out var grate))
            parts.Add(Template.Node("Grate", Model(grate[0], spot),
                Template.Component("AI_AnimatedGate", ("openAudioAsset", "GateOpen"), ("closeAudioAsset", "GateClose")),
                Template.Component("AnimatorSpeed", ("speed", Track.Pace))));
        if (words.TryGetValue("rest", out var rest))
            parts.Add(Template.Node("Seat", Template.Component("AI_Rest", ("kind", rest[0])), Template.Collider(1.6f, .6f, .6f)));
        if (words.TryGetValue("emblem", out var emblem))
            parts.Add(Template.Node("Emblem", Template.Component("AI_CastleSiegeFlag"))
                .At(-Number(emblem[0]), Number(emblem[1]), Number(emblem[2]), scale: Number(emblem[3])));
        return parts.Count == 0 ? null : Template.Node(spot.Thing, []).At(spot.Position.X, height, spot.Position.Y, spot.Yaw, spot.Scale).With(parts);
    }

    /// <summary>Makes the node of a group, which is named after its component and contains its things.</summary>
    public static JsonObject Make(Group group, float height) =>
        Template.Node(group.Spot.Thing, Template.Component(group.Spot.Thing).Set(group.Properties))
            .At(group.Spot.Position.X, height, group.Spot.Position.Y, group.Spot.Yaw)
            .With(group.Things.Select(spot => Template.Node(spot.Thing, Model(spot.Thing, spot))
                .At(spot.Position.X, spot.Lift, spot.Position.Y, spot.Yaw, spot.Scale)
                .With(Thing.All[spot.Thing].Effect is var (name, lift) ? [EffectBook.Make(name, name).At(0, lift, 0)] : [])));

    /// <summary>Adds the model of a grate, with animations that lower and raise it.</summary>
    public static void AddGrate(Bundle bundle, string name)
    {
        var thing = Thing.All[name].Model;
        bundle.Add(name + ".glb", ModelFile.Write(new Model
        {
            Rig = thing.Rig, Faces = thing.Faces, Height = thing.Height, Radius = thing.Radius,
            Clips = [Move("Open", 0, OpenHeight), Move("Close", OpenHeight, 0)],
        }));
        bundle.Add(name + ".states.tsv", "Close\tClose\thold\t\nOpen\tOpen\thold\t\n");

        static Clip Move(string clip, float from, float to) =>
            new(clip, .7f, Ending.Hold, false, [0, .7f], new Dictionary<string, Bend[]>
            {
                ["grate"] = [new(default, new Vector3(0, from, 0)), new(default, new Vector3(0, to, 0))],
            });
    }

    static JsonObject Model(string asset, Spot spot)
    {
        var model = spot.A == "-" ? Template.Scenery(asset) : Template.Scenery(asset, ("colorA", spot.A));
        return Thing.All[asset].Recipe.Settings.TryGetValue("sheer", out var sheer) ? model.Set([$"opacity={sheer[0]}"]) : model;
    }
}
