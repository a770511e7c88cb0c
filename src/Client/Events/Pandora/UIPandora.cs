/*
 * Shows what one pearl bed has given and sends the player's decision to take it or mine on through
 * PandoraManager. Opening the window clears it and locks both buttons; a MINING_DATA packet then
 * fills the slots, the text and the button states. The bed's index is set on opening and again
 * from each packet, and it decides which status changes concern this window. Either decision
 * closes the window once its request has been made.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Events;

/// <summary>The mining window. The player takes what the pearl bed has given so far, or risks it for the next stage.</summary>
public sealed class UIPandora(UIWindow window) : Panel
{
    /// <summary>The help page with the chances of success.</summary>
    const int BEDS_HELP = 6;

    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T(1518, "Pearl bed"), static window => new UIPandora(window))
    {
        Kind = WindowKind.Dialog, Help = new(HelpTopic.EVENTS, BEDS_HELP),
        DisplayEvent = PandoraManager.PandoraDisplayEvent, DisconnectEvent = NetworkManager.OnDisconnect,
        With = [new FeatureElement(FeatureId.Pandora)],
    };

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        driver.Command("event pearls").Step(2).Command("bed 2").Step(1);
        PandoraManager.RequestData(1);
        return driver.Step(1).Locate<UIPandora>();
    }

    readonly UIItemSlot _currentSlot = new(), _nextSlot = new(), _bonusSlot = new();
    Label _text = null!;
    Button _takeButton = null!, _continueButton = null!;
    /// <summary>
    /// Comes from the last MINING_DATA packet and decides whether OnClickContinue goes through the
    /// captcha first.
    /// </summary>
    bool _displayCaptcha;
    /// <summary>
    /// NONE until the window has opened or data has arrived, so HandleStatus has no real bed to
    /// compare with before then.
    /// </summary>
    ushort _index = PandoraManager.NONE;

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Children =
        [
            new Row
            {
                Gap = Theme.Gap,
                Children =
                [
                    new Card(Headed(T("Found"), _currentSlot)) { Grow = 1, Padding = 6 },
                    new Glyph(Icon.Right, 18) { Color = Theme.Amber },
                    new Tile(Headed(T("Next stage"), _nextSlot)) { Grow = 1, Padding = 6 },
                    new Tile(Headed(T("With luck"), _bonusSlot)) { Grow = 1, Padding = 6 },
                ],
            },
            new Card(_text = new Label { MinHeight = 108 }),
            new Footer(
                _takeButton = new Button(T("Take")) { Clicked = OnClickTake },
                _continueButton = new Button(Icon.Pickaxe, T("Mine")) { Kind = ButtonKind.Primary, Clicked = OnClickContinue }) { HasEqualWidths = true },
        ],
    };

    static Column Headed(Caption heading, UIItemSlot slot) =>
        new() { Gap = 3, AlignChildren = Align.Centre, Children = [new Label(heading) { Look = Look.Quiet, Lines = 1 }, slot] };

    protected override void OnCreate()
    {
        On(PacketCode.MINING_DATA, HandleData);
        WhenOpened(window, HandleOpened);
        Listen(PandoraManager.OnStatus, HandleStatus);
        // Walking away deselects the bed, so the buttons would do nothing.
        Listen(UserManager.OnChangeCoordinateEvent, window.Hide);
        Listen(UserManager.OnWorldTeleportEvent, window.Hide);
    }

    void HandleOpened()
    {
        _index = PandoraManager.CurrentMiningArea;
        _text.Caption = T(1524, "You look into the clam...");
        // Locked until HandleData runs, because the stage and the pickaxe wear that decide their
        // state are not known yet.
        _takeButton.Interactable = _continueButton.Interactable = false;
        foreach (var slot in new[] { _currentSlot, _nextSlot, _bonusSlot }) slot.Unassign();
    }

    /// <summary>Reloads the data after another player has mined here, or closes the window if the bed is gone.</summary>
    void HandleStatus(ushort index)
    {
        // Status changes arrive for other beds too, and a closed window has nothing to refresh.
        if (!window.IsOpen || index != _index) return;
        if (PandoraManager.IsMiningArea(index))
        {
            // The window stays open with its old contents until the answer reaches HandleData,
            // which rewrites the slots, the text and the button states.
            PandoraManager.SendDataRequest(index);
            return;
        }
        window.Hide();
        Channels.ShowError(T("Somebody else has emptied this pearl bed."));
    }

    void HandleData(InPacket packet)
    {
        // The packet is read in sequence, so these reads must keep their order and none may be
        // skipped. Each item is followed by its count, and the current find comes last although it
        // is shown first.
        _index = packet.GetUInt16();
        var stage = packet.GetUInt8();
        var requiredDurability = packet.GetUInt8();
        var next = packet.GetItem();
        var nextCount = packet.GetInt32();
        var bonus = packet.GetItem();
        var bonusCount = packet.GetInt32();
        var current = packet.GetItem();
        var currentCount = packet.GetInt32();
        var stageCount = packet.GetUInt8();
        _displayCaptcha = packet.GetBool();

        // Nothing has been found at stage 0, even if the server sends an item.
        if (stage == 0) currentCount = 0;
        Show(_currentSlot, current, currentCount);
        Show(_nextSlot, next, nextCount);
        Show(_bonusSlot, bonus, bonusCount);
        // In the item texts the name is argument 0 and the count argument 1, though the count is
        // printed first. At stage 2 of 5 the headings read "Stage 2 / 5" and "Next: stage 3 / 5".
        List<string> lines =
        [
            T(2573, "<b>Stage {0} / {1}</b>", stage, stageCount),
            currentCount > 0 ? T(1522, "Found: {1} × {0}", Item.GetNameSimple(current), currentCount) : T(2576, "Nothing found yet"),
            "",
            T(2577, "<b>Next: stage {0} / {1}</b>", stage + 1, stageCount),
            T(1515, "Pickaxe wear: {0}", requiredDurability),
            T(1516, "You then have {1} × {0}", Item.GetNameSimple(next), nextCount),
        ];
        if (bonusCount > 0) lines.Add(T(1517, "With luck also {1} × {0}", Item.GetNameSimple(bonus), bonusCount));
        if (stage != 0) lines.AddRange("", T(1523, "If it fails, what you have found is lost."));
        _text.Text = string.Join("<br>", lines);
        // Mining on depends on the pickaxe check against the wear of the next stage, taking only
        // on the stage. At stage 0 there is nothing to take, so at most this button is enabled.
        _continueButton.Interactable = PandoraManager.IsPickaxe(requiredDurability, notify: true);
        _takeButton.Interactable = stage != 0;
    }

    /// <summary>
    /// A count of 0 or less empties both the icon and the number, even if an item came with it.
    /// This is how the zeroed count at stage 0 hides the current find.
    /// </summary>
    static void Show(UIItemSlot slot, Item? item, int count)
    {
        slot.Assign(count > 0 ? item : null);
        slot.Count = count > 0 ? $"{count}" : "";
    }

    void OnClickTake()
    {
        // No index is passed here or in Continue: the manager acts on the bed that it has
        // selected, which is why the window must close when the player walks away.
        PandoraManager.Take();
        window.Hide();
    }

    void OnClickContinue()
    {
        // The second callback is empty, so if the captcha ends with that one, nothing is sent and
        // the window stays open for another try.
        if (_displayCaptcha) Channels.RegisterCaptcha.Invoke(Continue, static () => { });
        else Continue();
    }

    void Continue()
    {
        PandoraManager.Continue();
        window.Hide();
    }
}
