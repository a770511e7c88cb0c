using System.Numerics;
using Talveria.Client.Ui;

namespace Talveria.Client.Quests;

/// <summary>A bubble with a hint, beside the control that it is about. It goes by itself, and the server hears of that.</summary>
public sealed class UITutorialTip(UIWindow window) : Panel
{
    const double STAYS = 5;
    const int RING = 2;

    [Stands(Dock.Windows)]
    static UIWindow Window() => new(static window => new UITutorialTip(window))
    {
        Name = "Tip", Place = Place.On(Corner.Centre), FocusOnShow = false, Order = Layers.Requests,
    };

    Label _contentText = null!;
    Button _closeButton = null!;
    Element? _parent;
    UIEffect? _ring;
    double _timeLeft;
    uint _id;

    protected override Element Layout() => new Plate
    {
        Width = 312,
        Padding = (Theme.Wide, 9, Theme.Gap, 9),
        Fill = Theme.Tip,
        Border = Theme.Amber,
        Shadow = Shadow.Medium,
        Children =
        [
            new Row
            {
                Gap = 9,
                Children =
                [
                    new Picture(ItemArt.Lantern.Sprite) { Size = (36, 36) },
                    _contentText = new Label { Grow = 1 },
                    _closeButton = new Button(Icon.Close) { Size = (24, 24), IconSize = 15, Align = Align.Start, Clicked = window.Hide },
                ],
            },
        ],
    };

    protected override void OnCreate()
    {
        On(PacketCode.TUTORIAL_TIP, HandleDisplay);
        WhenClosed(window, () =>
        {
            Release();
            OutPacket.Create(PacketCode.TUTORIAL_TIP).AddUInt32(_id).Send();
        });
    }

    void HandleDisplay(InPacket packet)
    {
        var (name, position) = (packet.GetString(), packet.GetVector2());
        var parent = name == "" ? null : Screen.Find<Element>(name);
        if (name != "" && parent is null) return;
        Release();
        (_parent, _id) = (parent, packet.GetUInt32());
        _contentText.Text = LanguageManager.GetText(LanguageFile.TutorialTip, packet.GetInt32(), packet.GetString());
        window.Show();
        TakePlace(float.IsFinite(position.X + position.Y) ? position : default);
        if (parent is not null) _ring = UIEffect.Show(parent, RING);
        _timeLeft = STAYS;
    }

    /// <param name="position">Right and up: from the place beside its control, or else from the middle of the screen.</param>
    void TakePlace(Vector2 position)
    {
        Screen.Settle();
        var half = Vector2.Min(Extent, Screen.Size) / 2;
        var middle = (_parent is null ? Screen.Size / 2 : Beside(_parent, half)) + position with { Y = -position.Y };
        middle = Vector2.Clamp(middle, half, Screen.Size - half);
        window.Place = Place.At(middle.X - half.X, middle.Y - half.Y);
    }

    /// <summary>Over what lies at the foot of the screen, and else on the side that faces its middle.</summary>
    static Vector2 Beside(Element control, Vector2 half)
    {
        var box = control.ScreenBox;
        var middle = Screen.ToUnits(new(box.MidX, box.MidY));
        var away = Screen.ToUnits(new Vector2(box.Width, box.Height)) / 2 + half + new Vector2(Theme.Wide);
        if (Screen.Find<Element>("BarDock") is { } bar && control.Node.IsBelow(bar.Node) && Screen.Find<Element>("HuntButtonsDock") is { } hunt)
        {
            // The hunt buttons stand right over the bar, and the mana bar ends left of it.
            var corner = Screen.ToUnits(new(bar.ScreenBox.Left, hunt.ScreenBox.Top));
            return new(Math.Max(middle.X, corner.X + half.X), corner.Y - half.Y - Theme.Wide);
        }
        return middle.Y > Screen.Size.Y * .8f ? middle with { Y = middle.Y - away.Y }
            : middle with { X = middle.X + MathF.CopySign(away.X, Screen.Size.X / 2 - middle.X) };
    }

    protected override void OnUpdate()
    {
        // The next step's tip comes together with the reward of the last one, and nobody reads both at once.
        if (!UIWindow.IsDialogInFront) _timeLeft -= Game.Clock.Delta;
        if (_timeLeft <= 0 || _parent is { IsDestroyed: true } or { Node.ActiveInTree: false }) window.Hide();
    }

    protected override void OnDestroy() => Release();

    void Release() => _ring.Live()?.Node.Destroy();
}
