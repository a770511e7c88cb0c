/*
 * Turns each signal on Channels.DisplayWaitWindow into a shown, changed or hidden row: a caption
 * opens it after a delay, null hides it, and the button hides it before raising
 * Channels.ClickCancelWait.
 */
namespace Talveria.Client.Startup;

/// <summary>Shows what the player is waiting for, with a button to cancel.</summary>
public sealed class WaitWindow : Composite
{
    /// <summary>Seconds before the window appears, so that quick answers never show it.</summary>
    const double DELAY = 0.3;

    Row _row = null!;
    Label _text = null!;
    Button _cancelButton = null!;
    Routine? _opening;

    protected override Element Layout() => new Canvas
    {
        Width = 396,
        Place = Place.OnScreen(Corner.Left, 150, 828),
        Children =
        [
            _row = new Row
            {
                Gap = Theme.WideGap,
                Visible = false,
                Children =
                [
                    new Spinner(24),
                    _text = new Label { Look = Look.Text.OnScene, Grow = 1 },
                    _cancelButton = new Button(Phrase.Cancel) { Clicked = Cancel },
                ],
            },
        ],
    };

    protected override void OnCreate() => Listen(Channels.DisplayWaitWindow, Show);

    void Show(Caption? text)
    {
        // A null must also stop an opening that is still pending, and a new caption restarts the
        // delay: captions at 0 s and 0.2 s open the row at 0.5 s.
        _opening?.Stop();
        // Only null changes the visibility here; a caption leaves an open row open.
        _row.Visible &= text is not null;
        if (text is not { } caption) return;
        _text.Caption = caption;
        if (!_row.Visible) _opening = Later(DELAY, () => _row.Open());
    }

    void Cancel()
    {
        // Hiding comes first, so a new wait text that a listener requests in response stays.
        Show(null);
        Channels.ClickCancelWait.Invoke();
    }
}
