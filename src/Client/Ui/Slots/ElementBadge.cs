using Talveria.Client.Items;

namespace Talveria.Client.Ui;

/// <summary>The small pictures of the elements.</summary>
static class ElementBadge
{
    /// <summary>The picture of an element; none for any other number.</summary>
    public static Sprite? Get(int element) =>
        ElementAttributeType.Is(element) ? AssetManager.LoadBuiltIn<SpriteAtlas>("Elements")?.Find($"Element_{element}") : null;
}
