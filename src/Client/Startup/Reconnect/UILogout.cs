using Talveria.Client.Ui;

namespace Talveria.Client.Startup;

/// <summary>Shows the countdown of a logout. Closing the window cancels the logout.</summary>
public sealed class UILogout : UIWindow
{
    [InGameplayScene(Dock.Windows)]
    static UILogout Window()
    {
        var logout = new Logout();
        return new(logout) { With = [logout] };
    }

    [InGameplayScene(Dock.Scene)] static MenuTile CharacterList() => Tile(MenuEntry.CharacterList, LogoutKind.CharacterSelect);
    [InGameplayScene(Dock.Scene)] static MenuTile ChangeAccount() => Tile(MenuEntry.ChangeAccount, LogoutKind.Login);
    [InGameplayScene(Dock.Scene)]
    static MenuTile Quit() => new(MenuEntry.Quit, static () =>
    {
        // A host's guests lose their game too. For everyone else, the countdown is warning enough.
        if (AppHelper.HostsOthers()) PopUp.Show(UIExitButton.Question(Ask));
        else Ask();

        static void Ask() => Channels.RequestLogout.Invoke(LogoutKind.Quit);
    });

    static MenuTile Tile(MenuEntry entry, LogoutKind kind) => new(entry, () => Channels.RequestLogout.Invoke(kind));

    readonly Logout _logout;
    Label _text = null!;
    Button _cancelButton = null!;
    Routine? _countdown;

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
        Listen(_logout.OnRequest, CloseAll);
        Listen(Game.OnBeforeQuit, CloseAll);
        Listen(_logout.OnCountdown, ShowCountdown);
        Listen(OnStateChangeEvent, isOpen =>
        {
            if (isOpen)
            {
                UIManager.Instance?.DisableInput();
                return;
            }
            _countdown?.Stop();
            UIManager.Instance?.EnableInput();
            _logout.Abandon();
        });

        // Some windows send their changes when they close, which must happen while the character is still in the world. Message boxes stay
        // open, because the player may not have read them yet.
        void CloseAll() => HideAll(static other => other.IsCloseOnEscape && other is not UIPopUp);
    }

    void ShowCountdown(Caption title, bool isClosable)
    {
        Title = title;
        IsCloseOnEscape = _cancelButton.Visible = isClosable;
        Show();
        _countdown?.Stop();
        _countdown = Every(0.25, () =>
        {
            _text.Text = _logout.SecondsText;
            if (_logout.IsOverdue) IsCloseOnEscape = _cancelButton.Visible = true;
            return true;
        });
    }
}
