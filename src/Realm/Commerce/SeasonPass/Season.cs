namespace Talveria.Realm;

/// <summary>A season lasts a quarter of a year. All seasons have the same rewards and quests.</summary>
readonly record struct Season(int Number)
{
    public const ushort TICKET = 7251, GILDED_TICKET = 7252;

    public const int LEVELS = 30, EXPERIENCE_PER_LEVEL = 500;
    public const int MAX_EXPERIENCE = LEVELS * EXPERIENCE_PER_LEVEL;

    /// <summary>A category of rewards.</summary>
    /// <param name="Price">In Talverians, including all lower categories.</param>
    public sealed record Category(byte Id, Caption Name, string Color, long Price);

    public sealed record Reward(byte Category, int Level, Thing? Thing, StatBonus Bonus = StatBonus.None, int Amount = 0);

    public sealed record Quest(byte Id, string Deed, int[] Ids, int Needed, byte Steps, int Experience)
    {
        public Goal Step => new(Deed, Ids, Needed);
        public Goal TotalGoal => new(Deed, Ids, Needed * Steps);
    }

    public static readonly Category[] Categories =
        [new(0, T("Voyager"), "#D8D5CA", 0), new(1, T("Navigator"), "#83B5EE", 500), new(2, T("Pathfinder"), "#BBA3F7", 1200)];
    public static readonly (ushort Id, int Experience)[] Tickets = [(TICKET, 100), (GILDED_TICKET, EXPERIENCE_PER_LEVEL)];
    public static readonly List<Reward> Rewards = Catalogue.Read<Reward>("SeasonRewards");
    public static readonly List<Quest> Quests = Catalogue.Read<Quest>("SeasonQuests");

    public static Season Current => Of(RealTime.Date);

    DateTime Start => new(Number / 4, Number % 4 * 3 + 1, 1);
    DateTime End => Start.AddMonths(3);

    public string FirstDay => MyUtil.DateToString(Start);
    public string LastDay => MyUtil.DateToString(End.AddDays(-1));

    static Season Of(DateOnly day) => new(day.Year * 4 + (day.Month - 1) / 3);

    public static int ExperienceOf(ushort ticket) => Array.Find(Tickets, kind => kind.Id == ticket).Experience;

    /// <summary>Adds the experience of a ticket, and the time left of an item that expires with the season.</summary>
    [ItemRule]
    static Thing Describe(Thing thing)
    {
        if (thing.Id is TICKET or GILDED_TICKET) return thing with { SeasonPassExperience = ExperienceOf(thing.Id) };
        if (thing.SeasonPass is null) return thing;
        return thing with { SeasonPass = (int)(Current.End - RealTime.Clock).TotalSeconds };
    }
}

/// <summary>A character's progress in the season and in the daily quests.</summary>
sealed class Pass
{
    public int Number { get; set; }
    public int Experience { get; set; }

    /// <summary>The highest unlocked category. Saved under its old name.</summary>
    public byte Lane { get; set; }

    public long Day { get; set; }
    public int ExperienceOfDay { get; set; }

    /// <summary>Today's progress in each quest, by its id.</summary>
    public Dictionary<byte, int> Amounts { get; init; } = [];

    internal int Level => Experience / Season.EXPERIENCE_PER_LEVEL;

    /// <summary>Returns a player's pass, reset if its day or season is over. Setting the clock back resets nothing.</summary>
    public static Pass Of(Session player)
    {
        var pass = player.Character.GetSaved<Pass>();
        if (pass.Day >= RealTime.DayNumber) return pass;
        if (pass.Number < Season.Current.Number)
        {
            pass.Number = Season.Current.Number;
            pass.Experience = 0;
            pass.Lane = 0;
        }
        pass.Day = RealTime.DayNumber;
        pass.ExperienceOfDay = 0;
        pass.Amounts.Clear();
        return pass;
    }

    public bool HasUnlocked(Season.Reward reward) => reward.Category <= Lane && reward.Level <= Level;

    public int BonusOf(StatBonus bonus)
    {
        // Skips the loop if no reward is reached, because every hit calls this.
        if (Level == 0) return 0;
        var sum = 0;
        foreach (var reward in Season.Rewards)
            if (reward.Bonus == bonus && HasUnlocked(reward)) sum += reward.Amount;
        return sum;
    }

    /// <summary>The number of tickets needed to reach an amount of experience.</summary>
    public int TicketsTo(int experience, ushort ticket = Season.TICKET) =>
        (int)Math.Ceiling((double)(Math.Min(experience, Season.MAX_EXPERIENCE) - Experience) / Season.ExperienceOf(ticket));
}
