using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>What the player is asked before something is done to an item.</summary>
/// <param name="Most">The highest amount that can be chosen; below 1 the question no longer applies.</param>
/// <param name="Line">Stands under the item's name.</param>
public sealed record ItemQuestion(Caption Title, Caption Action, Func<Item, long> Most, Func<Item, Caption> Line, Action<StorageItem, long> Accept)
{
    /// <summary>The label of the amount. Without it no amount is asked for.</summary>
    public Caption AmountName { get; init; }

    /// <summary>The dialog stays after an answer, so that the player can give another one.</summary>
    public bool StaysOpen { get; init; }
}

/// <summary>The small dialog of an item's card. It follows its item, and closes when another one takes the slot.</summary>
public sealed class UIItemQuestion(UIWindow window) : Panel
{
    [Stands(Dock.Windows)]
    static UIWindow Window() => new(T("Item"), static window => new UIItemQuestion(window)) { Kind = WindowKind.Dialog };

    [Gallery]
    static Sight Sample(Visitor visitor)
    {
        const ushort POTION = 7169;

        UIItemInfo.ShowCarried(visitor, InventoryManager.Instance.SearchItem(POTION)).Click("_split");
        return visitor.Look<UIItemQuestion>();
    }

    ItemRow _subject = null!;
    StatRow _amountRow = null!;
    NumberInput _amount = null!;
    Button _continue = null!;
    (ItemQuestion Question, StorageItem Held) _asked;
    readonly SlotWatch _watch = new();

    protected override Element Layout() => new Column
    {
        Gap = Theme.Wide,
        With = [new UIKeyBind(Key.Enter) { Borrows = true, Struck = Strike }],
        Children =
        [
            _subject = new ItemRow { LineText = { Lines = 2 } },
            _amountRow = new StatRow("", _amount = new NumberInput { Validated = isValid => _continue.Interactable = isValid, Submitted = Strike }),
            Foot.OfDialog(window, _continue = new Button(Phrase.OK) { Kind = ButtonKind.Primary, Clicked = Accept }),
        ],
    };

    protected override void OnCreate() => WhenClosed(window, Own(_watch).Stop);

    public void Open(ItemQuestion question, StorageItem held, Element owner)
    {
        window.Hide();
        if (question.Most(held.Item!) < 1) return;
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
        var most = _asked.Question.Most(item);
        if (most < 1 || !_asked.Held.IsCurrent())
        {
            window.Hide();
            return;
        }
        _subject.Show(item);
        _subject.Line = _asked.Question.Line(item);
        // Setting the amount once more brings it into the new range.
        _amount.SetRange(1, most);
        _amount.SetSilently(_amount.Value);
    }

    void Strike() => _continue.Click();

    void Accept()
    {
        var (question, held) = _asked;
        if (!window.IsOpen || held.IsBusy) return;
        question.Accept(held, _amount.Value);
        if (!question.StaysOpen) window.Hide();
    }
}
