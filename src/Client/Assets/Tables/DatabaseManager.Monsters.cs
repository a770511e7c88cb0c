/*
 * Looks up a monster's model, scale and effects by monster id, and its sounds by model id, in rows
 * that Load fills.
 */
namespace Talveria.Client.Assets;

// Models, effects and sounds of monsters
partial class DatabaseManager
{
    static readonly SortedList<int, ushort> s_monsterModel = [];
    static readonly SortedList<int, float> s_monsterScale = [];
    static readonly List<MonsterEffect> s_monsterEffect = [];
    static readonly SortedList<int, MonsterSound> s_monsterSound = [];

    public static ushort? GetMonsterModel(ushort id) => s_monsterModel.TryGetValue(id, out var model) ? model : null;
    public static float? GetMonsterScale(ushort id) => s_monsterScale.TryGetValue(id, out var scale) ? scale : null;
    public static MonsterSound? GetMonsterSound(ushort model) => s_monsterSound.GetValueOrDefault(model);

    /// <summary>
    /// A row with ModelCommon set matches either the monster's id or its model's id; without it,
    /// the monster's id has to match.
    /// </summary>
    public static List<MonsterEffect> GetMonsterEffects(ushort id, ushort model) =>
        s_monsterEffect.FindAll(row => row.Id == id || row.ModelCommon && row.Id == model);
}
