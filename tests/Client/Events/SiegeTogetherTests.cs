/*
 * Runs castle siege scenarios with two players in one practice realm and checks that the actions
 * of one reach the client of the other. The first player is driven through the game in Town and
 * its windows, while the second acts through packets sent with Other.Send and direct changes to
 * the session. Between action and assertion, Town.Step lets time pass so that the realm can answer
 * and the client can redraw. In the clerk and ark tests the window is opened before the second
 * player acts, so an assertion fails if the window does not refresh while open.
 */
using Talveria.Client.Events;
using Talveria.Client.Items;
using Talveria.Client.Map;
using Talveria.Client.Social;
using Talveria.Client.Ui;
using Talveria.Realm;
using Purse = Talveria.Realm.Purse;

namespace Talveria.Tests.Client;

public sealed class SiegeTogetherTests : TwoPlayers
{
    [Fact]
    public void The_castles_owner_is_sent_to_town_when_a_siege_begins_and_is_told_of_the_loss()
    {
        var guilds = Town.Realm.Get<Guilds>();
        // The new guild must hold the castle before the siege begins. Otherwise its master would
        // have no castle to lose and no reason to be sent away.
        Town.Realm.Get<CastleAnswers>().HandTo(guilds.Found(Other.Session.Person!, "Netters", []));
        Town.Realm.World.Warp(Other.Session, Grounds.CROWN_ATOLL);
        // The test itself reports that the second player's map has loaded, here after the warp and
        // below after the forced move to town.
        Other.Send(PacketCode.WORLD_LOADED);
        Town.Command("event siege").Until(() => Own.Person?.Map.Number == Grounds.CROWN_ATOLL);
        Other.Send(PacketCode.WORLD_LOADED);
        Assert.Equal(World.TOWN, Other.Session.Person?.Map.Number);
        Town.Step(8);
        Town.Command("verdict won").Step(1);
        var message = Other.Last(PacketCode.MESSAGE);
        // Skips the channel and the colour.
        message.Skip(sizeof(byte) + sizeof(uint));
        Assert.Equal($"The castle belongs to {guilds.Of(Own)!.Name} now.", message.GetString());
    }

    [Fact]
    public void The_open_clerks_window_follows_what_the_guild_master_does()
    {
        const ushort CLERK = 52;
        const int PENNANTS = 5;
        const string TAKEN = "Bertram plays there now, and a practice realm has room for one player in each event.";

        var realm = Town.Realm;
        var guilds = realm.Get<Guilds>();
        // The second player founds the guild and is its master, and the first joins as a member.
        // The registration thus comes from somebody other than the person at the window.
        guilds.Join(guilds.Found(Other.Session.Person!, "Netters", []), Own.Person!);
        Town.TalkTo(CLERK);
        var clerk = Town.Step(1).Look<UICastleSiegeNPC>();
        var before = string.Join('|', clerk.Texts);
        // The second player borrows the first one's conversation partner and position, and can
        // then register without having talked to the clerk.
        Other.Session.TalksTo = Own.TalksTo;
        realm.World.Put(Other.Session.Person!, Own.Person!.Place);
        Other.Send(PacketCode.CASTLE_SIEGE_REGISTER);
        Town.Step(0.5);
        Assert.NotEqual(before, string.Join('|', clerk.Texts));
        // The guild can enter a minute after its registration.
        Town.Step(61);
        Assert.True(clerk.Find<Button>("_enterButton").Interactable);

        // The second player takes the one place in the siege first, so the click on the enter
        // button ends in the refusal.
        Assert.True(realm.Get<SiegeAnswers>().Begin(Other.Session));
        clerk.Click("_enterButton");
        Town.Accept();
        Town.Step(0.5);
        Assert.Equal(TAKEN, Town.PopUp.Text);
        Town.Accept();

        Other.Send(PacketCode.WORLD_LOADED);
        Town.Step(1);
        Own.Bags.Give(new Thing(Item.Pennant, PENNANTS));
        Town.TalkTo(CLERK);
        Assert.Contains(TAKEN, Town.Look<UIChat>().Tab((int)ChatType.System).Texts);
        OutPacket.Create(PacketCode.CASTLE_SIEGE_REGISTER_SIGN).AddInt32(PENNANTS).Send();
        Town.Step(1);
        realm.Get<CommandAnswers>().Obey(Other.Session, "verdict won");
        Town.Step(1);
        Assert.Contains(clerk.Texts, static text => text.EndsWith("Netters"));
        // The pennants came too late for this siege, so they are kept for the next one.
        Assert.Equal(PENNANTS, realm.Kept<Castle>().StakeOf(guilds.Of(Own)!).Signs);
    }

    [Fact]
    public void The_open_ark_shows_what_another_member_deposits_and_buys()
    {
        const ushort ARK = 49;
        const int GATES = 1;
        const byte RING = 0, GATE = 1, LEVEL = 1;

        Town.Command("atoll");
        Town.Realm.Get<Guilds>().Join(Town.Realm.Get<Guilds>().Of(Own)!, Other.Session.Person!);
        Town.Warp(Grounds.CROWN_ATOLL, 114, 150);
        Town.TalkTo(ARK);
        var ark = Town.Step(0.5).Look<UiCastleSiegeArk>();
        var before = ark.Texts.ToList();
        Town.Realm.World.Warp(Other.Session, WorldLocation.CastleSiege, Own.Person!.Place, 0);
        Other.Send(PacketCode.WORLD_LOADED);
        Other.Session.TalksTo = Own.TalksTo;
        Other.Session.Purse.Give(1000);
        Other.Send(PacketCode.CASTLE_SIEGE_ARK_ITEM_TRANSACTION, static packet => packet.AddUInt8(ArkVault.DEPOSIT).AddUInt16(Purse.COINS).AddInt64(1000));
        Town.Step(0.5);
        // Except leaves the texts that were not there before the deposit. A single one may remain,
        // the vault's new balance of 1000 coins.
        Assert.Equal(["1.000 / 2.000.000.000"], ark.Texts.Except(before));

        // The other player buys a gate.
        ark.Tab(GATES);
        Town.Step(0.5);
        Town.Click(ark.Shown<UiArkGateStatue>()[GATE]);
        Town.Step(0.5);
        Assert.Contains("It lies in ruins", ark.Texts);
        Other.Session.Purse.Give(1_000_000);
        Other.Send(PacketCode.CASTLE_SIEGE_ARK_GATE_TRANSACTION, static packet => packet.AddUInt8(RING).AddUInt8(GATE).AddUInt8(ArkStructures.BUY));
        Town.Step(0.5);
        Assert.DoesNotContain("It lies in ruins", ark.Texts);

        // The open dialog shows an upgrade that the other player buys. A second request for the same level costs nothing.
        Town.Click("UiArkUpgradeItem/Button");
        var dialog = Town.Step(0.5).Look<UiArkUpgrade>();
        Assert.Equal("Armour [0 / 3]", dialog.Text("_nameText"));
        Other.Session.Bags.Give(new Thing(ItemId.BRIGHT_PEARL, 3));
        Improve();
        Town.Step(0.5);
        Assert.Equal("Armour [1 / 3]", dialog.Text("_nameText"));
        // Read after the first upgrade has been paid, so the comparison below covers the second
        // request alone.
        var coins = Other.Session.Purse.Coins;
        Improve();
        Town.Step(0.5);
        Assert.Equal((coins, "Armour [1 / 3]"), (Other.Session.Purse.Coins, dialog.Text("_nameText")));

        // An answer that arrives after the dialog was closed must not open it again.
        var requests = Town.CountSent(PacketCode.CASTLE_SIEGE_ARK_GATE_UPGRADE_DATA);
        Other.Send(PacketCode.CASTLE_SIEGE_ARK_ITEM_TRANSACTION, static packet => packet.AddUInt8(ArkVault.DEPOSIT).AddUInt16(Purse.COINS).AddInt64(1));
        while (Town.CountSent(PacketCode.CASTLE_SIEGE_ARK_GATE_UPGRADE_DATA) == requests) Town.Step(0.01);
        UIWindow.GetWindow<UiArkUpgrade>()!.Hide();
        Assert.False(Town.Step(1).Look<UiArkUpgrade>().IsShown);

        // LEVEL stays 1, so a second call repeats the same request and does not ask for level 2.
        void Improve() => Other.Send(PacketCode.CASTLE_SIEGE_ARK_GATE_TRANSACTION, static packet =>
            packet.AddUInt8(RING).AddUInt8(GATE).AddUInt8(ArkStructures.UPGRADE).AddUInt8(Improvement.Armour.Id).AddUInt8(LEVEL));
    }
}
