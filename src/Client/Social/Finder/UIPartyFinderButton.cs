using Talveria.Client.Ui;

namespace Talveria.Client.Social;

/// <summary>The sign that somebody has answered the own post. It leads to the applicants.</summary>
/// <param name="partyFinderCountEvent">The sign tells each new count by this signal, and the base class shows it.</param>
public sealed class UIPartyFinderButton(Signal<int> partyFinderCountEvent) : EventsValueToggleIconReflect(Icon.People, T("Applicants"), partyFinderCountEvent)
{
    [Stands(Dock.Signs, HudOrder.Applicants)]
    static UIPartyFinderButton Sign() => new(partyFinderCountEvent: new())
    {
        Clicked = static () => UIWindow.Open<UIPartyFinder>()?.ShowApplicants(), With = [new FeatureElement(FeatureId.Finder)],
    };

    readonly Signal<int> _partyFinderCountEvent = partyFinderCountEvent;

    protected override void OnCreate()
    {
        base.OnCreate();
        On(PacketCode.PARTY_FINDER_APPLICANT_COUNT, packet => HandleCount(packet.GetInt32()));
        // A post does not outlive the link.
        Listen(NetworkManager.OnDisconnect, () => HandleCount(0));
    }

    void HandleCount(int count)
    {
        if (count != Count) _partyFinderCountEvent.Invoke(count);
    }
}
