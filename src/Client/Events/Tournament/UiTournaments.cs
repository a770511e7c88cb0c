/*
 * Asks the server for the tournaments when the window opens and shows the details of the selected
 * one. HandleWindowState sends the request, HandleOpen fills the list and selects an entry,
 * OnTournamentSelect requests its details, and HandleSelectTournament shows them. _selectedId
 * links these steps, so a list that arrives again keeps the selection. Both packet handlers ignore
 * answers that arrive after the window has closed.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Events;

/// <summary>The list of tournaments. Its button requests the window of the selected one.</summary>
public sealed partial class UiTournaments(UIWindow window) : Panel
{
    /// <summary>
    /// 0 means that nothing is selected yet, and HandleOpen then takes the first tournament.
    /// </summary>
    uint _selectedId;

    protected override void OnCreate()
    {
        On(PacketCode.TOURNAMENT_OPEN, HandleOpen);
        On(PacketCode.TOURNAMENT_SELECT, HandleSelectTournament);
        Listen(window.OnStateChangeEvent, HandleWindowState);
        Listen(UserManager.OnChangeMap, _ => window.Hide());
        Listen(UserManager.OnWorldTeleportEvent, window.Hide);
    }

    void HandleWindowState(bool open)
    {
        // Reset on opening and on closing, so each opening starts with the first tournament.
        _selectedId = 0;
        _detail.Visible = false;
        if (open) SendRequest(PacketCode.TOURNAMENT_OPEN, static packet => packet.AddBool(true));
        else OutPacket.Create(PacketCode.TOURNAMENT_OPEN).AddBool(false).Send();
    }

    void HandleOpen(InPacket packet)
    {
        if (!window.IsOpen) return;
        _tournaments.Fill(packet.List(packet.GetUInt8(), TournamentModel.Read));
        _content.Visible = _tournaments.Count > 0;
        _noTournaments.Visible = _tournaments.Count == 0;
        _detail.Visible = false;
        // A list that arrives while a tournament is selected must not jump back to the first one.
        var choosesFirst = _selectedId == 0 && _tournaments.Count > 0;
        _tournaments.Select(choosesFirst ? _tournaments.Models[0].Id : _selectedId);
    }

    void OnTournamentSelect(TournamentModel tournament)
    {
        // Stored before the answer arrives, so a list that comes in between selects this
        // tournament again.
        _selectedId = tournament.Id;
        _detail.Visible = false;
        SendRequest(PacketCode.TOURNAMENT_SELECT, packet => packet.AddUInt32(tournament.Id));
    }

    /// <summary>
    /// The fields are read in the order in which the packet holds them. Moving a read shifts every
    /// value after it.
    /// </summary>
    void HandleSelectTournament(InPacket packet)
    {
        if (!window.IsOpen) return;
        var id = packet.GetUInt32();
        var name = packet.GetString();
        var description = packet.GetString();
        var state = (TournamentState)packet.GetUInt8();
        var status = TournamentStatus.Read(packet);
        var timeLabel = packet.GetString();
        // The callback turns the seconds left into text, so the line can change from a remaining
        // time to the state once they run out.
        _dateText.CountDown(new(packet.GetInt64()), left => Date(state, status, timeLabel, left));
        _actionButton.Visible = packet.GetBool();
        // Each line starts with "* ", so the joined text is empty only if there are no
        // requirements. The heading is then hidden too.
        _requirementsText.Text = string.Join("<br>", packet.List(packet.GetUInt8(), static one => $"* {ReadRequirement(one)}"));
        _requirements.Visible = _requirementsText.Text != "";
        _selectedId = id;
        _nameText.Text = name;
        _descriptionText.Text = description;
        _detail.Visible = true;
        _poster.Scenery = new($"{id}", s_moods[id % s_moods.Length], Skyline.Masts);

        _actionButton.Caption = state switch
        {
            TournamentState.Register => T(2593, "Registration"),
            TournamentState.Selection or TournamentState.InProgress => T(2594, "View"),
            TournamentState.Finish => T(2595, "Results"),
            // Other states have no caption.
            _ => _actionButton.Caption,
        };
        var tab = state == TournamentState.Register ? TournamentTab.RegisterTab : TournamentTab.InformationTab;
        // The click sends the id and tab of this answer, not whatever _selectedId holds by then.
        _actionButton.Clicked = () => OutPacket.Create(PacketCode.TOURNAMENT_INFO_REQUEST).AddBool(true).AddUInt32(id).AddUInt8((byte)tab).Send();
    }

    static string ReadRequirement(InPacket packet)
    {
        const byte NUMBER = 0, TEXT = 1, CLASS = 2, ITEM = 3;

        // All three fields are read before the early return. Otherwise the next requirement in the
        // list would start in the middle of this one.
        var text = TournamentText.Of(packet.GetInt32());
        var value = packet.GetInt32();
        var kind = packet.GetUInt8();
        // A negative value means that the text has nothing to fill in.
        if (value < 0) return text;
        return kind switch
        {
            NUMBER => CurrencyConverter.Fill(text, value),
            TEXT => MyUtil.BuildString(text, TournamentText.Of(value)),
            CLASS => MyUtil.BuildString(text, DatabaseManager.GetCharacterName(value)),
            ITEM => MyUtil.BuildString(text, Item.NameOf(value)),
            _ => "",
        };
    }

    static string Date(TournamentState state, TournamentStatus status, string timeLabel, long seconds)
    {
        // While time is left, the headline and the remaining time are shown. At 0 or below, the
        // state decides: a finished or canceled tournament shows only its state, without "Now".
        if (seconds > 0) return $"{status.Headline} {TournamentStatus.RemainingText(timeLabel, seconds)}";
        return state switch
        {
            TournamentState.InProgress => Now + status.Addition,
            TournamentState.Finish or TournamentState.Canceled => status.State.SetColorID(status.ColorID),
            _ => $"{Now} - {status.State.SetColorID(status.ColorID)}",
        };
    }

    static Caption Now => T(2686, "Now");
}
