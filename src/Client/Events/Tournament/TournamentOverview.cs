/*
 * Shows a tournament's state, note and bracket picture, and gives the bracket a frame in which it
 * can be zoomed and dragged. The page's Fill reads one answer packet and hands the picture's
 * address to BracketView.Show, which loads the image, crops it in the background and passes it to
 * Take. The latest address in _url ties a load to its request, so that late results are dropped.
 * Zooming and dragging both end in Shift, which keeps the offset within bounds before
 * DrawBackground paints with it.
 */
using System.Numerics;
using SkiaSharp;
using Talveria.Client.Ui;

namespace Talveria.Client.Events;

/// <summary>The state of the tournament, and its bracket as an image from the server.</summary>
public sealed class TournamentOverview() : TournamentPage(PacketCode.TOURNAMENT_INFORMATION_TAB)
{
    Chip _state = null!;
    Label _stateText = null!, _noteText = null!;
    BracketView _bracket = null!;
    Element _zoom = null!, _bracketDisclaimer = null!, _bracketsOffDisclaimer = null!;
    Button _linkButton = null!;

    protected override void Fill(InPacket packet)
    {
        // Each read moves the packet on, so all fields are read here in order, including those
        // that the current state does not show.
        var state = (TournamentState)packet.GetUInt8();
        var status = TournamentStatus.Read(packet);
        var timeLabel = packet.GetString();
        var seconds = packet.GetInt64();
        var note = packet.GetString();
        var picture = packet.GetString();
        var link = packet.GetString();
        var isRunning = state == TournamentState.InProgress;

        _state.Show(status.Headline, DatabaseManager.GetColor(status.ColorID), isRunning ? Icon.Play : Icon.Trophy);
        // The callback turns the seconds left into the label's text. During the matches it ignores
        // them and returns a fixed sentence; otherwise a blank time label gives an empty text.
        _stateText.CountDown(new(seconds), left => isRunning
            ? T(2685, "The bracket is drawn anew after each match.")
            : TournamentStatus.RemainingText(timeLabel, left));
        ShowText(_noteText, isRunning || string.IsNullOrWhiteSpace(note) ? "" : T(2601, "Note: {0}", note));
        _bracket.Show(picture);
        // The zoom buttons appear as soon as there is an address, even before the image has
        // arrived. A level chosen during loading is kept in _size and applies once the image is
        // there.
        _zoom.Visible = picture != "";
        // This compares by the order of the enum: PreRegister and Register are the states that
        // match.
        _bracketsOffDisclaimer.Visible = state <= TournamentState.Register;
        _bracketDisclaimer.Visible = state == TournamentState.Selection;
        _linkButton.Interactable = link != "";
        _linkButton.Clicked = () => AppHelper.OpenURL(link);
    }

    /// <summary>A button above the bracket. Each of several quick clicks zooms, but only the first opens the link.</summary>
    static Button ToolButton(Icon icon, Caption hint, Action? zoom = null) => new(icon)
    {
        Kind = ButtonKind.Normal, Size = (36, 36), Name = $"{icon}",
        AllowsRapidClicks = zoom is not null, Clicked = zoom, With = [new UIToolTip(hint)],
    };

    /// <summary>
    /// The zoom buttons are built before _bracket is assigned. Their lambdas read the field only
    /// when clicked, so this order does no harm.
    /// </summary>
    protected override Element Content() => new Column
    {
        Gap = Theme.WideGap,
        Children =
        [
            new Row
            {
                Gap = Theme.Gap,
                Children =
                [
                    _state = new Chip(),
                    _stateText = new Label { Look = Look.Quiet, Grow = 1, Lines = 2 },
                    _zoom = new Row
                    {
                        Gap = Theme.Gap,
                        Children =
                        [
                            ToolButton(Icon.Minus, T("Smaller"), () => _bracket.Zoom(-1)),
                            ToolButton(Icon.Plus, T("Larger"), () => _bracket.Zoom(1)),
                        ],
                    },
                    _linkButton = ToolButton(Icon.OpenLink, T("Open in the browser")),
                ],
            },
            _noteText = new Label(),
            _bracketsOffDisclaimer = new Remark(Icon.Bracket, T("The bracket is drawn when registration has closed.")) { Color = Theme.Bad },
            _bracketDisclaimer = new Remark(Icon.Dice, T("The lots are being drawn; the bracket may still change.")) { Color = Theme.Bad },
            _bracket = new BracketView { Grow = 1 },
        ],
    };
}

/// <summary>An image from the web that is never cached. It can be zoomed, and dragged while it is larger than its frame.</summary>
public sealed class BracketView : Card, IPointerDrag, IPointerWheel
{
    /// <summary>Zoom levels, in twentieths of the image's own size.</summary>
    const int MIN_SIZE = 10, DEFAULT_SIZE = 15, FULL_SIZE = 20;

    /// <summary>The transparent rows to leave below the bracket.</summary>
    const int GAP = 8;

    readonly Spinner _spinner = new() { Place = Place.On(Corner.Centre) };
    readonly Glyph _icon = new(Icon.Bracket, 96) { Color = Theme.SlotIcon, Place = Place.On(Corner.Centre) };
    readonly Label _failure = new(T("The bracket cannot be loaded right now.")) { Look = Look.Quiet, Place = Place.On(Corner.Bottom, 0, Theme.Margin) };
    /// <summary>
    /// The address of the latest Show call, with its random suffix, or empty if there is no
    /// picture.
    /// </summary>
    string _url = "";
    int _size = DEFAULT_SIZE;
    /// <summary>
    /// The offset of the image's centre from the frame's centre, in the units of Box.
    /// </summary>
    Vector2 _shift;

    public BracketView() => Children = [_icon, _failure, _spinner];

    public Sprite? Sprite { get; private set => Change(ref field, value); }
    public float ZoomFactor => (float)_size / FULL_SIZE;

    protected override bool Clips => true;

    public void Show(string address)
    {
        // The random number makes the address differ from earlier ones, so that a cache keyed by
        // address does not answer with an old bracket. It also lets Take tell apart two loads of
        // the same picture.
        var url = address == "" ? "" : $"{address}?v={Random.Shared.Next(int.MinValue, int.MaxValue)}";
        _url = url;
        Sprite = null;
        _size = DEFAULT_SIZE;
        _shift = default;
        _spinner.Visible = url != "";
        _icon.Visible = url == "";
        _failure.Visible = false;
        if (url == "") return;
        WebPictures.Load(url, sprite =>
        {
            // Each address is used for one load only, so a kept entry would just take up memory.
            WebPictures.Forget(url);
            if (sprite is null) Take(url, null);
            else Game.When(Background.Run(() => CropTexture(sprite, GAP)), cropped => Take(url, cropped));
        });
    }

    void Take(string url, Sprite? sprite)
    {
        // Loading and cropping take time. Meanwhile the view may have been destroyed, or Show may
        // have been called for another picture, whose image must not be replaced by this one.
        if (IsDestroyed || url != _url) return;
        Sprite = sprite;
        _spinner.Visible = false;
        _icon.Visible = sprite is null;
        _failure.Visible = sprite is null;
    }

    /// <summary>Crops an image below its lowest visible pixel, except for a gap, and makes pure magenta transparent.</summary>
    public static Sprite CropTexture(Sprite sprite, int gap)
    {
        const uint MAGENTA = 0xFFFF00FF;

        using var source = SKBitmap.FromImage(sprite.Image);
        var pixels = source.Pixels;
        // Pixels are stored row by row from the top. With a width of 100 and a last visible pixel
        // at 250, which is in the third row, the next step gives (250 + 100) / 100 = 3 rows.
        var lastPixel = Array.FindLastIndex(pixels, static pixel => pixel.Alpha > 0);
        // In an empty image lastPixel is -1, which gives 0 rows.
        var rows = (lastPixel + source.Width) / source.Width;
        // New entries are fully transparent, so the gap and the skipped magenta pixels need no
        // writing. With 3 rows and a gap of 8, the result is 11 rows high.
        var kept = new SKColor[(rows + gap) * source.Width];
        for (var i = 0; i < rows * source.Width; i++)
            if (pixels[i] != MAGENTA) kept[i] = pixels[i];
        using var cropped = new SKBitmap(source.Width, rows + gap) { Pixels = kept };
        return new(SKImage.FromBitmap(cropped));
    }

    public void Zoom(int steps)
    {
        // One step is a twentieth of the image's own size. From the default 15, which is 75 %, the
        // limits are 50 % and 100 %.
        _size = Math.Clamp(_size + steps, MIN_SIZE, FULL_SIZE);
        // A smaller image allows less offset, so the old one is clamped again. This also redraws.
        Shift(default);
    }

    Vector2 Drawn => Sprite is null ? default : new Vector2(Sprite.Width, Sprite.Height) * ZoomFactor;

    void Shift(Vector2 by)
    {
        // The image may move by half of what exceeds the frame. At 750 wide in a frame of 600,
        // that is 75 to either side. An image that fits gets 0 and stays centred.
        var most = Vector2.Max(default, Drawn - new Vector2(Box.Width, Box.Height)) / 2;
        _shift = Vector2.Clamp(_shift + by, -most, most);
        Redraw();
    }

    protected override void DrawBackground(Painter painter)
    {
        painter.Fill(Box, Theme.Well, Theme.Dusk, Theme.Corner);
        if (Sprite is null) return;
        // The clip is undone at the end, or it would also cut off whatever is painted next on this
        // canvas.
        var saved = painter.Canvas.Save();
        painter.ClipTo(Box, Theme.Corner);
        var corner = new Vector2(Box.MidX, Box.MidY) + _shift - Drawn / 2;
        painter.Sprite(Sprite, SKRect.Create(corner.X, corner.Y, Drawn.X, Drawn.Y), Color.White);
        painter.Canvas.RestoreToCount(saved);
    }

    bool IPointerDrag.OnBeginDrag(PointerEvent e) => Sprite is not null && e.Button == MouseButton.Left;
    void IPointerDrag.OnDrag(PointerEvent e) => Shift(e.Move / Screen.Scale);
    void IPointerDrag.OnEndDrag(PointerEvent e) { }
    /// <summary>
    /// Only the direction counts, so one wheel event is one zoom step, however far the wheel
    /// turned.
    /// </summary>
    void IPointerWheel.OnWheel(PointerEvent e) => Zoom(Math.Sign(e.Wheel));
}
