namespace Talveria.Client.Startup;

/// <summary>Says what the player is waiting for, and lets them give up. Quick answers never show it.</summary>
public sealed class WaitWindow : Composite
{
    const double PATIENCE = 0.3;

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
                Gap = Theme.Wide,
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
        _opening?.Stop();
        _row.Visible &= text is not null;
        if (text is not { } caption) return;
        _text.Caption = caption;
        if (!_row.Visible) _opening = Later(PATIENCE, () => _row.Open());
    }

    void Cancel()
    {
        Show(null);
        Channels.ClickCancelWait.Invoke();
    }
}
