using Talveria.Client.Ui;

namespace Talveria.Client.Quests;

/// <summary>A tutorial text with pages. The server is informed when it is closed, and whether the player wants no more hints.</summary>
public sealed partial class UITutorialMessage(UIWindow window) : Panel
{
    /// <summary>The window is at the right edge, beside the task that it explains, so that other windows can be open too.</summary>
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new("", static window => new UITutorialMessage(window)) { Name = "Tutorial", Place = UIWindow.AtEnd };

    IReadOnlyList<string> _texts = [];
    uint _id;
    bool _closeSent;

    protected override void OnCreate()
    {
        On(PacketCode.TUTORIAL, HandleDisplay);
        Listen(window.OnStateChangeEvent, open =>
        {
            if (open) _closeSent = false;
            else SendCompleted(switchOff: false);
        });
    }

    void HandleDisplay(InPacket packet)
    {
        var id = packet.GetUInt32();
        var title = GetText(packet);
        var texts = packet.List(packet.GetUInt8(), GetText);
        if (texts.Count == 0) return;
        // The new text replaces an open one, which must still be reported as closed.
        if (window.IsOpen && id != _id)
        {
            SendCompleted(switchOff: false);
            _closeSent = false;
        }
        _id = id;
        _texts = texts;
        window.Title = title;
        _pages.Pages = _texts.Count;
        _pages.SetSilently(1);
        ShowPage(1);
        window.Show();
    }

    /// <summary>Reads a text id and returns its text in the player's language, or else the server's default text.</summary>
    static string GetText(InPacket packet) => LanguageManager.GetText(LanguageFile.Tutorial, packet.GetInt32(), packet.GetString());

    /// <summary>The primary button is Next, and OK on the last page.</summary>
    void ShowPage(int page)
    {
        _contentText.Text = _texts[page - 1];
        _nextButton.Visible = page < _texts.Count;
        _closeButton.Caption = _nextButton.Visible ? Phrase.Close : Phrase.OK;
        _closeButton.Kind = _nextButton.Visible ? ButtonKind.Normal : ButtonKind.Primary;
    }

    void SwitchOff()
    {
        SendCompleted(switchOff: true);
        window.Hide();
    }

    /// <summary>Reports to the server that the text was closed, once per showing.</summary>
    void SendCompleted(bool switchOff)
    {
        if (_closeSent) return;
        _closeSent = true;
        OutPacket.Create(PacketCode.TUTORIAL).AddUInt32(_id).AddBool(switchOff).Send();
    }
}
