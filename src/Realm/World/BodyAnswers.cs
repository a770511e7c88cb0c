/*
 * Registers chat commands in the constructor, each with a help text and a handler that gets the
 * player and the typed words. Handlers that change the body go through World, the person or the
 * character, while others only send packets for the client to show. Those that need a person on a
 * map do nothing while the player has none.
 */
using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>Chat commands that hurt, move or change the player's character.</summary>
sealed class BodyAnswers : Answers
{
    const double HOLD_TIME = 3;

    public BodyAnswers(PracticeRealm realm) : base(realm)
    {
        Command("hurt", T("percent: takes health from you"), (player, words) => Hurt(player, words.Number(0, 1, 100)));
        Command("die", T("kills you; you wake in town"), (player, _) => Hurt(player, 100));
        Command("effect", T("19 or 20: shows an effect on you"),
            (player, words) => World.SendToViewers(player, PacketCode.EFFECT, packet => packet.AddUInt16(words.Number<ushort>(0))));
        Command("buff", T("number [seconds]: puts a buff on you, or takes it off again; try 1 to 5, 58 or 59"), (player, words) =>
        {
            // The id is read before the check for a person. With a second word the buff is timed;
            // without one it is toggled by the lasting Buffs alone, so a temporary buff with the
            // same id doesn't count as on.
            var id = words.Number<ushort>(0, 1, 999);
            if (player.Person is not { } person) return;
            if (words.Length > 1) World.Buff(person, id, seconds: words.Number(1, 1, DAY));
            else World.Buff(person, id, !person.Buffs.Contains(id));
        });
        Command("stun", T("stuns you for three seconds"), (player, _) => Hold(player, Buffs.STUNNED));
        Command("root", T("holds you for three seconds"), (player, _) => Hold(player, Buffs.ROOTED));
        Command("element", T("0 to 5: gives you an element"), (player, words) =>
            World.SendToViewers(player, PacketCode.ELEMENTAL_ATTRIBUTE_VIEWPORT, packet => packet.AddUInt8(words.Number<byte>(0, 0, 5))));
        // Without a person the assignment is skipped, and the number isn't even read.
        Command("speed", T("cells a second: how fast you are"), static (player, words) => player.Person?.FixedSpeed = words.Number(0, 0.5f, 20));
        Command("ride", T("item: lets you ride 6658 (strider) or 6659 (manta); 0 gets you off"), Ride, isForNewcomers: true);
        // Adding 1 keeps the id above 0 even when Realm.Milliseconds is 0.
        Command("lead", T("x z: leads you to a place"), (player, words) => player.Send(PacketCode.AUTOMATIC_MOVE, packet =>
            // The first 0 starts a walk. The last field is the id of the walk, which must not be 0.
            packet.AddUInt8(0).AddFloat(words.Number(0, 0f, Map.SIZE - 1)).AddFloat(words.Number(1, 0f, Map.SIZE - 1)).AddInt64(Realm.Milliseconds + 1)));
        Command("fireworks", T("lights the sky over you"), static (player, _) =>
        {
            if (player.Person is { } person) player.Send(PacketCode.FIREWORKS, packet => packet.AddFloat(person.Place.X).AddFloat(person.Place.Y));
        });
    }

    void Hurt(Session player, int percent)
    {
        // Rounds up, so that a small percentage still hurts: 1 percent of 250 is (250 + 99) / 100
        // = 3. At 100 percent it is exactly the full life, which "die" relies on.
        if (player.Person is { } person) World.Hurt(person, (person.MaxLife * percent + 99) / 100);
    }

    void Hold(Session player, ushort buff)
    {
        if (player.Person is { } person) World.Buff(person, buff, HOLD_TIME);
    }

    static void Ride(Session player, string[] words)
    {
        // "0" must be handled before the lookup below, which accepts only mounts.
        if (words.Word(0) == "0")
        {
            player.Character.SetMount(null);
            return;
        }
        // A null item fails the pattern too, so it gets the same message as an item of another
        // kind.
        if (words.Item(0) is not { Kind: Client.Items.ItemKind2.GUARDIAN_MOUNT } item) throw new CommandFault(T("That can't be ridden."));
        player.Character.SetMount(new Worn(EquipmentType.MOUNT, item.Id));
    }
}
