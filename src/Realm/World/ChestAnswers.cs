using System.Numerics;

namespace Talveria.Realm;

/// <summary>Chests on the maps. Each player finds an item in every chest, and after a while another one.</summary>
sealed class ChestAnswers : Answers
{
    const double REFILL_TIME = 5 * MINUTE;

    /// <summary>The models of a chest.</summary>
    const ushort CLOSED = 0, OPEN = 4;

    sealed record Chest(uint Index, Map Map, Mark Mark, Vector2 Place)
    {
        /// <summary>The characters who have emptied it. Others still find an item.</summary>
        public HashSet<Character> EmptyFor { get; } = [];

        public void Show(Session to, bool isThere) => to.Send(PacketCode.OBJECT_VIEWPORT, packet =>
        {
            packet.AddUInt32(Index).AddBool(isThere);
            if (!isThere) return;
            var isFull = !EmptyFor.Contains(to.Character);
            packet.AddUInt16(isFull ? CLOSED : OPEN).AddBool(isFull).AddFloat(Place.X).AddFloat(Place.Y).AddFloat(Mark.Direction);
        });

        /// <summary>Updates the model, which the client changes only if the chest is removed and added again.</summary>
        public void Refresh(Session to)
        {
            Show(to, isThere: false);
            Show(to, isThere: true);
        }
    }

    /// <summary>The names of the marks that have a chest nearby.</summary>
    static readonly HashSet<string> s_chestMarks = ["Tinker", "Crabs", "Wreckers", "Hounds", "Fire"];

    readonly List<Chest> _chests = [];

    /// <summary>The map whose chests each client shows. After a warp, the client keeps them until the realm removes them.</summary>
    readonly Dictionary<Session, Map> _shown = [];

    public ChestAnswers(PracticeRealm realm) : base(realm)
    {
        OnMapLoaded(map => _chests.AddRange(map.Marks.Where(static mark => s_chestMarks.Contains(mark.Name))
            .Select(mark => new Chest(World.NextIndex(), map, mark, map.RandomOpenPlace(mark.Place, 4, realm.Random)))));
        OnEntered(player =>
        {
            var map = player.Person!.Map;
            _shown[player] = map;
            Show(player, map, areThere: true);
        });
        OnWarped(player =>
        {
            // Also called for the first map, whose chests must stay. The person exists then.
            if (player.Person is null && _shown.Remove(player, out var map)) Show(player, map, areThere: false);
        });
        OnLeft(player => _shown.Remove(player));
        On(PacketCode.OBJECT_INTERACT, Open);
    }

    /// <summary>Returns a mark with a full chest for a player: the wanted one, or else another on its map, or in town.</summary>
    public (ushort? Map, string Mark) FindFull(Session player, ushort? map, string mark)
    {
        // The chests of a map are created when it is first visited. They will be full.
        if (!_chests.Exists(IsWanted)) return (map, mark);
        var full = _chests.FindAll(chest => !chest.EmptyFor.Contains(player.Character));
        if (full.Exists(IsWanted)) return (map, mark);
        // The town comes before other maps, because its number is the lowest.
        var other = full.MinBy(chest => (chest.Map.Number != map, chest.Map.Number));
        return other is null ? (map, mark) : (other.Map.Number, other.Mark.Name);

        bool IsWanted(Chest chest) => (chest.Map.Number, chest.Mark.Name) == (map, mark);
    }

    /// <summary>Whether a player has already opened the chest beside a mark.</summary>
    public bool IsEmptied(Session player, Mark mark) => _chests.Exists(chest => chest.Mark == mark && chest.EmptyFor.Contains(player.Character));

    /// <summary>Returns the position of the chest near a mark as a mark, or the given mark if it has no chest.</summary>
    public Mark PlaceOfChest(Mark mark) => _chests.Find(chest => chest.Mark == mark) is { } chest ? mark with { Place = chest.Place, Radius = 0 } : mark;

    void Show(Session player, Map map, bool areThere)
    {
        foreach (var chest in _chests)
            if (chest.Map == map) chest.Show(player, areThere);
    }

    /// <summary>Returns a random item for a player. Potions and gear suit the player's level.</summary>
    Thing Find(Session player)
    {
        var level = player.Character.Level;
        var size = level switch { < 16 => 0, < 41 => 1, _ => 2 };
        return Realm.Pick<Thing>(
        [
            new((ushort)(ItemId.SMALL_HEALING_POTION + size), 5), new((ushort)(ItemId.SMALL_MANA_POTION + size), 5), new(ItemId.ANTIDOTE, 3),
            new(ItemId.ALE, 2), new(ItemId.RETURN_SCROLL, 2), new(ItemId.CRATE), new(ItemId.BRIGHT_PEARL),
            Realm.Get<DropAnswers>().RandomGear(player, level, bonus: 2, forOwnClass: 100),
        ]);
    }

    void Open(Session player, InPacket packet)
    {
        const byte DONE = 0, REFUSED = 1;

        var index = packet.GetUInt32();
        var chest = _chests.Find(chest => chest.Index == index);
        var character = player.Character;
        var canOpen = chest?.EmptyFor.Contains(character) == false && player.Person is { IsDead: false } person
            && person.Map == chest.Map && Vector2.Distance(person.Place, chest.Place) < 5;
        // The last field skips the client's confirmation, which would be a nuisance near monsters.
        player.Send(PacketCode.OBJECT_INTERACT, answer => answer.AddUInt8(canOpen ? DONE : REFUSED).AddUInt32(index).AddBool(true));
        if (!canOpen) return;
        var find = Find(player);
        // If the bag is full, the player is notified, and the chest stays full.
        if (!player.GiveOrExplain([find])) return;
        player.ShowNotification(find);
        chest!.EmptyFor.Add(character);
        chest.Refresh(player);
        Realm.Later(REFILL_TIME, () =>
        {
            chest.EmptyFor.Remove(character);
            if (character.Player is { Person: { } own } owner && own.Map == chest.Map) chest.Refresh(owner);
        });
        player.Report(Deed.CHEST, chest.Map.Number);
    }
}
