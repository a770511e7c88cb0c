/*
 * Lets the player register for a tournament, leave it, or read about their own team, with one page
 * for each. Registration is steered by _state, which Fill takes from the server: it decides which
 * controls appear and what Register adds to its request. For a stake, the player's funds limit the
 * amount, and UpdateHeldAmount passes each change of them on to the input and the button. Leaving
 * asks for confirmation before it sends anything. All three pages rely on TournamentPage for the
 * tournament's id and for showing their contents.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Events;

/// <summary>Registers the player alone, with their own team, with a team that the server offers, or for a stake.</summary>
public sealed class TournamentRegistration() : TournamentPage(PacketCode.TOURNAMENT_REGISTER_TAB)
{
    Poster _poster = null!;
    Label _disclaimer = null!, _selectionText = null!, _registeredAmountText = null!, _heldAmountText = null!;
    Rows<TournamentPremadeModel> _premades = null!;
    Element _premadeGroup = null!, _currencyGroup = null!;
    NumberInput _amountInput = null!;
    Button _registerButton = null!;
    /// <summary>
    /// The kind of registration from the last answer. It is None until the first one, so a change
    /// of funds before that has no effect.
    /// </summary>
    RegisterStates _state = RegisterStates.None;

    /// <summary>The id of the selected team, or 0.</summary>
    uint _premadeTeamID;
    /// <summary>
    /// Valid only while _state is RegisterCurrency. Other answers leave the old value in place.
    /// </summary>
    ushort _currencyId;

    protected override void OnCreate()
    {
        // The base class registers the handler for the tab's own answer. Without this call the
        // page would stay empty.
        base.OnCreate();
        On(PacketCode.TOURNAMENT_REGISTER, HandleRegister);
        // Funds can change while the page is open, and the largest possible stake has to follow
        // them.
        Listen(InventoryManager.OnFundsChange, UpdateHeldAmount);
    }

    protected override void Fill(InPacket packet)
    {
        _state = (RegisterStates)packet.GetUInt8();
        _registerButton.Visible = packet.GetBool();
        var disclaimerKey = packet.GetInt32();
        // The page stays empty for None, the only state above RegisterDone.
        var hasContents = _state <= RegisterStates.RegisterDone;
        ShowText(_disclaimer, hasContents ? TournamentText.Of(disclaimerKey) : "");
        // The page is kept and reused, also for other tournaments, so a team chosen earlier must
        // not remain selected.
        _premadeTeamID = 0;
        _selectionText.Text = "";
        // This is the default, and it has to come before the two special cases below: a team must
        // be chosen first, and a stake starts at 0, which turns the button off again.
        _registerButton.Interactable = true;
        _premadeGroup.Visible = _state == RegisterStates.RegisterPremade;
        _currencyGroup.Visible = _state == RegisterStates.RegisterCurrency;
        _poster.Visible = hasContents;
        // The lower poster leaves more room for the list of teams.
        _poster.Height = _premadeGroup.Visible ? 114 : 198;
        _poster.Title = _state switch
        {
            RegisterStates.RegisterTeam => T("Enter your team"),
            RegisterStates.RegisterPremade => T("Choose your team"),
            RegisterStates.RegisterCurrency => T("Name your stake"),
            RegisterStates.RegisterDone => T("You are on the list"),
            _ => T("Put your name down"),
        };

        if (_premadeGroup.Visible)
        {
            _premades.Select(null);
            _premades.Fill(packet.List(packet.GetInt32(), TournamentPremadeModel.Read));
            // HandleOnSelectedPremade enables the button once a team is chosen, so the request
            // does not go out with id 0 for want of a choice.
            _registerButton.Interactable = false;
        }
        if (!_currencyGroup.Visible) return;
        // Only an answer for a stake continues with these fields. The id is stored first, because
        // Currency looks up the name with it.
        _currencyId = packet.GetUInt16();
        _registeredAmountText.Caption = StakedText(Currency, packet.GetInt64());
        ResetAmount();
    }

    string Currency => LanguageManager.GetText(LanguageFile.ItemName, _currencyId, "");

    internal static Caption StakedText(string currency, long amount) => T(2617, "{0} staked: {1}", currency, CurrencyConverter.ConvertToString(amount));

    void ResetAmount()
    {
        _amountInput.SetSilently(0);
        // Refreshes the button explicitly, so that the reset does not depend on the input
        // reporting its change.
        UpdateHeldAmount();
    }

    void UpdateHeldAmount()
    {
        // The event for changed funds arrives for every kind of registration, but only a stake has
        // a currency to look up.
        if (_state != RegisterStates.RegisterCurrency) return;
        var held = InventoryManager.Instance.GetCurrencyAmount(_currencyId);
        _heldAmountText.Caption = T(2618, "{0} you have: {1}", Currency, CurrencyConverter.ConvertToString(held));
        _amountInput.SetMaximum(held);
        // Comes after the new maximum, because the validity of the amount may depend on it.
        UpdateRegisterButtonState();
    }

    void UpdateRegisterButtonState()
    {
        // A stake of 0 is not enough, even if the input itself accepts it.
        if (_state == RegisterStates.RegisterCurrency) _registerButton.Interactable = _amountInput is { Value: > 0, IsValid: true };
    }

    void HandleOnSelectedPremade(TournamentPremadeModel team)
    {
        _premadeTeamID = team.Id;
        // The player may try a locked team too: the server explains the refusal. With id 0, it is only a placeholder.
        _registerButton.Interactable = !team.IsLock || team.Id != 0;
        _selectionText.Caption = team.IsLock ? T(2655, "{0} takes nobody on.", team.Name.ToSafeName()) : T(2654, "You will fight for {0}.", team.Name.ToSafeName());
    }

    /// <summary>
    /// The request holds the tournament's id and the kind of registration. At most one more field
    /// follows: the amount for a stake, or the team's id for an offered team.
    /// </summary>
    void Register() => SendRequest(PacketCode.TOURNAMENT_REGISTER, packet =>
    {
        packet.AddUInt32(TournamentID).AddUInt8((byte)_state);
        if (_state == RegisterStates.RegisterCurrency) packet.AddInt64(_amountInput.Value);
        if (_state == RegisterStates.RegisterPremade) packet.AddUInt32(_premadeTeamID);
    });

    void HandleRegister(InPacket packet)
    {
        const byte REGISTERED = 0;

        // Results other than these two show no message. For a refusal the arguments are evaluated
        // from left to right, so the title is read before the text.
        var result = packet.GetUInt8();
        // A refusal has the ids of a title and a text.
        if (result == TournamentText.REFUSED) PopUp.Show(TextById(packet.GetInt32()), TextById(packet.GetInt32()));
        if (result == REGISTERED) PopUp.Show(Phrase.Notice, T(2687, "You are registered. Good luck!"));
        // Clears the amount after any answer, including a refusal, and reads the funds again.
        if (_state == RegisterStates.RegisterCurrency) ResetAmount();
    }

    /// <summary>
    /// A locked team has a dimmed name and a lock, but its tile stays clickable, because
    /// HandleOnSelectedPremade handles that case.
    /// </summary>
    static Tile TileOf(TournamentPremadeModel team) => new(new Row
    {
        Gap = Theme.WideGap,
        Children =
        [
            new Emblem(team.Icon),
            new Label(team.Name) { Look = Look.Name.In(team.IsLock ? Theme.Smoke : Theme.Bone), Lines = 1, IsPlainText = true, Grow = 1 },
            new Glyph(Icon.Lock, 18) { Visible = team.IsLock },
        ],
    })
    { Name = $"{team.Id}", Padding = (Theme.WideGap, 9) };

    protected override Element Content()
    {
        _premades = new(TileOf) { Columns = 2, Gap = Theme.Gap, Padding = 2, Key = static team => team.Id, Chosen = HandleOnSelectedPremade };
        // Both events are needed: a new maximum can change the validity while the value stays the
        // same.
        _amountInput = new()
        {
            FieldWidth = 168, Changed = _ => UpdateRegisterButtonState(), ValidityChanged = _ => UpdateRegisterButtonState(),
        };
        return new Column
        {
            Gap = Theme.WideGap,
            Children =
            [
                _poster = new Poster(new("Register", Mood.Noon, Skyline.Masts), new Item(UiTournaments.TROPHY)),
                _disclaimer = new Label(),
                new Stack
                {
                    Grow = 1,
                    Children =
                    [
                        _premadeGroup = new ScrollView { Children = [_premades] },
                        _currencyGroup = new Stage(
                            _registeredAmountText = new Label { Look = Look.Strong }, _amountInput, _heldAmountText = new Label { Look = Look.Quiet }),
                    ],
                },
                new Footer(
                    _selectionText = new Label { Look = Look.Quiet, Grow = 1 },
                    _registerButton = new Button(Icon.Pencil, T("Register")) { Kind = ButtonKind.Primary, Large = true, Clicked = Register }),
            ],
        };
    }
}

/// <summary>The page for leaving the tournament.</summary>
public sealed class TournamentLeave() : TournamentPage(null)
{
    const int DISCLAIMER = 506;

    Label _disclaimer = null!;
    Button _leaveButton = null!;

    protected override void OnCreate()
    {
        base.OnCreate();
        // With a null code the base class registers no handler and shows the contents at once, so
        // this is the only packet that the page handles itself.
        On(PacketCode.TOURNAMENT_UNREGISTER, static packet => TournamentText.Refusals.Show(packet));
    }

    /// <summary>Sets the text each time, because the language may have changed.</summary>
    protected override void OnEnable() => _disclaimer.Text = TournamentText.Of(DISCLAIMER);

    void Leave()
    {
        // The page may show another tournament by the time the player confirms.
        var id = TournamentID;
        // The request is sent only from OnAccept. Cancelling leaves the registration as it is.
        Confirm(new PopUpData
        {
            TypePopUp = PopUpType.CHECKBOX, Title = T(2620, "Leave the tournament"), Content = T(2609, "Do you really want to give up your place?"),
            Accept = T(608, Phrase.Accept), Cancel = T(609, Phrase.Cancel), IsDanger = true,
            OnAccept = () => SendRequest(PacketCode.TOURNAMENT_UNREGISTER, packet => packet.AddUInt32(id)),
        });
    }

    /// <summary>
    /// OnEnable writes to _disclaimer, so the label must have been created here by then.
    /// </summary>
    protected override Element Content() => new Column
    {
        Gap = Theme.WideGap,
        Children =
        [
            new Poster(new("Leave", Mood.Dusk, Skyline.Ribs)) { Grow = 1, Title = T("Strike your colours") },
            _disclaimer = new Label(),
            new Footer(_leaveButton = new Button(Icon.Exit, T("Leave")) { Kind = ButtonKind.Danger, Clicked = Leave }),
        ],
    };
}

/// <summary>Describes the player's team. The server's answer is empty, but the page waits for it like the others.</summary>
public sealed class TournamentOwnTeam() : TournamentPage(PacketCode.TOURNAMENT_CONFIGTEAM_TAB)
{
    /// <summary>
    /// Fill is not overridden, so the server's answer does no more than make these contents
    /// visible.
    /// </summary>
    protected override Element Content() => new Column
    {
        Gap = Theme.WideGap,
        Children =
        [
            new Poster(new("Team", Mood.Tide, Skyline.Hull)) { Grow = 1, Title = T("My team") },
            new Remark(Icon.People, T("Your team fights as it was registered. Click it in the list of teams to see who is in it.")),
        ],
    };
}
