/*
 * Goes through the life of a party: a post in the finder, an applicant, further members, and
 * leaving. The waits on PartyManager make sure that the party exists before it grows and is gone
 * at the end.
 */
using Talveria.Client.Social;

namespace Talveria.Desktop;

partial class Tour
{
    /// <summary>Posts in the party finder, accepts an applicant, and leaves the party.</summary>
    [Station(order: 160)]
    IEnumerable<Step> Party()
    {
        yield return Press(Key.P);
        yield return Click("UIPartyFinder/_noneRecruitButton");
        yield return Pause(0.5);
        yield return Picture("finder");
        yield return Click("UIPartyFinderRecruit/_postButton");
        yield return Click("UIPopUpManager/_accept");
        yield return Click("UIPartyFinderButton");
        yield return Click("UIFinderApplicant/_acceptButton");
        // The two members are the character and the accepted applicant, so the station must begin
        // without a party.
        yield return Until("a party", static () => PartyManager.Members.Count == 2);
        yield return Picture("applicants");
        // Closes the finder, which the same key opened.
        yield return Press(Key.P);
        // Two more simulated players join.
        yield return Say("#party 2");
        yield return Pause(4);
        yield return Picture("party");
        yield return Click("UIPlayerFrame/_avatarButton");
        yield return Click("ActionMenu/Leave");
        yield return Until("the end of the party", static () => !PartyManager.IsParty);
    }
}
