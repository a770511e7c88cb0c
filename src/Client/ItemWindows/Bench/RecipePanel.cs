using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>
/// The right side of every bench that works by a recipe: stage, materials, talisman and terms. It follows the bag and the purse
/// by itself, and its button can be pressed only when all is there.
/// </summary>
/// <param name="submit">Asks for the recipe to be made. By then the chosen items have been found in their places.</param>
public sealed partial class RecipePanel(Caption action, Action submit) : Panel
{
    public const ushort LUCK_TALISMAN = 7221;

    /// <summary>What the talisman adds to the chance, in percent.</summary>
    public const int TALISMAN_RATE = 10;

    /// <summary>Stands on the stage, in place of the recipe's name and results.</summary>
    public Element? Subject { get; init; }

    /// <summary>Choices of the craft's own, between materials and terms.</summary>
    public Element[] Extras { get; init; } = [];

    /// <summary>Stands in place of the materials while there is no recipe.</summary>
    public Caption Hint { get; set; } = T("They appear once you have chosen.");

    /// <summary>What the button says from now on.</summary>
    public Caption Action { set => _terms.Button.Text = value; }

    /// <summary>The craft's own condition for the button. Call <see cref="Refresh"/> when its answer changes.</summary>
    public Func<bool>? IsReady { get; init; }

    /// <summary>
    /// Lets the player choose an item for a place of the recipe, which then comes by <see cref="Assign"/>. Without it, the bench does not
    /// wait for such places.
    /// </summary>
    public Action<byte>? Choose { get; init; }

    /// <summary>Whether a base rate above 100 shows as 100. Some crafts show the server's number as it is.</summary>
    public bool CapsRate { get; init; } = true;

    /// <summary>Whether the button needs a chance above 0.</summary>
    public bool NeedsChance { get; init; } = true;

    /// <summary>Whether the reward points are those of the whole amount, not of each piece.</summary>
    public bool AddsUpPoints { get; init; }

    /// <summary>Whether the talisman can be used, as the server says. If it says nothing, the bag decides.</summary>
    public bool? HasTalisman { get; set; }

    /// <summary>Says that the bag or the purse lacks something. A question about the recipe cannot be accepted until it is there.</summary>
    public Caption Hindrance { get; private set; }

    public MixInformation? Recipe { get; private set; }
    public int Amount => (int)_terms.Amount.Value;
    public bool UsesTalisman => _talisman.Value;

    /// <summary>The items that the player chose, with their places in the recipe.</summary>
    public List<(byte SlotId, StorageItem Item)> Choices =>
        [.. from row in MaterialRows where row.Held is not null select (row.Data.SlotId, row.Held!)];

    IEnumerable<UIMixMaterialItem> MaterialRows => _materials.Each<UIMixMaterialItem>();

    protected override void OnCreate() => Listen(InventoryManager.OnMeansChange, () => { if (IsOn) Refresh(); });

    protected override void OnEnable() => Refresh();

    /// <summary>Lays out a recipe for one piece, without talisman and choices; none leaves the bench empty.</summary>
    /// <param name="keepsTalisman">Leaves the talisman ticked, for a recipe that only comes on new terms.</param>
    public void Show(MixInformation? recipe, bool keepsTalisman = false)
    {
        Build();
        DropChoices();
        _results.Show(Subject is null ? recipe?.Results ?? [] : []);
        _stage.Glow = recipe?.Results is [var first, ..] ? first.Tint : default;
        _materials.Fill(recipe?.Materials ?? []);
        _terms.Amount.SetSilently(1);
        if (!keepsTalisman) _talisman.TurnOff();
        ShowTerms(recipe);
    }

    /// <summary>
    /// Shows the recipe on the bench as it is offered now. What the player has set stays, unless materials or results are others.
    /// </summary>
    public void Renew(MixInformation recipe)
    {
        if (Recipe is not null && HasSameThings(recipe, Recipe)) ShowTerms(recipe);
        else Show(recipe);
    }

    static bool HasSameThings(MixInformation recipe, MixInformation other)
    {
        return Materials(recipe).SequenceEqual(Materials(other)) && Results(recipe).SequenceEqual(Results(other));

        static IEnumerable<(ushort?, int)> Materials(MixInformation recipe) =>
            recipe.Materials.Select(static material => (material.Item?.Id, material.Amount));

        static IEnumerable<ushort> Results(MixInformation recipe) => recipe.Results.Select(static result => result.Id);
    }

    void ShowTerms(MixInformation? recipe)
    {
        Recipe = recipe;
        _mixNameText.Text = recipe?.Name ?? "";
        _resultDisclaimerText.Caption = recipe is { HasDisclaimer: true } ? T(2950, "You get one of these.") : "";
        _talisman.Visible = recipe is { TakesTalisman: true };
        if (!_talisman.Visible) _talisman.TurnOff();
        // Setting the amount once more brings it into the new range.
        _terms.Amount.SetRange(1, recipe?.MaxAmount ?? 1);
        _terms.Amount.SetSilently(_terms.Amount.Value);
        _terms.Amount.Visible = recipe is { MaxAmount: > 1 };
        Refresh();
    }

    /// <summary>Lays an item that the player has chosen on its place in the recipe.</summary>
    public void Assign(byte slotId, StorageItem item, byte successRate)
    {
        var place = MaterialRows.FirstOrDefault(row => row.Data.Selectable && row.Data.SlotId == slotId);
        place?.Assign(item, successRate);
        Refresh();
    }

    /// <summary>Says how many pieces have worked. Empty if all have, or if the server does not list them.</summary>
    public Caption CountWorked(IReadOnlyList<Item> made)
    {
        if (Recipe is not { Results: [var piece, ..] } recipe) return default;
        // Several results can be counted only where each piece becomes just one of them, and all are stacks of one size.
        if (recipe.Results.Count > 1 && !recipe.HasDisclaimer) return default;
        var size = SizeOf(piece);
        if (recipe.Results.Any(result => SizeOf(result) != size)) return default;
        var worked = made.Sum(SizeOf) / size;
        return worked > 0 && worked < Amount ? T("{0} of {1} succeeded", worked, Amount) : default;

        static int SizeOf(Item item) => item.IsStackable ? Math.Max(1, item.Durability) : 1;
    }

    public void DropChoices()
    {
        foreach (var row in MaterialRows) row.Unassign();
    }

    /// <summary>Notes what the server says about the limit of reward points. It holds for the other recipes, too.</summary>
    public void SetPointsCap(bool isCapped, params IEnumerable<MixInformation> others)
    {
        foreach (var recipe in others) recipe.RewardPointsCap = isCapped;
        Recipe?.RewardPointsCap = isCapped;
        Refresh();
    }

    /// <summary>Brings amounts, terms and button up to date.</summary>
    public void Refresh()
    {
        Build();
        foreach (var row in MaterialRows) row.UpdateAmount(Amount);
        _talisman.Refresh(HasTalisman);
        var isSacrifice = Choose is not null && MaterialRows.Any(static row => row.Data.Selectable);
        _materialsHint.Visible = _materials.Count == 0 || isSacrifice;
        _materialsHint.Color = isSacrifice ? Theme.Amber : Look.Quiet.Color;
        var hint = isSacrifice ? T("What you choose is used up.") : T("None are needed.");
        _materialsHint.Caption = Recipe is null ? Hint : hint;

        var recipe = Recipe ?? new();
        var price = long.CreateSaturating((Int128)recipe.Price * Amount);
        var coins = InventoryManager.Instance.Coins;
        var bonus = recipe.AdditionalSuccessRate + (UsesTalisman ? TALISMAN_RATE : 0) + MaterialRows.Sum(static row => row.SuccessRate);
        _terms.AreKnown = Recipe is not null;
        _terms.Chance.Show(CapsRate ? Math.Min((int)recipe.SuccessRate, 100) : recipe.SuccessRate, bonus);
        _terms.ShowPoints((long)recipe.RewardPoints * (AddsUpPoints ? Amount : 1), recipe.RewardPointsCap, isEach: !AddsUpPoints && Amount > 1);
        _terms.ShowPrice(price, coins);
        var hasMaterials = MaterialRows.All(row => row.IsValid || row.Data.Selectable && Choose is null);
        Hindrance = coins >= price && hasMaterials ? default : UpgradeTexts.CannotPay;
        _terms.Button.Interactable = Recipe is { IsOver: false } && Hindrance.IsEmpty && (recipe.TotalSuccessRate > 0 || !NeedsChance)
            && _terms.Amount.IsValid && IsReady?.Invoke() != false;
    }

    /// <summary>Lowers the amount to as many pieces as purse and bag allow. If they allow none, it stays.</summary>
    void LowerAmount()
    {
        if (Recipe is not { } recipe) return;
        var most = recipe.Price > 0 ? InventoryManager.Instance.Coins / recipe.Price : long.MaxValue;
        foreach (var row in MaterialRows)
        {
            if (row.Data is not { Item: { } item, Amount: > 0 and var amount }) continue;
            most = Math.Min(most, InventoryManager.Instance.GetCurrencyAmount(item) / amount);
        }
        if (most > 0 && _terms.Amount.Value > most) _terms.Amount.Value = most;
    }

    void Submit()
    {
        foreach (var row in MaterialRows) row.Verify();
        Refresh();
        if (_terms.Button.Interactable) submit();
    }
}
