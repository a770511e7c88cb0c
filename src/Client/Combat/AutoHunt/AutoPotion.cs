using Talveria.Client.Map;
using Talveria.Client.World;

namespace Talveria.Client.Combat;

/// <summary>When one kind of potion is drunk by itself.</summary>
/// <param name="Type"><see cref="HP"/> or <see cref="SD"/>.</param>
/// <param name="Damage">A potion is drunk after every wound, whether the rest is enabled or not.</param>
/// <param name="Always">A potion is drunk whenever the bar is not full.</param>
/// <param name="Percent">A potion is drunk when no more than this is left in the bar.</param>
public readonly record struct AutoPotionData(int Type, bool Enabled, bool Damage, bool Always, byte Percent)
{
    /// <summary>The bars that potions fill, health and shield, and how many bars there are.</summary>
    public const int HP = 0, SD = 1, COUNT = 2;
}

/// <summary>Drinks the healing and shield potions of the bar, hunt or no hunt. It drinks again as soon as the potion's slot is free.</summary>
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
        // While a map loads, the server does not tell how full the bars are, and one wound would empty the bag.
        if (WorldManager.IsLoading) return;
        foreach (var data in _data)
        {
            if (!data.Enabled || ViewportManager.Me is not { IsLive: true } me || me.IsSafe()) continue;
            var bar = data.Type == AutoPotionData.HP ? UnitPower.Life : UnitPower.Shield;
            // A bar without a maximum is not there, and no potion would fill it.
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
