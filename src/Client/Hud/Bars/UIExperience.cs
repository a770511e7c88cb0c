using SkiaSharp;
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Hud;

/// <summary>The experience bar at the bottom of the screen, with the experience gained in the last seconds.</summary>
sealed class UIExperience : Composite
{
    /// <summary>How long a gain is shown, and how long it fades in and out, in seconds.</summary>
    const double SHOW_TIME = 3, FADE = 0.25;

    [InGameplayScene(Dock.Hud)] static UIExperience Part() => new() { Place = Place.Along(Corner.Bottom) };

    readonly UIToolTip _experienceValue = new(default);
    ExperienceBar _experienceFill = null!;
    Label _percent = null!, _addExpText = null!;
    long _accumulateExp;
    Routine? _showingGain;

    protected override Element Layout() => new Stack
    {
        Height = 33,
        OwnLayer = true,
        RepelsLabels = true,
        Children =
        [
            _experienceFill = new ExperienceBar { Place = Place.Along(Corner.Bottom) },
            new Row
            {
                Place = Place.On(Corner.BottomRight, 24, 11),
                Gap = 6,
                With = [_experienceValue],
                Children =
                [
                    _addExpText = new Label { Look = Look.Value.OnScene.In(ItemColorType.GetColor(ItemColorType.EXCELLENT)), Alpha = 0 },
                    new Label(T("Experience")) { Look = Look.Quiet.OnScene },
                    _percent = new Label { Look = Look.Value.OnScene },
                ],
            },
        ],
    };

    protected override void OnCreate()
    {
        Listen(UserManager.OnUpdateExperience, UpdateExperience);
        Listen(UserManager.OnAddExperience, AddExperience);
        UpdateExperience(0, 0);
    }

    /// <summary>Shows the progress to the next level. At the highest level, 0 is required and the bar is hidden.</summary>
    void UpdateExperience(long current, long required)
    {
        var isShown = required > 0;
        SetState(alpha: isShown ? 1 : 0, interactable: isShown, blocksPointer: isShown);
        if (!isShown) return;
        var part = Math.Clamp((double)current / required, 0, 1);
        _experienceFill.Value = (float)part;
        // Rounded down, so that it never shows 100 % before the next level.
        _percent.Caption = T("{0:0.0} %", Math.Floor(part * 1000) / 10);
        _experienceValue.Text = T(2917, "{0} / {1}", CurrencyConverter.ConvertToString(current), CurrencyConverter.ConvertToString(required));
    }

    void AddExperience(long gained)
    {
        _experienceFill.Flash();
        _accumulateExp += gained;
        _addExpText.Text = $"+ {CurrencyConverter.ConvertToString(_accumulateExp)} XP";
        _showingGain?.Stop();
        _showingGain = Run(ShowGain());
    }

    /// <summary>Shows the sum of recent gains, which restarts at 0 after the text has faded out.</summary>
    IEnumerator<Wait> ShowGain()
    {
        if (_addExpText.Alpha < 1) _addExpText.FadeTo(1, FADE);
        yield return Wait.Seconds(SHOW_TIME);
        yield return Wait.End(_addExpText.FadeTo(0, FADE));
        _accumulateExp = 0;
    }

    /// <summary>Flashes after a gain, brightest at the end of the filled part.</summary>
    sealed class ExperienceBar : Bar
    {
        const double FLASH = 0.6;
        const float GLOW = 36;

        AnimatedFloat _flash = new(0);

        public ExperienceBar() : base(BarFill.Experience, 6) => Notches = 10;

        public void Flash()
        {
            if (_flash.Value > 0) return;
            _flash.Set(1);
            _flash.AnimateTo(this, 0, FLASH);
        }

        protected override float DrawOverflow => GLOW / 2;

        // The flash covers the whole bar, so redrawing only the changed part is not enough.
        protected override void Advance() => Redraw();

        protected override void DrawOver(Painter painter)
        {
            var strength = _flash.Value;
            if (strength <= 0) return;
            var end = Box.Left + Box.Width * Value;
            painter.Fill(Box with { Right = end }, Theme.AmberEdge.Fade(.6f * strength));
            painter.Glow(SKRect.Create(end - GLOW / 2, Box.MidY - GLOW / 2, GLOW, GLOW), Theme.AmberEdge.Fade(strength));
        }
    }

    [Gallery] static Locator Sample(GameDriver driver) => driver.Command("gain 60").Locate<UIExperience>();
}
