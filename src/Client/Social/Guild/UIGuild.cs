/*
 * Runs the guild window. Opening it shows the known name and emblem and selects the overview;
 * selecting a page requests its content, and the handlers registered in OnCreate fill it in.
 * Clicks send requests, while the lists change when the server's answer arrives. The handlers
 * share _toggleId, _selectsRow and _allianceId, and call UpdateButtons after a change to the lists
 * or the alliance.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Social;

/// <summary>The window of the player's guild: overview, members, allies and enemies. Only the master can manage it.</summary>
public sealed partial class UIGuild(UIWindow window) : Panel
{
    /// <summary>
    /// The values are tab numbers and indexes of _pages. Overview must stay 0, the tab that
    /// HandleWindowState opens.
    /// </summary>
    enum Page { Overview, Members, Alliance, Hostile }

    static readonly ResultTexts s_rankResults = new()
    {
        { 2, T(755, "Only the master can change ranks.") },
        { 3, T(756, "The guild has enough assistants.") },
        { 4, T(757, "The guild has enough battle masters.") },
        { 5, T(878, "The guild has enough marksmen.") },
    };

    /// <summary>
    /// Codes 0 and 255 have no text here, because HandleMemberLeave treats them as success.
    /// </summary>
    static readonly ResultTexts s_leaveResults = new()
    {
        { 1, GuildTexts.NoGuild },
        { 2, T(750, "This player is not in your guild.") },
        { 3, T(751, "Only the master can expel members.") },
        { 4, T(752, "The master cannot leave the guild, only disband it.") },
        { 5, T(753, "Nobody can leave a guild during a war.") },
        { 6, T(754, "Nobody can leave a guild while it fights in an event.") },
    };

    static readonly ResultTexts s_allianceResults = new() { { 1, GuildTexts.NoAlliance }, { 2, GuildTexts.AllianceLocked } };

    /// <summary>The selected page.</summary>
    Page _toggleId;

    /// <summary>
    /// Equals the id of the guild that leads the alliance, which is how UpdateButtons recognises
    /// the leader. It is 0 without an alliance.
    /// </summary>
    uint _allianceId;

    /// <summary>
    /// Whether the next list selects a row automatically, because the player has just opened its page. Later lists don't: otherwise a second
    /// click on "Make peace" would include the next enemy, too.
    /// </summary>
    bool _selectsRow;

    protected override void OnCreate()
    {
        Listen(window.OnStateChangeEvent, HandleWindowState);
        Listen(Channels.PlayerGuildChange, () => { if (!GuildManager.IsInGuild()) window.Hide(); });
        // A closed window can skip this, as opening it requests the overview again.
        Listen(GuildManager.OnRelationsChange, () => { if (window.IsOpen) RequestInBackground(RefreshRelations); });
        // Not tied to a page, unlike the lists below: RefreshRelations requests it while another
        // page is visible, and _allianceId must still be updated.
        On(PacketCode.GUILD_DATA, HandleData);
        OnPage(Page.Members, PacketCode.GUILD_MEMBERS, HandleMembers);
        OnPage(Page.Alliance, PacketCode.GUILD_ALLIANCE, packet => Fill(_alliances, packet));
        OnPage(Page.Hostile, PacketCode.GUILD_HOSTILE, packet => Fill(_hostiles, packet));
        On(PacketCode.GUILD_ANNOUNCEMENT, packet => SetAnnouncementText(packet.GetString()));
        On(PacketCode.GUILD_POSITION, HandlePosition);
        On(PacketCode.GUILD_LEAVE, HandleMemberLeave);
        On(PacketCode.GUILD_ALLIANCE_REMOVE, HandleAllianceRemove);
        On(PacketCode.GUILD_HOSTILE_REMOVE, HandleHostileRemove);

        // Hidden pages need no updates, because they request their list when they are selected.
        void OnPage(Page page, ushort code, Action<InPacket> handler) => On(code, packet => { if (_toggleId == page) handler(packet); });
    }

    void HandleWindowState(bool open)
    {
        if (!open) return;
        if (GuildManager.GetGuildInfo() is not { } guild)
        {
            window.Hide();
            PopUp.ShowError(GuildTexts.NoGuild);
            return;
        }
        // Shown at once from what GuildManager knows. HandleData repeats it, in case the name or
        // emblem arrived later.
        ShowGuild(guild);
        // Selecting the tab that is already selected raises no event.
        if (_tabs.Selected == 0) Select(Page.Overview);
        else _tabs.Selected = 0;
    }

    /// <summary>
    /// Clears the selections before UpdateButtons, so that a row chosen on an earlier visit leaves
    /// no button enabled while the new list is on its way.
    /// </summary>
    void Select(Page page)
    {
        _toggleId = page;
        _selectsRow = true;
        _members.Select(null);
        _alliances.Select(null);
        _hostiles.Select(null);
        UpdateButtons();
        _pages[(int)page].Refresh();
    }

    /// <summary>Requests the visible page again, and the overview, which says which guild leads the alliance.</summary>
    void RefreshRelations()
    {
        _pages[(int)Page.Overview].Refresh();
        // On the overview, this would send the same request twice. Unlike Select, the method
        // leaves _selectsRow alone.
        if (_toggleId != Page.Overview) _pages[(int)_toggleId].Refresh();
    }

    /// <summary>
    /// Derives every button from the current rank, alliance and selection, so it must run again
    /// whenever one of them changes.
    /// </summary>
    void UpdateButtons()
    {
        var isMaster = GuildManager.IsGuildMaster();
        var own = GuildManager.ID;
        _disbandButton.Visible = _announcementButton.Visible = _membersButtons.Visible = _hostileMasterButtons.Visible = isMaster;
        _leaveButton.Visible = GuildManager.IsGuildMember();
        _allianceMasterButtons.Visible = isMaster && _allianceId != 0 && _allianceId == own;
        // The test for 0 matters here: without an alliance, 0 differs from the player's guild too,
        // and "Leave alliance" would appear. With guild 7, alliance 7 shows the leader's footer
        // and alliance 9 this one.
        _allianceMemberButtons.Visible = isMaster && _allianceId != 0 && _allianceId != own;

        // The master's own row allows neither button, as the master can only disband the guild.
        _memberRankButton.Interactable = _memberKickButton.Interactable = _members.Selected is { } member && member.Id != UserManager.ID;
        _allianceDisbandButton.Interactable = _allianceLeaveButton.Interactable = _alliances.Count > 0;
        // The list can contain the player's own guild, which leaves through the other buttons
        // instead.
        _allianceKickButton.Interactable = _alliances.Selected is { } ally && ally.Id != own;
        _hostileButton.Interactable = _hostiles.Selected is { } enemy && enemy.Id != own;
    }

    void Warn(Caption question, Caption accept, Action act) =>
        Confirm(GuildTexts.Guild, question, accept, T(723, "Cancel"), act, isDanger: true);

    // The overview

    void ShowGuild(GuildInfo guild)
    {
        _nameText.Text = guild.Name;
        _emblemImage.Sprite = guild.EmblemSprite;
    }

    void HandleData(InPacket packet)
    {
        if (GuildManager.GetGuildInfo() is { } guild) ShowGuild(guild);
        // The named arguments are read in this order, the score first. Announcement, alliance id
        // and alliance name follow in the packet.
        ShowFacts(score: packet.GetInt32(), members: packet.GetInt32());
        SetAnnouncementText(packet.GetString());
        SetAlliance(packet.GetUInt32(), packet.GetString());
    }

    void ShowFacts(int score, int members)
    {
        _scoreText.Text.Caption = T(696, "{0}", CurrencyConverter.ConvertToString(score));
        _membersText.Text.Caption = T(700, "{0}", members);
    }

    void SetAnnouncementText(string text)
    {
        _announcement.Text = text;
        _noAnnouncement.Visible = text == "";
    }

    void SetAlliance(uint id, string name)
    {
        _allianceId = id;
        // Hidden without a name, as the caption would end after "Alliance:".
        _allianceText.Visible = name != "";
        _allianceText.Caption = T(1585, "Alliance: {0}", name.ToSafeName());
        _allianceText.Color = DatabaseManager.GetColor(ItemColorType.EXCELLENT);
        UpdateButtons();
    }

    void HandleClickAnnouncement() => UIWindow.Open<UIGuildAnnouncementEditor>(this)?.Show(_announcement.Text, static text =>
    {
        // Checked again, because the rank can change while the editor is open. The page shows the
        // new text when the server sends GUILD_ANNOUNCEMENT.
        if (GuildManager.IsGuildMaster()) OutPacket.Create(PacketCode.GUILD_ANNOUNCEMENT).AddString(text).Send();
    });

    void HandleClickLeave() => Warn(T(720, "Do you want to leave your guild?"), T(722, "Leave"), () =>
    {
        window.Hide();
        // Leaving and expelling use the same packet; the player's own id makes it a departure.
        SendLeave(UserManager.ID);
    });

    void HandleClickDisband() => Warn(T(719, "Disband your guild? Its name, its emblem and its score are gone for good."), T(721, "Disband"), () =>
    {
        window.Hide();
        OutPacket.SendSimple(PacketCode.GUILD_REMOVE);
    });

    // Members

    static void SendLeave(uint member) => OutPacket.Create(PacketCode.GUILD_LEAVE).AddUInt32(member).Send();

    void HandleMembers(InPacket packet)
    {
        // The list starts with its length in one byte, so it holds 255 members at most. Rows are
        // keyed by id, so of two entries with the same id the first is kept.
        _members.Fill(packet.List(packet.GetUInt8(), GuildMember.Read).DistinctBy(static member => member.Id));
        // Without a master in the list, the id is null and nothing is selected.
        if (_selectsRow) _members.Select(_members.Models.FirstOrDefault(static member => member.Ranking == GuildRankingType.MASTER)?.Id);
        _selectsRow = false;
        UpdateButtons();
    }

    void HandleClickRank()
    {
        if (_members.Selected is not { } member || member.Id == UserManager.ID || !GuildManager.IsGuildMaster()) return;
        UIWindow.Open<UIGuildRank>(this)?.Show(member, rank =>
        {
            // Looks the member up again, since they may have left or changed rank while the window
            // was open. Choosing the present rank sends nothing.
            if (_members.Find(member.Id) is { } listed && listed.Ranking != rank)
                OutPacket.Create(PacketCode.GUILD_POSITION).AddUInt32(member.Id).AddUInt8(rank).Send();
        });
    }

    void HandlePosition(InPacket packet)
    {
        // After a refusal the method stops here, before reading an id and a rank.
        if (!s_rankResults.CheckResult(packet)) return;
        if (_members.Find(packet.GetUInt32()) is { } member) _members.Put(member with { Ranking = packet.GetUInt8() });
    }

    void HandleClickKick()
    {
        // UpdateButtons disables the button for the player's own row; this also refuses a row with
        // the rank of master.
        if (_members.Selected is not { } member || member.Ranking == GuildRankingType.MASTER || !GuildManager.IsGuildMaster()) return;
        // Keeps the member from the moment of the click, so a selection changed while the question
        // is open expels nobody else.
        Warn(T(724, "Expel {0} from the guild?", member.Name.ToSafeName()), T(725, "Expel"), () => SendLeave(member.Id));
    }

    /// <summary>
    /// Handles departures of others and of the player. Result 0 is followed by the id of who left,
    /// while 255 means this player and no id is read. Another member's departure just removes a
    /// row; the player's own also closes the window and updates the character.
    /// </summary>
    void HandleMemberLeave(InPacket packet)
    {
        const byte MEMBER_LEFT = 0, PLAYER_EXPELLED = 255;

        var result = s_leaveResults.Show(packet);
        if (result is not (MEMBER_LEFT or PLAYER_EXPELLED)) return;
        var id = result == MEMBER_LEFT ? packet.GetUInt32() : UserManager.ID;
        _members.RemoveKey(id);
        UpdateButtons();
        if (id != UserManager.ID) return;
        window.Hide();
        if (ViewportManager.Me is not { } me) return;
        me.LeaveGuild();
        // Comes after LeaveGuild, so that listeners which ask for the player's guild see the state
        // after leaving.
        GuildManager.NotifyPlayerGuildIDChanged();
    }

    // Allies and enemies

    void Fill(Rows<RelatedGuild> rows, InPacket packet)
    {
        // Has no length in front, unlike the members: entries are read until the packet ends.
        rows.Fill(packet.ReadToEnd(RelatedGuild.Read).DistinctBy(static guild => guild.Id));
        if (_selectsRow) rows.SelectCurrentOrFirst();
        _selectsRow = false;
        UpdateButtons();
    }

    static void SendRemoveAlliance(uint guild)
    {
        // One packet serves three buttons: the own id leaves or ends the alliance, another id
        // expels that guild. A 0 means that no row was selected, and nothing is sent.
        if (guild != 0) OutPacket.Create(PacketCode.GUILD_ALLIANCE_REMOVE).AddUInt32(guild).Send();
    }

    static void HandleClickAllianceLeave() => SendRemoveAlliance(GuildManager.ID);
    void HandleClickAllianceKick() => SendRemoveAlliance(_alliances.Selected?.Id ?? 0);

    /// <summary>Ends the alliance: its leader, the player's guild, leaves. By design, nothing is sent if that guild is not listed.</summary>
    void HandleClickAllianceDisband()
    {
        if (_alliances.Find(GuildManager.ID) is not null) SendRemoveAlliance(GuildManager.ID);
    }

    void HandleAllianceRemove(InPacket packet)
    {
        if (!s_allianceResults.CheckResult(packet)) return;
        var id = packet.GetUInt32();
        // If the player's own guild is out, the whole alliance is gone from its view, so the list
        // and the alliance line are cleared. Otherwise one row goes.
        if (id == GuildManager.ID)
        {
            _alliances.Clear();
            SetAlliance(0, "");
        }
        // Selects no other guild, so that a second click does not expel that one, too.
        else _alliances.RemoveKey(id);
        UpdateButtons();
    }

    void HandleClickHostileCancel()
    {
        if (_hostiles.Selected is { } enemy) OutPacket.Create(PacketCode.GUILD_HOSTILE_REMOVE).AddUInt32(enemy.Id).Send();
    }

    void HandleHostileRemove(InPacket packet)
    {
        // The id is read on success alone. The row disappears here, not at the click, so a refused
        // request leaves the enemy listed.
        if (packet.GetSuccess()) _hostiles.RemoveKey(packet.GetUInt32());
        UpdateButtons();
    }
}
