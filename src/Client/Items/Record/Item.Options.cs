using Talveria.Client.World;

namespace Talveria.Client.Items;

partial class Item
{
    readonly SortedList<ItemTimer.ID, ItemTimer> _timers = [];

    public IReadOnlyDictionary<ItemTimer.ID, ItemTimer> Timers => _timers;

    public ItemTimer? FindTimer(ItemTimer.ID id) => _timers.GetValueOrDefault(id);

    /// <summary>The remaining seconds; 0 without such a timer.</summary>
    public int GetRemainTimer(ItemTimer.ID id) => FindTimer(id)?.Remain ?? 0;

    /// <summary>While this timer runs, the broken item can still be restored.</summary>
    public bool IsBroken => GetRemainTimer(ItemTimer.ID.BROKEN) >= 1;

    /// <summary>The seconds that the server sent; 0 without such a timer.</summary>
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

    /// <summary>The sum of all set options with this id.</summary>
    public int GetSetOptionValue(int optionId) =>
        SetOptions.Values.SelectMany(options => options).Where(option => option.Id == optionId).Sum(option => option.Value);

    public byte GetResistanceValue(byte id) => Resistance.GetValueOrDefault(id);

    // Errtels of a pentagram

    public PentagramErrtel? GetPentagramErrtel(byte socket) => ErrtelList.GetValueOrDefault(socket);

    /// <summary>The number of ranks of the errtel in a socket; <see cref="NO_OPTION"/> without such a socket.</summary>
    public byte GetErrtelRank(byte socket) => (byte)(GetPentagramErrtel(socket)?.Data.Count ?? NO_OPTION);

    /// <summary>The level of one rank of an errtel. The first rank is 0 here, but 1 in the tables.</summary>
    public byte GetErrtelDataLevel(byte socket, byte rank) =>
        GetPentagramErrtel(socket)?.Data.GetValueOrDefault(rank).Level ?? 0;

    public bool IsPentagramSocketBlocked(byte socket) => !ErrtelList.ContainsKey(socket);

    /// <summary>Whether the errtels of this pentagram are strong enough for a bonus option.</summary>
    public bool IsPentagramBonusOptionCondition(ItemPentagramOption option) => option.Conditions.All(condition =>
    {
        // A condition without an errtel is always met.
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

    /// <summary>Whether a character of this class and advancement can use the item.</summary>
    public bool IsClassAllowed(CharacterClassData character) =>
        RequiredClass.TryGetValue(character.Id, out var tier) && character.ChangeUp >= tier;

    /// <summary>Whether the player's character can use the item.</summary>
    public bool IsAvailable() => IsAvailable(CharacterManager.ClassData.Id, CharacterManager.Level, static stat => CharacterManager.GetStat(stat));

    /// <summary>
    /// Whether a character of this class, level and stats can use the item. Nobody can use an item without a class list. How far the
    /// class must have advanced is left to the server.
    /// </summary>
    public bool IsAvailable(byte classId, int level, Func<byte, int> getStat)
    {
        if (Id is NEVER_AVAILABLE or Empty || level < RequiredLevel) return false;

        for (var stat = CharacterStats.Strength; stat <= CharacterStats.Leadership; stat++)
        {
            var alternative = (IsMasteryDK, stat) switch
            {
                (true, CharacterStats.Strength) => CharacterStats.Energy,
                (true, CharacterStats.Energy) => CharacterStats.Strength,
                _ => stat,
            };
            if (!Meets(stat) && !Meets(alternative)) return false;
        }
        return IsClassAllowed(classId);

        bool Meets(byte stat) => getStat(stat) >= GetRequiredStat(stat);
    }
}
