/*
 * Keeps a paged list of applicants in step with the server and sends the leader's answers. Opening
 * the window or a change of the party or scene requests a page. HandleList replaces the rows,
 * HandleUpdate adds, replaces or removes a single one, and HandleResponse removes an applicant who
 * has been dealt with. Each row is a UIFinderApplicant, which sends the packet that AnswerTo
 * creates. Type must be set before the window opens, because opening already sends it.
 */
using Talveria.Client.Map;
using Talveria.Client.Ui;

namespace Talveria.Client.Social;

/// <summary>Lists the players who apply to join the party. Its leader accepts or refuses them.</summary>
public sealed class UIFinderApplicantWindow(UIWindow window) : Panel
{
    /// <summary>The results of accepting or refusing an applicant.</summary>
    const byte DONE = 0, GONE = 1, NOT_LEADER = 2;

    /// <summary>
    /// The keys are the result bytes of FINDER_APPLICANT_RESPONSE. Result 6 reads a further int
    /// from the packet, so nothing may read past the result byte before the text is looked up.
    /// </summary>
    static readonly ResultTexts s_responseTexts = new()
    {
        { GONE, T(3119, "This player is no longer looking for a party.") },
        { NOT_LEADER, FinderTexts.NotLeader },
        { 3, T(3118, "This player has joined another party.") },
        { 4, FinderTexts.Full },
        { 5, FinderTexts.Refused },
        { 6, static packet => PartyManager.LevelsApart.With(packet.GetInt32()) },
    };

    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Applicants"), static window => new UIFinderApplicantWindow(window)) { Size = WindowSize.NarrowAndHalf };

    [Gallery] static Locator Sample(GameDriver driver) => driver.Command("applicants").Open<UIFinderApplicantWindow>();

    Rows<FinderApplicant> _list = null!;
    Pager _page = null!;

    /// <summary>The finder type that is sent with each request. Set before the window opens.</summary>
    public byte Type { get; set; }

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Children =
        [
            new ScrollView
            {
                Grow = 1,
                Children =
                [
                    _list = new(applicant => new UIFinderApplicant(applicant, AnswerTo))
                    {
                        IsStriped = true,
                        Key = static applicant => applicant.Id,
                        Empty = new EmptyState(Icon.AddPerson, T("Nobody is waiting"), T("Whoever answers your post appears here.")),
                    },
                ],
            },
            _page = new Pager { PageRequested = AskForPage },
        ],
    };

    protected override void OnCreate()
    {
        Listen(window.OnStateChangeEvent, isOpen =>
        {
            // Runs on opening and on closing, so rows of an earlier visit are not shown while the
            // first page is on its way.
            _list.Clear();
            // Hidden until the server has answered that there are no applicants.
            _list.Empty!.Visible = false;
            if (isOpen) AskForPage(1);
        });
        Listen(PartyManager.OnUpdateMembers, Refresh);
        Listen(PartyManager.OnLeaveEvent, Refresh);
        Listen(WorldManager.OnSceneSafeLoad, Refresh);
        On(PacketCode.FINDER_APPLICANT_LIST, HandleList);
        On(PacketCode.FINDER_APPLICANT_UPDATE, HandleUpdate);
        On(PacketCode.FINDER_APPLICANT_RESPONSE, HandleResponse);
    }

    /// <summary>
    /// Requests the page that is shown rather than the first, so the player keeps their place. A
    /// closed window needs no refresh, because opening it requests page 1.
    /// </summary>
    void Refresh()
    {
        if (window.IsOpen) RequestInBackground(() => AskForPage(_page.Page));
    }

    void AskForPage(int page) => SendRequest(PacketCode.FINDER_APPLICANT_LIST, packet => packet.AddUInt8(Type).AddInt32(page));

    void HandleList(InPacket packet)
    {
        const byte LIST_FOLLOWS = 0, REFUSED = 1;

        // An answer can arrive after the window was closed, and would then fill the list that
        // closing has cleared.
        if (!window.IsOpen) return;
        var result = packet.GetUInt8();
        if (result == REFUSED)
        {
            window.Hide();
            PopUp.ShowError(FinderTexts.NotLeader);
        }
        if (result != LIST_FOLLOWS) return;
        // The flag is sent once for the whole page and copied into each applicant, where it
        // decides whether the row has buttons. An update carries a flag of its own.
        var isLeader = packet.GetBool();
        var pages = packet.GetInt32();
        var page = packet.GetInt32();
        // The id is read here and not in FinderApplicant.Read, because in an update the kind
        // stands between the id and the other fields.
        var applicants = packet.List(packet.GetUInt8(), packet => FinderApplicant.Read(packet.GetUInt32(), isLeader, packet));
        // The rows are keyed by id, so of two entries with the same id only the first is kept.
        _list.Fill(applicants.DistinctBy(static applicant => applicant.Id));
        _page.SetPages(page, pages);
    }

    void HandleUpdate(InPacket packet)
    {
        const byte LISTED = 0, UNLISTED = 1;

        if (!window.IsOpen) return;
        var id = packet.GetUInt32();
        var kind = packet.GetUInt8();
        // An UNLISTED packet is read no further than its kind. A LISTED one continues with the
        // leader flag and the applicant's details. Other kinds change nothing.
        if (kind == UNLISTED) _list.RemoveKey(id);
        else if (kind == LISTED) _list.Put(FinderApplicant.Read(id, packet.GetBool(), packet));
    }

    /// <summary>
    /// Only creates the packet. The row sends it, so that the waiting state belongs to that row and
    /// the others stay usable.
    /// </summary>
    OutPacket AnswerTo(FinderApplicant applicant, bool isAccepted) =>
        OutPacket.Create(PacketCode.FINDER_APPLICANT_RESPONSE).AddUInt8(Type).AddUInt32(applicant.Id).AddBool(isAccepted);

    void HandleResponse(InPacket packet)
    {
        var id = packet.GetUInt32();
        var result = packet.GetUInt8();
        // Both results mean that the applicant is no longer waiting. After any other result the
        // row stays, and the leader can answer again.
        if (result is DONE or GONE) _list.RemoveKey(id);
        // By design, these two results always open a message box. The others open only one at a time.
        var instanceId = result is GONE or NOT_LEADER ? 0 : Node.Id;
        s_responseTexts.ShowText(result, packet, instanceId);
    }
}

/// <summary>An applicant's row. It has its own spinner for the request that it sends.</summary>
/// <param name="answer">Creates the packet that accepts or refuses the applicant.</param>
public sealed class UIFinderApplicant(FinderApplicant applicant, Func<FinderApplicant, bool, OutPacket> answer) : Composite
{
    readonly Spinner _spinner = new(24) { Visible = false };
    Row _buttons = null!;

    protected override Element Layout() => new ListEntry(new Portrait(applicant.ClassData), applicant.Name)
    {
        Line = T("{1}, level {0}", applicant.Level, applicant.ClassName),
        LineText = { IsPlainText = true },
        Right =
        [
            _spinner,
            _buttons = new Row
            {
                Gap = Theme.Gap,
                Visible = applicant.CanAnswer,
                Children =
                [
                    new Button(T("Refuse")) { Name = "_cancelButton", Clicked = () => Send(isAccepted: false) },
                    new Button(Icon.Check, Phrase.Accept) { Name = "_acceptButton", Clicked = () => Send(isAccepted: true) },
                ],
            },
        ],
    };

    /// <summary>
    /// Request.Send reports the waiting state through ShowWaiting, which swaps the buttons for the
    /// spinner.
    /// </summary>
    void Send(bool isAccepted) => Request.Send(this, ShowWaiting, answer(applicant, isAccepted));

    void ShowWaiting(bool isWaiting)
    {
        _spinner.Visible = isWaiting;
        // Hiding the buttons prevents a second answer while the first is pending. Showing them
        // again does not give them to an ordinary member, because a request starts only from these
        // buttons, which are visible only if CanAnswer is set.
        _buttons.Visible = !isWaiting;
    }
}
