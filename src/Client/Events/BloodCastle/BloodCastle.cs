using System.Numerics;
using Talveria.Client.Hud;
using Talveria.Client.Map;
using Talveria.Client.Social;
using Talveria.Client.World;
using static Talveria.Client.Events.BloodCastleSubState;

namespace Talveria.Client.Events;

/// <summary>The steps of the assault, in order.</summary>
public static class BloodCastleSubState
{
    public const byte NONE = 0, MONSTER_KILL = 1, DOOR_STANDBY = 2, DOOR_KILL = 3, BOSS_KILL = 4, STATUE_KILL = 5, DELIVER_WEAPON = 6;
    public const byte WEAPON_DELIVERED = 7, COMPLETE = 8;
}

/// <summary>The assault on the Blood Keep. Shows the current task, and the blade on the ground or on its carrier.</summary>
public sealed class BloodCastle : Singleton<BloodCastle>
{
    const uint NOBODY = uint.MaxValue;

    static readonly Caption[] s_popUps =
    [
        T(1116, "You have brought the blade home. The ferryman thanks you."), T(1117, "The blade is still in the keep. Bring it here."),
        T(1118, "The assault has not begun yet."), T(1119, "The assault is over."),
    ];

    static readonly Caption[] s_messages =
    [
        T(1120, "{0} has broken the gate."), T(1121, "The gate is broken."),
        T(1122, "{0} has shattered the statue."), T(1123, "The statue is shattered."),
        T(1124, "{0} carries the blade."), T(1125, "The blade is free. Go up to it, and pick it up."),
    ];

    public static Signal OnBridgeFall { get; } = new();

    /// <summary>Whether the player is near enough to pick up the blade.</summary>
    public static Signal<bool> OnWeaponToggle { get; } = new();

    /// <summary>The kind of the blade: 0 sword, 1 staff, 2 crossbow.</summary>
    public static Signal<int> OnWeaponType { get; } = new();

    readonly SpawnedObject _weaponEffect = new();

    /// <summary>The unit ID of the player who carries the blade, or NOBODY while it lies on the ground.</summary>
    uint _weapon = NOBODY;
    byte _weaponType;

    /// <summary>The maximum distance for picking up the blade.</summary>
    byte _weaponDistance;
    Vector2 _weaponPlace;

    /// <summary>A message box of the event is open. Further messages are dropped until it closes.</summary>
    bool _isPopUpMessage;

    public byte State { get; private set; }
    public byte SubState { get; private set; }

    /// <summary>The monsters killed in this step, out of <see cref="TotalCount"/>.</summary>
    public int Count { get; private set; }
    public int TotalCount { get; private set; }
    public Node? WeaponEffect => _weaponEffect.Node;

    [RunAtStart]
    static void Init()
    {
        Template.Register<AI_BloodCastleBridge>();
        PacketReceiver.RegisterHandler(PacketCode.EVENT_BLOOD_CASTLE_MONSTER, static packet => Instance.HandleMonster(packet));
        PacketReceiver.RegisterHandler(PacketCode.EVENT_BLOOD_CASTLE_WEAPON, static packet => Instance.HandleWeapon(packet));
        PacketReceiver.RegisterHandler(PacketCode.EVENT_BLOOD_CASTLE_MESSAGE, static packet => Instance.HandleMessage(packet));
        PacketReceiver.RegisterHandler(PacketCode.EVENT_BLOOD_CASTLE_WEAPON_GET, HandleWeaponGet);
    }

    protected override void OnCreate()
    {
        Own(_weaponEffect);
        Listen(UserManager.OnChangeMap, _ => HandleChangeMap());
        Listen(WorldManager.OnClearWorld, _ => DestroyWeaponEffect());
        Listen(ViewportManager.OnAddUnit, unit => SetWeapon(unit as WorldPlayer));
        Listen(ViewportManager.OnRemoveUnit, index => { if (index == _weapon) _weaponEffect.Clear(); });
    }

    public void InitWeapon()
    {
        _weapon = NOBODY;
        _weaponType = 0;
        _weaponDistance = 0;
        _weaponPlace = default;
    }

    void HandleChangeMap()
    {
        InitWeapon();
        _isPopUpMessage = false;
    }

    public void StateChange(byte state, byte subState)
    {
        var isNew = state != State;
        State = state;
        SubState = subState;
        if (isNew) WorldManager.PlayBackground(state == EventState.PLAYING ? EventTrack.PLAYING : EventTrack.USUAL, loop: true);
        if (state != EventState.PLAYING) return;
        if (isNew)
        {
            StopRoutines();
            // Checking at once would end the watch, because the player may still be on the way to the map.
            Later(1, () => Every(1, WatchWeapon));
        }
        // HandleMonster sets the text of MONSTER_KILL and BOSS_KILL.
        switch (subState)
        {
            case DOOR_STANDBY:
                AudioManager.PlayClip("eDownGate");
                OnBridgeFall.Invoke();
                ChatManager.AddEventMessage(T(1107, "The drawbridge falls!"));
                break;
            case DOOR_KILL: UIUpperTimer.UpdateText(T(1108, "Break the gate")); break;
            case STATUE_KILL:
                UIUpperTimer.UpdateText(T(1110, "Shatter the statue"));
                ChatManager.AddEventMessage(T(1111, "The statue that holds the blade stands unguarded."));
                break;
            case DELIVER_WEAPON:
                ShowDelivery();
                if (IsGroundWeaponMissing) LayWeapon();
                break;
            case WEAPON_DELIVERED: UIUpperTimer.UpdateText(T(1113, "The blade is home")); break;
            case COMPLETE: UIUpperTimer.UpdateText(""); break;
        }
    }

    void ShowDelivery()
    {
        var isOwn = _weapon == ViewportManager.Me?.ID;
        UIUpperTimer.UpdateText(isOwn ? T("Carry the blade to the ferryman") : T(1112, "Pick up the blade, and carry it to the ferryman"));
    }

    /// <summary>Checks each second whether the player is near the blade. Returns false to stop after the assault.</summary>
    bool WatchWeapon()
    {
        var isOn = WorldManager.World == WorldLocation.BloodCastle && EventManager.ID == EventID.BLOOD_CASTLE
            && State == EventState.PLAYING && SubState < WEAPON_DELIVERED;
        if (!isOn) DestroyWeaponEffect();
        else if (SubState == DELIVER_WEAPON && _weapon == NOBODY && ViewportManager.Me is { } me)
            OnWeaponToggle.Invoke(Vector2.Distance(WorldData.Vector3toVector2(me.Position), _weaponPlace) <= _weaponDistance);
        return isOn;
    }

    void HandleMonster(InPacket packet)
    {
        if (!EventManager.IsIn(EventID.BLOOD_CASTLE)) return;
        Count = packet.GetInt32();
        TotalCount = packet.GetInt32();
        if (SubState is not (MONSTER_KILL or BOSS_KILL)) return;
        var text = SubState == BOSS_KILL ? T(1109, "Keepers slain: {0} / {1}") : T(1106, "Clear the causeway: {0} / {1}");
        UIUpperTimer.UpdateText(Count >= TotalCount ? "" : text.With(Count, TotalCount));
    }

    void HandleWeapon(InPacket packet)
    {
        if (!EventManager.IsIn(EventID.BLOOD_CASTLE)) return;
        var formerCarrier = _weapon;
        if (State != EventState.PLAYING)
        {
            InitWeapon();
            // WatchWeapon removes a blade on the ground within a second.
            if (formerCarrier != NOBODY) DestroyWeaponEffect();
            return;
        }
        _weapon = packet.GetUInt32();
        _weaponType = packet.GetUInt8();
        _weaponPlace = packet.GetVector2();
        _weaponDistance = packet.GetUInt8();
        OnWeaponType.Invoke(_weaponType);
        if (SubState == DELIVER_WEAPON) ShowDelivery();
        if (_weapon == formerCarrier && !IsGroundWeaponMissing) return;
        DestroyWeaponEffect();
        if (_weapon == NOBODY) LayWeapon();
        else SetWeapon(ViewportManager.FindPlayer(_weapon));
    }

    /// <summary>
    /// The blade lies on the ground but is not shown yet.
    /// The server may send its position before or after the DELIVER_WEAPON step, so both handlers check this.
    /// </summary>
    bool IsGroundWeaponMissing => _weapon == NOBODY && _weaponPlace != default && SubState == DELIVER_WEAPON && WeaponEffect is null;

    void LayWeapon() => ShowWeapon(new() { Position = WorldManager.GetHeight(_weaponPlace.X, _weaponPlace.Y) });

    /// <summary>Shows the blade on the player, if that is its carrier.</summary>
    public void SetWeapon(WorldPlayer? player)
    {
        if (player?.ID == _weapon && WorldManager.World == WorldLocation.BloodCastle) ShowWeapon(new() { Parent = player.Node });
    }

    void ShowWeapon(AsyncData place) => _weaponEffect.Load(AssetBundleID.EFFECT, $"BloodCastleWeapon0{_weaponType + 1}", place);

    void DestroyWeaponEffect()
    {
        _weaponEffect.Clear();
        OnWeaponToggle.Invoke(false);
    }

    void HandleMessage(InPacket packet)
    {
        var kind = packet.GetUInt8();
        var name = packet.GetString();
        if (kind >= s_popUps.Length + s_messages.Length) return;
        if (kind >= s_popUps.Length) ChatManager.AddEventMessage(s_messages[kind - s_popUps.Length].With(name.ToSafeName()));
        else if (!_isPopUpMessage)
        {
            _isPopUpMessage = true;
            PopUp.Show(new PopUpData { Title = EventManager.GetEventName(EventID.BLOOD_CASTLE), Content = s_popUps[kind], OnAccept = End, OnCancel = End });
        }

        void End() => _isPopUpMessage = false;
    }

    static void HandleWeaponGet(InPacket packet)
    {
        const byte TOO_FAR = 1, NOT_NOW = 2;
        switch (packet.GetUInt8())
        {
            case TOO_FAR: ChatManager.AddEventMessage(T(1126, "You are too far from the blade.")); break;
            case NOT_NOW: ChatManager.AddEventMessage(T(1127, "The blade cannot be picked up now.")); break;
        }
    }
}
