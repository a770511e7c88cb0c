/*
 * Builds the tournament window: a list, the details of the selected tournament, and a notice for
 * when there are none. Layout creates the controls and stores them in fields, which the packet
 * handlers of UiTournaments later fill, show or hide. Choosing an entry calls OnTournamentSelect,
 * and the details stay hidden until the server has answered. UiTournamentTabItem turns one
 * TournamentModel into a list entry.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Events;

partial class UiTournaments
{
    /// <summary>The item whose icon represents tournaments.</summary>
    internal const ushort TROPHY = 7215;

    /// <summary>
    /// Indexed by the tournament id modulo the length, so a tournament keeps its mood: id 6 gives 6
    /// % 4 = 2, Mood.Gold. Reordering or adding moods changes the posters of existing tournaments.
    /// </summary>
    static readonly Mood[] s_moods = [Mood.Dusk, Mood.Noon, Mood.Gold, Mood.Frost];

    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Tournaments"), static window => new UiTournaments(window))
    {
        // Leaves space beside it for the window of the selected tournament.
        Size = WindowSize.Wide with { Width = 642 }, DisconnectEvent = NetworkManager.OnDisconnect,
        With = [new MenuTile(MenuEntry.Tournaments), new FeatureElement(FeatureId.Tournament)],
    };

    [Gallery] static Locator Sample(GameDriver driver) => driver.Open<UiTournaments>();

    /// <summary>
    /// Layout assigns these fields. Until it has run they are null, and a handler that uses them
    /// would throw.
    /// </summary>
    SideList<TournamentModel> _tournaments = null!;
    Element _content = null!, _detail = null!, _requirements = null!, _noTournaments = null!;
    Poster _poster = null!;
    Label _nameText = null!, _dateText = null!, _descriptionText = null!, _requirementsText = null!;
    Button _actionButton = null!;

    /// <summary>Loads the icon only when the window opens.</summary>
    protected override void OnEnable() => _poster.Icons.Show([new Item(TROPHY)]);

    protected override Element Layout()
    {
        // The key is the id that HandleOpen passes to Select, so both must stay the same value.
        _tournaments = new(static model => new UiTournamentTabItem(model))
        {
            Width = 252, Grow = 1, Key = static model => model.Id, Chosen = OnTournamentSelect,
        };
        // HandleOpen shows exactly one of the two children, depending on whether the list has
        // entries.
        return new Stack
        {
            Children =
            [
                _content = new Row
                {
                    Gap = Theme.WideGap, AlignChildren = Align.Stretch, Children = [new ScrollView { Children = [_tournaments] }, _detail = Detail()],
                },
                _noTournaments = new EmptyState(Icon.Trophy, T("No tournament is announced")) { Visible = false },
            ],
        };
    }

    /// <summary>
    /// Starts hidden because its labels are empty until HandleSelectTournament fills them. The
    /// nested initialisers also assign the fields, so removing a control here leaves its field
    /// null.
    /// </summary>
    Column Detail() => new()
    {
        Grow = 1, Gap = Theme.Gap, Visible = false,
        Children =
        [
            _poster = new Poster { Height = 168 },
            _nameText = new Label { Look = Look.Title, Lines = 1, IsPlainText = true },
            new Row { Gap = Theme.Gap, Children = [new Glyph(Icon.Calendar, 15), _dateText = new Label { Look = Look.Quiet, Grow = 1 }] },
            new ScrollView
            {
                Grow = 1, Gap = Theme.WideGap,
                Children =
                [
                    _descriptionText = new Label(),
                    _requirements = new Column
                    {
                        Children = [new SectionHead(T(2608, "Conditions")), _requirementsText = new Label { Color = Theme.Upgraded }],
                    },
                ],
            },
            new Footer(_actionButton = new Button(T(2594, "View")) { Kind = ButtonKind.Primary, MinWidth = 120 }),
        ],
    };
}

/// <summary>A tournament in the list. Its trophy pulses while it is marked as active.</summary>
sealed class UiTournamentTabItem : ListEntry
{
    public UiTournamentTabItem(TournamentModel model) : base(Trophy(model), model.Name, model.Status.State + model.Status.Addition) =>
        LineColor = DatabaseManager.GetColor(model.Status.ColorID);

    /// <summary>
    /// Only an active tournament gets the fade, which swings down to a quarter of full opacity.
    /// </summary>
    static Glyph Trophy(TournamentModel model) =>
        new(Icon.Trophy) { Color = DatabaseManager.GetColor(model.Status.ColorID), With = model.IsActive ? [new UIFadeInOut { MinAlpha = .25f }] : [] };
}
