/*
 * Registers the chat commands that act on the player who writes them, and holds what they need to
 * do their work. Most handlers find the player's Person, change it and pass the change through
 * Tell to everybody who sees it. Two effects end later: Hurt notes a time in _waking and Hold one
 * in _held, and Step calls Wake and Release to act on them. Words that cannot be read end in an
 * exception thrown to the caller. Dress also serves callers outside the commands.
 */
using System.Globalization;
using System.Numerics;
using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>What can be made to happen in the world by a chat line.</summary>
partial class WorldAnswers
{
    const double RESPAWN_TIME = 5;

    void AddCommands()
    {
        Command("warp", "map [x z]: puts you on map 1 (town), 2 (hunting ground) or 3 (snow)", Warp);
        Command("hurt", "percent: takes health from you", (player, words) => Hurt(player, byte.Parse(words[0])));
        Command("die", "kills you; you wake in town", (player, _) => Hurt(player, 100));
        Command("effect", "19 or 20: shows an effect on you", (player, words) => About(player, PacketCode.EFFECT, packet => packet.AddUInt16(ushort.Parse(words[0]))));
        Command("buff", "number: puts a buff on you, or takes it off again; try 1 to 18, 55 to 67", ToggleBuff);
        Command("stun", "stuns you for three seconds", (player, _) => Hold(player, PacketCode.VIEWPORT_STUN));
        Command("root", "holds you for three seconds", (player, _) => Hold(player, PacketCode.VIEWPORT_IMMOBILIZE));
        Command("element", "0 to 5: gives you an element", (player, words) => About(player, PacketCode.ELEMENTAL_ATTRIBUTE_VIEWPORT, packet => packet.AddUInt8(byte.Parse(words[0]))));
        // OwnSpeed goes before all other speeds in ChoosePace, which announces it at the next
        // step. A wish for 50 becomes 20.
        Command("speed", "cells a second: how fast you are", (player, words) => Find(player)?.OwnSpeed = Math.Clamp(Number(words[0]), 0.5f, 20));
        Command("ride", "item: lets you ride 6658 (strider) or 6659 (manta); 0 gets you off", Ride);
        Command("wear", "item [level]: puts something on, such as the wings 6144 to 6149", Wear);
        Command("lead", "x z: leads you to a place", (player, words) =>
            player.Send(PacketCode.AUTOMATIC_MOVE, packet => packet.AddUInt8(0).AddFloat(Number(words[0])).AddFloat(Number(words[1])).AddInt64(Realm.Milliseconds + 1)));
        Command("fireworks", "lights the sky over you", (player, _) =>
        {
            if (Find(player) is { } person) player.Send(PacketCode.FIREWORKS, packet => packet.AddFloat(person.Place.X).AddFloat(person.Place.Y));
        });
    }

    /// <summary>
    /// float.Parse also takes words such as NaN and Infinity, which would spoil places and
    /// distances, so they are refused like text that is no number. The invariant culture reads 1.5
    /// the same on every machine.
    /// </summary>
    static float Number(string text) => float.Parse(text, CultureInfo.InvariantCulture) is var number && float.IsFinite(number) ? number : throw new FormatException();

    void About(Session player, ushort code, Action<OutPacket> body)
    {
        if (Find(player) is { } person) Tell(person, code, body);
    }

    void Warp(Session player, string[] words)
    {
        // Players count maps from 1, the array from 0. With three maps, 9 ends at index 2 and 0 at
        // index 0.
        var map = Maps[Math.Clamp(int.Parse(words[0]) - 1, 0, Maps.Length - 1)];
        // A place needs both numbers; with x alone the start counts. A map without a Start mark
        // uses its first mark.
        var place = words.Length > 2 ? new Vector2(Number(words[1]), Number(words[2])) : (map.Find("Start") ?? map.Marks.FirstOrDefault()).Place;
        Send(player, map.Number, map.IsOpen(place) ? place : map.Draw(place, 6, Realm.Random), 0);
    }

    void Hurt(Session player, byte percent)
    {
        // The dead cannot be hurt again, so a second blow does not put off their waking.
        if (Find(player) is not { IsDead: false } person) return;
        // Health is a percentage. The sum is done in int, so 30 less 100 gives -70 and then 0,
        // where a byte would wrap around.
        person.Health = (byte)Math.Max(0, person.Health - percent);
        SendHealth(player, person);
        if (!person.IsDead) return;
        person.WalkTo(null);
        Tell(person, PacketCode.DIE, static packet => packet.AddUInt32(0));
        _waking[player] = Realm.Now + RESPAWN_TIME;
    }

    readonly Dictionary<Session, double> _waking = [];

    void Wake()
    {
        // A Dictionary allows Remove during its own enumeration, so no copy is needed. The entry
        // goes before the checks, and so a player who has left is not tried again at each step.
        foreach (var (player, time) in _waking)
        {
            if (time > Realm.Now) continue;
            _waking.Remove(player);
            if (player.Character is null || Find(player) is null) continue;
            var start = Maps[0].Find("Start") ?? default;
            Send(player, 0, Maps[0].Draw(start.Place, 3, Realm.Random), start.Direction, PacketCode.RESPAWN);
        }
    }

    /// <summary>
    /// Turns the percentage into points, rounded down: 33 percent of 250 is sent as 82, followed by
    /// the full 250.
    /// </summary>
    static void SendHealth(Session player, Person person) =>
        player.Send(PacketCode.CHARACTER_POWERS, packet => packet.AddUInt8(0).AddInt32(SheetAnswers.Health(person.Level) * person.Health / 100).AddInt32(SheetAnswers.Health(person.Level)));

    void ToggleBuff(Session player, string[] words)
    {
        if (Find(player) is not { } person) return;
        var id = ushort.Parse(words[0]);
        // Remove tells whether the buff was there, which decides between taking it off and adding
        // it.
        var isOver = person.Buffs.Remove(id);
        if (!isOver) person.Buffs.Add(id);
        Tell(person, PacketCode.VIEWPORT_BUFF_UPDATE, packet =>
        {
            packet.AddUInt16(id).AddBool(isOver);
            if (!isOver) packet.AddUInt8(1).AddUInt16(0);
        });
    }

    void Hold(Session player, ushort code)
    {
        About(player, code, static packet => packet.AddBool(true));
        _held.Add((player, code, Realm.Now + 3));
    }

    readonly List<(Session Player, ushort Code, double End)> _held = [];

    /// <summary>
    /// The test does the work too: it sends the end of the hold just before it has the entry
    /// removed. About does nothing for a player who is no longer on a map.
    /// </summary>
    void Release() => _held.RemoveAll(held =>
    {
        if (held.End > Realm.Now) return false;
        About(held.Player, held.Code, static packet => packet.AddBool(false));
        return true;
    });

    void Ride(Session player, string[] words)
    {
        if (Find(player) is not { } person) return;
        var item = ushort.Parse(words[0]);
        if (item != 0 && ItemList.Find(item) is null) throw new FormatException();
        // The character keeps the mount as well, because Enter builds a new Person from it after
        // each change of map.
        person.Mount = player.Character!.Mount = item == 0 ? null : new Worn(8, item);
        Tell(person, PacketCode.MOUNT_VIEWPORT, packet =>
        {
            packet.AddBool(person.Mount is not null);
            if (person.Mount is { } mount) packet.AddEquipment(mount);
        });
    }

    void Wear(Session player, string[] words)
    {
        if (ItemList.Find(ushort.Parse(words[0])) is not { Slot: >= 0 and <= EquipmentType.PET } item) throw new FormatException();
        Dress(player, (byte)item.Slot, new(item, words.Length > 1 ? byte.Parse(words[1]) : (byte)0));
    }

    /// <summary>Shows everybody what a player wears in a place now, or no longer.</summary>
    public void Dress(Session player, byte slot, Thing? thing)
    {
        // Without a Person on a map nothing changes, not even the character's equipment.
        if (Find(player) is not { } person) return;
        // Whatever was in the slot goes first, so that it holds one piece at most.
        player.Character!.Equipment.RemoveAll(worn => worn.Slot == slot);
        if (thing is null)
        {
            Tell(person, PacketCode.EQUIPMENT_ITEM_REMOVE, packet => packet.AddBool(false).AddUInt8(slot));
            return;
        }
        var piece = new Worn(slot, thing.Info.Id, thing.Level);
        player.Character.Equipment.Add(piece);
        Tell(person, PacketCode.EQUIPMENT_ITEM_UPDATE, packet => packet.AddBool(false).AddEquipment(piece));
    }
}
