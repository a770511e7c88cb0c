using Talveria.Client.Ui;

namespace Talveria.Client.Quests;

/// <summary>Something that the server explains, page by page. It hears when the player has read it, or wants no more of it.</summary>
public sealed partial class UITutorialMessage(UIWindow window) : Panel
{
    /// <summary>It stands by the task that it speaks of, for the player reads it while other windows open.</summary>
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
        // It takes the place of the last one, which the server waits to hear of.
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

    /// <summary>In the player's language, or as the server says it.</summary>
    static string GetText(InPacket packet) => LanguageManager.GetText(LanguageFile.Tutorial, packet.GetInt32(), packet.GetString());

    /// <summary>The amber button leads on, and closes only on the last page.</summary>
    void ShowPage(int page)
    {
        _contentText.Text = _texts[page - 1];
        _nextButton.Visible = page < _texts.Count;
        (_closeButton.Caption, _closeButton.Kind) = _nextButton.Visible ? (Phrase.Close, ButtonKind.Normal) : (Phrase.OK, ButtonKind.Primary);
    }

    void SwitchOff()
    {
        SendCompleted(switchOff: true);
        window.Hide();
    }

    /// <summary>Each showing is reported once.</summary>
    void SendCompleted(bool switchOff)
    {
        if (_closeSent) return;
        _closeSent = true;
        OutPacket.Create(PacketCode.TUTORIAL).AddUInt32(_id).AddBool(switchOff).Send();
    }
}
