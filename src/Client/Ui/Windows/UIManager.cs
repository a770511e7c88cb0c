using Talveria.Client.Map;
using Talveria.Client.World;

namespace Talveria.Client.Ui;

/// <summary>
/// Serves all screens for the whole run: what lies above them, what keys and presses mean that no control takes, and
/// whether a click may go to the world.
/// </summary>
public sealed partial class UIManager : SingletonSimple<UIManager>
{
    bool _isCinematic, _isChangingServer;

    /// <summary>Enter was struck and nobody needs it; the chat opens its line.</summary>
    public static Signal OnPressEnter { get; } = new();

    /// <summary>The screen is dimmed to save power.</summary>
    public bool BatterySaver { get; private set; }

    /// <summary>No click goes to the world and no key opens a window, as while the connection is being mended.</summary>
    public bool InputDisabled { get; private set; }

    /// <summary>Wakes the interface; scenes come and go below it.</summary>
    public static void Start()
    {
        // An open message box keeps the keys from the text field. In the world it does so only when it may answer what the field has just sent,
        // because others come while the player writes.
        Focus.IsHeldBack = static () => SceneLoader.IsGameplay ? Focus.HasSent && UIPopUpManager.IsAnswering : UIPopUpManager.IsActiveInstance();
        Focus.IsAside = static over => over.GetAbove<UIPopUp>() is not null;
        Game.Persistent.Add(new Node("UI", new UIManager()));
    }

    public void EnableInput() => InputDisabled = false;
    public void DisableInput() => InputDisabled = true;

    protected override void InitInstance()
    {
        Own(PacketReceiver.Listen(PacketCode.MESSAGE_BOX, static packet => PopUp.Show(packet.GetString(), packet.GetString())));
        Own(PacketReceiver.Listen(PacketCode.MESSAGE_BOX_ID, static packet => PopUp.Show(ServedText(packet.GetInt32()), ServedText(packet.GetInt32()))));
        Listen(SceneLoader.OnLoadScene, _ => BatterySaver = InputDisabled = _isChangingServer = false);
        Listen(NetworkManager.OnBeginMove, () => _isChangingServer = true);
        Listen(WorldManager.OnDisplayLoading, isLoading => { if (!isLoading) _isChangingServer = false; });
        Listen(UserManager.OnChangeMap, static _ => UIWindow.LeaveResults());
        Listen(Channels.BatterySaverDisplay, value => BatterySaver = value);
        Listen(Channels.CinematicState, value => _isCinematic = value);
        Listen(Control.OnUse, UIButtonSound.Play);
        // A press may still meet a window in the frame in which it closes.
        Listen(Pointer.OnPress, static over => { if (over?.GetAbove<UIWindow>() is { IsOpen: true } window) window.Focus(); });
        WorldQuestions.IsTerrainClickAllowed = IsTerrainClickAllowed;
        WorldQuestions.IsAllowedToClickObject = IsAllowedToClickObject;
        Node.Add(new CommonWindows());
        Node.Add(new UIPopUpManager());
        Node.Add(new UIToolTipManager());
        Node.Add(new UIInteraction());
    }

    // May a press go to the world?

    /// <summary>Whether the player may send the own character somewhere.</summary>
    /// <param name="tap">The pointer may lie over the interface, because it does not say where to go: the player uses the stick, for example.</param>
    public static bool IsTerrainClickAllowed(bool tap) =>
        (tap || !Screen.IsPointerOver) && Pointer.Dragged is null && !UIWindow.IsWindowOpen()
        && Instance is not ({ InputDisabled: true } or { BatterySaver: true });

    public static bool IsAllowedToClickObject() => !Screen.IsPointerOver && Instance is not { InputDisabled: true };

    // Does the player type?

    public static bool IsInputFieldFocused() => Focus.IsTyping;

    /// <summary>Whether a key was struck that belongs to a text, not to the game.</summary>
    public static bool AnyKeyDownInInputField() =>
        SceneLoader.IsGameplay && KeysAreText && !Game.Input.Control && Game.Input.AnyKeyPressed;
}
