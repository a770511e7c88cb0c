/*
 * Holds the catalogue of things the player can open, as shared objects that serve both as data and
 * as keys. A MenuTile registers itself under an entry and binds its shortcut, while HudButton and
 * the tiles of UIMenu take their text, picture and node name from it. Entries compare by
 * reference, so one instance must be used everywhere: a second object with equal values would find
 * no tile.
 */
using System.Runtime.CompilerServices;

namespace Talveria.Client.Ui;

/// <summary>The rows of the menu.</summary>
public enum MenuGroup { Hero, Adventure, People, Events, Market, Game }

/// <summary>
/// An entry of the menu: its row, text, icon and shortcut. It is visible while a <see cref="MenuTile"/> uses it. Entries that other
/// classes create come last in their row.
/// </summary>
public sealed class MenuEntry
{
    /// <summary>
    /// The number for the next entry. Because the constructors read it, the static initializers
    /// below run first, and entries of other classes get higher numbers. An initializer placed
    /// after the entries would set it back to 0 once they are numbered.
    /// </summary>
    static int s_count;

    /// <summary>
    /// Created in the order written, which is also the order of the tiles within a group: Equipment
    /// gets Order 0, MajesticTree 6 and Quests 7. Two entries may share a key if the modifier
    /// differs, as MasterTree and MajesticTree do with L.
    /// </summary>
    public static readonly MenuEntry
        Equipment = new(MenuGroup.Hero, T("Equipment"), ItemArt.Helm, Key.C),
        Stats = new(MenuGroup.Hero, T("Stats"), ItemArt.Medallion, Key.V),
        Tovras = new(MenuGroup.Hero, T("Tovras"), ItemArt.Fox, Key.N),
        Inventory = new(MenuGroup.Hero, T("Bag"), ItemArt.Pouch, Key.I),
        Skills = new(MenuGroup.Hero, T("Skills"), ItemArt.OpenBook, Key.K),
        MasterTree = new(MenuGroup.Hero, T("Master tree"), ItemArt.ClaspedBook, Key.L),
        MajesticTree = new(MenuGroup.Hero, T("Majestic tree"), ItemArt.StarGem, Shortcut.Shift(Key.L)),

        Quests = new(MenuGroup.Adventure, T("Quests"), ItemArt.Scroll, Key.J),
        Dailies = new(MenuGroup.Adventure, T("Dailies"), ItemArt.Hourglass, Key.Y),
        Achievements = new(MenuGroup.Adventure, T("Achievements"), ItemArt.Trophy, Key.U),
        Map = new(MenuGroup.Adventure, T("Map"), ItemArt.Map, Key.M),
        Warp = new(MenuGroup.Adventure, T("Warp"), ItemArt.RingedOrb, Shortcut.Shift(Key.M)),
        AutoHunt = new(MenuGroup.Adventure, T("Auto hunt"), ItemArt.Crossbow, Key.Z),
        AutoPotion = new(MenuGroup.Adventure, T("Auto potion"), ItemArt.Potion, Key.X),
        HuntingLog = new(MenuGroup.Adventure, T("Hunting log"), ItemArt.Fang, Key.H),

        Friends = new(MenuGroup.People, T("Friends"), ItemArt.Mug, Key.F),
        Mail = new(MenuGroup.People, T("Mail"), ItemArt.Letter),
        Guild = new(MenuGroup.People, T("Guild"), ItemArt.Banner, Key.G),
        PartyFinder = new(MenuGroup.People, T("Party finder"), ItemArt.Horn, Key.P),
        Leaderboards = new(MenuGroup.People, T("Leaderboards"), ItemArt.Crown),

        Events = new(MenuGroup.Events, T("Events"), ItemArt.Lantern, Key.O),
        Calendar = new(MenuGroup.Events, T("Calendar"), ItemArt.RolledScroll),
        Tournaments = new(MenuGroup.Events, T("Tournaments"), ItemArt.Lance),
        Prizes = new(MenuGroup.Events, T("Prizes"), ItemArt.Token),
        SeasonPass = new(MenuGroup.Events, T("Season pass"), ItemArt.Ticket),
        DailyBonus = new(MenuGroup.Events, T("Daily bonus"), ItemArt.Gift),
        Wheel = new(MenuGroup.Events, T("Wheel"), ItemArt.Wheel),

        Shop = new(MenuGroup.Market, T("Shop"), ItemArt.Coins),
        Auctions = new(MenuGroup.Market, T("Auctions"), ItemArt.Hammer),
        CharacterSale = new(MenuGroup.Market, T("Character sale"), ItemArt.NameTag),
        Subscription = new(MenuGroup.Market, T("Subscription"), ItemArt.Signet),
        HeldItems = new(MenuGroup.Market, T("Held for you"), ItemArt.Chest),
        Effects = new(MenuGroup.Market, T("Effects"), ItemArt.Wisp),
        Appearances = new(MenuGroup.Market, T("Appearances"), ItemArt.Mask),

        Settings = new(MenuGroup.Game, T("Settings"), Icon.Gear, Key.F10),
        Help = new(MenuGroup.Game, T("Help"), Icon.Question, Key.F1),
        Notifications = new(MenuGroup.Game, T("Notifications"), Icon.Bell),
        Channel = new(MenuGroup.Game, T("Channel"), Icon.Server),
        Account = new(MenuGroup.Game, T(1535, "Account"), Icon.Person),
        CharacterList = new(MenuGroup.Game, T("Character list"), Icon.People),
        ChangeAccount = new(MenuGroup.Game, T("Change account"), Icon.Exit),
        Quit = new(MenuGroup.Game, T("Quit"), Icon.Power);

    /// <summary>
    /// The compiler fills in the name of the field being initialized, so callers leave that
    /// argument out. Icon keeps its default here, and UIMenu draws Art when Icon is Icon.None.
    /// </summary>
    public MenuEntry(MenuGroup group, Caption text, ItemArt art, Shortcut key = default, [CallerMemberName] string name = "") =>
        (Group, Text, Art, Shortcut, Name) = (group, text, art, key, name);

    /// <summary>
    /// Passes the name on explicitly, because the attribute would otherwise supply the
    /// constructor's name instead of the field's.
    /// </summary>
    public MenuEntry(MenuGroup group, Caption text, Icon icon, Shortcut key = default, [CallerMemberName] string name = "")
        : this(group, text, ItemArt.None, key, name) => Icon = icon;

    /// <summary>
    /// The first sort key in UIMenu, so the rows follow the order of the enum's values. A group
    /// without tiles gets no row.
    /// </summary>
    public MenuGroup Group { get; }
    public Caption Text { get; }
    public ItemArt Art { get; }
    public Icon Icon { get; }
    /// <summary>
    /// The default value means no shortcut; tooltips and tiles then show none.
    /// </summary>
    public Shortcut Shortcut { get; }

    /// <summary>The name of the entry's field. It is part of the paths of its buttons: "UIMenu/Inventory", "BarDock/Inventory".</summary>
    public string Name { get; }

    /// <summary>
    /// Counted once per entry, also when one constructor calls the other.
    /// </summary>
    internal int Order { get; } = s_count++;
}
