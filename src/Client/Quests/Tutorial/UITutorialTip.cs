using System.Numerics;
using Talveria.Client.Map;
using Talveria.Client.Ui;

namespace Talveria.Client.Quests;

/// <summary>A bubble with a hint, beside the control that it is about. It goes by itself, and the server hears of that.</summary>
public sealed class UITutorialTip(UIWindow window) : Panel
{
    const double STAYS = 5;
    const int RING = 2;

    /// <summary>What stands over the bar. The finds come and go while a tip shows.</summary>
    static readonly string[] s_docksOverBar = ["HuntButtonsDock", "LootNoticesDock", "LootListDock"];

    [Stands(Dock.Windows)]
    static UIWindow Window() => new(static window => new UITutorialTip(window))
    {
        Name = "Tip", Place = Place.On(Corner.Centre), FocusOnShow = false, RepelsLabels = true, Order = Layers.Requests,
    };

    Label _contentText = null!;
    Button _closeButton = null!;
    Element? _parent;
    Element[] _overBar = [];
    Vector2 _shift;
    UIEffect? _ring;
    double _timeLeft;
    bool _liesFree;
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
        // The way that it tells begins in the land that is left.
        Listen(WorldManager.OnUnloadMap, _ => window.Hide());
        WhenClosed(window, () =>
        {
            Release();
            OutPacket.Create(PacketCode.TUTORIAL_TIP).AddUInt32(_id).Send();
        });
    }

    void HandleDisplay(InPacket packet)
    {
        var name = packet.GetString();
        var position = packet.GetVector2();
        var parent = name == "" ? null : Screen.Find<Element>(name);
        if (name != "" && parent is null) return;
        Release();
        _parent = parent;
        _id = packet.GetUInt32();
        _contentText.Text = LanguageManager.GetText(LanguageFile.TutorialTip, packet.GetInt32(), packet.GetString());
        _shift = float.IsFinite(position.X + position.Y) ? position with { Y = -position.Y } : default;
        var isInBar = parent is not null && _shift == default && Screen.Find<Element>("BarDock") is { } bar && parent.Node.IsBelow(bar.Node);
        _overBar = isInBar ? [.. s_docksOverBar.Select(static dock => Screen.Find<Element>(dock)).OfType<Element>()] : [];
        // Who asks for a tip that is there already has not seen it.
        if (window.IsOpen) window.Open(.3, 0, 0, .85f);
        window.Show();
        Screen.Settle();
        TakePlace();
        if (parent is not null) _ring = UIEffect.Show(parent, RING);
        _timeLeft = STAYS;
        _liesFree = false;
    }

    /// <summary>Beside its control; or without one, or when the server names a place, that far from the middle of the screen.</summary>
    void TakePlace()
    {
        var half = Vector2.Min(Extent, Screen.Size) / 2;
        var middle = _parent is null || _shift != default ? Screen.Size / 2 + _shift : Beside(_parent, half);
        middle = Vector2.Clamp(middle, half, Screen.Size - half);
        window.Place = Place.At(middle.X - half.X, middle.Y - half.Y);
    }

    /// <summary>Over what lies at the foot of the screen, and else on the side that faces its middle.</summary>
    Vector2 Beside(Element control, Vector2 half)
    {
        var box = control.ScreenBox;
        var middle = Screen.ToUnits(new(box.MidX, box.MidY));
        var away = Screen.ToUnits(new Vector2(box.Width, box.Height)) / 2 + half + new Vector2(Theme.Wide);
        if (_overBar is not [])
        {
            // The mana bar ends left of the buttons.
            var corner = Screen.ToUnits(new(control.Parent!.ScreenBox.Left, control.ScreenBox.Top));
            var x = Math.Max(middle.X, corner.X + half.X);
            foreach (var dock in _overBar)
            {
                if (dock.ScreenBox is not { Height: > 0 } above) continue;
                // Over the list of finds it would seem to speak of those, and beside that it is nearer to its button.
                if (dock == _overBar[^1] && above.Left > box.Left) x = Math.Min(x, above.Left / Screen.Scale - Theme.Gap - half.X);
                else corner.Y = Math.Min(corner.Y, above.Top / Screen.Scale);
            }
            return new(x, corner.Y - half.Y - Theme.Wide);
        }
        return middle.Y > Screen.Size.Y * .8f ? middle with { Y = middle.Y - away.Y }
            : middle with { X = middle.X + MathF.CopySign(away.X, Screen.Size.X / 2 - middle.X) };
    }

    protected override void OnUpdate()
    {
        // The next step's tip comes together with the reward of the last one, and nobody reads both at once.
        if (!UIWindow.IsDialogInFront) _timeLeft -= Game.Clock.Delta;
        var isOver = UIWindow.IsOver(window.ScreenBox);
        // A window that opens where it lies has what the player wants to see now, unless the hint speaks of that.
        var isInWay = _liesFree && isOver && _parent?.Node.GetAbove<UIWindow>() is null;
        // While it comes it does not lie where it will.
        _liesFree = !isOver && window.Alpha == 1;
        if (_timeLeft <= 0 || isInWay || _parent is { IsDestroyed: true } or { Node.ActiveInTree: false }) window.Hide();
    }

    protected override void OnLateUpdate()
    {
        if (_overBar is not [] && window.IsOpen) TakePlace();
    }

    protected override void OnDestroy() => Release();

    void Release() => _ring.Live()?.Node.Destroy();
}
