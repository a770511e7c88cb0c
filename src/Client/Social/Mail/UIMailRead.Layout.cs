/*
 * Builds the letter window: its element tree, the cell for one attachment and the striped card
 * behind the text. Layout assigns the element fields while it creates the tree, so the handlers
 * that fill, show and disable those elements can run only after it. Clicks go back to the handlers
 * of the class, and an attachment's cell hands over its slot number. The gallery entries open a
 * mail through the same channel as a click on a row of the mailbox.
 */
using System.Numerics;
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Social;

partial class UIMailRead
{
    [InGameplayScene(Dock.Windows)] static UIWindow Window() => new(T("Letter"), static window => new UIMailRead(window)) { Size = WindowSize.Narrow };

    [Gallery] static Locator Sample(GameDriver driver) => Read(driver, SocialTab.Mail, 0);
    [Gallery] static Locator Coupon(GameDriver driver) => Read(driver, SocialTab.SystemMail, 0);
    [Gallery] static Locator Auction(GameDriver driver) => Read(driver, SocialTab.SystemMail, 2);

    /// <summary>
    /// Switches the social window to the tab and opens the mail at this index of its mailbox. The
    /// index counts the rows from 0, so the mailbox must hold more mails than that.
    /// </summary>
    static Locator Read(GameDriver driver, SocialTab tab, int index)
    {
        // Single throws unless exactly one mailbox is on, so a wrong tab fails here instead of
        // opening some other mail.
        var mailbox = driver.Command("mail").Open<UISocial>().Tab((int)tab).Node.All<UIMailbox>().Single(static mailbox => mailbox.IsOn);
        Channels.OpenMail.Invoke(mailbox.Models[index].Id);
        return driver.Locate<UIMailRead>();
    }

    Label _subjectText = null!, _fromText = null!, _messageText = null!, _footText = null!;
    ScrollView _messageView = null!;
    Element _attachmentContent = null!, _shopContent = null!;
    /// <summary>
    /// Keyed by slot, so that HandleGetAttachment can remove a single cell by the slot number in
    /// the answer. Slots must therefore be unique in the rows.
    /// </summary>
    Rows<Attachment> _attachments = null!;
    Button _shopButton = null!, _couponButton = null!, _urlButton = null!, _deleteButton = null!, _answerButton = null!;

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Children =
        [
            new LetterPaper(
                new Row
                {
                    Gap = Theme.WideGap,
                    Children =
                    [
                        new Picture(ItemArt.Letter.Sprite) { Size = (48, 48) },
                        new Column
                        {
                            Grow = 1,
                            Children =
                            [
                                _subjectText = new Label { Look = Look.Name, Lines = 3, IsPlainText = true },
                                FromLine(),
                            ],
                        },
                    ],
                },
                new Divider { HasLozenge = true },
                _messageView = new ScrollView { Grow = 1, Children = [_messageText = new Label()] }),
            _attachmentContent = new Column
            {
                Gap = Theme.Gap,
                Children =
                [
                    new Remark(Icon.Clip, T("Click to take")),
                    new ScrollView
                    {
                        MaxHeight = 168,
                        Children = [_attachments = new(UIMailAttachment) { Columns = 4, Gap = Theme.Gap, Key = static attachment => attachment.Slot }],
                    },
                ],
            },
            _shopContent = new Row
            {
                Gap = Theme.Gap,
                Children =
                [
                    _shopButton = new Button(Icon.Cart, T("To the shop")) { Grow = 1, Clicked = HandleClickShop },
                    _couponButton = new Button(Icon.Ticket, T("Use the coupon")) { Grow = 1, Clicked = HandleClickCoupon },
                    _urlButton = new Button(Icon.OpenLink, T("Update")) { Grow = 1, Clicked = HandleClickLink },
                ],
            },
            new Footer(
                _deleteButton = new Button(T("Delete")) { Kind = ButtonKind.Danger, Clicked = HandleClickDelete },
                _footText = new Label { Look = Look.Quiet, Grow = 1 },
                _answerButton = new Button(Icon.Send, T("Answer")) { Kind = ButtonKind.Primary, Clicked = HandleClickAnswer }),
        ],
    };

    /// <summary>
    /// The name label is also a source of data: HandleClickAnswer reads its text back as the
    /// recipient of the reply.
    /// </summary>
    Row FromLine() => new()
    {
        Gap = Theme.Gap,
        Children = [new Label(T("From")) { Look = Look.Quiet }, _fromText = new Label { Look = Look.Value, Lines = 1, IsPlainText = true, Grow = 1 }],
    };

    /// <summary>The slot shows the count of most stacks. Currencies, and stacks without a count, show their amount below it.</summary>
    Element UIMailAttachment(Attachment attachment)
    {
        var item = attachment.Item;
        // The click only sends a request. The cell stays until the server confirms that the
        // attachment was taken.
        var slot = new UIItemSlot(item) { Name = "Attachment", OnLeftClick = _ => HandleSelectAttachment(attachment.Slot) };
        var isStackWithoutCount = item is { IsStackable: true, Durability: <= 0 };
        // As && binds before ||, a currency shows its amount even if it is 0, while a stack
        // without a count needs at least 1. A stackable item with durability 0 and amount 5 gets
        // the label, with amount 0 it does not.
        var hasAmount = InventoryManager.Instance.IsCurrency(item.Id) || isStackWithoutCount && attachment.Amount >= 1;
        // Empties the slot's own count, so that the number appears only below it.
        if (hasAmount) slot.Count = "";
        var amountText = new Label(CurrencyConverter.ConvertToString(attachment.Amount)) { Look = Look.Value, Lines = 1, Visible = hasAmount };
        return new Column { AlignChildren = Align.Centre, Children = [slot, amountText] };
    }
}

/// <summary>The card behind a letter, with a striped edge like an airmail envelope.</summary>
sealed class LetterPaper : Card
{
    /// <summary>The width of a stripe, and the height of the striped edge.</summary>
    const float STRIPE = 12, EDGE = 6;

    static readonly Color s_paper = Theme.Hex(0xDDD0B2), s_red = Theme.Hex(0xCF4F3C), s_blue = Theme.Hex(0x2F6A86);

    /// <summary>
    /// The second padding value is larger by EDGE, which keeps the content below the stripes.
    /// </summary>
    public LetterPaper(params Element[] lines) : base(lines) => (Grow, Padding) = (1, (Theme.WideGap, Theme.WideGap + EDGE, Theme.WideGap, Theme.WideGap));

    /// <summary>
    /// The order of painting matters: the card first, then a plain strip of paper along the top,
    /// then the coloured stripes on it. The paper shows through between them.
    /// </summary>
    protected override void DrawBackground(Painter painter)
    {
        base.DrawBackground(painter);
        painter.Fill(Box with { Bottom = Box.Top + EDGE }, s_paper);
        // Y grows downwards, so this goes 6 to the right and 6 up, and the stripes lean at 45
        // degrees.
        var up = new Vector2(EDGE, -EDGE);
        var along = new Vector2(STRIPE, 0);
        // A stripe and the gap after it take 24, and the rightmost corner of stripe i lies at (i +
        // 1) * 24 from the left edge. The test thus keeps each stripe inside the box: a width of
        // 100 gives four stripes, the last ending at 96, and a width of 96 gives three.
        for (var i = 0; (i + 1) * 2 * STRIPE < Box.Width; i++)
        {
            var foot = new Vector2(Box.Left + EDGE + i * 2 * STRIPE, Box.Top + EDGE);
            // The corners run from bottom left over the top to bottom right, so the outline does
            // not cross itself. Even stripes are red, odd ones blue.
            painter.Polygon([foot, foot + up, foot + up + along, foot + along], i % 2 == 0 ? s_red : s_blue);
        }
    }
}
