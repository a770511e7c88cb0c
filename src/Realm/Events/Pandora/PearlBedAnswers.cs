using System.Numerics;
using Talveria.Client.Events;
using Talveria.Client.Items;
using Talveria.Client.World;
using static Talveria.Realm.ItemId;

namespace Talveria.Realm;

/// <summary>The mining of pearl beds. Each stage gives more pearls, but is more likely to lose them all. An empty bed grows again.</summary>
sealed class PearlBedAnswers : Answers
{
    const ushort PICKAXE = Item.PandoraPickaxe;

    /// <summary>The map with the pearl bank.</summary>
    const ushort BANK = 1;

    /// <summary>The radius of the pearl bank in cells.</summary>
    const int BANK_REACH = 16;

    /// <summary>Cells from which a player can mine a bed.</summary>
    const int REACH = 5;

    /// <summary>The chance of a rare pearl, in percent.</summary>
    const int LUCK = 15;

    /// <summary>The number of attempts after which a player must solve a captcha.</summary>
    const int ATTEMPTS_PER_CAPTCHA = 8;

    /// <summary>The minimum duration of an attempt in seconds. The client takes 7.</summary>
    const double ATTEMPT = 6.5;

    /// <summary>Seconds until an empty bed grows again.</summary>
    const double GROWTH = 30;

    /// <summary>For each stage: the pearls in the bed after a success, the wear of the pickaxe, and the chance of success in percent.</summary>
    static readonly (int Count, byte Wear, int Chance)[] s_stages = [(1, 2, 90), (2, 3, 75), (3, 3, 65), (5, 4, 55), (8, 5, 45)];

    /// <summary>The usual pearl and the rare one for each kind of bed.</summary>
    static readonly (ushort Pearl, ushort Rare)[] s_kinds = [(BRIGHT_PEARL, LIVING_PEARL), (BOLD_PEARL, MAKERS_PEARL)];

    static readonly Spot s_hand = new(StorageType.Wardrobe, EquipmentType.WEAPON_01);

    sealed record Bed(ushort Index, byte Kind, Map Map, Vector2 Place)
    {
        public byte Stage { get; set; }
        public bool IsGone { get; set; }

        public Thing Pearls(int stage) => new(s_kinds[Kind].Pearl, stage == 0 ? 0 : s_stages[stage - 1].Count);

        /// <summary>The rare pearl that the next attempt may add. The first attempt adds none.</summary>
        public Thing Bonus => new(s_kinds[Kind].Rare, Stage == 0 ? 0 : 1);

        public void Write(OutPacket packet) => packet.AddUInt16(Index).AddUInt8(Kind).AddFloat(Place.X).AddFloat(Place.Y).AddUInt8(Stage);
    }

    public sealed class Miner
    {
        /// <summary>The attempts since the last captcha.</summary>
        public int Attempts { get; set; }
    }

    readonly List<Bed> _beds = [];

    /// <summary>The bed that each player has opened last, and when. The next attempt removes the entry.</summary>
    readonly Dictionary<Session, (Bed Bed, double Time)> _looks = [];

    /// <summary>The weapons that the command #event has replaced with a pickaxe.</summary>
    readonly Dictionary<Session, Thing> _putAside = [];

    /// <summary>The players whose client shows beds. After a warp, the client keeps them until the realm removes them.</summary>
    readonly HashSet<Session> _shown = [];

    /// <summary>The players who will get a hint when they first come near a bed.</summary>
    readonly HashSet<Session> _needHint = [];

    public PearlBedAnswers(PracticeRealm realm) : base(realm)
    {
        EachStep(ExplainBeds);
        EachStep(TakePickaxesBack);
        OnMapLoaded(map =>
        {
            // The radius of a bed's mark is the kind of the bed.
            foreach (var mark in map.Marks.Where(static mark => mark.Name == "PearlBed"))
                _beds.Add(new((ushort)(_beds.Count + 1), (byte)mark.Radius, map, mark.Place));
        });
        // Other subjects may not exist yet while this constructor runs.
        OnFirstEntered(_ => Realm.Get<EventWindowAnswers>().Shortcuts["pearls"] = Equip);
        OnEntered(player =>
        {
            var beds = _beds.FindAll(bed => bed.Map == player.Person!.Map);
            if (beds.Count == 0) return;
            _shown.Add(player);
            _needHint.Add(player);
            SendAll(player, beds);
        });
        // Also called when the first map is loaded. The player is already on that map then, and keeps its beds.
        OnWarped(player => { if (player.Person is null && _shown.Remove(player)) SendAll(player, []); });
        OnLeft(player =>
        {
            _shown.Remove(player);
            _needHint.Remove(player);
            _looks.Remove(player);
            GiveBack(player);
        });
        On(PacketCode.MINING_DATA, (player, packet) => { if (Reached(player, packet.GetUInt16()) is { } bed) Describe(player, bed); });
        On(PacketCode.MINING_STATUS, (player, packet) => Mine(player, packet.GetUInt16()));
        On(PacketCode.MINING_TAKE, (player, packet) =>
        {
            if (Reached(player, packet.GetUInt16()) is not { Stage: > 0 } bed) return;
            if (player.Reward([bed.Pearls(bed.Stage)])) Empty(player, bed, PandoraManager.TAKEN);
            else player.Tell(T("Your bag is full. The pearls stay in the clam."));
        });
        Command("bed", T("stage: brings the pearl beds of this map to a stage, 0 to 4"), (player, words) =>
        {
            var stage = words.Number<byte>(0, 0, PandoraManager.LAST_STAGE - 1);
            foreach (var bed in _beds.Where(bed => bed.Map.Number == player.Character.World)) Grow(bed, stage);
        });
    }

    [ItemRule]
    static Thing NameBanks(Thing thing) => thing is { Id: PICKAXE, PickaxeMaps: [] } ? thing with { PickaxeMaps = [T("Ribwater")] } : thing;

    /// <summary>Equips a pickaxe, and warps the player to the pearl bank.</summary>
    void Equip(Session player)
    {
        var held = player.Bags[s_hand];
        if (held?.Id != PICKAXE && !player.Bags.TryTransaction(TakeUpPickaxe)) throw new CommandFault(T("Make room for your weapon in your bag."));
        var bank = World.Map(BANK).Find("PearlBank")!.Value;
        World.Warp(player, BANK, bank.Place, bank.Direction);
        if (held is null || held.Id == PICKAXE) return;
        _putAside[player] = held;
        player.Tell(T("You hold a pickaxe now. Your weapon is back in your hand as soon as you leave the pearl bank."));

        bool TakeUpPickaxe() => (held is null || player.Bags.Put(StorageType.Inventory, held)) && player.Bags.Replace(s_hand, new(PICKAXE));
    }

    void ExplainBeds()
    {
        // A HashSet allows removals while it is enumerated.
        foreach (var player in _needHint)
        {
            if (player.Person is not { } person || !IsNearBed(person)) continue;
            _needHint.Remove(player);
            player.Tell(HintFor(player));
        }
    }

    static Caption HintFor(Session player)
    {
        if (player.Bags[s_hand]?.Id == PICKAXE) return T("Click a clam to look into it.");
        if (player.Bags.Has(new(PICKAXE))) return T("The clams show only to those who hold a pickaxe. Take yours from your bag into your hand.");
        return T("The clams show only to those who hold a pickaxe. The smith and the tinker in Saltgate sell them.");
    }

    void TakePickaxesBack()
    {
        foreach (var player in _putAside.Keys.ToArray())
            if (player.Person is { } person && !IsAtBank(person)) GiveBack(player);
    }

    static bool IsAtBank(Person person) =>
        person.Map.Number == BANK && Vector2.Distance(person.Place, person.Map.Find("PearlBank")!.Value.Place) <= BANK_REACH;

    bool IsNearBed(Person person)
    {
        foreach (var bed in _beds)
            if (bed.Map == person.Map && Vector2.Distance(bed.Place, person.Place) <= 2 * REACH) return true;
        return false;
    }

    /// <summary>Equips the player's former weapon again, if the pickaxe is still equipped and the weapon still in the inventory.</summary>
    void GiveBack(Session player)
    {
        var bags = player.Bags;
        if (!_putAside.Remove(player, out var weapon) || bags[s_hand] is not { Id: PICKAXE } pickaxe) return;
        if (bags.Carried(weapon.EqualsExceptCount) is [var (spot, _), ..]) bags.TryTransaction(() => bags.Replace(spot, pickaxe) && bags.Replace(s_hand, weapon));
    }

    /// <summary>Finds a bed by its index. Null if the player cannot mine it from here.</summary>
    Bed? Reached(Session player, ushort index)
    {
        if (_beds.Find(bed => bed.Index == index) is not { IsGone: false } bed) return null;
        if (player.Bags[s_hand]?.Id != PICKAXE) return null;
        if (player.Person is not { IsDead: false } person || person.Map != bed.Map) return null;
        return Vector2.Distance(person.Place, bed.Place) <= REACH ? bed : null;
    }

    void Describe(Session player, Bed bed)
    {
        _looks[player] = (bed, Realm.Now);
        // The mining window doesn't show the chance, so the chat does.
        player.Tell(T("Stage {0}: chance {1} %", bed.Stage + 1, s_stages[bed.Stage].Chance));
        player.Send(PacketCode.MINING_DATA, packet =>
        {
            packet.AddUInt16(bed.Index).AddUInt8(bed.Stage).AddUInt8(s_stages[bed.Stage].Wear);
            foreach (var thing in new[] { bed.Pearls(bed.Stage + 1), bed.Bonus, bed.Pearls(bed.Stage) })
                packet.AddThing(new(thing.Id)).AddInt32((int)thing.Count);
            packet.AddUInt8(PandoraManager.LAST_STAGE).AddBool(player.Character.GetSaved<Miner>().Attempts >= ATTEMPTS_PER_CAPTCHA);
        });
    }

    void Mine(Session player, ushort index)
    {
        if (_beds.Find(bed => bed.Index == index) is not { } bed) return;
        if (Refusal(player, bed) is { } reason)
        {
            // The client locks the bed until it gets an outcome. Sending the bed again also unlocks it.
            if (!bed.IsGone) SendOne(player, bed);
            player.Tell(reason);
            return;
        }
        var pickaxe = player.Bags[s_hand]!;
        var stage = s_stages[bed.Stage];
        var (left, max) = pickaxe.WithCalculatedValues().Durability!.Value;
        player.Bags.Replace(s_hand, pickaxe with { Durability = ((ushort)(left - stage.Wear), max) });
        player.Character.GetSaved<Miner>().Attempts++;
        if (!Realm.Chance(stage.Chance))
        {
            Empty(player, bed, PandoraManager.FAILED);
            return;
        }
        player.Report(Deed.MINE);
        Thing[] luck = bed.Bonus.Count > 0 && Realm.Chance(LUCK) ? [bed.Bonus] : [];
        if (bed.Stage + 1 == PandoraManager.LAST_STAGE)
        {
            player.Reward([bed.Pearls(PandoraManager.LAST_STAGE), .. luck]);
            Empty(player, bed, PandoraManager.LAST_STAGE);
            return;
        }
        if (luck is not []) player.Reward(luck);
        bed.Stage++;
        SendStatus(player, bed, bed.Stage);
        player.Tell(T("Click the clam again to take the pearls, or to mine on."));
        foreach (var other in Around(bed).Where(other => other != player)) SendOne(other, bed);
    }

    string? Refusal(Session player, Bed bed)
    {
        var hasLooked = _looks.Remove(player, out var look) && look.Bed == bed && Realm.Now >= look.Time + ATTEMPT;
        if (!hasLooked || Reached(player, bed.Index) is null) return T("You cannot mine here now.");
        if (player.Bags[s_hand]!.WithCalculatedValues().Durability?.Item1 is not { } left || left < s_stages[bed.Stage].Wear) return T("Your pickaxe is too worn.");
        if (!player.Bags.HasRoom(new[] { bed.Pearls(bed.Stage + 1), bed.Bonus }.Where(static thing => thing.Count > 0)))
            return T("Make room in your bag first.");
        var miner = player.Character.GetSaved<Miner>();
        if (miner.Attempts < ATTEMPTS_PER_CAPTCHA) return null;
        if (!Realm.Get<AccountAnswers>().ConsumeCaptchaSolution(player)) return T("Read the digits first.");
        miner.Attempts = 0;
        return null;
    }

    void Empty(Session by, Bed bed, byte outcome)
    {
        bed.IsGone = true;
        foreach (var player in Around(bed)) SendStatus(player, bed, player == by ? outcome : PandoraManager.TAKEN);
        Realm.Later(GROWTH, () => { if (bed.IsGone) Grow(bed, 0); });
    }

    void Grow(Bed bed, byte stage)
    {
        bed.Stage = stage;
        bed.IsGone = false;
        foreach (var player in Around(bed)) SendOne(player, bed);
    }

    IEnumerable<Session> Around(Bed bed) => _shown.Where(player => player.Person?.Map == bed.Map);

    static void SendStatus(Session player, Bed bed, byte stage) =>
        player.Send(PacketCode.MINING_STATUS, packet => packet.AddUInt16(bed.Index).AddUInt8(stage));

    static void SendOne(Session player, Bed bed) => player.Send(PacketCode.MINING_ZONE, packet => bed.Write(packet.AddBool(false)));

    static void SendAll(Session player, List<Bed> beds) => player.Send(PacketCode.MINING_ZONE, packet =>
    {
        packet.AddBool(true);
        foreach (var bed in beds.Where(static bed => !bed.IsGone)) bed.Write(packet);
    });
}
