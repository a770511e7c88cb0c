using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Events;

/// <summary>The purchase window of a prize. The player chooses its item, then its options. The server answers each with the resulting item.</summary>
public sealed partial class UISpecialEventPurchase(UIWindow window) : Panel
{
    uint _prizeId;
    Item _item = null!;

    /// <summary>The items and options to choose from. Null for a prize without choices.</summary>
    ItemBuildDataServer? _storedItem;

    /// <summary>The options that the player has chosen.</summary>
    ItemBuildDataClient? _sendItemData;

    ushort _selectedItemId = Item.Empty;

    /// <summary>Shows the price for the player's points, and updates <see cref="_canPay"/>.</summary>
    Action<int>? _showPrice;
    bool _isItemSelected, _isOptionSelected, _canPay;

    /// <summary>Whether the visible prize waits for an answer. Late answers for an earlier prize are ignored.</summary>
    bool _wantsAnswer;

    protected override void OnCreate()
    {
        On(PacketCode.SPECIAL_REWARD_SELECT_ITEM_ID, HandleSelectItemId);
        On(PacketCode.SPECIAL_REWARD_SELECT_OPTIONS, HandleSelectOptions);
        WhenClosed(window, static () => UIWindow.Find<UISpecialEvent>()?.Deselect());
    }

    /// <summary>Shows a prize, and resets all choices.</summary>
    /// <param name="points">The player's amount of the currency.</param>
    public void HandleSelectPrize(SpecialRewardItemData prize, Item? currency, int points)
    {
        // An open confirmation is about the previous prize.
        WithdrawQuestion();
        UIWindow.GetWindow<UISpecialEventItemSelect>()?.Hide();
        UIWindow.GetWindow<UISpecialEventOptionSelect>()?.Hide();
        _prizeId = prize.Id;
        _storedItem = prize.StoredItem;
        _sendItemData = null;
        _selectedItemId = Item.Empty;
        _wantsAnswer = false;
        // A step with nothing to choose counts as done.
        _isItemSelected = _storedItem?.Items is null;
        _isOptionSelected = _storedItem?.IsOptionAvailable() != true;
        _itemButton.Visible = !_isItemSelected;
        _optionsButton.Visible = !_isOptionSelected;

        _price.Visible = prize.Price > 0;
        _price.Title = T(1646, "Price: {0}", prize.Price);
        _purchaseButton.Caption = prize.Price > 0 ? T("Buy") : T("Take");
        _showPrice = held =>
        {
            // An event's prize may be free despite its price, so only the server can refuse it.
            _canPay = prize.Price <= 0 || prize.EventId != 0 || prize.Price <= held;
            if (prize.Price > 0) _price.Show(currency, prize.Price, _canPay);
        };
        _showPrice(points);
        Show(prize.Item);
    }

    /// <summary>Updates the price after the player's points have changed.</summary>
    public void UpdatePoints(int points)
    {
        if (!window.IsOpen) return;
        _showPrice?.Invoke(points);
        SetButtonStatus();
    }

    void Show(Item item)
    {
        _item = item;
        _showpiece.Show(item);
        _nameText.Text = UISpecialEventPrize.NameOf(item);
        _nameText.Color = item.ThemedNameColor;
        _informationToolTip.Show(ItemToolTipManager.Describe(new(item, StorageType.SpecialEvent)));
        SetButtonStatus();
    }

    protected override void ShowWaiting(bool isWaiting)
    {
        base.ShowWaiting(isWaiting);
        SetButtonStatus();
    }

    void SetButtonStatus()
    {
        var isFree = !Request.IsWaiting(this);
        _itemButton.Interactable = isFree && !_isItemSelected;
        _optionsButton.Interactable = isFree && _isItemSelected && !_isOptionSelected;
        _purchaseButton.Interactable = isFree && _isItemSelected && _isOptionSelected && _canPay;
        _nextStep.Visible = !_isItemSelected || !_isOptionSelected;
        if (_nextStep.Visible) _nextStep.Text.Caption = _isItemSelected ? T("Choose its options first.") : ItemChoiceText();
        _itemButton.Icon = _isItemSelected ? Icon.Check : Icon.Sword;
        _optionsButton.Icon = _isOptionSelected ? Icon.Check : Icon.Sliders;
    }

    /// <summary>Lists the items to choose from, unless there are too many for the line.</summary>
    Caption ItemChoiceText()
    {
        const int MAX_NAMED = 6;

        var names = (_storedItem?.Items ?? []).Select(static item => Item.GetNameSimple(item)).Where(static name => name != "").ToList();
        return names.Count is > 0 and <= MAX_NAMED ? T("Choose one of these first: {0}", string.Join(", ", names)) : T("Choose the item first.");
    }

    void HandleClickItemBuild()
    {
        if (_storedItem?.Items is [_, ..] items) UIWindow.Open<UISpecialEventItemSelect>(this)?.Show(items, HandleClickItemBuildFinished);
    }

    void HandleClickItemBuildFinished(Item item) => Choose(PacketCode.SPECIAL_REWARD_SELECT_ITEM_ID, packet => packet.AddUInt16(item.Id));

    void HandleSelectItemId(InPacket packet)
    {
        if (ReadAnswer(packet) is not { } item) return;
        _isItemSelected = true;
        _selectedItemId = item.Id;
        Show(item);
    }

    void HandleClickOptionBuild() =>
        UIWindow.Open<UISpecialEventOptionSelect>(this)?.HandleBuildOptions(new(_item, _storedItem!), HandleOptionSelectJSON);

    /// <summary>Sends the chosen options. Despite the name, they are not sent as JSON.</summary>
    void HandleOptionSelectJSON(ItemBuildDataClient build)
    {
        build.SetItemId(_selectedItemId);
        _sendItemData = build;
        Choose(PacketCode.SPECIAL_REWARD_SELECT_OPTIONS, build.Write);
    }

    void HandleSelectOptions(InPacket packet)
    {
        if (ReadAnswer(packet) is not { } item) return;
        _isOptionSelected = true;
        Show(item);
    }

    /// <summary>Sends a choice. The server answers with the resulting item.</summary>
    void Choose(ushort code, Action<OutPacket> choice)
    {
        _wantsAnswer = true;
        SendRequest(code, packet => choice(packet.AddUInt32(_prizeId)));
    }

    /// <summary>Reads the resulting item. Returns null for an earlier prize's answer, and for a refusal: the player can choose again.</summary>
    Item? ReadAnswer(InPacket packet)
    {
        var isWanted = _wantsAnswer;
        _wantsAnswer = false;
        return isWanted && packet.GetSuccess() ? packet.GetItem() : null;
    }

    void HandleClickPurchase()
    {
        var process = new SpecialEventPurchaseProcess(_prizeId, _sendItemData);
        var item = _item;
        var question = T(1650, "Do you want to take this prize?<br>{0}", _nameText.Text);
        Confirm(new PopUpData
        {
            TypePopUp = _sendItemData is null ? PopUpType.FULL : PopUpType.CHECKBOX,
            Title = T(1648, "Take the prize"), Content = _price.Visible ? $"{question}<br>{_price.Text}" : question,
            Checkbox = T("I have checked its options"), Accept = _purchaseButton.Caption, FindIssue = () => CheckInventorySpace(item),
            OnAccept = () =>
            {
                if (!window.IsOpen) return;
                UIWindow.Find<UISpecialEvent>()?.HandlePurchaseProcess(process);
                window.Hide();
            },
        });
    }
}
