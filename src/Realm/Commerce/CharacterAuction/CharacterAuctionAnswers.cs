using Talveria.Client.Commerce;
using Talveria.Client.Startup;
using static Talveria.Client.Commerce.UiCharacterAH;
using static Talveria.Realm.AuctionReport.Outcome;

namespace Talveria.Realm;

/// <summary>The character auction house. A listed character stays in its account, but cannot be played.</summary>
sealed class CharacterAuctionAnswers : Answers
{
    const int OFFERS_PER_PAGE = 8;

    /// <summary>The lowest level at which a character can be sold, and its lowest price in Talverians.</summary>
    const int MIN_LEVEL = 10, MIN_PRICE = 10;

    const int FEE_PERCENT = 10;

    const byte DONE = 0;

    /// <summary>Refusals of a sale.</summary>
    const byte TOO_YOUNG = 4, BAD_PRICE = 5;

    /// <summary>Refusals of a purchase. The client shows no message for the second.</summary>
    const byte TOO_EARLY = 9, SILENTLY_REFUSED = 10;

    /// <summary>Seconds from listing until a player's character can be bought.</summary>
    const int OPENS_AFTER = 120;

    /// <summary>Seconds from then until the town buys a fairly priced character.</summary>
    const int TOWN_DELAY = 180;

    const int OFFER_DURATION = 7 * DAY;

    /// <param name="CharacterId">0 for a <see cref="Veteran"/>, which is identified by its name.</param>
    public sealed record Offer(uint Id, string Name, uint CharacterId, long Price, string Seller, double Opens, double Ends);

    public sealed class Market
    {
        public List<Offer> Offers { get; init; } = [];
        public uint LastId { get; set; }
    }

    /// <summary>Sales of an account that are not paid out yet. The next character played gets the money by mail.</summary>
    public sealed class Proceeds
    {
        public List<AuctionReport> Sales { get; init; } = [];
    }

    sealed record Search(string Name, int MinLevel, int MaxLevel, ushort Classes, FilterTypes Order, bool IsAscending);

    readonly Dictionary<Session, Search> _searches = [];
    readonly Dictionary<string, Character> _veterans = [];

    List<Offer> Offers => Realm.GetSaved<Market>().Offers;

    public CharacterAuctionAnswers(PracticeRealm realm) : base(realm)
    {
        Every(1, EndSales);
        OnFirstEntered(player => PayOut(player.Account));
        On(PacketCode.CHARACTER_AUCTION_HOUSE_OPEN, (player, _) => Open(player));
        On(PacketCode.CHARACTER_AUCTION_HOUSE_SEARCH, (player, p) =>
        {
            _searches[player] = new(p.GetString(), p.GetInt32(), p.GetInt32(), p.GetUInt16(), (FilterTypes)p.GetUInt8(), p.GetBool());
            player.Send(p.Code, DONE);
        });
        On(PacketCode.CHARACTER_AUCTION_HOUSE_SEARCH_LIST, SendOffers);
        On(PacketCode.CHARACTER_ACTION_HOUSE_INFO_REQUEST, Show);
        On(PacketCode.CHARACTER_AUCTION_HOUSE_BUY, (player, packet) => Buy(player, Find(packet.GetUInt32())));
        On(PacketCode.CHARACTER_AUCTION_HOUSE_SELL, (player, packet) => Sell(player, packet.GetString(), packet.GetInt64()));
        OnAccount(PacketCode.CHARACTER_AUCTION_HOUSE_CANCEL, TakeBack);
        OnLeft(player => _searches.Remove(player));
    }

    /// <summary>Seconds for which a character is still listed; null if it is not.</summary>
    public int? TimeLeft(Character character) => OfferOf(character) is { } offer ? (int)Math.Max(0, offer.Ends - Realm.Now) : null;

    /// <summary>The value of a character in Talverians. The town sells at this price, and pays at most this.</summary>
    static long ValueOf(int level) => (50 + level * level / 40) / 10 * 10;

    void EndSales()
    {
        for (var i = Offers.Count - 1; i >= 0; i--)
        {
            var offer = Offers[i];
            var listed = Realm.Accounts.FindCharacter(offer.CharacterId);
            // The character was deleted.
            if (listed is null && offer.CharacterId != 0) Remove(offer);
            else if (listed is not null && Realm.Now >= offer.Opens + TOWN_DELAY && offer.Price <= ValueOf(listed.Level)) Settle(offer);
            else if (offer.Ends <= Realm.Now) Withdraw(offer);
        }
    }

    Offer? OfferOf(Character character) => Offers.Find(offer => offer.CharacterId == character.Id);
    Offer? Find(uint id) => Offers.Find(offer => offer.Id == id && CharacterOf(offer) is not null);
    Account? OwnerOf(Offer offer) => Realm.Accounts.FindOwner(offer.CharacterId);

    /// <summary>The veteran of an offer; null for a player's character, or once an account has a character of that name.</summary>
    Veteran? VeteranOf(Offer offer) => Realm.Accounts.IsNameTaken(offer.Name) ? null : Veteran.All.FirstOrDefault(veteran => veteran.Name == offer.Name);

    Character? CharacterOf(Offer offer)
    {
        if (offer.CharacterId != 0) return Realm.Accounts.FindCharacter(offer.CharacterId);
        if (VeteranOf(offer) is not { } veteran) return null;
        if (_veterans.TryGetValue(offer.Name, out var known)) return known;
        var created = veteran.SetUp(new(0, veteran.Name, veteran.ClassData));
        _veterans[offer.Name] = created;
        return created;
    }

    // Searching

    void Open(Session player)
    {
        // With this result the packet restores the filters of the player's last search.
        const byte LAST_SEARCH = 255;

        // Veterans whose offer has ended are listed again.
        foreach (var (index, veteran) in Veteran.All.Index())
        {
            if (Offers.Exists(offer => offer.Name == veteran.Name) || Realm.Accounts.IsNameTaken(veteran.Name)) continue;
            // Offers end nine hours apart. The veterans are sorted by level, so steps of five mix high and low levels.
            var turn = index * 5 % Veteran.All.Count + 1;
            Offers.Add(new(++Realm.GetSaved<Market>().LastId, veteran.Name, CharacterId: 0, ValueOf(veteran.Level), veteran.Seller,
                Realm.Now + veteran.Hours * HOUR, Realm.Now + turn * 9 * HOUR));
        }
        player.Send(PacketCode.CHARACTER_CREATE_LIST, static packet =>
            packet.AddList(Enumerable.Range(0, Character.CLASSES), id => packet.AddUInt8((byte)id)));
        player.Send(PacketCode.CHARACTER_AUCTION_HOUSE_OPEN, static packet =>
        {
            packet.AddUInt8(DONE).AddInt32(CharacterSheet.HIGHEST_LEVEL).AddInt32(MIN_PRICE).AddInt64(Purse.MAX_AMOUNT).AddUInt16(Purse.TALVERIANS);
            // The 0 is the buyer's waiting time, which the client does not show.
            packet.AddInt32(FEE_PERCENT).AddInt32(OPENS_AFTER).AddInt32(0).AddInt64(OFFER_DURATION);
        });
        if (_searches.TryGetValue(player, out var last)) player.Send(PacketCode.CHARACTER_AUCTION_HOUSE_SEARCH, packet =>
            packet.AddUInt8(LAST_SEARCH).AddString(last.Name).AddInt32(last.MinLevel).AddInt32(last.MaxLevel).AddUInt16(last.Classes));
        // The client explains why a character cannot be sold, but only when the player tries to.
        if (CheckSell(player, MIN_PRICE) == DONE)
            player.TellOnce(T("In town, a character of your level is worth {0} Talverians.", ValueOf(player.Character.Level)));
    }

    void SendOffers(Session player, InPacket packet)
    {
        var search = _searches.GetValueOrDefault(player) ?? new("", 1, CharacterSheet.HIGHEST_LEVEL, 0, FilterTypes.Time, true);
        var found = from offer in Offers
                    let character = CharacterOf(offer)
                    where character is not null && MyUtil.ContainsIgnoringAccents(character.Name, search.Name)
                    where character.Level >= search.MinLevel && character.Level <= search.MaxLevel
                    where search.Classes == 0 || (search.Classes >> character.ClassData.Id & 1) != 0
                    orderby (search.IsAscending ? 1 : -1) * search.Order switch
                    {
                        FilterTypes.Level => character.Level,
                        FilterTypes.Class => character.ClassData.Id,
                        FilterTypes.Price => offer.Price,
                        FilterTypes.Ruud => character.Purse.Coins,
                        _ => offer.Ends,
                    }
                    select (Offer: offer, Character: character);
        AuctionAnswers.SendPage(player, packet.Code, packet.GetInt32(), OFFERS_PER_PAGE, [.. found], (page, row) =>
        {
            var (offer, character) = row;
            page.AddUInt32(offer.Id).AddString(character.Name).AddClass(character.ClassData).AddInt32(character.Level);
            page.AddThing(new(Purse.TALVERIANS)).AddInt64(offer.Price);
            page.AddInt64((long)(offer.Ends - Realm.Now)).AddInt64(Wait(offer)).AddString(offer.Seller);
        });
    }

    /// <summary>Seconds until an offer can be bought.</summary>
    long Wait(Offer offer) => (long)Math.Ceiling(Math.Max(0, offer.Opens - Realm.Now));

    void Show(Session player, InPacket packet)
    {
        const byte GONE = 2;

        if (Find(packet.GetUInt32()) is { } offer) CharacterReport.Send(player, CharacterOf(offer)!);
        else player.Send(packet.Code, GONE);
    }

    // Deals

    /// <summary>Takes the price of an offer if the player may buy it.</summary>
    byte TakePrice(Session player, Offer? offer)
    {
        const byte GONE = 5, TOO_DEAR = 6, NO_ROOM = 7;

        if (offer is null) return GONE;
        if (OwnerOf(offer) == player.Account) return SILENTLY_REFUSED;
        if (Wait(offer) > 0) return TOO_EARLY;
        if (player.Account.Characters.Count >= StartupAnswers.MAX_CHARACTERS) return NO_ROOM;
        return player.Purse.TryPay(offer.Price, Purse.TALVERIANS) ? DONE : TOO_DEAR;
    }

    void Buy(Session player, Offer? offer)
    {
        var result = TakePrice(player, offer);
        player.Send(PacketCode.CHARACTER_AUCTION_HOUSE_BUY, answer =>
        {
            answer.AddUInt8(result);
            if (result == TOO_EARLY) answer.AddInt64(Wait(offer!));
        });
        if (result == SILENTLY_REFUSED) player.ShowBox(T("This character is your own. You can take it back from the list of your characters."));
        if (result != DONE) return;
        var bought = CharacterOf(offer!)!;
        var veteran = VeteranOf(offer!);
        Settle(offer!);
        if (veteran is null) player.Account.Characters.Add(bought);
        else veteran.SetUp(Realm.Accounts.AddCharacter(player.Account, veteran.Name, veteran.ClassData))
            .SetEntryPlace(World.Town, World.Start.Place, World.Start.Direction);
        Realm.Get<MailAnswers>().Post(player.Character,
            () => new(AuctionAnswers.Sender, T("Your new character")) { Report = Report(CharacterBought, bought, offer!) });
    }

    byte CheckSell(Session player, long price)
    {
        const byte IN_GUILD = 6, HAS_LOTS = 11;

        if (player.Character.Level < MIN_LEVEL) return TOO_YOUNG;
        if (price is < MIN_PRICE or > Purse.MAX_AMOUNT) return BAD_PRICE;
        if (Realm.Get<Guilds>().Of(player) is not null) return IN_GUILD;
        return Realm.Get<AuctionAnswers>().LotsOf(player.Character).Count == 0 ? DONE : HAS_LOTS;
    }

    void Sell(Session player, string seller, long price)
    {
        var character = player.Character;
        var result = CheckSell(player, price);
        player.Send(PacketCode.CHARACTER_AUCTION_HOUSE_SELL, answer =>
        {
            answer.AddUInt8(result);
            if (result == TOO_YOUNG) answer.AddInt32(MIN_LEVEL);
            else if (result == BAD_PRICE) answer.AddInt64(MIN_PRICE);
        });
        if (result != DONE) return;
        seller = string.IsNullOrWhiteSpace(seller) ? character.Name : TextBlock.Truncate(seller, LONGEST_SELL_TEXT);
        Offers.Add(new(++Realm.GetSaved<Market>().LastId, character.Name, character.Id, price, seller, Realm.Now + OPENS_AFTER, Realm.Now + OFFER_DURATION));
        // Logs the character out at once, so that the player cannot remove items that buyers see.
        Realm.Get<NetworkAnswers>().Leave(player, LogoutKind.CharacterSelect);
    }

    void TakeBack(Session player, InPacket packet)
    {
        const byte NOT_LISTED = 1;

        var id = packet.GetUInt32();
        var offer = player.Account.Characters.Find(character => character.Id == id) is { } own ? OfferOf(own) : null;
        if (offer is not null) Remove(offer);
        player.Send(packet.Code, answer =>
        {
            if (offer is null) answer.AddUInt8(NOT_LISTED);
            else AddUnlisted(answer.AddUInt8(DONE), id);
        });
    }

    /// <summary>Writes that a character is no longer listed, and can be played.</summary>
    static void AddUnlisted(OutPacket packet, uint character) => packet.AddUInt32(character).AddUInt8((byte)CharacterState.None).AddInt32(0);

    static AuctionReport Report(AuctionReport.Outcome kind, Character character, Offer offer) =>
        new(kind) { Name = character.Name, ClassId = character.ClassData.Id, Price = new(Purse.TALVERIANS, offer.Price) };

    /// <summary>Removes a sold character from the seller's account, and pays the seller.</summary>
    void Settle(Offer offer)
    {
        const byte REMOVED = 1;

        Remove(offer);
        if (OwnerOf(offer) is not { } owner || CharacterOf(offer) is not { } sold) return;
        owner.Characters.Remove(sold);
        owner.GetSaved<Proceeds>().Sales.Add(Report(CharacterSold, sold, offer));
        if (UpdateList(owner, packet => packet.AddUInt8(REMOVED).AddUInt32(sold.Id)) is { } seller)
            seller.ShowBox(T("{0} is sold. The money waits in a letter for the next character that you play.", sold.Name));
        PayOut(owner);
    }

    void Withdraw(Offer offer)
    {
        const byte NEW_STATE = 0;

        Remove(offer);
        if (OwnerOf(offer) is { } owner) UpdateList(owner, packet => AddUnlisted(packet.AddUInt8(NEW_STATE), offer.CharacterId));
    }

    /// <summary>Sends a change to the player who has an account's character list open.</summary>
    /// <returns>That player, or null.</returns>
    Session? UpdateList(Account owner, Action<OutPacket> news)
    {
        var player = Realm.Players.FirstOrDefault(player => player.Account == owner && !player.IsPlaying);
        player?.Send(PacketCode.CHARACTER_LIST_UPDATE_STATE, news);
        return player;
    }

    void Remove(Offer offer)
    {
        Offers.Remove(offer);
        foreach (var player in _searches.Keys) player.Send(PacketCode.CHARACTER_AUCTION_HOUSE_UPDATE, packet => packet.AddUInt32(offer.Id));
    }

    void PayOut(Account account)
    {
        if (account.Characters.Find(static character => character.Player is not null) is not { } recipient) return;
        var sales = account.GetSaved<Proceeds>().Sales;
        foreach (var sale in sales)
        {
            var left = sale.Price with { Count = sale.Price.Count - AuctionFee.Of(sale.Price.Count, FEE_PERCENT) };
            Realm.Get<MailAnswers>().Post(recipient, () => new(AuctionAnswers.Sender, T("Your character was sold")) { Report = sale }, left);
        }
        sales.Clear();
    }
}
