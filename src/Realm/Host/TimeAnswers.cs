namespace Talveria.Realm;

/// <summary>Reports each minute of playing time and each new day to all subjects.</summary>
sealed class TimeAnswers : Answers
{
    double _countedUntil;
    long _today = RealTime.DayNumber;

    public TimeAnswers(PracticeRealm realm) : base(realm)
    {
        EachStep(TurnDay);
        Every(1, CountMinutes);
    }

    void TurnDay()
    {
        if (RealTime.DayNumber == _today) return;
        _today = RealTime.DayNumber;
        foreach (var person in World.Players.ToList()) Realm.Hooks.Midnight.Raise(person.Player!);
    }

    void CountMinutes()
    {
        // After the computer was asleep, the step is long, but nobody has played, so at most one minute counts.
        var passed = Math.Min(Realm.Now - _countedUntil, MINUTE);
        _countedUntil = Realm.Now;
        foreach (var person in World.Players.ToList())
        {
            // The seconds are part of the daily tasks, because existing saves have them there.
            var slate = person.Player!.Character.GetSaved<DailyAnswers.Slate>();
            slate.Seconds += passed;
            if (slate.Seconds < MINUTE) continue;
            slate.Seconds -= MINUTE;
            person.Player.Report(Deed.MINUTE);
        }
    }
}
