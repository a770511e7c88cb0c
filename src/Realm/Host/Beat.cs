namespace Talveria.Realm;

/// <summary>Work that the realm does again and again; <see cref="Answers.Every"/> brings it.</summary>
/// <param name="subject">Named when the work throws.</param>
/// <param name="seconds">The time between two turns; 0 for each step.</param>
sealed class Beat(string subject, double seconds, Action act)
{
    double _next;

    public void Step(PracticeRealm realm)
    {
        if (realm.Now < _next) return;
        // Turns come at whole multiples, or each late step would delay all later turns, and a countdown would fall behind the game's.
        if (seconds > 0) _next = seconds * (Math.Floor(realm.Now / seconds) + 1);
        realm.Guard(act, subject);
    }
}
