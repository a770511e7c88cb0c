using System.Buffers.Binary;
using System.Numerics;
using Talveria.Client.Combat;
using static Talveria.Client.Combat.AutoAttackFlag;

namespace Talveria.Realm;

/// <summary>
/// Keeps the settings with which the game hunts and drinks by itself. A player may also leave the hunt to a manager and go; what the
/// manager has hunted meanwhile is worked out here.
/// </summary>
sealed class HuntAnswers : Answers
{
    /// <summary>Bytes at the head of the settings that travel alike in both directions: ranges, percents, skills, conditions and buffs.</summary>
    const int HEAD = 45;

    /// <summary>Where the head holds the flags of what is picked up, the ids of skills, and those of buffs.</summary>
    const int LOOT = 9, SKILLS = 13, BUFFS = 35;

    /// <summary>So many items a player can name to be picked up.</summary>
    const int MOST_ITEMS = 30;

    /// <summary>The bytes of <see cref="AutoPotionData"/> without its number: three switches and a percent.</summary>
    const int POTION_BYTES = 4;

    /// <summary>The least range of a skill that strikes from afar.</summary>
    const int AFAR = 6;

    const byte STARTED = 0, NOT_HERE = 1, IN_SAFETY = 3;

    /// <summary>The item at which the shop opens for a player whose manager has no time left.</summary>
    const ushort SHOP_ITEM = ItemId.HEALING_POTION;

    static readonly uint[] s_times = [HOUR, 4 * HOUR, 8 * HOUR];

    sealed class Habits
    {
        public byte[]? Head { get; set; }
        public List<ushort> BuffItems { get; set; } = [];
        public uint ManagerTime { get; set; }
        public List<ushort> Items { get; set; } = [];
        public uint[] Qualities { get; set; } = [];

        /// <summary>The settings for healing and for shield potions. At first both are off, and name the percent at which they would begin.</summary>
        public byte[][] Potions { get; set; } = [[0, 0, 0, 60], [0, 0, 0, 40]];

        /// <summary>When the manager took over, by <see cref="RealTime.Now"/>.</summary>
        public long ManagedFrom { get; set; }

        /// <summary>When the manager stops, by the same clock; 0 without a manager.</summary>
        public long ManagedUntil { get; set; }
    }

    /// <summary>The players whose game has told that it hunts.</summary>
    readonly HashSet<Session> _hunting = [];

    public HuntAnswers(PracticeRealm realm) : base(realm)
    {
        EnteredFirst(player =>
        {
            SendHabits(player);
            SendManager(player, isStartable: true);
            SendState(player, _hunting.Contains(player), isOpen: true);
            PayManagersHunt(player);
        });
        Entered(player =>
        {
            // At the first entry the state was sent above.
            if (player.Entries == 1) return;
            // The hunt strikes no players, so where only players fight, a hunter would stand there and be beaten.
            var hasMonsters = player.Character.World is not (Grounds.CHAOS_HOLD or Grounds.DRY_DOCK);
            SendState(player, _hunting.Contains(player), isOpen: hasMonsters);
        });
        Left(player => _hunting.Remove(player));
        Done(static (player, deed) =>
        {
            if (deed.Kind != Deed.CLASS) return;
            Forget(player.Character);
            SendHabits(player);
        });
        // A game that has lost its link tells as soon as it is back, even before the login, whether its hunt goes on. It needs no answer.
        OnStranger(PacketCode.AUTOATTACK_STATE, (player, packet) =>
        {
            if (packet.GetBool()) _hunting.Add(player);
            else _hunting.Remove(player);
        });
        On(PacketCode.AUTOATTACK_DATA, static (player, packet) => Keep(player.Character.Kept<Habits>(), packet));
        On(PacketCode.AUTO_POTION, static (player, packet) =>
        {
            var entry = packet.GetUInt8();
            var settings = packet.GetArray(POTION_BYTES);
            if (entry < AutoPotionData.COUNT && settings.Length == POTION_BYTES) player.Character.Kept<Habits>().Potions[entry] = settings;
        });
        On(PacketCode.AUTO_ATTACK_MANAGER, static (player, packet) => StartManager(player, packet.GetUInt32()));
        Command("hunting", T("0 or 1: closes auto hunt, or opens it"), static (player, words) => SendState(player, false, words.Number(0, 0, 1) == 1));
        Command("manager", T("0 or 1: whether the hunt manager has time left"), static (player, words) => SendManager(player, words.Number(0, 0, 1) == 1));
    }

    /// <param name="isOpen">Whether the player may hunt at all here.</param>
    static void SendState(Session player, bool isRunning, bool isOpen)
    {
        const byte NO_REFUSAL = 0;

        player.Send(PacketCode.AUTOATTACK_STATE, packet => packet.AddBool(isRunning).AddBool(isOpen).AddUInt8(NO_REFUSAL));
    }

    static void Keep(Habits habits, InPacket packet)
    {
        if (packet.GetArray(HEAD) is not { Length: HEAD } head) return;
        habits.Head = head;
        habits.BuffItems = [.. packet.List(AutoAttack.MaxBuffItem, static p => p.GetUInt16())];
        habits.ManagerTime = packet.GetUInt32();
        habits.Items = [.. packet.List(packet.GetInt32(), static p => p.GetUInt16()).Where(static id => ItemList.Find(id) is not null).Take(MOST_ITEMS)];
        habits.Qualities = new ChainedFlags(packet).Get() ?? [];
    }

    /// <summary>
    /// The head with which newcomers of a class begin. Classes that fight from afar hunt with their first such skill, or a wizard would
    /// club the beasts with his staff.
    /// </summary>
    static byte[] FirstHead(Character character)
    {
        var skill = SkillInfo.OfClass(character.ClassData.Id).FirstOrDefault(static skill => skill is { Level: 1, Range: >= AFAR, Cooldown: 0 })?.Id ?? 0;
        return
        [
            // The range of the hunt, the time until the way back, any target, five percents, and the range of picking up.
            7, 2, 0, 50, 50, 50, 50, 50, 7,
            // AUTO_ATTACK_LOOT_FLAG_ALL, the one skill, and no further skills or delays.
            1, 0, 0, 0, (byte)skill, (byte)(skill >> 8), .. new byte[16],
            // AUTO_ATTACK_REGULAR_ATTACK, and no buffs.
            0, 0, 1, 0, .. new byte[10],
        ];
    }

    /// <summary>Takes the skills that a character has lost with its old class out of the hunt. If none are left, it hunts as newcomers do.</summary>
    static void Forget(Character character)
    {
        if (character.Kept<Habits>().Head is not { } head) return;
        foreach (var (list, length) in ((int, int)[])[(SKILLS, AutoAttack.MaxSkill), (BUFFS, AutoAttack.MaxBuff)])
            for (var place = 0; place < length; place++)
            {
                var id = head.AsSpan(list + 2 * place, 2);
                if (!character.Kept<SkillBook>().Ranks.ContainsKey(BinaryPrimitives.ReadUInt16LittleEndian(id))) id.Clear();
            }
        var skills = head.AsSpan(SKILLS, 2 * AutoAttack.MaxSkill);
        if (!skills.ContainsAnyExcept((byte)0)) FirstHead(character).AsSpan(SKILLS, skills.Length).CopyTo(skills);
    }

    static void SendHabits(Session player)
    {
        var habits = player.Character.Kept<Habits>();
        player.Send(PacketCode.AUTOATTACK_DATA, packet =>
        {
            packet.AddArray(habits.Head ?? FirstHead(player.Character));
            for (var place = 0; place < AutoAttack.MaxBuffItem; place++)
            {
                var item = place < habits.BuffItems.Count ? ItemList.Find(habits.BuffItems[place]) : null;
                packet.AddBool(item is not null);
                if (item is not null) packet.AddThing(new(item.Id));
            }
            packet.AddUInt32(habits.ManagerTime);
            packet.AddWideList(habits.Items, id => packet.AddUInt16(id));
            // The items from which the player can choose.
            packet.AddWideList(ItemList.All, item => packet.AddUInt16(item.Id));
            // The switch for returning to the spot is left out, because the game goes by the time alone.
            new ChainedFlags(AutoAttackChainedId.LOOT_EXCELLENT, AutoAttackChainedId.LOOT_ANCIENT, AutoAttackChainedId.LOOT_ZEN,
                AutoAttackChainedId.LOOT_JEWEL, AutoAttackChainedId.LOOT_QUALITY).Write(packet);
            new ChainedFlags(habits.Qualities).Write(packet);
        });
        player.Send(PacketCode.AUTO_POTION, packet =>
        {
            foreach (var (entry, settings) in habits.Potions.Index()) packet.AddUInt8((byte)entry).AddArray(settings);
        });
    }

    // The manager

    /// <param name="isStartable">The manager has time left. If not, the game shows where the player can get some.</param>
    static void SendManager(Session player, bool isStartable)
    {
        const bool HAS_MANAGER = true, BY_SUBSCRIPTION = true, IN_SHOP = true;

        player.Send(PacketCode.AUTO_ATTACK_MANAGER_STATE, packet =>
        {
            packet.AddBool(HAS_MANAGER).AddBool(isStartable).AddList(s_times, time => packet.AddUInt32(time));
            if (!isStartable) packet.AddBool(BY_SUBSCRIPTION).AddBool(IN_SHOP).AddUInt16(SHOP_ITEM);
        });
    }

    static byte CheckStartManager(Session player, uint seconds)
    {
        if (player.Person is not { IsDead: false } person || !s_times.Contains(seconds)) return NOT_HERE;
        if (Grounds.EndsWithLink(player.Character.World)) return NOT_HERE;
        return person.Map.IsSafe(person.Place) ? IN_SAFETY : STARTED;
    }

    static void StartManager(Session player, uint seconds)
    {
        var result = CheckStartManager(player, seconds);
        var habits = player.Character.Kept<Habits>();
        if (result == STARTED)
        {
            habits.ManagedFrom = RealTime.Now;
            habits.ManagedUntil = RealTime.Now + seconds;
        }
        player.Send(PacketCode.AUTO_ATTACK_MANAGER, result);
    }

    /// <summary>
    /// Gives a player what the manager has hunted meanwhile: monsters of the nearest kind, with the player's strength, but more slowly.
    /// </summary>
    void PayManagersHunt(Session player)
    {
        const int KILLS_A_MINUTE = 4, BLOWS_A_MINUTE = 60;

        var habits = player.Character.Kept<Habits>();
        var person = player.Person!;
        if (habits.ManagedUntil == 0) return;
        var minutes = Math.Max(1, (Math.Min(RealTime.Now, habits.ManagedUntil) - habits.ManagedFrom) / 60);
        habits.ManagedFrom = 0;
        habits.ManagedUntil = 0;
        var prey = World.On(person.Map).OfType<Creature>()
            .Where(static beast => Blows.IsMonster(beast) && !beast.IsElite && !BossAnswers.IsBoss(beast))
            .MinBy(beast => Vector2.Distance(beast.Place, person.Place));
        var kills = prey is null ? 0 : Math.Min(minutes * KILLS_A_MINUTE, 1 + minutes * BLOWS_A_MINUTE * Might.Attack(person) / prey.MaxLife);
        var experience = prey is null ? 0 : kills * Might.Experience(prey) * Might.Learning(player) / 100;
        var coins = prey is not null && TakesCoins(habits) ? kills * DropAnswers.CoinsOf(prey, player) : 0;
        Sheet.Gain(player, experience);
        Realm.Get<HuntingLogAnswers>().NoteManager(person, minutes, kills, experience);
        var paid = CurrencyConverter.ConvertToString(coins > 0 && player.Purse.Give(coins) ? coins : 0);
        player.ShowBox(T("Your manager hunted for {0} min: {1} experience, {2} coins.", minutes, CurrencyConverter.ConvertToString(experience), paid));
    }

    static bool TakesCoins(Habits habits) => habits.Head is not { } head
        || (BinaryPrimitives.ReadUInt32LittleEndian(head.AsSpan(LOOT)) & (AUTO_ATTACK_LOOT_FLAG_ALL | AUTO_ATTACK_LOOT_FLAG_ZEN)) != 0;
}
