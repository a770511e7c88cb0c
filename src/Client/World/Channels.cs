using System.Numerics;
using Talveria.Client.World;

namespace Talveria.Client.Foundation;

partial class Channels
{
    /// <summary>The player clicked the ground there; repeated while the button is held.</summary>
    public static Signal<Vector3> TerrainClick { get; } = new();

    /// <summary>The stick is held that way, as seen on the screen; told each frame.</summary>
    public static Signal<Vector2> JoystickStart { get; } = new();
    public static Signal JoystickEnd { get; } = new();

    /// <summary>A short line that the player sees for a moment, and its colour.</summary>
    public static Signal<string, Color> EventMessage { get; } = new();

    /// <summary>Says in such a line why something can't be done.</summary>
    public static void Complain(Caption text) => EventMessage.Invoke(text, Theme.Bad);

    /// <summary>A line that the player finds among his whispers.</summary>
    public static Signal<string, Color> WhisperNotice { get; } = new();

    /// <summary>The own character stands in the world.</summary>
    public static Signal<WorldPlayer> CreateMe { get; } = new();

    /// <summary>How much of a killer the own character is.</summary>
    public static Signal<byte> PKLevel { get; } = new();

    /// <summary>The own character looks like another creature: model and its version.</summary>
    public static Signal<ushort, byte> SkinId { get; } = new();

    /// <summary>The own character can no longer see far, or can again.</summary>
    public static Signal<bool> VignetteBlind { get; } = new();

    /// <summary>The own character was stunned, or comes round.</summary>
    public static Signal<bool> ChromaticAberration { get; } = new();

    /// <summary>The own character holds, wears or rides something else, which may allow other skills.</summary>
    public static Signal SkillBindState { get; } = new();
}
