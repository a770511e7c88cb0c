using Talveria.Client.Commerce;
using Talveria.Client.Startup;
using static Talveria.Client.Commerce.UiCharacterAH;
using static Talveria.Realm.AuctionReport.Outcome;

namespace Talveria.Realm;

/// <summary>The auction of characters. A character that is listed stays in its account, and cannot be played meanwhile.</summary>
sealed class CharacterAuctionAnswers : Answers
{
    /// <summary>So many offers stand on a page.</summary>
    const int PAGE = 8;

    /// <summary>A character must have this level to be sold, and cost at least so many Talverians.</summary>
    const int LEAST_LEVEL = 10, LEAST_PRICE = 10;

    /// <summary>The percent of the price that the house keeps.</summary>
    const int FEE = 10;

    const byte DONE = 0;

    /// <summary>Refusals of a sale.</summary>
    const byte TOO_YOUNG = 4, BAD_PRICE = 5;

    /// <summary>Refusals of a purchase.</summary>
    const byte TOO_EARLY = 9, SILENTLY_REFUSED = 10;

    /// <summary>Seconds until a player's character can be bought.</summary>
    const int RELEASE = 120;

    /// <summary>Seconds after that until the town buys a character that is fairly priced.</summary>
    const int HAGGLING = 180;

    /// <summary>Seconds until an offer ends.</summary>
    const int TERM = 7 * DAY;

    /// <param name="CharacterId">0 for a <see cref="Veteran"/>, who is known by its name.</param>
    public sealed record Offer(uint Id, string Name, uint CharacterId, long Price, string Seller, double Opens, double Ends);

    public sealed class Market
    {
        public List<Offer> Offers { get; init; } = [];
        public uint LastId { get; set; }
    }

    /// <summary>What an account's characters were sold for; it waits for the next one that is played.</summary>
    public sealed class Proceeds
    {
        public List<AuctionReport> Sales { get; init; } = [];
    }

    sealed record Search(string Name, int LeastLevel, int MostLevel, ushort Classes, FilterTypes Order, bool IsAscending);

    readonly Dictionary<Session, Search> _searches = [];
    readonly Dictionary<string, Character> _veterans = [];

    List<Offer> Offers => Realm.Kept<Market>().Offers;

    public CharacterAuctionAnswers(PracticeRealm realm) : base(realm)
    {
        Every(1, EndSales);
        EnteredFirst(static player => PayOut(player.Account));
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
        Left(player => _searches.Remove(player));
    }

    /// <summary>Seconds for which a character is still listed; nothing when it is not.</summary>
    public int? TimeLeft(Character character) => OfferOf(character) is { } offer ? (int)Math.Max(0, offer.Ends - Realm.Now) : null;

    /// <summary>What a character of a level is worth in Talverians: the town's people ask that much, and pay no more.</summary>
    static long Worth(int level) => (50 + level * level / 40) / 10 * 10;

    void EndSales()
    {
        for (var i = Offers.Count - 1; i >= 0; i--)
        {
            var offer = Offers[i];
            var listed = Realm.Accounts.FindCharacter(offer.CharacterId);
            // The id of a character that is gone may be given out again.
            if (listed is null && offer.CharacterId != 0) Strike(offer);
            else if (listed is not null && Realm.Now >= offer.Opens + HAGGLING && offer.Price <= Worth(listed.Level)) Settle(offer);
            else if (offer.Ends <= Realm.Now) Withdraw(offer);
        }
    }

    Offer? OfferOf(Character character) => Offers.Find(offer => offer.CharacterId == character.Id);
    Offer? Find(uint id) => Offers.Find(offer => offer.Id == id && CharacterOf(offer) is not null);
    Account? OwnerOf(Offer offer) => Realm.Accounts.All.FirstOrDefault(account => account.Characters.Exists(character => character.Id == offer.CharacterId));

    /// <summary>A veteran is there only as long as nobody else bears its name.</summary>
    Veteran? VeteranOf(Offer offer) => Realm.Accounts.IsNameTaken(offer.Name) ? null : Veteran.All.FirstOrDefault(veteran => veteran.Name == offer.Name);

    Character? CharacterOf(Offer offer)
    {
        if (offer.CharacterId != 0) return Realm.Accounts.FindCharacter(offer.CharacterId);
        if (VeteranOf(offer) is not { } veteran) return null;
        if (_veterans.TryGetValue(offer.Name, out var known)) return known;
        var raised = veteran.Raise(new(0, veteran.Name, veteran.ClassData));
        _veterans[offer.Name] = raised;
        return raised;
    }

    // Looking

    void Open(Session player)
    {
        // Not the result of a search, but what the player sought last.
        const byte ON_RECORD = 255;

        // Veterans of the town who are not listed are offered again.
        foreach (var (place, veteran) in Veteran.All.Index())
        {
            if (Offers.Exists(offer => offer.Name == veteran.Name) || Realm.Accounts.IsNameTaken(veteran.Name)) continue;
            // The offers end nine hours apart. Steps of five mix the veterans, who are sorted by level.
            var turn = place * 5 % Veteran.All.Count + 1;
            Offers.Add(new(++Realm.Kept<Market>().LastId, veteran.Name, CharacterId: 0, Worth(veteran.Level), veteran.Seller,
                Realm.Now + veteran.Hours * HOUR, Realm.Now + turn * 9 * HOUR));
        }
        player.Send(PacketCode.CHARACTER_CREATE_LIST, static packet =>
            packet.AddList(Enumerable.Range(0, Character.CLASSES), id => packet.AddUInt8((byte)id)));
        player.Send(PacketCode.CHARACTER_AUCTION_HOUSE_OPEN, static packet =>
        {
            packet.AddUInt8(DONE).AddInt32(Sheet.HIGHEST_LEVEL).AddInt32(LEAST_PRICE).AddInt64(CurrencyAttribute.PLENTY).AddUInt16(Purse.TALVERIANS);
            // The 0 is the wait for a buyer, which the game does not show.
            packet.AddInt32(FEE).AddInt32(RELEASE).AddInt32(0).AddInt64(TERM);
        });
        if (_searches.TryGetValue(player, out var last)) player.Send(PacketCode.CHARACTER_AUCTION_HOUSE_SEARCH, packet =>
            packet.AddUInt8(ON_RECORD).AddString(last.Name).AddInt32(last.LeastLevel).AddInt32(last.MostLevel).AddUInt16(last.Classes));
        player.TellOnce(AdviceFor(player));
    }

    /// <summary>What a player should know before selling the character. The game learns these rules only from a refusal.</summary>
    Caption AdviceFor(Session player)
    {
        if (player.Character.Level < LEAST_LEVEL) return T("Characters can be sold from level {0} on.", LEAST_LEVEL);
        if (Realm.Get<Guilds>().Of(player) is not null) return T("To sell this character, leave its guild first.");
        return T("In town, a character of your level is worth {0} Talverians.", Worth(player.Character.Level));
    }

    void SendOffers(Session player, InPacket packet)
    {
        var search = _searches.GetValueOrDefault(player) ?? new("", 1, Sheet.HIGHEST_LEVEL, 0, FilterTypes.Time, true);
        var found = from offer in Offers
                    let character = CharacterOf(offer)
                    where character is not null && MyUtil.IsFound(character.Name, search.Name)
                    where character.Level >= search.LeastLevel && character.Level <= search.MostLevel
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
        AuctionAnswers.SendPage(player, packet.Code, packet.GetInt32(), PAGE, [.. found], (page, row) =>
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

    /// <summary>Takes the price of an offer, if the player can have it.</summary>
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
        // The answer comes before the news that the offer is gone, which would close the buyer's window with other words.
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
        else veteran.Raise(Realm.Accounts.AddCharacter(player.Account, veteran.Name, veteran.ClassData))
            .Put(World.Town, World.Start.Place, World.Start.Direction);
        MailAnswers.Post(player.Character, new(AuctionAnswers.Sender, T("Your new character")) { Report = Report(CharacterBought, bought, offer!) });
    }

    byte CheckSell(Session player, long price)
    {
        const byte IN_GUILD = 6, HAS_LOTS = 11;

        if (player.Character.Level < LEAST_LEVEL) return TOO_YOUNG;
        if (price is < LEAST_PRICE or > CurrencyAttribute.PLENTY) return BAD_PRICE;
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
            if (result == TOO_YOUNG) answer.AddInt32(LEAST_LEVEL);
            else if (result == BAD_PRICE) answer.AddInt64(LEAST_PRICE);
        });
        if (result != DONE) return;
        seller = string.IsNullOrWhiteSpace(seller) ? character.Name : TextBlock.Cut(seller, LONGEST_SELL_TEXT);
        Offers.Add(new(++Realm.Kept<Market>().LastId, character.Name, character.Id, price, seller, Realm.Now + RELEASE, Realm.Now + TERM));
        // The character leaves the world at once, so that nothing of what buyers are shown can be carried off.
        Realm.Get<NetworkAnswers>().Leave(player, LogoutKind.CharacterSelect);
    }

    void TakeBack(Session player, InPacket packet)
    {
        const byte NOT_LISTED = 1;

        var id = packet.GetUInt32();
        var offer = player.Account.Characters.Find(character => character.Id == id) is { } own ? OfferOf(own) : null;
        if (offer is not null) Strike(offer);
        player.Send(packet.Code, answer =>
        {
            if (offer is null) answer.AddUInt8(NOT_LISTED);
            else AddFree(answer.AddUInt8(DONE), id);
        });
    }

    /// <summary>Writes that a character is no longer listed, and can be played at once.</summary>
    static void AddFree(OutPacket packet, uint character) => packet.AddUInt32(character).AddUInt8((byte)CharacterState.None).AddInt32(0);

    static AuctionReport Report(AuctionReport.Outcome kind, Character character, Offer offer) =>
        new(kind) { Name = character.Name, ClassId = character.ClassData.Id, Price = new(Purse.TALVERIANS, offer.Price) };

    /// <summary>Takes a sold character out of its account, and pays for it.</summary>
    void Settle(Offer offer)
    {
        const byte REMOVED = 1;

        Strike(offer);
        if (OwnerOf(offer) is not { } owner || CharacterOf(offer) is not { } sold) return;
        owner.Characters.Remove(sold);
        owner.Kept<Proceeds>().Sales.Add(Report(CharacterSold, sold, offer));
        if (TellList(owner, packet => packet.AddUInt8(REMOVED).AddUInt32(sold.Id)) is { } seller)
            seller.ShowBox(T("{0} is sold. The money waits in a letter for the next character that you play.", sold.Name));
        PayOut(owner);
    }

    void Withdraw(Offer offer)
    {
        const byte NEW_STATE = 0;

        Strike(offer);
        if (OwnerOf(offer) is { } owner) TellList(owner, packet => AddFree(packet.AddUInt8(NEW_STATE), offer.CharacterId));
    }

    /// <returns>The owner, if he is looking at his list.</returns>
    Session? TellList(Account owner, Action<OutPacket> news)
    {
        var player = Realm.Players.FirstOrDefault(player => player.Account == owner && !player.IsPlaying);
        player?.Send(PacketCode.CHARACTER_LIST_UPDATE_STATE, news);
        return player;
    }

    void Strike(Offer offer)
    {
        Offers.Remove(offer);
        foreach (var player in _searches.Keys) player.Send(PacketCode.CHARACTER_AUCTION_HOUSE_UPDATE, packet => packet.AddUInt32(offer.Id));
    }

    static void PayOut(Account account)
    {
        if (account.Characters.Find(static character => character.Player is not null) is not { } heir) return;
        var sales = account.Kept<Proceeds>().Sales;
        foreach (var sale in sales)
        {
            var left = sale.Price with { Count = sale.Price.Count - AuctionFee.Of(sale.Price.Count, FEE) };
            MailAnswers.Post(heir, new(AuctionAnswers.Sender, T("Your character was sold")) { Report = sale }, left);
        }
        sales.Clear();
    }
}
