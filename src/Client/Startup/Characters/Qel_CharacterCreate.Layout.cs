/*
 * Builds the elements of the class selection screen and keeps them in step with the selected
 * class. Layout creates three parts, the class list, the class details and the name entry, and
 * stores the elements that change later in fields. ShowPage fills the list with the rows of the
 * current page, and Refresh carries a changed selection to the list, the figure, the texts and the
 * buttons. UpdateButtonState alone decides what can be used, and also runs when the name changes
 * or a random name is awaited.
 */
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Startup;

partial class Qel_CharacterCreate
{
    /// <summary>
    /// These fields are filled while Layout builds the tree. OnCreate already uses them, so Layout
    /// must have run before it.
    /// </summary>
    Rows<CharacterCreateData> _items = null!;
    Pager _pages = null!;
    Button _backButton = null!;
    Button _accountButton = null!;

    WindowFrame _information = null!;
    Label _descriptionText = null!;
    RadarStats _radarStats = null!;
    Label _weaponText = null!;
    Label _styleText = null!;
    Label _statsText = null!;

    Label _classText = null!;
    Label _requiredLevelText = null!;
    Row _createContent = null!;
    TextField _nameInput = null!;
    Button _randomNameButton = null!;
    Button _createButton = null!;

    protected override Element Layout() => AroundFigure(Classes(), Information(), Stage());

    /// <summary>
    /// A row calls Select only when it is switched on, so the row that loses the selection triggers
    /// nothing. The back and account buttons exclude each other: without characters there is no
    /// list to return to, so changing the account is offered instead. This is decided once, when
    /// the layout is built.
    /// </summary>
    WindowFrame Classes() => new(T("New character"))
    {
        Children =
        [
            new ScrollView
            {
                Height = 810,
                ScrollBarSpace = 0,
                Place = Place.Along(Corner.Top, (-18, -6, -18, 0)),
                Children =
                [
                    _items = new Rows<CharacterCreateData>(data => new UICharacterCreateItem(data) { Changed = isOn => { if (isOn) Select(data); } })
                    {
                        With = [new ToggleGroup()],
                    },
                ],
            },
            new Row
            {
                Gap = 12,
                Spread = Spread.Between,
                Place = Place.Along(Corner.Bottom),
                Children =
                [
                    _backButton = new Button(Icon.Left, T("Characters"))
                    {
                        Large = true, Look = Look.Value, Visible = Qel_CharacterSelect.HasCharacters, Clicked = ShowCharacters,
                    },
                    _accountButton = new Button(Icon.Exit, T("Other account"))
                    {
                        Large = true, Look = Look.Value, Visible = !Qel_CharacterSelect.HasCharacters, Clicked = ChangeAccount,
                    },
                    _pages = new Pager { Changed = _ => ShowPage() },
                ],
            },
        ],
    };

    WindowFrame Information() => _information = new WindowFrame(T("Class"))
    {
        Children =
        [
            new Column
            {
                Children =
                [
                    _descriptionText = new Label { Look = Look.Text, Height = 105 },
                    _radarStats = new RadarStats(),
                    new Spacer(36),
                    Line(T("Weapon"), _weaponText = new Label { Look = Look.Value }),
                    new Divider(),
                    Line(T("Style"), _styleText = new Label { Look = Look.Value }),
                    new Divider(),
                    Line(T("Worth raising"), _statsText = new Label { Look = Look.Value }),
                ],
            },
        ],
    };

    /// <summary>
    /// The level hint and the name row start hidden, because nothing is selected until the server's
    /// data arrives; Refresh then shows whichever applies.
    /// </summary>
    Column Stage() => new()
    {
        Children =
        [
            _classText = new Label { Look = Look.StageName.OnScene },
            new Spacer(12),
            _requiredLevelText = new Label { Look = Look.Field.OnScene, Visible = false },
            _createContent = new Row
            {
                Gap = 6,
                Width = 360,
                Visible = false,
                Children =
                [
                    _nameInput = new TextField { Large = true, Placeholder = T("Name"), Grow = 1, Changed = _ => HandleNameTextModify(), Submitted = Create },
                    _randomNameButton = new Button(Icon.Dice) { Kind = ButtonKind.Normal, Size = (48, 48), IconSize = 21, Clicked = AskForName },
                ],
            },
            new Spacer(18),
            _createButton = new Button(T("Create")) { Kind = ButtonKind.Primary, Size = (360, 60), Look = Look.Large, Clicked = Create },
        ],
    };

    /// <summary>
    /// The rows are created anew for each page and know nothing of the selection, so it has to be
    /// marked again. If the selected class is on another page, no row is marked and the selection
    /// stays.
    /// </summary>
    void ShowPage()
    {
        _items.Clear();
        _items.Fill(_pages.Slice(_data));
        ShowSelection();
    }

    /// <summary>
    /// Compares object identity, so _selected must come from the current _data.
    /// HandleCreateSceneData therefore picks the matching entry of the new list instead of keeping
    /// the old one.
    /// </summary>
    void ShowSelection()
    {
        foreach (var item in _items.Each<UICharacterCreateItem>()) item.Show(item.Data == _selected);
    }

    /// <summary>
    /// Must run after each change of _selected or _creationEnabled. It also copes with no
    /// selection: the details are hidden, the figure disappears and the inputs are locked.
    /// </summary>
    void Refresh()
    {
        ShowSelection();
        _information.Visible = _selected is not null;
        _createContent.Visible = IsSelectedClassAllowed;
        // Not simply the opposite of the name row: if the server has disabled creation, a class
        // without a required level shows neither.
        _requiredLevelText.Visible = _selected is { CanCreate: false };
        // The data object serves as the key, so returning to a class shows its loaded figure again
        // instead of creating another.
        figure.Show(_selected, _selected?.ClassData ?? default, _selected?.Equipment);
        if (_selected is not null)
        {
            var id = _selected.ClassData.Id;
            // Each class has three consecutive texts.
            var advice = id * 3;
            _information.Title = _classText.Text = DatabaseManager.GetCharacterName(id);
            _descriptionText.Text = LanguageManager.GetText(LanguageFile.CharacterDescription, id);
            // For a class with ID 5, advice is 15, so the weapon, style and stats come from texts
            // 15, 16 and 17.
            _weaponText.Text = LanguageManager.GetText(LanguageFile.ClassRecommendationsDesc, advice);
            _styleText.Text = LanguageManager.GetText(LanguageFile.ClassRecommendationsDesc, advice + 1);
            _statsText.Text = LanguageManager.GetText(LanguageFile.ClassRecommendationsDesc, advice + 2);
            _requiredLevelText.Caption = T(2954, "Opens when you have a character of level {0}", _selected.RequiredLevel);
            _radarStats.Show(_selected.ClassData, _selected.Stats);
        }
        UpdateButtonState();
    }

    /// <summary>
    /// The name field is locked while a random name is awaited, so typing cannot collide with the
    /// answer. The create button only needs some text here; Create checks the length. Create also
    /// tests this button's state, so submitting from the name field obeys the same conditions.
    /// </summary>
    void UpdateButtonState()
    {
        _nameInput.Interactable = _randomNameButton.Interactable = !_isNameAwaited && IsSelectedClassAllowed;
        _createButton.Interactable = _nameInput.Interactable && _nameInput.Text != "";
    }
}

/// <summary>A list row of a class.</summary>
public sealed class UICharacterCreateItem : Toggle
{
    readonly ClassTile _image;

    /// <summary>
    /// A class that is not open yet is only dimmed. It can still be selected, which is how the
    /// player gets to see the required level.
    /// </summary>
    public UICharacterCreateItem(CharacterCreateData data)
    {
        Data = data;
        Height = 57;
        Name = $"class{data.ClassData.Id}";
        Add(new Row
        {
            Padding = (18, 0),
            Gap = 15,
            Alpha = data.CanCreate ? 1 : 0.5f,
            Children =
            [
                _image = new ClassTile(data.ClassData, 42),
                new Label(DatabaseManager.GetCharacterName(data.ClassData)) { Look = Look.Name, Lines = 1, Grow = 1 },
            ],
        });
    }

    public CharacterCreateData Data { get; }

    /// <summary>
    /// Sets the state silently, so that marking a row from code is not taken for a choice by the
    /// player and does not lead back into Select.
    /// </summary>
    public void Show(bool isSelected)
    {
        SetSilently(isSelected);
        _image.IsSelected = isSelected;
    }

    /// <summary>
    /// Shares the drawing of the character list's rows, so a change there alters this list too.
    /// </summary>
    protected override void Draw(Painter painter) => UICharacterListItem.DrawRow(painter, Box, Value, Hover);
}
