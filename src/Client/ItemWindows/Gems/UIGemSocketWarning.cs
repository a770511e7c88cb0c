/*
 * Shows one question at a time about a gem that is about to leave its socket. AskToReplace and
 * AskToDestroy both go through Begin, which resets the whole dialog, and AskToDestroy then adds
 * the talisman if there is one. Ticking the talisman switches the dialog between lost and saved
 * through ShowFate, and confirming passes the state of that box to the caller.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>Asks before a gem is replaced or removed, and shows whether it is lost or saved by a talisman.</summary>
public sealed class UIGemSocketWarning(UIWindow window) : Panel
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T(539, "Warning"), static window => new UIGemSocketWarning(window)) { Kind = WindowKind.Dialog };

    Stage _stage = null!;
    UIItemSlot _gem = null!;
    Chip _fate = null!;
    Label _text = null!;
    Row _talisman = null!;
    CheckBox _talismanToggle = null!;
    Picture _talismanIcon = null!;
    Button _confirmButton = null!;
    /// <summary>
    /// The caller's answer to the current question. It is null once confirmed, so a second click
    /// does nothing.
    /// </summary>
    Action<bool>? _accept;

    public void AskToReplace(Item gem, Action accept) =>
        Begin(gem, T(3061, "The gem that is in this socket will be destroyed."), T(3062, "Replace"), _ => accept());

    /// <param name="talisman">The talisman that saves the gem. Null if the server offers none.</param>
    /// <param name="held">How many talismans the player has.</param>
    /// <param name="accept">Called with whether the talisman is used.</param>
    public void AskToDestroy(Item gem, Item? talisman, long held, Action<bool> accept)
    {
        // Must come first, because Begin hides the talisman row that is shown again below.
        Begin(gem, T(3053, "A gem breaks when it is taken out of its socket."), T(3051, "Take out"), accept);
        if (talisman is null) return;
        _talisman.Visible = true;
        // With none held, the row is visible but cannot be used, so the player sees that a
        // talisman would help and the gem still counts as lost.
        _talisman.SetState(isUsable: held > 0);
        _talismanToggle.Caption = T(3068, "Use a {0}", Item.GetNameSimple(talisman));
        _talismanIcon.SetItemIcon(talisman);
    }

    void Begin(Item gem, Caption text, Caption action, Action<bool> accept)
    {
        _accept = accept;
        _text.Caption = text;
        _confirmButton.Caption = action;
        _talisman.Visible = false;
        _gem.Assign(gem);
        // The box is cleared without relying on its Changed callback, so ShowFate is called
        // directly. Otherwise a tick from the last question could carry over.
        _talismanToggle.SetSilently(false);
        ShowFate(isSaved: false);
    }

    void ShowFate(bool isSaved)
    {
        // Set before the chip is shown, which takes its colour from the glow.
        _stage.Glow = isSaved ? Theme.Good : Theme.Bad;
        _gem.IsGrey = !isSaved;
        _fate.Show(isSaved ? T("The gem is saved") : T("The gem is lost"), _stage.Glow, isSaved ? Icon.Check : Icon.Warn);
        _confirmButton.Kind = isSaved ? ButtonKind.Primary : ButtonKind.Danger;
    }

    void HandleClickConfirm()
    {
        // Taken out and cleared before the call, so that a callback which asks a new question here
        // does not have it wiped.
        var accept = _accept;
        _accept = null;
        window.Hide();
        accept?.Invoke(_talismanToggle.Value);
    }

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Children =
        [
            _stage = new Stage(_gem = new UIItemSlot(84), _fate = new Chip()) { Height = 156 },
            _text = new Label { TextAlign = Align.Centre },
            _talisman = new Row
            {
                Spread = Spread.Centre, Children = [_talismanToggle = new CheckBox { LeadingElement = _talismanIcon = new Picture(), Changed = ShowFate }],
            },
            Footer.ForDialog(window, _confirmButton = new Button(Phrase.Accept) { Clicked = HandleClickConfirm }),
        ],
    };
}
