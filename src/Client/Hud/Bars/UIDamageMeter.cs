/*
 * Shows the damage figures of a fight in a small panel that stays hidden until the server asks for
 * it. A DAMAGE_METER packet switches it on or off and carries four figures, from which Show works
 * out the two averages. A lost connection hides it as well.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Hud;

/// <summary>The damage statistics that the server sends during a fight.</summary>
sealed class UIDamageMeter : Panel
{
    [InGameplayScene(Dock.Party, HudOrder.DamageMeter)] static UIDamageMeter Part() => new() { Visible = false, MinWidth = 264, Align = Align.Start };

    readonly Label _total = Figure(), _highest = Figure(), _hits = Figure(), _perHit = Figure(), _seconds = Figure(), _perSecond = Figure();

    static Label Figure() => new() { Look = Look.Value, Lines = 1, Align = Align.End };

    /// <summary>
    /// Names and figures are in separate columns and pair up only by their order, so a change to
    /// one column needs the same change in its neighbour.
    /// </summary>
    protected override Element Layout() => new HudPanel
    {
        Padding = (Theme.WideGap, Theme.Gap),
        TakesPointer = false,
        Children =
        [
            new Row
            {
                Gap = 9,
                Spread = Spread.Between,
                Children =
                [
                    Names(Align.Start, T("Damage"), T("Hits"), T("Seconds")),
                    new Column { Children = [_total, _hits, _seconds] },
                    Names(Align.End, T("Peak"), T("Per hit"), T("Per s")),
                    new Column { Children = [_highest, _perHit, _perSecond] },
                ],
            },
        ],
    };

    static Column Names(Align align, params Caption[] names) =>
        new() { AlignChildren = align, Children = [.. names.Select(static name => new Label(name) { Look = Look.Quiet, Lines = 1 })] };

    protected override void OnCreate()
    {
        On(PacketCode.DAMAGE_METER, HandleMeter);
        // After a reconnect, the server does not know this fight any more and would never hide the meter.
        Listen(NetworkManager.OnDisconnect, () => Visible = false);
    }

    void HandleMeter(InPacket packet)
    {
        Visible = packet.GetBool();
        // The figures are read only if the first value was true. The arguments are evaluated as
        // written, so their order is the order in the packet: two 64-bit numbers, then two 32-bit
        // ones.
        if (Visible) Show(total: packet.GetInt64(), highest: packet.GetInt64(), seconds: packet.GetInt32(), hits: packet.GetInt32());
    }

    void Show(long total, long highest, int seconds, int hits)
    {
        _total.Text = CurrencyConverter.ConvertToString(total);
        _highest.Text = CurrencyConverter.ConvertToString(highest);
        _hits.Text = CurrencyConverter.ConvertToString(hits);
        // Whole-number division drops the fraction: 1,284,060 / 412 gives 3,116. Fewer than one
        // hit gives 0 instead of a division by zero.
        _perHit.Text = CurrencyConverter.ConvertToString(hits < 1 ? 0 : total / hits);
        _seconds.Text = $"{seconds}";
        // Guarded in the same way for a fight in its first second; 1,284,060 / 96 gives 13,375.
        _perSecond.Text = CurrencyConverter.ConvertToString(seconds < 1 ? 0 : total / seconds);
    }

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        // The sample fills the meter that is already in the scene, without a packet.
        var meter = Game.Root.GetBelow<UIDamageMeter>()!;
        meter.Show(total: 1_284_060, highest: 12_907, seconds: 96, hits: 412);
        meter.Visible = true;
        return driver.Locate(meter);
    }
}
