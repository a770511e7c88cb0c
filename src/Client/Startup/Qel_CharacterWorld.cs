using Talveria.Client.Assets;
using Talveria.Client.Items;
using Talveria.Engine;

namespace Talveria.Client.Startup;

/// <summary>The signs of the elements, for the plates over units and for windows. They are cut out once and kept for the run.</summary>
public static class Qel_CharacterWorld
{
    static readonly Lazy<Sprite?[]> s_sprites = new(static () =>
    {
        var atlas = AssetManager.LoadBuiltIn<SpriteAtlas>("Elements");
        return [.. Enumerable.Range(ElementAttributeType.FIRE, ElementAttributeType.DARKNESS).Select(id => atlas?.Find($"Element_{id}"))];
    });

    /// <summary>The sign of an element by its number less one, or none.</summary>
    public static Sprite? GetElementalAttributeSprite(int index) => s_sprites.Value.ElementAtOrDefault(index);
}
