namespace Talveria.Client.Ui;

/// <summary>
/// On a static method without arguments: what it makes stands in the gameplay scene, from the moment that is created.
/// <c>[Stands(Dock.UpperButtons, HudOrder.DailyBonus)] static HudButton Button() => new(MenuEntry.DailyBonus);</c>
/// </summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class StandsAttribute(Dock dock, int order = HudOrder.Last) : AnnouncementAttribute
{
    public Dock Dock => dock;

    /// <summary>The place among the others of its dock, from <see cref="HudOrder"/>.</summary>
    public int Order => order;
}

/// <summary>Where something stands in the gameplay scene. <see cref="Docks"/> has the measures.</summary>
public enum Dock
{
    /// <summary>Drivers, listeners and tiles of the menu: components that are no elements. They are created before all the others.</summary>
    Scene,

    /// <summary>Windows, and whatever else lies over the HUD at a <c>Place</c> and <c>Order</c> of its own.</summary>
    Windows,

    /// <summary>Parts of the HUD with a <c>Place</c> of their own.</summary>
    Hud,

    // Left, from the top. Requests lie over the windows.
    Status, Party, Requests, OverChat, Chat,

    // Top. Headlines take turns at one place, and so do the banners of results.
    UpperTimer, Boss, Target, TopLane, Headline, Banner,

    // Right, from the top
    UpperButtons, Signs, Map, LootList, LootNotices, HuntButtons, Bar,

    // Bottom
    BottomLane, PlayerFrame, SelectedSkill, Buffs, Skills, Potions,

    // Only while the player walks with the stick
    Stick, StickSkills, StickPotions, StickPotionsLeft,
}

/// <summary>The order within the docks that hold several parts: rows run to the right, columns away from their edge of the screen.</summary>
public static class HudOrder
{
    /// <summary>In <see cref="Dock.Party"/>.</summary>
    public const int Party = 10, DamageMeter = 20;

    /// <summary>In <see cref="Dock.Requests"/>.</summary>
    public const int PlayerRequest = 10, GuildWarRequest = 20;

    /// <summary>In <see cref="Dock.OverChat"/>.</summary>
    public const int Siege = 10;

    /// <summary>In <see cref="Dock.TopLane"/>.</summary>
    public const int GuildAnnouncement = 10, Notices = 20, EventMessages = 30;

    /// <summary>In <see cref="Dock.UpperButtons"/>.</summary>
    public const int Subscription = 10, Wheel = 20, DailyBonus = 30, Tournaments = 40, Events = 50, Shop = 60;

    /// <summary>In <see cref="Dock.Signs"/>.</summary>
    public const int Notifications = 10, Mail = 20, FriendRequests = 30, Applicants = 40, Achievements = 50, Dailies = 60, WaitingGift = 70,
        HeldItems = 80, OpenEvent = 90, TournamentCall = 100, ClassQuest = 110;

    /// <summary>In <see cref="Dock.Map"/>.</summary>
    public const int Map = 10, MapBoss = 20, GuildBattle = 30, GhostTide = 35, Mercenaries = 40, TutorialQuest = 50;

    /// <summary>In <see cref="Dock.HuntButtons"/>.</summary>
    public const int Loot = 10, Durability = 20, HuntingLog = 30, AutoPotion = 40, AutoHuntSettings = 50, AutoHunt = 60;

    /// <summary>In <see cref="Dock.BottomLane"/>.</summary>
    public const int BottomTimer = 10, PickUp = 20, AchievementBanner = 30;

    /// <summary>After all that have a name here.</summary>
    public const int Last = 1000;
}
