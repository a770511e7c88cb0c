using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Events;

/// <summary>One prize before it is bought: first its item is chosen, then its options, and the server shows what each choice makes of it.</summary>
public sealed partial class UISpecialEventPurchase(UIWindow window) : Panel
{
    uint _prizeId;
    Item _item = null!;

    /// <summary>The items and options among which the player can choose.</summary>
    ItemBuildDataServer? _storedItem;

    /// <summary>The options that the player has chosen.</summary>
    ItemBuildDataClient? _sendItemData;

    ushort _selectedItemId = Item.Empty;

    /// <summary>Shows the price to a player who has so many points, and notes whether they are enough.</summary>
    Action<int>? _showPrice;
    bool _isItemSelected, _isOptionSelected, _canPay;

    /// <summary>The answer on its way is about the prize that shows, and not about an earlier one.</summary>
    bool _wantsAnswer;

    protected override void OnCreate()
    {
        On(PacketCode.SPECIAL_REWARD_SELECT_ITEM_ID, HandleSelectItemId);
        On(PacketCode.SPECIAL_REWARD_SELECT_OPTIONS, HandleSelectOptions);
        WhenClosed(window, static () => UIWindow.Find<UISpecialEvent>()?.Deselect());
    }

    /// <summary>Shows another prize, of which nothing is chosen yet.</summary>
    /// <param name="points">What the player has of the currency.</param>
    public void HandleSelectPrize(SpecialRewardItemData prize, Item? currency, int points)
    {
        // A question that is still open is about the prize that was shown before.
        WithdrawQuestion();
        UIWindow.GetWindow<UISpecialEventItemSelect>()?.Hide();
        UIWindow.GetWindow<UISpecialEventOptionSelect>()?.Hide();
        _prizeId = prize.Id;
        _storedItem = prize.StoredItem;
        _sendItemData = null;
        _selectedItemId = Item.Empty;
        _wantsAnswer = false;
        // Where there is nothing to choose, the choice counts as made.
        _isItemSelected = _storedItem?.Items is null;
        _isOptionSelected = _storedItem?.IsOptionAvailable() != true;
        _itemButton.Visible = !_isItemSelected;
        _optionsButton.Visible = !_isOptionSelected;

        _price.Visible = prize.Price > 0;
        _price.Word = T(1646, "Price: {0}", prize.Price);
        _purchaseButton.Caption = prize.Price > 0 ? T("Buy") : T("Take");
        _showPrice = held =>
        {
            // A prize that an event grants is not paid, whatever it would cost.
            _canPay = prize.Price <= 0 || prize.EventId != 0 || prize.Price <= held;
            if (prize.Price > 0) _price.Show(currency, prize.Price, _canPay);
        };
        _showPrice(points);
        Show(prize.Item);
    }

    /// <summary>The player has more or fewer points now.</summary>
    public void Recount(int points)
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
        _nameText.Color = item.Tint;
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
        if (_nextStep.Visible) _nextStep.Text.Caption = _isItemSelected ? T("Choose its options first.") : NameChoice();
        _itemButton.Icon = _isItemSelected ? Icon.Check : Icon.Sword;
        _optionsButton.Icon = _isOptionSelected ? Icon.Check : Icon.Sliders;
    }

    /// <summary>Names the items that the prize may be made of. A long list is left to the window in which they are chosen.</summary>
    Caption NameChoice()
    {
        const int MOST_NAMED = 6;

        var names = (_storedItem?.Items ?? []).Select(static item => Item.GetNameSimple(item)).Where(static name => name != "").ToList();
        return names.Count is > 0 and <= MOST_NAMED ? T("Choose one of these first: {0}", string.Join(", ", names)) : T("Choose the item first.");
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

    /// <summary>Tells the server the options that the player has chosen. They are no JSON, whatever the name says.</summary>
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

    /// <summary>Tells the server a choice. Its answer is the prize as that choice makes it.</summary>
    void Choose(ushort code, Action<OutPacket> choice)
    {
        _wantsAnswer = true;
        Ask(code, packet => choice(packet.AddUInt32(_prizeId)));
    }

    /// <summary>Reads the prize from the answer to a choice; null when the server refuses, or when another prize is shown by now.</summary>
    Item? ReadAnswer(InPacket packet)
    {
        var isWanted = _wantsAnswer;
        _wantsAnswer = false;
        return isWanted && packet.Succeeded() ? packet.GetItem() : null;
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
            Checkbox = T("I have checked its options"), Accept = _purchaseButton.Caption, Hindrance = () => WhyNotTaken(item),
            OnAccept = () =>
            {
                if (!window.IsOpen) return;
                UIWindow.Find<UISpecialEvent>()?.HandlePurchaseProcess(process);
                window.Hide();
            },
        });
    }
}
