namespace Talveria.Realm;

/// <summary>Adds up the bonuses from a player's subscription, season pass and welcome package.</summary>
static class CommerceBonuses
{
    public static int Of(Person person, StatBonus bonus)
    {
        // The three give no other bonuses. Each hit asks for many, so this returns early.
        if (bonus is not (StatBonus.Experience or StatBonus.Coins or StatBonus.Damage or StatBonus.Defense)) return 0;
        if (person.Player is not { } player) return 0;
        var subscribed = player.Account.GetSaved<Subscription>().Held()?.BonusOf(bonus) ?? 0;
        return subscribed + Pass.Of(player).BonusOf(bonus) + WelcomeAnswers.BonusOf(person, bonus);
    }
}
