using Talveria.Client.Commerce;
using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using Talveria.Client.Ui;
using Talveria.Realm;

namespace Talveria.Tests.Client;

public sealed class GremoryTests : IDisposable
{
    const string SIGN = "SignsDock/HeldItems";

    /// <summary>Fills a slot of the bag.</summary>
    const ushort SWORD = 21;

    readonly TestGame _game = TestGame.InTown();

    public void Dispose() => _game.Dispose();

    List<UiGremoryCaseItem> Rows => [.. _game.Look<UiGremoryCase>().Node.All<UiGremoryCaseItem>()];
    int Waiting => _game.Look().Find<HudButton>(SIGN) is { Visible: true } sign ? sign.Count : 0;

    void Take(int row)
    {
        _game.Click(Rows[row]);
        _game.Accept();
        _game.Step(0.1);
    }

    [Fact]
    public void What_is_held_outlasts_a_restart_waits_for_room_and_is_taken_once()
    {
        Assert.Equal(0, Waiting);
        _game.Command("held 3").Step();
        Assert.Equal(0, _game.CountSent(PacketCode.GREMORY_OPEN));
        _game.Restart();
        Assert.Equal(3, Waiting);

        var bags = _game.Player.Bags;
        bags.Give(new Thing(SWORD, bags.Free(StorageType.Inventory).Count()));
        _game.Click(SIGN);
        _game.Step(0.3);
        _game.Click(Rows[2]);
        Assert.Equal("Your bag is full.", _game.Doubt);

        bags.Take(new Thing(SWORD, 2));
        _game.Accept();
        _game.Step(0.1);
        OutPacket.Create(PacketCode.GREMORY_ITEM_USE).AddUInt32(3).Send();
        _game.Step();
        Assert.Equal(1, bags.Count(ItemId.EMBER_RING));
        Assert.Equal(2, Rows.Count);
        Assert.Equal(2, Waiting);
        Assert.NotEmpty(_game.Look<UILootNotification>().Texts);
    }

    [Fact]
    public void One_click_takes_everything_page_by_page_until_the_bag_is_full()
    {
        var bags = _game.Player.Bags;
        bags.Give(new Thing(SWORD, bags.Free(StorageType.Inventory).Count() - 4));
        _game.Command("held 19").Open<UiGremoryCase>().Click("_takeAllButton");
        _game.Step(1);
        Assert.Equal(("Your bag is full.", true), (_game.PopUp.Text, Waiting is > 0 and < 19));
        _game.Accept();
        Assert.Throws<VisitException>(() => _game.PopUp);

        bags.Take(new Thing(SWORD, 8));
        var held = _game.Look<UiGremoryCase>().Click("_takeAllButton");
        // A player who turns the page meanwhile still wants everything.
        held.Find<Pager>("_searchListPage").Wanted!(2);
        _game.Until(() => Waiting == 0);
    }

    [Fact]
    public void An_answer_that_comes_twice_asks_once_for_the_next_thing()
    {
        const byte TAKEN = 0;
        const int LEFT = 2;

        _game.Unanswered.Add(PacketCode.GREMORY_ITEM_USE);
        _game.Command("held 3").Open<UiGremoryCase>().Click("_takeAllButton");
        for (var i = 0; i < 2; i++) _game.Receive(PacketCode.GREMORY_ITEM_USE, static packet => packet.AddUInt32(1).AddUInt8(TAKEN).AddInt32(LEFT));
        Assert.Equal(2, _game.CountSent(PacketCode.GREMORY_ITEM_USE));
    }

    [Fact]
    public void The_question_keeps_its_thing_and_an_emptied_page_turns_back()
    {
        _game.Command("held 7").Open<UiGremoryCase>().Find<Pager>("_searchListPage").Wanted!(2);
        _game.Step(0.1);
        _game.Click(Assert.Single(Rows));
        _game.Receive(PacketCode.GREMORY_ITEM_REMOVE, static packet => packet.AddUInt32(7).AddInt32(6));
        _game.Step(0.1);
        Assert.Equal((1, 6), (_game.LastSent(PacketCode.GREMORY_OPEN).GetInt32(), Rows.Count));
        _game.Accept();
        Assert.Equal(7u, _game.LastSent(PacketCode.GREMORY_ITEM_USE).GetUInt32());
    }

    [Fact]
    public void What_lies_on_the_next_page_moves_up()
    {
        _game.Command("held 7").Open<UiGremoryCase>();
        _game.Step(0.1);
        Take(row: 0);
        Assert.Equal((6, 1), (Rows.Count, _game.Look<UiGremoryCase>().Find<Pager>("_searchListPage").Pages));
    }

    [Fact]
    public void A_thing_that_arrives_keeps_nobody_from_taking_another()
    {
        _game.Command("held 2").Open<UiGremoryCase>();
        _game.Step(0.1);
        _game.Unanswered.Add(PacketCode.GREMORY_OPEN);
        _game.Command("held 1").Step();
        Take(row: 0);
        Assert.Equal(1, _game.CountSent(PacketCode.GREMORY_ITEM_USE));
    }

    [Fact]
    public void The_time_left_is_exact_only_in_its_last_hour() => Assert.Equal(
        ["", "59 minutes 59 seconds left", "1 hour left", "2 hours left"], new long[] { 0, 3599, 3600, 3601 }.Select(UiGremoryCaseItem.TimeText));
}
