using Talveria.Client.Items;

namespace Talveria.Client.Ui;

/// <summary>
/// The base of everything that the game shows, with the calls by which it hears, asks and acts. All that they begin ends with the panel.
/// </summary>
public abstract class Panel : Composite
{
    /// <summary>Seconds before a spinner shows, so that quick answers need none.</summary>
    const double PATIENCE = 0.25;

    Veil? _veil;

    protected override bool IsBuiltLate => true;

    /// <summary>Hears the game server's packets of a code, also while hidden.</summary>
    protected void On(ushort code, Action<InPacket> handler) => Own(PacketReceiver.Listen(code, handler));

    /// <summary>Hears the connect server's packets of a code, also while hidden.</summary>
    protected void OnCSS(ushort code, Action<InPacket> handler) => Own(NetworkManagerCSS.Listen(code, handler));

    /// <summary>Whether <see cref="AskAside"/> is running, whose requests block no panel.</summary>
    static bool s_asksAside;

    /// <summary>Whether there was such a request.</summary>
    static bool s_hasAskedAside;

    /// <summary>Sends a request to the game server. The panel waits, and shows that it does, until an answer comes.</summary>
    /// <param name="answers">The codes that count as an answer: by default the request's own.</param>
    protected void Ask(ushort code, Action<OutPacket>? body = null, params ReadOnlySpan<ushort> answers)
    {
        if (s_asksAside)
        {
            s_hasAskedAside = true;
            OutPacket.Create(code, body).Send();
            return;
        }
        Node.GetAbove<UIWindow>()?.NoteRequest();
        Request.Send(this, ShowWaiting, OutPacket.Create(code, body), answers: answers);
    }

    /// <summary>Sends a request to the connect server, and waits for the answer in the same way as <see cref="Ask"/>.</summary>
    protected void AskCSS(ushort code, Action<OutPacket>? body = null, params ReadOnlySpan<ushort> answers) =>
        Request.SendCSS(this, ShowWaiting, OutPacket.Create(code, body), answers);

    /// <summary>Acts whenever a window opens, or closes.</summary>
    protected void WhenOpened(UIWindow window, Action act) => Listen(window.OnStateChangeEvent, isOpen => { if (isOpen) act(); });
    protected void WhenClosed(UIWindow window, Action act) => Listen(window.OnStateChangeEvent, isOpen => { if (!isOpen) act(); });

    /// <summary>
    /// Acts when the player has more or less to pay with while the window is open, once for all changes of a frame. The action may ask the
    /// server again, which blocks nothing. After that it rests a second, because a hunt changes the means all the time.
    /// </summary>
    protected void WhenMeansChange(UIWindow window, Action act)
    {
        const double REST = 1;

        Routine? next = null;
        var restsUntil = 0.0;
        Listen(InventoryManager.OnMeansChange, () =>
        {
            if (!window.IsOpen || next is { IsRunning: true }) return;
            next = Later(Math.Max(0, restsUntil - Game.Clock.Now), Act, evenHidden: true);
        });

        void Act()
        {
            if (window.IsOpen && AskAside(act)) restsUntil = Game.Clock.Now + REST;
        }
    }

    /// <summary>
    /// Acts because of something that has happened elsewhere: whatever the panel asks meanwhile keeps nobody from using it. Tells whether it has
    /// asked for anything.
    /// </summary>
    protected static bool AskAside(Action act)
    {
        s_asksAside = true;
        s_hasAskedAside = false;
        try { act(); }
        finally { s_asksAside = false; }
        return s_hasAskedAside;
    }

    /// <summary>Applies a setting now and whenever it changes.</summary>
    protected void Follow(SettingId setting, int standard, Action<int> apply) => SettingsManager.Follow(this, setting, standard, apply);
    protected void Follow(SettingId setting, bool standard, Action<bool> apply) => SettingsManager.Follow(this, setting, standard, apply);

    /// <summary>
    /// Asks the player first. Let the action capture what it acts on, because the panel may show something else by then. The question closes
    /// with the panel. With <paramref name="isDanger"/> the button that accepts warns.
    /// </summary>
    /// <param name="deed">What the accepting button does, in a word.</param>
    /// <param name="hindrance">What speaks against accepting just now, if anything.</param>
    protected void Confirm(Caption text, Action accept, bool isDanger = false, Caption deed = default, Func<Hindrance>? hindrance = null) =>
        Confirm("", text, accept, isDanger, deed, hindrance);

    protected void Confirm(Caption title, Caption text, Action accept, bool isDanger = false, Caption deed = default, Func<Hindrance>? hindrance = null) =>
        Confirm(new PopUpData { Title = title, Content = text, Accept = deed, OnAccept = accept, IsDanger = isDanger, Hindrance = hindrance });

    /// <summary>Asks whether the player wants to pay a price. The question says so when the player cannot.</summary>
    protected void ConfirmPrice(Caption title, Caption text, Action accept, Caption deed, params (ushort Currency, long Amount)[] price) =>
        Confirm(title, text, accept, deed: deed, hindrance: () => WhyNotPaid(price));

    /// <summary>Asks whether the player wants an item. The question says so when the bag has no room for it.</summary>
    protected void ConfirmTaking(Caption title, Caption text, Item item, Action accept, Caption deed) =>
        Confirm(title, About(text, Item.GetItemNameWithColor(item)), accept, deed: deed, hindrance: () => WhyNotTaken(item));

    /// <summary>Asks the player first, with the caller's own words on both buttons.</summary>
    protected void Confirm(Caption title, Caption text, Caption yes, Caption no, Action accept, bool isDanger = false, Func<Hindrance>? hindrance = null) =>
        Confirm(new PopUpData { Title = title, Content = text, Accept = yes, Cancel = no, OnAccept = accept, IsDanger = isDanger, Hindrance = hindrance });

    /// <summary>Asks before something that cannot be undone: the player has to tick a box before accepting.</summary>
    protected void ConfirmByTick(Caption title, Caption text, Action accept, bool isDanger = false, Caption deed = default) =>
        Confirm(new PopUpData { TypePopUp = PopUpType.CHECKBOX, Title = title, Content = text, Accept = deed, OnAccept = accept, IsDanger = isDanger });

    /// <summary>Asks a question. A panel has one at a time, so this one replaces the last.</summary>
    protected void Confirm(PopUpData question) => PopUp.Ask(this, question);

    /// <summary>A question with the name of the thing below it, and its price.</summary>
    protected static string About(Caption question, string thing, string price = "")
    {
        var text = $"{question}<br><br><b>{thing}</b>";
        return price == "" ? text : $"{text}<br>{price}";
    }

    /// <summary>Too little of a currency hinders. A lack of anything else is only a warning: it may lie where only the server finds it.</summary>
    protected static Hindrance WhyNotPaid(params (ushort Currency, long Amount)[] price)
    {
        if (!Array.TrueForAll(price, static part => InventoryManager.Instance.MayPay(part.Currency, part.Amount))) return Phrase.CannotPay;
        var hasAll = Array.TrueForAll(price, static part => InventoryManager.Instance.HasEnoughCurrency(part.Currency, part.Amount));
        return hasAll ? default : Hindrance.Perhaps(Phrase.BagLacks);
    }

    /// <summary>A full bag is only a warning: the server may still find room, or another place for the item.</summary>
    protected static Hindrance WhyNotTaken(Item item) => LootManager.HasRoomFor(item) ? default : Hindrance.Perhaps(Phrase.BagFull);

    protected static Caption WhyNotThere(params IEnumerable<StorageItem> items) => items.All(static item => item.IsCurrent()) ? default : Phrase.Moved;

    /// <summary>Closes the open question without an answer, because what it was about has changed.</summary>
    protected void WithdrawQuestion() => PopUp.WithdrawQuestion(this);

    /// <summary>Lays a spinner over the panel, which also keeps a request from being sent twice.</summary>
    protected virtual void ShowWaiting(bool isWaiting) => ShowWaiting(isWaiting, "");

    /// <param name="text">Says under the spinner what takes its time.</param>
    protected void ShowWaiting(bool isWaiting, Caption text)
    {
        if (isWaiting)
        {
            _veil ??= Add(new Veil());
            // A button that is still held was pressed for what stood here before. The answer may bring another price before it is released.
            ForgetPress();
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
            Later(PATIENCE, ShowSpinner);
        }

        void ShowSpinner()
        {
            _spinner.Visible = true;
            _plate.Visible = _text.Text != "";
        }
    }
}
