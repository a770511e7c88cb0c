namespace Talveria.Client.World;

/// <summary>Models, scales, effects and sounds of creatures, from the tables. Sounds and some effects belong to a model, not to a creature.</summary>
public static class MonsterManager
{
    public static ushort GetModel(ushort id) => DatabaseManager.GetMonsterModel(id) ?? id;
    public static float GetScale(ushort id) => DatabaseManager.GetMonsterScale(id) ?? 1;
    public static List<MonsterEffect> GetEffects(ushort id, ushort model) => DatabaseManager.GetMonsterEffects(id, model);
    public static MonsterSound? GetSoundData(ushort model) => DatabaseManager.GetMonsterSound(model);

    public static void PlayIdleSound(ushort model, int index) => PlayCommonSound(GetSoundData(model)?.Idle, index);
    public static void PlayAttackSound(ushort model, int type) => PlayCommonSound(GetSoundData(model)?.Attack, type);
    public static void PlayDieSound(ushort model) => PlayCommonSound(GetSoundData(model)?.Die);
    public static void PlayMoveSound(ushort model) => PlayCommonSound(GetSoundData(model)?.Move);
    public static void PlayInterruptSound(ushort model) => PlayCommonSound(GetSoundData(model)?.Interrupt);

    public static void PlaySpecialAttackSound(ushort model, int key)
    {
        if (GetSoundData(model)?.SpecialAttack.GetValueOrDefault(key) is { } clip) AudioManager.PlayClip(clip);
    }

    /// <summary>Plays the sound at an index, or a random one if the index is out of range.</summary>
    static void PlayCommonSound(List<string>? list, int index = -1)
    {
        if (list is not { Count: > 0 }) return;
        AudioManager.PlayClip(list[index >= 0 && index < list.Count ? index : Game.Random.Next(list.Count)]);
    }
}
