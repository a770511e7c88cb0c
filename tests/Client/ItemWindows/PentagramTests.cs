/*
 * Checks the window in which errtels are put into the sockets of a pentagram and taken out again.
 * OpenPentagram rebuilds the bag with the pentagram in slot 0 and reaches the window as a player
 * would, through the inventory and the item card. The tests then click sockets, answer the
 * confirmations and compare the bag, the pentagram and the sent packets. Some change the bag while
 * a confirmation is open, since the answer must still fit what the player saw.
 */
using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using Talveria.Client.Ui;
using Talveria.Realm;

namespace Talveria.Tests.Client;

public sealed class PentagramTests : CraftTests
{
    const ushort PENTAGRAM = 6344, ANGER = 6365, INTEGRITY = 6385, KEY = 7482;

    /// <summary>
    /// Shared by the tests, which derive variants using with expressions and leave this instance
    /// unchanged.
    /// </summary>
    static readonly Thing s_errtel = new(INTEGRITY) { Element = ElementAttributeType.WATER, ErrtelOptions = [new(13, 3)] };

    static Item Pentagram => InventoryManager.Instance.GetItem(0)!;

    /// <summary>Puts a new pentagram into slot 0 and other items after it, and opens its window.</summary>
    Locator OpenPentagram(byte[] unlocked, params Thing[] things)
    {
        // Empties the bag first, so that the pentagram lands in slot 0 and the other things in the
        // slots from 1 on, in the given order. An unlocked socket is an entry without an errtel,
        // and a locked one has no entry.
        foreach (var (spot, _) in Bags.In(StorageType.Inventory)) Bags.Replace(spot, null);
        Bags.Give([new(PENTAGRAM) { Element = ElementAttributeType.WATER, Errtels = [.. unlocked.Select(static socket => (socket, (Thing?)null))] }, .. things]);
        GameInTown.Open(WindowId.Inventory);
        GameInTown.Click(GameInTown.Slot(StorageType.Inventory, 0));
        GameInTown.Locate<UIItemInfo>().Click("_pentagram");
        GameInTown.Step(0.3);
        return GameInTown.Locate<UIPentagram>();
    }

    [Fact]
    public void The_first_socket_is_unlocked_for_free_and_the_others_need_their_key()
    {
        var window = OpenPentagram([], new Thing(KEY));
        window.Click("_errtelSlot0").Click("_errtelSlot2");
        Assert.Contains("Key of Integrity", GameInTown.PopUp.Text);
        GameInTown.Accept();
        window.Click("_errtelSlot3");
        Assert.Equal("You do not have what unlocks this socket.", GameInTown.AcceptDespiteWarning());
        // Socket 2 took the only key, so socket 3 stays locked and is missing here.
        Assert.Equal([0, 2], Pentagram.ErrtelList.Keys);
        Assert.Equal(0, Bags.Count(KEY));
    }

    [Fact]
    public void A_bought_errtel_has_the_element_of_the_pentagram()
    {
        OpenPentagram([]);
        // Without a pentagram in the bag there is no element to take over, so the new one gets a
        // random element. Once it is in the bag, the errtel must match it.
        Bags.Take(Spot.InBag(0));
        var errtels = GameInTown.Realm.Get<ErrtelAnswers>();
        var pentagram = errtels.WithOwnOrRandomElement(GameInTown.Player, new(PENTAGRAM));
        Bags.Give(pentagram);
        Assert.True(ElementAttributeType.Is(pentagram.Element));
        Assert.Equal(pentagram.Element, errtels.WithOwnOrRandomElement(GameInTown.Player, new(ANGER)).Element);
    }

    [Fact]
    public void Only_an_errtel_of_the_right_type_and_element_can_be_inserted_and_it_is_removed_unchanged()
    {
        // Slots 1 to 3 hold the right type with the wrong element, the wrong type with the right
        // element, and the one that fits socket 2. The list for that socket must therefore have a
        // single row.
        var window = OpenPentagram([1, 2], s_errtel with { Element = ElementAttributeType.FIRE }, s_errtel with { Id = ANGER }, s_errtel);
        window.Click("_errtelSlot1");
        Assert.StartsWith("You have no Errtel of Blessing (Water)", GameInTown.PopUp.Text);
        GameInTown.Accept();

        GameInTown.Click(Assert.Single(window.Click("_errtelSlot2").Shown<UIPentagramErrtelList>()));
        // An update of the pentagram clears the selection, but the confirmation still applies to its socket.
        Bags.Replace(Spot.InBag(0), Bags[Spot.InBag(0)]! with { Level = 1 });
        GameInTown.Step(0.1);
        GameInTown.Accept();
        // Storage and slot of the pentagram, the socket, and the slot of the errtel.
        Assert.Equal("01-00-02-03", GameInTown.LastSent(PacketCode.PENTAGRAM_ADD_ERRTEL).ToLog());
        // The errtel of fire is left. The inserted one has gone from the bag.
        Assert.Equal(1, Bags.Count(INTEGRITY));

        window.Click("_errtelSlot2").Click("_removeButton");
        GameInTown.Accept();
        // Slot 3 was emptied by the insertion and is the first free one, so the errtel returns
        // there.
        Assert.True(Bags[Spot.InBag(3)]!.EqualsExceptCount(s_errtel));
        Assert.False(window.Find<Button>("_removeButton").Interactable);
    }

    [Fact]
    public void An_errtel_that_was_replaced_during_the_confirmation_is_not_inserted()
    {
        OpenPentagram([2], s_errtel).Click("_errtelSlot2").Click("UIPentagramErrtelList");
        Bags.Replace(Spot.InBag(1), null);
        // The new errtel takes the same slot and has the same type and element. Only its option
        // differs, so the check before sending has to compare more than those.
        Bags.Give(s_errtel with { ErrtelOptions = [new(13, 10)] });
        GameInTown.Step(0.1);
        GameInTown.Accept();
        Assert.Equal(0, GameInTown.CountSent(PacketCode.PENTAGRAM_ADD_ERRTEL));
    }
}
