namespace Talveria.Client.Ui;

/// <summary>
/// Ids to look up a window. While a window with an id is open, clicks on the ground and the stick do nothing, and Enter does not open the chat.
/// The numbers are neither sent nor saved.
/// </summary>
public enum WindowId
{
    None,
    Inventory,
    Warehouse,
    Equipment,
    AuctionHouse,
    InGameShop,
    ItemInfo,
    TovraInfo,
    Trade,
    Vendor,
    PlayerRequest,
    VendorItemInfo,
    AuctionHouseItemInfo,
    AuctionHouseBid,
    TradeItemInfo,
    Character,
    Skill,
    SkillUpgrade,
    Mix,
    ClassTrainer,
    VendorExtension,
    VendorExtensionItemInfo,
    GremoryCase,
    Tesseract,
}

/// <summary>The interface's sounds. Each member has the name of its sound.</summary>
public enum UIClip
{
    None,
    iButtonClick,
    iButtonError,
    iButtonMove,
    iCreateWindow,
    iFLogInAlert,
    iFMailAlert,
    iFMSGAlert,
    iWhisper,
    iDuelWindow,
    iRepair,

    /// <summary>The chime for a success, despite its name.</summary>
    SnowMine_Attack,
    EatApple,
    DrinkPotion,
    iDuelStart,
    WarHorn,
    BattleVictory,
    WarDefeat,
    DuelDefeat,
    DuelVictory,
    Jewel,
    SendMine_Attack,
    MineFail,
}
