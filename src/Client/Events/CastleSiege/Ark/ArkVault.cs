/*
 * Moves items between the player's bag and the ark. Selecting an entry requests its amounts, and
 * HandleItemData then shows them and sets the limits and states of the two transfer groups. Send
 * names the item of the last answer, which _itemId holds. A successful transfer selects the item
 * again, which reloads the amounts and empties both inputs, whereas Refresh reloads them and keeps
 * what the player has typed if it is still within the limits.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Events;

/// <summary>The tab for depositing items in the ark and withdrawing them.</summary>
public sealed class ArkVault : ArkPage
{
    public const byte DEPOSIT = 0, WITHDRAW = 1;

    Rows<Item> _items = null!;
    Poster _poster = null!;
    Progress _itemVaultCount = null!;
    Element _depositGroup = null!, _withdrawGroup = null!;
    NumberInput _depositInput = null!, _withdrawInput = null!;
    Button _depositButton = null!, _withdrawButton = null!;
    /// <summary>
    /// The item of the displayed details. It can differ from the selected entry until the answer
    /// arrives, and a transfer must match the details beside its input.
    /// </summary>
    ushort _itemId;

    /// <summary>True after the player has selected, deposited or withdrawn an item.</summary>
    bool _resetsInputs;

    protected override Element Layout() => ListWithDetails(
        _items = new(static item => new ItemRow(item))
        {
            Gap = Theme.Gap, Key = static item => item.Id, Chosen = Select, Empty = new EmptyState(Icon.Chest, T("The ark keeps nothing")),
        },
        _poster = new Poster(new("Vault", Mood.Gold, Skyline.Hull)) { Grow = 1 },
        _itemVaultCount = new Progress(T("In the ark"), 12),
        _depositGroup = Transfer(T("From your bag into the ark"), _depositInput = new() { FieldWidth = 156 },
            _depositButton = new Button(Icon.Download, T("Deposit")) { Kind = ButtonKind.Primary, Clicked = () => Send(DEPOSIT, _depositInput.Value) }),
        _withdrawGroup = Transfer(T("From the ark into your bag"), _withdrawInput = new() { FieldWidth = 156 },
            _withdrawButton = new Button(Icon.Upload, T("Withdraw")) { Clicked = () => Send(WITHDRAW, _withdrawInput.Value) }));

    static Tile Transfer(Caption text, NumberInput amount, Button button)
    {
        button.Width = 156;
        // Update runs only when the input reports a change, so the button needs its disabled state
        // from the start.
        button.Interactable = false;
        amount.Changed = _ => Update();
        amount.ValidityChanged = _ => Update();
        return new(new Label(text) { Look = Look.Quiet }, new Row { Children = [amount, new Spacer(), button] });

        // Zero lies within the input's range, so being valid is not enough.
        void Update() => button.Interactable = amount is { Value: > 0, IsValid: true };
    }

    protected override void OnCreate()
    {
        OnInfo(PacketCode.CASTLE_SIEGE_ARK_ITEM_DATA, HandleItemData);
        On(PacketCode.CASTLE_SIEGE_ARK_ITEM_TRANSACTION, packet =>
        {
            // Select rather than AskFor, so that the amount just transferred is cleared from its
            // input.
            if (packet.GetSuccess() && _items.Selected is { } item) Select(item);
        });
    }

    public override void ReadList(InPacket packet)
    {
        _items.Fill(packet.List(packet.GetUInt8(), static one => one.GetItem()));
        _items.SelectCurrentOrFirst();
    }

    public override void Reset()
    {
        base.Reset();
        _items.Clear();
        // Clear keeps the selection, but the tab always opens on the first entry.
        _items.Select(null);
    }

    public override void Refresh()
    {
        // Leaves _resetsInputs alone, because this also runs when the player's funds change,
        // perhaps in the middle of typing.
        if (_items.Selected is { } item) AskFor(item);
    }

    void Select(Item item)
    {
        // The inputs are emptied only when the answer arrives, together with their new limits.
        _resetsInputs = true;
        AskFor(item);
    }

    void AskFor(Item item) => SendRequest(PacketCode.CASTLE_SIEGE_ARK_ITEM_DATA, packet => packet.AddUInt16(item.Id));

    void HandleItemData(InPacket packet)
    {
        _itemId = packet.GetUInt16();
        var current = packet.GetInt64();
        var maximum = packet.GetInt64();
        // An item that is not in the list is stood for by a new one with the same ID, which
        // supplies the name and icon.
        var item = _items.Find(_itemId) ?? new Item(_itemId);
        _poster.Title = Item.GetNameSimple(item);
        _poster.Icons.Show(item);
        _itemVaultCount.Show(current, maximum).Line.Value = CurrencyConverter.OutOf(current, maximum);
        // The room left goes to GetPayable: 70 if the ark holds 30 of 100. The state byte for
        // deposits precedes the one for withdrawals, so these two calls must keep their order.
        Offer(_depositGroup, _depositInput, InventoryManager.Instance.GetPayable(_itemId, maximum - current), packet.GetUInt8());
        Offer(_withdrawGroup, _withdrawInput, current, packet.GetUInt8());
        _resetsInputs = false;

        void Offer(Element group, NumberInput input, long most, byte state)
        {
            // A negative limit would give a range that ends below its start, so it becomes 0.
            most = Math.Max(0, most);
            input.SetRange(0, most);
            // On a plain refresh with a limit of 20, an entered 50 is cut to 20 and an entered 10
            // stays. After a selection or transfer, either becomes 0.
            if (_resetsInputs) input.Value = 0;
            else if (input.Value > most) input.Value = most;
            ArkButton.ApplyState(group, state);
        }
    }

    void Send(byte kind, long amount)
    {
        if (amount > 0) SendRequest(PacketCode.CASTLE_SIEGE_ARK_ITEM_TRANSACTION, packet => packet.AddUInt8(kind).AddUInt16(_itemId).AddInt64(amount));
    }
}
