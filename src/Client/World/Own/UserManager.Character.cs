/*
 * Turns server packets about bars, experience, level, class and name into local state and signals
 * for the rest of the client. Each handler reads its fields in packet order, stores what is kept
 * and then raises signals, so listeners can already read the new values. Level and class of the
 * player's own character go to CharacterManager, whether or not a unit with that index is found in
 * view; the unit is updated separately.
 */
namespace Talveria.Client.World;

/// <summary>The bars of a character, as numbered in packets.</summary>
public enum UnitPower : byte { Life, Mana, Shield, Stamina }

/// <summary>The bars, experience, class and name of the player's character.</summary>
partial class UserManager
{
    static readonly ResultTexts s_nameTexts = new()
    {
        { 1, Phrase.BadName },
        { 2, T(1248, Phrase.NameTaken) },
        { 3, T(1247, "This name has letters that are not allowed.") },
        { 4, T(1246, "The name could not be changed. Please try again.") },
        { 5, T(2677, "You must wait before you change the name again.") },
    };

    /// <summary>
    /// Indexed by UnitPower, so the length must cover each bar of that enum.
    /// </summary>
    static readonly (int Value, int Max)[] s_powers = new (int, int)[4];

    /// <summary>Raised with a bar and its value in percent.</summary>
    public static Signal<UnitPower, float> OnUpdatePower { get; } = new();

    /// <summary>Raised with the experience, and the amount needed for the next level.</summary>
    public static Signal<long, long> OnUpdateExperience { get; } = new();
    public static Signal<long> OnAddExperience { get; } = new();

    /// <summary>The class of the player's character has changed.</summary>
    public static Signal<CharacterClassData> OnChangeClass { get; } = new();

    // Raised with the index of any unit in view, and its new class or level.
    public static Signal<uint, CharacterClassData> OnChangeClassOther { get; } = new();
    public static Signal<uint, int> OnChangeLevelOther { get; } = new();

    /// <summary>Raised with true if the server has accepted the character's new name.</summary>
    public static Signal<bool> OnChangeName { get; } = new();
    /// <summary>
    /// Raised with the index and the new name, even if no unit with that index is found.
    /// </summary>
    public static Signal<uint, string> OnUpdateName { get; } = new();

    // Powers

    public static int GetPower(UnitPower bar) => (uint)bar < (uint)s_powers.Length ? s_powers[(int)bar].Value : 0;
    public static int GetPowerMax(UnitPower bar) => (uint)bar < (uint)s_powers.Length ? s_powers[(int)bar].Max : 0;

    /// <summary>
    /// Clamps the value to the range from 0 to max, so 30 of 80 gives 37.5 and 90 of 80 gives 100.
    /// A max of 0, as before the first packet, gives 0 instead of a division by zero.
    /// </summary>
    public static float GetPowerPercent(UnitPower bar) =>
        GetPowerMax(bar) is > 0 and var max ? Math.Clamp(GetPower(bar), 0, max) * 100f / max : 0;

    static void HandlePowers(InPacket packet)
    {
        var bar = (UnitPower)packet.GetUInt8();
        var value = packet.GetInt32();
        var max = packet.GetInt32();
        // The bar number comes straight from the packet; 4 or more would index past the array, so
        // such a packet changes nothing and raises nothing.
        if ((uint)bar >= (uint)s_powers.Length) return;
        // Must come before the calls below, which read the pair back through GetPowerPercent.
        // Rounding up there keeps a sliver of life visible: 1 of 1000 is 0.1 percent and is passed
        // on as 1.
        s_powers[(int)bar] = (value, max);
        // In a party, the character's name plate shows its health, too.
        if (bar == UnitPower.Life) ViewportManager.Me?.UpdateHP((byte)MathF.Ceiling(GetPowerPercent(bar)));
        Channels.SkillBindState.Invoke();
        OnUpdatePower.Invoke(bar, GetPowerPercent(bar));
    }

    // Experience, level and class

    static void HandleExperience(InPacket packet) => OnUpdateExperience.Invoke(packet.GetInt64(), packet.GetInt64());

    static void HandleAddExperience(InPacket packet)
    {
        OnAddExperience.Invoke(packet.GetInt64());
        // The rest of the packet has the layout of a plain experience packet, so the gain must be
        // read first.
        HandleExperience(packet);
    }

    static void HandleLevel(InPacket packet)
    {
        var index = packet.GetUInt32();
        var level = packet.GetInt32();
        if (index == Index) CharacterManager.UpdateLevel(level);
        if (ViewportManager.FindUnit(index) is not { } unit) return;
        unit.Level = level;
        OnChangeLevelOther.Invoke(index, level);
    }

    static void HandleClass(InPacket packet)
    {
        var index = packet.GetUInt32();
        var data = packet.GetCharacterClass();
        var isCelebrated = packet.GetBool();
        if (index == Index && data != CharacterManager.ClassData) ChangeClass(data);
        // A unit that already has this class gets no new model, effect or signal.
        if (ViewportManager.FindUnit(index) is not { } unit || unit.ClassData == data) return;
        unit.ClassData = data;
        unit.LoadModel();
        if (isCelebrated)
        {
            unit.Spawn(AssetBundleID.EFFECT, "Quest03", new AsyncData { Position = unit.Position });
            unit.PlayAnimation(CharacterAction.QuestComplete, loop: false);
        }
        OnChangeClassOther.Invoke(index, data);
    }

    static void HandleJobQuestComplete(InPacket packet)
    {
        var index = packet.GetUInt32();
        var data = packet.GetCharacterClass();
        // Unlike HandleClass, this raises OnChangeClass even if the class is the same.
        if (index == Index) ChangeClass(data);
        // Without a class, the player's data has not arrived yet.
        if (ViewportManager.FindPlayer(index) is not { } player || player.ClassData == default) return;
        // Only the model and animation depend on a real change; the effect and the signal below
        // follow in either case.
        if (player.ClassData != data)
        {
            player.ClassData = data;
            player.LoadModel();
            player.PlayAnimation(CharacterAction.QuestComplete, loop: false);
        }
        player.Spawn(AssetBundleID.EFFECT, "Quest02", new AsyncData { Position = player.Position });
        OnChangeClassOther.Invoke(index, data);
    }

    static void ChangeClass(CharacterClassData data)
    {
        CharacterManager.ClassData = data;
        OnChangeClass.Invoke(data);
        Channels.SkillBindState.Invoke();
    }

    // Names

    static void HandleChangeName(InPacket packet)
    {
        var isGranted = s_nameTexts.CheckResult(packet);
        if (isGranted)
        {
            Name = packet.GetString();
            Rename(ViewportManager.Me, Name, packet);
            PopUp.Show("", T(1245, "Your character has a new name."));
        }
        // Also raised with false after a refusal, when no name fields are read.
        OnChangeName.Invoke(isGranted);
    }

    static void HandleUpdateName(InPacket packet)
    {
        var index = packet.GetUInt32();
        var name = packet.GetString();
        Rename(ViewportManager.FindUnit(index), name, packet);
        OnUpdateName.Invoke(index, name);
    }

    /// <summary>
    /// Reads the colour fields that end both name packets. If the unit is null, the arguments are
    /// not evaluated and these fields stay unread, so callers must read nothing from the packet
    /// afterwards.
    /// </summary>
    static void Rename(WorldUnit? unit, string name, InPacket packet)
    {
        unit?.SetNameColor(useColor: packet.GetUInt8(), upper: packet.GetString(), lower: packet.GetString());
        unit?.SetName(name);
    }
}
