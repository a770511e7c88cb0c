using System.Numerics;
using Talveria.Client.Foundation;
using Talveria.Client.Map;

namespace Talveria.Realm;

/// <summary>Sends the markers of the world map: NPCs, landmarks, the party, and where monsters spawn.</summary>
sealed class MapAnswers : Answers
{
    const byte HUNTING_SPOT = 1, BOSS_SPOT = 3;

    /// <summary>The players whose world map is open.</summary>
    readonly HashSet<Session> _viewers = [];

    readonly Dictionary<string, Dictionary<int, string>> _namesByLanguage = [];

    public MapAnswers(PracticeRealm realm) : base(realm)
    {
        On(PacketCode.MINIMAP, (player, packet) =>
        {
            _viewers.Remove(player);
            if (!packet.GetBool()) return;
            _viewers.Add(player);
            Show(player);
        });
        OnLeft(player => _viewers.Remove(player));
        On(PacketCode.WORLD_SPOT, (player, packet) => SendSpots(player, packet.GetUInt16()));
    }

    void Show(Session player)
    {
        player.Send(PacketCode.MINI_MAP_NAVIGATE, static packet => packet.AddBool(true));
        SendMarkers(player);
        SendPartyMarkers(player);
        Realm.Hooks.WorldMapOpened.Raise(player);
    }

    /// <summary>Sends the party's markers if the player's world map is open.</summary>
    public void SendPartyMarkers(Session player)
    {
        if (_viewers.Contains(player) && Realm.Get<PartyAnswers>().Of(player) is { } party) player.Send(PacketCode.MINIMAP_PARTY, packet =>
        {
            foreach (var friend in party.SimulatedMembers)
                if (friend.Map.Number == player.Character.World)
                    packet.AddUInt32(friend.Index).AddString(friend.Name).AddFloat(friend.Place.X).AddFloat(friend.Place.Y);
        });
    }

    /// <summary>Sends the markers of NPCs, landmarks and monsters on the player's map. Call it again when one of them disappears.</summary>
    public void SendMarkers(Session player) => player.Send(PacketCode.MINIMAP, packet =>
    {
        foreach (var creature in World.On(World.Map(player.Character.World)).OfType<Creature>().Where(static creature => !creature.IsDead))
        {
            if (creature.Role?.Name is { } role) Mark(creature.Place, IconOf(role), NameOf(creature));
            else if (creature.Landmark is { Name.IsEmpty: false } landmark) Mark(creature.Place, landmark.Sign, landmark.Name);
        }
        foreach (var monster in MonsterPerArea(player.Character.World))
        {
            var icon = BossAnswers.IsBoss(monster) ? MiniMapData.BOSS : MiniMapData.HUNTING;
            // The character selection uses this text too, with the level as {0}.
            Mark(monster.Home.Place, icon, T("{1}, level {0}", monster.Level, NameOf(monster)));
        }

        string NameOf(Creature creature) => NamesFor(player).GetValueOrDefault(creature.Id, "");
        void Mark(Vector2 place, byte icon, Caption name) => packet.AddFloat(place.X).AddFloat(place.Y).AddUInt8(icon).AddString(name);
    });

    /// <summary>Returns the names of creatures in the player's language, which only the client's asset bundles contain.</summary>
    Dictionary<int, string> NamesFor(Session player)
    {
        if (_namesByLanguage.TryGetValue(player.Language, out var known)) return known;
        var id = AssetBundleID.TextsOf(player.Language);
        using var bundle = Realm.Web.Bundles.Read(id) is { } archive ? new Bundle(id, archive) : null;
        var texts = bundle?.Find(nameof(LanguageFile.Monster), AssetKind.Texts);
        Dictionary<int, string> names = texts is null ? [] : XMLParser.Read(texts.ReadText()).ToDictionary();
        _namesByLanguage[player.Language] = names;
        return names;
    }

    static byte IconOf(string role) => role switch
    {
        "Apothecary" or "Trader" or "Tinker" or "OldFisher" => MiniMapData.MERCHANT,
        "Smith" or "PearlCutter" or "PetKeeper" or "SaltBoiler" or "SeedMaster" or "GlassFolder" => MiniMapData.SMITH,
        "VaultKeeper" => MiniMapData.WAREHOUSE,
        "ClassTrainer" => MiniMapData.TRAINER,
        "GuildClerk" or "SiegeClerk" or "BeaconKeeper" or "Crown" => MiniMapData.GUILD,
        "Lever" or "Switch" => MiniMapData.LEVER,
        _ => MiniMapData.NPC,
    };

    /// <summary>Returns one monster for each spawn area: the boss, or else the one of the lowest level.</summary>
    IEnumerable<Creature> MonsterPerArea(ushort map) =>
        World.On(World.Map(map)).OfType<Creature>().Where(static monster => monster.Respawns && AttackResolver.IsMonster(monster))
            .OrderBy(static monster => BossAnswers.IsBoss(monster) ? 0 : monster.Level).DistinctBy(static monster => monster.Home);

    void SendSpots(Session player, ushort number) => player.Send(PacketCode.WORLD_SPOT, packet =>
    {
        packet.AddUInt16(number);
        if (!World.HasMap(number)) return;
        foreach (var monster in MonsterPerArea(number))
            packet.AddFloat(monster.Home.Place.X).AddFloat(monster.Home.Place.Y).AddUInt8(BossAnswers.IsBoss(monster) ? BOSS_SPOT : HUNTING_SPOT);
    });
}
