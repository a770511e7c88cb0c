using System.Numerics;
using Talveria.Client.Map;
using Talveria.Client.Ui;

namespace Talveria.Client.Quests;

/// <summary>A hint beside the control that it is about. It closes by itself and reports that to the server.</summary>
public sealed class UITutorialTip(UIWindow window) : Panel
{
    /// <summary>Seconds until a tip closes.</summary>
    const double STAYS = 5;

    /// <summary>The effect that highlights the control.</summary>
    const int RING = 2;

    const string LOOT_LIST_DOCK = "LootListDock";

    /// <summary>The docks above the skill bar. Those for loot can change size while a tip is open.</summary>
    static readonly string[] s_docksOverBar = ["HuntButtonsDock", "LootNoticesDock", LOOT_LIST_DOCK];

    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(static window => new UITutorialTip(window))
    {
        Name = "Tip", Place = Place.On(Corner.Centre), FocusOnShow = false, RepelsLabels = true, Order = Layers.Requests,
    };

    Label _contentText = null!;
    Button _closeButton = null!;

    /// <summary>The control that the tip is about.</summary>
    Element? _parent;

    /// <summary>The docks that the tip must not cover. Empty unless its control is in the skill bar.</summary>
    Element[] _overBar = [];

    /// <summary>The offset from the centre of the screen that the server has set. If it is zero, the client chooses the position.</summary>
    Vector2 _shift;

    UIEffect? _ring;
    double _timeLeft;

    /// <summary>Whether the tip was fully visible in the last frame, with no window over it.</summary>
    bool _wasFree;

    uint _id;

    protected override Element Layout() => new Plate
    {
        Width = 312,
        Padding = (Theme.WideGap, 9, Theme.Gap, 9),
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
        // A tip may give directions that are only right on the old map.
        Listen(WorldManager.OnUnloadMap, _ => window.Hide());
        WhenClosed(window, () =>
        {
            RemoveRing();
            OutPacket.Create(PacketCode.TUTORIAL_TIP).AddUInt32(_id).Send();
        });
    }

    void HandleDisplay(InPacket packet)
    {
        var name = packet.GetString();
        var position = packet.GetVector2();
        var parent = name == "" ? null : Screen.Find<Element>(name);
        if (name != "" && parent is null) return;
        RemoveRing();
        _parent = parent;
        _id = packet.GetUInt32();
        _contentText.Text = LanguageManager.GetText(LanguageFile.TutorialTip, packet.GetInt32(), packet.GetString());
        // The server's y axis points up, the screen's points down.
        _shift = float.IsFinite(position.X + position.Y) ? position with { Y = -position.Y } : default;
        var isInBar = parent is not null && _shift == default && Screen.Find<Element>("BarDock") is { } bar && parent.Node.IsSameOrBelow(bar.Node);
        _overBar = isInBar ? [.. s_docksOverBar.Select(static dock => Screen.Find<Element>(dock)).OfType<Element>()] : [];
        // Repeats the opening animation, because the player may not have noticed the open tip.
        if (window.IsOpen) window.Open(seconds: .3, x: 0, y: 0, scale: .85f);
        window.Show();
        Screen.UpdateLayout();
        UpdatePosition();
        if (parent is not null) _ring = UIEffect.Show(parent, RING);
        _timeLeft = STAYS;
        _wasFree = false;
    }

    /// <summary>Places the tip beside its control, or at the server's offset. A tip without either is centred on the screen.</summary>
    void UpdatePosition()
    {
        var half = Vector2.Min(Extent, Screen.Size) / 2;
        var middle = _parent is null || _shift != default ? Screen.Size / 2 + _shift : Beside(_parent, half);
        middle = Vector2.Clamp(middle, half, Screen.Size - half);
        window.Place = Place.At(middle.X - half.X, middle.Y - half.Y);
    }

    /// <summary>The centre of a tip beside a control: above it at the bottom of the screen, otherwise on the side towards the screen's centre.</summary>
    /// <param name="half">Half the size of the tip.</param>
    Vector2 Beside(Element control, Vector2 half)
    {
        var box = control.ScreenBox;
        var middle = Screen.ToUnits(new(box.MidX, box.MidY));
        if (_overBar is not []) return AboveBar(control, middle.X, half);
        var away = Screen.ToUnits(new Vector2(box.Width, box.Height)) / 2 + half + new Vector2(Theme.WideGap);
        var isAtFoot = middle.Y > Screen.Size.Y * .8f;
        if (isAtFoot) return middle with { Y = middle.Y - away.Y };
        return middle with { X = middle.X + MathF.CopySign(away.X, Screen.Size.X / 2 - middle.X) };
    }

    /// <summary>The centre of a tip about a control in the skill bar: above the bar and the docks there.</summary>
    Vector2 AboveBar(Element control, float x, Vector2 half)
    {
        // The tip must not cover the mana bar, which ends where the row of buttons begins.
        var corner = Screen.ToUnits(new(control.Parent!.ScreenBox.Left, control.ScreenBox.Top));
        x = Math.Max(x, corner.X + half.X);
        foreach (var dock in _overBar)
        {
            if (dock.ScreenBox is not { Height: > 0 } box) continue;
            // Above the loot list, the tip would seem to be about loot. To the left of the list it is also closer to its button.
            var isListAtRight = dock.Name == LOOT_LIST_DOCK && box.Left > control.ScreenBox.Left;
            if (isListAtRight) x = Math.Min(x, box.Left / Screen.Scale - Theme.Gap - half.X);
            else corner.Y = Math.Min(corner.Y, box.Top / Screen.Scale);
        }
        return new(x, corner.Y - half.Y - Theme.WideGap);
    }

    protected override void OnUpdate()
    {
        // Pauses the countdown during a dialog: a tip often opens together with the reward for the previous task.
        if (!UIWindow.IsDialogInFront) _timeLeft -= Game.Clock.Delta;
        var isCovered = UIWindow.IsAreaCovered(window.ScreenBox);
        // The tip closes when a window opens over it, unless its control is in a window.
        var isInWay = _wasFree && isCovered && _parent?.Node.GetAbove<UIWindow>() is null;
        // During the opening animation, the tip is not at its final position yet.
        _wasFree = !isCovered && window.Alpha == 1;
        var isControlGone = _parent is { IsDestroyed: true } or { Node.ActiveInTree: false };
        if (_timeLeft <= 0 || isInWay || isControlGone) window.Hide();
    }

    protected override void OnLateUpdate()
    {
        if (_overBar is not [] && window.IsOpen) UpdatePosition();
    }

    protected override void OnDestroy() => RemoveRing();

    void RemoveRing() => _ring.NullIfDestroyed()?.Node.Destroy();
}
