/*
 * Requests a mail, fills the letter window with the answer and sends what the player does with it.
 * The OpenMail channel stores the id, empties the window and sends the request, and the answer
 * counts only if its id is still the stored one. Attachments are taken one by one on the server's
 * word, and channels tell the mailbox when a mail was read or emptied. Answering and using a
 * coupon are passed on through channels, too.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Social;

/// <summary>Shows a mail with its attachments. Letters can be answered and deleted.</summary>
public sealed partial class UIMailRead(UIWindow window) : Panel
{
    sealed record Attachment(byte Slot, Item Item, long Amount);

    static readonly ResultTexts s_openTexts = new() { { 1, MailTexts.Gone } };
    static readonly ResultTexts s_attachmentTexts = new()
    {
        { 1, MailTexts.Gone },
        { 2, T(926, "This mail has no such attachment.") },
        { 3, T(927, "This attachment has been taken already.") },
        { 4, MailTexts.BagFull },
    };

    /// <summary>
    /// The open mail, or 0 while the window is closed. Answers and channel messages are compared
    /// with it.
    /// </summary>
    uint _id;
    bool _isSystem;
    string _coupon = "", _updateURL = "", _updateText = "";

    protected override void OnCreate()
    {
        // Without this reset, an answer that arrives after closing would still be taken for the
        // open mail.
        WhenClosed(window, () => _id = 0);
        // If the text was lost with the connection, the window would stay empty.
        Listen(Request.OnUnanswered, asker => { if (asker == this && !NetworkManager.IsConnected) window.Hide(); });
        Listen(Channels.OpenMail, HandleOpen);
        On(PacketCode.MAIL_OPEN, HandleOpen);
        On(PacketCode.MAIL_GET_ATTACHMENT, HandleGetAttachment);
        // Invoked by HandleGetAttachment after the last attachment, and by the mailbox window when
        // mail is collected there, possibly for a mail other than the open one.
        Listen(Channels.SetMailAttachmentsTaken, id =>
        {
            if (id != _id) return;
            _attachments.Clear();
            UpdateAttachments();
        });
        Listen(Channels.SetMailGone, id => { if (id == _id) window.Hide(); });
    }

    void HandleOpen(uint id)
    {
        _id = id;
        window.Show();
        // The window may still show the previous mail, which must not be seen or acted on under
        // the new id.
        _fromText.Text = _subjectText.Text = _messageText.Text = _footText.Text = "";
        _shopContent.Visible = _attachmentContent.Visible = _answerButton.Interactable = _deleteButton.Interactable = false;
        _attachments.Clear();
        _messageView.ScrollToTop();
        SendRequest(PacketCode.MAIL_OPEN, packet => packet.AddUInt32(id));
    }

    void HandleOpen(InPacket packet)
    {
        // The second test is needed because a packet with id 0 would match the 0 of a closed
        // window.
        if (packet.GetUInt32() != _id || _id == 0) return;
        // By design, a mail that no longer exists is marked as read, too, and its window stays open.
        Channels.SetMailRead.Invoke(_id);
        // On an error nothing more is read, and the window stays empty with its buttons disabled
        // as HandleOpen(uint) left them.
        if (!s_openTexts.CheckResult(packet)) return;

        var fromId = packet.GetUInt32();
        _fromText.Caption = packet.GetTextOrId();
        _subjectText.Caption = packet.GetTextOrId();
        var message = packet.GetMailMessage();
        _isSystem = packet.GetBool();
        // Tags typed by a player are escaped and appear as text, while a notice may use them for
        // its layout.
        _messageText.Text = _isSystem ? message : Markup.EscapeLayoutTags(message);
        _answerButton.Interactable = !_isSystem && fromId != 0;
        _deleteButton.Visible = _answerButton.Visible = !_isSystem;
        _footText.Caption = _isSystem ? T("Notices go by themselves in time.") : default;

        var hasOffer = packet.GetBool();
        _coupon = packet.GetString();
        var attachments = packet.List(packet.GetUInt8(), static packet => new Attachment(packet.GetUInt8(), packet.GetItem(), packet.GetInt64()));
        // The rows are keyed by slot, so of several attachments with the same slot only the first
        // is kept.
        _attachments.Fill(attachments.DistinctBy(static attachment => attachment.Slot));
        _updateURL = packet.GetString();
        _updateText = packet.GetString();

        // An offer shows either the coupon button or the shop button, depending on whether a
        // coupon came with it. The link button is independent: with an address but no offer, it
        // stands alone in the row.
        _couponButton.Visible = hasOffer && _coupon != "";
        _shopButton.Visible = hasOffer && _coupon == "";
        _urlButton.Visible = _updateURL != "";
        _shopContent.Visible = hasOffer || _updateURL != "";
        UpdateAttachments();
    }

    /// <summary>
    /// Must run after each change of the rows. A letter can be deleted only when its last
    /// attachment is gone, which is also the server's rule, and a notice cannot be deleted at all.
    /// </summary>
    void UpdateAttachments()
    {
        _attachmentContent.Visible = _attachments.Count > 0;
        _deleteButton.Interactable = _attachments.Count == 0 && !_isSystem;
    }

    void HandleSelectAttachment(byte slot)
    {
        if (_id != 0) SendRequest(PacketCode.MAIL_GET_ATTACHMENT, packet => packet.AddUInt32(_id).AddUInt8(slot));
    }

    void HandleGetAttachment(InPacket packet)
    {
        var id = packet.GetUInt32();
        var slot = packet.GetUInt8();
        var result = packet.GetUInt8();
        var hasMore = packet.GetBool();
        // The result is passed as a number, because hasMore follows it in the packet and had to be
        // read first.
        if (s_attachmentTexts.ShowText(result, packet, instanceId: packet.Code) != 0) return;
        // The answer may belong to a mail that is no longer open. Its cells are then left alone,
        // but the channel below still reports its id, so that the mailbox can update the row.
        if (id == _id && _attachments.RemoveKey(slot)) UpdateAttachments();
        if (!hasMore) Channels.SetMailAttachmentsTaken.Invoke(id);
    }

    void HandleClickAnswer() => Channels.ReplyMail.Invoke(new(_id, _fromText.Text, T(905, "Re: {0}", _subjectText.Text)));

    void HandleClickDelete()
    {
        // By design, an open letter is deleted without a confirmation.
        OutPacket.Create(PacketCode.MAIL_REMOVE).AddUInt32(_id).Send();
        window.Hide();
    }

    void HandleClickShop()
    {
        window.Hide();
        MenuTile.Of(MenuEntry.Shop)?.Open();
    }

    void HandleClickCoupon()
    {
        Channels.CouponUse.Invoke(_coupon);
        window.Hide();
    }

    /// <summary>Opens the download page of a new version, and quits so that it can be installed.</summary>
    void HandleClickLink()
    {
        // Copied, because opening another mail while the question is shown would replace the
        // field.
        var url = _updateURL;
        Confirm(_updateText, () => AppHelper.OpenURL(url, opened: AppHelper.Quit), acceptText: T("Open the page"));
    }
}
