/*
 * Starts when Channels.ChangeClassWindowOpen delivers the inventory slot of a ticket: the window
 * opens with an empty list and asks the server for the classes. The answer goes through
 * ShowClasses, which sets _classData and the options of _classes together, so that the selected
 * index picks the same class for the preview, the description and the request. After the player
 * confirms, the class id, the gender and the ticket's current slot are sent.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Character;

/// <summary>Previews the character in the classes that the ticket allows, and changes it to the selected one.</summary>
public sealed class UIChangeClass(UIWindow window) : Panel
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Change class"), static window => new UIChangeClass(window))
    {
        Kind = WindowKind.Dialog, DisconnectEvent = NetworkManager.OnDisconnect,
    };

    [Gallery(World = true)]
    static void Sample(GameDriver driver)
    {
        driver.UseTicket<UIChangeClass>(Item.ChangeClassTicket());
        driver.Step(1);
    }

    List<CharacterClassData> _classData = [];
    int _slotId;

    CharacterPreview _stage = null!;
    UISwitchSelect _classes = null!;
    Label _description = null!;
    Button _confirmButton = null!;

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Children =
        [
            _stage = new CharacterPreview { Height = 312 },
            _classes = new UISwitchSelect { Changed = _ => UpdatePreview() },
            new Column { Height = 3 * Look.Quiet.Line, Children = [_description = new Label { Look = Look.Quiet, Lines = 3, TextAlign = Align.Centre }] },
            Footer.ForDialog(window, _confirmButton = new Button(T("Change")) { Kind = ButtonKind.Primary, Clicked = HandleClickOk }),
        ],
    };

    protected override void OnCreate()
    {
        On(PacketCode.CHANGE_CLASS_LIST, HandleList);
        Listen(Channels.ChangeClassWindowOpen, HandleOpen);
    }

    protected override void OnDisable() => _stage.Clear();

    void HandleOpen(int slotId)
    {
        _slotId = slotId;
        window.Show();
        // Drops the classes of the last opening while the answer is awaited. With an empty list
        // the button is off, so an outdated class cannot be confirmed.
        ShowClasses([]);
        SendRequest(PacketCode.CHANGE_CLASS_LIST);
    }

    void HandleList(InPacket packet)
    {
        // An answer that comes after the window was closed is ignored. The next opening requests a
        // new list anyway.
        if (!window.IsOpen) return;
        ShowClasses(packet.GetSuccess() ? packet.List(packet.GetUInt8(), CharacterClassData.Read) : []);
        // Must follow ShowClasses, which writes the description through UpdatePreview and would
        // replace this message.
        if (_classData.Count == 0) _description.Caption = T("No other class is open to you right now.");
    }

    void ShowClasses(List<CharacterClassData> classes)
    {
        _classData = classes;
        _classes.Options = [.. classes.Select(static data => (Caption)DatabaseManager.GetCharacterName(data))];
        _classes.SetSilently(0);
        _classes.Interactable = _confirmButton.Interactable = classes.Count > 0;
        UpdatePreview();
    }

    void UpdatePreview()
    {
        // With an empty list no index fits, and this gives the default value instead of throwing.
        var chosen = _classData.ElementAtOrDefault(_classes.SelectedIndex);
        _stage.Show(chosen, equipment: []);
        _description.Text = chosen.IsValid() ? LanguageManager.GetText(LanguageFile.CharacterDescription, chosen.Id, "") : "";
    }

    /// <summary>The ticket's inventory slot, or null. The player may have moved it while the window was open.</summary>
    int? FindTicket()
    {
        var inventory = InventoryManager.Instance;
        var ticket = Item.ChangeClassTicket();
        // The slot from the opening comes first, so that with several tickets the one that was
        // used is spent. If the player moved it from slot 12 to 20, slot 12 no longer matches and
        // the search finds it.
        if (inventory.GetItem(_slotId)?.Id == ticket) return _slotId;
        var slot = inventory.SearchItem(ticket);
        return slot >= 0 ? slot : null;
    }

    void HandleClickOk()
    {
        // Held in a local, so the request carries the class that the question named, whatever is
        // selected by then.
        var chosen = _classData[_classes.SelectedIndex];
        Confirm(T(1426, "Do you want to change your class to {0}? Skills that it does not have are forgotten, with their ranks.", DatabaseManager.GetCharacterName(chosen)), () =>
        {
            window.Hide();
            // Searched again on acceptance, because the bag may have changed while the question
            // was open. Without a ticket nothing is sent.
            if (FindTicket() is { } slot) OutPacket.Create(PacketCode.CHANGE_CLASS).AddUInt8(chosen.Id).AddUInt8(chosen.Gender).AddUInt8((byte)slot).Send();
        }, acceptText: T("Change"), findIssue: () => FindTicket() is null ? Phrase.CannotPay : default);
    }
}
