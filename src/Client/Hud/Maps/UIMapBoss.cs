/*
 * Counts down to a boss on a panel that the server's MINIMAP_BOSS packets control. Each packet
 * replaces the state: HandleBoss hides the panel, then Show makes it visible again only for a boss
 * that isn't over and has time left. A map change or the end of the countdown hides it too.
 */
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Hud;

/// <summary>A countdown until the map's boss spawns.</summary>
sealed class UIMapBoss : Panel
{
    [InGameplayScene(Dock.Map, HudOrder.MapBoss)] static UIMapBoss Part() => new();

    Label _timeText = null!;

    protected override Element Layout() => new Plate
    {
        Height = 42,
        Fill = Theme.Glass,
        Children =
        [
            new Row
            {
                Padding = (Theme.WideGap, 0),
                Gap = 9,
                Children =
                [
                    new Glyph(Icon.HornedSkull, 18) { Color = Theme.Amber },
                    new Label(T("Boss")) { Grow = 1, Lines = 1 },
                    _timeText = new Label { Look = Look.Value.In(Theme.Amber), Lines = 1 },
                ],
            },
        ],
    };

    protected override void OnCreate()
    {
        On(PacketCode.MINIMAP_BOSS, HandleBoss);
        Listen(UserManager.OnChangeMap, _ => Hide());
        Hide();
    }

    void HandleBoss(InPacket packet)
    {
        var isOver = packet.GetBool();
        var remaining = packet.GetUInt32();
        // Hiding first takes the countdown of an earlier packet off the screen, so isOver or a
        // remaining time of 0 leaves nothing visible.
        Hide();
        if (!isOver && remaining > 0) Show(remaining);
    }

    void Show(uint remaining)
    {
        Visible = true;
        _timeText.CountDown(new Timer(remaining), static left => MyUtil.SecToString(left, seconds: false), Hide);
    }

    void Hide() => Visible = false;

    [Gallery]
    static UIMapBoss Sample()
    {
        var timer = Game.Root.Add(new UIMapBoss { Width = 240, Place = Place.On(Corner.Centre) });
        timer.Show(272);
        return timer;
    }
}
