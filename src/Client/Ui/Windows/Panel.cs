using Talveria.Client.Items;

namespace Talveria.Client.Ui;

/// <summary>The base class of the game's views, with helpers for packets, requests, events and questions. All of these end with the panel.</summary>
public abstract class Panel : Composite
{
    /// <summary>Seconds before the spinner appears, so that it does not flash up for quick answers.</summary>
    const double SPINNER_DELAY = 0.25;

    Veil? _veil;

    protected override bool IsBuiltLate => true;

    /// <summary>Handles the game server's packets with a code, even while hidden.</summary>
    protected void On(ushort code, Action<InPacket> handler) => Own(PacketReceiver.Listen(code, handler));

    /// <summary>Handles the connect server's packets with a code, even while hidden.</summary>
    protected void OnCSS(ushort code, Action<InPacket> handler) => Own(NetworkManagerCSS.Listen(code, handler));

    /// <summary>True during <see cref="RequestInBackground"/>, whose requests block no panel.</summary>
    static bool s_asksInBackground;

    /// <summary>Whether <see cref="RequestInBackground"/> has sent a request.</summary>
    static bool s_hasAskedInBackground;

    /// <summary>Sends a request to the game server. The panel is blocked until the answer arrives.</summary>
    /// <param name="answers">The codes that count as an answer; by default the request's own.</param>
    protected void SendRequest(ushort code, Action<OutPacket>? body = null, params ReadOnlySpan<ushort> answers)
    {
        if (s_asksInBackground)
        {
            s_hasAskedInBackground = true;
            OutPacket.Create(code, body).Send();
            return;
        }
        Node.GetAbove<UIWindow>()?.NoteRequest();
        Request.Send(this, ShowWaiting, OutPacket.Create(code, body), answers: answers);
    }

    /// <summary>The same as <see cref="SendRequest"/>, but for the connect server.</summary>
    protected void SendRequestCSS(ushort code, Action<OutPacket>? body = null, params ReadOnlySpan<ushort> answers) =>
        Request.SendCSS(this, ShowWaiting, OutPacket.Create(code, body), answers);

    /// <summary>Runs an action whenever a window opens.</summary>
    protected void WhenOpened(UIWindow window, Action act) => Listen(window.OnStateChangeEvent, isOpen => { if (isOpen) act(); });
    protected void WhenClosed(UIWindow window, Action act) => Listen(window.OnStateChangeEvent, isOpen => { if (!isOpen) act(); });

    /// <summary>
    /// Runs an action when the player's money or items change while the window is open, once for all changes of a frame. If the action sends
    /// requests, the next run is at least a second later, because money changes all the time during a hunt.
    /// </summary>
    protected void WhenFundsChange(UIWindow window, Action act)
    {
        const double MIN_INTERVAL = 1;

        Routine? next = null;
        var earliest = 0.0;
        Listen(InventoryManager.OnFundsChange, () =>
        {
            if (!window.IsOpen || next is { IsRunning: true }) return;
            next = Later(Math.Max(0, earliest - Game.Clock.Now), Act, evenHidden: true);
        });

        void Act()
        {
            if (window.IsOpen && RequestInBackground(act)) earliest = Game.Clock.Now + MIN_INTERVAL;
        }
    }

    /// <summary>Runs an action whose requests do not block the panel, because the player has not caused them. Returns whether it sent any.</summary>
    protected static bool RequestInBackground(Action act)
    {
        s_asksInBackground = true;
        s_hasAskedInBackground = false;
        try { act(); }
        finally { s_asksInBackground = false; }
        return s_hasAskedInBackground;
    }

    /// <summary>Applies a setting now and whenever it changes.</summary>
    protected void Follow(SettingId setting, int standard, Action<int> apply) => SettingsManager.Follow(this, setting, standard, apply);
    protected void Follow(SettingId setting, bool standard, Action<bool> apply) => SettingsManager.Follow(this, setting, standard, apply);

    /// <summary>
    /// Asks for confirmation. The action should capture the data that it needs, because the panel may show something else by then. The
    /// question closes with the panel. With <paramref name="isDanger"/> the accepting button is red.
    /// </summary>
    /// <param name="acceptText">The text of the accepting button.</param>
    /// <param name="findIssue">The reason why the player cannot accept right now, if any.</param>
    protected void Confirm(Caption text, Action accept, bool isDanger = false, Caption acceptText = default, Func<ConfirmationIssue>? findIssue = null) =>
        Confirm("", text, accept, isDanger, acceptText, findIssue);

    protected void Confirm(Caption title, Caption text, Action accept, bool isDanger = false, Caption acceptText = default, Func<ConfirmationIssue>? findIssue = null) =>
        Confirm(new PopUpData { Title = title, Content = text, Accept = acceptText, OnAccept = accept, IsDanger = isDanger, FindIssue = findIssue });

    /// <summary>Asks whether the player wants to pay a price. The question says so if the player cannot.</summary>
    protected void ConfirmPrice(Caption title, Caption text, Action accept, Caption acceptText, params (ushort Currency, long Amount)[] price) =>
        Confirm(title, text, accept, acceptText: acceptText, findIssue: () => CheckFunds(price));

    /// <summary>Asks whether the player wants an item. The question says so if the inventory is full.</summary>
    protected void ConfirmTaking(Caption title, Caption text, Item item, Action accept, Caption acceptText) =>
        Confirm(title, QuestionAbout(text, Item.GetItemNameWithColor(item)), accept, acceptText: acceptText, findIssue: () => CheckInventorySpace(item));

    /// <summary>Asks for confirmation, with custom texts on both buttons.</summary>
    protected void Confirm(Caption title, Caption text, Caption yes, Caption no, Action accept, bool isDanger = false, Func<ConfirmationIssue>? findIssue = null) =>
        Confirm(new PopUpData { Title = title, Content = text, Accept = yes, Cancel = no, OnAccept = accept, IsDanger = isDanger, FindIssue = findIssue });

    /// <summary>Asks before an action that cannot be undone. The player must tick a box to accept.</summary>
    protected void ConfirmWithCheckBox(Caption title, Caption text, Action accept, bool isDanger = false, Caption acceptText = default) =>
        Confirm(new PopUpData { TypePopUp = PopUpType.CHECKBOX, Title = title, Content = text, Accept = acceptText, OnAccept = accept, IsDanger = isDanger });

    /// <summary>Asks a question. It replaces the panel's previous question.</summary>
    protected void Confirm(PopUpData question) => PopUp.Ask(this, question);

    /// <summary>A question with an item's name and price below it.</summary>
    protected static string QuestionAbout(Caption question, string thing, string price = "")
    {
        var text = $"{question}<br><br><b>{thing}</b>";
        return price == "" ? text : $"{text}<br>{price}";
    }

    /// <summary>Too little money blocks the action. Missing items are only a warning, because the server may find them in another storage.</summary>
    protected static ConfirmationIssue CheckFunds(params (ushort Currency, long Amount)[] price)
    {
        if (!Array.TrueForAll(price, static part => InventoryManager.Instance.CanTryToPay(part.Currency, part.Amount))) return Phrase.CannotPay;
        var hasAll = Array.TrueForAll(price, static part => InventoryManager.Instance.HasEnoughCurrency(part.Currency, part.Amount));
        return hasAll ? default : ConfirmationIssue.Warning(Phrase.BagLacks);
    }

    /// <summary>A full inventory is only a warning, because the server may put the item elsewhere.</summary>
    protected static ConfirmationIssue CheckInventorySpace(Item item) => LootManager.HasRoomFor(item) ? default : ConfirmationIssue.Warning(Phrase.BagFull);

    protected static Caption CheckNotMoved(params IEnumerable<StorageItem> items) => items.All(static item => item.IsCurrent()) ? default : Phrase.Moved;

    /// <summary>Closes the open question without an answer, because its subject has changed.</summary>
    protected void WithdrawQuestion() => PopUp.WithdrawQuestion(this);

    /// <summary>Covers the panel with a spinner, which also prevents sending a request twice.</summary>
    protected virtual void ShowWaiting(bool isWaiting) => ShowWaiting(isWaiting, "");

    /// <param name="text">An explanation below the spinner.</param>
    protected void ShowWaiting(bool isWaiting, Caption text)
    {
        if (isWaiting)
        {
            _veil ??= Add(new Veil());
            // Cancels a click that has begun, because the answer may change a price before the button is released.
            CancelClick();
        }
        if (_veil is not null)
        {
            _veil.Text = text;
            _veil.Visible = isWaiting;
        }
    }

    sealed class Veil : Stack
    {
        readonly Spinner _spinner;
        readonly Label _text = new();
        readonly TooltipFrame _plate;

        public Veil()
        {
            TakesPointer = true;
            _spinner = Add(new Spinner { Place = Place.On(Corner.Centre) });
            _plate = Add(new TooltipFrame { Children = [_text], Place = Place.On(Corner.Centre, 0, 54) });
        }

        public Caption Text { set => _text.Caption = value; }

        protected override void OnEnable()
        {
            _spinner.Visible = _plate.Visible = false;
            Later(SPINNER_DELAY, ShowSpinner);
        }

        void ShowSpinner()
        {
            _spinner.Visible = true;
            _plate.Visible = _text.Text != "";
        }
    }
}
