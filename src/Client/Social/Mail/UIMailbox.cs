using Talveria.Client.Map;
using Talveria.Client.Ui;

namespace Talveria.Client.Social;

/// <summary>A mail in a list, without its text.</summary>
/// <param name="RemainingTime">Seconds until the mail expires, counted from when the server sent the list.</param>
/// <param name="System">0 for a player's letter, otherwise a system notice. Not used: the list in which the mail arrives decides.</param>
public sealed record MailModel(uint Id, bool IsRead, Caption From, Caption Subject, uint RemainingTime, byte System, bool Attachment) : IHasId
{
    public bool IsSelected { get; init; }

    public static MailModel Read(InPacket packet) =>
        new(packet.GetUInt32(), IsRead: packet.GetBool(), From: packet.GetTextOrId(), Subject: packet.GetTextOrId(),
            RemainingTime: packet.GetUInt32(), System: packet.GetUInt8(), Attachment: packet.GetBool());
}

/// <summary>The mailbox for players' letters, or the one for system notices.</summary>
public sealed class UIMailbox(bool isSystem) : SocialList<MailModel>
{
    /// <summary>Pending list requests. A <see cref="Request"/> cannot count them, because both mailboxes get answers with the same code.</summary>
    readonly AwaitedAnswers _pendingLists = new(Request.TIMEOUT);

    Label _mailCountText = null!;
    Button _selectAllButton = null!, _mailCollectButton = null!, _mailRemoveButton = null!;

    /// <summary>Whether the list has arrived since the window opened. If so, it is not requested again.</summary>
    public bool IsLoaded { get; set; }

    uint[] Selected => [.. from mail in Models where mail.IsSelected select mail.Id];

    protected override Element MakeRow() => new UIMailItem(this);

    protected override EmptyState MakeEmpty() => isSystem
        ? new(Icon.OpenMail, T("No notices"), T("What the harbour sends you arrives here."))
        : new(Icon.OpenMail, T("No letters"), T("Write one, and somebody may answer."));

    protected override Footer MakeFooter() => new(
        _mailCountText = new Label { Lines = 1, Grow = 1 },
        _selectAllButton = new Button(T("Choose all")) { Clicked = SelectAll },
        _mailCollectButton = new Button(Icon.Download, T("Collect")) { Clicked = Collect },
        _mailRemoveButton = new Button(Icon.Trash)
        {
            Kind = ButtonKind.Normal, Visible = !isSystem, Clicked = RemoveSelected, With = [new UIToolTip(T("Delete"))],
        },
        new Button(Icon.Pencil, T("Write"))
        {
            Name = "Write", Kind = ButtonKind.Primary, Visible = !isSystem, Clicked = static () => Channels.WriteMail.Invoke(""),
        })
    {
        Gap = Theme.Gap,
    };

    // The list may have been lost with the connection.
    protected override void OnCreate() => Listen(WorldManager.OnSceneSafeLoad, () =>
    {
        _pendingLists.Clear();
        if (IsOn) RequestList();
    });

    public void RequestList()
    {
        if (IsLoaded || _pendingLists.Count > 0) return;
        Fill([]);
        // It is not known yet whether the mailbox is empty.
        EmptyText.Visible = false;
        Refresh();
    }

    /// <summary>Requests the list again. The old one stays visible until the answer arrives.</summary>
    public void Refresh()
    {
        _pendingLists.Add();
        SendRequest(PacketCode.MAIL_LIST, packet => packet.AddBool(isSystem));
    }

    /// <summary>Shows a received list. Selected mails stay selected.</summary>
    public void Show(IEnumerable<MailModel> mails)
    {
        _pendingLists.Take();
        IsLoaded = true;
        Fill(mails.Select(mail => mail with { IsSelected = Find(mail.Id) is { IsSelected: true } }));
    }

    public void ShowCount(Caption text, bool isFull)
    {
        _mailCountText.Caption = text;
        _mailCountText.Color = isFull ? Theme.Bad : Theme.Bone;
    }

    protected override void OnChange()
    {
        _selectAllButton.Interactable = Models.Count > 0;
        _mailCollectButton.Interactable = Models.Any(static mail => mail.IsSelected);
        _mailRemoveButton.Interactable = Models.Any(static mail => mail is { IsSelected: true, Attachment: false });
    }

    void SelectAll()
    {
        var selects = Models.Any(static mail => !mail.IsSelected);
        Fill(Models.Select(mail => mail with { IsSelected = selects }));
    }

    void RemoveSelected()
    {
        var ids = Selected;
        Confirm(Phrase.PleaseNote, T(1898, "Delete the chosen letters?"), () =>
        {
            // The server keeps letters that still have attachments.
            foreach (var id in ids) SendRequest(PacketCode.MAIL_REMOVE, packet => packet.AddUInt32(id));
        }, isDanger: true, acceptText: T("Delete"));
    }

    void Collect()
    {
        var ids = Selected;
        Confirm(Phrase.PleaseNote, T(1897, "Take all attachments of the chosen mail?"), () =>
        {
            foreach (var id in ids) SendRequest(PacketCode.MAIL_COLLECT, packet => packet.AddBool(isSystem).AddUInt32(id));
        }, acceptText: T("Collect"), findIssue: () =>
            Models.Any(static mail => mail is { IsSelected: true, Attachment: true }) ? default : T("Nothing is attached to the chosen mail."));
    }

    sealed class UIMailItem(UIMailbox mailbox) : Composite, IRow<MailModel>
    {
        uint _id;
        ListEntry _entry = null!;
        CheckBox _toggle = null!;
        Glyph _icon = null!, _attachment = null!;
        Label _dateText = null!;

        protected override Element Layout() => _entry = new ListEntry(new Row
        {
            Children =
            [
                _toggle = new CheckBox { Size = (30, 54), Changed = on => mailbox.Update(_id, mail => mail with { IsSelected = on }) },
                _icon = new Glyph(Icon.Mail),
            ],
        })
        {
            Clicked = () => Channels.OpenMail.Invoke(_id),
            LineText = { IsPlainText = true, MaxWidth = 270 },
            Right = [_attachment = new Glyph(Icon.Clip, 18) { Color = Theme.Bone }, _dateText = new Label { Look = Look.Quiet, Lines = 1 }],
        };

        public void Show(MailModel mail)
        {
            _id = mail.Id;
            _entry.Title.Caption = mail.Subject;
            _entry.Line = mail.From;
            _attachment.Visible = mail.Attachment;
            _dateText.Caption = T(2915, "{0} left", MyUtil.SecToStringSimple(mail.RemainingTime));
            _icon.Icon = mail.IsRead ? Icon.OpenMail : Icon.Mail;
            _icon.Color = mail.IsRead ? Theme.Smoke : Theme.Amber;
            _entry.Title.Look = mail.IsRead ? Look.Quiet : Look.Value;
            _entry.LineColor = mail.IsRead ? Theme.Smoke : Theme.Ash;
            _toggle.SetSilently(mail.IsSelected);
            _entry.SetSilently(mail.IsSelected);
        }
    }
}
