using Talveria.Client.Ui;

namespace Talveria.Client.Social;

/// <summary>The HUD button that appears while the party has applicants. It opens their list.</summary>
/// <param name="partyFinderCountEvent">Raised with each new count, which the base class shows.</param>
public sealed class UIPartyFinderButton(Signal<int> partyFinderCountEvent) : EventsValueToggleIconReflect(Icon.People, T("Applicants"), partyFinderCountEvent)
{
    [InGameplayScene(Dock.Signs, HudOrder.Applicants)]
    static UIPartyFinderButton Sign() => new(partyFinderCountEvent: new())
    {
        Clicked = static () => UIWindow.Open<UIPartyFinder>()?.ShowApplicants(), With = [new FeatureElement(FeatureId.Finder)],
    };

    readonly Signal<int> _partyFinderCountEvent = partyFinderCountEvent;

    protected override void OnCreate()
    {
        base.OnCreate();
        On(PacketCode.PARTY_FINDER_APPLICANT_COUNT, packet => HandleCount(packet.GetInt32()));
        // The server removes the post when the connection is lost.
        Listen(NetworkManager.OnDisconnect, () => HandleCount(0));
    }

    void HandleCount(int count)
    {
        if (count != Count) _partyFinderCountEvent.Invoke(count);
    }
}
