using Talveria.Client.World;

namespace Talveria.Client.Startup;

/// <summary>The figure on the stage of the character screens. Figures that were shown once are kept for the next time.</summary>
public sealed class StageFigure : Component
{
    /// <summary>The degrees of one step of a turn.</summary>
    const float TURN = 45;

    /// <summary>How far behind its place a figure begins to step forward.</summary>
    const float AWAY = 0.5f;

    /// <summary>Seconds of that step.</summary>
    const double ARRIVAL = 0.35;

    /// <summary>Seconds that the next figure has to load while the last one stays.</summary>
    const double PATIENCE = 3;

    readonly Dictionary<object, WorldPlayer> _figures = [];
    WorldPlayer? _shown;

    /// <summary>The figure that was asked for last. It takes the stage once it has loaded.</summary>
    WorldPlayer? _next;

    /// <summary>Whether a figure steps forward from the back of the stage when it appears.</summary>
    public bool Arrives { get; init; }

    /// <summary>Shows the figure of a character or class in its equipment, or an empty stage without a key.</summary>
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

    /// <summary>The last figure stays until the next is there from head to foot, but not for a long download.</summary>
    IEnumerator<Wait> Change(WorldPlayer? figure)
    {
        var end = Game.Clock.Now + PATIENCE;
        while (figure is { IsWhole: false } && Game.Clock.Now < end) yield return Wait.Frame;
        _shown?.Node.Active = false;
        _shown = figure;
        if (figure is null) yield break;
        figure.Node.Active = true;
        var isMale = figure.ClassData.Gender == 0;
        var idle = isMale ? CharacterAction.CharacterCreateIdle02 : CharacterAction.CharacterCreateIdle01;
        figure.PlayAnimation(idle, loop: true);
        figure.SetDirection(0, smooth: false);
        if (Arrives) Tween(ARRIVAL, t => figure.Node.LocalPosition = new(0, 0, AWAY * (Ease.Out.Apply(t) - 1)));
    }

    /// <summary>Turns the figure, so that the player sees its other sides.</summary>
    public void Turn(int steps) => _shown?.SetDirection(_shown.LootAtDirection + steps * TURN, smooth: true);

    WorldPlayer Create(CharacterClassData classData, IReadOnlyList<EquipmentData> equipment, byte pkLevel)
    {
        var figure = Preview.Create(classData, equipment, Node);
        figure.SetPKLevel(pkLevel);
        figure.Node.Active = false;
        return figure;
    }
}
