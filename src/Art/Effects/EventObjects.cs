/*
 * Builds the node trees of a pedestal with three rings of light and of clam-shaped pearl beds,
 * which Objects.AddTo puts into the "effect" bundle. Components refer to child nodes by path, such
 * as "Bed/Pearls", so renaming a node means changing the path as well.
 */
using System.Text.Json.Nodes;
using Talveria.Art.Places;

namespace Talveria.Art.Effects;

/// <summary>Templates of objects that servers place during events.</summary>
static class EventObjects
{
    /// <summary>The yaw that turns an object towards the camera.</summary>
    public const float Facing = 135;

    /// <summary>The colours of the clams' lips, by type of pearl bed.</summary>
    static readonly string[] s_lips = ["#e08ab0", "#de9468", "#9fb8d8", "#efc878", "#5fd0c0"];

    /// <summary>
    /// The index is the stage in the node's name: entry 3 becomes Pearl3 at (-.16, .36, .44).
    /// </summary>
    static readonly (float X, float Z)[] s_pearls = [(0, .1f), (-.34f, .2f), (.34f, .2f), (-.16f, .44f), (.17f, .44f)];

    public static JsonObject Pedestal() =>
        Template.Node("ArkaWarPedestal", Template.Component("ArkaWarPedestal", ("stateEffect", "Rings")), Model("Pedestal")).With(
            Template.Node("Rings").With(Enumerable.Range(1, 3).Select(ring =>
                EffectBook.Make($"PedestalLight{ring}", $"Ring{ring}", "#ffb347"))));

    /// <summary>
    /// The index in s_lips becomes the number in MiningArea_0 to MiningArea_4, so reordering the
    /// colours would give them to other types.
    /// </summary>
    public static IEnumerable<JsonObject> PearlBeds() => s_lips.Select((lip, kind) => Template.Node($"MiningArea_{kind}",
            Template.Component("PandoraMiningArea",
                ("visible", "Bed"), ("stageEffect", "Bed/Pearls"), ("currentStatus", "Bar")),
            Template.Collider(2, 1.5f, 2))
        .With(
            Template.Node("Bed", Model("Clam", lip)).At(0, 0, 0, Facing).With(
                EffectBook.Make("PearlBed", "Shimmer", lip),
                Template.Node("Pearls").With(s_pearls.Select((at, stage) => Template.Node($"Pearl{stage}", Model("ClamPearl")).At(at.X, .36f, at.Z)))),
            Template.Node("Bar").At(0, 2.9f, 0)));

    static JsonObject Model(string asset, string color = "#ffffff") => Template.Model(asset, ("colorA", color));
}
