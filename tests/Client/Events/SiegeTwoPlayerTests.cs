/*
 * Covers the siege from the view of a player whose guild mate or rival acts at the same time in
 * the same practice realm. GameInTown drives the first player's client, and Other stands for the
 * second player, whose packets and session the tests control by hand. Each scenario sets up guild
 * membership first, because the ownership of the castle, the registration and the ark all depend
 * on it. Then actions alternate with GameInTown.Step or WaitUntil, which let the realm process
 * them and the client show the result.
 */
using Talveria.Client.Events;
using Talveria.Client.Items;
using Talveria.Client.Map;
using Talveria.Client.Social;
using Talveria.Client.Ui;
using Talveria.Realm;
using Purse = Talveria.Realm.Purse;

namespace Talveria.Tests.Client;

public sealed class SiegeTwoPlayerTests : TwoPlayers
{
    [Fact]
    public void The_castles_owner_is_sent_to_town_when_a_siege_begins_and_is_told_of_the_loss()
    {
        var guilds = GameInTown.Realm.Get<Guilds>();
        // Creating the guild and handing it the castle in one go makes the second player the
        // defending master, while the first belongs to another guild that can win.
        GameInTown.Realm.Get<CastleAnswers>().HandTo(guilds.Create(Other.Session.Person!, "Netters", []));
        GameInTown.Realm.World.Warp(Other.Session, EventMaps.CROWN_ATOLL);
        Other.Send(PacketCode.WORLD_LOADED);
        GameInTown.Command("event siege").WaitUntil(() => OwnSession.Person?.Map.Number == EventMaps.CROWN_ATOLL);
        Other.Send(PacketCode.WORLD_LOADED);
        // Checked before the fight starts: the beginning of the siege alone moves the owner away,
        // not its outcome.
        Assert.Equal(World.TOWN, Other.Session.Person?.Map.Number);
        // The fight begins after a countdown.
        GameInTown.Step(8);
        GameInTown.Command("verdict won").Step(1);
        // The newest message is read, so the loss has to be the last thing that the second player
        // is told.
        var message = Other.Last(PacketCode.MESSAGE);
        // Skips the channel and the colour.
        message.Skip(sizeof(byte) + sizeof(uint));
        Assert.Equal($"The castle belongs to {guilds.Of(OwnSession)!.Name} now.", message.GetString());
    }

    [Fact]
    public void The_open_clerks_window_follows_what_the_guild_master_does()
    {
        const ushort CLERK = 52;
        const int PENNANTS = 5;
        const string TAKEN = "Bertram plays there now, and a practice realm has room for one player in each event.";

        var realm = GameInTown.Realm;
        var guilds = realm.Get<Guilds>();
        guilds.Join(guilds.Create(Other.Session.Person!, "Netters", []), OwnSession.Person!);
        GameInTown.TalkTo(CLERK);
        var clerk = GameInTown.Step(1).Locate<UICastleSiegeNPC>();
        // All texts are joined into one string, so the later comparison notices a change in any of
        // them without depending on the wording.
        var before = string.Join('|', clerk.Texts);
        Other.Session.CurrentNpc = OwnSession.CurrentNpc;
        // Registration is sent from the first player's place and with the same clerk as partner,
        // as if the second player had walked up and talked to the clerk.
        realm.World.Teleport(Other.Session.Person!, OwnSession.Person!.Place);
        Other.Send(PacketCode.CASTLE_SIEGE_REGISTER);
        GameInTown.Step(0.5);
        Assert.NotEqual(before, string.Join('|', clerk.Texts));
        // The guild can enter a minute after its registration.
        GameInTown.Step(61);
        Assert.True(clerk.Find<Button>("_enterButton").Interactable);

        Assert.True(realm.Get<SiegeAnswers>().Begin(Other.Session));
        clerk.Click("_enterButton");
        // Accepts the question that follows the click. The second Accept below closes the refusal,
        // so that no pop-up is left for the rest of the test.
        GameInTown.Accept();
        GameInTown.Step(0.5);
        Assert.Equal(TAKEN, GameInTown.PopUp.Text);
        GameInTown.Accept();

        Other.Send(PacketCode.WORLD_LOADED);
        GameInTown.Step(1);
        // A player who brings the first pennants late gets another minute to hand them in.
        OwnSession.Bags.Give(new Thing(Item.Pennant, PENNANTS));
        GameInTown.TalkTo(CLERK);
        Assert.Contains(TAKEN, GameInTown.Locate<UIChat>().Tab((int)ChatType.System).Texts);
        OutPacket.Create(PacketCode.CASTLE_SIEGE_REGISTER_SIGN).AddInt32(PENNANTS).Send();
        GameInTown.Step(1);
        // The command runs in the second player's session because that player is the one in the
        // siege.
        realm.Get<CommandAnswers>().Run(Other.Session, "verdict won");
        GameInTown.Step(1);
        // EndsWith ignores whatever stands before the guild's name in the line. The window is
        // still the one found at the start.
        Assert.Contains(clerk.Texts, static text => text.EndsWith("Netters"));
        // The pennants came too late for this siege, so they are kept for the next one.
        Assert.Equal(PENNANTS, realm.GetSaved<Castle>().StakeOf(guilds.Of(OwnSession)!).Signs);
    }

    [Fact]
    public void The_open_ark_shows_what_another_member_deposits_and_buys()
    {
        const ushort ARK = 49;
        const int GATES = 1;
        // A gate is addressed by its ring and its index in that ring. GATE also picks the statue
        // to click, so the list of statues and the packets must count alike, from zero.
        const byte RING = 0, GATE = 1, LEVEL = 1;

        GameInTown.Command("atoll");
        GameInTown.Realm.Get<Guilds>().Join(GameInTown.Realm.Get<Guilds>().Of(OwnSession)!, Other.Session.Person!);
        GameInTown.Warp(EventMaps.CROWN_ATOLL, 114, 150);
        GameInTown.TalkTo(ARK);
        var ark = GameInTown.Step(0.5).Locate<UiCastleSiegeArk>();
        var before = ark.Texts.ToList();
        GameInTown.Realm.World.Warp(Other.Session, WorldLocation.CastleSiege, OwnSession.Person!.Place, 0);
        Other.Send(PacketCode.WORLD_LOADED);
        Other.Session.CurrentNpc = OwnSession.CurrentNpc;
        Other.Session.Purse.Give(1000);
        Other.Send(PacketCode.CASTLE_SIEGE_ARK_ITEM_TRANSACTION, static packet => packet.AddUInt8(ArkVault.DEPOSIT).AddUInt16(Purse.COINS).AddInt64(1000));
        GameInTown.Step(0.5);
        // The deposit of 1000 appears as 1.000, with a dot between the thousands. Comparing with
        // the earlier texts also shows that no other new text has appeared.
        Assert.Equal(["1.000 / 2.000.000.000"], ark.Texts.Except(before));

        ark.Tab(GATES);
        GameInTown.Step(0.5);
        GameInTown.Click(ark.Shown<UiArkGateStatue>()[GATE]);
        GameInTown.Step(0.5);
        Assert.Contains("It lies in ruins", ark.Texts);
        // These coins pay for the gate. No more are given before the upgrade, which also needs the
        // pearls handed over below.
        Other.Session.Purse.Give(1_000_000);
        Other.Send(PacketCode.CASTLE_SIEGE_ARK_GATE_TRANSACTION, static packet => packet.AddUInt8(RING).AddUInt8(GATE).AddUInt8(ArkStructures.BUY));
        GameInTown.Step(0.5);
        Assert.DoesNotContain("It lies in ruins", ark.Texts);

        // The open dialog shows an upgrade that the other player buys. A second request for the same level costs nothing.
        GameInTown.Click("UiArkUpgradeItem/Button");
        var dialog = GameInTown.Step(0.5).Locate<UiArkUpgrade>();
        Assert.Equal("Armour [0 / 3]", dialog.Text("_nameText"));
        Other.Session.Bags.Give(new Thing(ItemId.BRIGHT_PEARL, 3));
        Improve();
        GameInTown.Step(0.5);
        Assert.Equal("Armour [1 / 3]", dialog.Text("_nameText"));
        // Taken between the two requests, so that a charge for the repeated one would show as a
        // difference.
        var coins = Other.Session.Purse.Coins;
        Improve();
        GameInTown.Step(0.5);
        Assert.Equal((coins, "Armour [1 / 3]"), (Other.Session.Purse.Coins, dialog.Text("_nameText")));

        // A deposit refreshes the open dialog. If it is closed meanwhile, the answer must not open it again.
        var requests = GameInTown.CountSent(PacketCode.CASTLE_SIEGE_ARK_GATE_UPGRADE_DATA);
        Other.Send(PacketCode.CASTLE_SIEGE_ARK_ITEM_TRANSACTION, static packet => packet.AddUInt8(ArkVault.DEPOSIT).AddUInt16(Purse.COINS).AddInt64(1));
        // Waits for the client's request, not for a fixed time, because the dialog has to be
        // hidden in the gap between that request and its answer.
        GameInTown.WaitUntil(() => GameInTown.CountSent(PacketCode.CASTLE_SIEGE_ARK_GATE_UPGRADE_DATA) > requests);
        UIWindow.GetWindow<UiArkUpgrade>()!.Hide();
        Assert.False(GameInTown.Step(1).Locate<UiArkUpgrade>().IsShown);

        // Sends the same bytes on each call. The first call raises the armour from 0 to 1, and the
        // second asks for level 1 again.
        void Improve() => Other.Send(PacketCode.CASTLE_SIEGE_ARK_GATE_TRANSACTION, static packet =>
            packet.AddUInt8(RING).AddUInt8(GATE).AddUInt8(ArkStructures.UPGRADE).AddUInt8(Improvement.Armour.Id).AddUInt8(LEVEL));
    }
}
