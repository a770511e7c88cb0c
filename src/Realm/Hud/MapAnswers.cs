using System.Numerics;
using Talveria.Client.Foundation;
using Talveria.Client.Map;

namespace Talveria.Realm;

/// <summary>What the world map shows besides what is in view: the people with a trade, the party, and where monsters live.</summary>
sealed class MapAnswers : Answers
{
    const byte HUNTING_SPOT = 1, BOSS_SPOT = 3;

    /// <summary>The players whose map is open.</summary>
    readonly HashSet<Session> _looking = [];

    /// <summary>What creatures are called in each language that somebody has read the map in.</summary>
    readonly Dictionary<string, Dictionary<int, string>> _names = [];

    public MapAnswers(PracticeRealm realm) : base(realm)
    {
        On(PacketCode.MINIMAP, (player, packet) =>
        {
            _looking.Remove(player);
            if (!packet.GetBool()) return;
            _looking.Add(player);
            Show(player);
        });
        Left(player => _looking.Remove(player));
        On(PacketCode.WORLD_SPOT, (player, packet) => SendSpots(player, packet.GetUInt16()));
    }

    void Show(Session player)
    {
        player.Send(PacketCode.MINI_MAP_NAVIGATE, static packet => packet.AddBool(true));
        ShowMarks(player);
        ShowParty(player);
        Realm.Hooks.MapShown.Raise(player);
    }

    /// <summary>Marks the party on a player's map, if the map is open.</summary>
    public void ShowParty(Session player)
    {
        if (_looking.Contains(player) && Realm.Get<PartyAnswers>().Of(player) is { } party) player.Send(PacketCode.MINIMAP_PARTY, packet =>
        {
            foreach (var seat in party.Seats)
                if (seat.Friend is { } friend && friend.Map.Number == player.Character.World)
                    packet.AddUInt32(friend.Index).AddString(friend.Name).AddFloat(friend.Place.X).AddFloat(friend.Place.Y);
        });
    }

    /// <summary>
    /// Marks the people with a trade, the landmarks and the hunting grounds of the player's map. Call it again when one of them is
    /// gone.
    /// </summary>
    public void ShowMarks(Session player) => player.Send(PacketCode.MINIMAP, packet =>
    {
        foreach (var creature in World.On(World.Map(player.Character.World)).OfType<Creature>().Where(static creature => !creature.IsDead))
        {
            if (creature.Role?.Name is { } role) Mark(creature.Place, SignOf(role), NameOf(creature));
            else if (creature.Landmark is { Name.IsEmpty: false } landmark) Mark(creature.Place, landmark.Sign, landmark.Name);
        }
        foreach (var monster in Dwellers(player.Character.World))
        {
            var sign = BossAnswers.IsBoss(monster) ? MiniMapData.BOSS : MiniMapData.HUNTING;
            // The game has this text already, with the level as {0}.
            Mark(monster.Home.Place, sign, T("{1}, level {0}", monster.Level, NameOf(monster)));
        }

        string NameOf(Creature creature) => NamesFor(player).GetValueOrDefault(creature.Id, "");
        void Mark(Vector2 place, byte sign, Caption name) => packet.AddFloat(place.X).AddFloat(place.Y).AddUInt8(sign).AddString(name);
    });

    /// <summary>
    /// What creatures are called in the player's language, as the game writes it over their heads. Only the bundles have these names.
    /// </summary>
    Dictionary<int, string> NamesFor(Session player)
    {
        if (_names.TryGetValue(player.Language, out var known)) return known;
        var id = AssetBundleID.TextsOf(player.Language);
        using var bundle = Realm.Web.Bundles.Read(id) is { } archive ? new Bundle(id, archive) : null;
        var texts = bundle?.Find(nameof(LanguageFile.Monster), AssetKind.Texts);
        Dictionary<int, string> names = texts is null ? [] : XMLParser.Read(texts.ReadText()).ToDictionary();
        _names[player.Language] = names;
        return names;
    }

    static byte SignOf(string role) => role switch
    {
        "Apothecary" or "Trader" or "Tinker" or "OldFisher" => MiniMapData.MERCHANT,
        "Smith" or "PearlCutter" or "PetKeeper" or "SaltBoiler" or "SeedMaster" or "GlassFolder" => MiniMapData.SMITH,
        "VaultKeeper" => MiniMapData.WAREHOUSE,
        "ClassTrainer" => MiniMapData.TRAINER,
        "GuildClerk" or "SiegeClerk" or "BeaconKeeper" or "Crown" => MiniMapData.GUILD,
        "Lever" or "Switch" => MiniMapData.LEVER,
        _ => MiniMapData.NPC,
    };

    /// <summary>A monster for each place where monsters live: the boss, or else the weakest of the pack.</summary>
    IEnumerable<Creature> Dwellers(ushort map) =>
        World.On(World.Map(map)).OfType<Creature>().Where(static one => one.ComesBack && Blows.IsMonster(one))
            .OrderBy(static one => BossAnswers.IsBoss(one) ? 0 : one.Level).DistinctBy(static one => one.Home);

    void SendSpots(Session player, ushort number) => player.Send(PacketCode.WORLD_SPOT, packet =>
    {
        packet.AddUInt16(number);
        if (!World.HasMap(number)) return;
        foreach (var monster in Dwellers(number))
            packet.AddFloat(monster.Home.Place.X).AddFloat(monster.Home.Place.Y).AddUInt8(BossAnswers.IsBoss(monster) ? BOSS_SPOT : HUNTING_SPOT);
    });
}
