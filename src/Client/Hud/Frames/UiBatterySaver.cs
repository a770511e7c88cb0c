/*
 * Shows a clock and a few figures in place of the game while the player is away. The server's
 * packet, Escape and a lost connection all go through Channels.BatterySaverDisplay, whose listener
 * sets Visible. OnEnable then stops the drawing of the world and mutes the sound, and OnDisable
 * undoes both, so a change to one needs its counterpart in the other. The figures are refreshed by
 * events, and the clock by OnLateUpdate.
 */
using System.Globalization;
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Hud;

/// <summary>Covers the whole screen while the player is away. Nothing else is drawn, and the sound is muted.</summary>
sealed class UiBatterySaver : Panel
{
    /// <summary>Seconds between two updates of the clock.</summary>
    const double CLOCK_INTERVAL = 20;

    [InGameplayScene(Dock.Windows)] static UiBatterySaver Part() => new() { Visible = false, Place = Place.Fill(), Order = Layers.BatterySaver };

    readonly Label _hpText = Figure(), _spText = Figure(), _lvlText = Figure(), _expText = Figure(), _zenText = Figure(), _inventoryText = Figure();
    Label _time = null!;
    (long Current, long Required) _experience;

    /// <summary>The world's camera, which draws nothing while this panel is visible, and the layers to restore.</summary>
    (Camera? Camera, int Layers) _worldCamera;
    /// <summary>
    /// The value of Game.Clock.RealNow from which the clock is due again. Zero makes it due at
    /// once.
    /// </summary>
    double _nextClock;

    static Label Figure() => new() { Look = Look.Strong.In(Theme.Ash), Lines = 1 };

    protected override Element Layout() => new Plate
    {
        Fill = Theme.Void, Corner = 0,
        Children =
        [
            new Column
            {
                Place = Place.On(Corner.Centre), Gap = Theme.WideGap, AlignChildren = Align.Centre,
                Children =
                [
                    _time = new Label { Look = new(Face.Bold, 72, 84, Theme.Ash), Lines = 1 },
                    new Divider { HasLozenge = true, Width = 420 },
                    new Row
                    {
                        Gap = Theme.WideGap,
                        Children =
                        [
                            Fact(Icon.Heart, BarFill.Health.First, T(1780, "Life"), _hpText),
                            Fact(Icon.Shield, Theme.Ash, T(1781, "Shield"), _spText),
                            Fact(Icon.Lozenge, Theme.Amber, T(95, "Level"), _lvlText),
                            Fact(Icon.Star, Theme.Amber, T(1062, "Experience"), _expText),
                            Fact(Icon.Coins, Theme.Amber, T(1063, "Coins"), _zenText),
                            Fact(Icon.Bag, Theme.Ash, T(224, "Bag"), _inventoryText),
                        ],
                    },
                    new Spacer(Theme.WideGap),
                    new Label(T("Escape brings you back.")) { Look = Look.Hint },
                ],
            },
        ],
    };

    /// <summary>
    /// The minimum width keeps a column from shrinking with a short number, though a long one can
    /// still widen it.
    /// </summary>
    static Column Fact(Icon icon, Color color, Caption name, Label value) => new()
    {
        MinWidth = 102, Gap = 3, AlignChildren = Align.Centre, Align = Align.Start,
        Children = [new Glyph(icon) { Color = color }, new Label(name) { Look = Look.Hint, Lines = 1 }, value],
    };

    protected override void OnCreate()
    {
        On(PacketCode.AFK_MODE, static packet => Channels.BatterySaverDisplay.Invoke(packet.GetBool()));
        Listen(Channels.BatterySaverDisplay, value => Visible = value);
        Listen(NetworkManager.OnDisconnect, End);
        Listen(UserManager.OnUpdatePower, (_, _) => ShowFigures());
        Listen(CharacterManager.OnUpdateLevel, _ => ShowFigures());
        Listen(InventoryManager.OnFundsChange, ShowFigures);
        Listen(InventoryManager.Instance.OnExpansionUpdate, ShowFigures);
        Listen(UserManager.OnUpdateExperience, (current, required) =>
        {
            // Stored even while the panel is hidden, when ShowFigures does nothing, so that
            // OnEnable can show the latest values.
            _experience = (current, required);
            ShowFigures();
        });
    }

    /// <summary>
    /// Goes through the channel instead of setting Visible, so that other listeners hear of the end
    /// too. It does no harm if the panel is already hidden.
    /// </summary>
    static void End() => Channels.BatterySaverDisplay.Invoke(false);

    protected override void OnEnable()
    {
        // Has to be read before the layers are set to 0, or OnDisable would restore 0. The camera
        // is kept as well, so that the layers return to the same one even if Camera.Main has
        // changed. Without a camera, both assignments to Layers are skipped.
        _worldCamera = (Camera.Main, Camera.Main?.Layers ?? 0);
        _nextClock = 0;
        Screen.OnlyLayer = this;
        _worldCamera.Camera?.Layers = 0;
        AudioManager.OnFullMute.Invoke(true);
        // Nothing else is drawn now, so an open overlay or a focused element would stay in effect
        // unseen.
        Overlay.Close();
        Focus.Set(null);
        ShowFigures();
    }

    // Also runs when the scene ends, which Screen and AudioManager outlive.
    protected override void OnDisable()
    {
        Screen.OnlyLayer = null;
        _worldCamera.Camera?.Layers = _worldCamera.Layers;
        AudioManager.OnFullMute.Invoke(false);
    }

    // Escape is handled late in the frame, so that it does not open the menu as well.
    protected override void OnLateUpdate()
    {
        if (Game.Input.WasPressed(Key.Escape)) End();
        // The time has no seconds, so it can lag by up to the interval: after an update at
        // 10:00:50, the change to 10:01 appears at about 10:01:10.
        if (Game.Clock.RealNow < _nextClock) return;
        _time.Text = DateTime.Now.ToString("HH:mm", CultureInfo.InvariantCulture);
        _nextClock = Game.Clock.RealNow + CLOCK_INTERVAL;
    }

    void ShowFigures()
    {
        // The events keep coming while the panel is hidden. OnEnable calls this method again, so
        // nothing is missed.
        if (!Visible) return;
        var (items, capacity) = InventoryManager.Instance.GetSlots();
        // The percentage is rounded to a whole number, so 54.6 gives 55 %, and 0.4 gives 0 %
        // although some life is left.
        _hpText.Text = $"{UserManager.GetPowerPercent(UnitPower.Life):0} %";
        _spText.Text = $"{UserManager.GetPowerPercent(UnitPower.Shield):0} %";
        _lvlText.Text = $"{CharacterManager.Level}";
        // Int128 keeps the multiplication by 100 from overflowing a long. The division rounds
        // down, so 1999 of 2000 gives 99 %. The text stays empty until an event has brought a
        // required amount above zero, which also avoids a division by zero.
        _expText.Text = _experience.Required > 0 ? $"{(Int128)_experience.Current * 100 / _experience.Required} %" : "";
        _zenText.Text = CurrencyConverter.ConvertToString(InventoryManager.Instance.Coins);
        _inventoryText.Text = $"{items} / {capacity}";
    }

    /// <summary>
    /// The panel is opened last, so the figures have been changed before it appears.
    /// </summary>
    [Gallery] static Locator Sample(GameDriver driver) => driver.Command("hurt 22").Command("gain 63").Command("away").Locate<UiBatterySaver>();
}
