namespace Talveria.Client.Ui;

partial class UIPopUp
{
    [Gallery]
    static UIPopUp Question() => Sample(new()
    {
        TypePopUp = PopUpType.FULL, Title = T("Destroy {0}?", "Ebbwind"), Content = T("It will be lost for good."),
        Accept = T("Destroy"), Cancel = T("Keep"), IsDanger = true,
    });

    [Gallery] static UIPopUp Error() => Sample(new() { TypePopUp = PopUpType.ERROR, Content = Phrase.NotAllowed });

    [Gallery]
    static UIPopUp Ticked() => Sample(new()
    {
        TypePopUp = PopUpType.CHECKBOX, Title = T(276, "Quit the game"), Content = T(2307, "Do you really want to leave the game?"),
        Accept = T("Quit"),
    });

    static UIPopUp Sample(PopUpData data)
    {
        PopUp.Show(data);
        return Game.Persistent.All<UIPopUp>()[^1];
    }

    const float WIDTH = 396;

    /// <summary>The maximum height of a message in units. Longer ones scroll.</summary>
    const float MAX_HEIGHT = 540;

    /// <summary>How far from the centre of the screen to place questions about something in the world.</summary>
    const float ASIDE = 420;

    readonly Label _content = new() { TextAlign = Align.Centre }, _issue = new() { TextAlign = Align.Centre, Color = Theme.Bad };
    readonly ScrollView _message = new() { MaxHeight = MAX_HEIGHT };
    readonly CheckBox _checkbox = new() { Align = Align.Centre };
    readonly Button _accept = new(Phrase.Accept) { Grow = 1 };
    readonly Button _cancel = new(Phrase.Cancel) { Grow = 1 };
    readonly Glyph _warning = new(Icon.Warn) { Color = Theme.Bad, Align = Align.Centre };
    Row _buttons = null!;

    /// <summary>Accepting is certain to fail now, so the button is disabled.</summary>
    bool _isBlocked;

    public UIPopUp() : base(title: "")
    {
        HasCloseButton = false;
        IsCloseOnEscape = true;
        Kind = WindowKind.Dialog;
        Width = WIDTH;
        Place = Place.On(Corner.Centre);
        Frame!.Padding = Theme.Margin;
        _message.Add(_content);
        _accept.Clicked = HandleClickAccept;
        _cancel.Clicked = HandleClickCancel;
        _checkbox.Changed = _ => _accept.Interactable = IsAcceptable;
    }

    protected override Element Content() => new Column
    {
        Gap = Theme.SectionGap,
        Children = [_warning, _message, _issue, _checkbox, _buttons = new Row { Gap = Theme.WideGap, Children = [_cancel, _accept] }],
    };

    void Fill(PopUpData data)
    {
        var isError = data.TypePopUp == PopUpType.ERROR;
        Title = data.Title.OrEmpty();
        _content.Caption = TextOr(data.Content, isError ? Phrase.Failed : default);
        _message.Visible = _content.Text != "";
        _message.ScrollToTop();
        _warning.Visible = isError;
        _checkbox.Visible = data.TypePopUp == PopUpType.CHECKBOX;
        _checkbox.SetSilently(false);
        _checkbox.Caption = TextOr(data.Checkbox, T("I understand"));
        // Boxes are pooled, so each type sets all buttons.
        _buttons.Visible = data.TypePopUp != PopUpType.CLEAN;
        _cancel.Visible = data.TypePopUp is PopUpType.FULL or PopUpType.CHECKBOX;
        _accept.Caption = TextOr(data.Accept, _cancel.Visible ? Phrase.Accept : Phrase.OK);
        _cancel.Caption = TextOr(data.Cancel, Phrase.Cancel);
        ShowIssue();
        var harmless = _cancel.Visible ? ButtonKind.Primary : ButtonKind.Normal;
        _accept.Kind = data.IsDanger ? ButtonKind.Danger : harmless;
        var parent = data.Source?.GetAbove<UIWindow>();
        // The box is no wider than the window that it belongs to.
        Width = parent is { IsOpen: true } ? Math.Clamp(parent.Extent.X, WindowSize.Narrow.Width, WIDTH) : WIDTH;
        CentreOver(parent);
        // A question about something in the world must not cover the player's character, which may be fighting.
        if (parent is null && data.Source?.GetBelow<Collider>() is not null) Place = Place.On(Corner.Centre, ASIDE);
    }

    void ShowIssue()
    {
        (_issue.Caption, _isBlocked) = _data.FindIssue?.Invoke() ?? default;
        _issue.Visible = !_issue.Caption.IsEmpty;
        _accept.Interactable = IsAcceptable;
    }

    /// <summary>The text of the request, or the default if it has none.</summary>
    static Caption TextOr(Caption text, Caption defaultText) => text.OrEmpty() is { IsEmpty: false } known ? known : defaultText;

    protected override Routine Appear() => this.Open(0.12, y: 0, scale: 0.97f);

    protected override Routine? Disappear()
    {
        Visible = false;
        return null;
    }
}
