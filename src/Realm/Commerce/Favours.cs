namespace Talveria.Realm;

/// <summary>What a player has from the market, beside what its skill trees give: of its subscription, the season pass and the welcome.</summary>
static class Favours
{
    public static int Of(Person person, Gift gift) =>
        gift is Gift.Experience or Gift.Coins or Gift.Damage or Gift.Defense && person.Player is { } player
            ? (player.Account.Kept<Subscription>().Held()?.Gives(gift) ?? 0) + player.Character.Kept<Pass>().Gives(gift)
                + WelcomeAnswers.Gives(person, gift)
            : 0;
}
