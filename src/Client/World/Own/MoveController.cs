using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.Map;

namespace Talveria.Client.World;

/// <summary>Leads the player's presses to what stands in the world, and those on the ground to the own character, which walks or attacks.</summary>
public sealed class MoveController : Component
{
    const float MIN_PAUSE = 0.1f, MAX_PAUSE = 0.7f;
    const double LOOK_PAUSE = 0.1;

    readonly Timer _clickTime = new(), _lookTime = new();
    bool _isCinematic;
    bool _isPressTaken;

    /// <summary>What the last press met, where and when.</summary>
    Collider? _pressed;
    Vector2 _pressPlace;
    double _pressTime;

    protected override void OnCreate() => Listen(Channels.CinematicState, value => _isCinematic = value);
    protected override void OnDisable() => Window.HasHand = false;

    protected override void OnUpdate()
    {
        var input = Game.Input;
        if (input.WasPressed(MouseButton.Left)) _isPressTaken = PressObject();
        if (_lookTime.Elapsed(LOOK_PAUSE)) Window.HasHand = FindObject() is not null;
        if (_isCinematic || CharacterManager.MovementType != Movement.CLICKS) return;
        if (input.IsDown(MouseButton.Left))
        {
            if (_isPressTaken || ViewportManager.Me is not { } me) return;
            // Held, it leads the character: seldom while the marker is far, often when it is near. Whoever presses anew has changed his mind.
            var pause = input.WasPressed(MouseButton.Left) ? MIN_PAUSE : Math.Clamp(WalkEffect.GetDistance(me.Position) / 5, MIN_PAUSE, MAX_PAUSE);
            if (_clickTime.Elapsed(pause)) ClickTerrain(right: false);
        }
        else if (input.IsDown(MouseButton.Right)) ClickTerrain(right: true);
    }

    /// <summary>A press on an object is for that object until it is released; the character must not walk past it.</summary>
    bool PressObject()
    {
        var (collider, pointer, now) = (FindObject(), Game.Input.Pointer, Game.Clock.RealNow);
        // The second of two quick presses means what the first one met, though the view has moved on; or what lay below it, as in a heap.
        var isSecond = _pressed is not null && now - _pressTime < Pointer.ClickPause && Pointer.IsSamePlace(pointer, _pressPlace);
        if (isSecond && (collider is null || _pressed is { IsOn: true })) return true;
        (_pressed, _pressPlace, _pressTime) = (collider, pointer, now);
        if (collider is null) return false;
        collider.OnPress.Invoke();
        if (CharacterManager.MovementType == Movement.CLICKS) MouseAttack.Instance.Strike(OwnerOf(collider));
        return true;
    }

    /// <summary>
    /// What a press would meet. Other players often stand before what one wants: somebody to talk to, a foe, a gate, a chest, a find.
    /// They are healed where they stand, but an attack means the foe behind them.
    /// </summary>
    static Collider? FindObject(bool right = false)
    {
        if (!WorldQuestions.IsAllowedToClickObject() || PointerRay() is null) return null;
        var pointer = Game.Input.Pointer;
        var collider = !right ? Picking.Find(pointer, static one => OwnerOf(one) is WorldPlayer && !IsFoe(one), IsOfUse)
            : SkillManager.GetSkill(AutoAttack.OwnSkill) is { IsAttack: true } ? Picking.Find(pointer, static one => !IsFoe(one), IsFoe)
            : Picking.Find(pointer);
        return collider?.Node.Get<WorldObjectCollider>() is { TakesPress: false } ? null : collider;
    }

    static bool IsOfUse(Collider collider) => OwnerOf(collider)?.Type == WorldObjectType.NPC || IsFoe(collider)
        || collider.Node.GetAbove<GateObject>() is not null || collider.Node.GetAbove<ObjectInteractable>() is not null || collider.Node.GetAbove<LootObject>() is not null;

    static bool IsFoe(Collider collider) => OwnerOf(collider) is WorldUnit unit && MouseAttack.IsFoe(unit);

    static ObjectBase? OwnerOf(Collider? collider) => collider?.Node.Get<WorldObjectCollider>()?.Owner;

    static void ClickTerrain(bool right)
    {
        if (!WorldQuestions.IsTerrainClickAllowed(false) || PointerRay() is not { } ray || WorldManager.GetMapScene()?.Cast(ray) is not { } point) return;
        // It is there from the first press on, for it also keeps the clicks of a character that is held.
        var fight = MouseAttack.Instance;
        if (right) fight.Cast(OwnerOf(FindObject(right)) as WorldUnit, point, Game.Input.WasPressed(MouseButton.Right));
        else Channels.TerrainClick.Invoke(point);
    }

    static Ray? PointerRay()
    {
        var pointer = Game.Input.Pointer;
        if (Camera.Main is not { } camera || pointer.X < 0 || pointer.Y < 0 || pointer.X > camera.PictureSize.X || pointer.Y > camera.PictureSize.Y)
            return null;
        return camera.RayThrough(pointer);
    }
}
