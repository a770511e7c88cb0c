/*
 * Talking to the boiler sends the recipes that are offered now, and a mix request gets an answer
 * that starts with the recipe's id. Mix checks where the player is, the recipe and the chosen
 * items, adds up their bonus and hands the work to a Bench, which returns the outcome. ReadChoice
 * finds the requirement that a chosen item must meet, with a writer that repeats id and place. The
 * recipe list is read once and shared.
 */
namespace Talveria.Realm;

/// <summary>The salt boiler makes items by the recipes in Mixes.txt.</summary>
sealed class MixAnswers : Answers
{
    const string BOILER = "SaltBoiler";

    static readonly List<Recipe> s_recipes = Catalogue.Read<Recipe>("Mixes");

    public MixAnswers(PracticeRealm realm) : base(realm)
    {
        OnTalk(new Role(BOILER, Creature: 340, Dialog: 1501, Sentences: 2), static (player, _) => SendRecipes(player));
        // Some recipes are offered only in the first hours of a day, so an open window needs a new list at midnight.
        OnMidnight(static player => { if (player.IsTalkingTo(BOILER)) SendRecipes(player); });
        // The client asks for a recipe's materials, but MIX_OPEN has already sent them.
        On(PacketCode.MIX_REQUIREMENTS, static (_, _) => { });
        On(PacketCode.MIX, (player, packet) =>
        {
            var id = packet.GetUInt16();
            var outcome = Mix(player, s_recipes.Find(recipe => recipe.Id == id), packet);
            player.Send(PacketCode.MIX, answer => outcome.Write(answer.AddUInt16(id), player));
        });
    }

    static void SendRecipes(Session player) => player.Send(PacketCode.MIX_OPEN, packet =>
    {
        foreach (var recipe in s_recipes.Where(static recipe => recipe.IsOffered)) recipe.Write(packet, player);
    });

    public static Choice? ReadChoice(Session player, InPacket packet)
    {
        var id = packet.GetUInt16();
        var place = packet.GetUInt8();
        // Null means that the player is elsewhere, the recipe is unknown or it has no requirement
        // at this place.
        if (!player.IsAt(BOILER) || s_recipes.Find(recipe => recipe.Id == id)?.RequirementAt(place) is not { } want) return null;
        return new(want, (answer, _) => answer.AddUInt16(id).AddUInt8(place));
    }

    Outcome Mix(Session player, Recipe? recipe, InPacket packet)
    {
        if (!player.IsAt(BOILER)) return Verdict.NotHere;
        if (recipe is null) return Verdict.NoRecipe;
        var amount = packet.GetUInt16();
        var usesTalisman = packet.GetBool();
        var chosen = packet.List(packet.GetUInt8(), static body => (Place: body.GetUInt8(), Spot: Spot.Read(body)));
        // Places count through the materials first and the requirements after them, so a recipe
        // with 2 materials and 2 requirements needs exactly places 2 and 3, in that order. Gaps,
        // repeats and extra items are refused, and a recipe without requirements accepts only an
        // empty list.
        var placesToChoose = Enumerable.Range(recipe.Materials.Length, recipe.Requirements?.Length ?? 0);
        if (!chosen.Select(static one => (int)one.Place).SequenceEqual(placesToChoose)) return Verdict.BadChoice;

        var bonus = 0;
        foreach (var (place, spot) in chosen)
        {
            if (player.Bags.Carried(spot) is not { } thing) return Verdict.BadChoice;
            if (recipe.RequirementAt(place) is not { } want || !want.Fits(thing)) return Verdict.BadChoice;
            bonus += want.BonusRateOf(thing);
        }
        Spot[] spots = [.. chosen.Select(static one => one.Spot)];
        return new Bench(Realm, player, recipe) { Amount = amount, UsesTalisman = usesTalisman, Chosen = spots, Bonus = bonus }.Make();
    }
}
