/*
 * Registers chat commands in the constructor, whose handlers run later, when a player writes one
 * of them. Many handlers only send a packet, to the player alone or to those who see the player,
 * and leave the realm's own state as it was. Others, such as killer, class, push, slay and summon,
 * also change the character, the person or the creatures of the world. Nearest finds the target
 * for commands that need a creature, and ChangeClass does the work of two commands. The marked
 * creature and the last grave are kept in fields, not per player, so that a later call can undo an
 * earlier one.
 */
using System.Numerics;
using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>Chat commands that change names, looks and actions of units, to try what the client can show.</summary>
sealed class LooksAnswers : Answers
{
    const float NEARBY = 20;

    /// <summary>The index of the last grave.</summary>
    uint _grave;

    /// <summary>The index of the creature with a quest mark; 0 for none.</summary>
    uint _marked;

    public LooksAnswers(PracticeRealm realm) : base(realm)
    {
        // Names and marks
        Command("title", T("text: a title, in which {0} is your name; without one it goes"), (player, words) =>
        {
            // There is no person until EntryAnswers has entered the character, so commands that
            // need a place or a body do nothing before that.
            if (player.Person is not { } person) return;
            // Without words this gives an empty string, which clears the title. It is set on the
            // person only, and EntryAnswers.Enter builds a new person without it.
            person.Title = string.Join(' ', words);
            foreach (var viewer in World.Viewers(person)) person.ShowTitle(viewer);
        });
        Command("name", T("name [colour] [colour]: calls you something else, until you come again"),
            // After the name comes the number of colours.
            (player, words) => player.Send(PacketCode.UPDATE_NAME, packet => packet.AddUInt32(player.Index).AddString(words.Word(0))
                .AddUInt8((byte)(words.Length - 1)).AddString(words.ElementAtOrDefault(1)).AddString(words.ElementAtOrDefault(2))));
        // The level is read before anything is changed, and then stored twice: the character keeps
        // it for the next person that EntryAnswers.Enter creates, while the current person, if
        // there is one, takes it at once.
        Command("killer", T("0 to 6: how much of a killer you are; 3 is none"), (player, words) =>
        {
            var level = words.Number<byte>(0, 0, 6);
            player.Character.PKLevel = level;
            player.Person?.PKLevel = level;
            World.SendToViewers(player, PacketCode.PK_STATUS, packet => packet.AddUInt8(level));
        });
        Command("fighter", T("[colour]: marks you as one who fights players, such as ff8040; without a colour no longer"), (player, words) =>
            // The first field turns on the player's PvP state, the second the mark that shows it.
            World.SendToViewers(player, PacketCode.PVP, packet => packet.AddBool(words.Length > 0).AddBool(words.Length > 0).AddString(words.ElementAtOrDefault(0))));
        // In rows of eight pixels, steps of 9 run down to the right (0, 9, 18) and steps of 7 down
        // to the left (7, 14, 21), which draws the two diagonals.
        Command("team", T("[name]: puts you into a team, or out of it"), (player, words) => World.SendToViewers(player, PacketCode.TOURNAMENT_TEAM_VIEWPORT, packet =>
            // The emblem is a cross from corner to corner.
            packet.AddString(words.ElementAtOrDefault(0)).AddString("#e8b04a")
                .AddArray([.. Enumerable.Range(0, GuildEmblemColor.PIXEL_COUNT).Select(static i => (byte)(i % 9 == 0 || i % 7 == 0 ? 3 : 0))])));
        Command("quest", T("marks the nearest creature for a quest, or takes the mark away"), (player, _) =>
        {
            if (Nearest(player) is not { } creature) return;
            // A second call on the same creature finds its index here, sets 0 and so sends false,
            // which takes the mark away. Another creature replaces the index and gets a mark.
            _marked = _marked == creature.Index ? 0 : creature.Index;
            // Kind 0 is on the name plate, kind 1 above the head. The client ignores the last field.
            for (byte kind = 0; kind < 2; kind++)
                World.SendToViewers(creature, PacketCode.OBJECT_QUEST_MARKER, packet => packet.AddBool(_marked != 0).AddUInt8(kind).AddUInt8(0));
        });

        // Looks
        Command("shape", T("creature: you look like it; 65535 gives back your own shape"), (player, words) =>
        {
            const byte MODEL_VERSION = 1;

            // Only the packet carries the shape. The class data of the person and the character
            // stay, so the realm goes on treating the player as before.
            World.SendToViewers(player, PacketCode.SKIN, packet => packet.AddUInt16(words.Number<ushort>(0)).AddUInt8(MODEL_VERSION));
        });
        Command("class", T("class [tier]: changes your class"), (player, words) => ChangeClass(player, words, PacketCode.VIEWPORT_CLASS));
        Command("advance", T("class tier: you have reached the next tier of your class"),
            (player, words) => ChangeClass(player, words, PacketCode.JOB_QUEST_COMPLETE));
        Command("pet", T("item: a pet comes along, 0 sends it away"), (player, words) =>
        {
            var item = words.Number<ushort>(0);
            World.SendToViewers(player, PacketCode.PET_VIEWPORT, packet =>
            {
                packet.AddBool(item != 0);
                // For item 0 the packet ends after the flag, so no equipment may follow it.
                if (item != 0) packet.AddEquipment(new(Slot: 0, item));
            });
        });
        Command("ancient", T("yes or no: whether you wear a full set of old times"), (player, words) =>
            World.SendToViewers(player, PacketCode.EQUIPMENT_ITEMS, packet => packet.AddBool(words.Word(0) == "yes")));

        // Actions
        Command("do", T("action: a number from 283 to 338 is a gesture"), (player, words) =>
            // The animation is named after the number of the action. The second name would replace the idle animation.
            World.SendToViewers(player, PacketCode.ANIMATION_VIEWPORT, packet => packet.AddString($"Unk{words.Number(0, 0, 418)}").AddString("")));
        Command("haste", T("number: how fast you strike"), (player, words) =>
        {
            player.Send(PacketCode.ATTACK_SPEED, packet => packet.AddInt32(words.Number(0, 0, 1000)));
            World.SendToViewers(player, PacketCode.ATTACK_SPEED_VIEWPORT, packet => packet.AddInt32(words.Number(0, 0, 1000)));
        });
        Command("push", T("x z: moves you by so many cells"), (player, words) =>
        {
            if (player.Person is not { } person) return;
            // The Y of a place is the z of the map. From (100, 50), the words 3 and -4 lead to
            // (103, 46). If that cell is not open, nothing happens.
            var place = person.Place + new Vector2(words.Number(0, -30f, 30), words.Number(1, -30f, 30));
            if (person.Map.IsOpen(place)) World.Teleport(person, place);
        });
        Command("reborn", T("you begin anew"), (player, _) => World.SendToViewers(player, PacketCode.RESET_REQUEST));
        Command("raven", T("your raven strikes the nearest creature"), (player, _) =>
        {
            if (Nearest(player) is { } creature) World.SendToViewers(player, PacketCode.DARK_RAVEN_ATTACK, packet => packet.AddUInt32(creature.Index));
        });

        // Other units
        Command("slay", T("kills the nearest beast"), (player, _) =>
        {
            // A creature is found only if the player has a person, so the killer passed on here is
            // not null.
            if (Nearest(player, WorldObjectType.Creature) is { } creature) World.Kill(creature, player.Person);
        });
        Command("summon", T("creature [elite]: calls one to your side"), (player, words) =>
        {
            if (player.Person is not { } person) return;
            // The creature's home is an open place near the player, not the player's own cell. The
            // 6 is the radius that LifeAnswers uses as the reach when it lets a creature wander.
            var home = new Mark("", person.Map.RandomOpenPlace(person.Place, 3, Realm.Random), person.Direction, 6);
            World.Spawn(new Creature(World.NextIndex(), person.Map, home, words.Number<ushort>(0), WorldObjectType.Creature)
            {
                Master = person,
                IsElite = words.Length > 1,
                Speed = 2,
                Level = person.Level,
            });
        });
        Command("grave", T("[0 to 3]: puts a grave beside you, or takes it away"), (player, words) =>
        {
            if (player.Person is not { } person) return;
            var isThere = words.Length > 0;
            // A new grave takes a fresh index from the counter that also numbers chests and
            // creatures. Without words the old index stays, because the packet that removes the
            // grave must name it.
            if (isThere) _grave = World.NextIndex();
            player.Send(PacketCode.CORPSE_VIEWPORT, packet =>
            {
                packet.AddUInt32(_grave).AddBool(isThere);
                if (isThere) packet.AddUInt8(words.Number<byte>(0, 0, 3)).AddFloat(person.Place.X + 1).AddFloat(person.Place.Y + 1).AddFloat(0);
            });
        });

        // Sounds, cells and messages
        Command("sound", T("name [stop]: plays a sound, or ends it"), (player, words) =>
        {
            // Without a bundle and a path, the client finds the sound by its name.
            const string BUNDLE = "", PATH = "";
            const bool IS_FORCED = true, IS_LOOP = false;
            // Any second word ends the sound, not just "stop".
            var isEnd = words.Length > 1;
            player.Send(PacketCode.SOUND, packet =>
                packet.AddString(BUNDLE).AddString(PATH).AddString(words.Word(0)).AddBool(IS_FORCED).AddBool(IS_LOOP).AddBool(isEnd));
        });
        Command("cells", T("mark yes or no: sets a mark (1 safe, 4 closed, 8 hole) on the cells before you, or clears it"), (player, words) =>
        {
            if (player.Person is not { } person) return;
            var x = (int)person.Place.X;
            // The cells lie towards greater z, whichever way the person faces. At (100.7, 50.3), x
            // is 100 and z is 52, so the corners sent are (98, 52) and (102, 53). Only this client
            // is told; the realm's map keeps its own cells.
            var z = (int)person.Place.Y + 2;
            player.Send(PacketCode.ZONE_ATTRIBUTE, packet => packet.AddUInt8(words.Number<byte>(0)).AddBool(words.Word(1) == "yes")
                .AddInt32(x - 2).AddInt32(z).AddInt32(x + 2).AddInt32(z + 1));
        });
        Command("sentence", T("0 to 8: one of the game's own sentences"), (player, words) =>
            // The client ignores the first field; the last is the colour.
            player.Send(PacketCode.MESSAGE_ID, packet => packet.AddUInt8(0).AddUInt32(words.Number<uint>(0, 0, 8)).AddUInt32(0)));
    }

    /// <summary>
    /// Takes the first match in the order in which World.Near returns the creatures. Without a
    /// kind, any creature will do. The result is null without a person or a match, so callers must
    /// check it.
    /// </summary>
    Creature? Nearest(Session player, WorldObjectType? kind = null) => player.Person is not { } person ? null :
        World.Near<Creature>(person, NEARBY).Find(creature => kind is null || creature.Kind == kind);

    /// <summary>
    /// The code decides which packet announces the change: a plain change of class, or a completed
    /// advance. Without a second word the tier is 0 for both.
    /// </summary>
    void ChangeClass(Session player, string[] words, ushort code)
    {
        if (player.Person is not { } person) return;
        var tier = words.Number<byte>(1, 0, CharacterClass.ChangeUp.ABILITY, defaultValue: 0);
        // Both the character and the person need the new data: later persons are built from the
        // character, while the packet below reads the present person. Fields not named here keep
        // their values.
        player.Character.ClassData = player.Character.ClassData with
        {
            Id = words.Number<byte>(0, 0, Character.CLASSES - 1),
            ChangeUp = tier,
            ModelChangeUp = tier,
        };
        person.ClassData = player.Character.ClassData;
        World.SendToViewers(person, code, packet =>
        {
            packet.AddClass(person.ClassData);
            // Plays an effect. JOB_QUEST_COMPLETE always does, without this field.
            if (code == PacketCode.VIEWPORT_CLASS) packet.AddBool(true);
        });
    }
}
