using Talveria.Client.Map;

namespace Talveria.Client.Ui;

/// <summary>The row beside the map. It folds away to the right: at a click, and whenever the own character leaves a safe zone.</summary>
sealed class UIUpperButtons(Element row) : Panel
{
    Button _hideButton = null!;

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
            ShowButton = new HudButton(Icon.Left, T("Show the buttons")) { Visible = false, Clicked = () => Unfold(true) },
        ],
    };

    protected override void OnCreate() => Listen(WorldManager.OnUpdateSafeZone, (isSafe, _) => Unfold(isSafe));

    // An arrow has nothing to fold while no button shows.
    protected override void OnLateUpdate() =>
        (_hideButton.Visible, ShowButton.Visible) = (row.Children.Count > 0, row.Children.Count > 0 && !Buttons.Visible);

    void OnClickHide() => Unfold(false);
    void Unfold(bool value) => Buttons.Visible = value;
}
