/*
 * Shows the player's own match in a tournament, and the list of matches to watch. Each page fills
 * itself from a packet whose fields are read in order, and a later packet replaces what is shown.
 * For the own match, the state byte decides whether the countdown and the enter button appear. The
 * end of the countdown requests the page again, so the state changes with the server's answer.
 * Entering and watching each send the tournament and match ids, and their answers arrive under the
 * same code as the request.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Events;

/// <summary>The player's next or last match: opponents, score, and the button to enter.</summary>
public sealed class TournamentOwnMatch() : TournamentPage(PacketCode.TOURNAMENT_ENTER_TAB)
{
    /// <summary>
    /// The first two states come with a countdown and the enter button, the other two with a text
    /// instead.
    /// </summary>
    public const byte NOT_YET = 0, DOORS_OPEN = 1, OVER = 2, NO_MATCH = 3;

    /// <summary>Text ids in the tournament language file.</summary>
    const int QUESTION = 526, OVER_TEXT = 527, NO_MATCH_TEXT = 528, NO_TEXT = -1;

    UiTournamentScoreContainer _scoreA = null!, _scoreB = null!;
    Remark _countDown = null!;
    Label _matchStateText = null!, _disclaimer = null!;
    Button _enterButton = null!;

    static Caption Enter => T(2625, "Enter the match");

    /// <summary>
    /// Closes all windows only if the result check accepts the answer. After a refusal they stay
    /// open.
    /// </summary>
    protected override void OnCreate()
    {
        base.OnCreate();
        On(PacketCode.TOURNAMENT_ENTER_MATCH, static packet => { if (TournamentText.Refusals.CheckResult(packet)) UIWindow.CloseAll(); });
    }

    /// <summary>
    /// Reads the packet strictly in sequence: match id, state, side A, side B, start, end, seconds,
    /// and the text id of the disclaimer. Moving one read would shift the fields after it.
    /// </summary>
    protected override void Fill(InPacket packet)
    {
        // The enter button keeps this id and the match id read below, so a click enters the match
        // of this answer, even if TournamentID has changed since.
        var tournament = TournamentID;
        var match = packet.GetUInt32();
        var state = packet.GetUInt8();
        foreach (var side in new[] { _scoreA, _scoreB })
            side.SetData(packet.GetUInt32(), playerName: packet.GetString(), playerColor: packet.GetUInt8(),
                playerScore: packet.GetInt32(), playerResult: packet.GetUInt8());
        var start = packet.GetString();
        var end = packet.GetString();
        var seconds = packet.GetInt64();
        ShowText(_disclaimer, TournamentText.Of(packet.GetInt32()));
        ShowText(_matchStateText, TournamentText.Of(state switch { OVER => OVER_TEXT, NO_MATCH => NO_MATCH_TEXT, _ => NO_TEXT }));
        // State 0 shows the countdown with a disabled button, and state 1 enables the button.
        // States 2 and 3, or an unknown one, hide both, and the method returns before it starts a
        // countdown.
        _countDown.Visible = _enterButton.Visible = state is NOT_YET or DOORS_OPEN;
        _enterButton.Interactable = state == DOORS_OPEN;
        _enterButton.Clicked = () => AskToEnter(tournament, match);
        if (!_countDown.Visible) return;

        // The countdown takes at least one second. With none left, each answer would trigger the next request at once, in an endless loop.
        _countDown.Text.CountDown(new Timer(Math.Max(1, seconds)), DoorText, RequestTab);

        // Only the two states with a countdown get this far, so anything but open doors means that
        // they have yet to open. The start and end texts are shown as the server sent them.
        string DoorText(long left) => state == DOORS_OPEN
            ? T(2623, "The doors close in {0}", Highlighted(left))
            : T(2622, "The doors open in {2}, from {0} to {1}", start, end, Highlighted(left));
    }

    static string Highlighted(long seconds) => $"<b>{Durations.Left(seconds)}</b>".SetColor(Theme.Amber);

    /// <summary>
    /// Sends the request only after the player confirms. The issue check reads the button's state
    /// when it runs, so if a newer answer has disabled the button by then, it returns the phrase
    /// for not open.
    /// </summary>
    void AskToEnter(uint tournament, uint match) => Confirm(Enter, TournamentText.Of(QUESTION), Enter, T(609, Phrase.Cancel),
        () => Request.Send(_enterButton, OutPacket.Create(PacketCode.TOURNAMENT_ENTER_MATCH).AddUInt32(tournament).AddUInt32(match)),
        findIssue: () => _enterButton.Interactable ? default : Phrase.NotOpen);

    protected override Element Content() => new Column
    {
        Gap = Theme.WideGap,
        Children =
        [
            new SectionHead(T("My match")),
            new MatchBackground
            {
                Height = 264,
                Children =
                [
                    new Row
                    {
                        Gap = Theme.WideGap,
                        Children =
                        [
                            _scoreA = new(HandleShowParticipantInfo),
                            new Badge(84) { Icon = Icon.Daggers },
                            _scoreB = new(HandleShowParticipantInfo),
                        ],
                    },
                ],
            },
            _countDown = new Remark(Icon.Stopwatch) { Align = Align.Centre, Sign = { Color = Theme.Amber }, Text = { Look = Look.Field } },
            _matchStateText = new Label { Look = Look.Strong, TextAlign = Align.Centre },
            _disclaimer = new Label { Look = Look.Quiet, TextAlign = Align.Centre },
            new Spacer(),
            new Footer(_enterButton = new Button(Icon.Enter, Enter) { Kind = ButtonKind.Primary, Large = true }),
        ],
    };

    /// <summary>The background of a match: blue on the left, red on the right, and rays of light between them.</summary>
    sealed class MatchBackground : Card
    {
        protected override bool Clips => true;

        /// <summary>
        /// Clips to the rounded corners first, since a clip affects only what is painted after it.
        /// The rays and the two sides then go over the gradient.
        /// </summary>
        protected override void DrawBackground(Painter painter)
        {
            painter.ClipTo(Box, Theme.Corner);
            painter.Fill(Box, Mood.Dusk.Top, Color.Mix(Mood.Dusk.Horizon, Mood.Dusk.Dark, .45f));
            painter.Rays(new(Box.MidX, Box.MidY), Box.Height, Mood.Dusk.Sun);
            Versus.DrawSides(painter, Box);
        }
    }
}

/// <summary>One side of a match. A click requests its players.</summary>
public sealed class UiTournamentScoreContainer : Pickable
{
    public const byte OPEN = 0, WON = 1, LOST = 2, DRAWN = 3, ABSENT = 4;

    readonly Label _scoreText = new() { Look = (Look.Critical with { Size = 48, Line = 54 }).In(Theme.Bone) };
    readonly Label _nameText = new() { Look = Look.BossName.OnScene, Lines = 1, IsPlainText = true }, _resultText = new() { Look = Look.Value.OnScene };
    uint _participantId;

    /// <summary>
    /// The handler reads the id at the time of the click, so it is set once here and follows each
    /// later SetData.
    /// </summary>
    public UiTournamentScoreContainer(Action<uint> showParticipant)
    {
        Grow = 1;
        Padding = Theme.WideGap;
        Clicked = () => showParticipant(_participantId);
        Add(new Column { AlignChildren = Align.Centre, Children = [_scoreText, _nameText, _resultText] });
    }

    /// <summary>
    /// A negative score shows as a dash, while 0 shows as 0. An unknown result keeps the present
    /// text but takes the colour of a decided one.
    /// </summary>
    public void SetData(uint id, string playerName, byte playerColor, int playerScore, byte playerResult)
    {
        _participantId = id;
        _nameText.Text = playerName;
        // The server sends an item colour here, and palette colours in the list of matches.
        _nameText.Color = ItemColorType.GetColor(playerColor);
        _scoreText.Text = playerScore < 0 ? "-" : $"{playerScore}";
        _resultText.Color = playerResult == OPEN ? Theme.Smoke : Theme.Bone;
        _resultText.Text = playerResult switch
        {
            OPEN => "---",
            WON => T(2634, "Won"),
            LOST => T(2635, "Lost"),
            DRAWN => T(2636, "Drawn"),
            ABSENT => T(2637, "Did not come"),
            _ => _resultText.Text,
        };
    }
}

/// <summary>The matches of other players that can be watched.</summary>
public sealed class TournamentWatch() : TournamentPage(PacketCode.TOURNAMENT_SPECTATE_TAB)
{
    Rows<TournamentSpectateModel> _matches = null!;
    Label _competitorsText = null!, _selectionText = null!;
    Button _spectateButton = null!;
    /// <summary>
    /// The id of the selected match, or 0 for none. The watch button is enabled only for an id
    /// other than 0.
    /// </summary>
    uint _spectateMatchID;

    /// <summary>
    /// Shows the server's answer. Unlike the answer to entering a match, it closes no windows here.
    /// </summary>
    protected override void OnCreate()
    {
        base.OnCreate();
        On(PacketCode.TOURNAMENT_SPECTATE_MATCH, static packet => TournamentText.Refusals.Show(packet));
    }

    /// <summary>
    /// Resets the selection before the new rows come in, so the watch button can't send the id of a
    /// match from the previous list.
    /// </summary>
    protected override void Fill(InPacket packet)
    {
        _spectateMatchID = 0;
        _selectionText.Text = "";
        _spectateButton.Interactable = false;
        _matches.Select(null);
        _matches.Fill(packet.List(packet.GetInt32(), TournamentSpectateModel.Read));
        _competitorsText.Caption = _matches.Count == 0 ? "" : T(2688, "Matches: {0}", _matches.Count);
    }

    void HandleOnSelectedSpectate(TournamentSpectateModel match)
    {
        _spectateMatchID = match.Id;
        _selectionText.Text = $"{match.NameA} VS {match.NameB}";
        _spectateButton.Interactable = match.Id != 0;
    }

    /// <summary>
    /// Both ids are read when the request is written, so it carries the match selected last.
    /// </summary>
    void Spectate() => SendRequest(PacketCode.TOURNAMENT_SPECTATE_MATCH, packet => packet.AddUInt32(TournamentID).AddUInt32(_spectateMatchID));

    static Versus RowOf(TournamentSpectateModel match) => new(match.NameA, match.NameB, EmblemOf(match.IconA), EmblemOf(match.IconB))
    {
        Name = $"{match.Id}",
        First = { Color = DatabaseManager.GetColor(match.ColorA) },
        Second = { Color = DatabaseManager.GetColor(match.ColorB) },
    };

    /// <summary>
    /// A side without an icon gets no emblem: the null is passed on to the row.
    /// </summary>
    static Emblem? EmblemOf(Sprite? icon) => icon is null ? null : new Emblem(icon);

    protected override Element Content()
    {
        _matches = new(RowOf)
        {
            Gap = Theme.Gap, Padding = 2, Key = static match => match.Id, Chosen = HandleOnSelectedSpectate,
            Empty = new EmptyState(Icon.ClosedEye, T("No match to watch right now")),
        };
        return new Column
        {
            Gap = Theme.WideGap,
            Children =
            [
                new SectionHead(T("Matches to watch"), _competitorsText = new Label { Look = Look.Quiet }),
                new ScrollView { Grow = 1, Children = [_matches] },
                new Footer(
                    _selectionText = new Label { Look = Look.Quiet, Lines = 1, IsPlainText = true, Grow = 1 },
                    _spectateButton = new Button(Icon.Eye, T("Watch")) { Kind = ButtonKind.Primary, Clicked = Spectate }),
            ],
        };
    }
}
