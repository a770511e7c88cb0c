using Talveria.Client.Items;
using Talveria.Client.World;
using static Talveria.Client.Items.ItemKind2;

namespace Talveria.Client.Combat;

// Which action shows an attack. Each rule gives the number of a CharacterAction on foot, and that in the saddle.
partial class AttackManager
{
    const int FIST_BLOW = 63;

    static readonly ushort s_lance01 = Item.Get(3, 1), s_lance02 = Item.Get(3, 2);

    /// <param name="data">1 chooses the second motion of a skill that has two.</param>
    public static int GetAttackAnimation(WorldUnit? unit, ushort skill, int data)
    {
        if (unit is null) return FIST_BLOW;
        var (onFoot, mounted) = skill == 0 ? ActionsOfWeapon(unit) : ActionsOfSkill(unit, skill, data);
        return unit.IsMount() ? mounted : onFoot;
    }

    static (int OnFoot, int Mounted) ActionsOfWeapon(WorldUnit unit)
    {
        var (right, left) = (unit.GetEquipmentKind2(EquipmentType.WEAPON_01), unit.GetEquipmentKind2(EquipmentType.WEAPON_02));
        var (isTwoHanded, isSlayer) = (unit.IsTwoHandWeapon(EquipmentType.WEAPON_01), unit.ToPlayer?.ClassData.Id == CharacterClass.Slayer);
        return right switch
        {
            NONE => (FIST_BLOW, 83),
            (>= SWORD and <= SCEPTER) or STAFF or STICK or BLADE when isTwoHanded =>
                (isSlayer ? 82 : right switch { SWORD or AXE or MACE => 69 + Draw(3), MG_SWORD => 72, _ => FIST_BLOW }, 83),
            (>= SWORD and <= SCEPTER) or STAFF or STICK or BLADE =>
                (left is NONE or ARROW or BOLT or BOOK or SHIELD or QUIVER ? 65 : Draw(4) switch { 0 => 67, 1 => 66, _ => 65 }, isSlayer ? 92 : 83),
            SPEAR when isTwoHanded => (unit.GetEquipmentItemId(EquipmentType.WEAPON_01) is var id && (id == s_lance01 || id == s_lance02) ? 73 : 75 + Draw(3), 85),
            SPEAR => (74, 85),
            BOW => (78, 90),
            CROSSBOW => (79, 91),
            MAGIC_GUN => Shift((unit.IsFlying ? 346 : 344, 348), left == MAGIC_GUN ? Draw(2) : 1),
            _ => (FIST_BLOW, FIST_BLOW),
        };
    }

    static (int OnFoot, int Mounted) ActionsOfSkill(WorldUnit unit, ushort skill, int data)
    {
        var (right, left) = (unit.GetEquipmentKind2(EquipmentType.WEAPON_01), unit.GetEquipmentKind2(EquipmentType.WEAPON_02));
        return skill switch
        {
            6 => (121, 195),
            10 => (124, 196),
            12 or 65 => (122, 197),
            14 => (123, 198),
            18 => (169, 249),
            >= 19 and <= 23 => Shift((93, 251), skill - 19),
            24 or 51 or 52 or 235 or 427 or 727 => Shift((unit.IsUsingWing() ? 80 : 78, 90), right == BOW ? 0 : 1),
            (>= 26 and <= 28) or (>= 30 and <= 36) or 432 or 2026 or 2027 => (120, 194),
            40 => (115, 200),
            41 or 55 or 731 or 732 or 2012 => (98, 201),
            42 => (99, 202),
            43 or 723 or 1501 => (113, 203),
            46 or 2023 => Shift((unit.IsUsingWing() ? 104 : 102, 204), right == CROSSBOW ? 1 : 0),
            47 or 49 => (FIST_BLOW, 88),
            48 or 740 or 1500 or 1502 or 1503 or (>= 2014 and <= 2016) or 2021 or 2031 => (111, 207),
            56 or 2028 or 2030 => (72, 85),
            60 or 61 or 66 or 78 or 238 or 737 => (100, 209),
            62 => (210, 210),
            63 => (101, 211),
            64 => (116, 192),
            76 => Shift((213, 213), right == NONE ? left == SHIELD ? 2 : 0 : left == NONE ? 1 : 3),
            77 or 652 => (170, 217),
            214 => (128, 218),
            215 => (126, 219),
            (>= 217 and <= 219) or 221 or 222 or 289 or 461 or 661 => (125, 220),
            (>= 223 and <= 225) or 729 or 730 => (132, 221),
            230 => (143, 222),
            232 => Shift((133, 223), data == 1 ? 1 : 0),
            233 or 286 or 287 => (135, 225),
            234 or 425 or 426 or 430 or 2008 or 2011 or 2024 => (171, 226),
            236 => (142, 227),
            237 or 2013 => (141, 228),
            241 when left == MAGIC_BOOK => (394, 413),
            242 when left == MAGIC_BOOK => (396, 414),
            243 when left == MAGIC_BOOK => (411, 412),
            >= 241 and <= 243 => PlainSpell(),
            245 => (404, 405),
            246 => (407, 408),
            247 => (409, 410),
            >= 260 and <= 262 => Shift((172, 258), skill - 260),
            263 => (175, 229),
            264 => (178, 231),
            265 => (177, 261),
            (>= 266 and <= 268) or 565 => Shout(),
            270 or 739 => (179, 234),
            271 => (145, 235),
            272 => (146, 236),
            273 or 2032 => (150, 237),
            274 => (147, 238),
            275 => (153, 262),
            276 => (144, 239),
            277 => (148, 240),
            278 => (151, 263),
            279 => (149, 264),
            282 => (164, 241),
            283 => (165, 242),
            284 => (167, 244),
            285 => (168, 245),
            288 => unit.Reaper is null ? (132, 221) : Shift((129, 267), Draw(3)),
            292 => (182, 270),
            293 or 294 or 2029 => (186, 272),
            295 => (191, 273),
            297 => (190, 271),
            344 => (156, 246),
            495 or 642 => (157, 247),
            631 => (162, 265),
            651 => (163, 266),
            700 => (152, 248),
            2001 => (352, 362),
            2002 => (353, 363),
            2003 => (357, 366),
            2004 => (358, 367),
            2005 => (360, 369),
            2006 => (359, 368),
            _ => unit.ToPlayer?.ClassData.Id switch
            {
                CharacterClass.Elf or CharacterClass.Mage => right == ORB ? (397, 406) : (120, 194),
                CharacterClass.RuneWizard => (167, 244),
                _ => PlainSpell(),
            },
        };
    }

    static (int, int) PlainSpell() => Shift((116, 192), Draw(5) == 0 ? 1 : 0);

    static (int, int) Shout()
    {
        var isSecond = Draw(3) == 0;
        AudioManager.PlayClip(isSecond ? "Rage_Buff_2" : "Rage_Buff_1");
        return Shift((180, 232), isSecond ? 1 : 0);
    }

    /// <summary>Variants of a motion follow one another, on foot as in the saddle.</summary>
    static (int, int) Shift((int OnFoot, int Mounted) first, int by) => (first.OnFoot + by, first.Mounted + by);

    static int Draw(int choices) => Game.Random.Next(choices);
}
