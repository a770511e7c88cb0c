/*
 * A spin has two steps, and its prize outlasts a lost connection between them. StartSpin takes the
 * price, stores the drawn prize in the character's saved Spin and tells the client the field.
 * GivePrize empties that Spin and hands the prize over when the client reports that the wheel
 * stopped or was closed, or else on a later first entry. Until then, further spins are refused.
 */
namespace Talveria.Realm;

/// <summary>The wheel of fortune. The prize is drawn and saved when the spin is paid, and given when the wheel stops.</summary>
sealed class WheelAnswers : Answers
{
    const long PRICE = 100;
    const byte DONE = 0, TOO_POOR = 2, STILL_TURNING = 3;

    sealed record Prize(Thing Thing, int Weight, string Picture = "");

    public sealed class Spin
    {
        /// <summary>
        /// Not null means that a spin is paid for and its prize still owed.
        /// </summary>
        public Thing? Won { get; set; }
    }

    /// <summary>
    /// Has to stay above s_weightedFields, because static fields are initialised in textual order.
    /// Field numbers are bytes, so the list can hold at most 256 prizes.
    /// </summary>
    static readonly List<Prize> s_prizes = Catalogue.Read<Prize>("WheelPrizes");

    /// <summary>The indices of the fields, each repeated as often as its weight says.</summary>
    static readonly byte[] s_weightedFields = [.. s_prizes.SelectMany(static (prize, field) => Enumerable.Repeat((byte)field, prize.Weight))];

    public WheelAnswers(PracticeRealm realm) : base(realm)
    {
        OnFirstEntered(static player =>
        {
            SendOpen(player);
            GivePrize(player, isWatched: false);
        });
        On(PacketCode.WHEEL_FORTUNE_OPEN, (player, _) =>
        {
            SendOpen(player);
            SendWheel(player);
        });
        On(PacketCode.WHEEL_FORTUNE_SPIN, (player, _) => StartSpin(player));
        On(PacketCode.WHEEL_FORTUNE_SPIN_FINISH, static (player, _) => GivePrize(player, isWatched: true));
        On(PacketCode.WHEEL_FORTUNE_CLOSE, static (player, _) => GivePrize(player, isWatched: true));
        Command("spins", T("count: gives you what so many spins of the wheel cost"), static (player, words) =>
            player.Purse.Give(PRICE * words.Number(0, 1, 1000), Purse.TALVERIANS));
    }

    static void SendOpen(Session player) => player.Send(PacketCode.WHEEL_FORTUNE_OPEN, static packet => packet.AddBool(true).AddUInt8(DONE));

    void SendWheel(Session player) => player.Send(PacketCode.WHEEL_FORTUNE_INFO, packet =>
    {
        var balance = player.Purse[Purse.TALVERIANS];
        var season = Season.Current;
        packet.AddThing(new(Purse.TALVERIANS)).AddInt64(balance).AddInt64(PRICE).AddBool(balance >= PRICE);
        packet.AddString(T("Every spin wins. Prizes that find no room in your bag are held for you. Talverians are to be had in the shop."));
        packet.AddString(season.FirstDay).AddString(season.LastDay).AddInt32(s_prizes.Count);
        foreach (var (field, (thing, _, picture)) in s_prizes.Index())
            packet.AddUInt8((byte)field).AddString(picture == "" ? "" : Realm.Web.PictureUrl(picture)).AddThing(thing).AddInt64(thing.Count);
    });

    void StartSpin(Session player)
    {
        var spin = player.Character.GetSaved<Spin>();
        // Each entry is already a field number: weights 1, 3 and 2 give 0, 1, 1, 1, 2, 2. The draw
        // is dropped unless the payment succeeds.
        var field = Realm.Pick(s_weightedFields);
        var result = STILL_TURNING;
        if (spin.Won is null) result = player.Purse.TryPay(PRICE, Purse.TALVERIANS) ? DONE : TOO_POOR;
        if (result == DONE) spin.Won = s_prizes[field].Thing;
        player.Send(PacketCode.WHEEL_FORTUNE_SPIN, packet =>
        {
            // Read after the payment: 150 become 50, so the client learns that another spin is too
            // dear.
            var balance = player.Purse[Purse.TALVERIANS];
            packet.AddUInt8(result);
            if (result == DONE) packet.AddUInt8(field).AddInt64(balance).AddBool(balance >= PRICE);
        });
    }

    /// <param name="isWatched">False after a reconnect. The prize is then held, without a reward window.</param>
    static void GivePrize(Session player, bool isWatched)
    {
        var spin = player.Character.GetSaved<Spin>();
        if (spin.Won is not { } prize) return;
        // Cleared before the prize is given, so if both the finish and the close packet arrive,
        // the second finds nothing.
        spin.Won = null;
        // If Reward returns false, the prize is held instead of lost.
        if (isWatched && player.Reward(prize)) return;
        GremoryAnswers.Hold(player.Character, T("Wheel"), GremoryAnswers.GOLD, prize);
        player.Tell(GremoryAnswers.Held);
    }
}
