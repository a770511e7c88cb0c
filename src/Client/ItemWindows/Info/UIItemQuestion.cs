using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>An action on an item that the player must confirm, such as splitting a stack.</summary>
/// <param name="MaxAmount">The highest amount that can be chosen. Below 1, the action is not possible.</param>
/// <param name="Description">The text under the item's name.</param>
public sealed record ItemQuestion(
    Caption Title, Caption Action, Func<Item, long> MaxAmount, Func<Item, Caption> Description, Action<StorageItem, long> Accept)
{
    /// <summary>The label of the amount field. Without it, the dialog has no such field.</summary>
    public Caption AmountName { get; init; }

    /// <summary>Whether the dialog stays open after it is accepted, so that the player can repeat the action.</summary>
    public bool StaysOpen { get; init; }
}

/// <summary>The dialog for an <see cref="ItemQuestion"/> of the item card. It closes when the item is no longer in its slot.</summary>
public sealed class UIItemQuestion(UIWindow window) : Panel
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Item"), static window => new UIItemQuestion(window)) { Kind = WindowKind.Dialog };

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        const ushort POTION = 7169;

        UIItemInfo.ShowCarried(driver, InventoryManager.Instance.SearchItem(POTION)).Click("_split");
        return driver.Locate<UIItemQuestion>();
    }

    ItemRow _subject = null!;
    StatRow _amountRow = null!;
    NumberInput _amount = null!;
    Button _continue = null!;
    (ItemQuestion Question, StorageItem Held) _asked;
    readonly SlotWatch _watch = new();

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        With = [new UIKeyBind(Key.Enter) { OverridesOthers = true, Pressed = Submit }],
        Children =
        [
            _subject = new ItemRow { LineText = { Lines = 2 } },
            _amountRow = new StatRow("", _amount = new NumberInput { ValidityChanged = isValid => _continue.Interactable = isValid, Submitted = Submit }),
            Footer.ForDialog(window, _continue = new Button(Phrase.OK) { Kind = ButtonKind.Primary, Clicked = Accept }),
        ],
    };

    protected override void OnCreate() => WhenClosed(window, Own(_watch).Stop);

    public void Open(ItemQuestion question, StorageItem held, Element owner)
    {
        window.Hide();
        if (question.MaxAmount(held.Item!) < 1) return;
        _asked = (question, held);
        window.Title = question.Title;
        _continue.Caption = question.Action;
        _amountRow.Title.Caption = question.AmountName;
        _amountRow.Visible = !question.AmountName.IsEmpty;
        Show(held.Item!);
        _amount.SetSilently(1);
        _watch.Follow(held, Show, window.Hide);
        window.ShowFor(owner);
        if (_amountRow.Visible) _amount.TakeFocus();
    }

    void Show(Item item)
    {
        var maxAmount = _asked.Question.MaxAmount(item);
        if (maxAmount < 1 || !_asked.Held.IsCurrent())
        {
            window.Hide();
            return;
        }
        _subject.Show(item);
        _subject.Line = _asked.Question.Description(item);
        // Setting the amount again clamps it to the new range.
        _amount.SetRange(1, maxAmount);
        _amount.SetSilently(_amount.Value);
    }

    void Submit() => _continue.Click();

    void Accept()
    {
        var (question, held) = _asked;
        if (!window.IsOpen || held.IsBusy) return;
        question.Accept(held, _amount.Value);
        if (!question.StaysOpen) window.Hide();
    }
}
