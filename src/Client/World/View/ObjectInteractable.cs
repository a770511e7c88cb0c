using Talveria.Client.Combat;
using Talveria.Client.Map;

namespace Talveria.Client.World;

/// <summary>An object that the player can use, such as a chest or a lever. The server places it and decides what it does.</summary>
public sealed class ObjectInteractable : Component
{
    const uint NONE = uint.MaxValue;

    /// <summary>The largest distance, in cells, from which the object can be used.</summary>
    const float DISTANCE = 2;

    sealed class ObjectData
    {
        public readonly SpawnedObject Model = new();
        public bool IsInteractable;
    }

    static readonly Dictionary<uint, ObjectData> s_objects = [];

    /// <summary>The object that the player used last, until its question is answered.</summary>
    static uint s_interactIndex = NONE;

    [RunAtStart]
    static void Init()
    {
        PacketReceiver.RegisterHandler(PacketCode.OBJECT_VIEWPORT, HandleViewport);
        PacketReceiver.RegisterHandler(PacketCode.OBJECT_INTERACT, HandleInteract);
        SceneLoader.OnLoadScene.AddPermanentListener(static _ => RemoveAll());
        NetworkManager.OnDisconnect.AddPermanentListener(RemoveAll);
        Game.OnRestart(static () =>
        {
            s_objects.Clear();
            s_interactIndex = NONE;
        });
    }

    uint _index;

    protected override void OnCreate() => Listen(Node.GetOrAdd<Collider>().OnPress, HandlePress);

    void HandlePress()
    {
        if (ViewportManager.Me is not { } me) return;
        var index = _index;
        if (WorldData.DistanceFloor(Node.Position, me.Position) <= DISTANCE)
        {
            AutoAttackProc.EndFollowing();
            me.SetMoving(false);
            Interact(index, isConfirmed: false);
            return;
        }
        if (!me.HasPathTo(Node.Position))
        {
            Channels.ShowError(Phrase.WalkCloser);
            return;
        }
        // The click hit the object, not the ground, so the character does not walk there by itself.
        AutoAttackProc.BeingFollowObject(Node, DISTANCE, () => Interact(index, isConfirmed: false));
    }

    void Set(uint index, bool isInteractable)
    {
        _index = index;
        Node.Get<Collider>()!.Enabled = isInteractable;
    }

    static void Interact(uint index, bool isConfirmed) =>
        OutPacket.Create(PacketCode.OBJECT_INTERACT).AddUInt32(index).AddBool(isConfirmed).Send();

    /// <summary>Adds, updates or removes an object.</summary>
    static void HandleViewport(InPacket packet)
    {
        if (!SceneLoader.IsGameplay) return;
        var index = packet.GetUInt32();
        var isPresent = packet.GetBool();
        if (!isPresent)
        {
            if (index == s_interactIndex) s_interactIndex = NONE;
            if (s_objects.Remove(index, out var gone)) gone.Model.Clear();
            return;
        }
        var id = packet.GetUInt16();
        var isInteractable = packet.GetBool();
        if (s_objects.TryGetValue(index, out var known))
        {
            known.IsInteractable = isInteractable;
            known.Model.Node?.Get<ObjectInteractable>()?.Set(index, isInteractable);
            return;
        }
        var place = new AsyncData
        {
            Position = WorldManager.GetHeight(packet.GetFloat(), packet.GetFloat()),
            Rotation = ObjectUtil.YawRotation(packet.GetFloat()),
        };
        var data = s_objects[index] = new() { IsInteractable = isInteractable };
        data.Model.Load(AssetBundleID.EFFECT, $"IObject_{id}", place, model => model.Get<ObjectInteractable>()?.Set(index, data.IsInteractable));
    }

    /// <summary>Asks the player for confirmation if the server requests it.</summary>
    static void HandleInteract(InPacket packet)
    {
        if (!packet.GetSuccess()) return;
        var index = packet.GetUInt32();
        s_interactIndex = index;
        const byte ASKS = 0;
        if (packet.GetUInt8() != ASKS) return;
        var model = s_objects.GetValueOrDefault(index)?.Model.Node;
        var question = new PopUpData
        {
            TypePopUp = PopUpType.FULL,
            Title = T(1348, "Question"),
            Content = TextById(packet.GetInt32()),
            OnAccept = () => Answer(isAccepted: true),
            OnCancel = () => Answer(isAccepted: false),
            Source = model,
        };
        PopUp.Show(question);
        model?.Get<ObjectInteractable>()?.Run(PlaceQuestion.CloseWhenAway(model, question));

        // By now, the object may be gone, or the player may have used another one.
        void Answer(bool isAccepted)
        {
            if (s_interactIndex != index) return;
            s_interactIndex = NONE;
            if (isAccepted) Interact(index, isConfirmed: true);
        }
    }

    static void RemoveAll()
    {
        foreach (var data in s_objects.Values) data.Model.Clear();
        s_objects.Clear();
        s_interactIndex = NONE;
    }
}
