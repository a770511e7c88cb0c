using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>Where players walk, how fast people are, and what gestures they make.</summary>
sealed class WalkAnswers : Answers
{
    /// <summary>People run at this speed; where it is safe they walk, and those with nothing to do stroll.</summary>
    public const float RUN = 4.8f, WALK = 3, STROLL = 2;

    /// <summary>By the tier of what carries a player; companions keep up with their leader.</summary>
    static readonly float[] s_gallop = [1, 1.1f, 1.25f, 1.25f];

    /// <summary>In seconds, as on a machine without a graphics card.</summary>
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

    // Feet that walk must not slide, so they go no faster than they can.
    void ChoosePace(Person person)
    {
        var isWalking = person.Map.IsSafe(person.Place) && person.Mount is null && !person.HasWings;
        var speed = person.OwnSpeed ?? (!isWalking ? RUN * Gallop(person) : person is { Player: null, Follows: null } ? STROLL : WALK);
        if (speed == person.Speed) return;
        person.Speed = speed;
        World.Tell(person, PacketCode.VIEWPORT_MOVEMENT_SPEED, packet => packet.AddFloat(person.Speed));
    }

    static float Gallop(Person person) => (person.Follows?.Person ?? person) is { Mount: { } mount } rider
        ? s_gallop[ItemList.Find(mount.Item)?.Tier ?? 0] * (100 + Growth.Of(rider, Gift.Gallop)) / 100 : 1;

    void Walk(Session player, InPacket packet)
    {
        if (player.Person is not { IsDead: false } person) return;
        packet.Skip(sizeof(long) + sizeof(int) + sizeof(uint) + sizeof(float) + sizeof(bool));
        var frame = packet.GetFloat();
        var state = packet.GetUInt8();
        var count = packet.GetInt32();
        if (state == 0 || count < 1)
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
        var (_, action, direction, target) = (packet.GetUInt32(), packet.GetUInt16(), packet.GetFloat(), packet.GetUInt32());
        person.Direction = direction;
        if (action is >= PlayerState.Sit and <= PlayerState.Lean) person.State = (byte)action;
        World.TellOthers(person, PacketCode.ACTION, answer => answer.AddUInt16(action).AddFloat(direction).AddUInt32(target));
    }
}
