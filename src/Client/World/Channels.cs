using System.Numerics;
using Talveria.Client.World;

namespace Talveria.Client.Foundation;

partial class Channels
{
    /// <summary>The player clicked a point on the ground. Repeated while the button is held.</summary>
    public static Signal<Vector3> TerrainClick { get; } = new();

    /// <summary>The stick's direction on the screen. Raised each frame while the stick is held.</summary>
    public static Signal<Vector2> JoystickStart { get; } = new();
    public static Signal JoystickEnd { get; } = new();

    /// <summary>Shows a short message in a colour for a moment.</summary>
    public static Signal<string, Color> EventMessage { get; } = new();

    /// <summary>Shows a message that says why something cannot be done.</summary>
    public static void ShowError(Caption text) => EventMessage.Invoke(text, Theme.Bad);

    /// <summary>Adds a line to the whispers in the chat.</summary>
    public static Signal<string, Color> WhisperNotice { get; } = new();

    /// <summary>The player's character was created.</summary>
    public static Signal<WorldPlayer> CreateMe { get; } = new();

    /// <summary>The player-kill level of the player's character was set.</summary>
    public static Signal<byte> PKLevel { get; } = new();

    /// <summary>The player's character was turned into a creature with this model and version.</summary>
    public static Signal<ushort, byte> SkinId { get; } = new();

    /// <summary>The player's character was blinded (true) or can see again (false).</summary>
    public static Signal<bool> VignetteBlind { get; } = new();

    /// <summary>The player's character was stunned (true) or has recovered (false).</summary>
    public static Signal<bool> ChromaticAberration { get; } = new();

    /// <summary>Other skills may be usable now, for example after a change of equipment.</summary>
    public static Signal SkillBindState { get; } = new();
}
