/*
 * Draws the progress of a running event from a handful of server packets. The PLAYING state clears
 * the old values, shows the panel and starts the countdown; an end state or a map change hides it
 * again. Between those, separate packets move the ghosts, the boss and the players, and set the
 * count that colours the bar. Positions arrive as percentages, which Along turns into distances on
 * the track. The result packet opens a pop-up and leaves the panel as it is.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Events;

/// <summary>The Ghost Tide panel: a track with the positions of ghosts and players, and the number of ghosts at the tower.</summary>
public sealed class UiDoppelgangerInformation : Panel
{
    /// <summary>The states of the event. From FIRST_END to LAST_END it is over.</summary>
    public const byte PLAYING = 2, FIRST_END = 3, LAST_END = 5;

    /// <summary>Sent as the position of the boss while there is none.</summary>
    public const byte NO_BOSS = 255;

    /// <summary>The most players that the track shows.</summary>
    const int MARKERS = 5;

    /// <summary>The length of the track, and the size of its markers.</summary>
    const float TRACK = 174, MARKER = 18;

    /// <summary>The colours of the track, by the number of ghosts at the tower.</summary>
    static readonly int[] s_colorState = [ItemColorType.LEVEL, ItemColorType.TOOLTIP, ItemColorType.LOW_LEVEL, ItemColorType.LOW_LEVEL];

    /// <summary>
    /// Indexed by the result byte of DOPPELGANGER_RESULT, so the order is part of the protocol: 0
    /// is won, 1 is fallen, 2 is too many ghosts.
    /// </summary>
    static readonly Caption[] s_results =
    [
        T(2238, "The tide has ebbed, and the lamp still burns. You have won."), T(2239, "You have fallen, and the tide has passed over you."),
        T(2245, "Too many ghosts have reached the tower. The lamp is theirs now."),
    ];

    [InGameplayScene(Dock.Map, HudOrder.GhostTide)] static UiDoppelgangerInformation Part() => new() { Visible = false };

    [Gallery] static Locator Sample(GameDriver driver) => driver.Command("event tide").Step(58).Locate<UiDoppelgangerInformation>();

    /// <summary>
    /// Created once and reused for each positions packet. Layout places these same glyphs on the
    /// track, so the handlers only move and show them.
    /// </summary>
    readonly Glyph[] _playerMarkers = [.. Enumerable.Range(0, MARKERS).Select(static _ => Marker(Icon.Person, Theme.Bone))];
    readonly Glyph _bossMarker = Marker(Icon.HornedSkull, Theme.Bad), _ghostMarker = Marker(Icon.Skull, Theme.Bone);
    Label _enemyUnitCount = null!, _timeText = null!;
    Plate _sliderFill = null!;

    /// <summary>
    /// The start is shifted left by half the width (18 / 2 = 9), so that a marker's centre, not its
    /// left edge, lands on the position given by its offset. It stays hidden until a position
    /// arrives.
    /// </summary>
    static Glyph Marker(Icon icon, Color color) => new(icon, MARKER) { Color = color, Visible = false, Place = Place.At(-MARKER / 2, 0) };

    protected override Element Layout() => new HudPanel
    {
        TakesPointer = false,
        Children =
        [
            new Row
            {
                Gap = Theme.Gap,
                Children =
                [
                    new Label(T(2235, "Ghost Tide")) { Look = Look.Name, Lines = 1, ShrinksToFit = true, Grow = 1 },
                    _timeText = new Label { Look = Look.Value.In(Theme.Amber) },
                ],
            },
            new Row
            {
                Gap = Theme.Gap, Padding = (MARKER / 2, 0, 0, 0),
                Children =
                [
                    new Stack
                    {
                        Size = (TRACK, 36),
                        Children =
                        [
                            new Plate { Size = (TRACK, 9), Place = Place.At(0, 24), Fill = Theme.Well, Corner = 3 },
                            _sliderFill = new Plate { Size = (0, 9), Place = Place.At(0, 24), Corner = 3 },
                            .. _playerMarkers, _bossMarker, _ghostMarker,
                        ],
                    },
                    new Glyph(Icon.Castle, 24) { Color = Theme.Amber, Align = Align.End },
                ],
            },
            _enemyUnitCount = new Label { Look = Look.Quiet },
        ],
    };

    protected override void OnCreate()
    {
        On(PacketCode.DOPPELGANGER_STATE, HandleState);
        On(PacketCode.DOPPELGANGER_ENEMIES_COUNT, packet => EnemyCount(packet.GetUInt8()));
        On(PacketCode.DOPPELGANGER_ENEMIES_POSITION, packet => SetEnemiesPosition(packet.GetUInt8()));
        On(PacketCode.DOPPELGANGER_PLAYERS_POSITION, HandlePlayersPosition);
        On(PacketCode.DOPPELGANGER_BOSS_POSITION, packet => SetBossPosition(packet.GetUInt8()));
        On(PacketCode.DOPPELGANGER_RESULT, HandleResult);
        // Leaving the map hides the panel without waiting for an end state. Only the next PLAYING
        // state shows it again.
        Listen(UserManager.OnChangeMap, _ => Visible = false);
    }

    void HandleState(InPacket packet)
    {
        var state = packet.GetUInt8();
        if (state is >= FIRST_END and <= LAST_END) Visible = false;
        // States other than PLAYING end here, before the time is read. Those outside 3 to 5 leave
        // the panel's visibility unchanged.
        if (state != PLAYING) return;
        // Clearing comes before showing, so that markers and counts from an earlier round do not
        // appear in the new one.
        ClearUiData();
        Visible = true;
        _timeText.CountDown(new(packet.GetUInt32()), static left => T(2244, "Time: {0}", MyUtil.SecToStringNoText(left)));
    }

    /// <summary>
    /// Goes through the same setters as the packets, so the caption, colour and markers all agree
    /// with the reset values.
    /// </summary>
    void ClearUiData()
    {
        EnemyCount(0);
        SetEnemiesPosition(0);
        SetBossPosition(NO_BOSS);
        foreach (var marker in _playerMarkers) marker.Visible = false;
    }

    void EnemyCount(byte count)
    {
        _enemyUnitCount.Caption = T(2236, "Ghosts at the tower: {0}. The third puts out the lamp.", count);
        // The table covers counts 0 to 3, and 2 and 3 share a colour. From 4 on the bar keeps its
        // last colour, while the caption still shows the true count.
        if (count < s_colorState.Length) _sliderFill.Fill = ItemColorType.GetColor(s_colorState[count]);
    }

    /// <summary>
    /// Moves the end of the bar and the ghost marker together. Zero hides both, so a ghost position
    /// at the very start of the track cannot be shown.
    /// </summary>
    void SetEnemiesPosition(byte percent)
    {
        // At 50 percent the bar is 174 * 50 / 100 = 87 long. Values above 100 count as 100, so the
        // bar does not outgrow the track.
        _sliderFill.Width = Along(percent);
        _ghostMarker.Offset = new(Along(percent), 19);
        _sliderFill.Visible = _ghostMarker.Visible = percent > 0;
    }

    void HandlePlayersPosition(InPacket packet)
    {
        foreach (var marker in _playerMarkers)
        {
            // The packet holds one byte for each player and no count. With 3 bytes the first three
            // markers are placed and the other two hidden; bytes beyond the fifth are not read.
            marker.Visible = !packet.IsEmpty();
            if (marker.Visible) marker.Offset = new(Along(packet.GetUInt8()), 3);
        }
    }

    void SetBossPosition(byte percent)
    {
        // Unlike for the ghosts, 0 is a real position here, and only NO_BOSS hides the marker. The
        // offset is then set to the end of the track, which has no visible effect.
        _bossMarker.Visible = percent != NO_BOSS;
        _bossMarker.Offset = new(Along(percent), -2);
    }

    /// <summary>Converts a percentage to a distance along the track.</summary>
    static float Along(byte percent) => TRACK * Math.Min(percent, (byte)100) / 100;

    static void HandleResult(InPacket packet)
    {
        var result = packet.GetUInt8();
        // A result of 3 or more has no text, so nothing is shown.
        if (result < s_results.Length) PopUp.Show(T(2235, "Ghost Tide"), s_results[result]);
    }
}
