using Talveria.Client.Map;

namespace Talveria.Client.Ui;

/// <summary>The row beside the map. It folds away to the right: at a click, and whenever the own character leaves a safe zone.</summary>
sealed class UIUpperButtons(Element row) : Panel
{
    /// <summary>For so many seconds after the row has folded by itself, a click in its place is still meant for it.</summary>
    const double REMEMBERED = 2;

    Button _hideButton = null!;

    /// <summary>Catches the clicks where the row has just been, so that they do not meet the ground.</summary>
    Button _gap = null!;
    double _foldedAt = double.NegativeInfinity;

    Row Buttons { get; set; } = null!;
    Button ShowButton { get; set; } = null!;

    protected override Element Layout() => new Row
    {
        Children =
        [
            Buttons = new Row
            {
                Gap = Theme.Gap,
                Children = [_hideButton = new Button(Icon.Right) { Kind = ButtonKind.Normal, Size = (18, 36), IconSize = 12, Clicked = OnClickHide }, row],
            },
            _gap = new Button(default(Caption)) { Alpha = 0, Clicked = () => Unfold(true) },
            ShowButton = new HudButton(Icon.Left, T("Show the buttons")) { Visible = false, Clicked = () => Unfold(true) },
        ],
    };

    protected override void OnCreate() => Listen(WorldManager.OnUpdateSafeZone, (isSafe, _) =>
    {
        if (!isSafe && Buttons.Visible)
        {
            _foldedAt = Game.Clock.RealNow;
            _gap.Size = (Buttons.Box.Width - ShowButton.Width, ShowButton.Height);
        }
        Unfold(isSafe);
    });

    protected override void OnLateUpdate()
    {
        // An arrow has nothing to fold while no button shows.
        _hideButton.Visible = row.Children.Count > 0;
        ShowButton.Visible = row.Children.Count > 0 && !Buttons.Visible;
        _gap.Visible = ShowButton.Visible && Game.Clock.RealNow - _foldedAt < REMEMBERED;
    }

    void OnClickHide() => Unfold(false);
    void Unfold(bool value) => Buttons.Visible = value;
}
