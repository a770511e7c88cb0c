using Talveria.Client.Ui;

namespace Talveria.Client.Startup;

/// <summary>The base of the screens for selecting and creating characters: their layout, logout and disconnects.</summary>
public abstract class CharacterScreen : Panel
{
    bool _isLoggingOut;

    /// <summary>Whether another scene is loading. No more requests are sent then.</summary>
    protected bool IsLeaving { get; private set; }

    protected override void OnCreate()
    {
        Listen(NetworkManager.OnDisconnect, HandleDisconnect);
        // After a logout the server closes the connection, which is no error.
        On(PacketCode.LOGOUT, _ => _isLoggingOut = true);
        // The connection may have been lost during the scene change.
        if (!NetworkManager.IsConnected) HandleDisconnect();
    }

    void HandleDisconnect()
    {
        if (!_isLoggingOut) PopUp.ShowError(Reconnect.ConnectionLost);
        Leave(SceneID.Login);
    }

    /// <summary>Requests the screen's data, repeatedly until it arrives.</summary>
    protected void Fetch(ushort code)
    {
        var isAnswered = false;
        On(code, _ => isAnswered = true);
        Every(Request.TIMEOUT, () =>
        {
            if (!isAnswered) SendRequest(code);
            return !isAnswered;
        });
    }

    protected void Leave(SceneID scene)
    {
        IsLeaving = true;
        SceneLoader.LoadScene(scene);
    }

    protected void ChangeAccount() => Confirm(T(1576, "Do you want to log in with another account?"), () =>
    {
        _isLoggingOut = true;
        Sender.SendLogout((byte)LogoutKind.Login);
        Leave(SceneID.Login);
    }, acceptText: T("Change account"));

    /// <summary>Places a frame on either side of the character, and texts and buttons below it.</summary>
    protected static Stack AroundFigure(WindowFrame left, WindowFrame right, Column below)
    {
        left.Size = right.Size = (432, 984);
        left.Place = Place.On(Corner.TopLeft, 48, 48);
        right.Place = Place.On(Corner.TopRight, 48, 48);
        below.Width = 720;
        below.AlignChildren = Align.Centre;
        below.Place = Place.On(Corner.Bottom, 0, 60);
        var shade = new Shade(Theme.Shade.Transparent(), Theme.Shade.Fade(.62f)) { Height = 330, Place = Place.Along(Corner.Bottom) };
        return new() { Children = [shade, left, right, below] };
    }

    /// <summary>A row with a label and a value.</summary>
    protected static Row Line(Caption name, Label value) =>
        new() { Height = 36, Spread = Spread.Between, Children = [new Label(name) { Look = Look.Quiet }, value] };
}
