using Talveria.Client.Items;

namespace Talveria.Client.Map;

/// <summary>Names a surface of a model by its number.</summary>
public sealed class ElementalMaterialData
{
    public int ID { get; set; }
}

/// <summary>Tints surfaces of a model in the colour of an element: its unit's, or that of the map on which it stands.</summary>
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

    // The next unit that gets the model from its pool may have no element. A model that is only hidden with its unit keeps its colour.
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
        if (Renderer.Live() is not { } model) return;
        foreach (var data in Data)
            if (data.ID >= 0 && data.ID < model.MaterialCount) model.MaterialAt(data.ID).Set("_ElementColor", color);
    }
}

/// <summary>Gives the pieces of an emitter the colour of an element.</summary>
public sealed class ElementalParticle : Component
{
    public byte ElementalAttribute { get; set; }
    public Emitter? ParticleSystem { get; set; }

    protected override void OnCreate() => SetParticleColor();

    public void SetParticleColor() => (ParticleSystem ??= Node.Get<Emitter>())?.Colors = [ElementAttributeType.GetColor(ElementalAttribute)];
}
