namespace Talveria.Realm;

/// <summary>A periodic task of the realm, registered with <see cref="Answers.Every"/>.</summary>
/// <param name="subject">Named in the error report when the task throws.</param>
/// <param name="seconds">The interval; 0 for every step.</param>
sealed class PeriodicTask(string subject, double seconds, Action act)
{
    double _next;

    public void Step(PracticeRealm realm)
    {
        if (realm.Now < _next) return;
        // Runs at multiples of the interval. Otherwise late steps would add up, and countdowns would fall behind the client's.
        if (seconds > 0) _next = seconds * (Math.Floor(realm.Now / seconds) + 1);
        realm.Guard(act, subject);
    }
}
