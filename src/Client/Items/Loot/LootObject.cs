using System.Numerics;
using Talveria.Client.Map;
using Talveria.Client.World;

namespace Talveria.Client.Items;

/// <summary>Shows an item on the ground. The object jumps up when the item drops, glows in the colour of its rarity, and can be clicked.</summary>
public sealed class LootObject : Component
{
    /// <summary>The duration of the jump in seconds, and its height in cells.</summary>
    const float JUMP_TIME = 0.45f, JUMP_HEIGHT = 1.7f;

    /// <summary>The duration of the bounce relative to the jump. Its relative height is the square of that.</summary>
    const float BOUNCE = 0.4f;

    Node? _plate;
    uint _index;

    /// <summary>When the item dropped; null once it lies still.</summary>
    double? _droppedAt;

    /// <summary>Creates the name plate of the item, which also loads its icon.</summary>
    public static Func<LootObject, Node>? MakeNamePlate { get; set; }

    /// <summary>The part that jumps.</summary>
    public Node? Body { get; set; }
    public SpriteRenderer? Renderer { get; set; }
    public Node? Highlight { get; set; }
    public Node? HighlightQuad { get; set; }
    public Node? Particles { get; set; }

    public Item? Item { get; private set; }

    /// <summary>Raised when the object shows another item.</summary>
    public Signal OnChange { get; } = new();

    protected override void OnCreate()
    {
        foreach (var collider in Node.All<Collider>()) Listen(collider.OnPress, HandlePress);
        if (MakeNamePlate is not null) _plate = Node.Add(MakeNamePlate(this));
    }

    protected override void OnDisable() => Item = null;

    public void SetData(LootData loot)
    {
        _index = loot.Index;
        Item = loot.Item;
        _droppedAt = loot.State != 0 ? Game.Clock.Now : null;
        var glows = (loot.VFXFlags & LootData.HIGHLIGHT) != 0;
        // The highlight is projected onto the ground. Maps in the sky have none, and use a flat image instead.
        var isInSky = WorldData.IsFlyZone();
        Show(Highlight, glows && !isInSky);
        Show(HighlightQuad, glows && isInSky);
        Show(Particles, (loot.VFXFlags & LootData.PARTICLES) != 0);
        ShowJump(_droppedAt is null ? float.MaxValue : 0);
        SetDisplayName();
        OnChange.Invoke();
    }

    public void SetDisplayName() => _plate?.Active = LootManager.IsDisplayItemName;

    void Show(Node? part, bool isShown)
    {
        if (part is null) return;
        part.Active = isShown;
        // Coins keep the colours of their template.
        if (!isShown || Item!.Id == Item.Zen) return;
        var tint = Item.ThemedNameColor;
        foreach (var decal in part.All<Decal>()) decal.Color = tint with { A = decal.Color.A };
        foreach (var emitter in part.All<Emitter>()) emitter.Colors = [tint, tint, tint];
    }

    protected override void OnUpdate()
    {
        if (_droppedAt is { } droppedAt) ShowJump((float)(Game.Clock.Now - droppedAt) / JUMP_TIME);
    }

    /// <summary>Places and scales the item for a moment of its jump.</summary>
    /// <param name="time">0 at the start, 1 when the item first touches the ground.</param>
    void ShowJump(float time)
    {
        if (time >= 1 + BOUNCE) _droppedAt = null;
        if (Body is null) return;
        Body.LocalPosition = new(0, JUMP_HEIGHT * HeightAt(time), 0);
        // The item grows to its full size in the first third of the jump.
        Body.LocalScale = new Vector3(Math.Min(1, 0.3f + 2 * Math.Min(1, time)));
    }

    /// <summary>The height relative to <see cref="JUMP_HEIGHT"/>.</summary>
    static float HeightAt(float time)
    {
        if (time < 1) return Arc(time);
        return time < 1 + BOUNCE ? BOUNCE * BOUNCE * Arc((time - 1) / BOUNCE) : 0;

        static float Arc(float part) => 4 * part * (1 - part);
    }

    void HandlePress()
    {
        if (Item is not null && WorldCallbacks.IsAllowedToClickObject()) LootManager.Loot(_index, checkDistance: true);
    }
}
