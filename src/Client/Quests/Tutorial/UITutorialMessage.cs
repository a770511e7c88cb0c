using Talveria.Client.Ui;

namespace Talveria.Client.Quests;

/// <summary>Explains the game page by page. The server sends the text, and hears when it was read or the player wants no more hints.</summary>
public sealed partial class UITutorialMessage(UIWindow window) : Panel
{
    /// <summary>The window stands beside the task that it explains, because the player reads it while other windows are open.</summary>
    [Stands(Dock.Windows)]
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
        // The server waits to hear that the player is done with the old text, which the new one replaces.
        if (window.IsOpen && id != _id) SendCompleted(switchOff: false);
        _id = id;
        _texts = texts;
        _closeSent = false;
        window.Title = title;
        _pages.Pages = _texts.Count;
        _pages.SetSilently(1);
        ShowPage(1);
        window.Show();
    }

    /// <summary>Reads a text: the one in the player's language, or else the words that the server sends.</summary>
    static string GetText(InPacket packet) => LanguageManager.GetText(LanguageFile.Tutorial, packet.GetInt32(), packet.GetString());

    /// <summary>The amber button leads on, and closes only on the last page.</summary>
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

    /// <summary>Tells the server that the player is done with the text, once for each time that it shows.</summary>
    void SendCompleted(bool switchOff)
    {
        if (_closeSent) return;
        _closeSent = true;
        OutPacket.Create(PacketCode.TUTORIAL).AddUInt32(_id).AddBool(switchOff).Send();
    }
}
