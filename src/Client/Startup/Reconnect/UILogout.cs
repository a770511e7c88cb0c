using Talveria.Client.Ui;

namespace Talveria.Client.Startup;

/// <summary>Counts the seconds until the character has left the world. A player who closes the window stays.</summary>
public sealed class UILogout : UIWindow
{
    [Stands(Dock.Windows)]
    static UILogout Window()
    {
        var logout = new Logout();
        return new(logout) { With = [logout] };
    }

    [Stands(Dock.Scene)] static MenuTile CharacterList() => Tile(MenuEntry.CharacterList, LogoutKind.CharacterSelect);
    [Stands(Dock.Scene)] static MenuTile ChangeAccount() => Tile(MenuEntry.ChangeAccount, LogoutKind.Login);
    [Stands(Dock.Scene)]
    static MenuTile Quit() => new(MenuEntry.Quit, static () =>
    {
        // A player whom nobody else depends on needs no question: the countdown leaves time to think better of it.
        if (AppHelper.HostsOthers()) PopUp.Show(UIExitButton.Question(Ask));
        else Ask();

        static void Ask() => Channels.RequestLogout.Invoke(LogoutKind.Quit);
    });

    static MenuTile Tile(MenuEntry entry, LogoutKind kind) => new(entry, () => Channels.RequestLogout.Invoke(kind));

    readonly Logout _logout;
    Label _text = null!;
    Button _cancelButton = null!;
    Routine? _counting;

    public UILogout(Logout logout) : base("")
    {
        _logout = logout;
        Frame!.Width = 396;
        HasCloseButton = false;
        Order = Layers.PopUps;
        Place = Place.On(Corner.Centre);
    }

    protected override Element Content() => new Column
    {
        Gap = 18,
        AlignChildren = Align.Centre,
        Children = [_text = new Label { Look = Look.Large }, _cancelButton = new Button(T("Stay")) { Large = true, Clicked = Hide }],
    };

    protected override void OnCreate()
    {
        base.OnCreate();
        Listen(_logout.OnAsk, CloseAll);
        Listen(Game.OnFarewell, CloseAll);
        Listen(_logout.OnCountdown, ShowCountdown);
        Listen(OnStateChangeEvent, isOpen =>
        {
            if (isOpen)
            {
                UIManager.Instance?.DisableInput();
                return;
            }
            _counting?.Stop();
            UIManager.Instance?.EnableInput();
            _logout.Abandon();
        });

        // Some windows send what was set in them when they close, which must happen before the character is gone. Whatever the player could
        // not close stays, and so do message boxes, which may still have to be read.
        void CloseAll() => HideAll(static other => other.IsCloseOnEscape && other is not UIPopUp);
    }

    void ShowCountdown(Caption title, bool isClosable)
    {
        Title = title;
        IsCloseOnEscape = _cancelButton.Visible = isClosable;
        Show();
        _counting?.Stop();
        _counting = Every(0.25, () =>
        {
            _text.Text = _logout.SecondsText;
            if (_logout.IsForgotten) IsCloseOnEscape = _cancelButton.Visible = true;
            return true;
        });
    }
}
