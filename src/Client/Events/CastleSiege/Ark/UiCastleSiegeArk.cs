/*
 * Hosts the ark's tabs and connects them to the server. Opening the window or changing the tab
 * resets the pages and requests the list of the selected one, and HandleOpenTab passes the answer
 * to that page. From there, the page requests and shows its own details.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Events;

/// <summary>The store of the castle's owners. Each tab requests its list from the server when it is selected.</summary>
public sealed class UiCastleSiegeArk(UIWindow window) : Panel
{
    /// <summary>
    /// Each number is at once a position in the tab bar, an index into Pages and the byte sent to
    /// the server, so Layout and Pages must keep this order.
    /// </summary>
    public const byte ITEMS = 0, GATES = 1, STATUES = 2, MERCENARIES = 3, TOWERS = 4;

    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("The castle's ark"), static window => new UiCastleSiegeArk(window))
    {
        Size = WindowSize.WideAndHalf, DisconnectEvent = NetworkManager.OnDisconnect, With = [new NpcWindow()],
    };

    [Gallery] static Locator Vault(GameDriver driver) => SiegeSamples.AtTheArk(driver);
    [Gallery] static Locator Gates(GameDriver driver) => AtTab(driver, GATES);
    [Gallery] static Locator Statues(GameDriver driver) => AtTab(driver, STATUES);
    [Gallery] static Locator Mercenaries(GameDriver driver) => AtTab(driver, MERCENARIES);
    [Gallery] static Locator Towers(GameDriver driver) => AtTab(driver, TOWERS);
    [Gallery] static Locator Upgrade(GameDriver driver) => AtTab(driver, GATES).Click("UiArkUpgradeItem/Button").Driver.Step(0.5).Locate<UiArkUpgrade>();

    static Locator AtTab(GameDriver driver, int tab) => Vault(driver).Tab(tab).Driver.Step(0.5).Locate<UiCastleSiegeArk>();

    readonly ArkVault _vault = new();
    readonly ArkMercenaries _mercenaries = new();
    readonly ArkStructures _gates = new(ArkStructureCodes.Gate), _statues = new(ArkStructureCodes.Statue), _towers = new(ArkStructureCodes.Tower);
    TabPages _tabs = null!;

    /// <summary>
    /// Built on first use, because an initialiser cannot refer to other instance fields.
    /// </summary>
    ArkPage[] Pages => field ??= [_vault, _gates, _statues, _mercenaries, _towers];

    protected override Element Layout()
    {
        _tabs = new((T("Vault"), _vault), (T("Gates"), _gates), (T("Statues"), _statues), (T("Mercenaries"), _mercenaries), (T("Towers"), _towers))
        {
            Changed = HandleTabChange,
        };
        // Index pairs each icon with its position, so the icons must follow the order of the tabs.
        foreach (var (tab, icon) in new[] { Icon.Chest, Icon.Gate, Icon.Helm, Icon.People, Icon.Castle }.Index()) _tabs[tab].Icon = icon;
        return _tabs;
    }

    protected override void OnCreate()
    {
        On(PacketCode.CASTLE_SIEGE_ARK_WINDOW_OPEN, _ => window.Show());
        On(PacketCode.CASTLE_SIEGE_ARK_TAB_OPEN, HandleOpenTab);
        Listen(window.OnStateChangeEvent, HandleWindowState);
        // Refreshing the selected page is enough, because the others were reset and request their
        // lists again when they are selected.
        WhenFundsChange(window, () => Pages[_tabs.Selected].Refresh());
    }

    void HandleWindowState(bool isOpen)
    {
        // Runs on opening as well as closing, so the upgrade dialog does not outlast the visit it
        // belongs to.
        UIWindow.GetWindow<UiArkUpgrade>()?.Hide();
        if (!isOpen) return;
        // Selecting the vault again would be no change of tab, so its list is requested directly.
        // From another tab, the assignment leads to HandleTabChange.
        if (_tabs.Selected == ITEMS) HandleTabChange(ITEMS);
        else _tabs.Selected = ITEMS;
    }

    void HandleTabChange(int tab)
    {
        // Comes before the request, so that old details are hidden while the new list is awaited.
        foreach (var page in Pages) page.Reset();
        SendRequest(PacketCode.CASTLE_SIEGE_ARK_TAB_OPEN, packet => packet.AddUInt8((byte)tab));
    }

    void HandleOpenTab(InPacket packet)
    {
        // Drops late answers: after a quick switch from tab 1 to tab 2, the list for tab 1 is
        // ignored. The comparison also consumes the tab byte, so ReadList starts at the count of
        // entries.
        if (window.IsOpen && packet.GetUInt8() == _tabs.Selected) Pages[_tabs.Selected].ReadList(packet);
    }
}
