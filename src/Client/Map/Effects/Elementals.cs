using Talveria.Client.Items;

namespace Talveria.Client.Map;

/// <summary>The index of a material of a model.</summary>
public sealed class ElementalMaterialData
{
    public int ID { get; set; }
}

/// <summary>Tints materials of a model in the colour of an element: its unit's, or the map's for map objects.</summary>
public sealed class ElementalMaterial : Component
{
    public Model? Renderer { get; set; }
    public ElementalMaterialData[] Data { get; set; } = [];
    public bool IsMapObject { get; set; }

    protected override void OnCreate()
    {
        Renderer ??= Node.GetBelow<Model>();
        if (IsMapObject) Listen(WorldManager.OnLoadMapFinished, _ => SetElementalAttribute(WorldManager.ElementalAttribute));
    }

    protected override void OnEnable()
    {
        if (IsMapObject) SetElementalAttribute(WorldManager.ElementalAttribute);
    }

    // Resets the colour of a model that returns to its pool, because its next unit may have no element.
    // A model that is only hidden with its unit keeps the colour.
    protected override void OnDisable()
    {
        if (!IsMapObject && !Node.Active) Tint(Color.White);
    }

    public void SetElementalAttribute(byte id)
    {
        if (ElementAttributeType.Is(id)) Tint(ElementAttributeType.GetColor(id));
    }

    void Tint(Color color)
    {
        if (Renderer.NullIfDestroyed() is not { } model) return;
        foreach (var data in Data)
            if (data.ID >= 0 && data.ID < model.MaterialCount) model.MaterialAt(data.ID).Set("_ElementColor", color);
    }
}

/// <summary>Gives the particles of an emitter the colour of an element.</summary>
public sealed class ElementalParticle : Component
{
    public byte ElementalAttribute { get; set; }
    public Emitter? ParticleSystem { get; set; }

    protected override void OnCreate() => SetParticleColor();

    public void SetParticleColor() => (ParticleSystem ??= Node.Get<Emitter>())?.Colors = [ElementAttributeType.GetColor(ElementalAttribute)];
}
