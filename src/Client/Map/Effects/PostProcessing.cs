using Talveria.Client.World;

namespace Talveria.Client.Map;

/// <summary>Full-screen effects for low health, blindness and stuns of the player's character.</summary>
public sealed class PostProcessing : Component
{
    /// <summary>The percentage of health at which the red pulse begins.</summary>
    const float LOW_HEALTH = 20;

    /// <summary>The softness of the red border pulses between these values, in a second each way.</summary>
    const float SMOOTHNESS_LOW = 0.55f, SMOOTHNESS_HIGH = 1;

    static readonly PostEffects.Edge s_warning = new(new(170, 10, 10, 150), Intensity: 0.55f, SMOOTHNESS_LOW);
    static readonly PostEffects.Edge s_blindness = new(Color.Black, Intensity: 0.9f, Smoothness: 0.45f);

    /// <summary>When the red pulse began; null while there is none.</summary>
    double? _warningBegan;
    bool _isBlind;

    protected override void OnCreate()
    {
        Listen(UserManager.OnUpdatePower, (power, percent) => { if (power == UnitPower.Life) Warn(percent <= LOW_HEALTH); });
        Listen(Channels.VignetteBlind, Blind);
        Listen(Channels.ChromaticAberration, static value => PostEffects.Aberration = value);
    }

    // Low health and blindness share the vignette. By the rules of the game, blindness that begins during low health is not shown.

    void Warn(bool value)
    {
        if (_isBlind) return;
        _warningBegan = value ? _warningBegan ?? Game.Clock.Now : null;
        if (!value) PostEffects.Vignette = null;
    }

    void Blind(bool value)
    {
        if (_warningBegan is not null) return;
        _isBlind = value;
        PostEffects.Vignette = value ? s_blindness : null;
    }

    protected override void OnUpdate()
    {
        if (_warningBegan is not { } since) return;
        var swing = 1 - MathF.Abs((float)((Game.Clock.Now - since) % 2) - 1);
        PostEffects.Vignette = s_warning with { Smoothness = float.Lerp(SMOOTHNESS_LOW, SMOOTHNESS_HIGH, swing) };
    }

    protected override void OnDestroy()
    {
        PostEffects.Vignette = null;
        PostEffects.Aberration = false;
    }
}
