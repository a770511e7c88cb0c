using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>Handles the walks and gestures of players, and sets the speed of all persons.</summary>
sealed class WalkAnswers : Answers
{
    /// <summary>The speeds on foot: outside safe zones, inside them, and there for simulated players who follow nobody.</summary>
    public const float RUN = 4.8f, WALK = 3, STROLL = 2;

    /// <summary>The speed factor of a rider, by the tier of the mount.</summary>
    static readonly float[] s_mountFactors = [1, 1.1f, 1.25f, 1.25f];

    /// <summary>The longest frame time to accept, in seconds. Frames take that long without a graphics card.</summary>
    const float LONGEST_FRAME = 0.3f;

    public WalkAnswers(PracticeRealm realm) : base(realm)
    {
        EachStep(ChoosePaces);
        On(PacketCode.WALK, Walk);
        On(PacketCode.ACTION, Act);
    }

    void ChoosePaces()
    {
        foreach (var being in World.Beings)
            if (being is Person person) ChoosePace(person);
    }

    void ChoosePace(Person person)
    {
        var speed = PaceOf(person);
        if (speed == person.Speed) return;
        person.Speed = speed;
        World.SendToViewers(person, PacketCode.VIEWPORT_MOVEMENT_SPEED, packet => packet.AddFloat(person.Speed));
    }

    static float PaceOf(Person person)
    {
        if (person.FixedSpeed is { } own) return own;
        // In safe zones, the client plays a walking animation. At a higher speed, the feet would slide.
        var isWalking = person.Map.IsSafe(person.Place) && person.Mount is null && !person.HasWings;
        if (!isWalking) return RUN * MountFactor(person);
        return person is { Player: null, FollowedPlayer: null } ? STROLL : WALK;
    }

    // Followers get the speed of their player's mount.
    static float MountFactor(Person person)
    {
        var rider = person.FollowedPlayer?.Person ?? person;
        if (rider.Mount is not { } mount) return 1;
        return s_mountFactors[ItemList.Find(mount.Item)?.Tier ?? 0] * (100 + Bonuses.Of(rider, StatBonus.Gallop)) / 100;
    }

    void Walk(Session player, InPacket packet)
    {
        const byte STOPS = 0;

        if (player.Person is not { IsDead: false } person) return;
        // Skips the time of the last warp, the number of the walk, the character's index and speed, and an unused field.
        packet.Skip(sizeof(long) + sizeof(int) + sizeof(uint) + sizeof(float) + sizeof(bool));
        var frame = packet.GetFloat();
        var state = packet.GetUInt8();
        var count = packet.GetInt32();
        if (state == STOPS || count < 1)
        {
            // The client still walks in the frame in which it stops. Over the many short walks of a chase, the difference would add up.
            if (frame > 0) person.Move(MathF.Min(frame, LONGEST_FRAME));
            World.Go(person, null);
            return;
        }
        var target = packet.GetVector2();
        if (!float.IsFinite(target.X + target.Y) || !person.Map.IsOpen(target)) return;
        person.State = PlayerState.Normal;
        World.Go(person, target);
    }

    void Act(Session player, InPacket packet)
    {
        if (player.Person is not { IsDead: false } person) return;
        // Skips the character's index.
        packet.Skip(sizeof(uint));
        var action = packet.GetUInt16();
        var direction = packet.GetFloat();
        var target = packet.GetUInt32();
        person.Direction = direction;
        if (action is >= PlayerState.Sit and <= PlayerState.Lean) person.State = (byte)action;
        World.SendToOtherViewers(person, PacketCode.ACTION, answer => answer.AddUInt16(action).AddFloat(direction).AddUInt32(target));
    }
}
