/*
 * Shows who takes part in a tournament: a page of players, a page of teams, and a window with a
 * line-up. The base page builds the head, rows and totals, and its subclasses fill them from a
 * packet. A click on a team requests its members, and the answer comes as a packet of its own,
 * which the line-up window handles. Players, teams and members share one row type, coloured by
 * whether the entry is active or a reserve.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Events;

/// <summary>A page that lists participants: a table head, the rows and the totals.</summary>
public abstract class TournamentList<TModel>(ushort code) : TournamentPage(code)
{
    /// <summary>
    /// Content creates the rows, so neither Count nor Fill can be used before it has run.
    /// </summary>
    protected Rows<TModel> Listed { get; private set; } = null!;
    protected Label HeaderText { get; } = new(Points) { Look = Look.Value.In(Theme.Ash) };
    protected Label CountText { get; } = new() { Look = Look.Quiet, Grow = 1 };

    /// <summary>The number of registered teams, or the stake. Hidden if negative.</summary>
    protected Label RegisteredText { get; } = new() { Look = Look.Quiet };

    protected static Caption Points => T(706, "Points");
    /// <summary>
    /// Reads the row count anew at each access, so a page must fill its rows before it takes this
    /// caption.
    /// </summary>
    protected Caption Count => T(2616, "On the list: {0}", Listed.Count);

    protected abstract Element RowOf(TModel model);

    protected override Element Content()
    {
        Listed = new(RowOf) { IsStriped = true, Empty = new EmptyState(Icon.People, T("Nobody has registered yet")) };
        return new Column
        {
            Gap = Theme.Gap,
            Children =
            [
                new TableHead(new TableColumn(T("Name"))) { Padding = (Theme.WideGap, 0), Children = [HeaderText] },
                new ScrollView { Grow = 1, Children = [Listed] },
                new Footer(CountText, RegisteredText),
            ],
        };
    }
}

/// <summary>The list of players, with their points or stakes.</summary>
public sealed class TournamentPlayers() : TournamentList<TournamentParticipantModel>(PacketCode.TOURNAMENT_PLAYERLIST_TAB)
{
    protected override Element RowOf(TournamentParticipantModel model) => new UiTournamentCompetitor(model);

    /// <summary>
    /// The reads must keep the order of the packet: currency id, stake, label, number of players,
    /// then the players. A currency without a text gives an empty name, and the column head falls
    /// back to points.
    /// </summary>
    protected override void Fill(InPacket packet)
    {
        var currency = LanguageManager.GetText(LanguageFile.ItemName, packet.GetUInt16(), "");
        var amount = packet.GetInt64();
        var label = packet.GetString();
        HeaderText.Caption = currency == "" ? Points : currency;
        ShowText(RegisteredText, amount < 0 ? "" : TournamentRegistration.StakedText(currency, amount));
        Listed.Fill(packet.List(packet.GetInt32(), TournamentParticipantModel.Read));
        // With 12 players, the label "Group A" gives "Group A: 12", and an empty label gives "On
        // the list: 12".
        CountText.Caption = label == "" ? Count : T(2661, "{0}: {1}", label, Listed.Count);
    }
}

/// <summary>The list of teams. A click on a team requests its members.</summary>
public sealed class TournamentTeams() : TournamentList<TournamentTeamModel>(PacketCode.TOURNAMENT_TEAMLIST_TAB)
{
    /// <summary>
    /// The team id doubles as the element's name, by which the line-up sample finds its row, as in
    /// TournamentTeams/1.
    /// </summary>
    protected override Element RowOf(TournamentTeamModel team) => new UiTournamentCompetitor(new Emblem(team.IconTeam), team.Name, team.Value, team.Active)
    {
        Name = $"{team.TeamID}", Clicked = () => HandleShowParticipantInfo(team.TeamID),
    };

    /// <summary>
    /// The registered number is sent separately from the rows, so the two totals may differ: 8
    /// registered and 5 listed teams show as 8 and 5.
    /// </summary>
    protected override void Fill(InPacket packet)
    {
        var registered = packet.GetInt32();
        ShowText(RegisteredText, registered < 0 ? "" : T(2657, "Registered teams: {0}", registered));
        Listed.Fill(packet.List(packet.GetInt32(), TournamentTeamModel.Read));
        CountText.Caption = Count;
    }
}

/// <summary>The row of a player or team, with points or stake. Active rows are highlighted.</summary>
public sealed class UiTournamentCompetitor : ListEntry
{
    readonly bool _isActive;

    public UiTournamentCompetitor(TournamentParticipantModel model) : this(
        PortraitOf(model.ClassId), $"{model}", model.Value, model.Active, isReserve: model.TypeOfPlayer == TournamentParticipantModel.RESERVE)
    { }

    /// <summary>
    /// A null value adds no number to the row, whereas 0 is shown. Name and number share one
    /// colour.
    /// </summary>
    public UiTournamentCompetitor(Element lead, string name, long? value, bool isActive, bool isReserve = false) : base(lead, name)
    {
        var color = ColorOf(isActive, isReserve);
        _isActive = isActive;
        Title.Color = color;
        if (value is { } number) Right = [new Label(CurrencyConverter.ConvertToString(number)) { Look = Look.Strong.In(color) }];
    }

    /// <summary>The server sends only the class, so the portrait shows its basic look.</summary>
    static Portrait PortraitOf(byte classId) => new(new CharacterClassData(classId, ChangeUp: 0, Gender: 0, Version: 1, ModelChangeUp: 0), 36);

    /// <summary>
    /// Active is tested first, so an active reserve gets the colour of an active entry, not the
    /// disabled one.
    /// </summary>
    static Color ColorOf(bool isActive, bool isReserve)
    {
        if (isActive) return DatabaseManager.GetColor(ItemColorType.EXCELLENT);
        return isReserve ? DatabaseManager.GetColor(ItemColorType.DISABLED) : Theme.Bone;
    }

    /// <summary>
    /// The highlight is painted before the base draws, so it lies behind the row's content. It
    /// fades from 15% of the title's colour to transparent.
    /// </summary>
    protected override void Draw(Painter painter)
    {
        if (_isActive) painter.Fill(Box, Title.Color.Fade(.15f), Title.Color.Transparent(), Theme.Corner, across: true);
        base.Draw(painter);
    }
}

/// <summary>The window that lists the members of a team, or a single player.</summary>
public sealed class TournamentParticipant(UIWindow window) : Panel
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Line-up"), static window => new TournamentParticipant(window))
    {
        Kind = WindowKind.Dialog, Width = WindowSize.NarrowAndHalf.Width,
    };

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        UiTournamentInfo.Sample(driver, "4 0", TournamentTab.ViewTournamentTeamListTab).Click("TournamentTeams/1");
        return driver.Step(1).Locate<TournamentParticipant>();
    }

    Rows<TournamentParticipantModel> _members = null!;
    Label _countText = null!;

    protected override void OnCreate() => On(PacketCode.TOURNAMENT_PARTICIPANT_INFO, HandleParticipantInfo);

    /// <summary>
    /// Hides the window first, so that a refusal, or an answer that arrives after the tournament
    /// window was closed, leaves no earlier line-up on screen. The rows are filled before the
    /// window is shown again.
    /// </summary>
    void HandleParticipantInfo(InPacket packet)
    {
        window.Hide();
        if (!TournamentText.Refusals.CheckResult(packet)) return;
        if (UIWindow.GetWindow<UiTournamentInfo>() is not { IsOpen: true } owner) return;
        _members.Fill(packet.List(packet.GetInt32(), TournamentParticipantModel.ReadMember));
        _countText.Caption = T(2695, "{0} members", _members.Count);
        // The total appears from two members on, so a single player is shown without it.
        _countText.Visible = _members.Count > 1;
        window.ShowFor(owner);
    }

    protected override Element Layout() => new Column
    {
        Gap = Theme.Gap,
        Children =
        [
            _countText = new Label { Look = Look.Value.In(Theme.Upgraded), TextAlign = Align.Centre },
            new ScrollView { MaxHeight = 378, Children = [_members = new(static member => new UiTournamentCompetitor(member)) { IsStriped = true }] },
        ],
    };
}
