namespace Talveria.Realm;

/// <summary>Adds up the bonuses from a player's subscription, season pass and welcome package.</summary>
static class Favours
{
    public static int Of(Person person, Gift gift)
    {
        // The three give no other bonuses. Each hit asks for many, so this returns early.
        if (gift is not (Gift.Experience or Gift.Coins or Gift.Damage or Gift.Defense)) return 0;
        if (person.Player is not { } player) return 0;
        var subscribed = player.Account.Kept<Subscription>().Held()?.Gives(gift) ?? 0;
        return subscribed + Pass.Of(player).Gives(gift) + WelcomeAnswers.Gives(person, gift);
    }
}
