/*
 * Chooses the animation state that a unit loops while it stands or walks. GetWalkAnimation and
 * GetIdleAnimtion are the entry points and return a plain number, because a creature action, a
 * player action or a state hash may come out. Units with the player skeleton go through
 * GetHumanoidWalk or GetHumanoidIdle, which test conditions from the strongest to the weakest and
 * end at the weapon tables. Equipment, class and location are read anew on each call, so a change
 * shows only once the animation is requested again.
 */
using Talveria.Client.Items;
using Talveria.Client.Map;
using static Talveria.Client.World.CharacterAction;

namespace Talveria.Client.World;

/// <summary>Chooses the idle and walk animations by equipment, mount, class and location.</summary>
partial class WorldUnit
{
    static readonly ushort s_pickaxe = Item.Get(0, 41);
    /// <summary>
    /// GetGait and GetStance test these ids before their default arms, where other spears end up.
    /// </summary>
    static readonly ushort[] s_longSpears = [Item.Get(3, 1), Item.Get(3, 2)];
    static readonly ushort[] s_greatSwords = [Item.Get(0, 21), Item.Get(0, 23), Item.Get(0, 25), Item.Get(0, 31)];

    /// <summary>By the game's rules, characters whose gloves are above this level swim with both hands.</summary>
    const int ONE_HAND_GLOVES = 4;

    /// <summary>The chance, in percent, that a creature plays its second idle action instead of its first.</summary>
    const int SECOND_IDLE_PERCENT = 51;

    /// <summary>
    /// A state hash, or 0 for no override.
    /// </summary>
    int _idleAnimation;

    ushort RightId => GetEquipmentItemId(EquipmentType.WEAPON_01);
    int RightKind => GetEquipmentKind2(EquipmentType.WEAPON_01);
    int LeftKind => GetEquipmentKind2(EquipmentType.WEAPON_02);

    internal bool IsLongSpear => s_longSpears.Contains(RightId);
    bool IsGreatSword => s_greatSwords.Contains(RightId);

    /// <summary>Sets a state of the model that replaces the idle action; empty for none.</summary>
    public void SetIdleAnimation(string name, bool play)
    {
        // With play set to false, the new state waits until the idle animation is next requested.
        _idleAnimation = name == "" ? 0 : AnimationState.HashOf(name);
        if (play) PlayIdle();
    }

    /// <summary>
    /// An arena or fly zone keeps weapon poses even where the unit is safe.
    /// </summary>
    static bool UsesCombatPose(bool isSafe) => !isSafe || WorldData.IsArena() || WorldData.IsFlyZone();
    /// <summary>
    /// The caller passes the setting that applies in safe places. With it off, a rider in a safe
    /// zone that is no fly zone gets the poses of a unit on foot.
    /// </summary>
    bool IsRiding(bool isSafe, bool isAllowedWhereSafe) => IsMount() && (isAllowedWhereSafe || !isSafe || WorldData.IsFlyZone());
    bool IsWingAllowed(bool isSafe) => GameDefines.FlyOnSafeZone || !isSafe || WorldData.IsFlyZone() || IsAlwaysFlying();

    // Walking

    public int GetWalkAnimation() => UsesPlayerSkeleton ? (int)GetHumanoidWalk() : CreatureAction.Walk;

    /// <summary>
    /// The first match wins, so the order matters: a winged rider rides, and swimming hides the
    /// weapon. The orb is tested before the combat pose because it keeps its own gait in safe
    /// places too.
    /// </summary>
    CharacterAction GetHumanoidWalk()
    {
        var isSafe = IsSafe();
        var right = RightKind;
        var left = LeftKind;
        // A safe arena therefore gives a player the weapon's walk, not its run: Walk01 instead of
        // Run02 for a lone one-handed sword.
        var isRunning = !isSafe && this is WorldPlayer;
        if (IsRiding(isSafe, GameDefines.MountOnSafeZone)) return GetRide(isSafe, right, left);
        if (IsFlying && IsWingAllowed(isSafe)) return GetFlight(isSafe, right, left);
        if (WorldData.IsSwimZone() && !isSafe) return GetEquipmentLevel(EquipmentType.GLOVES) > ONE_HAND_GLOVES ? SwimTwoHands : Swim;
        if (right == ItemKind2.ORB) return isRunning ? RunOrb01 : WalkOrb01;
        if (!UsesCombatPose(isSafe)) return ClassData.Gender == 0 ? WalkMale : WalkFemale;
        if (left == ItemKind2.MAGIC_BOOK) return GetBookGait(right != ItemKind2.NONE, isRunning);
        var (walk, run) = GetGait(right, left);
        return isRunning ? run : walk;
    }

    /// <summary>
    /// Arms are tried from top to bottom. A sword alone gives MountRun02, with a shield MountRun04,
    /// and in a safe place MountWalk01. The book arm stands before the general empty-hand arm, so a
    /// book without a weapon still gets its own ride.
    /// </summary>
    static CharacterAction GetRide(bool isSafe, int right, int left) => (right, left) switch
    {
        (ItemKind2.ORB, _) => MountRunOrb,
        _ when isSafe => MountWalk01,
        (ItemKind2.NONE, ItemKind2.NONE) => MountWalk01,
        (_, ItemKind2.MAGIC_BOOK) => MountRunMagicBook,
        (ItemKind2.NONE, ItemKind2.SHIELD) => MountRun03,
        (ItemKind2.NONE, _) => MountWalk01,
        (_, ItemKind2.NONE) => MountRun02,
        _ => MountRun04,
    };

    /// <summary>
    /// A magic book in the left hand outranks a crossbow or gun in the right, but not an orb.
    /// </summary>
    static CharacterAction GetFlight(bool isSafe, int right, int left) => (right, left) switch
    {
        (ItemKind2.ORB, _) => FlyOrb01,
        _ when isSafe => WingState04,
        (_, ItemKind2.MAGIC_BOOK) => FlyMagicBook01,
        (ItemKind2.CROSSBOW, _) => WingState05,
        (ItemKind2.MAGIC_GUN, _) => MoveGunCrusherFlyWeapon,
        _ => WingState04,
    };

    static CharacterAction GetBookGait(bool isArmed, bool isRunning) => (isArmed, isRunning) switch
    {
        (true, true) => RunMagicBook01,
        (false, true) => RunMagicBook02,
        (true, false) => WalkMagicBook02,
        (false, false) => WalkMagicBook01,
    };

    (CharacterAction Walk, CharacterAction Run) GetGait(int right, int left)
    {
        // The arms with a condition must stay above the general arm of their kind. A one-handed
        // MG_SWORD leaves at the first arm, so the great sword test sees two-handed ones only.
        var isTwoHand = IsTwoHandWeapon(EquipmentType.WEAPON_01);
        return right switch
        {
            ItemKind2.NONE => (ClassData.Gender == 0 ? WalkMale : WalkFemale, Run01),
            ItemKind2.SWORD or ItemKind2.FIST or ItemKind2.AXE or ItemKind2.MACE or ItemKind2.SCEPTER or ItemKind2.BLADE or ItemKind2.SHORT_SWORD =>
                isTwoHand ? (Walk02, Run04) : GetOneHandedGait(left),
            ItemKind2.MG_SWORD when !isTwoHand => (Walk01, left == ItemKind2.NONE ? Run02 : Run03),
            ItemKind2.MG_SWORD => IsGreatSword ? (Walk09, Run10) : (Walk02, Run04),
            ItemKind2.SPEAR when IsLongSpear => (Walk03, Run05),
            ItemKind2.BOW => (Walk05, Run06),
            ItemKind2.CROSSBOW => (Walk06, Run07),
            ItemKind2.STICK => (Walk07, Run09),
            ItemKind2.MAGIC_GUN => (WalkGunCrusherWeapon, RunGunCrusherWeapon),
            _ => isTwoHand ? (Walk04, Run05) : (Walk01, Run02),
        };
    }

    (CharacterAction Walk, CharacterAction Run) GetOneHandedGait(int left)
    {
        // Both values are the same, so this class keeps its walk action even when running.
        if (ClassData.Id == CharacterClass.Slayer) return (WalkSlayer, WalkSlayer);
        // A sword with a shield runs with Run02, a sword with a second sword with Run03.
        return (Walk01, left is ItemKind2.NONE or ItemKind2.BOOK or ItemKind2.SHIELD ? Run02 : Run03);
    }

    // Standing

    /// <summary>An action, or the state set by <see cref="SetIdleAnimation"/>.</summary>
    public int GetIdleAnimtion()
    {
        // The override comes first, so it replaces rests, seats and creature idles alike.
        if (_idleAnimation != 0) return _idleAnimation;
        // Next(100) yields 0 to 99, so 51 of 100 values pick Idle02. Each call rolls again, so two
        // calls may disagree.
        if (!UsesPlayerSkeleton) return Game.Random.Next(100) < SECOND_IDLE_PERCENT ? CreatureAction.Idle02 : CreatureAction.Idle01;
        return (int)GetHumanoidIdle();
    }

    /// <summary>
    /// A rest outranks riding, which is why SetMount returns the player to the normal state.
    /// </summary>
    CharacterAction GetHumanoidIdle()
    {
        var isSafe = IsSafe();
        var right = RightKind;
        var left = LeftKind;
        if (GetRest(right, left) is { } rest) return rest;
        // By the game's rules, the setting for wings applies to standing riders, and the one for mounts to moving riders.
        if (IsRiding(isSafe, GameDefines.FlyOnSafeZone)) return GetSeat(isSafe, right, left);
        if (IsHovering(isSafe)) return GetHover(isSafe && !IsAlwaysFlying(), right, left);
        // Tested before the safe-place check, so the mining pose also shows in towns.
        if (RightId == s_pickaxe) return StayMining;
        if (!UsesCombatPose(isSafe) && !IsAlwaysFlying()) return GetStay(right);
        return left == ItemKind2.MAGIC_BOOK ? StayMagicBook02 : GetStance(right, left);
    }

    /// <summary>
    /// Null means no rest. A unit that is no WorldPlayer has a null state and falls through to it.
    /// The book is tested before the orb, and both before gender.
    /// </summary>
    CharacterAction? GetRest(int right, int left) => ((this as WorldPlayer)?.State, left == ItemKind2.MAGIC_BOOK, right == ItemKind2.ORB) switch
    {
        (PlayerState.Float, _, _) => ClassData.Gender == 0 ? Rest05 : Rest06,
        (PlayerState.Sit or PlayerState.SitChair, true, _) => RestSitMagicBook,
        (PlayerState.Sit or PlayerState.SitChair, _, true) => RestSitOrb,
        (PlayerState.Sit, _, _) => ClassData.Gender == 0 ? Rest01 : Rest03,
        (PlayerState.SitChair, _, _) => ClassData.Gender == 0 ? Rest02 : Rest04,
        (PlayerState.Lean, true, _) => RestLeanMagicBook,
        (PlayerState.Lean, _, true) => RestLeanOrb,
        (PlayerState.Lean, _, _) => ClassData.Gender == 0 ? Rest07 : Rest08,
        _ => null,
    };

    /// <summary>
    /// Unlike in GetRide, the empty right hand is tested before the book, so a book alone gives
    /// MountStay01.
    /// </summary>
    CharacterAction GetSeat(bool isSafe, int right, int left) => (right, left) switch
    {
        (ItemKind2.ORB, _) => StayMountOrb01,
        _ when isSafe => MountStay01,
        (ItemKind2.NONE, ItemKind2.SHIELD) => MountStay03,
        (ItemKind2.NONE, _) => MountStay01,
        _ when ClassData.Id == CharacterClass.Slayer => MountStay05,
        (_, ItemKind2.MAGIC_BOOK) => StayMountMagicBook01,
        (ItemKind2.MAGIC_GUN, _) => StayGunCrusherMountWeapon,
        (_, ItemKind2.NONE) => MountStay02,
        _ => MountStay04,
    };

    bool IsHovering(bool isSafe)
    {
        // Preview figures stand on the ground. By the game's rules, so do players in the chaos castle.
        if (this is WorldPlayer { IsPreview: true } || SceneLoader.IsCharacterCreate || WorldManager.World == WorldLocation.ChaosCastle) return false;
        // Swimming counts outside safe places only, and fly zones pass IsWingAllowed by
        // themselves. The last condition thus decides only for wings in a safe place.
        return (IsUsingWing() || WorldData.IsSwimZone() && !isSafe || WorldData.IsFlyZone()) && IsWingAllowed(isSafe);
    }

    /// <summary>
    /// When calm, only the orb still matters.
    /// </summary>
    static CharacterAction GetHover(bool isCalm, int right, int left) => (right, left) switch
    {
        _ when isCalm => right == ItemKind2.ORB ? StayFlyOrb01 : StaySwim01,
        (_, ItemKind2.MAGIC_BOOK) => StayFlyMagicBook01,
        (ItemKind2.ORB, _) => StayFlyOrb01,
        (ItemKind2.BOW, _) => StaySwim02,
        (ItemKind2.CROSSBOW, _) => StaySwim03,
        (ItemKind2.MAGIC_GUN, _) => StayGunCrusherFly,
        _ => StaySwim01,
    };

    /// <summary>
    /// Goes by class, whereas the peaceful walk goes by gender.
    /// </summary>
    CharacterAction GetStay(int right) => right == ItemKind2.ORB ? StayOrb01 : ClassData.Id switch
    {
        CharacterClass.Elf or CharacterClass.Mage => StayFemale01,
        CharacterClass.Summoner => StayFemale02,
        CharacterClass.GrowLancer => StayFemale03,
        CharacterClass.RuneWizard or CharacterClass.Slayer => StayFemale04,
        _ => StayMale,
    };

    /// <summary>
    /// The caller has already handled a magic book. Ammunition in the left hand counts as
    /// empty-handed, while a shield alone gives the one-handed stance.
    /// </summary>
    CharacterAction GetStance(int right, int left)
    {
        var isTwoHand = IsTwoHandWeapon(EquipmentType.WEAPON_01);
        var oneHand = ClassData.Id == CharacterClass.Slayer ? Stay09 : Stay01;
        return right switch
        {
            ItemKind2.NONE => left is ItemKind2.NONE or ItemKind2.ARROW or ItemKind2.BOLT or ItemKind2.QUIVER ? GetStay(right) : oneHand,
            ItemKind2.SWORD or ItemKind2.FIST or ItemKind2.AXE or ItemKind2.MACE or ItemKind2.SCEPTER or ItemKind2.BLADE
            or ItemKind2.RUNIC_MACE or ItemKind2.SHORT_SWORD => isTwoHand ? Stay02 : oneHand,
            ItemKind2.MG_SWORD => isTwoHand ? Stay08 : Stay01,
            ItemKind2.SPEAR when IsLongSpear => Stay03,
            ItemKind2.BOW => Stay05,
            ItemKind2.CROSSBOW => Stay06,
            ItemKind2.STICK => Stay07,
            ItemKind2.MAGIC_GUN => StayGunCrusherNormalWeapon,
            ItemKind2.ORB => StayOrb02,
            _ => isTwoHand ? Stay04 : Stay01,
        };
    }
}
