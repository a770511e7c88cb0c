/*
 * Checks the window of held items, which the player takes one by one or all at once, against a
 * simulated server. Items are put there with the held command, and the tests then follow the
 * button's count, the rows of the current page and the packets sent. Where the timing of an answer
 * matters, its packet code is ignored first, and the test sends the answer itself or leaves it
 * out. Time must be stepped after an action before the rows are read again.
 */
using Talveria.Client.Commerce;
using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using Talveria.Client.Ui;
using Talveria.Realm;

namespace Talveria.Tests.Client;

public sealed class GremoryTests : IDisposable
{
    const string BUTTON = "SignsDock/HeldItems";

    /// <summary>An item that fills a whole slot.</summary>
    const ushort SWORD = 21;

    readonly TestGame _game = TestGame.InTown();

    public void Dispose() => _game.Dispose();

    /// <summary>
    /// Collected anew at each access, since a page that reloads can have other rows.
    /// </summary>
    List<UiGremoryCaseItem> Rows => [.. _game.Locate<UiGremoryCase>().Node.All<UiGremoryCaseItem>()];
    /// <summary>
    /// A missing or hidden button counts as zero, because nothing is held then.
    /// </summary>
    int HeldCount => _game.Locate().Find<HudButton>(BUTTON) is { Visible: true } button ? button.Count : 0;

    void Take(int row)
    {
        _game.Click(Rows[row]);
        _game.Accept();
        _game.Step(0.1);
    }

    [Fact]
    public void Held_items_survive_a_restart_and_a_full_bag_and_are_taken_once()
    {
        Assert.Equal(0, HeldCount);
        _game.Command("held 3").Step();
        // The button must learn the count without requesting the list for a window that is closed.
        Assert.Equal(0, _game.CountSent(PacketCode.GREMORY_OPEN));
        _game.Restart();
        Assert.Equal(3, HeldCount);

        var bags = _game.Player.Bags;
        bags.Give(new Thing(SWORD, bags.FreeSlots(StorageType.Inventory).Count()));
        _game.Click(BUTTON);
        _game.Step(0.3);
        _game.Click(Rows[2]);
        Assert.Equal("Your bag is full.", _game.ConfirmationWarning);

        // The space is made while the confirmation is still open. Its warning does not block it,
        // so accepting now takes the item.
        bags.Take(new Thing(SWORD, 2));
        _game.Accept();
        _game.Step(0.1);
        // Asks again for item 3, which the third row has just given. Two slots were freed and one
        // is used, so a second ring would fit, and its absence shows that the server refused.
        OutPacket.Create(PacketCode.GREMORY_ITEM_USE).AddUInt32(3).Send();
        _game.Step();
        Assert.Equal(1, bags.Count(ItemId.EMBER_RING));
        Assert.Equal(2, Rows.Count);
        Assert.Equal(2, HeldCount);
        Assert.NotEmpty(_game.Locate<UILootNotification>().Texts);
    }

    [Fact]
    public void The_source_of_a_held_item_is_in_the_language_of_the_player_who_reads_it()
    {
        _game.Command("held 1");
        // The language changes after the item was stored, so its source must be translated when
        // the list is read.
        Sender.SendLanguage("Portuguese");
        _game.Click(BUTTON);
        _game.Step(0.3);
        Assert.Contains("Recompensa", _game.Locate<UiGremoryCase>().Texts);
    }

    [Fact]
    public void Take_all_continues_page_by_page_until_the_bag_is_full()
    {
        var bags = _game.Player.Bags;
        // Leaves four slots for 19 items, so that taking all has to stop on the way.
        bags.Give(new Thing(SWORD, bags.FreeSlots(StorageType.Inventory).Count() - 4));
        _game.Command("held 19").Open<UiGremoryCase>().Click("_takeAllButton");
        _game.Step(1);
        Assert.Equal(("Your bag is full.", true), (_game.PopUp.Text, HeldCount is > 0 and < 19));
        _game.Accept();
        Assert.Empty(TestGame.OpenPopUps);

        bags.Take(new Thing(SWORD, 8));
        var held = _game.Locate<UiGremoryCase>().Click("_takeAllButton");
        // Changing the page must not stop it.
        held.Find<Pager>("_searchListPage").PageRequested!(2);
        _game.WaitUntil(() => HeldCount == 0);
    }

    [Fact]
    public void A_duplicate_answer_requests_the_next_item_only_once()
    {
        const byte TAKEN = 0;
        const int LEFT = 2;

        // Keeps the server from answering, so that the two equal answers below are all that
        // arrive.
        _game.IgnoredCodes.Add(PacketCode.GREMORY_ITEM_USE);
        _game.Command("held 3").Open<UiGremoryCase>().Click("_takeAllButton");
        for (var i = 0; i < 2; i++) _game.Receive(PacketCode.GREMORY_ITEM_USE, static packet => packet.AddUInt32(1).AddUInt8(TAKEN).AddInt32(LEFT));
        // One request for the first item and one for the next. A third would mean that the
        // duplicate had moved the sequence on.
        Assert.Equal(2, _game.CountSent(PacketCode.GREMORY_ITEM_USE));
    }

    [Fact]
    public void A_confirmation_keeps_its_item_and_an_emptied_page_is_replaced_by_the_previous_one()
    {
        // A page has six rows, so the seventh item is alone on page 2.
        _game.Command("held 7").Open<UiGremoryCase>().Find<Pager>("_searchListPage").PageRequested!(2);
        _game.Step(0.1);
        _game.Click(Assert.Single(Rows));
        // Removes item 7 while its confirmation is open, which empties page 2.
        _game.Receive(PacketCode.GREMORY_ITEM_REMOVE, static packet => packet.AddUInt32(7).AddInt32(6));
        _game.Step(0.1);
        Assert.Equal((1, 6), (_game.LastSent(PacketCode.GREMORY_OPEN).GetInt32(), Rows.Count));
        _game.Accept();
        // The confirmation must still name item 7, and not whatever row now stands in its place.
        Assert.Equal(7u, _game.LastSent(PacketCode.GREMORY_ITEM_USE).GetUInt32());
    }

    [Fact]
    public void Taking_an_item_fills_the_page_from_the_next_one()
    {
        _game.Command("held 7").Open<UiGremoryCase>();
        _game.Step(0.1);
        Take(row: 0);
        Assert.Equal((6, 1), (Rows.Count, _game.Locate<UiGremoryCase>().Find<Pager>("_searchListPage").Pages));
    }

    [Fact]
    public void Items_can_be_taken_while_the_page_reloads_for_a_new_one()
    {
        _game.Command("held 2").Open<UiGremoryCase>();
        _game.Step(0.1);
        // The list requested for the new item stays unanswered, which holds the window in its
        // reloading state.
        _game.IgnoredCodes.Add(PacketCode.GREMORY_OPEN);
        _game.Command("held 1").Step();
        Take(row: 0);
        Assert.Equal(1, _game.CountSent(PacketCode.GREMORY_ITEM_USE));
    }

    /// <summary>
    /// Zero gives no text, 3599 seconds are shown exactly, and from 3600 on a started hour counts
    /// as a whole one, so 3601 gives 2 hours.
    /// </summary>
    [Fact]
    public void The_remaining_time_is_rounded_up_to_hours_before_the_last_hour() => Assert.Equal(
        ["", "59 minutes 59 seconds left", "1 hour left", "2 hours left"], new long[] { 0, 3599, 3600, 3601 }.Select(UiGremoryCaseItem.TimeText));
}
