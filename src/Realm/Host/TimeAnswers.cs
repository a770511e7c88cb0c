namespace Talveria.Realm;

/// <summary>Tells all subjects when a character was played for another minute, and when a new day has begun.</summary>
sealed class TimeAnswers : Answers
{
    double _countedUntil;
    long _today = RealTime.Today;

    public TimeAnswers(PracticeRealm realm) : base(realm)
    {
        EachStep(TurnDay);
        Every(1, CountMinutes);
    }

    void TurnDay()
    {
        if (RealTime.Today == _today) return;
        _today = RealTime.Today;
        foreach (var person in World.Players.ToList()) Realm.Hooks.Midnight.Raise(person.Player!);
    }

    void CountMinutes()
    {
        // Nobody has played while the machine slept, however long that step was.
        var passed = Math.Min(Realm.Now - _countedUntil, MINUTE);
        _countedUntil = Realm.Now;
        foreach (var person in World.Players)
        {
            // The seconds of the minute that has begun stand among the tasks of the day, because saves hold them there.
            var slate = person.Player!.Character.Kept<DailyAnswers.Slate>();
            slate.Seconds += passed;
            if (slate.Seconds < MINUTE) continue;
            slate.Seconds -= MINUTE;
            person.Player.Did(Deed.MINUTE);
        }
    }
}
