using Talveria.Client.Items;

namespace Talveria.Client.Ui;

/// <summary>The small pictures of the elements.</summary>
static class ElementBadge
{
    /// <summary>None for what is no element.</summary>
    public static Sprite? Get(int element) =>
        ElementAttributeType.Is(element) ? AssetManager.LoadBuiltIn<SpriteAtlas>("Elements")?.Find($"Element_{element}") : null;
}
