/*
 * Shows the player's own name, class, level, PvP state and four power bars, and keeps them current
 * through events. OnCreate subscribes first and then calls the same Show methods once, so the
 * frame is filled without waiting for an event. Layout creates the labels and pictures that these
 * methods write to, so it must run before them. The _power array links the two halves of the
 * class: its order has to match UnitPower, whose value is the index.
 */
using System.Globalization;
using System.Numerics;
using Talveria.Client.Assets;
using Talveria.Client.Combat;
using Talveria.Client.Foundation;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Engine;

namespace Talveria.Client.Hud;

/// <summary>The own character over the action bar: name, class, level, and what it can still take and give.</summary>
sealed partial class UIPlayerFrame : Composite
{
    protected override void OnCreate()
    {
        Listen(CharacterManager.OnUpdateLevel, ShowLevel);
        Listen(UserManager.OnChangeClass, ShowClass);
        Listen(UserManager.OnUpdateName, (_, _) => ShowName());
        Listen(UserManager.OnChangeName, _ => ShowName());
        Listen(UserManager.OnUpdatePower, (power, _) => ShowPower(power, atOnce: false));
        Listen(Channels.SetPvP, value => _pvpIcon.Visible = value);

        ShowName();
        ShowClass(CharacterManager.ClassData);
        ShowLevel(CharacterManager.Level);
        // Walks the enum from Life to Stamina, which must be consecutive and have a bar each.
        // These first values are set at once, while later ones from events go through the bar's
        // Value.
        for (var power = UnitPower.Life; power <= UnitPower.Stamina; power++) ShowPower(power, atOnce: true);
        _pvpIcon.Visible = AttackManager.IsPVP;
    }

    void ShowName() => _name.Text = UserManager.Name;

    void ShowClass(CharacterClassData data)
    {
        // Empty class data leaves the avatar and its tooltip as they are.
        if (data == default) return;
        _avatar.SetCharacterIcon(data);
        _classText.Text = DatabaseManager.GetCharacterName(data);
    }

    void ShowLevel(int level)
    {
        // Until the server tells it, there is none.
        _level.Text = level < 0 ? "" : $"{level}";
        // Up to 999 the level keeps Look.Strong; from 1000, with a fourth digit, it takes
        // Look.Value.
        _level.Look = (level > 999 ? Look.Value : Look.Strong).OnScene;
        _levelText.Text = level < 0 ? default : (2770, level);
    }

    void ShowPower(UnitPower power, bool atOnce)
    {
        var bar = _power[(int)power];
        var value = UserManager.GetPowerPercent(power) / 100;
        if (atOnce) bar.SetAtOnce(value);
        else bar.Value = value;
        // The narrow bars have no room for numbers.
        if (power is UnitPower.Life or UnitPower.Mana)
            bar.Text = string.Create(CultureInfo.InvariantCulture, $"{UserManager.GetPower(power):N0} / {UserManager.GetPowerMax(power):N0}");
    }
}

partial class UIPlayerFrame
{
    /// <summary>In the order of <see cref="UnitPower"/>.</summary>
    readonly Bar[] _power =
    [
        new(BarFill.Health, 24) { TakesPointer = true, Width = 438, Place = Place.At(0, 57) },
        new(BarFill.Mana, 24) { TakesPointer = true, Width = 438, Place = Place.At(498, 57) },
        new(BarFill.Shield, 9) { TakesPointer = true, Width = 438, Place = Place.At(0, 45) },
        new(BarFill.Stamina, 9) { TakesPointer = true, Width = 438, Place = Place.At(498, 45) },
    ];

    /// <summary>
    /// Kept as fields because ShowClass and ShowLevel change their text after Layout has attached
    /// them.
    /// </summary>
    readonly UIToolTip _classText = new(default), _levelText = new(default);
    Label _name = null!, _level = null!;
    Picture _avatar = null!;
    Glyph _pvpIcon = null!;
    UIPvPButton _pvpButton = null!;

    /// <summary>
    /// The left bars end at 438 and the right ones start at 498. The lozenge, 54 wide at 441, ends
    /// at 495, which leaves 3 on either side. A change to one of these widths has to move the
    /// others.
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
                    _name = new Label { Look = Look.Title.OnScene, Lines = 1, Plain = true },
                    _avatar = new Picture { Size = (24, 24), Color = Theme.Bone, With = [_classText] },
                    _pvpIcon = new Glyph(Icon.Sword, 18) { Color = Theme.Threat },
                ],
            },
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

    /// <summary>The ground of the level, between the bars.</summary>
    sealed class Lozenge : Stack
    {
        const float SIZE = 54;

        public Lozenge() => Size = (SIZE, SIZE);

        /// <summary>
        /// Draw paints a lozenge of SIZE + 3 = 57 around a box of 54, so it needs room beyond the
        /// box.
        /// </summary>
        protected override float Reach => 3;

        protected override void Draw(Painter painter)
        {
            var middle = new Vector2(Box.MidX, Box.MidY);
            // Painted first, so that only its rim shows around the smaller one.
            painter.Lozenge(middle, SIZE + 3, Theme.Void.Fade(.85f));
            painter.Lozenge(middle, SIZE, Theme.SlateHigh, Theme.Ink, Theme.Amber, 1.5f);
        }
    }

    [Gallery]
    static UIPlayerFrame Sample()
    {
        (UserManager.Name, CharacterManager.ClassData) = ("Ysmera", new(1, 0, 0, Version: 1, 0));
        // Needs the Ui prefix, because plain Sample would mean this method here.
        Ui.Sample.Command("hurt 20");
        return new() { Place = Place.OnScreen(Corner.Bottom, 492, 894) };
    }
}
