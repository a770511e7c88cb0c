/*
 * Shows the player's own party status and a paged list of posts, and lets the player apply to a
 * post or withdraw. Opening resets the window and requests both the status and page 1, which
 * HandleData and HandleList fill in. HandleListUpdate and HandleApply then change single posts by
 * their id. A click in a row goes through HandleElementSelect, which asks for a password if
 * needed, to Apply, which lets the row send the request.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Social;

/// <summary>The party finder: the player's party and its post, and a paged list of other parties' posts.</summary>
public sealed partial class UIPartyFinder(UIWindow window) : Panel
{
    const byte PARTY_FINDER_TYPE = 0;

    /// <summary>The result of applying to a post that no longer exists.</summary>
    const byte POST_GONE = 2;

    static readonly ResultTexts s_removeTexts = new() { { 1, T(3116, "Your party has no post.") }, { 2, FinderTexts.NotLeader } };

    static readonly ResultTexts s_applyTexts = new()
    {
        { POST_GONE, T(3120, "This post has been taken down.") }, { 3, FinderTexts.InParty }, { 4, FinderTexts.Full }, { 5, FinderTexts.Refused },
    };

    protected override void OnCreate()
    {
        Listen(window.OnStateChangeEvent, HandleStateChange);
        On(PacketCode.PARTY_FINDER_DATA, HandleData);
        On(PacketCode.PARTY_FINDER_LIST, HandleList);
        On(PacketCode.PARTY_FINDER_LIST_UPDATE, HandleListUpdate);
        On(PacketCode.PARTY_FINDER_APPLY, HandleApply);
        On(PacketCode.PARTY_FINDER_RECRUIT_REMOVE, static packet => s_removeTexts.Show(packet));
    }

    public void ShowApplicants()
    {
        // The type is set first, because opening the window sends it at once with the request for
        // page 1.
        UIWindow.Find<UIFinderApplicantWindow>()?.Type = PARTY_FINDER_TYPE;
        UIWindow.Open<UIFinderApplicantWindow>(this);
    }

    void HandleStateChange(bool isOpen)
    {
        // The server is told of closing as well as opening, so this stands before the early
        // return.
        OutPacket.Create(PacketCode.PARTY_FINDER).AddBool(isOpen).Send();
        if (!isOpen) return;
        // A null status hides the buttons and the text, so nothing from an earlier visit can be
        // clicked before the server answers.
        ShowStatus(null, 0);
        _memberContent.Show([]);
        _list.Clear();
        // Hidden until the server has answered that there are no posts.
        _list.Empty!.Visible = false;
        OutPacket.SendSimple(PacketCode.PARTY_FINDER_DATA);
        HandlePageChanged(1);
    }

    void HandlePageChanged(int page) => SendRequest(PacketCode.PARTY_FINDER_LIST, packet => packet.AddInt32(page));

    void HandleData(InPacket packet)
    {
        if (!window.IsOpen) return;
        var status = (FinderStatus)packet.GetUInt8();
        // The applicant count is in the packet only if the party has a post, and it stands before
        // the seats. Status 3, LeaderWithPost, is followed by an int and then the seats; status 0,
        // Alone, is followed by the seats directly. Reading the int in the wrong case would shift
        // the seats.
        ShowStatus(status, status is FinderStatus.MemberWithPost or FinderStatus.LeaderWithPost ? packet.GetInt32() : 0);
        _memberContent.Show(FinderSeat.ReadAll(packet));
    }

    /// <summary>
    /// Null stands for a status that is not yet known. With a post there is no text, because the
    /// buttons take its place; changing the post or taking it down is left to the leader.
    /// </summary>
    void ShowStatus(FinderStatus? status, int applicants)
    {
        _noneText.Caption = status switch
        {
            FinderStatus.Alone => T(3086, "Join a party below, or gather your own."),
            FinderStatus.LeaderWithoutPost => T(3091, "Your party is not looking for anybody."),
            FinderStatus.MemberWithoutPost => T(3125, "Only your leader can put up a post."),
            _ => default,
        };
        _noneRecruitButton.Visible = status is FinderStatus.Alone or FinderStatus.LeaderWithoutPost;
        _leaderApplicantsButton.Visible = status is FinderStatus.MemberWithPost or FinderStatus.LeaderWithPost;
        _leaderRecruitButton.Visible = _leaderRemoveButton.Visible = status is FinderStatus.LeaderWithPost;
        _leaderApplicantsButton.Count = Math.Max(0, applicants);
    }

    void HandleList(InPacket packet)
    {
        if (!window.IsOpen) return;
        // A bool and two ints that the window does not need.
        packet.Skip(sizeof(bool) + 2 * sizeof(int));
        var pages = packet.GetInt32();
        var page = packet.GetInt32();
        var posts = packet.List(packet.GetInt32(), static packet => FinderPost.Read(packet.GetUInt32(), packet));
        _list.Fill(posts.DistinctBy(static post => post.Id));
        _listPage.SetPages(page, pages);
    }

    void HandleListUpdate(InPacket packet)
    {
        // Only posts on the page that is shown can be found. For others the rest of the packet is
        // left unread, so an update never adds a post.
        var post = _list.Find(packet.GetUInt32());
        var isRemoved = packet.GetBool();
        if (post is null) return;
        if (isRemoved) _list.RemoveKey(post.Id);
        else _list.Put(FinderPost.Read(post.Id, packet));
    }

    void HandleElementSelect(FinderPost post, bool isApplying)
    {
        // Withdrawing never needs a password, even if the post is locked.
        var needsPassword = isApplying && post.State == JoinState.Locked;
        // Show follows Open, because the opening itself resets the dialog and would drop the
        // callback.
        if (needsPassword) UIWindow.Open<UIFinderPassword>(this)?.Show(password => Apply(post.Id, isApplying: true, password));
        else Apply(post.Id, isApplying, null);
    }

    void Apply(uint id, bool isApplying, string? password)
    {
        // The post may have been removed while the password was typed.
        if (_list.FindRow<UIPartyFinderElement>(id) is not { } row) return;
        var packet = OutPacket.Create(PacketCode.PARTY_FINDER_APPLY).AddUInt32(id).AddBool(isApplying);
        // The string is added only for a locked post, so the packet has one field more in that
        // case.
        if (password is not null) packet.AddString(password);
        row.Send(packet);
    }

    void HandleApply(InPacket packet)
    {
        var id = packet.GetUInt32();
        var result = packet.GetUInt8();
        var state = (JoinState)packet.GetUInt8();
        if (result == POST_GONE) _list.RemoveKey(id);
        else if (_list.Find(id) is { } post) _list.Put(post with { State = state });
        // The id prevents a second message box while one is open.
        s_applyTexts.ShowText(result, packet, instanceId: Node.Id);
    }

    void OnClickRecruit() => UIWindow.Open<UIPartyFinderRecruit>(this);
    void OnClickRemove() => SendRequest(PacketCode.PARTY_FINDER_RECRUIT_REMOVE);
}
