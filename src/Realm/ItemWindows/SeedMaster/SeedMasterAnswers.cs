/*
 * Makes spheres from one recipe and raises a carried sphere by one grade, with a Bench doing the
 * work in both cases. Grade and element follow from the item id and the option from the level, so
 * raising changes the id and leaves the level. For an upgrade, List offers spheres or partners for
 * a chosen one, Select shows the terms, and Upgrade checks both spheres itself, because the other
 * two requests leave no state here.
 */
using Talveria.Client.Items;
using static Talveria.Realm.ItemId;
using static Talveria.Realm.OptionCodes;

namespace Talveria.Realm;

/// <summary>The seed master makes seed spheres of the first grade. Upgrading a sphere uses up another one of its grade.</summary>
sealed class SeedMasterAnswers : Answers
{
    const string MASTER = "SeedMaster";

    /// <summary>Each grade has one sphere per element. The item ids are ordered by grade.</summary>
    const int ELEMENTS = 6, GRADES = 3;

    /// <summary>The number of options per element. A sphere has one of them.</summary>
    const int OPTIONS = 3;

    const byte DONE = 0, NO_SPHERE = 2, UNFIT = 3, NO_MATERIALS = 5, NO_COINS = 6;

    /// <summary>The level of a sphere selects its option, which <see cref="Create"/> chooses.</summary>
    static readonly Recipe s_recipe = new(Id: 1, T("Seed Spheres"), Price: 2500, SuccessRate: 85, Points: 5, MaxAmount: 10, TakesTalisman: false,
        [new(WISP_LIGHT), new(EMBER, 3)],
        [.. Enumerable.Range(FIRST_SPHERE, ELEMENTS).Select(static id => new Thing((ushort)id) { Level = ANY })]);

    public SeedMasterAnswers(PracticeRealm realm) : base(realm)
    {
        OnTalk(new Role(MASTER, Creature: 341, Dialog: 1511, Sentences: 3), static (player, _) =>
        {
            const bool RAISES_SPHERES = true;

            player.Send(PacketCode.SEED_MASTER_OPEN, packet => s_recipe.Write(packet, player).AddBool(RAISES_SPHERES));
        });
        On(PacketCode.SEED_MASTER_CREATE, Create);
        OnRequest(PacketCode.SEED_MASTER_SEED_LIST, List);
        OnRequest(PacketCode.SEED_MASTER_SEED_SELECT, Select);
        On(PacketCode.SEED_MASTER_UPGRADE, Upgrade);
    }

    /// <summary>The grade of a sphere, from 1. 0 for other items.</summary>
    static int GradeOf(Thing? thing)
    {
        if (thing is null) return 0;
        // Ids run through the elements of one grade before the next: places 0 to 5 are grade 1,
        // and place 13 gives 13 / 6 + 1 = 3. Ids before the first sphere or from place 18 on give
        // 0.
        var place = thing.Id - FIRST_SPHERE;
        return place is >= 0 and < ELEMENTS * GRADES ? place / ELEMENTS + 1 : 0;
    }

    /// <summary>Gives a sphere without a level its first option.</summary>
    [ItemRule]
    static Thing Fill(Thing thing) => thing.Level == 0 && GradeOf(thing) > 0 ? thing with { Level = 1 } : thing;

    /// <summary>All grades have the same icon, so the colours of name and frame distinguish them.</summary>
    [ItemRule]
    static Thing Paint(Thing thing)
    {
        var grade = GradeOf(thing);
        if (grade <= 1) return thing;
        var color = grade == GRADES ? ItemColorType.LEVEL : ItemColorType.OPTION;
        return thing with { NameColorId = color, FrameColorId = color };
    }

    static bool CanUpgrade(Thing? thing) => GradeOf(thing) is > 0 and < GRADES;
    /// <summary>
    /// A step of ELEMENTS keeps the element: place 2 becomes 8. Callers check CanUpgrade first,
    /// since a sphere of the last grade would leave the range.
    /// </summary>
    static Thing Upgraded(Thing sphere) => sphere with { Id = (ushort)(sphere.Id + ELEMENTS) };
    /// <summary>
    /// The grade is the one before the upgrade: grade 1 costs 8000 coins and 1 pearl at a rate of
    /// 80, grade 2 costs 16000 coins and 2 pearls at 60.
    /// </summary>
    static Recipe CostOf(int grade) => Recipe.ForItemChange(price: 8000 * grade, rate: (byte)(100 - 20 * grade), points: 10 * grade, new Thing(BRIGHT_PEARL, grade));

    void Create(Session player, InPacket packet)
    {
        var outcome = Make();
        player.Send(PacketCode.SEED_MASTER_CREATE, answer => outcome.Write(answer, player));

        Outcome Make()
        {
            if (!player.IsAt(MASTER)) return Verdict.NotHere;
            return new Bench(Realm, player, s_recipe) { Amount = packet.GetUInt16() }.Make(ChooseOption);
        }

        Thing ChooseOption(Thing sphere)
        {
            // Levels 1 to 3 stand for the options, and those that are not useful to this player
            // are dropped before the pick. OptionTables must know a socket option for each of
            // these levels.
            var spheres = Enumerable.Range(1, OPTIONS).Select(option => sphere with { Level = (byte)option });
            return Realm.Pick([.. spheres.Where(one => OptionTables.IsUseful(player, "Socket", OptionTables.SocketWith(one)!.Id))]);
        }
    }

    static OutPacket List(Session player, InPacket packet, OutPacket answer)
    {
        // The flag tells whether a sphere to raise is already chosen. Without it, the list holds
        // the carried spheres below the last grade.
        Spot? current = packet.GetBool() ? Spot.ReadWide(packet) : null;
        var picks = player.Bags.Carried(CanUpgrade);
        if (current is { } raised)
        {
            // An empty spot has grade 0, which no pick has, so the list ends up empty and the
            // player gets the message.
            picks = picks.FindAll(one => one.Spot != raised && GradeOf(one.Thing) == GradeOf(player.Bags[raised]));
            if (picks.Count == 0) player.Tell(T("Raising it takes another sphere of the same grade, of any element."));
        }
        return answer.AddUInt8(DONE).AddWideChoices(picks);
    }

    static OutPacket Select(Session player, InPacket packet, OutPacket answer)
    {
        var spot = Spot.ReadWide(packet);
        if (player.Bags.Carried(spot) is not { } sphere || !CanUpgrade(sphere)) return answer.AddUInt8(UNFIT);
        return CostOf(GradeOf(sphere)).WriteTerms(answer.AddUInt8(DONE).AddWideSpot(spot).AddThing(sphere).AddThing(Upgraded(sphere)), player);
    }

    void Upgrade(Session player, InPacket packet)
    {
        var current = Spot.ReadWide(packet);
        var sacrifice = Spot.ReadWide(packet);
        // Looked up before Raise, so that the answer can tell a missing sphere, or a player away
        // from the master, from a sphere that is unfit.
        var sphere = player.IsAt(MASTER) ? player.Bags.Carried(current) : null;
        var outcome = Raise();
        player.Send(PacketCode.SEED_MASTER_UPGRADE, answer =>
        {
            answer.AddWideSpot(current).AddWideSpot(sacrifice).AddUInt8(outcome.ToResultByte(NO_COINS, NO_MATERIALS, sphere is null ? NO_SPHERE : UNFIT));
            if (outcome.Verdict == Verdict.Success) answer.AddBool(Bench.HasReachedDailyLimit(player));
            if (!outcome.IsRefusal) outcome.WriteThings(answer);
        });

        Outcome Raise()
        {
            if (sphere is null || !CanUpgrade(sphere)) return Verdict.BadChoice;
            // An empty sacrifice spot counts as grade 0 and cannot match, because the sphere is of
            // grade 1 or 2 here.
            if (GradeOf(player.Bags.Carried(sacrifice)) != GradeOf(sphere)) return Verdict.BadChoice;
            return new Bench(Realm, player, CostOf(GradeOf(sphere))) { Chosen = [sacrifice], Deed = Deed.UPGRADE }.Change(current, Upgraded(sphere));
        }
    }
}
