using Talveria.Client.Map;
using Talveria.Client.World;

namespace Talveria.Client.Ui;

/// <summary>Manages what all scenes share: the common windows, the keys that no control uses, and whether a click may reach the world.</summary>
public sealed partial class UIManager : SingletonSimple<UIManager>
{
    bool _isCinematic, _isChangingServer;

    /// <summary>Enter was pressed and nothing else uses it, so the chat opens its text field.</summary>
    public static Signal OnPressEnter { get; } = new();

    /// <summary>Whether a film plays.</summary>
    internal static bool IsCinematic => Instance is { _isCinematic: true };

    /// <summary>The screen is dimmed to save power.</summary>
    public bool BatterySaver { get; private set; }

    /// <summary>Clicks do not reach the world and keys open no windows, for example during a reconnect.</summary>
    public bool InputDisabled { get; private set; }

    /// <summary>Creates the interface, which persists across scenes.</summary>
    public static void Start()
    {
        // An open message box takes the keys from the text field. In the game world it does so only if it may be the answer to the text just
        // sent, because others can open while the player types.
        Focus.IsBlocked = static () => SceneLoader.IsGameplay ? Focus.HasSubmitted && UIPopUpManager.HasPossibleAnswer : UIPopUpManager.IsActiveInstance();
        Focus.LeavesFocus = static over => over.GetAbove<UIPopUp>() is not null;
        Game.Persistent.Add(new Node("UI", new UIManager()));
    }

    public void EnableInput() => InputDisabled = false;
    public void DisableInput() => InputDisabled = true;

    protected override void InitInstance()
    {
        Own(PacketReceiver.Listen(PacketCode.MESSAGE_BOX, static packet => PopUp.Show(packet.GetString(), packet.GetString())));
        Own(PacketReceiver.Listen(PacketCode.MESSAGE_BOX_ID, static packet => PopUp.Show(TextById(packet.GetInt32()), TextById(packet.GetInt32()))));
        Listen(SceneLoader.OnLoadScene, _ => BatterySaver = InputDisabled = _isChangingServer = false);
        Listen(NetworkManager.OnBeginMove, () => _isChangingServer = true);
        Listen(WorldManager.OnDisplayLoading, isLoading => { if (!isLoading) _isChangingServer = false; });
        Listen(UserManager.OnChangeMap, static _ => UIWindow.CloseReadResults());
        Listen(Channels.BatterySaverDisplay, value => BatterySaver = value);
        Listen(Channels.CinematicState, value => _isCinematic = value);
        Listen(Control.OnUse, UIButtonSound.Play);
        // The window may already be closing.
        Listen(Pointer.OnPress, static over => { if (over?.GetAbove<UIWindow>() is { IsOpen: true } window) window.Focus(); });
        WorldCallbacks.IsTerrainClickAllowed = IsTerrainClickAllowed;
        WorldCallbacks.IsAllowedToClickObject = IsAllowedToClickObject;
        Node.Add(new CommonWindows());
        Node.Add(new UIPopUpManager());
        Node.Add(new UIToolTipManager());
        Node.Add(new UIInteraction());
    }

    // Clicks on the world

    /// <summary>Whether a click or the stick may move the player's character.</summary>
    /// <param name="tap">Ignores the pointer's position, for example because the player uses the stick.</param>
    public static bool IsTerrainClickAllowed(bool tap) =>
        (tap || !Screen.IsPointerOver) && Pointer.Dragged is null && !UIWindow.IsWindowOpen()
        && Instance is not ({ InputDisabled: true } or { BatterySaver: true });

    public static bool IsAllowedToClickObject() => !Screen.IsPointerOver && Instance is not { InputDisabled: true };

    // Text input

    public static bool IsInputFieldFocused() => Focus.IsTyping;

    /// <summary>Whether a key was pressed that belongs to a text field, not to the game.</summary>
    public static bool AnyKeyDownInInputField() =>
        SceneLoader.IsGameplay && KeysAreText && !Game.Input.Control && Game.Input.AnyKeyPressed;
}
