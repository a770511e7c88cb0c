namespace Talveria.Client.Foundation;

public static class MathExension
{
    /// <summary>Maps a value from one range to another; beyond the input range, the ends hold.</summary>
    public static float lerp(float inputStart, float inputEnd, float outputStart, float outputEnd, float value) =>
        float.Lerp(outputStart, outputEnd, Math.Clamp((value - inputStart) / (inputEnd - inputStart), 0, 1));
}
