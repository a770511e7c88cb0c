using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.Map;

namespace Talveria.Client.World;

/// <summary>Handles clicks in the world. Objects receive them; on the ground, the player's character walks or uses a skill.</summary>
public sealed class MoveController : Component
{
    /// <summary>The shortest and longest interval, in seconds, at which a held button updates the goal of the walk.</summary>
    const float MIN_PAUSE = 0.1f, MAX_PAUSE = 0.7f;

    /// <summary>Seconds between updates of the pointer's shape.</summary>
    const double LOOK_PAUSE = 0.1;

    readonly Timer _clickTime = new(), _lookTime = new();
    bool _isCinematic;

    /// <summary>The left button was pressed on an object, so the character must not walk while it is held.</summary>
    bool _isPressTaken;

    /// <summary>The object, position and time of the last press.</summary>
    Collider? _pressed;
    Vector2 _pressPlace;
    double _pressTime;

    protected override void OnCreate() => Listen(Channels.CinematicState, value => _isCinematic = value);
    protected override void OnDisable() => Window.HasHandCursor = false;

    protected override void OnUpdate()
    {
        var input = Game.Input;
        if (input.WasPressed(MouseButton.Left)) _isPressTaken = PressObject();
        if (_lookTime.Elapsed(LOOK_PAUSE)) Window.HasHandCursor = FindObject() is not null;
        if (_isCinematic || CharacterManager.MovementType != Movement.CLICKS) return;
        if (input.IsDown(MouseButton.Left))
        {
            if (_isPressTaken || ViewportManager.Me is not { } me) return;
            // While the button is held, the interval is a fifth of a second for each cell that is left to walk.
            var pause = input.WasPressed(MouseButton.Left) ? MIN_PAUSE
                : Math.Clamp(WalkEffect.GetDistance(me.Position) / 5, MIN_PAUSE, MAX_PAUSE);
            if (_clickTime.Elapsed(pause)) ClickTerrain(right: false);
        }
        else if (input.IsDown(MouseButton.Right)) ClickTerrain(right: true);
    }

    /// <summary>Clicks the object under the pointer. Returns false if there is none.</summary>
    bool PressObject()
    {
        var collider = FindObject();
        var pointer = Game.Input.Pointer;
        var now = Game.Clock.RealNow;
        // Ignores the second press of a double click, because the view may have moved since the first.
        // If the first object is gone, such as an item in a heap of loot, the press goes to the object below.
        var isSecond = _pressed is not null && now - _pressTime < Pointer.DoubleClickTime && Pointer.IsSamePlace(pointer, _pressPlace);
        if (isSecond && (collider is null || _pressed is { IsOn: true })) return true;
        _pressed = collider;
        _pressPlace = pointer;
        _pressTime = now;
        if (collider is null) return false;
        collider.OnPress.Invoke();
        // With the stick, attacks have buttons of their own.
        if (CharacterManager.MovementType == Movement.CLICKS) MouseAttack.Instance.SetWeaponTarget(OwnerOf(collider));
        return true;
    }

    /// <summary>Returns the object that a press of the left or right button would hit.</summary>
    static Collider? FindObject(bool right = false)
    {
        if (!WorldCallbacks.IsAllowedToClickObject() || PointerRay() is null) return null;
        var collider = right ? FindForSkill(Game.Input.Pointer) : FindForClick(Game.Input.Pointer);
        return collider?.Node.Get<WorldObjectCollider>() is { AcceptsClicks: false } ? null : collider;
    }

    /// <summary>A click passes through friendly players to a monster, NPC, gate, chest or loot behind them.</summary>
    static Collider? FindForClick(Vector2 pointer) =>
        Picking.Find(pointer, static collider => OwnerOf(collider) is WorldPlayer && !IsFoe(collider), IsOfUse);

    /// <summary>An attack skill passes through everything to the nearest enemy. Other skills, such as healing, take the nearest unit.</summary>
    static Collider? FindForSkill(Vector2 pointer)
    {
        var isAttack = SkillManager.GetSkill(AutoAttack.PlayerSkill) is { IsAttack: true };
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

        if (!WorldCallbacks.IsTerrainClickAllowed(IS_STICK) || PointerRay() is not { } ray) return;
        if (WorldManager.GetMapScene()?.Raycast(ray) is not { } point) return;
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
