using Talveria.Client.World;

namespace Talveria.Client.Items;

partial class Item
{
    readonly SortedList<ItemTimer.ID, ItemTimer> _timers = [];

    public IReadOnlyDictionary<ItemTimer.ID, ItemTimer> Timers => _timers;

    public ItemTimer? FindTimer(ItemTimer.ID id) => _timers.GetValueOrDefault(id);

    /// <summary>Seconds left; 0 without such a timer.</summary>
    public int GetRemainTimer(ItemTimer.ID id) => FindTimer(id)?.Remain ?? 0;

    /// <summary>A broken item has a timer that says how long it can still be restored.</summary>
    public bool IsBroken => GetRemainTimer(ItemTimer.ID.BROKEN) >= 1;

    /// <summary>Seconds as the server gave them; 0 without such a timer.</summary>
    public int GetTimer(ItemTimer.ID id) => FindTimer(id)?.Time ?? 0;

    public void SetTimerStatic(ItemTimer.ID id, bool value)
    {
        if (FindTimer(id) is { } timer) timer.IsStatic = value;
    }

    public bool HasWingsGradedOption(int id) => WingsGradedOptions.Any(option => option.Id == id);
    public bool HasHarmonyOption(int id) => HarmonyEnhanced.Any(option => option.Id == id);
    public bool HasEarringOption(int id) => EarringOptions.Any(option => option.Id == id);
    public bool HasGuardianMountOption(int id) => GuardianMountOptions.Any(option => option == id);
    public bool HasQualityAttribute(uint id) => QualityAttributes.Any(attribute => attribute.Id == id);
    public bool HasAttributes(uint type) => Attributes.Any(group => group.Id == type);

    public GradedOptionData? GetErrtelOption(int socket) => socket >= 0 && socket < ErrtelOptions.Count ? ErrtelOptions[socket] : null;
    public SocketOptionData? GetSocketOption(int socket) => SocketOptions.ElementAtOrDefault(socket);

    /// <summary>What the set's options of that id give together.</summary>
    public int GetSetOptionValue(int optionId) =>
        SetOptions.Values.SelectMany(options => options).Where(option => option.Id == optionId).Sum(option => option.Value);

    public byte GetResistanceValue(byte id) => Resistance.GetValueOrDefault(id);

    // Errtels of a pentagram

    public PentagramErrtel? GetPentagramErrtel(byte socket) => ErrtelList.GetValueOrDefault(socket);

    /// <summary>How many ranks the errtel of that socket has; <see cref="NO_OPTION"/> without a socket.</summary>
    public byte GetErrtelRank(byte socket) => (byte)(GetPentagramErrtel(socket)?.Data.Count ?? NO_OPTION);

    /// <summary>The level of an errtel in one of its ranks. The first rank is 0 here, and 1 in the tables.</summary>
    public byte GetErrtelDataLevel(byte socket, byte rank) =>
        GetPentagramErrtel(socket)?.Data.GetValueOrDefault(rank).Level ?? 0;

    public bool IsPentagramSocketBlocked(byte socket) => !ErrtelList.ContainsKey(socket);

    /// <summary>Whether its errtels are strong enough for a bonus option.</summary>
    public bool IsPentagramBonusOptionCondition(ItemPentagramOption option) => option.Conditions.All(condition =>
    {
        // Such a condition names no errtel, and asks for nothing.
        if (condition.Errtel >= PentagramSocketType.MAX) return true;
        var rank = GetErrtelRank(condition.Errtel);
        return rank != NO_OPTION && rank >= condition.Rank
            && GetErrtelDataLevel(condition.Errtel, (byte)(condition.Rank - 1)) >= condition.Level;
    });

    // Requirements

    public int GetRequiredStat(byte statId) => RequiredStat.GetValueOrDefault(statId);
    public byte GetRequiredClass(byte classId) => RequiredClass.GetValueOrDefault(classId);

    public string ClassNames => string.Join(", ", RequiredClass.Keys.Select(static id => DatabaseManager.GetCharacterName(id)));

    public bool IsClassAllowed(byte classId) => RequiredClass.ContainsKey(classId);

    /// <summary>Whether the class may use it, and has advanced far enough.</summary>
    public bool IsClassAllowed(CharacterClassData character) =>
        RequiredClass.TryGetValue(character.Id, out var tier) && character.ChangeUp >= tier;

    /// <summary>Whether the own character can use it.</summary>
    public bool IsAvailable() => IsAvailable(CharacterManager.ClassData.Id, CharacterManager.Level, static stat => CharacterManager.GetStat(stat));

    /// <summary>
    /// Whether a character of that class, level and stats can use it. An item that names no classes is for nobody. How far the class has
    /// advanced is not asked here.
    /// </summary>
    public bool IsAvailable(byte classId, int level, Func<byte, int> getStat)
    {
        if (Id is NEVER_AVAILABLE or Empty || level < RequiredLevel) return false;

        for (var stat = CharacterStats.Strength; stat <= CharacterStats.Leadership; stat++)
        {
            var standIn = (IsMasteryDK, stat) switch
            {
                (true, CharacterStats.Strength) => CharacterStats.Energy,
                (true, CharacterStats.Energy) => CharacterStats.Strength,
                _ => stat,
            };
            if (!Meets(stat) && !Meets(standIn)) return false;
        }
        return IsClassAllowed(classId);

        bool Meets(byte stat) => getStat(stat) >= GetRequiredStat(stat);
    }
}
