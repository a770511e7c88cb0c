using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Startup;

/// <summary>A class that the server offers, with the stats and equipment of a new character.</summary>
public sealed class CharacterCreateData(InPacket packet)
{
    public CharacterClassData ClassData { get; } = CharacterClassData.Read(packet);

    /// <summary>The base stats, indexed by the constants of <see cref="CharacterStats"/>.</summary>
    public int[] Stats { get; } = [packet.GetInt32(), packet.GetInt32(), packet.GetInt32(), packet.GetInt32(), packet.GetInt32()];
    public IReadOnlyList<EquipmentData> Equipment { get; } = packet.List(packet.GetUInt8(), static p => new EquipmentData(p));

    /// <summary>The level that another character of the account must have first; 0 for none.</summary>
    public int RequiredLevel { get; } = Math.Max(0, packet.GetInt32());
    public bool CanCreate => RequiredLevel == 0;
}

/// <summary>The screen on which the player chooses the class and name of a new character.</summary>
public sealed partial class Qel_CharacterCreate(BackdropCharacter figure) : CharacterScreen
{
    static readonly ResultTexts s_createResults = new()
    {
        { 1, T(84, Phrase.NameTaken) },
        { 2, Phrase.BadName },
        { 3, T(86, "You have no free place for another character.") },
        { 4, T(87, "This class is not open to you yet.") },
        { 5, T(88, "Characters cannot be created on this channel.") },
        { 6, T(89, "The character could not be created. Please try again.") },
    };

    IReadOnlyList<CharacterCreateData> _data = [];
    CharacterCreateData? _selected;
    bool _creationEnabled;

    /// <summary>Whether a random name was requested and has not arrived yet.</summary>
    bool _isNameAwaited;

    /// <summary>How many requests to create a character were sent since the last answer.</summary>
    int _attempts;

    bool IsSelectedClassAllowed => _creationEnabled && _selected is { CanCreate: true };

    protected override void OnCreate()
    {
        base.OnCreate();
        On(PacketCode.CHARACTER_CREATE_SCENE, HandleCreateSceneData);
        On(PacketCode.CHARACTER_CREATE, HandleCreate);
        OnCSS(PacketCodeCSS.CHARACTER_NAME_RANDOM_GENERATOR, HandleCharacterGeneratorName);
        Listen(UIManager.OnPressEscape, () => { if (Qel_CharacterSelect.HasCharacters) ShowCharacters(); });
        Listen(UIManager.OnPressEnter, _createButton.ClickByEnterKey);
        Fetch(PacketCode.CHARACTER_CREATE_SCENE);
        Refresh();
    }

    void HandleCreateSceneData(InPacket packet)
    {
        _data = packet.List(packet.GetUInt8(), static p => new CharacterCreateData(p));
        var itemsPerPage = Math.Max(1, (int)packet.GetUInt8());
        _creationEnabled = packet.GetBool();
        _pages.SetPageData(_data.Count, itemsPerPage);
        _nameInput.Limit = GameDefines.NameLenghtMax;
        _nameInput.Placeholder = T("{0}, {1} to {2} characters", T("Name"), GameDefines.NameLenghtMin, GameDefines.NameLenghtMax);
        _selected = _data.FirstOrDefault(data => data.ClassData == _selected?.ClassData) ?? _data.FirstOrDefault();
        ShowPage();
        Refresh();
        _nameInput.TakeFocus();
    }

    void Select(CharacterCreateData data)
    {
        if (_selected == data) return;
        _selected = data;
        Refresh();
        _nameInput.TakeFocus();
    }

    // The name

    void HandleNameTextModify()
    {
        _nameInput.Clean(NameGenerator.ValidateName);
        _nameInput.Error = default;
        UpdateButtonState();
    }

    void AskForName()
    {
        if (_isNameAwaited) return;
        SetNameAwaited(true);
        SendRequestCSS(PacketCodeCSS.CHARACTER_NAME_RANDOM_GENERATOR);
    }

    void HandleCharacterGeneratorName(InPacket packet) => _nameInput.Text = packet.GetString();

    /// <summary>Unlocks the name field when the request for a random name ends, even without an answer.</summary>
    protected override void ShowWaiting(bool isWaiting)
    {
        base.ShowWaiting(isWaiting);
        if (!isWaiting) SetNameAwaited(false);
    }

    void SetNameAwaited(bool isAwaited)
    {
        _isNameAwaited = isAwaited;
        UpdateButtonState();
    }

    // Creation

    void Create()
    {
        if (_selected is not { } selected || !_createButton.Interactable) return;
        if (IsLeaving || Request.IsWaiting(this)) return;
        var name = _nameInput.Text;
        if (name.Length < GameDefines.NameLenghtMin || name.Length > GameDefines.NameLenghtMax)
        {
            PopUp.ShowError(Phrase.BadName);
            return;
        }
        _attempts++;
        SendRequest(PacketCode.CHARACTER_CREATE, packet => packet.AddUInt8(selected.ClassData.Id).AddUInt8(selected.ClassData.Gender).AddString(name));
    }

    void HandleCreate(InPacket packet)
    {
        // If the answer to an earlier request was lost, that request may have created the character, and this one is refused because the
        // name is taken. The character list shows it.
        var mayExist = _attempts > 1;
        _attempts = 0;
        if (!s_createResults.CheckResult(packet) && !mayExist) return;
        Qel_CharacterSelect.Latest = _nameInput.Text;
        ShowCharacters();
    }

    void ShowCharacters() => Leave(SceneID.CharacterSelect);
}
