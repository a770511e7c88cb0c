using Talveria.Client.Ui;

namespace Talveria.Client.Social;

/// <summary>Another player waits for a yes or no. A new question replaces the one shown; one whose time is up closes unanswered.</summary>
public abstract class TimedQuestion(UIWindow window) : Panel
{
    /// <summary>How the server's packets of a request begin: somebody asks, or has said no to the own request.</summary>
    protected const byte ASKS = 0, DECLINED = 1;

    const byte REFUSED = 0, ACCEPTED = 1;

    /// <summary>Sends the answer; null once the question is answered or its time is up.</summary>
    Action<byte>? _answer;

    Stage _stage = null!;
    Picture _image = null!, _mirrored = null!;
    Label _requestText = null!, _timeText = null!;
    Button _cancelButton = null!, _acceptButton = null!;

    /// <summary>
    /// The window of a question. It lies beside the play and leaves the keys to whatever has them. It has no id, because a window with
    /// one keeps the player from walking.
    /// </summary>
    protected static UIWindow Frame(Func<UIWindow, Element> content) =>
        new("", content) { HasCloseButton = false, FocusOnShow = false, OpenClip = UIClip.iDuelWindow };

    /// <summary>What stands between the question and its buttons.</summary>
    protected virtual Element[] Details() => [];

    protected sealed override Element Layout() => new Column
    {
        Gap = Theme.Wide,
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
                Gap = Theme.Wide,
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

    /// <param name="answer">Is told 1 for yes or 0 for no, once at most.</param>
    protected void Display(Caption title, ItemArt picture, Color glow, Caption text, int seconds, Action<byte> answer)
    {
        _answer = answer;
        window.Title = title;
        _requestText.Caption = text;
        _stage.Glow = glow;
        _image.Sprite = _mirrored.Sprite = picture.Sprite;
        // A duel has two crossed swords.
        _mirrored.Visible = picture == ItemArt.Sword;
        window.Show();
        window.MarkFresh();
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
        // A window that closes refuses, unless the question is settled before.
        _answer = null;
        window.Hide();
    }
}
