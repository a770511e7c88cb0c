using Talveria.Client.Social;

namespace Talveria.Realm;

/// <summary>Puts characters into the world when their clients have loaded the map.</summary>
sealed class EntryAnswers : Answers
{
    readonly HashSet<Character> _welcomed = [];

    public EntryAnswers(PracticeRealm realm) : base(realm)
    {
        On(PacketCode.LOADED_WORLD_SCENE, (player, _) =>
        {
            // After a reconnect, the client has sent WORLD_LOADED before this, so the character has entered already.
            if (player.Entries == 0) Enter(player);
            // The first map also needs what is sent on a warp, such as the gates.
            realm.Hooks.Warped.Raise(player);
        });
        On(PacketCode.WORLD_LOADED, (player, _) => Enter(player));
        OnLanguageChanged(SendMapName);
        OnEntered(player =>
        {
            World.UpdateViews();
            player.Report(Deed.VISIT, player.Character.World);
            if (_welcomed.Add(player.Character)) Welcome(player);
        }, HookOrder.Last);
        // Creatures that cannot move, such as siege gates, do not count as kills.
        OnMonsterKilled(static (player, creature) => { if (creature.Speed > 0) player.Report(Deed.KILL, creature.Id); });
        OnDied(static (victim, _) => (victim as Person)?.Player?.Report(Deed.DIE));
        Command("warp", T("map [x z]: puts you on map 1 (town), 2 (hunting ground) or 3 (snow)"), Warp, isForNewcomers: true);
    }

    void Enter(Session player)
    {
        World.Remove(player);
        player.Foes.Clear();
        var character = player.Character;
        var map = World.Map(character.World);
        var person = World.Spawn(new Person(player.Index, map, new(character.X, character.Y), character.Direction,
            character.Name, character.ClassData, character.Equipment)
        {
            Player = player,
            Speed = WalkAnswers.RUN,
            Level = character.Level,
            PKLevel = character.PKLevel,
            Mount = character.Mount,
            Buffs = character.Buffs,
            TemporaryBuffs = character.TemporaryBuffs,
        });
        person.Show(player);
        SendMapName(player);
        player.Entries++;
        Realm.Hooks.Entered.Raise(player);
    }

    void SendMapName(Session player) => player.Send(PacketCode.MAP_NAME, packet => packet.AddString(World.Map(player.Character.World).Name));

    static void Welcome(Session player)
    {
        // Players in the tutorial get other hints, and those with a higher level need none.
        if (player.Account.IsTaught && player.Character.Level == 1)
        {
            player.Tell(T("Click people to talk to them. Escape opens the menu. The blue arrows in the paving lead to the gate."), ChatType.Normal);
            player.Tell(T("Out there, click a beast to strike it. The number keys choose a skill, the right button uses it."), ChatType.Normal);
        }
        player.Tell(T("This is a practice realm: write #help to see what it does for you."), ChatType.Normal);
    }

    void Warp(Session player, string[] words)
    {
        var number = (ushort)(words.Number(0, 1, ushort.MaxValue) - 1);
        if (!World.HasMap(number)) throw new CommandFault(T("There is no such map."));
        var map = World.Map(number);
        var wanted = words.Length > 1 ? new(words.Number(1, 0f, Map.SIZE - 1), words.Number(2, 0f, Map.SIZE - 1)) : map.Start.Place;
        // Searches outwards along a spiral, far enough to leave the largest ship.
        var place = Enumerable.Range(0, 400).Select(step => wanted + MathF.Sqrt(step) / 2 * Map.Spiral(step))
            .FirstOrDefault(map.IsOpen, wanted);
        if (!map.IsOpen(place)) throw new CommandFault(T("Nobody can stand there."));
        World.Warp(player, number, place);
    }
}
