/*
 * Builds the list rows for channels and for their mirrors. A channel row asks the server for new
 * data at a fixed interval once it is enabled, but does not read the answer itself: changed
 * figures in Channel appear when Refresh is called. A mirror row runs a routine that resolves the
 * address once, then pings it in a loop and hands each result from Measure to ShowPing.
 */
using System.Net;
using System.Net.NetworkInformation;
using System.Net.Sockets;
using Talveria.Client.Ui;

namespace Talveria.Client.Startup;

/// <summary>A list row of a channel. It requests the population regularly.</summary>
public sealed class UIChannelItem : ListRow
{
    const double INTERVAL = 10;
    const float BUSY = .5f;

    readonly uint _zoneId, _groupId;
    readonly Label _name, _crowd;
    readonly Population _population;

    public UIChannelItem(uint zoneId, uint groupId, ChannelData channel)
    {
        _zoneId = zoneId;
        _groupId = groupId;
        Channel = channel;
        Height = 48;
        Name = $"channel{channel.Id}";
        Add(new Row
        {
            Gap = 12,
            Children =
            [
                _name = new Label { Look = Look.Value, Lines = 1, Grow = 1 },
                new Glyph(Icon.Star, 18) { Visible = channel.Type != ChannelData.ORDINARY },
                _crowd = new Label { Look = Look.Quiet, Lines = 1 },
                _population = new Population { With = [new UIToolTip(T("How full the channel is"))] },
            ],
        });
    }

    public ChannelData Channel { get; }

    public bool IsCurrent { get; init; }

    /// <summary>Whether the player may enter the channel.</summary>
    public bool IsAvailable { get; init; }

    /// <summary>
    /// IsCurrent and IsAvailable are set by the object initializer, after the constructor has run,
    /// so whatever depends on them has to wait until here.
    /// </summary>
    protected override void OnCreate()
    {
        Alpha = IsAvailable ? 1 : 0.5f;
        Refresh();
    }

    protected override void OnEnable() => Every(INTERVAL, () =>
    {
        OutPacket.Create(PacketCodeCSS.CHANNEL_DATA).AddUInt32(_zoneId).AddUInt32(_groupId).AddUInt32(Channel.Id).SendCSS();
        return true;
    });

    public void Refresh()
    {
        _name.Text = Channel.WithFullMark(Channel.Name);
        _crowd.Caption = DescribeCrowd();
        _population.Value = Channel.Population;
        _population.Color = Theme.NearestColor(Channel.PopulationColor);
    }

    /// <summary>
    /// The current channel comes first, so it reads "You are here" even when it is full. For the
    /// others a population of 0.49 gives "Quiet" and 0.5 already "Busy".
    /// </summary>
    Caption DescribeCrowd()
    {
        if (IsCurrent) return T("You are here");
        // The name of a full channel already says so.
        if (Channel.IsFull) return default;
        return Channel.Population < BUSY ? T("Quiet") : T("Busy");
    }

    /// <summary>A bar that shows how full a channel is.</summary>
    sealed class Population : Element
    {
        public Population() => Size = (96, 6);

        public float Value { get; set { field = value; Redraw(); } }
        public Color Color { get; set { field = value; Redraw(); } }

        protected override void Draw(Painter painter)
        {
            painter.Fill(Box, Theme.Well, Theme.Corner);
            // The clamp keeps the bar inside its box: at a width of 96, a value of 0.25 fills 24
            // and a value of 1.3 fills 96.
            painter.Fill(Box with { Right = Box.Left + Box.Width * Math.Clamp(Value, 0, 1) }, Color, Theme.Corner);
            painter.Border(Box, Theme.Line, Theme.Corner);
        }
    }
}

/// <summary>A list row of a mirror with its ping.</summary>
public sealed class UIChannelMirrorItem : ListRow
{
    readonly ChannelMirrorData _mirror;
    readonly Label _pingText;

    public UIChannelMirrorItem(ChannelMirrorData mirror)
    {
        _mirror = mirror;
        Name = $"mirror{mirror.Id}";
        Add(new Row
        {
            Children =
            [
                new Label(T(2819, "Line {0}", mirror.Name)) { Look = Look.Value, Lines = 1, Grow = 1 },
                _pingText = new Label { Look = Look.Quiet },
            ],
        });
        ShowPing(0);
    }

    protected override void OnEnable()
    {
        if (_mirror.IsPing) Run(MeasurePing());
    }

    /// <summary>
    /// Everything below 1 appears as "--", which covers both the start value and the 0 that Measure
    /// returns without an answer: 0 gives "-- ms", 23 gives "23 ms".
    /// </summary>
    void ShowPing(long milliseconds) =>
        _pingText.Caption = T(2818, "{0} ms", milliseconds < 1 ? "--" : milliseconds.ToString());

    /// <summary>
    /// Waits for the tasks by polling them, so the interface keeps running meanwhile. The pause
    /// starts after each result, so pings of one row never overlap.
    /// </summary>
    IEnumerator<Wait> MeasurePing()
    {
        var addresses = Dns.GetHostAddressesAsync(_mirror.Ip);
        yield return Wait.Until(() => addresses.IsCompleted);
        // Success is tested first because Result would throw for a failed lookup. The row then
        // keeps its "--".
        if (!addresses.IsCompletedSuccessfully || addresses.Result.Length == 0) yield break;
        while (true)
        {
            var ping = Measure(addresses.Result[0]);
            yield return Wait.Until(() => ping.IsCompleted);
            ShowPing(ping.Result);
            yield return Wait.Seconds(1);
        }
    }

    /// <summary>Returns the ping in milliseconds, or 0 without an answer or if the system allows no pings.</summary>
    static async Task<long> Measure(IPAddress address)
    {
        try
        {
            using var ping = new Ping();
            // The rest of this method touches no interface element, so it need not resume on the
            // caller's context; the label is written in MeasurePing.
            var reply = await ping.SendPingAsync(address).ConfigureAwait(false);
            return reply.Status == IPStatus.Success ? reply.RoundtripTime : 0;
        }
        catch (Exception e) when (e is PingException or SocketException or PlatformNotSupportedException)
        {
            return 0;
        }
    }
}
