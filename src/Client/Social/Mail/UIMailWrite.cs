/*
 * Lets the player write a new letter or answer one, and sends it after a confirmation. Opening the
 * window runs Begin, which resets everything, and only then does HandleWriteMail set the
 * recipient, the reply id and the focus for the channel that was used. Each edit passes through
 * Clean, which also updates the counter and the send button. The window closes when the server
 * reports success, and keeps its text on an error.
 */
using Talveria.Client.Startup;
using Talveria.Client.Ui;

namespace Talveria.Client.Social;

/// <param name="Id">The mail that is answered.</param>
public sealed record ReplyMailData(uint Id, string To, string Subject);

/// <summary>Writes a letter or a reply. The window stays open until the server has accepted it.</summary>
public sealed class UIMailWrite(UIWindow window) : Panel
{
    public const int LONGEST_SUBJECT = 60, LONGEST_MESSAGE = 300;

    static readonly Caption s_title = T(898, "Write a letter"), s_mail = T(895, "Mail");
    /// <summary>
    /// The results of MAIL_SEND. After code 5 the packet also holds the seconds to wait, which are
    /// read when the text is made.
    /// </summary>
    static readonly ResultTexts s_results = new(title: s_mail)
    {
        { 1, T(918, "There is nobody by this name to write to.") },
        { 2, T(919, "The recipient's mailbox is full.") },
        { 3, T(920, "You cannot write to yourself.") },
        { 4, T(921, "This letter cannot be delivered.") },
        { 5, static packet => T(1911, "You can send the next letter in {0}.", MyUtil.SecToString(packet.GetInt32(), seconds: true)) },
    };

    [InGameplayScene(Dock.Windows)] static UIWindow Window() => new(s_title, static window => new UIMailWrite(window)) { Size = WindowSize.Narrow };

    [Gallery]
    static Locator Sample(GameDriver driver) => driver.Open<UIMailWrite>()
        .Type("_toInput", "Corrin").Type("_subjectInput", "Lamp oil").Type("_messageInput", "I have two jars to spare. Meet me at the anchor before dark.");

    TextField _toInput = null!, _subjectInput = null!, _messageInput = null!;
    Label _lengthText = null!;
    Button _sendButton = null!;
    /// <summary>
    /// The id of the mail that is answered, or 0 for a new letter. It is sent along with the
    /// letter.
    /// </summary>
    uint _replyId;

    /// <summary>
    /// Tests only for empty fields. A text of blanks enables the button and is turned down in
    /// HandleClickSend.
    /// </summary>
    bool IsComplete => _toInput.Text != "" && _subjectInput.Text != "" && _messageInput.Text != "";

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Children =
        [
            new LetterPaper(
                _toInput = new TextField(T("To")) { Changed = _ => Clean(_toInput, NameGenerator.ValidateName), Submitted = () => _subjectInput.TakeFocus() },
                _subjectInput = new TextField(T("Subject"))
                {
                    Limit = LONGEST_SUBJECT, Changed = _ => Clean(_subjectInput, NameGenerator.ValidateTextLength),
                    Submitted = () => _messageInput.TakeFocus(),
                },
                _messageInput = new TextField(T("Message"))
                {
                    Grow = 1, Lines = 8, Limit = LONGEST_MESSAGE, Placeholder = T("Letters carry words only"),
                    Changed = _ => Clean(_messageInput, NameGenerator.ValidateTextLength),
                }),
            new Footer(
                _lengthText = new Label { Look = Look.Quiet, Grow = 1 },
                _sendButton = new Button(Icon.Send, T(897, "Send")) { Kind = ButtonKind.Primary, Clicked = HandleClickSend }),
        ],
    };

    protected override void OnCreate()
    {
        WhenOpened(window, Begin);
        // Escape is easily pressed once too often, which would lose the text.
        window.EscapePressed = () =>
        {
            if (_messageInput.Text == "") window.Hide();
            else Confirm(s_title, T("Do you want to throw this letter away?"), window.Hide, acceptText: T("Throw away"));
        };
        // An empty name means that the player chooses the recipient, so the focus goes there. With
        // a given name it goes to the subject.
        Listen(Channels.WriteMail, name => HandleWriteMail(name, 0, name == "" ? _toInput : _subjectInput));
        Listen(Channels.ReplyMail, reply =>
        {
            // Must come before the subject is set, because it opens the window and empties the
            // subject of an earlier answer.
            HandleWriteMail(reply.To, reply.Id, _messageInput);
            // The prefix of a reply can push the subject over the limit: 60 characters become 64
            // with "Re: " and have to be shortened to 60 again.
            _subjectInput.Text = TextBlock.Truncate(reply.Subject, LONGEST_SUBJECT);
        });
        On(PacketCode.MAIL_SEND, HandleSend);
    }

    void Begin()
    {
        _replyId = 0;
        // Read again at each opening rather than once when the field is built.
        _toInput.Limit = UISocialAdd.NameLimit;
        _toInput.Interactable = true;
        _toInput.Text = _subjectInput.Text = _messageInput.Text = "";
        UpdateSendButtonState();
        _toInput.TakeFocus();
    }

    /// <summary>
    /// Opens the window, or turns the open letter to another recipient. If a reply is open and a
    /// new letter is asked for, the recipient is unlocked and emptied, the subject is emptied and
    /// the message stays.
    /// </summary>
    void HandleWriteMail(string toName, uint replyId, TextField focused)
    {
        // Has to come first, because Begin clears the recipient and the reply id when the window
        // opens.
        window.Show();
        var choosesRecipient = toName == "";
        // Remembered here, because the reply id is overwritten before the subject is dealt with.
        var wasAnswer = _replyId != 0;
        // The recipient can already be edited, so the open letter stays as it is.
        if (choosesRecipient && _toInput.Interactable) return;
        _replyId = replyId;
        // A given recipient is locked, and this state later tells whether the player was choosing
        // one.
        _toInput.Interactable = choosesRecipient;
        // The message is kept, but the subject came from the mail that was to be answered.
        if (wasAnswer) _subjectInput.Text = "";
        _toInput.SetTextSilently(toName);
        // The silent change above does not go through Clean, so the button must be updated here.
        UpdateSendButtonState();
        focused.TakeFocus();
    }

    void Clean(TextField input, Func<string, int, string> rule)
    {
        input.Clean(rule);
        // Comes after the cleaning, because the rule can change the text, and the counter and
        // button must go by what is left.
        UpdateSendButtonState();
    }

    void UpdateSendButtonState()
    {
        _sendButton.Interactable = IsComplete;
        // Length counts UTF-16 units, so a character outside the basic plane, such as most emoji,
        // counts as two.
        _lengthText.Text = $"{_messageInput.Text.Length} / {LONGEST_MESSAGE}";
    }

    void HandleClickSend()
    {
        // The texts are copied, so that exactly what was confirmed is sent, even if the fields
        // change while the question is open.
        var to = _toInput.Text;
        var subject = _subjectInput.Text;
        var message = _messageInput.Text;
        var replyId = _replyId;
        if (string.IsNullOrWhiteSpace(subject) || string.IsNullOrWhiteSpace(message))
        {
            PopUp.Show(s_title, T(899, "A letter needs a recipient, a subject and a message."));
            return;
        }
        // The name is escaped because the question is shown with markup, but the packet gets it as
        // typed. The fields are sent in the order recipient, subject, message, reply id.
        Confirm(s_title, T(902, "Send this letter to {0}?", Markup.Escape(to)), T(897, "Send"), T(894, "Not yet"),
            () => SendRequest(PacketCode.MAIL_SEND, packet => packet.AddString(to).AddString(subject).AddString(message).AddUInt32(replyId)));
    }

    void HandleSend(InPacket packet)
    {
        // On an error the window stays open with its text, so that the player can correct the
        // letter and send it again.
        if (!s_results.CheckResult(packet)) return;
        window.Hide();
        PopUp.Show(s_mail, T(923, "Your letter is on its way."));
    }
}
