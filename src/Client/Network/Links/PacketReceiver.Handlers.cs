using Talveria.Client.Items;
using Talveria.Client.Map;
using Talveria.Client.Social;
using Talveria.Client.Startup;
using Talveria.Client.World;

namespace Talveria.Client.Network;

partial class PacketReceiver
{
    /// <summary>
    /// The packets that keep the state of the game, each with the one handler that must see it whether a window is open
    /// or not. A code that stands here never reaches registered handlers, even while its own is missing.
    /// </summary>
    static readonly Dictionary<ushort, Action<InPacket>?> s_handlers = new()
    {
        // PacketReceiver
        [PacketCode.CONNECT_SUCCESS] = HandleConnectSuccess,
        [PacketCode.SERVER_MOVE_DATA] = HandleServerMoveData,
        [PacketCode.SERVER_MOVE_AUTH] = HandleServerMoveAuth,
        [PacketCode.SERVER_CHANGE] = HandleServerChange,
        [PacketCode.ITEM_DEFINES] = HandleItemDefines,
        [PacketCode.TRELO_SDK_DATA] = null,

        // UserManager
        [PacketCode.CHARACTER_POWERS] = UserManager.HandlePowers,
        [PacketCode.STORAGE_ITEMS] = UserManager.HandleStorageItems,
        [PacketCode.STORAGE_ITEM_UPDATE] = UserManager.HandleStorageItemUpdate,
        [PacketCode.STORAGE_ITEM_REMOVE] = UserManager.HandleStorageItemRemove,
        [PacketCode.STORAGE_ITEM_MOVE] = UserManager.HandleStorageItemMove,
        [PacketCode.RESPAWN] = UserManager.HandleRespawn,
        [PacketCode.ITEM_USE] = UserManager.HandleItemUse,
        [PacketCode.ITEM_DROP] = UserManager.HandleItemDrop,
        [PacketCode.WARP] = UserManager.HandleWarp,
        [PacketCode.EXPERIENCE] = UserManager.HandleExperience,
        [PacketCode.ADD_EXPERIENCE] = UserManager.HandleAddExperience,
        [PacketCode.ITEM_REPAIR] = UserManager.HandleItemRepair,
        [PacketCode.ITEM_SPLIT] = UserManager.HandleItemSplit,
        [PacketCode.VIEWPORT_LEVEL] = UserManager.HandleLevel,
        [PacketCode.VIEWPORT_CLASS] = UserManager.HandleClass,
        [PacketCode.LIVE_GAME_SETTINGS] = null,
        [PacketCode.CHANGE_NAME] = UserManager.HandleChangeName,
        [PacketCode.UPDATE_NAME] = UserManager.HandleUpdateName,
        [PacketCode.PET_LEVEL_UP] = null,
        [PacketCode.BROKEN_ITEM_RESTORE] = UserManager.HandleBrokenItemRestore,
        [PacketCode.FIREWORKS] = UserManager.HandleFireworks,
        [PacketCode.AUTOMATIC_MOVE] = UserManager.HandleAutomaticMove,
        [PacketCode.JOB_QUEST_COMPLETE] = UserManager.HandleJobQuestComplete,
        [PacketCode.ITEM_MULTIUSE] = UserManager.HandleItemUse,

        // StorageManager
        [PacketCode.STORAGE_EXPANSIONS] = StorageManager.HandleStorageExpansions,
        [PacketCode.PURCHASE_EXPANSION] = StorageManager.HandlePurchaseExpansion,
        [PacketCode.ITEM_UPDATE_NOTIFICATION] = null,

        // SkillManager
        [PacketCode.SKILLS] = null,
        [PacketCode.SKILL_UPDATE] = null,
        [PacketCode.SKILL_BIND] = null,
        [PacketCode.SKILL_CD] = null,

        // CharacterManager
        [PacketCode.POTION_BIND] = CharacterManager.HandlePotionBind,
        [PacketCode.CHARACTER_POINTS] = CharacterManager.HandlePoints,
        [PacketCode.CHARACTER_STATS] = CharacterManager.HandleStats,
        [PacketCode.CHARACTER_DETAILED_STATS] = CharacterManager.HandleDetailedStats,
        [PacketCode.CHARACTER_ELEMENTAL_STATS] = CharacterManager.HandleElementalStats,
        [PacketCode.MESSAGE_ID] = CharacterManager.HandleMessageID,
        [PacketCode.STAT_FRUIT_DATA] = CharacterManager.HandleFruitData,
        [PacketCode.STAT_FRUIT] = CharacterManager.HandleFruitUse,
        [PacketCode.STAT_TRANSFER_DATA] = CharacterManager.HandleStatTransfer,
        [PacketCode.WORLD_SPOT] = CharacterManager.HandleWorldSpot,
        [PacketCode.ATTACK_SPEED] = CharacterManager.HandleAttackSpeed,
        [PacketCode.RESET_DATA] = CharacterManager.HandleResetData,
        [PacketCode.CHARACTER_CREATE_LIST] = CharacterManager.HandleCharacterCreateList,
        [PacketCode.CHARACTER_STATS_LIST] = CharacterManager.HandleStatsList,

        // ViewportManager
        [PacketCode.VIEWPORT_PLAYER] = ViewportManager.HandleAddPlayer,
        [PacketCode.VIEWPORT_CREATURE] = ViewportManager.HandleAddCreature,
        [PacketCode.VIEWPORT_REMOVE] = ViewportManager.HandleRemoveObject,
        [PacketCode.CORPSE_VIEWPORT] = ViewportManager.HandleCorpseViewport,

        // AttackManager
        [PacketCode.ATTACK] = null,
        [PacketCode.DAMAGE] = null,
        [PacketCode.HP] = null,
        [PacketCode.CHAIN_EFFECT] = null,
        [PacketCode.ELEMENTAL_DAMAGE] = null,

        // NpcManager
        [PacketCode.NPC_TALK] = NpcManager.HandleNpcTalk,

        // ChatManager
        [PacketCode.TALK] = ChatManager.HandleTalk,
        [PacketCode.MESSAGE] = ChatManager.HandleChatMessage,

        // WorldManager
        [PacketCode.ZONE_ATTRIBUTE] = WorldManager.HandleZoneAttribute,
        [PacketCode.MAP_NAME] = WorldManager.HandleMapName,

        // WarehouseManager
        [PacketCode.WAREHOUSE_MONEY] = null,
        [PacketCode.WAREHOUSE_CURRENCY] = null,

        // PetManager
        [PacketCode.PET_ATTACK] = null,
        [PacketCode.MOUNT_STATE] = null,
        [PacketCode.MOUNT] = null,

        // TovraManager
        [PacketCode.TOVRA_MATERIALS] = null,

        // AdminMisc
        [PacketCode.ADMIN_ATTACK_AREA] = null,

        // PartyManager
        [PacketCode.PARTY_REQUEST] = null,
        [PacketCode.PARTY_ANSWER] = null,
        [PacketCode.PARTY_MEMBER_REMOVE] = null,
        [PacketCode.PARTY_UPDATE_INFO] = null,
        [PacketCode.PARTY_UPDATE] = null,
        [PacketCode.PARTY_POSITION] = null,
        [PacketCode.PARTY_LEAVE] = null,
        [PacketCode.PARTY_LEADER_CHANGE] = null,
        [PacketCode.PARTY_MOVE] = null,
        [PacketCode.PARTY_ASSIST] = null,
        [PacketCode.PARTY_SUMMON] = null,
        [PacketCode.PARTY_ONQUEST] = null,

        // GuildManager
        [PacketCode.GUILD_INFO] = null,
        [PacketCode.GUILD_VIEWPORT] = null,
        [PacketCode.GUILD_REMOVE] = null,
        [PacketCode.GUILD_JOIN] = null,
        [PacketCode.GUILD_HOSTILE_REQUEST] = null,
        [PacketCode.GUILD_WAR_REQUEST] = null,
        [PacketCode.GUILD_WAR_STATE] = null,
        [PacketCode.GUILD_WAR_SCORE] = null,
        [PacketCode.GUILD_ALLIANCE_JOIN] = null,
        [PacketCode.GUILD_ALLIANCE_JOIN_NOTIFY] = null,
        [PacketCode.GUILD_ALLIANCE_REMOVE_NOTIFY] = null,

        // AutoAttack
        [PacketCode.AUTOATTACK_DATA] = null,
        [PacketCode.AUTOATTACK_STATE] = null,
        [PacketCode.AUTO_ATTACK_MANAGER] = null,

        // GateManager
        [PacketCode.GATE_USE] = GateManager.HandleUse,
        [PacketCode.GATE_LIST] = GateManager.HandleList,

        // EventManager
        [PacketCode.EVENT_TIME_MESSAGE] = null,
        [PacketCode.EVENT_STATE] = null,
        [PacketCode.EVENT_NOTIFICATION] = null,

        // ChaosCastle
        [PacketCode.EVENT_CHAOS_CASTLE_KILLS] = null,
        [PacketCode.EVENT_CHAOS_CASTLE_ZONE] = null,

        // CastleSiege
        [PacketCode.CASTLE_SIEGE_STATE] = null,

        // AI_CastleSiegeManager
        [PacketCode.CASTLE_SIEGE_CROWN_SHIELD] = null,
        [PacketCode.CASTLE_SIEGE_EMBLEM] = null,

        // ArkaWar
        [PacketCode.ARKA_WAR_INFORMATION] = null,
        [PacketCode.ARKA_WAR_GUILD_REGISTER] = null,
        [PacketCode.ARKA_WAR_GUILD_MEMBER_REGISTER] = null,
        [PacketCode.ARKA_WAR_SIGN_OF_LORD_REGISTER] = null,
        [PacketCode.ARKA_WAR_VIEW_GUILD_LIST] = null,
        [PacketCode.ARKA_WAR_VIEW_SELF_GUILD] = null,
        [PacketCode.ARKA_WAR_ENTER] = null,
        [PacketCode.ARKA_WAR_STATE] = null,
        [PacketCode.ARKA_WAR_OBELISK_DATA] = null,
        [PacketCode.ARKA_WAR_PEDESTAL_STATE] = null,
        [PacketCode.ARKA_WAR_RESULT] = null,
        [PacketCode.ARKA_WAR_RESULT_SINGLE] = null,
        [PacketCode.ARKA_WAR_OBELISK_STATE] = null,
        [PacketCode.ARKA_WAR_OBELISK_GUILD_NAME] = null,
        [PacketCode.ARKA_WAR_GUILD_MASTER_POSITION] = null,

        // SkillTreeManager
        [PacketCode.SKILL_TREE_DATA] = null,
        [PacketCode.SKILL_TREE_LIST] = null,

        // ObjectInteractable
        [PacketCode.OBJECT_VIEWPORT] = ObjectInteractable.HandleViewport,
        [PacketCode.OBJECT_INTERACT] = ObjectInteractable.HandleInteract,

        // PandoraManager
        [PacketCode.MINING_ZONE] = null,
        [PacketCode.MINING_STATUS] = null,

        // SkillTreeMajesticManager
        [PacketCode.MAJESTIC_SKILL_TREE_DATA] = null,
        [PacketCode.MAJESTIC_SKILL_TREE_LIST] = null,

        // BattleSoccer
        [PacketCode.BATTLE_SOCCER_REQUEST] = null,
        [PacketCode.BATTLE_SOCCER_START] = null,

        // UIPopUpManager
        [PacketCode.NOT_AUTHORIZED] = static _ => PopUp.ShowError(Phrase.NotAllowed),

        // DevilSquare
        [PacketCode.EVENT_DEVIL_SQUARE_FAIL] = null,

        // FeatureManager
        [PacketCode.FEATURE_MANAGER] = FeatureManager.HandleFeature,

        // NameGenerator
        [PacketCode.CHARACTER_FILTER] = NameGenerator.HandleCharacterFilter,

        // SubscriptionLoginData
        [PacketCode.SUBSCRIPTION_DATA] = LoginData.Subscription.Read,

        // Nobody needs these.
        [PacketCode.PARTY_ITEM_LOOT] = null,
        [PacketCode.WORLD_ENVIRONMENT] = null,
    };
}
