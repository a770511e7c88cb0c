using Talveria.Client.Items;
using static Talveria.Client.World.EquipmentType;
using static Talveria.Realm.ItemId;

namespace Talveria.Realm;

/// <summary>The glass folder makes the tesseracts in Tesseracts.txt, and applies them to gear.</summary>
sealed class TesseractAnswers : Answers
{
    const string FOLDER = "GlassFolder";
    const byte DONE = 0, REFUSED = 2;
    const byte MIN_GAINED = 1, MAX_GAINED = 2;

    /// <summary>A row of Tesseracts.txt, whose header explains the columns. The last four lists have the same length and order.</summary>
    sealed record Tesseract(ushort Id, Thing[] Materials, byte[] Kinds, uint Group, byte ColorId, uint[] Attributes, int[] Least, int[] Most, byte[] Types)
    {
        public Recipe Making => new(Id, Name: "", Price: 4000, SuccessRate: 80, Points: 6, MaxAmount: 10, TakesTalisman: true, Materials, [new(Id)]);
        public Recipe Applying => Recipe.ForItemChange(price: 6000, rate: 75, points: 12, new Thing(Id)) with { TakesTalisman = true };

        public bool Fits(Thing? thing)
        {
            if (thing?.WithCalculatedValues().Kind1 is not { } kind || !Kinds.Contains(kind)) return false;
            // Gear in the slots after the boots fits. In the others, IsWeaponOrArmour excludes arrows, ravens and pickaxes.
            return thing.Info.Slot > BOOTS || Upgrades.IsWeaponOrArmour(thing);
        }

        /// <summary>The attributes that are of use to a player, each with its index in the lists.</summary>
        public List<(int Index, uint Item)> GainsFor(Session player) =>
            [.. Attributes.Index().Where(one => OptionTables.IsUseful(player, "Attribute", one.Item))];

        /// <summary>The item without the attributes of an earlier tesseract of this group.</summary>
        public Thing WithoutGroup(Thing thing) => thing with { Attributes = [.. thing.Attributes.Where(group => group.Id != Group)] };
    }

    static readonly List<Tesseract> s_all = Catalogue.Read<Tesseract>("Tesseracts");

    public TesseractAnswers(PracticeRealm realm) : base(realm)
    {
        OnTalk(new Role(FOLDER, Creature: 342, Dialog: 1521, Sentences: 2), static (player, _) => player.Send(PacketCode.TESSERACT_OPEN));
        On(PacketCode.TESSERACT_CLOSE, static (player, _) => { if (player.IsAt(FOLDER)) player.CurrentNpc = null; });
        // Both lists are the same. A tesseract's id in requests is its item id.
        foreach (var code in (ushort[])[PacketCode.TESSERACT_CREATE_SECTION, PacketCode.TESSERACT_APPLY_SECTION])
            OnRequest(code, static (_, _, answer) => answer.AddList(s_all, one => answer.AddUInt32(one.Id).AddUInt16(one.Id)));
        OnEntry(PacketCode.TESSERACT_CREATE_REQUIREMENTS, static (player, one, _, answer) =>
            WriteRequirements(answer.AddThing(new(one.Id)), player, one.Making).AddInt32(one.Making.MaxAmount));
        OnEntry(PacketCode.TESSERACT_APPLY_REQUIREMENTS, static (player, one, _, answer) =>
            WriteRequirements(answer, player, one.Applying).AddUInt32(one.Group));
        OnEntry(PacketCode.TESSERACT_APPLY_ITEM_LIST, static (player, one, _, answer) => answer.AddChoices(player.Bags.CarriedOrWorn(one.Fits)));
        OnEntry(PacketCode.TESSERACT_APPLY_SELECT_ITEM, Preview);
        OnEntry(PacketCode.TESSERACT_CREATE, Create);
        OnEntry(PacketCode.TESSERACT_APPLY, Apply);
    }

    /// <summary>Answers a request that begins with the id of a tesseract.</summary>
    /// <param name="write">Handles the request and writes the answer, which is sent after all inventory updates.</param>
    void OnEntry(ushort code, Action<Session, Tesseract, InPacket, OutPacket> write) => On(code, (player, packet) =>
    {
        var id = packet.GetUInt32();
        if (s_all.Find(one => one.Id == id) is { } tesseract) player.Send(code, answer => write(player, tesseract, packet, answer));
    });

    /// <summary>Writes the cost of an attempt. The 0 is the bonus of chosen items, which tesseracts don't have.</summary>
    static OutPacket WriteRequirements(OutPacket packet, Session player, Recipe recipe) =>
        recipe.WriteMaterials(packet).AddInt64(recipe.Price).AddUInt8(recipe.SuccessRate).AddUInt8(0).AddInt32(recipe.Points).AddBool(Bench.HasReachedDailyLimit(player))
            .AddBool(recipe.TakesTalisman).AddBool(player.Bags.Count(LUCK_TALISMAN) > 0);

    void Create(Session player, Tesseract tesseract, InPacket packet, OutPacket answer)
    {
        var outcome = !player.IsAt(FOLDER) ? Verdict.NotHere
            : new Bench(Realm, player, tesseract.Making) { UsesTalisman = packet.GetBool(), Amount = packet.GetInt32() }.Make();
        answer.AddUInt8(outcome.ToResultByte(noCoins: 4, noMaterials: 3, REFUSED));
        if (outcome.Verdict == Verdict.Success) outcome.WriteThings(answer);
    }

    static Thing? Target(Session player, Tesseract tesseract, Spot spot) => tesseract.Fits(player.Bags.CarriedOrWorn(spot)) ? player.Bags[spot] : null;

    static void Preview(Session player, Tesseract tesseract, InPacket packet, OutPacket answer)
    {
        const byte UNFIT = 1;

        var thing = Target(player, tesseract, Spot.Read(packet));
        answer.AddUInt8(thing is null ? UNFIT : DONE);
        if (thing is null) return;
        answer.AddThing(thing).AddThing(tesseract.WithoutGroup(thing)).AddUInt8(tesseract.ColorId).AddUInt8(MIN_GAINED).AddUInt8(MAX_GAINED);
        answer.AddList(tesseract.GainsFor(player), one =>
            answer.AddUInt32(one.Item).AddInt32(tesseract.Least[one.Index]).AddInt32(tesseract.Most[one.Index]).AddUInt8(tesseract.Types[one.Index]));
    }

    void Apply(Session player, Tesseract tesseract, InPacket packet, OutPacket answer)
    {
        var spot = Spot.Read(packet);
        // The codes 3 and 4 are swapped compared with the answer in Create.
        answer.AddUInt8(Change().ToResultByte(noCoins: 3, noMaterials: 4, REFUSED));

        Outcome Change()
        {
            if (!player.IsAt(FOLDER) || Target(player, tesseract, spot) is not { } thing) return Verdict.BadChoice;
            var bench = new Bench(Realm, player, tesseract.Applying) { UsesTalisman = packet.GetBool(), Deed = Deed.UPGRADE };
            return bench.Change(spot, thing.Reroll(() => AddAttributes(player, tesseract, thing)));
        }
    }

    Thing AddAttributes(Session player, Tesseract tesseract, Thing thing)
    {
        var dice = Realm.Random;
        var gained = tesseract.GainsFor(player).OrderBy(_ => dice.Next()).Take(dice.Next(MIN_GAINED, MAX_GAINED + 1))
            .Select(one => new ItemAttributeData(one.Item, dice.Next(tesseract.Least[one.Index], tesseract.Most[one.Index] + 1), tesseract.Types[one.Index]));
        return thing with { Attributes = [.. tesseract.WithoutGroup(thing).Attributes, new(tesseract.Group, true, tesseract.ColorId, [.. gained])] };
    }
}
