using Talveria.Client.Combat;

namespace Talveria.Client.World;

/// <summary>How a character rests at an <see cref="AI_Rest"/>.</summary>
public enum RestType : byte { Sit, SitChair, Float, Lean }

/// <summary>A place on the map, such as a bench. After a click, the player's character walks there and rests.</summary>
public sealed class AI_Rest : Component
{
    public RestType Kind { get; set; }

    protected override void OnCreate() => Listen(Node.GetOrAdd<Collider>().OnPress, HandlePress);

    void HandlePress()
    {
        if (ViewportManager.Me is { IsLive: true } me && !CharacterManager.IsTeleporting && !me.IsMount()) AutoAttackProc.BeingFollowRest(this);
    }
}
