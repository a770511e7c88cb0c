using Talveria.Client.Ui;

namespace Talveria.Client.Startup;

/// <summary>Asks the player to type four digits from an image before a registration, or to continue mining.</summary>
/// <param name="isLogin">Whether the captcha comes from the connect server instead of the game server.</param>
public sealed class UICaptcha(UIWindow window, bool isLogin) : Panel
{
    public static readonly Caption Question = T(1756, "Are you there?");

    [InGameplayScene(Dock.Windows)] static UIWindow InWorld() => Window(isLogin: false);

    internal static UIWindow Window(bool isLogin) =>
        new(Question, window => new UICaptcha(window, isLogin)) { Name = "UICaptcha", Place = Place.On(Corner.Centre) };

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        Channels.RegisterCaptcha.Invoke(static () => { }, static () => { });
        return driver.Locate<UICaptcha>();
    }

    const int DIGITS = 4;

    // The size of the image in pixels: each digit has 3 by 5, with a margin of one.
    const int WIDTH = 17, HEIGHT = 7;

    // The server's results for the typed digits
    const byte RIGHT = 0, WRONG = 1, TOO_OFTEN = 2;

    Picture _image = null!;
    Label _digitsText = null!;
    Grid _keypad = null!;
    Button _clearButton = null!;
    Button _acceptButton = null!;

    string _digits = "";
    Action? _accept, _cancel;

    ushort AskCode => isLogin ? PacketCodeCSS.CAPTCHA : PacketCode.CAPTCHA;
    ushort ResultCode => isLogin ? PacketCodeCSS.CAPTCHA_RESULT : PacketCode.CAPTCHA_RESULT;

    protected override Element Layout() => new Column
    {
        Width = 360,
        Gap = 12,
        With = [.. Keys()],
        Children =
        [
            new Label(T("Please type the four digits.")) { TextAlign = Align.Centre },
            new Plate
            {
                Fill = Theme.Well,
                Border = Theme.Line,
                Padding = 12,
                Children = [_image = new Picture { Size = (289, 119), IsPixelArt = true, Color = Theme.Bone, Place = Place.On(Corner.Centre) }],
            },
            _digitsText = new Label { Look = Look.BossName, TextAlign = Align.Centre, Height = 36 },
            _keypad = new Grid { Columns = 5, Gap = 6 },
            new Row
            {
                Gap = 12,
                Children =
                [
                    _clearButton = new Button(T("Clear")) { Large = true, Look = Look.Value, Clicked = () => Type(null) },
                    _acceptButton = new Button(Phrase.Accept) { Kind = ButtonKind.Primary, Large = true, Grow = 1, Clicked = Send },
                ],
            },
        ],
    };

    protected override void OnCreate()
    {
        Listen(Channels.RegisterCaptcha, Open);
        WhenClosed(window, () => End(_cancel));
        Listen(isLogin ? NetworkManagerCSS.OnDisconnect : NetworkManager.OnDisconnect, HandleDisconnect);
        if (isLogin)
        {
            OnCSS(AskCode, HandleCaptcha);
            OnCSS(ResultCode, HandleResult);
        }
        else
        {
            On(AskCode, HandleCaptcha);
            On(ResultCode, HandleResult);
        }
    }

    /// <summary>The keys for typing. They override the game's, where digits choose skills and Enter opens the chat.</summary>
    IEnumerable<UIKeyBind> Keys()
    {
        for (var digit = 0; digit < 10; digit++)
        {
            var typed = digit;
            yield return Bind((Key)((int)Key.D0 + digit), () => Type(typed));
            yield return Bind((Key)((int)Key.Pad0 + digit), () => Type(typed));
        }
        yield return Bind(Key.Delete, () => Type(null));
        yield return Bind(Key.Backspace, () => Type(null));
        yield return Bind(Key.Enter, Send);

        static UIKeyBind Bind(Key key, Action struck) => new(key) { OverridesOthers = true, Pressed = struck };
    }

    void Open(Action accept, Action cancel)
    {
        // Otherwise a text field could receive the digits.
        Focus.Set(null);
        window.Show();
        _accept = accept;
        _cancel = cancel;
        _image.Sprite = null;
        ShuffleKeys();
        Type(null);
        AskServer(AskCode);
    }

    /// <summary>Shuffles the keypad, so that bots cannot click fixed positions.</summary>
    void ShuffleKeys()
    {
        _keypad.DestroyChildren();
        var digits = Enumerable.Range(0, 10).ToArray();
        Game.Random.Shuffle(digits);
        foreach (var digit in digits)
            _keypad.Add(new Button($"{digit}") { Name = $"key{digit}", Large = true, AllowsRapidClicks = true, Clicked = () => Type(digit) });
    }

    /// <summary>Adds a digit, or clears them all with null.</summary>
    void Type(int? digit)
    {
        if (digit is null) _digits = "";
        else if (_digits.Length < DIGITS) _digits += digit;
        _digitsText.Text = string.Join(' ', _digits.PadRight(DIGITS, '·').ToCharArray());
        _acceptButton.Interactable = _digits.Length == DIGITS;
    }

    void Send()
    {
        // The Enter key still works during a request, and sending twice would count as two attempts.
        if (_digits.Length == DIGITS && !Request.IsWaiting(this)) AskServer(ResultCode, packet => packet.AddString(_digits));
    }

    void AskServer(ushort code, Action<OutPacket>? body = null)
    {
        if (isLogin) SendRequestCSS(code, body);
        else SendRequest(code, body);
    }

    void HandleCaptcha(InPacket packet)
    {
        var hasImage = packet.GetBool();
        if (hasImage) SetTexture(packet);
        // Without an image, the server says whether the player has already passed.
        else if (packet.GetBool()) End(_accept);
        else Refuse();
    }

    void HandleResult(InPacket packet)
    {
        Type(null);
        switch (packet.GetUInt8())
        {
            case RIGHT:
                End(_accept);
                break;
            case WRONG:
                PopUp.Show(Question, T(2202, "That was not right. Please try the new picture."));
                SetTexture(packet);
                break;
            case TOO_OFTEN:
                Refuse();
                break;
        }
    }

    /// <summary>Closes the window, because its image is not valid for the next connection.</summary>
    void HandleDisconnect()
    {
        if (!window.IsOpen) return;
        End(_cancel);
        // In the world, UIReconnect reports the lost connection.
        if (isLogin) PopUp.ShowError(LoginHandler.ConnectionLost);
    }

    void Refuse()
    {
        End(_cancel);
        PopUp.Show(Question, T(1757, "That was not right too many times. Please try again later."));
    }

    /// <summary>Closes the window and runs an action. The fields are cleared first, because closing the window calls this method again.</summary>
    void End(Action? action)
    {
        _accept = null;
        _cancel = null;
        window.Hide();
        action?.Invoke();
    }

    /// <summary>Draws the digits. The packet has a bit for each pixel, from the bottom row up.</summary>
    void SetTexture(InPacket packet)
    {
        var pixels = new byte[WIDTH * HEIGHT * 4];
        for (var digit = 0; digit < DIGITS; digit++)
            for (var bit = 0; bit < 15; bit++)
            {
                if (!packet.GetBool()) continue;
                var x = 1 + 4 * digit + bit % 3;
                var y = HEIGHT - 2 - bit / 3;
                pixels.AsSpan((y * WIDTH + x) * 4, 4).Fill(255);
            }
        _image.Sprite = Sprite.FromPixels(WIDTH, HEIGHT, pixels);
    }
}
