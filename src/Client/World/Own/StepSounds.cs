namespace Talveria.Client.World;

/// <summary>The sounds of a moving character, named like the assets.</summary>
public enum MovementSound
{
    None, pSwim, pWalkGrass, pWalkSnow, pWalkSoil, pHorseStep1, pHorseStep2, pHorseStep3, pWRun01, pWRun02, pWRun03, pWStep01, pWStep02,
}

/// <summary>Plays the sounds of the player's character while it walks, swims or rides.</summary>
public sealed class StepSounds : Component
{
    Routine? _steps;

    protected override void OnCreate() => Listen(AudioManager.OnMovementSound, HandleMovement);

    void HandleMovement(bool isMoving)
    {
        if (!isMoving) _steps?.Stop();
        else if (_steps is not { IsRunning: true }) _steps = Run(Step());
    }

    IEnumerator<Wait> Step()
    {
        // The first step is heard a moment after the start of a walk, but the first swimming stroke at once.
        if (ViewportManager.Me is { IsSwiming: false }) yield return Wait.Seconds(0.2);
        while (ViewportManager.Me is { } me)
        {
            var sound = me.GetMovementSound();
            // The number of sounds until the ground and the mount are checked again, and the seconds between them.
            var (count, pause) = sound switch
            {
                MovementSound.None => (0, 0),
                MovementSound.pSwim => (1, 0.8),
                MovementSound.pHorseStep1 or MovementSound.pWRun01 => (3, 0.2),
                _ => (2, 0.4),
            };
            if (count == 0) yield return Wait.Frame;
            for (; count > 0; count--)
            {
                AudioManager.PlayClip(sound.ToString());
                yield return Wait.Seconds(pause);
                if (sound is MovementSound.pHorseStep1 or MovementSound.pHorseStep2 or MovementSound.pWRun01 or MovementSound.pWRun02) sound++;
            }
        }
    }
}
