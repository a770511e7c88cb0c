using Talveria.Client.Combat;

namespace Talveria.Client.World;

/// <summary>The ways of resting at a place.</summary>
public enum RestType : byte { Sit, SitChair, Float, Lean }

/// <summary>A place of the map where the character can rest: a press on it leads there.</summary>
public sealed class AI_Rest : Component
{
    public RestType Kind { get; set; }

    protected override void OnCreate() => Listen(Node.GetOrAdd<Collider>().OnPress, HandlePress);

    void HandlePress()
    {
        if (ViewportManager.Me is { IsLive: true } me && !CharacterManager.IsTeleporting && !me.IsMount()) AutoAttackProc.BeingFollowRest(this);
    }
}
