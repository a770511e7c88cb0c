using Talveria.Client.World;

namespace Talveria.Client.Map;

/// <summary>A gate on the map. It is used by a click or, if it is automatic, by coming near.</summary>
public sealed class GateObject : Component
{
    GateData _gate;

    /// <summary>Creates a gate's name plate. Set by NamePlate.</summary>
    public static Func<GateObject, Node>? MakeNamePlate { get; set; }

    public ushort ID => _gate.Id;
    public string Name => _gate.Name;

    /// <summary>Raised when this pooled object shows another gate.</summary>
    public Signal OnChange { get; } = new();

    protected override void OnCreate()
    {
        foreach (var collider in Node.All<Collider>()) Listen(collider.OnPress, HandlePress);
        if (MakeNamePlate is not null) (Node.Find("Name") ?? Node).Add(MakeNamePlate(this));
    }

    internal void Show(GateData gate)
    {
        _gate = gate;
        OnChange.Invoke();
        StopRoutines();
        if (gate.IsAutomatic) Run(UseWhenNear());
    }

    bool IsNear => ViewportManager.Me is { } me && WorldData.DistanceFloor(Node.Position, me.Position) <= _gate.Distance;

    IEnumerator<Wait> UseWhenNear()
    {
        while (true)
        {
            yield return Wait.Seconds(0.5);
            if (!IsNear) continue;
            GateManager.Use(ID);
            yield return Wait.Seconds(1);
        }
    }

    void HandlePress()
    {
        if (!SceneLoader.IsGameplay || !WorldCallbacks.IsAllowedToClickObject() || ViewportManager.Me is null) return;
        if (!IsNear) PopUp.ShowNotification(Phrase.WalkCloser);
        else if (GateManager.OnClick(ID, Node) is { } question) Run(PlaceQuestion.CloseWhenAway(Node, question));
    }
}
