/*
 * Names the built-in icons and finds the sprite of each in one atlas. The name of an enum member
 * is also the key of its sprite, so the two must be renamed together. Prepare asks for the atlas
 * early on a pool thread, and Sprite asks for it again at each use.
 */
namespace Talveria.Client.Ui;

/// <summary>Built-in item icons, for things that are not items: <c>new Picture(ItemArt.Gift.Sprite)</c>.</summary>
public enum ItemArt : byte
{
    /// <summary>
    /// Stands for no icon: Sprite returns null for it without touching the atlas.
    /// </summary>
    None,
    Amulet, Anchor, Apple, Armour, Arrows, Axe, Ball, Band, Banner, BatWings, Bell, Bolts, Bomb, Bone, Book, Boots, Bow, Bracers, BroadBlade,
    Cake, Cape, Charm, Chest, Circlet, ClaspedBook, Claw, Cloak, Cloth, Clover, Coin, Coins, Crate, Crook, Crossbow, Crown, Crystals, CurvedSword,
    Dagger, DoubleAxe, Dragon, DropGem, Earrings, Egg, Elixir, Ember, Eye, Fang, Feather, FeatherWings, FlameSword, Fox, Gear, Gem, Gift, Gloves,
    GreatSword, Gun, Hammer, Hat, HeartGem, Helm, Herb, Hide, Hood, Hoops, Horn, HornedHelm, Horse, Hourglass, Ingot, Jar, Jellyfish, Jug, Key,
    Keys, Lance, Lantern, LeafWings, Letter, LinkedRings, LongGem, Mace, Map, Mask, Meat, Medallion, Mug, Mushroom, NameTag, Necklace, OpenBook,
    Orb, Ore, OvalGem, Owl, Pants, Pass, Pearl, Pickaxe, Planks, Potion, Pouch, Quiver, Ram, Rapier, Raven, Ring, RingedOrb, Robe, Rocket,
    RolledScroll, RoundShield, RuneMace, RuneStone, Saddle, Scale, Sceptre, Scroll, Scythe, Seed, SeedSphere, Shard, Shield, Shoes, ShortSword,
    Signet, Skirt, Skull, Spear, Sphere, Staff, StarDisc, StarGem, Sword, Ticket, Token, TowerShield, Trident, Trophy, Turtle, Vest, Vial, Wand,
    Wheel, Wing, Wisp, Wolf,
}

public static class ItemArts
{
    /// <summary>
    /// Null when the atlas cannot be had; Sprite then gives null, too.
    /// </summary>
    static SpriteAtlas? Atlas => AssetManager.LoadBuiltIn<SpriteAtlas>("ItemArt");

    /// <summary>Loads the icons on another thread, before the HUD needs them.</summary>
    [RunAtStart] static void Prepare() => Task.Run(static () => Atlas);

    extension(ItemArt art)
    {
        public Sprite? Sprite => art == ItemArt.None ? null : Atlas?.Find(art.ToString());
    }
}
