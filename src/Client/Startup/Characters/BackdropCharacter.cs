using Talveria.Client.World;

namespace Talveria.Client.Startup;

/// <summary>The 3D character on the screens for selecting and creating characters. Each one stays loaded after it was shown.</summary>
public sealed class BackdropCharacter : Component
{
    /// <summary>Degrees per step of <see cref="Turn"/>.</summary>
    const float TURN_ANGLE = 45;

    /// <summary>How far back a new figure starts before it moves forward.</summary>
    const float START_DISTANCE = 0.5f;

    /// <summary>Duration of that movement in seconds.</summary>
    const double ARRIVAL_TIME = 0.35;

    /// <summary>Maximum seconds for which the last figure stays visible while the next one loads.</summary>
    const double LOADING_TIME = 3;

    readonly Dictionary<object, WorldPlayer> _figures = [];
    WorldPlayer? _shown;

    /// <summary>The figure that was requested last. It is shown once it has loaded.</summary>
    WorldPlayer? _next;

    /// <summary>Whether a new figure moves forward when it appears.</summary>
    public bool SlidesIn { get; init; }

    /// <summary>Shows a character with its equipment, or nothing if the key is null. The key identifies a figure that was shown before.</summary>
    public void Show(object? key, CharacterClassData classData = default, IReadOnlyList<EquipmentData>? equipment = null, byte pkLevel = PKLevelType.UNKNOWN)
    {
        WorldPlayer? figure = null;
        if (key is not null && !_figures.TryGetValue(key, out figure))
        {
            figure = Create(classData, equipment ?? [], pkLevel);
            _figures.Add(key, figure);
        }
        if (figure == _next) return;
        _next = figure;
        StopRoutines();
        Run(Change(figure));
    }

    /// <summary>Replaces the visible figure once the next one has loaded completely, or takes too long.</summary>
    IEnumerator<Wait> Change(WorldPlayer? figure)
    {
        var end = Game.Clock.Now + LOADING_TIME;
        while (figure is { IsModelLoaded: false } && Game.Clock.Now < end) yield return Wait.Frame;
        _shown?.Node.Active = false;
        _shown = figure;
        if (figure is null) yield break;
        figure.Node.Active = true;
        var isMale = figure.ClassData.Gender == 0;
        var idle = isMale ? CharacterAction.CharacterCreateIdle02 : CharacterAction.CharacterCreateIdle01;
        figure.PlayAnimation(idle, loop: true);
        figure.SetDirection(0, smooth: false);
        if (SlidesIn) Tween(ARRIVAL_TIME, t => figure.Node.LocalPosition = new(0, 0, START_DISTANCE * (Ease.Out.Apply(t) - 1)));
    }

    public void Turn(int steps) => _shown?.SetDirection(_shown.LootAtDirection + steps * TURN_ANGLE, smooth: true);

    WorldPlayer Create(CharacterClassData classData, IReadOnlyList<EquipmentData> equipment, byte pkLevel)
    {
        var figure = Preview.Create(classData, equipment, Node);
        figure.SetPKLevel(pkLevel);
        figure.Node.Active = false;
        return figure;
    }
}
