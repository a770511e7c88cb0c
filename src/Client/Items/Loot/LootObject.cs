using System.Numerics;
using Talveria.Client.Map;
using Talveria.Client.World;

namespace Talveria.Client.Items;

/// <summary>What a player sees of a thing on the ground. It leaps from where it fell, glows in its rarity, and is picked up by a press.</summary>
public sealed class LootObject : Component
{
    /// <summary>Seconds and cells of the leap.</summary>
    const float LEAP_TIME = 0.45f, LEAP_HEIGHT = 1.7f;

    /// <summary>The time of the bounce as a part of the leap's. Its height is the square of that.</summary>
    const float BOUNCE = 0.4f;

    Node? _plate;
    uint _index;

    /// <summary>When the thing fell; none once it lies still.</summary>
    double? _fellAt;

    /// <summary>Makes the plate with the name of the thing, which also fetches its icon.</summary>
    public static Func<LootObject, Node>? MakePlate { get; set; }

    /// <summary>The part that leaps.</summary>
    public Node? Body { get; set; }
    public SpriteRenderer? Renderer { get; set; }
    public Node? Highlight { get; set; }
    public Node? HighlightQuad { get; set; }
    public Node? Particles { get; set; }

    public Item? Item { get; private set; }

    /// <summary>The object stands for another thing now.</summary>
    public Signal OnChange { get; } = new();

    protected override void OnCreate()
    {
        foreach (var collider in Node.All<Collider>()) Listen(collider.OnPress, HandlePress);
        if (MakePlate is not null) _plate = Node.Add(MakePlate(this));
    }

    protected override void OnDisable() => Item = null;

    public void SetData(LootData loot)
    {
        _index = loot.Index;
        Item = loot.Item;
        _fellAt = loot.State != 0 ? Game.Clock.Now : null;
        var glows = (loot.VFXFlags & LootData.HIGHLIGHT) != 0;
        // The highlight is cast onto the ground. Where there is none, a flat picture takes its place.
        var isGroundless = WorldData.IsFlyZone();
        Show(Highlight, glows && !isGroundless);
        Show(HighlightQuad, glows && isGroundless);
        Show(Particles, (loot.VFXFlags & LootData.PARTICLES) != 0);
        Lift(_fellAt is null ? float.MaxValue : 0);
        SetDisplayName();
        OnChange.Invoke();
    }

    public void SetDisplayName() => _plate?.Active = LootManager.IsDisplayItemName;

    void Show(Node? part, bool isShown)
    {
        if (part is null) return;
        part.Active = isShown;
        var isGolden = Item!.Id == Item.Zen;
        if (!isShown || isGolden) return;
        var tint = Item.Tint;
        foreach (var decal in part.All<Decal>()) decal.Color = tint with { A = decal.Color.A };
        foreach (var emitter in part.All<Emitter>()) emitter.Colors = [tint, tint, tint];
    }

    protected override void OnUpdate()
    {
        if (_fellAt is { } fell) Lift((float)(Game.Clock.Now - fell) / LEAP_TIME);
    }

    /// <summary>Shows the thing at a moment of its leap.</summary>
    /// <param name="time">0 at the beginning, 1 when it first touches the ground.</param>
    void Lift(float time)
    {
        if (time >= 1 + BOUNCE) _fellAt = null;
        if (Body is null) return;
        Body.LocalPosition = new(0, LEAP_HEIGHT * HeightAt(time), 0);
        // It begins small, and has its full size after a third of the leap.
        Body.LocalScale = new Vector3(Math.Min(1, 0.3f + 2 * Math.Min(1, time)));
    }

    /// <summary>The height as a part of the leap's.</summary>
    static float HeightAt(float time)
    {
        if (time < 1) return Arc(time);
        return time < 1 + BOUNCE ? BOUNCE * BOUNCE * Arc((time - 1) / BOUNCE) : 0;

        static float Arc(float part) => 4 * part * (1 - part);
    }

    void HandlePress()
    {
        if (Item is not null && WorldQuestions.IsAllowedToClickObject()) LootManager.Loot(_index, checkDistance: true);
    }
}
