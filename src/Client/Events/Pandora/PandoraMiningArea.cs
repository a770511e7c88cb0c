using Talveria.Client.Combat;
using Talveria.Client.Map;
using Talveria.Client.World;

namespace Talveria.Client.Events;

/// <summary>A pearl bed in the world, visible only while the player holds a pickaxe. An attempt fills the bar above it in five strokes.</summary>
public sealed class PandoraMiningArea : Component
{
    const int STROKES = 5;
    const float REACH = 1;

    /// <summary>Seconds until the first stroke.</summary>
    const double FIRST_STROKE = 1;

    /// <summary>Seconds from one stroke to the next.</summary>
    const double STROKE = 1.5;

    /// <summary>Triggers the next stroke of an attempt.</summary>
    Routine? _mining;

    /// <summary>Starts the looped animation after the character's first swing.</summary>
    Routine? _swinging;

    public Node? Visible { get; set; }

    /// <summary>The parent of the stage effects. The first is always visible, and one more with each stage.</summary>
    public Node? StageEffect { get; set; }

    /// <summary>The node that carries the progress bar.</summary>
    public Node? CurrentStatus { get; set; }
    public Bar CurrentProgress { get; } = new(BarFill.Progress, 9) { Width = 120 };
    public ushort Index { get; internal set; }

    Collider Collider => Node.GetOrAdd<Collider>();

    protected override void OnCreate()
    {
        Listen(Collider.OnPress, HandlePress);
        CurrentStatus?.Add(new WorldLabel(() => CurrentStatus.Position) { AvoidsOverlap = true, Children = [CurrentProgress] });
    }

    protected override void OnDisable() => EndMining();

    internal void SetVisible(bool isVisible)
    {
        Visible?.Active = isVisible;
        Collider.Enabled = isVisible;
    }

    public void UpdateStage(byte stage)
    {
        foreach (var (index, effect) in (StageEffect?.Children ?? []).Index()) effect.Active = index <= stage;
    }

    public void BeginMining()
    {
        EndMining();
        CurrentProgress.Value = 0;
        CurrentStatus?.Active = true;
        _mining = Later(FIRST_STROKE, () => Strike(1));
        // PandoraManager plays the first swing once, which blocks walking. This loop does not.
        _swinging = Later(STROKE, static () =>
        {
            if (ViewportManager.Me is { IsLive: true, IsMove: false } me) me.PlayAnimation(CharacterAction.Mining, loop: true);
        });
    }

    public void EndMining()
    {
        CurrentStatus?.Active = false;
        if (_mining is null) return;
        _mining.Stop();
        _swinging?.Stop();
        _mining = null;
        if (ViewportManager.Me is { IsLive: true, CurrentAction: (int)CharacterAction.Mining } me && !me.IsNonLoopAnimation()) me.PlayIdle();
    }

    void Strike(int stroke)
    {
        AudioManager.PlayClip(new AudioEventData("SendMine_Attack", Force: true));
        CurrentProgress.Value = (float)stroke / STROKES;
        if (stroke == STROKES)
        {
            EndMining();
            PandoraManager.SendEndMining(Index);
        }
        else _mining = Later(STROKE, () => Strike(stroke + 1));
    }

    void HandlePress()
    {
        if (!WorldCallbacks.IsAllowedToClickObject() || ViewportManager.Me is not { } me) return;
        if (!me.IsSafe())
        {
            Channels.ShowError(T(1513, "You can only do this in a safe place."));
            return;
        }
        if (!me.IsLive) return;
        // This object is pooled, so it may represent another bed when the character arrives.
        var index = Index;
        if (WorldData.DistanceFloor(me.Position, Node.Position) > REACH)
        {
            AutoAttackProc.BeingFollowMiningArea(Node, REACH, () => PandoraManager.RequestData(index));
            return;
        }
        me.SetDirection(Node.Position, smooth: true);
        ViewportManager.SendAction(PandoraManager.ACTION_DIRECTION, me.LootAtDirection, ViewportManager.NO_TARGET);
        PandoraManager.RequestData(index);
    }
}
