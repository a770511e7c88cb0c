/*
 * Turns small JSON texts into nodes and checks the result. Make zips one text into an in-memory
 * bundle, asks Assets for the node factory stored in it and calls that factory once. Door and
 * Swing exist only to receive values of various kinds from JSON, and the tests that mention Door
 * register it before they call Make. Unusable members are expected to be skipped, while an
 * unusable template as a whole must throw InvalidDataException.
 */
using System.Numerics;

namespace Talveria.Tests.Engine;

public sealed class TemplateTests : CleanStart
{
    readonly TestLog _log = new();

    public override void Dispose()
    {
        _log.Dispose();
        base.Dispose();
    }

    sealed class Door : Component
    {
        public Node? Leaf { get; set; }
        public Lamp? Light { get; set; }
        public Dictionary<string, int>? Map { get; set; }
        public string Secret { get; private set; } = "kept";
        public Swing[] Swings { get; set; } = [];
    }

    /// <summary>
    /// A record, so that Assert.Equal compares the values of two swings and not their references.
    /// </summary>
    sealed record Swing
    {
        public float Angle { get; set; }
        public Blend Kind { get; set; }
    }

    /// <summary>
    /// The file is requested without its extension, and the root node takes the name "Thing" from
    /// it when the JSON gives none.
    /// </summary>
    static Node Make(string text) => Assets.Get<Func<Node>>(new Bundle("things", InMemoryHttpServer.Zip(("Thing.json", text))), "Thing")!();

    [Fact]
    public void A_template_creates_nodes_with_their_positions_properties_and_references()
    {
        Template.Register<Door>();
        var node = Make("""
            { "position": [1, 2, 3], "rotation": [0, 90, 0], "layer": 5,
              "components": [ { "type": "Door", "leaf": "Leaf", "light": "Leaf/Lamp", "swings": [ { "angle": 30, "kind": "add" } ] } ],
              "children": [ { "name": "Leaf", "active": false,
                  "children": [ { "name": "Lamp", "components": [ { "type": "Lamp", "reach": 7, "color": [1, 0.5, 0] } ] } ] } ] }
            """);

        Assert.Equal("Thing", node.Name);
        Assert.Equal(new Vector3(1, 2, 3), node.LocalPosition);
        Assert.Equal(5, node.Layer);
        Assert.Equal(90, node.Yaw, 3);
        var door = node.Get<Door>()!;
        // The components stand before the children in the JSON, so "Leaf" and "Leaf/Lamp" can only
        // be resolved once the children exist.
        Assert.Same(node.Find("Leaf"), door.Leaf);
        Assert.Equal((7, new Vector3(1, 0.5f, 0)), (door.Light!.Reach, door.Light.Color));
        Assert.Equal(new Swing { Angle = 30, Kind = Blend.Add }, Assert.Single(door.Swings));
        Assert.False(door.Leaf!.Active);
    }

    [Fact]
    public void Forbidden_or_invalid_types_and_values_are_skipped()
    {
        Template.Register<Door>();
        var node = Make("""
            { "components": [
                { "type": "System.IO.FileStream", "path": "/etc/passwd" }, { "type": "Window" }, { "type": 5 }, { },
                { "type": "Door", "secret": "changed", "leaf": 7, "node": "x", "map": { "a": 1 }, "isDestroyed": true,
                    "light": "No/Where", "swings": [ 1, 2 ], "nothing": null },
                { "type": "Lamp", "reach": "far", "strength": 1e99, "color": [1, 2], "enabled": false } ] }
            """);

        // Of the six entries, the first four give no component, which leaves Door and Lamp.
        Assert.Equal(2, node.Components.Count);
        var door = node.Get<Door>()!;
        Assert.Equal("kept", door.Secret);
        Assert.Null(door.Leaf);
        Assert.Null(door.Light);
        Assert.Null(door.Map);
        // The numbers 1 and 2 are not objects, so they are dropped and do not become swings with
        // default values.
        Assert.Empty(door.Swings);
        Assert.False(door.IsDestroyed);

        // The lamp keeps its default reach and strength, because only "enabled" has a valid value.
        var lamp = node.Get<Lamp>()!;
        var standard = new Lamp();
        Assert.Equal((standard.Reach, standard.Strength), (lamp.Reach, lamp.Strength));
        Assert.False(lamp.Enabled);
    }

    [Theory]
    [InlineData("")]
    [InlineData("[]")]
    [InlineData("{ \"children\": [ 1 ] }")]
    [InlineData("{ \"name\": ")]
    public void Invalid_templates_are_refused(string text) => Assert.Throws<InvalidDataException>(() => Make(text));

    [Fact]
    public void Excessive_nesting_is_refused()
    {
        // The brackets are balanced, so only the depth of 5000 levels can cause the refusal.
        var deep = string.Concat(Enumerable.Repeat("{\"children\":[", 5000)) + string.Concat(Enumerable.Repeat("]}", 5000));
        Assert.Throws<InvalidDataException>(() => Make(deep));
    }
}
