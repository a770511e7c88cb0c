/*
 * Builds the character selection screen and copies the state of the selected character into it.
 * Layout creates the list, the attribute window and the stage, and keeps the controls that change
 * later in fields. From then on Refresh is the path from data to screen: it looks up the selection
 * by _id, updates rows, buttons and figure, and hands the details to Describe and ShowStateTime.
 * It runs after a new selection, a state change from the server and each tick of a running
 * countdown. The subscription reminder is updated separately, by ShowSubscription.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Startup;

partial class Qel_CharacterSelect
{
    /// <summary>
    /// Refresh compares the chosen caption with this one to decide on the danger look, so its
    /// delete case has to return this very field.
    /// </summary>
    static readonly Caption s_delete = T("Delete");

    /// <summary>The list is filled up to this number with empty rows, which create a character when clicked.</summary>
    const int MIN_ROWS = 8;

    // Two rows: the armour from head to foot, then both hands, wings and pet.
    static readonly (byte Slot, Icon Icon)[] s_worn =
    [
        (EquipmentType.HELM, Icon.Helm), (EquipmentType.ARMOR, Icon.Armour), (EquipmentType.GLOVES, Icon.Gloves),
        (EquipmentType.PANTS, Icon.Pants), (EquipmentType.BOOTS, Icon.Boot),
        (EquipmentType.WEAPON_01, Icon.Sword), (EquipmentType.WEAPON_02, Icon.Shield), (EquipmentType.WINGS, Icon.Wings), (EquipmentType.PET, Icon.Paw),
    ];

    /// <summary>
    /// These fields stay null until Layout has run, so nothing that calls Refresh or Select may run
    /// before it.
    /// </summary>
    Rows<CharacterListData> _rows = null!;
    Column _emptyRows = null!;
    Button _createButton = null!;
    Button _deleteOrRestoreButton = null!;
    Button _accountButton = null!;

    WindowFrame _details = null!;
    RadarStats _radarStats = null!;
    Slot[] _slots = null!;
    Label _classText = null!;
    Label _levelText = null!;
    Label _mapText = null!;

    Label _nameText = null!;
    Label _dataText = null!;
    Label _stateText = null!;
    Button _turnLeftButton = null!;
    Button _turnRightButton = null!;
    Button _playButton = null!;
    Label _subscriptionText = null!;

    protected override Element Layout() => AroundFigure(List(), Details(), Stage());

    /// <summary>
    /// A click on a row reaches Select through Changed. The test against _id keeps the row of the
    /// current character from starting another Select.
    /// </summary>
    WindowFrame List() => new(T("Characters"))
    {
        Children =
        [
            // Rows are as wide as the frame, and the marker of the selected row sticks out on the left.
            new ScrollView
            {
                // With 8 rows of 99 this is 793, so the minimum number of rows fits without
                // scrolling.
                Height = MIN_ROWS * UICharacterListItem.HEIGHT + 1,
                Padding = (12, 0, 0, 0),
                ScrollBarSpace = 0,
                Place = Place.Along(Corner.Top, (-30, -6, -18, 0)),
                Children =
                [
                    _rows = new Rows<CharacterListData>(character => new UICharacterListItem(character)
                    {
                        Changed = isOn => { if (isOn && character.ID != _id) Select(character); },
                        DoubleClicked = Play,
                    }) { With = [new ToggleGroup()] },
                    _emptyRows = new Column(),
                ],
            },
            new Row
            {
                Gap = 12,
                Place = Place.Along(Corner.Bottom),
                Children =
                [
                    _createButton = new Button(Icon.Plus, T("Create character")) { Large = true, Look = Look.Value, Grow = 1, Clicked = Create },
                    _deleteOrRestoreButton = new Button(s_delete)
                    {
                        Kind = ButtonKind.Danger, Large = true, Look = Look.Value, MinWidth = 90, Clicked = DeleteOrRestore,
                    },
                ],
            },
            _accountButton = new Button(Icon.Exit) { Size = (36, 36), Place = Place.At(-9, -63), Clicked = ChangeAccount },
        ],
    };

    WindowFrame Details()
    {
        // Made before the window, because its two rows take slices of this array. The order is
        // that of s_worn, so index i means the same piece of equipment in both.
        _slots = [.. s_worn.Select(static worn => new Slot { Sign = worn.Icon, Interactable = false })];
        return _details = new WindowFrame(T("Attributes"))
        {
            Children =
            [
                new Column
                {
                    // The split at 5 follows s_worn: helm to boots are entries 0 to 4, weapons,
                    // wings and pet are 5 to 8. A new entry in the upper group has to move both
                    // slices.
                    Children =
                    [
                        _radarStats = new RadarStats(),
                        new Spacer(33),
                        new Row { Gap = 6, Spread = Spread.Centre, Children = _slots[..5] },
                        new Spacer(6),
                        new Row { Gap = 6, Spread = Spread.Centre, Children = _slots[5..] },
                        new Spacer(18),
                        Line(T("Class"), _classText = new Label { Look = Look.Value }),
                        new Divider(),
                        Line(T("Level"), _levelText = new Label { Look = Look.Value }),
                        new Divider(),
                        Line(T("Map"), _mapText = new Label { Look = Look.Value }),
                    ],
                },
            ],
        };
    }

    /// <summary>
    /// The play button starts disabled and the two optional texts start hidden, so nothing is
    /// offered until Refresh and ShowSubscription have data.
    /// </summary>
    Column Stage() => new()
    {
        Children =
        [
            _subscriptionText = new Label { Look = Look.Text.OnScene, Visible = false },
            new Row
            {
                Width = 564,
                Spread = Spread.Between,
                Children =
                [
                    _turnLeftButton = new Button(Icon.TurnLeft) { Size = (36, 36), IconSize = 24, Clicked = () => figure.Turn(1) },
                    new Column
                    {
                        AlignChildren = Align.Centre,
                        Children =
                        [
                            _nameText = new Label { Look = Look.StageName.OnScene, IsPlainText = true },
                            _dataText = new Label { Look = Look.Field.OnScene },
                        ],
                    },
                    _turnRightButton = new Button(Icon.TurnRight) { Size = (36, 36), IconSize = 24, Clicked = () => figure.Turn(-1) },
                ],
            },
            _stateText = new Label { Look = Look.Text.OnScene, Visible = false },
            new Spacer(36),
            _playButton = new Button(T("Play")) { Kind = ButtonKind.Primary, Size = (360, 60), Look = Look.Large, Interactable = false, Clicked = Play },
        ],
    };

    void Create()
    {
        // Leaving now would lose the answer to "Play".
        var mayBeLetIn = _entering is not null && Request.IsWaiting(this);
        // _entering keeps its value after a refusal, so it is tested together with IsWaiting.
        // Otherwise one refused attempt would block this button for good.
        if (!mayBeLetIn) Leave(SceneID.CharacterCreate);
    }

    /// <summary>
    /// Can be called at any time after Layout, as it derives everything from _characters and _id
    /// and adds nothing twice.
    /// </summary>
    void Refresh()
    {
        // The two loops after this one fit the empty rows to the list. With 3 characters 5 empty
        // rows remain; with 10 the target is Math.Max(0, -2) = 0, so the first loop removes them
        // all and the second adds none.
        foreach (var row in _rows.Each<UICharacterListItem>()) row.Show(row.Character.ID == _id);
        while (_emptyRows.Children.Count > Math.Max(0, MIN_ROWS - _characters.Count)) _emptyRows.Children[^1].Node.Destroy();
        while (_emptyRows.Children.Count < MIN_ROWS - _characters.Count) _emptyRows.Add(new EmptyCharacterRow { Clicked = Create });

        // Null if nothing is selected; each use below has to allow for that.
        var character = Selected;
        _details.Visible = _dataText.Visible = character is not null;
        _playButton.Interactable = character is { CanPlay: true };
        _nameText.Text = character?.Name ?? "";
        // An empty caption means that there is nothing to do, which hides the button. That covers
        // the three locked or disabled states and a missing selection.
        var action = character?.State switch
        {
            CharacterState.Deleted => T("Bring back"),
            CharacterState.Auctioned => T("Take back"),
            CharacterState.TimeLocked or CharacterState.Locked or CharacterState.Disabled or null => default,
            _ => s_delete,
        };
        _deleteOrRestoreButton.Visible = !action.IsEmpty;
        _deleteOrRestoreButton.Caption = action;
        _deleteOrRestoreButton.Kind = action == s_delete ? ButtonKind.Danger : ButtonKind.Normal;
        // Without a character the old details stay in place, but their window was hidden above.
        if (character is not null) Describe(character);
        // Also called with null, so that the figure learns that the selection is empty.
        figure.Show(character, character?.ClassData ?? default, character?.Equipment, character?.PKLevel ?? 0);
        ShowStateTime(character);
    }

    void Describe(CharacterListData character)
    {
        var className = DatabaseManager.GetCharacterName(character.ClassData);
        // The level is argument 0 and the class argument 1, though the class comes first in the
        // text: level 40 gives "class, level 40".
        _dataText.Caption = T(1577, "{1}, level {0}", character.Level, className);
        _radarStats.Show(character.ClassData, character.Stats);
        _classText.Text = className;
        _levelText.Text = character.Level.ToString();
        _mapText.Text = character.MapName;
        for (var i = 0; i < s_worn.Length; i++)
        {
            // Entries with the id Item.Empty count as no equipment. The first match for the slot
            // wins.
            var piece = character.Equipment.FirstOrDefault(piece => piece.SlotId == s_worn[i].Slot && piece.Id != Item.Empty);
            if (piece is null) _slots[i].Art.ClearImage();
            else _slots[i].Art.SetItemIcon(piece.Id, piece.Version);
            // Level 7 shows "+7"; level 0 or an empty slot clears the text left by the previous
            // character.
            _slots[i].CornerText = piece is { Level: > 0 } ? $"+{piece.Level}" : "";
        }
    }

    void ShowStateTime(CharacterListData? character)
    {
        var text = character?.State switch
        {
            CharacterState.Deleted => T(1766, "Can be brought back for {0}"),
            CharacterState.TimeLocked => T(1767, "Free again in {0}"),
            CharacterState.Auctioned => T(2292, "The sale ends in {0}"),
            _ => default,
        };
        // A text exists only for a state that was read from a character, so character is not null
        // after the first test. At 0 seconds the line disappears.
        _stateText.Visible = !text.IsEmpty && character!.StateTime > 0;
        if (_stateText.Visible) _stateText.Text = text.With(MyUtil.SecToString(character!.StateTime, seconds: true));
    }

    /// <summary>Shows a reminder if the subscription ends soon.</summary>
    void ShowSubscription()
    {
        var subscription = LoginData.Subscription;
        // The limit itself counts: with a NotifyTime of 100, the reminder shows at 100 remaining
        // but not at 101.
        _subscriptionText.Visible = subscription.IsActive() && subscription.GetRemainingTime() <= subscription.NotifyTime;
        if (_subscriptionText.Visible)
            _subscriptionText.Caption = T("Your subscription ends in {0}", MyUtil.SecToString(subscription.GetRemainingTime(), seconds: false));
    }
}
