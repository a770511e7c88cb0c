using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>
/// The right side of every bench that works by a recipe: stage, materials, talisman and terms. It follows the bag and the purse
/// by itself, and lets the button be pressed only when all is there.
/// </summary>
/// <param name="submit">The player wants it made. The items chosen for it are still where they were.</param>
public sealed partial class RecipePanel(Caption action, Action submit) : Panel
{
    public const ushort LUCK_TALISMAN = 7221;

    public const int TALISMAN_RATE = 10;

    /// <summary>Stands on the stage, in place of the recipe's name and results.</summary>
    public Element? Subject { get; init; }

    /// <summary>Choices of the craft's own, between materials and terms.</summary>
    public Element[] Extras { get; init; } = [];

    /// <summary>Stands in place of the materials while there is no recipe.</summary>
    public Caption Hint { get; set; } = T("They appear once you have chosen.");

    /// <summary>What the button says from now on.</summary>
    public Caption Action { set => _terms.Button.Text = value; }

    /// <summary>What else the button waits for; tell of a change with <see cref="Refresh"/>.</summary>
    public Func<bool>? IsReady { get; init; }

    /// <summary>Lets the player fill a place of the recipe, to be answered by <see cref="Assign"/>. Without it such places do not count.</summary>
    public Action<byte>? Choose { get; init; }

    /// <summary>A base rate above 100 shows as 100.</summary>
    public bool CapsRate { get; init; } = true;

    /// <summary>A recipe without any chance cannot be tried.</summary>
    public bool NeedsChance { get; init; } = true;

    /// <summary>The reward points show for the whole amount.</summary>
    public bool AddsUpPoints { get; init; }

    /// <summary>Whether the talisman can be used, where the server says so; else the bag decides.</summary>
    public bool? HasTalisman { get; set; }

    /// <summary>What is in the way while the bag or the purse lacks something; a question about the recipe waits for it, too.</summary>
    public Caption Hindrance { get; private set; }

    public MixInformation? Recipe { get; private set; }
    public int Amount => (int)_terms.Amount.Value;
    public bool UsesTalisman => _talisman.Value;

    /// <summary>The items that the player chose, with their places in the recipe.</summary>
    public List<(byte SlotId, StorageItem Item)> Choices => [.. from row in MaterialRows where row.Held is not null select (row.Data.SlotId, row.Held!)];

    IEnumerable<UIMixMaterialItem> MaterialRows => _materials.Each<UIMixMaterialItem>();

    protected override void OnCreate() => Listen(InventoryManager.OnMeansChange, () => { if (IsOn) Refresh(); });

    protected override void OnEnable() => Refresh();

    /// <summary>Lays out a recipe for one piece, without talisman and choices; none leaves the bench empty.</summary>
    /// <param name="keepsTalisman">It is what lay there before, on new terms.</param>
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

    /// <summary>Shows the recipe on the bench as it is offered now. What the player has set stays, unless other things go in or come out.</summary>
    public void Renew(MixInformation recipe)
    {
        if (Recipe is not null && Things(recipe).SequenceEqual(Things(Recipe))) ShowTerms(recipe);
        else Show(recipe);

        static IEnumerable<(ushort?, int)> Things(MixInformation one) =>
            [.. one.Materials.Select(static material => (material.Item?.Id, material.Amount)), .. one.Results.Select(static result => ((ushort?)result.Id, 0))];
    }

    void ShowTerms(MixInformation? recipe)
    {
        Recipe = recipe;
        _mixNameText.Text = recipe?.Name ?? "";
        _resultDisclaimerText.Caption = recipe is { HasDisclaimer: true } ? T(2950, "You get one of these.") : "";
        _talisman.Visible = recipe is { TakesTalisman: true };
        if (!_talisman.Visible) _talisman.TurnOff();
        _terms.Amount.SetRange(1, recipe?.MaxAmount ?? 1);
        _terms.Amount.SetSilently(_terms.Amount.Value);
        _terms.Amount.Visible = recipe is { MaxAmount: > 1 };
        Refresh();
    }

    /// <summary>Fills a place that the player chooses for.</summary>
    public void Assign(byte slotId, StorageItem item, byte successRate)
    {
        MaterialRows.FirstOrDefault(row => row.Data is { Selectable: true } material && material.SlotId == slotId)?.Assign(item, successRate);
        Refresh();
    }

    /// <summary>Says how many pieces have worked, if not all. A success that lists none leaves it open.</summary>
    public Caption CountWorked(IReadOnlyList<Item> made)
    {
        // Where each becomes one of several things, any of them counts.
        if (Recipe is not { Results: [var piece, ..] } recipe || recipe.Results.Count > 1 && !recipe.HasDisclaimer) return default;
        var worked = made.Sum(PartsOf) / PartsOf(piece);
        return worked > 0 && worked < Amount ? T("{0} of {1} succeeded", worked, Amount) : default;

        static int PartsOf(Item item) => item.IsStackable ? Math.Max(1, item.Durability) : 1;
    }

    public void DropChoices()
    {
        foreach (var row in MaterialRows) row.Unassign();
    }

    /// <summary>The server says whether more reward points can be earned, which holds for the other recipes too.</summary>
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
        _materialsHint.Caption = Recipe is null ? Hint : isSacrifice ? T("What you choose is used up.") : T("None are needed.");

        var recipe = Recipe ?? new();
        var (price, coins) = (long.CreateSaturating((Int128)recipe.Price * Amount), InventoryManager.Instance.Coins);
        var bonus = recipe.AdditionalSuccessRate + (UsesTalisman ? TALISMAN_RATE : 0) + MaterialRows.Sum(static row => row.SuccessRate);
        _terms.AreKnown = Recipe is not null;
        _terms.Chance.Show(CapsRate ? Math.Min((int)recipe.SuccessRate, 100) : recipe.SuccessRate, bonus);
        _terms.ShowPoints((long)recipe.RewardPoints * (AddsUpPoints ? Amount : 1), recipe.RewardPointsCap, isEach: !AddsUpPoints && Amount > 1);
        _terms.ShowPrice(price, coins);
        Hindrance = coins >= price && MaterialRows.All(row => row.IsValid || row.Data.Selectable && Choose is null) ? default : UpgradeTexts.CannotPay;
        _terms.Button.Interactable = Recipe is { IsOver: false } && Hindrance.IsEmpty && (recipe.TotalSuccessRate > 0 || !NeedsChance)
            && _terms.Amount.IsValid && IsReady?.Invoke() != false;
    }

    /// <summary>Of more pieces than bag and purse allow it makes as many as they do.</summary>
    void LowerAmount()
    {
        if (Recipe is not { } recipe) return;
        var most = recipe.Price > 0 ? InventoryManager.Instance.Coins / recipe.Price : long.MaxValue;
        foreach (var row in MaterialRows)
            if (row.Data is { Item: { } item, Amount: > 0 and var each }) most = Math.Min(most, InventoryManager.Instance.GetCurrencyAmount(item) / each);
        if (most > 0 && _terms.Amount.Value > most) _terms.Amount.Value = most;
    }

    void Submit()
    {
        foreach (var row in MaterialRows) row.Verify();
        Refresh();
        if (_terms.Button.Interactable) submit();
    }
}
