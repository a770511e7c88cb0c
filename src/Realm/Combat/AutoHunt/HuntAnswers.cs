using System.Buffers.Binary;
using System.Numerics;
using Talveria.Client.Combat;
using static Talveria.Client.Combat.AutoAttackFlag;

namespace Talveria.Realm;

/// <summary>
/// Stores the settings of auto hunt and automatic potions. A player can also log out and let a manager hunt; its earnings are calculated
/// when the player comes back.
/// </summary>
sealed class HuntAnswers : Answers
{
    /// <summary>The size of the settings' head, which is the same in both directions: ranges, percents, skills, conditions and buffs.</summary>
    const int HEAD = 45;

    /// <summary>Offsets in the head: the loot flags, the skill ids and the buff ids.</summary>
    const int LOOT = 9, SKILLS = 13, BUFFS = 35;

    /// <summary>The most items that a player can select for loot.</summary>
    const int MAX_ITEMS = 30;

    /// <summary>The size of <see cref="AutoPotionData"/> without its type: three switches and a percentage.</summary>
    const int POTION_BYTES = 4;

    /// <summary>The least range of a ranged skill.</summary>
    const int RANGED = 6;

    const byte STARTED = 0, NOT_HERE = 1, IN_SAFETY = 3;

    /// <summary>The item that the shop shows to a player whose manager has no time left.</summary>
    const ushort SHOP_ITEM = ItemId.HEALING_POTION;

    static readonly uint[] s_times = [HOUR, 4 * HOUR, 8 * HOUR];

    sealed class Habits
    {
        public byte[]? Head { get; set; }
        public List<ushort> BuffItems { get; set; } = [];

        /// <summary>The selected duration of the manager's hunt, in seconds.</summary>
        public uint ManagerTime { get; set; }
        public List<ushort> Items { get; set; } = [];
        public uint[] Qualities { get; set; } = [];

        /// <summary>The settings for healing and shield potions. Both are off at first; the last byte is the percentage for their use.</summary>
        public byte[][] Potions { get; set; } = [[0, 0, 0, 60], [0, 0, 0, 40]];

        /// <summary>When the manager took over, by <see cref="RealTime.Now"/>.</summary>
        public long ManagedFrom { get; set; }

        /// <summary>When the manager stops, by the same clock; 0 without a manager.</summary>
        public long ManagedUntil { get; set; }
    }

    /// <summary>The players whose clients have reported a running hunt.</summary>
    readonly HashSet<Session> _hunting = [];

    public HuntAnswers(PracticeRealm realm) : base(realm)
    {
        OnFirstEntered(player =>
        {
            SendSettings(player);
            SendManager(player, isStartable: true);
            PayManagersHunt(player);
        });
        OnEntered(player =>
        {
            // Auto hunt attacks no players, so it is disabled on maps where only players fight.
            var hasMonsters = player.Character.World is not (EventMaps.CHAOS_HOLD or EventMaps.DRY_DOCK);
            SendState(player, _hunting.Contains(player), isOpen: hasMonsters);
        });
        OnLeft(player => _hunting.Remove(player));
        OnDeed(static (player, deed) =>
        {
            if (deed.Kind != Deed.CLASS) return;
            RemoveLostSkills(player.Character);
            SendSettings(player);
        });
        // After a reconnect, the client sends this even before the login. It needs no reply.
        OnAnyone(PacketCode.AUTOATTACK_STATE, (player, packet) =>
        {
            if (packet.GetBool()) _hunting.Add(player);
            else _hunting.Remove(player);
        });
        On(PacketCode.AUTOATTACK_DATA, static (player, packet) => SaveSettings(player.Character.GetSaved<Habits>(), packet));
        On(PacketCode.AUTO_POTION, static (player, packet) =>
        {
            var entry = packet.GetUInt8();
            var settings = packet.GetArray(POTION_BYTES);
            if (entry < AutoPotionData.COUNT && settings.Length == POTION_BYTES) player.Character.GetSaved<Habits>().Potions[entry] = settings;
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

    static void SaveSettings(Habits habits, InPacket packet)
    {
        if (packet.GetArray(HEAD) is not { Length: HEAD } head) return;
        habits.Head = head;
        habits.BuffItems = [.. packet.List(AutoAttack.MaxBuffItem, static p => p.GetUInt16())];
        habits.ManagerTime = packet.GetUInt32();
        habits.Items = [.. packet.List(packet.GetInt32(), static p => p.GetUInt16()).Where(static id => ItemList.Find(id) is not null).Take(MAX_ITEMS)];
        habits.Qualities = new ChainedFlags(packet).Get() ?? [];
    }

    /// <summary>
    /// The default head for a class. Ranged classes hunt with their first ranged skill; otherwise a wizard would hit monsters with the staff.
    /// </summary>
    static byte[] DefaultHead(Character character)
    {
        var skill = SkillInfo.OfClass(character.ClassData.Id).FirstOrDefault(static skill => skill is { Level: 1, Range: >= RANGED, Cooldown: 0 })?.Id ?? 0;
        return
        [
            // Indexes in AutoAttackSettings: hunt range, return time and target type; five percentages; and the index of the loot range.
            7, 2, 0, 50, 50, 50, 50, 50, 7,
            // AUTO_ATTACK_LOOT_FLAG_ALL, the one skill, and no further skills or delays.
            1, 0, 0, 0, (byte)skill, (byte)(skill >> 8), .. new byte[16],
            // AUTO_ATTACK_REGULAR_ATTACK, and no buffs.
            0, 0, 1, 0, .. new byte[10],
        ];
    }

    /// <summary>Removes the skills that a character has lost with a class change. If none are left, the default skill takes their place.</summary>
    static void RemoveLostSkills(Character character)
    {
        if (character.GetSaved<Habits>().Head is not { } head) return;
        foreach (var (list, length) in ((int, int)[])[(SKILLS, AutoAttack.MaxSkill), (BUFFS, AutoAttack.MaxBuff)])
            for (var place = 0; place < length; place++)
            {
                var id = head.AsSpan(list + 2 * place, 2);
                if (!character.GetSaved<SkillBook>().Ranks.ContainsKey(BinaryPrimitives.ReadUInt16LittleEndian(id))) id.Clear();
            }
        var skills = head.AsSpan(SKILLS, 2 * AutoAttack.MaxSkill);
        if (!skills.ContainsAnyExcept((byte)0)) DefaultHead(character).AsSpan(SKILLS, skills.Length).CopyTo(skills);
    }

    static void SendSettings(Session player)
    {
        var habits = player.Character.GetSaved<Habits>();
        player.Send(PacketCode.AUTOATTACK_DATA, packet =>
        {
            packet.AddArray(habits.Head ?? DefaultHead(player.Character));
            for (var place = 0; place < AutoAttack.MaxBuffItem; place++)
            {
                var item = place < habits.BuffItems.Count ? ItemList.Find(habits.BuffItems[place]) : null;
                packet.AddBool(item is not null);
                if (item is not null) packet.AddThing(new(item.Id));
            }
            packet.AddUInt32(habits.ManagerTime);
            packet.AddListWithInt32Count(habits.Items, id => packet.AddUInt16(id));
            // The items from which the player can choose.
            packet.AddListWithInt32Count(ItemList.All, item => packet.AddUInt16(item.Id));
            // RETURN_TO_SPOT is not offered, because the client uses only the return time.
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

    /// <param name="isStartable">The manager has time left. If not, the client shows where to get some.</param>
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
        if (EventMaps.IsMatchMap(player.Character.World)) return NOT_HERE;
        return person.Map.IsSafe(person.Place) ? IN_SAFETY : STARTED;
    }

    static void StartManager(Session player, uint seconds)
    {
        var result = CheckStartManager(player, seconds);
        var habits = player.Character.GetSaved<Habits>();
        if (result == STARTED)
        {
            habits.ManagedFrom = RealTime.Now;
            habits.ManagedUntil = RealTime.Now + seconds;
        }
        player.Send(PacketCode.AUTO_ATTACK_MANAGER, result);
    }

    /// <summary>Pays a player for the manager's hunt: kills of the nearest monster, with the player's damage, but more slowly.</summary>
    void PayManagersHunt(Session player)
    {
        const int KILLS_A_MINUTE = 4, BLOWS_A_MINUTE = 60;

        var habits = player.Character.GetSaved<Habits>();
        var person = player.Person!;
        if (habits.ManagedUntil == 0) return;
        var minutes = Math.Max(1, (Math.Min(RealTime.Now, habits.ManagedUntil) - habits.ManagedFrom) / 60);
        habits.ManagedFrom = 0;
        habits.ManagedUntil = 0;
        var prey = World.On(person.Map).OfType<Creature>()
            .Where(static beast => AttackResolver.IsMonster(beast) && !beast.IsElite && !BossAnswers.IsBoss(beast))
            .MinBy(beast => Vector2.Distance(beast.Place, person.Place));
        var kills = prey is null ? 0 : Math.Min(minutes * KILLS_A_MINUTE, 1 + minutes * BLOWS_A_MINUTE * CombatFormulas.Attack(person) / prey.MaxLife);
        var experience = prey is null ? 0 : kills * CombatFormulas.Experience(prey) * CombatFormulas.ExperiencePercent(player) / 100;
        var coins = prey is not null && TakesCoins(habits) ? kills * DropAnswers.CoinsOf(prey, player) : 0;
        CharacterSheet.GainExperience(player, experience);
        Realm.Get<HuntingLogAnswers>().RecordManagerHunt(person, minutes, kills, experience);
        var paid = CurrencyConverter.ConvertToString(coins > 0 && player.Purse.Give(coins) ? coins : 0);
        player.ShowBox(T("Your manager hunted for {0} min: {1} experience, {2} coins.", minutes, CurrencyConverter.ConvertToString(experience), paid));
    }

    static bool TakesCoins(Habits habits) => habits.Head is not { } head
        || (BinaryPrimitives.ReadUInt32LittleEndian(head.AsSpan(LOOT)) & (AUTO_ATTACK_LOOT_FLAG_ALL | AUTO_ATTACK_LOOT_FLAG_ZEN)) != 0;
}
