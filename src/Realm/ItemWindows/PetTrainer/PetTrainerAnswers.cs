/*
 * Sends the keeper's offers, and makes pets, trains them and alters mounts through a Bench. The
 * handlers read the packet, let a local function return at the first failed check, and send one
 * answer whatever the result. Training and its preview in ReadChoice both use Trained, so they
 * agree. Both option changes run through Alter, which receives a cost and a function for the new
 * mount. The count of changes links the two: a change raises it and a removal lowers it.
 */
using Talveria.Client.Items;

namespace Talveria.Realm;

/// <summary>The pet keeper makes pets, trains them into better ones, and changes the options of guardian mounts.</summary>
sealed class PetTrainerAnswers : Answers
{
    const string KEEPER = "PetKeeper";
    const byte MAX_CHANGES = 3;

    static readonly List<Recipe> s_pets = Catalogue.Read<Recipe>("Pets");
    static readonly List<Recipe> s_trainings = Catalogue.Read<Recipe>("Trainings");

    public PetTrainerAnswers(PracticeRealm realm) : base(realm)
    {
        OnTalk(KEEPER, static (player, _) => player.Send(PacketCode.PET_TRAINER_OPEN, packet => Write(packet, player)));
        On(PacketCode.PET_TRAINER_CREATE, Create);
        On(PacketCode.PET_TRAINER_UPGRADE, Train);
        On(PacketCode.GUARDIAN_MOUNT_OPTION_CHANGE, (player, packet) => Alter(player, packet, ChangeCost, WithOtherOptions));
        On(PacketCode.GUARDIAN_MOUNT_OPTION_CHANGE_REMOVE, (player, packet) => Alter(player, packet, RemovalCost, WithChangeBack));
    }

    /// <summary>
    /// Only a missing count is filled in, so a mount that has used 2 of its 3 changes keeps (2, 3).
    /// </summary>
    [ItemRule]
    static Thing CountChanges(Thing thing) =>
        thing is { Info.Kind: ItemKind2.GUARDIAN_MOUNT, GuardianOptionChanges: null } ? thing with { GuardianOptionChanges = (0, MAX_CHANGES) } : thing;

    /// <summary>
    /// The cost grows with the base level: at 2, a change takes 4000 coins and 2 wisp lights. For a
    /// removal only the price grows.
    /// </summary>
    static Recipe ChangeCost(int baseLevel) => Recipe.ForItemChange(price: 2000 * baseLevel, rate: 90, points: 4, new Thing(ItemId.WISP_LIGHT, baseLevel));
    static Recipe RemovalCost(int baseLevel) => Recipe.ForItemChange(price: 5000 * baseLevel, rate: 75, points: 4, new Thing(ItemId.GUARDIAN_PEARL));

    static void Write(OutPacket packet, Session player)
    {
        packet.AddList(s_pets.Where(pet => pet.Results[0].Info.Fits(player.Character.ClassData.Id)), pet => pet.Write(packet, player))
            .AddListWithInt32Count(s_trainings, training => packet.AddUInt32(training.Id).AddString(training.Name));
        WriteCosts(ChangeCost);
        WriteCosts(RemovalCost);

        void WriteCosts(Func<int, Recipe> costAt) => packet.AddList(OptionTables.GuardianOptions, level =>
        {
            var cost = costAt(level.Key);
            Recipe.WriteMaterial(packet.AddUInt8((byte)level.Key), cost.Materials[0]);
            packet.AddUInt8(cost.SuccessRate).AddInt32(cost.Points).AddBool(Bench.HasReachedDailyLimit(player)).AddInt64(cost.Price);
        });
    }

    void Create(Session player, InPacket packet)
    {
        var id = packet.GetUInt16();
        var amount = packet.GetUInt16();
        var outcome = Make();
        player.Send(PacketCode.PET_TRAINER_CREATE, answer => outcome.Write(answer, player));

        Outcome Make()
        {
            if (!player.IsAt(KEEPER)) return Verdict.NotHere;
            if (s_pets.Find(pet => pet.Id == id) is not { } recipe) return Verdict.NoRecipe;
            return new Bench(Realm, player, recipe) { Amount = amount }.Make();
        }
    }

    // Training

    static Recipe? ReadTraining(InPacket packet)
    {
        var id = packet.GetUInt32();
        return s_trainings.Find(training => training.Id == id);
    }

    /// <summary>
    /// A training must have at least one requirement, because the first one describes the pet to
    /// train.
    /// </summary>
    static ItemRequirement PetOf(Recipe training) => ItemRequirement.Named(training.Requirements![0]);

    public static Choice? ReadChoice(Session player, InPacket packet)
    {
        if (!player.IsAt(KEEPER) || ReadTraining(packet) is not { } training) return null;
        return new(PetOf(training), (answer, pet) =>
            training.WriteTerms(answer.AddUInt32(training.Id), player).AddList(training.Results, one => answer.AddThing(Trained(one, pet))));
    }

    void Train(Session player, InPacket packet)
    {
        // The slot comes before the training id in the packet, and the answer repeats it even
        // after a refusal.
        var spot = Spot.InBag(packet.GetUInt8());
        var training = ReadTraining(packet);
        var outcome = Make();
        player.Send(PacketCode.PET_TRAINER_UPGRADE, answer => outcome.Write(answer.AddUInt8(spot.Slot)));

        Outcome Make()
        {
            if (!player.IsAt(KEEPER)) return Verdict.NotHere;
            if (training is null) return Verdict.NoRecipe;
            if (player.Bags[spot] is not { } pet || !PetOf(training).Fits(pet)) return Verdict.NoMaterials;
            // The pet itself goes in as the chosen item, and Make gets a function so that the new
            // piece takes over the pet's level and options.
            var bench = new Bench(Realm, player, training) { Chosen = [spot], Bonus = PetOf(training).BonusRateOf(pet), Deed = Deed.UPGRADE };
            return bench.Make(piece => Trained(piece, pet));
        }
    }

    /// <summary>The pet after training. It keeps its level, and the options that its new kind can have.</summary>
    static Thing Trained(Thing after, Thing pet)
    {
        // As a list of none or one, the elite option can go through Kept, which puts old options
        // that are still possible first and fills up with others: with 1, 2 and 3 possible, old
        // options 3 and 7 become 1 and 3. If the new kind has no elite options, the result is
        // empty and the option becomes null.
        byte[] eliteAsList = pet.GuardianEliteOption is { } elite ? [elite] : [];
        return after with
        {
            Level = pet.Level,
            GuardianOptions = Kept(OptionTables.GuardianOptionsOf(after), pet.GuardianOptions),
            GuardianEliteOption = Kept(OptionTables.EliteOptionsOf(after), eliteAsList) is [var kept] ? kept : null,
        };
    }

    /// <summary>As many options as before. Options that are no longer possible are replaced.</summary>
    static byte[] Kept(List<byte> possible, IReadOnlyList<byte> options) => [.. possible.OrderByDescending(options.Contains).Take(options.Count).Order()];

    // Options of guardian mounts

    /// <summary>Draws as many options as the mount had, but at least one. Old ones return only if too few others exist.</summary>
    Thing? WithOtherOptions(Thing mount)
    {
        var complete = mount.WithCalculatedValues();
        if (complete.GuardianOptionChanges is not var (count, most) || count >= most) return null;
        // False sorts before true, so options that the mount lacks come first, in random order.
        // With 1 to 5 possible and 2 and 4 on the mount, two of 1, 3 and 5 are drawn. With only 1,
        // 2 and 4 possible, 1 comes together with 2 or 4.
        var options = OptionTables.GuardianOptions[complete.BaseLevel ?? 0].OrderBy(mount.GuardianOptions.Contains).ThenBy(_ => Realm.Random.Next());
        var drawn = options.Take(Math.Max(1, mount.GuardianOptions.Count));
        return mount with { GuardianOptions = [.. drawn.Order()], GuardianOptionChanges = ((byte)(count + 1), most) };
    }

    /// <summary>Lowers the count of changes by one, so that the options can be changed once more.</summary>
    static Thing? WithChangeBack(Thing mount)
    {
        // A count of 0 leaves nothing to take back, and null makes Alter answer UNFIT.
        if (mount.WithCalculatedValues().GuardianOptionChanges is not ( > 0 and var count, var most)) return null;
        return mount with { GuardianOptionChanges = ((byte)(count - 1), most) };
    }

    /// <param name="costAt">The cost at a base level.</param>
    /// <param name="alter">Returns the changed mount, or null if that is impossible.</param>
    void Alter(Session player, InPacket packet, Func<int, Recipe> costAt, Func<Thing, Thing?> alter)
    {
        const byte NO_ITEM = 2, UNFIT = 3, NO_MATERIALS = 5, NO_COINS = 6;

        var spot = Spot.Read(packet);
        var code = packet.Code;
        // The change runs before the answer is written, so the daily limit is read after the
        // attempt.
        var result = Change();
        player.Send(code, answer =>
        {
            answer.AddSpot(spot).AddUInt8(result);
            if (result == (byte)Verdict.Success) answer.AddBool(Bench.HasReachedDailyLimit(player));
        });

        byte Change()
        {
            // Being away from the keeper and pointing at an empty place both end as NO_ITEM, as
            // does an item without a base level.
            var mount = player.IsAt(KEEPER) ? player.Bags.Carried(spot) : null;
            if (mount?.WithCalculatedValues().BaseLevel is not { } level) return NO_ITEM;
            // The new mount is worked out before the bench is involved, so an impossible change is
            // refused before the cost is even looked up.
            if (!OptionTables.GuardianOptions.Contains(level) || alter(mount) is not { } after) return UNFIT;
            return new Bench(Realm, player, costAt(level)) { Deed = Deed.UPGRADE }.Change(spot, after).ToResultByte(NO_COINS, NO_MATERIALS, UNFIT);
        }
    }
}
