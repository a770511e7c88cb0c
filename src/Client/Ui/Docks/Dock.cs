namespace Talveria.Client.Ui;

/// <summary>
/// Marks a static method without parameters. The component that it returns is added to the gameplay scene when that is created.
/// <c>[InGameplayScene(Dock.UpperButtons, HudOrder.DailyBonus)] static HudButton Button() => new(MenuEntry.DailyBonus);</c>
/// </summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class InGameplaySceneAttribute(Dock dock, int order = HudOrder.Last) : RegisteredMethodAttribute
{
    public Dock Dock => dock;

    /// <summary>The position within the dock, from <see cref="HudOrder"/>.</summary>
    public int Order => order;
}

/// <summary>The areas of the gameplay scene. <see cref="Docks"/> defines their positions.</summary>
public enum Dock
{
    /// <summary>Components that are not elements, such as managers and menu tiles. Their <c>OnCreate</c> runs first.</summary>
    Scene,

    /// <summary>Windows, and other elements over the HUD that set their own <c>Place</c> and <c>Order</c>.</summary>
    Windows,

    /// <summary>Parts of the HUD that set their own <c>Place</c>.</summary>
    Hud,

    // Left, from the top. Requests are drawn over the windows.
    Status, Party, Requests, OverChat, Chat,

    // Top. All headlines share one position, and so do all result banners.
    UpperTimer, Boss, Target, TopLane, Headline, Banner,

    // Right, from the top. Signs are buttons that are visible only while they have news.
    UpperButtons, Signs, Map, LootList, LootNotices, HuntButtons, Bar,

    // Bottom
    BottomLane, PlayerFrame, SelectedSkill, Buffs, Skills, Potions,

    // Visible only while the on-screen stick is enabled
    Stick, StickSkills, StickPotions, StickPotionsLeft,
}

/// <summary>The order of parts within a dock: from left to right in rows, and away from the edge of the screen in columns.</summary>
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

    /// <summary>After all parts that are named here.</summary>
    public const int Last = 1000;
}
