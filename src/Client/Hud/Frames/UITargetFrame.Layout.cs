/*
 * Builds the target's frame: an avatar, a column with the name, level and health, and a button for
 * the menu. The close button only clears ViewportManager.Target, and the frame hides when
 * UpdateTarget hears of it. FitName runs after the name or level has changed and sets the width of
 * the column from the measured head.
 */
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Hud;

partial class UITargetFrame
{
    /// <summary>
    /// It has to start hidden: UpdateTarget returns early while the target is still NO_TARGET, so
    /// it would not hide a visible frame.
    /// </summary>
    [InGameplayScene(Dock.Target)] static UITargetFrame Part() => new() { Visible = false };

    /// <summary>
    /// The column is at least 273 wide, and the head is measured with 480 of room. A head of 250.4
    /// leaves the column at 273, and one of 300.2 widens it to 301.
    /// </summary>
    const float USUAL_WIDTH = 273, MAX_WIDTH = 480;

    Column _lines = null!;
    Row _head = null!;
    Plate _avatar = null!;
    Picture _avatarImage = null!;
    Glyph _avatarGem = null!;
    Label _name = null!, _levelText = null!;
    Bar _power = null!;
    Button _buttonClose = null!;
    /// <summary>
    /// Its IsActive also records that the menu is open: OpenMenu sets it, the menu's closing clears
    /// it, and CloseMenu closes the overlay only while it is set.
    /// </summary>
    HudButton _menuButton = null!;

    protected override Element Layout() => new Row
    {
        Gap = 9,
        Children =
        [
            _avatar = new Plate
            {
                Size = (54, 54), Fill = Theme.Well, FillBottom = Theme.SlotLow, Shadow = Shadow.Small,
                Children =
                [
                    _avatarImage = new Picture { Size = (42, 42), Color = Theme.Bone },
                    _avatarGem = new Glyph(Icon.Lozenge, 15) { Place = Place.On(Corner.Bottom), Offset = new(0, 7) },
                ],
            },
            _lines = new Column
            {
                Width = USUAL_WIDTH, Gap = 3,
                Children =
                [
                    _head = new Row
                    {
                        Gap = Theme.Gap,
                        Children =
                        [
                            _name = new Label { Look = Look.Value.OnScene, Lines = 1, IsPlainText = true, Grow = 1 },
                            _levelText = new Label { Look = Look.Text.OnScene, Lines = 1 },
                            _buttonClose = new Button(Icon.Close)
                            {
                                Kind = ButtonKind.Normal, Size = (21, 21), IconSize = 12,
                                Clicked = static () => ViewportManager.Target = ViewportManager.NO_TARGET,
                            },
                        ],
                    },
                    _power = new Bar(BarFill.Health, 18),
                ],
            },
            _menuButton = new HudButton(Icon.More, T("Talk, trade or fight")) { Clicked = OpenMenu },
        ],
    };

    /// <summary>Widens the frame for a long name.</summary>
    void FitName() => _lines.Width = Math.Max(USUAL_WIDTH, MathF.Ceiling(_head.Measure(new(MAX_WIDTH, float.PositiveInfinity)).X));

    [Gallery]
    static void WithMenu(GameDriver driver)
    {
        // Needs another player in view, because First throws if it finds none.
        ViewportManager.Target = ViewportManager.UnitList.First(static unit => unit is WorldPlayer { IsMe: false }).ID;
        driver.Locate<UITargetFrame>().Click("_menuButton");
        driver.Step(0.3);
    }
}
