/*
 * Runs the character selection: it requests the list, keeps it up to date from server packets, and
 * sends the player's wish to delete, restore or play. Answers change the CharacterListData objects
 * in _characters, and Refresh then shows them. The selection is held as an id, not as an object,
 * so it survives a list that arrives again. Entering the world takes two steps: Play remembers the
 * character in _entering, and HandleCharacterSelect sets up the user from it once the server
 * agrees.
 */
using Talveria.Client.Combat;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Startup;

/// <summary>The list of the account's characters. The player can delete and restore them, and enters the world with one.</summary>
public sealed partial class Qel_CharacterSelect(BackdropCharacter figure) : CharacterScreen
{
    /// <summary>The kinds of CHARACTER_LIST_UPDATE_STATE.</summary>
    const byte CHANGED = 0, GONE = 1;

    const string LATEST = "LatestCharacter";

    /// <summary>
    /// The codes have a meaning only within their own table: 1 is "not on sale" for an auction, but
    /// "check your character" for entering the world.
    /// </summary>
    static readonly ResultTexts
        s_deleteResults = new()
        {
            { 1, T(1772, "This character cannot be deleted right now.") },
            { 2, T(2676, "Leave your guild before you delete this character.") },
        },
        s_recoverResults = new(other: T(1773, "This character cannot be brought back right now.")),
        s_auctionResults = new(other: T(2276, "The character could not be taken back. Please try again."))
        {
            { 1, T(2288, "This character is not on sale.") },
            { 2, T(2289, "Someone has already made an offer for this character.") },
            { 3, T(2290, "The sale has just ended.") },
        },
        s_selectResults = new()
        {
            { 1, T(91, "Please check your character") },
            { 2, T(92, "This character is still in the game. Please try again in a moment.") },
            { 3, T(93, "This character is locked.") },
            { 4, T(94, "The place where this character stands is closed right now.") },
        };

    /// <summary>
    /// Holds each id once, in the order of the server's list, which is also the order for the arrow
    /// keys.
    /// </summary>
    readonly List<CharacterListData> _characters = [];

    /// <summary>The id of the selected character; 0 for none.</summary>
    uint _id;

    /// <summary>The character of the last request to enter the world. Another one may be selected before the answer arrives.</summary>
    CharacterListData? _entering;

    /// <summary>Whether the server has accepted that character, so that the world is loading.</summary>
    bool _isLetIn;

    /// <summary>
    /// HasCharacters is static and would otherwise keep its value through a restart.
    /// </summary>
    static Qel_CharacterSelect() => Game.OnRestart(static () => HasCharacters = false);

    /// <summary>Whether the last list had any characters.</summary>
    public static bool HasCharacters { get; private set; }

    /// <summary>The name of the character that was created or played last. It is selected first, if it can be played.</summary>
    public static string Latest
    {
        get => Prefs.GetText(LATEST);
        set
        {
            Prefs.Set(LATEST, value);
            Prefs.Save();
        }
    }

    /// <summary>
    /// Latest is matched by name, so a granted rename has to update it, or the renamed character
    /// would no longer be preferred.
    /// </summary>
    [RunAtStart] static void Init() => UserManager.OnChangeName.Listen(static isGranted => { if (isGranted) Latest = UserManager.Name; });

    CharacterListData? Selected => Find(_id);
    CharacterListData? Find(uint id) => _characters.Find(character => character.ID == id);

    protected override void OnCreate()
    {
        base.OnCreate();
        // The handlers are registered before Fetch sends the request, so its answer finds them in
        // place.
        On(PacketCode.CHARACTER_LIST, HandleCharacterList);
        On(PacketCode.CHARACTER_DELETE, packet => HandleChange(packet, s_deleteResults));
        On(PacketCode.CHARACTER_RECOVER, packet => HandleChange(packet, s_recoverResults));
        On(PacketCode.CHARACTER_AUCTION_HOUSE_CANCEL, packet => HandleChange(packet, s_auctionResults));
        On(PacketCode.CHARACTER_LIST_UPDATE_STATE, HandleUpdateState);
        On(PacketCode.CHARACTER_SELECT, HandleCharacterSelect);
        // This takes the handler from the button right away, so _playButton must already be set
        // here.
        Listen(UIManager.OnPressEnter, _playButton.ClickByEnterKey);
        Fetch(PacketCode.CHARACTER_LIST);
        Every(1, CountDown);
    }

    protected override void OnUpdate()
    {
        // While a popup is open, the arrow keys must not move the selection behind it.
        if (UIPopUpManager.IsActiveInstance()) return;
        if (Game.Input.WasPressedOrRepeated(Key.Down)) SelectNext(1);
        else if (Game.Input.WasPressedOrRepeated(Key.Up)) SelectNext(-1);
    }

    // The list

    void HandleCharacterList(InPacket packet)
    {
        // The fields are read in packet order. The name limits are stored even for an empty list,
        // before the player is sent on to create a character.
        GameDefines.NameLenghtMin = packet.GetInt32();
        GameDefines.NameLenghtMax = packet.GetInt32();
        var count = packet.GetUInt8();
        HasCharacters = count > 0;
        if (!HasCharacters)
        {
            Leave(SceneID.CharacterCreate);
            return;
        }
        _characters.Clear();
        // If an id comes twice, the first entry is kept, since Find and the selection rely on
        // unique ids.
        _characters.AddRange(packet.List(count, static p => new CharacterListData(p)).DistinctBy(static character => character.ID));
        _rows.Clear();
        _rows.Fill(_characters);
        var latest = Latest;
        // Being playable outweighs being the latest: if the latest character is locked, the first
        // playable one is chosen. The sort is stable, so ties keep the server's order.
        var byPreference = _characters.OrderByDescending(static character => character.CanPlay).ThenByDescending(character => character.Name == latest);
        // Fetch may ask a slow server twice, and the player may have selected a character since.
        Select(Selected ?? byPreference.FirstOrDefault());
    }

    void Select(CharacterListData? character)
    {
        _id = character?.ID ?? 0;
        Refresh();
        // The list may be longer than its view.
        _rows.Reveal(character);
    }

    void SelectNext(int step)
    {
        if (_characters.Count == 0) return;
        // FindIndex gives -1 without a selection, so either key then ends at index 0. With 3
        // characters, a step down from index 2 gives 3 and is clamped back to 2. The empty list
        // was ruled out above, because Clamp throws if its maximum is below its minimum.
        var index = _characters.FindIndex(character => character.ID == _id) + step;
        Select(_characters[Math.Clamp(index, 0, _characters.Count - 1)]);
    }

    void HandleChange(InPacket packet, ResultTexts results)
    {
        // The result comes first in the packet; on success the id, state and time follow for
        // SetCharacterState.
        if (results.CheckResult(packet)) SetCharacterState(packet);
    }

    void HandleUpdateState(InPacket packet)
    {
        switch (packet.GetUInt8())
        {
            case CHANGED:
                SetCharacterState(packet);
                break;
            // An id that is not in the list does nothing. If the selected character is gone, the
            // first remaining one is selected, or none if the list is now empty.
            case GONE when Find(packet.GetUInt32()) is { } gone:
                _characters.Remove(gone);
                _rows.Remove(gone);
                if (gone.ID == _id) Select(_characters.FirstOrDefault());
                break;
        }
    }

    /// <summary>
    /// Expects the packet to stand at the id. It refreshes for unselected characters too, because
    /// their rows show the state.
    /// </summary>
    void SetCharacterState(InPacket packet)
    {
        if (Find(packet.GetUInt32()) is not { } character) return;
        character.State = (CharacterState)packet.GetUInt8();
        character.StateTime = packet.GetInt32();
        Refresh();
    }

    bool CountDown()
    {
        var hasChanged = false;
        foreach (var character in _characters)
        {
            if (character.StateTime <= 0) continue;
            hasChanged = true;
            // A time lock ends here without word from the server: StateTime 1 becomes 0 and the
            // state None. Deleted and auctioned characters keep their state at 0 until a packet
            // changes it.
            if (--character.StateTime == 0 && character.State == CharacterState.TimeLocked) character.State = CharacterState.None;
        }
        if (hasChanged) Refresh();
        // Called even if no character has time running, as the subscription runs down by itself.
        ShowSubscription();
        return true;
    }

    // Actions

    void Play()
    {
        // Also reached by double click and the enter key, so it can't rely on the play button
        // being disabled.
        if (Selected is not { CanPlay: true } character) return;
        if (Request.IsWaiting(this) || IsLeaving) return;
        _entering = character;
        SendRequest(PacketCode.CHARACTER_SELECT, packet => packet.AddUInt32(character.ID));
    }

    void HandleCharacterSelect(InPacket packet)
    {
        // Comes before the test of IsLeaving, which would drop a second answer, since the first
        // one has already called Leave.
        if (_isLetIn)
        {
            // If the player clicked again after a timeout, the second answer has the position that the server expects.
            if (packet.GetSuccess()) UserManager.EnterWorld(WorldEntry.Read(packet));
            return;
        }
        if (IsLeaving || !s_selectResults.CheckResult(packet)) return;
        // An accepted character that has meanwhile vanished from the list is not entered.
        if (_entering is not { } character || Find(character.ID) is null) return;
        _isLetIn = true;
        var entry = WorldEntry.Read(packet);
        AttackManager.RestoreAttackSettings();
        // The user's id, name and class are set before EnterWorld, so that they already belong to
        // this character when the world starts.
        UserManager.ID = character.ID;
        UserManager.Name = character.Name;
        CharacterManager.ClassData = character.ClassData;
        Latest = character.Name;
        UserManager.EnterWorld(entry);
        LiveSettingFlag.SendFlags();
        Leave(SceneID.Gameplay);
    }

    /// <summary>Deletes the selected character, or undoes its deletion or sale.</summary>
    void DeleteOrRestore()
    {
        if (Selected is not { } character) return;
        // The spinner of a waiting panel does not cover the buttons in its frames.
        if (Request.IsWaiting(this) || IsLeaving) return;
        // The last case would also take locked and disabled characters, but Refresh hides the
        // button for them.
        var (code, title, text, deed) = character.State switch
        {
            CharacterState.Deleted =>
                (PacketCode.CHARACTER_RECOVER, T(1770, "Bring back character"), T(1771, "Do you want to have this character back?"), T("Bring back")),
            CharacterState.Auctioned => (PacketCode.CHARACTER_AUCTION_HOUSE_CANCEL,
                T(2274, "Take back from the sale"), T(2275, "Do you want to take this character back from the sale?"), T("Take back")),
            _ => (PacketCode.CHARACTER_DELETE, T(96, "Delete character"), T(97, "Do you really want to delete this character?"), T("Delete")),
        };
        var isDeletion = code == PacketCode.CHARACTER_DELETE;
        // The lambda holds on to this code and character, so the popup acts on the one it names
        // even if the selection changes meanwhile.
        Confirm(new PopUpData
        {
            TypePopUp = isDeletion ? PopUpType.CHECKBOX : PopUpType.FULL,
            Title = title,
            Content = $"{text}<br><b>{character.Name}</b>",
            Accept = deed,
            IsDanger = isDeletion,
            OnAccept = () => SendRequest(code, packet => packet.AddUInt32(character.ID)),
        });
    }
}
