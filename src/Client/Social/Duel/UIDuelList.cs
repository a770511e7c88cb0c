/*
 * Shows the running duels as rows and lets the player pick one. Opening the window requests the
 * list, the DUEL_LIST answer fills the rows, and closing clears them. A click passes the duel's
 * instance number to Channels.SelectDuel. If the server then refuses the spectator while the
 * window is open, the list is requested again.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Social;

/// <summary>The running duels, of which the player can watch one. The server opens the window by its name.</summary>
public sealed class UIDuelList(UIWindow window) : Panel
{
    public sealed record Running(int Instance, string Name01, string Name02);

    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Duels to watch"), static window => new UIDuelList(window))
    {
        Name = "DuelList", Size = WindowSize.NarrowAndHalf, DisconnectEvent = NetworkManager.OnDisconnect, With = [new NpcWindow()],
    };

    Rows<Running> _duels = null!;

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Children =
        [
            new Poster(new("Duels", Mood.Noon, Skyline.Masts)) { Height = 153, Title = T("The ring"), Line = T("Choose a duel, and you are taken there.") },
            new ScrollView
            {
                Grow = 1,
                Children =
                [
                    _duels = new(static duel => new Versus(duel.Name01, duel.Name02) { Clicked = () => Channels.SelectDuel.Invoke(duel.Instance) })
                    {
                        Gap = Theme.Gap, Empty = new EmptyState(Icon.Daggers, T("Nobody is fighting right now")),
                    },
                ],
            },
        ],
    };

    protected override void OnCreate()
    {
        // The packet carries no count. Records of one int and two strings are read until it ends,
        // so a field added to the record must be read here in the server's order.
        On(PacketCode.DUEL_LIST, packet =>
            _duels.Fill(packet.ReadToEnd(static packet => new Running(packet.GetInt32(), packet.GetString(), packet.GetString()))));
        // If a duel can no longer be watched, the list is outdated.
        On(PacketCode.DUEL_SPECTATOR, packet => { if (window.IsOpen && !packet.GetSuccess()) RequestInBackground(() => SendRequest(PacketCode.DUEL_LIST)); });
        Listen(window.OnStateChangeEvent, open =>
        {
            // The list is not kept between openings, so a reopened window starts without rows of
            // duels that may have ended.
            if (open) SendRequest(PacketCode.DUEL_LIST);
            else _duels.Clear();
        });
    }

    [Gallery] static Locator Sample(GameDriver driver) => driver.Open<UIDuelList>();

    [Gallery(World = true)]
    static void Watching(GameDriver driver)
    {
        // The rows are looked up by the name of their field, so renaming _duels means changing
        // this text too.
        driver.Click(Sample(driver).Find<Rows<Running>>("_duels").RowAt(0));
        driver.Accept();
        driver.Step(7);
    }
}
