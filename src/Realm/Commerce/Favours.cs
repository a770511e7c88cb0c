namespace Talveria.Realm;

/// <summary>How much of a gift a player has from its subscription, the season pass and the welcome.</summary>
static class Favours
{
    public static int Of(Person person, Gift gift)
    {
        // The three give nothing else, and a blow asks for many gifts.
        if (gift is not (Gift.Experience or Gift.Coins or Gift.Damage or Gift.Defense)) return 0;
        if (person.Player is not { } player) return 0;
        var subscribed = player.Account.Kept<Subscription>().Held()?.Gives(gift) ?? 0;
        return subscribed + Pass.Of(player).Gives(gift) + WelcomeAnswers.Gives(person, gift);
    }
}
