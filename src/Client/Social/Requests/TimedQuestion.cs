using Talveria.Client.Ui;

namespace Talveria.Client.Social;

/// <summary>Asks the player to accept or refuse another player's request. A new request replaces the current one. A timeout sends no answer.</summary>
public abstract class TimedQuestion(UIWindow window) : Panel
{
    /// <summary>The first byte of a request packet: another player asks, or has refused the player's own request.</summary>
    protected const byte ASKS = 0, DECLINED = 1;

    const byte REFUSED = 0, ACCEPTED = 1;

    /// <summary>Sends the answer; null once the question is answered or its time is up.</summary>
    Action<byte>? _answer;

    Stage _stage = null!;
    Picture _image = null!, _mirrored = null!;
    Label _requestText = null!, _timeText = null!;
    Button _cancelButton = null!, _acceptButton = null!;

    /// <summary>
    /// Creates the window of a request. It must not interrupt the game, so it does not take the focus. It has no id either, because the
    /// character cannot walk while a window with an id is open.
    /// </summary>
    protected static UIWindow MakeWindow(Func<UIWindow, Element> content) =>
        new("", content) { HasCloseButton = false, FocusOnShow = false, OpenClip = UIClip.iDuelWindow };

    /// <summary>Elements between the question and the buttons.</summary>
    protected virtual Element[] Details() => [];

    protected sealed override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Children =
        [
            _stage = new Stage
            {
                Height = 102, Padding = Theme.Gap,
                Children =
                [
                    _mirrored = new Picture { Size = (84, 84), FlipX = true },
                    _image = new Picture { Size = (84, 84) },
                    new Row
                    {
                        Gap = Theme.Gap, Place = Place.On(Corner.TopRight, 3),
                        Children = [new Glyph(Icon.Hourglass, 15) { Color = Theme.Ash }, _timeText = new Label { Look = Look.Quiet, Lines = 1 }],
                    },
                ],
            },
            _requestText = new Label { TextAlign = Align.Centre, Lines = 4 },
            .. Details(),
            new Row
            {
                Gap = Theme.WideGap,
                Children =
                [
                    _cancelButton = new Button(T("Refuse")) { Grow = 1, Clicked = HandleClickCancel },
                    _acceptButton = new Button(Phrase.Accept) { Grow = 1, Kind = ButtonKind.Primary, Clicked = HandleClickAccept },
                ],
            },
        ],
    };

    protected override void OnCreate()
    {
        WhenClosed(window, HandleClickCancel);
        Listen(NetworkManager.OnDisconnect, Close);
    }

    /// <param name="answer">Called at most once, with 1 to accept or 0 to refuse.</param>
    protected void Display(Caption title, ItemArt picture, Color glow, Caption text, int seconds, Action<byte> answer)
    {
        _answer = answer;
        window.Title = title;
        _requestText.Caption = text;
        _stage.Glow = glow;
        _image.Sprite = _mirrored.Sprite = picture.Sprite;
        // The picture of a duel is two crossed swords.
        _mirrored.Visible = picture == ItemArt.Sword;
        window.Show();
        window.PreventMisclick();
        StopRoutines();
        Later(seconds, Close);
        _timeText.CountDown(new Timer(seconds), static left => $"{left}");
    }

    void HandleClickAccept() => Answer(ACCEPTED);
    void HandleClickCancel() => Answer(REFUSED);

    void Answer(byte result)
    {
        _answer?.Invoke(result);
        Close();
    }

    void Close()
    {
        // Cleared first, because closing the window refuses an open request.
        _answer = null;
        window.Hide();
    }
}
