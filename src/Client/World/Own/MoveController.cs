using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.Map;

namespace Talveria.Client.World;

/// <summary>Tells things in the world that the player has pressed on them. A press on the ground makes the own character walk or use a skill.</summary>
public sealed class MoveController : Component
{
    /// <summary>The shortest and the longest pause, in seconds, after which the character is sent on while the button is held.</summary>
    const float MIN_PAUSE = 0.1f, MAX_PAUSE = 0.7f;

    /// <summary>Seconds between two looks at what is under the pointer.</summary>
    const double LOOK_PAUSE = 0.1;

    readonly Timer _clickTime = new(), _lookTime = new();
    bool _isCinematic;

    /// <summary>The button that is down was pressed on an object, so the character must not walk past that.</summary>
    bool _isPressTaken;

    /// <summary>The object that the last press met, and where and when that was.</summary>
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
            // A new press waits only for the shortest pause. A held one waits a fifth of a second for each cell that is left to walk.
            var pause = input.WasPressed(MouseButton.Left) ? MIN_PAUSE
                : Math.Clamp(WalkEffect.GetDistance(me.Position) / 5, MIN_PAUSE, MAX_PAUSE);
            if (_clickTime.Elapsed(pause)) ClickTerrain(right: false);
        }
        else if (input.IsDown(MouseButton.Right)) ClickTerrain(right: true);
    }

    /// <summary>Presses the object under the pointer. False when there is none.</summary>
    bool PressObject()
    {
        var collider = FindObject();
        var pointer = Game.Input.Pointer;
        var now = Game.Clock.RealNow;
        // The second press of a double click is still meant for the object of the first, even if the view has moved on.
        // Only when that object is gone, as from a heap of loot, the press is for the object below.
        var isSecond = _pressed is not null && now - _pressTime < Pointer.ClickPause && Pointer.IsSamePlace(pointer, _pressPlace);
        if (isSecond && (collider is null || _pressed is { IsOn: true })) return true;
        _pressed = collider;
        _pressPlace = pointer;
        _pressTime = now;
        if (collider is null) return false;
        collider.OnPress.Invoke();
        // With the stick, attacks have buttons of their own.
        if (CharacterManager.MovementType == Movement.CLICKS) MouseAttack.Instance.Strike(OwnerOf(collider));
        return true;
    }

    /// <summary>The object that a press of the left or right button would meet.</summary>
    static Collider? FindObject(bool right = false)
    {
        if (!WorldQuestions.IsAllowedToClickObject() || PointerRay() is null) return null;
        var collider = right ? FindForSkill(Game.Input.Pointer) : FindForClick(Game.Input.Pointer);
        return collider?.Node.Get<WorldObjectCollider>() is { TakesPress: false } ? null : collider;
    }

    /// <summary>A click goes through other players to something of use behind them, since they often stand in front of it.</summary>
    static Collider? FindForClick(Vector2 pointer) =>
        Picking.Find(pointer, static collider => OwnerOf(collider) is WorldPlayer && !IsFoe(collider), IsOfUse);

    /// <summary>An attack goes through everybody to the foe behind them. Any other skill, such as healing, is for whoever stands in front.</summary>
    static Collider? FindForSkill(Vector2 pointer)
    {
        var isAttack = SkillManager.GetSkill(AutoAttack.OwnSkill) is { IsAttack: true };
        return isAttack ? Picking.Find(pointer, static collider => !IsFoe(collider), IsFoe) : Picking.Find(pointer);
    }

    static bool IsOfUse(Collider collider)
    {
        if (OwnerOf(collider)?.Type == WorldObjectType.NPC || IsFoe(collider)) return true;
        var node = collider.Node;
        return node.GetAbove<GateObject>() is not null || node.GetAbove<ObjectInteractable>() is not null || node.GetAbove<LootObject>() is not null;
    }

    static bool IsFoe(Collider collider) => OwnerOf(collider) is WorldUnit unit && MouseAttack.IsFoe(unit);

    static ObjectBase? OwnerOf(Collider? collider) => collider?.Node.Get<WorldObjectCollider>()?.Owner;

    static void ClickTerrain(bool right)
    {
        const bool IS_STICK = false;

        if (!WorldQuestions.IsTerrainClickAllowed(IS_STICK) || PointerRay() is not { } ray) return;
        if (WorldManager.GetMapScene()?.Cast(ray) is not { } point) return;
        if (right) MouseAttack.Instance.Cast(OwnerOf(FindObject(right)) as WorldUnit, point, Game.Input.WasPressed(MouseButton.Right));
        else Channels.TerrainClick.Invoke(point);
    }

    static Ray? PointerRay()
    {
        var pointer = Game.Input.Pointer;
        if (Camera.Main is not { } camera) return null;
        var size = camera.PictureSize;
        var isOutside = pointer.X < 0 || pointer.Y < 0 || pointer.X > size.X || pointer.Y > size.Y;
        return isOutside ? null : camera.RayThrough(pointer);
    }
}
