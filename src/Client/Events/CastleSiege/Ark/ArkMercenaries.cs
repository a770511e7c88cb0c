using Talveria.Client.Ui;

namespace Talveria.Client.Events;

/// <summary>The tab for hiring mercenaries for the next siege. The server sends the price for each quantity that the player enters.</summary>
public sealed class ArkMercenaries : ArkPage
{
    sealed record MercenaryItemData(uint Id, ushort MonsterId, string Name);

    Rows<MercenaryItemData> _kinds = null!;
    Poster _poster = null!;
    Progress _mercenaryCount = null!;
    Element _purchase = null!;
    ArkCosts _costs = null!;
    NumberInput _mercenaryInput = null!;
    Button _mercenaryButtonBuy = null!;
    uint _shownId;

    /// <summary>The quantity that the displayed price is for.</summary>
    long _quoted;

    /// <summary>The prices that are still awaited. Only the last one may correct the quantity, because the player may still be typing.</summary>
    readonly AwaitedAnswers _prices = new(Request.TIMEOUT);

    protected override Element Layout() => ListWithDetails(
        _kinds = new(EntryOf)
        {
            Gap = Theme.Gap, Key = static kind => kind.Id, Chosen = Select,
            Empty = new EmptyState(Icon.People, T("Nobody is for hire")),
        },
        _poster = new Poster(new("Mercenaries", Mood.Dusk, Skyline.Masts)) { Grow = 1, IsPortrait = true },
        _mercenaryCount = new Progress(T("Hired"), 12),
        new Footer(_costs = new(), _purchase = new Row
        {
            Gap = Theme.WideGap,
            Children =
            [
                _mercenaryInput = new NumberInput { FieldWidth = 60, Changed = RequestPrice, ValidityChanged = _ => UpdateBuyButton() },
                _mercenaryButtonBuy = new Button(Icon.Handshake, T("Hire")) { Kind = ButtonKind.Primary, Clicked = OnClickBuyMercenary },
            ],
        }));

    static ListEntry EntryOf(MercenaryItemData kind)
    {
        var portrait = new Slot(42) { BlocksPointer = false };
        portrait.Art.SetMonsterIcon(kind.MonsterId);
        return new(portrait, LanguageManager.GetText(LanguageFile.Monster, kind.MonsterId, kind.Name));
    }

    protected override void OnCreate()
    {
        OnInfo(PacketCode.CASTLE_SIEGE_ARK_MERCENARY_DATA, HandleMercenaryData);
        On(PacketCode.CASTLE_SIEGE_ARK_MERCENARY_TRANSACTION, packet =>
        {
            if (packet.GetSuccess() && _kinds.Selected is { } kind) Select(kind);
        });
        Listen(Request.OnUnanswered, asker => { if (asker == this || asker == _mercenaryInput) RestoreQuantity(); });
    }

    public override void ReadList(InPacket packet)
    {
        _kinds.Fill(packet.List(packet.GetUInt8(), static one => new MercenaryItemData(one.GetUInt32(), one.GetUInt16(), one.GetString())));
        _kinds.SelectCurrentOrFirst();
    }

    public override void Reset()
    {
        base.Reset();
        _prices.Clear();
        _kinds.Clear();
        // Clear keeps the selection, but the tab always opens on the first entry.
        _kinds.Select(null);
    }

    public override void Refresh()
    {
        if (_kinds.Selected is { } kind) AskPrice(kind, _mercenaryInput.Value);
    }

    void Select(MercenaryItemData kind)
    {
        _mercenaryInput.SetSilently(1);
        AskPrice(kind, 1);
    }

    void AskPrice(MercenaryItemData kind, long quantity)
    {
        _prices.Add();
        SendRequest(PacketCode.CASTLE_SIEGE_ARK_MERCENARY_DATA, packet => packet.AddUInt32(kind.Id).AddInt64(quantity));
    }

    /// <summary>Requests the price while the player types, without the panel's usual spinner, which would cancel a click on Hire.</summary>
    void RequestPrice(long quantity)
    {
        _prices.Add();
        Request.Send(_mercenaryInput, static _ => { }, OutPacket.Create(PacketCode.CASTLE_SIEGE_ARK_MERCENARY_DATA).AddUInt32(_shownId).AddInt64(quantity));
        UpdateBuyButton();
    }

    /// <summary>Restores the quantity that the displayed price is for.</summary>
    void RestoreQuantity()
    {
        _mercenaryInput.SetSilently(_quoted);
        UpdateBuyButton();
    }

    /// <summary>Enables hiring only while the displayed price is for the entered quantity.</summary>
    void UpdateBuyButton() => _mercenaryButtonBuy.Interactable = _mercenaryInput.IsValid && _mercenaryInput.Value == _quoted;

    void HandleMercenaryData(InPacket packet)
    {
        _prices.Take();
        _shownId = packet.GetUInt32();
        Describe(_poster, packet.GetUInt16(), packet.GetString());
        var current = packet.GetInt64();
        var maximum = packet.GetInt64();
        _quoted = packet.GetInt64();
        _mercenaryCount.Show(current, maximum).Line.Value = CurrencyConverter.OutOf(current, maximum);
        _costs.Show(ArkCosts.Read(packet));
        var state = packet.GetUInt8();
        ArkButton.ApplyState(_purchase, state == ArkButton.AVAILABLE && maximum <= current ? ArkButton.UNAVAILABLE : state);
        var most = Math.Max(1, maximum - current);
        _mercenaryInput.SetRange(1, most);
        // Setting Value requests its price. Otherwise the last awaited answer sets the quantity.
        if (_mercenaryInput.Value > most) _mercenaryInput.Value = most;
        else if (_prices.Count == 0 && _mercenaryInput.IsValid && _mercenaryInput.Value != _quoted) _mercenaryInput.SetSilently(_quoted);
        UpdateBuyButton();
    }

    void OnClickBuyMercenary() =>
        SendRequest(PacketCode.CASTLE_SIEGE_ARK_MERCENARY_TRANSACTION, packet => packet.AddUInt32(_shownId).AddInt64(_mercenaryInput.Value));
}
