using Talveria.Client.Items;
using Talveria.Client.Map;
using Talveria.Client.World;

namespace Talveria.Client.Combat;

/// <summary>Decides whom the player's character may attack, and selects targets. Other files of this class carry out and show attacks.</summary>
public static partial class AttackManager
{
    /// <summary>The range for targets, in cells, while auto hunt is off.</summary>
    const int USUAL_RANGE = 8;

    static readonly ushort s_arrows = Item.Get(4, 15), s_bolts = Item.Get(4, 7);

    [RunAtStart]
    static void Init()
    {
        // PvP mode starts off for the next character.
        SceneLoader.OnLoadScene.AddPermanentListener(static scene => { if (scene != SceneID.Gameplay) IsPVP = false; });
        GameplaySettings.OnEnemyDamageDisplay.AddPermanentListener(static value => DisplayDamageEnemies = value);
        // Character selection calls this, too, but a reconnect skips it.
        NetworkManager.OnDisconnect.AddPermanentListener(RestoreAttackSettings);
        Game.OnRestart(static () =>
        {
            RestoreAttackSettings();
            IsAttackButton = false;
            IsPVP = false;
            DisplayDamageEnemies = true;
            s_lastMove = 0;
            LastAttacker = null;
        });
        PacketReceiver.RegisterHandler(PacketCode.ATTACK, HandleObjectAttack);
        PacketReceiver.RegisterHandler(PacketCode.DAMAGE, HandleDamage);
        PacketReceiver.RegisterHandler(PacketCode.ELEMENTAL_DAMAGE, HandleElementalDamage);
        PacketReceiver.RegisterHandler(PacketCode.HP, HandleHP);
        PacketReceiver.RegisterHandler(PacketCode.CHAIN_EFFECT, HandleChainEffect);
    }

    /// <summary>How near the character must come to the target of its plan, in cells.</summary>
    public static float AttackDistance => AutoAttackProc.Instance.Plan?.Reach ?? 0;

    /// <summary>The character will use a skill when it arrives.</summary>
    public static bool IsAttackSkill => AutoAttackProc.Instance.Plan is { IsSkill: true };

    /// <summary>A skill button on the screen is held, so clicks and the stick only turn the character.</summary>
    public static bool IsAttackButton { get; set; }

    /// <summary>PvP mode: the player may attack other players.</summary>
    public static bool IsPVP { get; set; }

    /// <summary>The server has not confirmed yet that ammunition is equipped.</summary>
    public static bool IsArrowBoltReload => WardrobeManager.Instance.IsBusy(EquipmentType.WEAPON_02);

    /// <summary>Forgets that a server has ignored attacks on huge bodies, because the next one may accept them.</summary>
    public static void RestoreAttackSettings() => s_unreported = 0;

    public static int GetAttackRange() => AutoAttack.IsAutoAttack ? AutoAttack.GetAttackRange() : USUAL_RANGE;

    /// <summary>Whether the player may attack another player. Null means a target that is not a player, and is always allowed.</summary>
    public static bool IsAttackable(WorldPlayer? player)
    {
        if (player is null || player.IsPvP) return true;
        if (WorldManager.World == WorldLocation.ChaosCastle) return WorldCallbacks.IsChaosCastleRunning();
        if (WorldCallbacks.IsPartyMember(player.ID)) return false;
        return player.PKLevel >= PKLevelType.KILLER || IsPVP || Game.Input.Control;
    }

    /// <summary>Keeps the target if the skill works on it, or selects another. Returns false if there is none.</summary>
    public static bool UpdateAutoTarget(ushort skillId)
    {
        if (ViewportManager.Me is not { } me) return false;
        var isHunting = AutoAttack.IsAutoAttack;
        if (ViewportManager.Target != ViewportManager.NO_TARGET)
        {
            var target = ViewportManager.FindUnit(ViewportManager.Target);
            if (target is null || isHunting && WorldData.DistanceFloor(me.Position, target.Position) > GetAttackRange()) ClearTarget();
            else if (SkillDef.WorksOn(skillId, target) && !(isHunting && target is WorldCreature { IsSummoned: true })) return true;
        }
        // A manual target stays. ProcessAttack refuses a skill that does not work on it.
        if (ViewportManager.IsManualTarget) return true;

        var seeksWeakest = isHunting && AutoAttack.GetTargetType() == AutoTarget.LowestHP;
        var found = seeksWeakest ? ViewportManager.GetLowestHPTarget(skillId) : ViewportManager.GetNearestTarget(skillId);
        if (found is null) return false;
        ViewportManager.Target = found.ID;
        return true;
    }

    static void ClearTarget() => ViewportManager.Target = ViewportManager.NO_TARGET;

    /// <summary>Equips ammunition from the inventory if the left hand is empty.</summary>
    public static void ReloadArrowBolt()
    {
        if (IsArrowBoltReload || WardrobeManager.Instance.GetItem(EquipmentType.WEAPON_02) is not null) return;
        var weapon = KindIn(EquipmentType.WEAPON_01);
        if (weapon is not (ItemKind2.BOW or ItemKind2.CROSSBOW)) return;
        var slot = InventoryManager.Instance.SearchItem(weapon == ItemKind2.BOW ? s_arrows : s_bolts);
        if (slot == -1) return;
        UserManager.StorageItemMove(StorageType.Inventory, slot, StorageType.Wardrobe, EquipmentType.WEAPON_02);
    }

    static int KindIn(int hand) => WardrobeManager.Instance.GetItem(hand)?.Kind2 ?? ItemKind2.NONE;
}
