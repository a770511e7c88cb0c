/*
 * Offers a class quest in a dialog and shows the two HUD signs around it. The first sign sends
 * JOB_QUEST_DIALOG, and a packet with the same code makes QuestWindow look up the quest and open.
 * Accepting sends JOB_QUEST_ACCEPT and hides the dialog. The signs do not react to their own
 * clicks: they change when JOB_QUEST_AVAILABLE or JOB_QUEST_COMPLETED arrives.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Quests;

/// <summary>The dialog that offers a class quest.</summary>
public sealed class QuestWindow(UIWindow window) : Panel
{
    [InGameplayScene(Dock.Windows)] static UIWindow Window() => new("", static window => new QuestWindow(window)) { Name = "JobQuest", Kind = WindowKind.Dialog };

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        driver.Command("level 150").Click("ButtonQuest/_availableButton");
        return driver.Locate<QuestWindow>();
    }

    Label _questDataText = null!;
    Button _acceptButton = null!, _closeButton = null!;

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Children =
        [
            new Stage(new Picture(ItemArt.Scroll.Sprite) { Size = (72, 72) }) { Height = 96, Glow = Theme.Amber },
            new Column { MinHeight = 4 * Look.Text.Line, Children = [_questDataText = new Label()] },
            new Footer(
                _closeButton = new Button(T("Later")) { Clicked = window.Hide },
                _acceptButton = new Button(Phrase.Accept) { Kind = ButtonKind.Primary, Interactable = false, Clicked = Accept }) { HasEqualWidths = true },
        ],
    };

    protected override void OnCreate()
    {
        On(PacketCode.JOB_QUEST_DIALOG, HandleOpen);
        // The offer must not be accepted again while the window fades out.
        Listen(window.OnStateChangeEvent, open => _acceptButton.Interactable = open);
    }

    void HandleOpen(InPacket packet)
    {
        // The packet carries just the id, as one byte. An id without a quest gives null, which
        // empties the title and the text so that nothing of an earlier offer remains; the window
        // still opens.
        var quest = DatabaseManager.GetJobQuest(packet.GetUInt8());
        window.Title = quest?.Name.SetColor(DatabaseManager.GetColor(ItemColorType.EXCELLENT)) ?? "";
        _questDataText.Text = quest?.Description ?? "";
        window.Show();
    }

    void Accept()
    {
        // The code is sent without the id of the quest.
        OutPacket.SendSimple(PacketCode.JOB_QUEST_ACCEPT);
        window.Hide();
    }
}

/// <summary>The HUD buttons to start a class quest and to hand it in. The server shows and hides them.</summary>
public sealed class ButtonQuest : Panel
{
    [InGameplayScene(Dock.Signs, HudOrder.ClassQuest)] static ButtonQuest Signs() => new() { Visible = false };

    HudButton _availableButton = null!, _completedButton = null!;

    protected override Element Layout() => new Column
    {
        Gap = 9,
        Children =
        [
            _availableButton = Sign(Icon.Exclamation, T("A class quest waits for you"), PacketCode.JOB_QUEST_DIALOG),
            _completedButton = Sign(Icon.Check, T("Hand in your class quest"), PacketCode.JOB_QUEST_COMPLETE),
        ],
    };

    /// <summary>
    /// A sign starts hidden, so it cannot be clicked before a packet has turned it on.
    /// </summary>
    static HudButton Sign(Icon icon, Caption hint, ushort code) =>
        new(icon, hint) { Visible = false, IsActive = true, Clicked = () => OutPacket.SendSimple(code) };

    protected override void OnCreate()
    {
        On(PacketCode.JOB_QUEST_AVAILABLE, packet => Switch(_availableButton, packet));
        On(PacketCode.JOB_QUEST_COMPLETED, packet => Switch(_completedButton, packet));
    }

    void Switch(HudButton button, InPacket packet)
    {
        button.Visible = packet.GetBool();
        // The panel needs its own visibility because it also starts hidden. It follows both signs:
        // if one goes off while the other is on, it stays, and it disappears with the last.
        Visible = _availableButton.Visible || _completedButton.Visible;
    }
}
