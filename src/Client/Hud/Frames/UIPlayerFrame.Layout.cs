/*
 * Builds the elements of the player's frame and keeps them in fields, which the Show methods fill
 * with values. Layout places them by hand in a box of 936 × 81: the name and icons on top, two
 * pairs of bars below, and the level in a lozenge between the pairs. The fields are set while
 * Layout builds the tree, so it has to run before OnCreate, which writes to them.
 */
using System.Numerics;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Hud;

partial class UIPlayerFrame
{
    /// <summary>The four bars, in the order of <see cref="UnitPower"/>.</summary>
    readonly Bar[] _power =
    [
        new(BarFill.Health, 24) { TakesPointer = true, Width = 438, Place = Place.At(0, 57) },
        new(BarFill.Mana, 24) { TakesPointer = true, Width = 438, Place = Place.At(498, 57) },
        new(BarFill.Shield, 9) { TakesPointer = true, Width = 438, Place = Place.At(0, 45), With = [new UIToolTip(default)] },
        new(BarFill.Stamina, 9) { TakesPointer = true, Width = 438, Place = Place.At(498, 45), With = [new UIToolTip(default)] },
    ];

    /// <summary>
    /// Created with the frame and only attached in Layout, so that ShowClass and ShowLevel can
    /// change their text later.
    /// </summary>
    readonly UIToolTip _classText = new(default), _levelText = new(default);
    Label _name = null!, _level = null!;
    Picture _avatar = null!;
    Glyph _pvpIcon = null!, _partyLeader = null!;
    HudButton _avatarButton = null!;
    UIPvPButton _pvpButton = null!;

    /// <summary>
    /// The numbers depend on each other: the left bars end at 438, the lozenge covers 441 to 495,
    /// and the right bars run from 498 to 936.
    /// </summary>
    protected override Element Layout() => new Stack
    {
        Size = (936, 81),
        Children =
        [
            new Row
            {
                Place = Place.At(0, 3),
                Gap = 9,
                Children =
                [
                    _name = new Label { Look = Look.Title.OnScene, Lines = 1, IsPlainText = true },
                    _avatar = new Picture { Size = (24, 24), Color = Theme.Bone, With = [_classText] },
                    _pvpIcon = new Glyph(Icon.Sword, 18) { Color = Theme.Threat },
                    _partyLeader = new Glyph(Icon.Crown, 18) { Color = Theme.Gold },
                ],
            },
            _avatarButton = new HudButton(Icon.People, T("My party")) { Place = Place.At(360, 0), Clicked = OpenMenu },
            _pvpButton = new UIPvPButton { Place = Place.At(402, 0) },
            .. _power,
            new Lozenge
            {
                Place = Place.At(441, 35),
                With = [_levelText],
                Children = [_level = new Label { Place = Place.On(Corner.Centre), Look = Look.Strong.OnScene, Lines = 1 }],
            },
        ],
    };

    /// <summary>The background of the level, between the bars.</summary>
    sealed class Lozenge : Stack
    {
        const float SIZE = 54;

        public Lozenge() => Size = (SIZE, SIZE);

        /// <summary>
        /// Draw goes beyond the box, because the backing has a size of 57 in a box of 54. It is
        /// painted first, so that it lies under the second lozenge.
        /// </summary>
        protected override float DrawOverflow => 3;

        protected override void Draw(Painter painter)
        {
            var middle = new Vector2(Box.MidX, Box.MidY);
            painter.Lozenge(middle, SIZE + 3, Theme.Void.Fade(.85f));
            painter.Lozenge(middle, SIZE, Theme.SlateHigh, Theme.Ink, Theme.Amber, 1.5f);
        }
    }

    [Gallery] static Locator Sample(GameDriver driver) => driver.Command("hurt 20").Locate<UIPlayerFrame>();
}
