using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>
/// Shows a recipe in a crafting window: results, materials, talisman, chance, price and button. It updates itself when the player's
/// items or coins change. The button is enabled only if nothing is missing.
/// </summary>
/// <param name="submit">Requests the craft. Called only if the chosen items are still in their slots.</param>
public sealed partial class RecipePanel(Caption action, Action submit) : Panel
{
    public const ushort LUCK_TALISMAN = 7221;

    /// <summary>The percentage that the talisman adds to the chance.</summary>
    public const int TALISMAN_RATE = 10;

    /// <summary>Shown instead of the recipe's name and results.</summary>
    public Element? Subject { get; init; }

    /// <summary>Additional controls below the materials.</summary>
    public Element[] Extras { get; init; } = [];

    /// <summary>Shown instead of the materials while there is no recipe.</summary>
    public Caption Hint { get; set; } = T("They appear once you have chosen.");

    /// <summary>The text of the button.</summary>
    public Caption Action { set => _terms.Button.Caption = value; }

    /// <summary>An additional condition for the button. Call <see cref="Refresh"/> when its result changes.</summary>
    public Func<bool>? IsReady { get; init; }

    /// <summary>
    /// Called when the player wants to choose a material, with its index. Pass the chosen item to <see cref="Assign"/>. If this is null,
    /// such materials are not required.
    /// </summary>
    public Action<byte>? Choose { get; init; }

    /// <summary>Whether a base rate above 100 is shown as 100. Some crafts show the server's number unchanged.</summary>
    public bool CapsRate { get; init; } = true;

    /// <summary>Whether the button needs a chance above 0.</summary>
    public bool NeedsChance { get; init; } = true;

    /// <summary>Whether the reward points are shown for the whole amount instead of for each piece.</summary>
    public bool ShowsTotalPoints { get; init; }

    /// <summary>Whether the server says that the talisman can be used. If null, the player only needs to have one.</summary>
    public bool? HasTalisman { get; set; }

    /// <summary>An error if materials or coins are missing, else empty.</summary>
    public Caption Error { get; private set; }

    public MixInformation? Recipe { get; private set; }
    public int Amount => (int)_terms.Amount.Value;
    public bool UsesTalisman => _talisman.Value;

    /// <summary>The items that the player chose, with their indexes in the recipe.</summary>
    public List<(byte SlotId, StorageItem Item)> Choices =>
        [.. from row in MaterialRows where row.Held is not null select (row.Data.SlotId, row.Held!)];

    IEnumerable<UIMixMaterialItem> MaterialRows => _materials.Each<UIMixMaterialItem>();

    protected override void OnCreate() => Listen(InventoryManager.OnFundsChange, () => { if (IsOn) Refresh(); });

    protected override void OnEnable() => Refresh();

    /// <summary>Shows a recipe, and resets the amount, the talisman and the chosen items. Null clears the panel.</summary>
    /// <param name="keepsTalisman">Leaves the talisman ticked, for example if only the price has changed.</param>
    public void Show(MixInformation? recipe, bool keepsTalisman = false)
    {
        Build();
        DropChoices();
        _results.Show(Subject is null ? recipe?.Results ?? [] : []);
        _stage.Glow = recipe?.Results is [var first, ..] ? first.ThemedNameColor : default;
        _materials.Fill(recipe?.Materials ?? []);
        _terms.Amount.SetSilently(1);
        if (!keepsTalisman) _talisman.TurnOff();
        ShowTerms(recipe);
    }

    /// <summary>
    /// Updates the current recipe. The player's input is reset only if the materials or results have changed.
    /// </summary>
    public void UpdateRecipe(MixInformation recipe)
    {
        if (Recipe is not null && HasSameItems(recipe, Recipe)) ShowTerms(recipe);
        else Show(recipe);
    }

    static bool HasSameItems(MixInformation recipe, MixInformation other)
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
        // Setting the amount again clamps it to the new range.
        _terms.Amount.SetRange(1, recipe?.MaxAmount ?? 1);
        _terms.Amount.SetSilently(_terms.Amount.Value);
        _terms.Amount.Visible = recipe is { MaxAmount: > 1 };
        Refresh();
    }

    /// <summary>Sets an item that the player has chosen as a material.</summary>
    public void Assign(byte slotId, StorageItem item, byte successRate)
    {
        var slot = MaterialRows.FirstOrDefault(row => row.Data.Selectable && row.Data.SlotId == slotId);
        slot?.Assign(item, successRate);
        Refresh();
    }

    /// <summary>Says how many pieces succeeded. Empty if all did, or if the items do not show it.</summary>
    public Caption SuccessCountText(IReadOnlyList<Item> made)
    {
        if (Recipe is not { Results: [var piece, ..] } recipe) return default;
        // With several possible results, counting works only if each piece gives one of them, and all are stacks of the same size.
        if (recipe.Results.Count > 1 && !recipe.HasDisclaimer) return default;
        var size = SizeOf(piece);
        if (recipe.Results.Any(result => SizeOf(result) != size)) return default;
        var succeeded = made.Sum(SizeOf) / size;
        return succeeded > 0 && succeeded < Amount ? T("{0} of {1} succeeded", succeeded, Amount) : default;

        static int SizeOf(Item item) => item.IsStackable ? Math.Max(1, item.Durability) : 1;
    }

    public void DropChoices()
    {
        foreach (var row in MaterialRows) row.Unassign();
    }

    /// <summary>Stores whether the player can earn no more reward points, for this recipe and the others.</summary>
    public void SetPointsCap(bool isCapped, params IEnumerable<MixInformation> others)
    {
        foreach (var recipe in others) recipe.RewardPointsCap = isCapped;
        Recipe?.RewardPointsCap = isCapped;
        Refresh();
    }

    /// <summary>Updates amounts, chance, price and button.</summary>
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
        _terms.ShowPoints((long)recipe.RewardPoints * (ShowsTotalPoints ? Amount : 1), recipe.RewardPointsCap, isEach: !ShowsTotalPoints && Amount > 1);
        _terms.ShowPrice(price, coins);
        var hasMaterials = MaterialRows.All(row => row.IsValid || row.Data.Selectable && Choose is null);
        Error = coins >= price && hasMaterials ? default : UpgradeTexts.CannotPay;
        _terms.Button.Interactable = Recipe is { IsExpired: false } && Error.IsEmpty && (recipe.TotalSuccessRate > 0 || !NeedsChance)
            && _terms.Amount.IsValid && IsReady?.Invoke() != false;
        // The window may show a material or a result.
        UIWindow.Find<UIItemInfo>()?.UpdateItem();
    }

    /// <summary>Lowers the amount to what the player can pay for. If that is 0, the amount stays.</summary>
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
