/*
 * Answers the client's mail packets from a mailbox that belongs to each character's saved data.
 * Mails come in through Add, either directly or by way of Post, which also sets the reader's
 * language and notifies a reader who is in the game. The two Deliver methods check what a player
 * writes before it reaches Post, and let simulated players answer later. The handlers for emptying
 * and removing a mail look it up by id, leave the decision to a Try method, and send its result
 * byte back. Overdue mails are dealt with when a player first enters, not while the game runs.
 */
using Talveria.Client.Social;
using static Talveria.Realm.AuctionReport.Outcome;
using static Talveria.Realm.ItemId;

namespace Talveria.Realm;

/// <summary>Mailboxes. Mails are deleted after a month, unless they have attachments. Simulated players answer letters.</summary>
sealed class MailAnswers : Answers
{
    /// <summary>The maximum number of letters in a mailbox. System notices don't count.</summary>
    const int CAPACITY = 50;
    const int MONTH = 30 * DAY;

    /// <summary>The first of three text ids for the harbour's notice.</summary>
    const int HARBOUR_TEXTS = 16001;

    /// <summary>Results of reading, emptying and removing a mail. DONE is also the result of a sent mail.</summary>
    const byte DONE = 0, NO_SUCH_MAIL = 1, HOLDS_ITEMS = 2, TAKEN = 3, BAG_FULL = 4;

    /// <summary>Why a mail cannot be sent.</summary>
    const byte NOBODY = 1, MAILBOX_FULL = 2, YOURSELF = 3, REFUSED = 4;

    /// <summary>Kinds of notifications.</summary>
    const byte NEW_MAIL = 0, FULL = 1, NO_LONGER_FULL = 2, UNREAD = 3;

    /// <summary>Whether a text follows, or a text id.</summary>
    const byte TEXT = 0, TEXT_ID = 1;

    // The offsets of a mail's text ids.
    const int SENDER = 0, SUBJECT = 1, MESSAGE = 2;

    /// <summary>Seconds until a simulated player answers a letter.</summary>
    const double ANSWER_DELAY = 8;

    public sealed class Mail
    {
        public uint Id { get; init; }
        public required Letter Letter { get; init; }
        /// <summary>
        /// The keys are slots, counted from 0 when the mail is added. They are not renumbered: if
        /// slot 1 of 0, 1 and 2 is taken, 0 and 2 remain, and the client can go on using the
        /// numbers it knows.
        /// </summary>
        public Dictionary<byte, Thing> Attachments { get; init; } = [];
        public long Expires { get; set; }
        public bool IsRead { get; set; }

        internal bool IsSystem => Letter.FromId == 0;
    }

    public sealed class Mailbox
    {
        /// <summary>The newest first.</summary>
        public List<Mail> Mails { get; init; } = [];
        /// <summary>
        /// The id given last. It only rises, so the id of a removed mail is not used again. At 0,
        /// the mailbox has never had a mail, and PrepareMailbox adds the welcome letter.
        /// </summary>
        public uint LastId { get; set; }

        /// <summary>
        /// With 49 letters and 20 system notices the mailbox still has room. The count can exceed
        /// the capacity, because Post and Add don't check it.
        /// </summary>
        internal bool IsFull => Mails.Count(static mail => !mail.IsSystem) >= CAPACITY;
    }

    FriendsAnswers People => Realm.Get<FriendsAnswers>();

    public MailAnswers(PracticeRealm realm) : base(realm)
    {
        OnFirstEntered(PrepareMailbox);
        On(PacketCode.MAIL_LIST, SendList);
        On(PacketCode.MAIL_OPEN, Open);
        On(PacketCode.MAIL_GET_ATTACHMENT, TakeAttachment);
        On(PacketCode.MAIL_COLLECT, Collect);
        On(PacketCode.MAIL_REMOVE, Remove);
        On(PacketCode.MAIL_SEND, (player, packet) =>
        {
            // Arguments are evaluated from left to right, which matches the order in the packet:
            // name, subject, text.
            var result = Deliver(player, People.Find(packet.GetString()), packet.GetString(), packet.GetString());
            player.Send(packet.Code, result);
        });
        Command("mail", T("brings you letters and notices of every kind"), (player, _) => PostSamples(player.Character));
    }

    /// <summary>Adds a mail to a character's mailbox, even if it is full, so that no attachment is lost.</summary>
    /// <param name="write">Creates the letter. Its texts are in the language of the character's player.</param>
    public void Post(Character to, Func<Letter> write, params IEnumerable<Thing> attachments)
    {
        // The character may have been deleted meanwhile.
        if (Realm.Accounts.FindOwner(to.Id) is not { } reader) return;
        // The letter is created inside this scope, so that T uses the language of the reader and
        // not that of whoever caused the mail.
        using (UseLanguage(reader.Language)) Add(to, write(), attachments);
        // A character without a player gets no notification now; PrepareMailbox sends the number
        // of unread mails when the player enters.
        if (to.Player is { } player) NotifyOfNewMail(player);
    }

    /// <summary>Adds a mail without notifying the player.</summary>
    static void Add(Character to, Letter letter, params IEnumerable<Thing> attachments)
    {
        var mailbox = to.GetSaved<Mailbox>();
        var held = attachments.Index().ToDictionary(static one => (byte)one.Index, static one => one.Item);
        // The id is raised before use, so the first mail has id 1. Inserting at the front keeps
        // the newest first.
        mailbox.Mails.Insert(0, new() { Id = ++mailbox.LastId, Letter = letter, Attachments = held, Expires = RealTime.Now + MONTH });
    }

    /// <summary>
    /// Ids are unique only within one mailbox, so the search covers just the player's own. Returns
    /// null for an unknown id, which the callers turn into NO_SUCH_MAIL.
    /// </summary>
    static Mail? Find(Session player, uint id) => player.Character.GetSaved<Mailbox>().Mails.Find(mail => mail.Id == id);

    void PrepareMailbox(Session player)
    {
        var mailbox = player.Character.GetSaved<Mailbox>();
        string welcome = T("I saw you come ashore. Here is something for the road. Write back when you have found your feet; we all answer our letters.");
        // Tests the last id and not the number of mails, so that a player who has emptied the
        // mailbox doesn't get the letter and its apples again.
        if (mailbox.LastId == 0) Add(player.Character, From("Maedra", T("Welcome ashore"), welcome), new Thing(APPLE, 5));
        // Overdue mails that still hold something get another month. This has to happen before the
        // removal below, which looks at the date alone and would delete the attachments too.
        foreach (var mail in mailbox.Mails.Where(static mail => mail.Expires <= RealTime.Now && mail.Attachments.Count > 0))
            mail.Expires = RealTime.Now + MONTH;
        mailbox.Mails.RemoveAll(static mail => mail.Expires <= RealTime.Now);
        if (mailbox.IsFull) player.Send(PacketCode.MAIL_NOTIFICATION, FULL);
        SendUnread(player);
    }

    /// <summary>
    /// Takes the sender's id from the contact for this name. An id of 0 would turn the letter into
    /// a system notice.
    /// </summary>
    static Letter From(string name, string subject, string text) => new(name, subject, text) { FromId = Contact.Of(name, default).Id };

    // Notifications

    static void SendUnread(Session player) => player.Send(PacketCode.MAIL_NOTIFICATION, packet =>
        packet.AddUInt8(UNREAD).AddInt32(player.Character.GetSaved<Mailbox>().Mails.Count(static mail => !mail.IsRead)));

    static void NotifyOfNewMail(Session player)
    {
        player.Send(PacketCode.MAIL_NOTIFICATION, NEW_MAIL);
        // FULL is repeated with each new mail while the mailbox is full, not just when the limit
        // is reached.
        if (player.Character.GetSaved<Mailbox>().IsFull) player.Send(PacketCode.MAIL_NOTIFICATION, FULL);
        SendUnread(player);
    }

    // Reading

    static void SendList(Session player, InPacket packet)
    {
        var isSystem = packet.GetBool();
        player.Send(packet.Code, list =>
        {
            list.AddBool(isSystem).AddInt32(CAPACITY);
            // The rows follow without a count. The remaining time saturates: a mail that became
            // overdue during the session shows 0, where a plain cast of the negative number would
            // give a huge one.
            foreach (var mail in player.Character.GetSaved<Mailbox>().Mails.Where(mail => mail.IsSystem == isSystem))
                AddHead(list.AddUInt32(mail.Id).AddBool(mail.IsRead), mail.Letter)
                    .AddUInt32(uint.CreateSaturating(mail.Expires - RealTime.Now)).AddBool(isSystem).AddBool(mail.Attachments.Count > 0);
        });
    }

    static OutPacket AddHead(OutPacket packet, Letter letter) => AddText(AddText(packet, letter, SENDER, letter.From), letter, SUBJECT, letter.Subject);

    /// <summary>
    /// With a text id, the letter's own strings are ignored. For TextId 16001, the client gets
    /// 16001 as sender, 16002 as subject and 16003 as message.
    /// </summary>
    static OutPacket AddText(OutPacket packet, Letter letter, int place, string text) =>
        letter.TextId == 0 ? packet.AddUInt8(TEXT).AddString(text) : packet.AddUInt8(TEXT_ID).AddInt32(letter.TextId + place);

    static void Open(Session player, InPacket packet)
    {
        var id = packet.GetUInt32();
        if (Find(player, id) is not { Letter: var letter } mail)
        {
            player.Send(packet.Code, answer => answer.AddUInt32(id).AddUInt8(NO_SUCH_MAIL));
            return;
        }
        mail.IsRead = true;
        player.Send(packet.Code, answer =>
        {
            AddHead(answer.AddUInt32(id).AddUInt8(DONE).AddUInt32(letter.FromId), letter);
            // A report takes the place of the message, and its length depends on its kind. The
            // client must know from the report where the next field starts.
            if (letter.Report is { } report) report.Write(answer);
            else AddText(answer, letter, MESSAGE, letter.Text);
            // Two fields tell the cases apart: no coupon gives false and "", while an empty code
            // gives true and "", which makes the button open the shop.
            answer.AddBool(mail.IsSystem).AddBool(letter.Coupon is not null).AddString(letter.Coupon ?? "");
            answer.AddList(mail.Attachments, one => answer.AddUInt8(one.Key).AddThing(one.Value).AddInt64(one.Value.Count)).AddString(letter.Link);
            // The question is only in the packet if there is a link, so the reader must check the
            // link first.
            if (letter.Link != "") answer.AddString(letter.LinkQuestion);
        });
        SendUnread(player);
    }

    static void TakeAttachment(Session player, InPacket packet)
    {
        var id = packet.GetUInt32();
        var slot = packet.GetUInt8();
        var attachments = Find(player, id)?.Attachments;
        var result = TryTake(player, attachments, slot);
        // This is the dictionary that TryTake has just changed, so the last field says whether
        // anything is left after the taking. It is false if the mail doesn't exist.
        player.Send(packet.Code, answer => answer.AddUInt32(id).AddUInt8(slot).AddUInt8(result).AddBool(attachments is { Count: > 0 }));
    }

    static byte TryTake(Session player, Dictionary<byte, Thing>? attachments, byte slot)
    {
        if (attachments is null) return NO_SUCH_MAIL;
        if (!attachments.TryGetValue(slot, out var thing)) return TAKEN;
        // The thing leaves the mail only after the bags have accepted it. With full bags it stays
        // in its slot and can be taken later.
        if (!player.Bags.Give(thing)) return BAG_FULL;
        player.ShowNotification(thing);
        attachments.Remove(slot);
        return DONE;
    }

    void Collect(Session player, InPacket packet)
    {
        // The client has a list for letters and one for system notices, and expects the number of the list back.
        var list = packet.GetUInt8();
        var mail = Find(player, packet.GetUInt32());
        var result = TryTakeAll(player, mail);
        if (result != DONE)
        {
            // A refusal ends after the result. The id of the mail follows only after DONE.
            player.Send(packet.Code, answer => answer.AddUInt8(list).AddUInt8(result));
            return;
        }
        Realm.Get<RewardAnswers>().ShowSoon(player, mail!.Attachments.Values);
        // Once the attachments are cleared, a repeated request gets TAKEN, and Remove no longer
        // refuses with HOLDS_ITEMS.
        mail.Attachments.Clear();
        mail.IsRead = true;
        player.Send(packet.Code, answer => answer.AddUInt8(list).AddUInt8(DONE).AddUInt32(mail.Id));
        SendUnread(player);
    }

    static byte TryTakeAll(Session player, Mail? mail)
    {
        if (mail is null) return NO_SUCH_MAIL;
        if (mail.Attachments.Count == 0) return TAKEN;
        // Gives everything in one call and leaves the clearing to Collect. On BAG_FULL the mail
        // keeps all its attachments, so Give must not have added a part of them.
        return player.Bags.Give(mail.Attachments.Values) ? DONE : BAG_FULL;
    }

    static void Remove(Session player, InPacket packet)
    {
        var id = packet.GetUInt32();
        var mailbox = player.Character.GetSaved<Mailbox>();
        // Must be read before the removal. The notification is due only when the count falls from
        // 50 to 49, not from 52 to 51 or when a system notice goes.
        var wasFull = mailbox.IsFull;
        var result = TryRemove(mailbox, Find(player, id));
        // The client colours the number of mails when the answer arrives, so this must come first.
        if (wasFull && !mailbox.IsFull) player.Send(PacketCode.MAIL_NOTIFICATION, NO_LONGER_FULL);
        player.Send(packet.Code, answer => answer.AddUInt32(id).AddUInt8(result));
        SendUnread(player);
    }

    static byte TryRemove(Mailbox mailbox, Mail? mail)
    {
        if (mail is null) return NO_SUCH_MAIL;
        if (mail.Attachments.Count > 0) return HOLDS_ITEMS;
        mailbox.Mails.Remove(mail);
        return DONE;
    }

    // Writing

    byte Deliver(Session player, Contact? to, string subject, string text)
    {
        var me = player.Character;
        if (to is null) return NOBODY;
        if (to.Id == me.Id) return YOURSELF;
        // Checks the lengths again with the limits of the client's window, since the packet can
        // hold other texts than the window allows. An empty subject or text is refused too.
        if (subject.Length is 0 or > UIMailWrite.LONGEST_SUBJECT || text.Length is 0 or > UIMailWrite.LONGEST_MESSAGE) return REFUSED;
        if (People.CharacterOf(to) is { } character) return Deliver(character, me.Name, () => new(me.Name, subject, text) { FromId = me.Id });
        // All others are simulated players, who answer.
        var title = subject.StartsWith("Re: ", StringComparison.Ordinal) ? subject : $"Re: {subject}";
        var answer = T("Thank you for your letter, {0}. I read it twice by the harbour lamp. Come by when the tide is out, and we will talk it over.", me.Name);
        // The sender gets DONE at once. The answer goes through the same checks as other letters,
        // but its result is dropped: if the player has blocked this person or the mailbox is full
        // by then, no answer comes. It is bound to the character, not the session, so it also
        // arrives after the player has left.
        Realm.Later(ANSWER_DELAY, () => Deliver(me, to.Name, () => From(to.Name, title, answer)));
        return DONE;
    }

    byte Deliver(Character to, string from, Func<Letter> write)
    {
        // These checks hold for letters only. Callers of Post skip them, so their mails arrive in
        // a full mailbox as well.
        if (FriendsAnswers.Blocks(to, from)) return REFUSED;
        if (to.GetSaved<Mailbox>().IsFull) return MAILBOX_FULL;
        Post(to, write);
        return DONE;
    }

    /// <summary>
    /// All samples but the last use Add, which is silent. The last one uses Post, so the player
    /// gets one notification, with a count that includes them all.
    /// </summary>
    void PostSamples(Character to)
    {
        const ushort SWORD = 1;

        var sword = new Thing(SWORD) { Level = 7 };
        Add(to, new(T("Harbour shop"), T("A ship has come in"), T("The shelves are full again. The button below leads you there.")) { Coupon = "" });
        Report(T("Your new character"), new(CharacterBought) { Name = "Halvard", ClassId = 1, Price = Thing.Coins(900) });
        Report(T("Your character was sold"), new(CharacterSold) { Name = "Sunniva", ClassId = 2, Price = Thing.Coins(1200) });
        Report(T("You were outbid"), new(BidReturned, 412) { Price = Thing.Coins(8000) }, Thing.Coins(8000));
        Report(T("Your auction has ended"), new(ItemReturned, 398), sword);
        // The attached coins are the price less a fee: 25,000 - 1,250 = 23,750.
        Report(T("Your item was sold"), new(ItemSold, 377) { Price = Thing.Coins(25_000), Item = sword, HasFee = true }, Thing.Coins(23_750));
        Add(to, new(T("Harbour office"), T("A new chart is out"), T("The button below leads to the page of the new version."))
        {
            Link = Realm.Web.PictureUrl("chart"), LinkQuestion = T("The game ends, and the page opens in your browser."),
        });
        // The sender and subject can stay empty, because the text id replaces them.
        Add(to, new("", "") { TextId = HARBOUR_TEXTS, Coupon = TopUpAnswers.COUPON }, new Thing(HEALING_POTION, 10));
        Add(to, From("Senara", T("Meet me at the anchor"), T("At dusk, and bring a lamp.")));
        Add(to, From("Odrec", T("Siege at nine"), T("We hold both switches this time. Don't be late.")));
        string share = T("We cracked the old shell at last. The pearls are yours, as agreed; I kept the bow. Same place tomorrow?");
        Post(to, () => From("Corrin", T("Your share of the warden"), share), new Thing(BRIGHT_PEARL, 3), sword, Thing.Coins(12_000));

        void Report(string subject, AuctionReport report, params Thing[] attachments) =>
            Add(to, new(AuctionAnswers.Sender, subject) { Report = report }, attachments);
    }
}
