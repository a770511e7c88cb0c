using Talveria.Client.Items;

namespace Talveria.Client.Ui;

/// <summary>The icons of the elements.</summary>
static class ElementBadge
{
    /// <summary>The icon of an element, or null for any other number.</summary>
    public static Sprite? Get(int element) =>
        ElementAttributeType.Is(element) ? AssetManager.LoadBuiltIn<SpriteAtlas>("Elements")?.Find($"Element_{element}") : null;
}
