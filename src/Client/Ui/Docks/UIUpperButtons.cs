using Talveria.Client.Map;

namespace Talveria.Client.Ui;

/// <summary>The row of buttons beside the map. A click collapses or expands it, and so does leaving or entering a safe zone.</summary>
sealed class UIUpperButtons(Element row) : Panel
{
    /// <summary>Seconds after the row has collapsed by itself in which a click there opens it again.</summary>
    const double LATE_CLICKS = 2;

    Button _hideButton = null!;

    /// <summary>Covers the place of the collapsed row, so that late clicks do not hit the ground.</summary>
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
            _gap = new Button(default(Caption)) { Alpha = 0, Clicked = () => SetExpanded(true) },
            ShowButton = new HudButton(Icon.Left, T("Show the buttons")) { Visible = false, Clicked = () => SetExpanded(true) },
        ],
    };

    protected override void OnCreate() => Listen(WorldManager.OnUpdateSafeZone, (isSafe, _) =>
    {
        if (!isSafe && Buttons.Visible)
        {
            _foldedAt = Game.Clock.RealNow;
            _gap.Size = (Buttons.Box.Width - ShowButton.Width, ShowButton.Height);
        }
        SetExpanded(isSafe);
    });

    protected override void OnLateUpdate()
    {
        // Without a visible button there is nothing to collapse.
        _hideButton.Visible = row.Children.Count > 0;
        ShowButton.Visible = row.Children.Count > 0 && !Buttons.Visible;
        _gap.Visible = ShowButton.Visible && Game.Clock.RealNow - _foldedAt < LATE_CLICKS;
    }

    void OnClickHide() => SetExpanded(false);
    void SetExpanded(bool value) => Buttons.Visible = value;
}
