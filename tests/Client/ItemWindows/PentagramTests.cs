using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using Talveria.Client.Ui;
using Talveria.Realm;

namespace Talveria.Tests.Client;

public sealed class PentagramTests : CraftTests
{
    const ushort PENTAGRAM = 6344, ANGER = 6365, INTEGRITY = 6385, KEY = 7482;

    static readonly Thing s_errtel = new(INTEGRITY) { Element = ElementAttributeType.WATER, ErrtelOptions = [new(13, 3)] };

    static Item Pentagram => InventoryManager.Instance.GetItem(0)!;

    /// <summary>Puts a new pentagram into slot 0 and other items after it, and opens its window.</summary>
    Sight OpenPentagram(byte[] unlocked, params Thing[] things)
    {
        foreach (var (spot, _) in Bags.In(StorageType.Inventory)) Bags.Change(spot, null);
        Bags.Give([new(PENTAGRAM) { Element = ElementAttributeType.WATER, Errtels = [.. unlocked.Select(static socket => (socket, (Thing?)null))] }, .. things]);
        Town.Open(WindowId.Inventory);
        Town.Click(Town.Slot(StorageType.Inventory, 0));
        Town.Look<UIItemInfo>().Click("_pentagram");
        Town.Step(0.3);
        return Town.Look<UIPentagram>();
    }

    [Fact]
    public void The_first_socket_is_unlocked_for_free_and_the_others_need_their_key()
    {
        var window = OpenPentagram([], new Thing(KEY));
        window.Click("_errtelSlot0").Click("_errtelSlot2");
        Assert.Contains("Key of Integrity", Town.PopUp.Text);
        Town.Accept();
        window.Click("_errtelSlot3");
        Assert.Equal("You do not have what unlocks this socket.", Town.TryAllTheSame());
        Assert.Equal([0, 2], Pentagram.ErrtelList.Keys);
        Assert.Equal(0, Bags.Count(KEY));
    }

    [Fact]
    public void A_bought_errtel_has_the_element_of_the_pentagram()
    {
        OpenPentagram([]);
        Bags.Take(Spot.InBag(0));
        var errtels = Town.Realm.Get<ErrtelAnswers>();
        var pentagram = errtels.Tuned(Town.Player, new(PENTAGRAM));
        Bags.Give(pentagram);
        Assert.True(ElementAttributeType.Is(pentagram.Element));
        Assert.Equal(pentagram.Element, errtels.Tuned(Town.Player, new(ANGER)).Element);
    }

    [Fact]
    public void Only_an_errtel_of_the_right_type_and_element_can_be_inserted_and_it_is_removed_unchanged()
    {
        var window = OpenPentagram([1, 2], s_errtel with { Element = ElementAttributeType.FIRE }, s_errtel with { Id = ANGER }, s_errtel);
        window.Click("_errtelSlot1");
        Assert.StartsWith("You have no Errtel of Blessing (Water)", Town.PopUp.Text);
        Town.Accept();

        Town.Click(Assert.Single(window.Click("_errtelSlot2").Shown<UIPentagramErrtelList>()));
        // An update of the pentagram clears the selection, but the confirmation still applies to its socket.
        Bags.Change(Spot.InBag(0), Bags[Spot.InBag(0)]! with { Level = 1 });
        Town.Step(0.1);
        Town.Accept();
        // Storage and slot of the pentagram, the socket, and the slot of the errtel.
        Assert.Equal("01-00-02-03", Town.LastSent(PacketCode.PENTAGRAM_ADD_ERRTEL).ToLog());
        Assert.Equal(1, Bags.Count(INTEGRITY));

        window.Click("_errtelSlot2").Click("_removeButton");
        Town.Accept();
        Assert.True(Bags[Spot.InBag(3)]!.IsLike(s_errtel));
        Assert.False(window.Find<Button>("_removeButton").Interactable);
    }

    [Fact]
    public void An_errtel_that_was_replaced_during_the_confirmation_is_not_inserted()
    {
        OpenPentagram([2], s_errtel).Click("_errtelSlot2").Click("UIPentagramErrtelList");
        Bags.Change(Spot.InBag(1), null);
        Bags.Give(s_errtel with { ErrtelOptions = [new(13, 10)] });
        Town.Step(0.1);
        Town.Accept();
        Assert.Equal(0, Town.CountSent(PacketCode.PENTAGRAM_ADD_ERRTEL));
    }
}
