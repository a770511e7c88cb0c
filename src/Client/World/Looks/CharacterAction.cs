/*
 * Gives each animation of the player skeleton a number, counted up from Pose at 0, because no
 * member sets its own value. A member's place in the list is therefore its number, and inserting,
 * removing or moving one shifts those that follow. The members stand in blocks, and the comment
 * above a block gives the number of its first member. Some names contain their own number, such as
 * Attack106, which helps to check the count inside a long block.
 */
namespace Talveria.Client.World;

/// <summary>Actions of units with the player skeleton. Their numbers must not change: its animation states are named after them.</summary>
public enum CharacterAction
{
    // Standing, from 0
    Pose, StayMale, StayFemale01, StayFemale02, StayMining, StayFemale03, StayFemale04, Stay01, Stay02, Stay03, Stay04, Stay05, Stay06, Stay07,
    /// <summary>
    /// Stay07 is 13, so StayUnk14 is indeed 14. The swimming members then take 15 to 17, which
    /// makes Stay08 18.
    /// </summary>
    StayUnk14, StaySwim01, StaySwim02, StaySwim03, Stay08, Stay09, Stay10, MountStay01, MountStay02, MountStay03, MountStay04, MountStay05,
    /// <summary>
    /// SkillEarthquake is 26 although it is named as a skill, so the range 0 to 27 does not hold
    /// standing poses alone.
    /// </summary>
    SkillEarthquake, MountUnk27,

    // Walking and running, from 28
    WalkMale, WalkFemale, Walk01, Walk02, Walk03, Walk04, Walk05, Walk06, Walk07, Walk08, WalkRaven, Swim, Walk09, WalkSlayer, MountWalk01,
    /// <summary>
    /// The runs are not one unbroken range: Run09 is 54, SwimTwoHands and the two wing states take
    /// 55 to 57, and Run10 is 58.
    /// </summary>
    MountWalk02, MountWalk03, MountWalk04, Run01, Run02, Run03, Run04, Run05, Run06, Run07, Run08, Run09, SwimTwoHands, WingState04, WingState05,
    Run10, MountRun01, MountRun02, MountRun03, MountRun04,

    // Attacks, from 63
    Attack01, Attack02, Attack03, Attack04, Attack05, Attack06, Attack07, Attack08, Attack09, AttackMagicSword, Attack10, Attack11, Attack12,
    Attack13, Attack14, AttackBow, AttackCrossbow, AttackBow_Wing, AttackCrossbow_Wing, AttackSlayer, AttackMount01, AttackMount02, AttackMount03,
    /// <summary>
    /// AttackImpale, at 88, splits the mounted attacks into 83 to 87 and 89 to 92.
    /// </summary>
    AttackMount04, AttackMount05, AttackImpale, AttackMount89, AttackMountBow, AttackMountCrossbow, AttackMountSlayer,

    // Skills of the classes, from 93
    SkillFallingSlash, SkillLunge, SkillUppercut, SkillCyclone, SkillSlash, SkillTwistingSlash, SkillRagefulBlow, SkillForce, SkillSummon,
    /// <summary>
    /// The step to a winged variant is not constant. Here it is 2, from SkillStarfallBow at 102 to
    /// 104, but SkillMultiShotBow at 136 has its winged variant at 137.
    /// </summary>
    SkillStarfallBow, SkillStarfallCrossbow, SkillStarfallBowWings, SkillStarfallCrossbowWings, Attack106, Attack107, Attack108, Attack109, Attack110,
    SkillGreaterFortitude, Attack112, SkillDeathStab, SkillNovaCast, SkillNovaExplode, SkillMagic01, SkillMagic02, Attack118, Attack119, SkillMagic03,
    SkillTeleport, SkillAquaBeam, SkillInferno, SkillHellFire, SkillCurseDebuff, SkillChainLightning, SkillSummonerNotUsed01, SkillDrainLife,
    SkillDeathside01, SkillDeathside02, SkillDeathside03, SkillBook, SkillStrikeOfDestruction, SkillStrikeOfDestructionFast, SkillExpansionWizardy,
    SkillMultiShotBow, SkillMultiShotBowWing, SkillMultiShotCrossbow, SkillMultiShotCrossbowWing, Skill140, SkillGiganticStorm, SkillFlameStrike,
    SkillLightningShock, SkillHarshStrike, SkillSpinStep, SkillCircleShield, SkillMagicPin, SkillShiningPeak, SkillBreche, SkillObsidian, SkillWrath,
    /// <summary>
    /// AttackMount155 is a mounted action below 192, so comparing with the start of the mounted
    /// block does not find every mounted action.
    /// </summary>
    SkillBurst, SkillClash, Attack154, AttackMount155, SkillBloodStorm, SkillEarthPrison, SkillBuffEflWing, SkillRecoveryWing, AttackWing160,
    Attack161, SkillRush, SkillShadowStep, SkillSpiritHook, SkillMagicArrow01, SkillMagicArrow02, RuneWizardMagic, SkillLightningStorm, SkillDefense,
    Go, SkillRecovery, SkillKillingBlow, SkillBeastUppercut, SkillChainDrive, SkillDarkSide, SkillRFUnk176, SkillDragonSlayer, SkillDragonRoar,
    SkillPhoenixShot, BuffRF01, BuffRF02, SwordInertia01, SwordInertia02, SwordInertia03, SlayerBuff, SkillBatFlock, Attack187, Attack188, Attack189,
    SlayerBuff01, SlayerBuff02,

    // Skills on a mount, from 192
    SkillMagicMount01, SkillMagicMount02, SkillElfBuffMount, SkillTeleportMount, SkillHellfireMount, SkillAquaBeamMount, SkillInfernoMount,
    SkillNovaCastMount, SkillNovaMount, SkillTwistingSlashMount, SkillRagefulBlowMount, SkillDeathStabMount, SkillStarfallBowMount,
    /// <summary>
    /// The mounted skills do not keep the order of those on foot, so no fixed offset leads from one
    /// to the other: SkillForce goes from 100 to 209, but SkillSummon from 101 to 211.
    /// </summary>
    SkillStarfallCrossbowMount, SkillMount206, SkillGreaterFortitudeMount, IdleMount208, SkillForceMount, SkillMount210, SkillSummonMount,
    SkillMount212, SkillPlasmaStorm, SkillPlasmaStormRight, SkillPlasmaStormLeft, SkillPlasmaStormBoth, MountGo, SkillDrainLifeMount,
    SkillChainLightningMount, SkillCurseDebuffMount, SkillBookMount, SkillLightningShockMount, SkillStrikeOfDestructionMount,
    SkillStrikeOfDestructionMountFast, SkillExpansionOfWizardryMount, SkillRecoveryMount, SkillFlameStrikeMount, SkillGiganticStormMount,
    SkillDarkSideMount, SkillUnkMount230, SkillDragonRoarMount, SkillRFBuff01Mount, SkillRFBuff02Mount, SkillPhoenixShotMount, SkillSpinStepMount,
    SkillCircleShieldMount, SkillObsidianMount, SkillMagicPinMount, SkillHarshStrikeMount, SkillShiningPeakMount, SkillSpiritHookMount,
    SkillMagicArrow01Mount, SkillMagicArrow02Mount, SkillRuneWizardMagicMount, SkillLightningStormMount, SkillBloodStormMount, SkillEarthPrisonMount,
    SkillBurstMount, SkillDefenseMount, SkillMountBuff250, SkillFallingSlashMount, SkillLungeMount, SkillUppercutMount, SkillCycloneMount,
    /// <summary>
    /// SkillSlashMount is 255, the last number that fits in a byte. An unchecked cast to byte would
    /// turn SkillMount256 into 0, which is Pose.
    /// </summary>
    SkillSlashMount, SkillMount256, SkillMount257, SkillKillingBlowMount, SkillBeastUppercutMount, SkillChainDriveMount, SkillDragonSlayerMount,
    SkillClashMount, SkillWrathMount, SkillBrecheMount, SkillRushMount, SkillShadowStepMount, SkillDeathside01Mount, SkillDeathside02Mount,
    /// <summary>
    /// Variants do not pair up one to one: SkillSwordInertiaMount, at 270, stands against three
    /// sword inertia members on foot, 182 to 184.
    /// </summary>
    SkillDeathside03Mount, SkillSwordInertiaMount, SkillSlayerBuff01Mount, SkillBatFlockMount, SkillSlayerBuff02Mount, SkillSlayerBuff03Mount,

    // Hit reactions and death, from 275
    CastleSiegeStoneHit, Interrupt, InterruptMount, InterruptMount02, InterruptMount03, InterruptMount04, Die01, Die02,

    // Gestures and rests, from 283
    Hi01, Hi02, Hi03, Hi04, Clap01, Clap02, Cheer01, Cheer02, Point01, Point02, Point03, Point04, No01, No02, No03, No04, No05, Think01, Think02,
    Think03, Cheer03, Kiss01, Laugh01, Laugh02, Laugh03, Laugh04, Sorry01, Sorry02, Cheer04, Cheer05, Respect01, Respect02, Respect03, Respect04,
    Cheer06, Hustle01, Fight01, Fight02, Dance01, Cheer07, Dance02, MonsterSpawn, Rest01, Rest02, Rest03, Rest04, Rest05, Rest06, Rest07, Rest08,
    /// <summary>
    /// Dance02 is 323 and Dance04 is 333, with MonsterSpawn and the rests between them, so the
    /// dances cannot be tested as one range.
    /// </summary>
    Dance04, Dance05, Santa01, Santa02, QuestComplete, Mining,

    // With a gun, from 339
    StayGunCrusherFly, StayGunCrusherNormalWeapon, WalkGunCrusherWeapon, MoveGunCrusherFlyWeapon, RunGunCrusherWeapon, AttackGunCrusher01,
    AttackGunCrusher02, AttackGunCrusherFly01, AttackGunCrusherFly02, AttackGunCrusherMount01, AttackGunCrusherMount02, IdleGunCrusherCool,
    StayGunCrusherMountWeapon, SkillGunCrusher01, SkillGunCrusher02, SkillGunCrusher03, SkillGunCrusher04, SkillGunCrusher05, SkillGunCrusher06,
    SkillGunCrusher07, SkillGunCrusher08, SkillGunCrusher09, SkillGunCrusher10, SkillGunCrusherMount01, SkillGunCrusherMount02,
    /// <summary>
    /// The numbering skips from 03 to 05, so the distance to the skills on foot changes from 10
    /// (354 to 364) to 9 (356 to 365).
    /// </summary>
    SkillGunCrusherMount03, SkillGunCrusherMount05, SkillGunCrusherMount06, SkillGunCrusherMount07, SkillGunCrusherMount08, SkillGunCrusherMount09,
    SkillGunCrusherMount10,

    // With a magic book or an orb, from 371
    StayMagicBook01, StayOrb01, StayFlyMagicBook01, StayFlyOrb01, StayMagicBook02, StayOrb02, StayMountMagicBook01, StayMountOrb01, FlyMagicBook01,
    /// <summary>
    /// Book and orb variants do not strictly alternate: two book walks, 383 and 384, come before
    /// the single WalkOrb01 at 385. Adding 1 to a book's number may give another book action.
    /// </summary>
    FlyOrb01, DieMagicBook01, DieOrb01, WalkMagicBook01, WalkMagicBook02, WalkOrb01, RunMagicBook01, RunMagicBook02, RunOrb01, RestSitMagicBook,
    RestSitOrb, RestLeanMagicBook, RestLeanOrb, ShiningBird, ShiningBirdMagicBook, FierceDragon, FierceDragonMagicBook, MagicAttackOrb01,
    InterruptMountMagicBook, InterruptMountOrb, MountWalkMagicBook, MountWalkOrb, MountRunMagicBook, MountRunOrb, SkillOrbBurst, SkillOrbBurstMount,
    MagicAttackOrbMount, SkillUnleashedOrb, SkillUnleashedOrbMount, SkillUltimateForce, SkillUltimateForceMount, SkillSpearStorm,
    /// <summary>
    /// SkillSpearStormMount directly follows its skill on foot, 411 to 412, but the last two belong
    /// to ShiningBird at 393 and FierceDragon at 395.
    /// </summary>
    SkillSpearStormMount, SkillShiningBirdMount, SkillFierceDragonMount,

    // Character selection and creation, from 415
    CharacterCreateIdle01, CharacterCreateIdle02, CharacterCreateIdle03, CharacterCreateIdle04,

    /// <summary>
    /// One past the last action: CharacterCreateIdle04 is 418, so Max is 419, which is also the
    /// count of actions. It must stay last. An action added directly before it changes no number
    /// but that of Max.
    /// </summary>
    Max,
}
