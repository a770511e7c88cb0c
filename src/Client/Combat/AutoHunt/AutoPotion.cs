using Talveria.Client.Map;
using Talveria.Client.World;

namespace Talveria.Client.Combat;

/// <summary>When one kind of potion is used automatically.</summary>
/// <param name="Type"><see cref="HP"/> or <see cref="SD"/>.</param>
/// <param name="Damage">Use a potion after every hit, even if <paramref name="Enabled"/> is false.</param>
/// <param name="Always">Use a potion whenever the bar is not full.</param>
/// <param name="Percent">Use a potion when the bar is at or below this percentage.</param>
public readonly record struct AutoPotionData(int Type, bool Enabled, bool Damage, bool Always, byte Percent)
{
    /// <summary>The bars that potions fill: health and shield.</summary>
    public const int HP = 0, SD = 1, COUNT = 2;
}

/// <summary>Uses healing and shield potions from the potion bar, even without auto hunt. The next one waits for the server's answer.</summary>
public sealed class AutoPotion : Component
{
    readonly AutoPotionData[] _data = new AutoPotionData[AutoPotionData.COUNT];

    protected override void OnCreate()
    {
        Listen(Channels.AutoPotionUpdate, data => { if (IsEntry(data.Type)) _data[data.Type] = data; });
        Listen(AttackManager.OnDamageReceive, kind => { if (IsEntry(kind) && _data[kind].Damage) UsePotion(kind); });
    }

    static bool IsEntry(int type) => (uint)type < AutoPotionData.COUNT;

    protected override void OnUpdate()
    {
        // While a map loads, the server may accept potions without updating the bars, until none are left.
        if (WorldManager.IsLoading) return;
        foreach (var data in _data)
        {
            if (!data.Enabled || ViewportManager.Me is not { IsLive: true } me || me.IsSafe()) continue;
            var bar = data.Type == AutoPotionData.HP ? UnitPower.Life : UnitPower.Shield;
            // The character does not have this bar, so no potion could fill it.
            if (UserManager.GetPowerMax(bar) <= 0) continue;
            var left = UserManager.GetPowerPercent(bar);
            if (left < 100 && (data.Always || left <= data.Percent)) UsePotion(data.Type);
        }
    }

    static void UsePotion(int entry)
    {
        if (entry == AutoPotionData.HP) UserManager.AutoPotionHP();
        else UserManager.AutoPotionSD();
    }
}
