using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>Where players walk, how fast people are, and what gestures they make.</summary>
sealed class WalkAnswers : Answers
{
    /// <summary>People run at this speed; where it is safe they walk, and those with nothing to do stroll.</summary>
    public const float RUN = 4.8f, WALK = 3, STROLL = 2;

    /// <summary>How much faster than on foot a player rides, by the tier of the mount.</summary>
    static readonly float[] s_gallop = [1, 1.1f, 1.25f, 1.25f];

    /// <summary>Seconds that a frame may take, as on a machine without a graphics card.</summary>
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
        World.Tell(person, PacketCode.VIEWPORT_MOVEMENT_SPEED, packet => packet.AddFloat(person.Speed));
    }

    static float PaceOf(Person person)
    {
        if (person.OwnSpeed is { } own) return own;
        // The game shows walking feet where it is safe. They would slide if the person went any faster.
        var isWalking = person.Map.IsSafe(person.Place) && person.Mount is null && !person.HasWings;
        if (!isWalking) return RUN * Gallop(person);
        return person is { Player: null, Follows: null } ? STROLL : WALK;
    }

    // Companions keep up with the player whom they follow.
    static float Gallop(Person person)
    {
        var rider = person.Follows?.Person ?? person;
        if (rider.Mount is not { } mount) return 1;
        return s_gallop[ItemList.Find(mount.Item)?.Tier ?? 0] * (100 + Growth.Of(rider, Gift.Gallop)) / 100;
    }

    void Walk(Session player, InPacket packet)
    {
        const byte STOPS = 0;

        if (player.Person is not { IsDead: false } person) return;
        // The time of the last warp, the numbers of the walk and of the character, its speed, and a field without use.
        packet.Skip(sizeof(long) + sizeof(int) + sizeof(uint) + sizeof(float) + sizeof(bool));
        var frame = packet.GetFloat();
        var state = packet.GetUInt8();
        var count = packet.GetInt32();
        if (state == STOPS || count < 1)
        {
            // The game has still walked in the frame in which it stops; over the many short walks of a chase that would add up.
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
        // The character's own number.
        packet.Skip(sizeof(uint));
        var action = packet.GetUInt16();
        var direction = packet.GetFloat();
        var target = packet.GetUInt32();
        person.Direction = direction;
        if (action is >= PlayerState.Sit and <= PlayerState.Lean) person.State = (byte)action;
        World.TellOthers(person, PacketCode.ACTION, answer => answer.AddUInt16(action).AddFloat(direction).AddUInt32(target));
    }
}
