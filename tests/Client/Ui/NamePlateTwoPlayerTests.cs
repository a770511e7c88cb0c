/*
 * Checks what a client shows above a second player: that the name appears, that it keeps clear of
 * the own name, and that public chat is repeated there. The base class TwoPlayers supplies the
 * client under test as GameInTown and the second player as Other. Both are in the same realm, so a
 * test acts for Other by sending packets or by moving it in the realm, and then reads the result
 * from ViewportManager.
 */
using Talveria.Client.Social;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

public sealed class NamePlateTwoPlayerTests : TwoPlayers
{
    [Fact]
    public void The_name_of_another_player_is_visible_soon_after_both_have_arrived()
    {
        var fire = GameInTown.Realm.World.Map(World.SNOW).Find("Fire")!.Value.Place;
        GameInTown.Realm.World.Warp(Other.Session, World.SNOW, fire);
        // Other has no client that would report the end of loading, so the test sends this packet
        // itself.
        Other.Send(PacketCode.WORLD_LOADED);
        GameInTown.Warp(World.SNOW, fire.X, fire.Y);
        GameInTown.Step(1);
        Assert.Equal(1, ViewportManager.FindPlayer(Other.Session.Index)!.NamePlate!.Node.GetBelow<NamePlate>()!.Alpha);
    }

    [Theory]
    [InlineData(0)]
    [InlineData(0.3f)]
    [InlineData(0.4f)]
    public void The_names_of_two_players_do_not_overlap_however_close_they_stand(float distance)
    {
        var me = ViewportManager.Me!;
        var other = ViewportManager.FindUnit(Other.Session.Index)!;
        GameInTown.Realm.World.Teleport(Other.Session.Person!, new(me.Position.X + distance, me.Position.Z - distance));
        var plates = new[] { me, other }.Select(static unit => unit.NamePlate!.Node.All<NamePlate>().Single()).ToArray();
        foreach (var (number, unit) in new[] { me, other }.Index()) unit.NamePlate!.SetGuild(new GuildInfo((uint)number + 1).Load("Watch", []), "");

        // The name of the map is shown first, and names avoid it.
        GameInTown.Step(5);
        // Overlap is checked without a target and again with the other player selected.
        foreach (var target in new[] { ViewportManager.NO_TARGET, other.ID })
        {
            ViewportManager.Target = target;
            GameInTown.Step(0.5);
            Assert.All(plates, static plate => Assert.Equal(1, plate.Alpha));
            // One plate has to lie wholly above the other, with one unit of tolerance: a top of
            // 100 passes with a bottom of 101 and fails with 102.
            Assert.True(plates[0].ScreenBox.Top >= plates[1].ScreenBox.Bottom - 1 || plates[1].ScreenBox.Top >= plates[0].ScreenBox.Bottom - 1);
        }
    }

    [Fact]
    public void Only_public_chat_appears_above_a_player()
    {
        var plate = ViewportManager.FindUnit(Other.Session.Index)!.NamePlate!;
        Talk(ChatType.Whisper, "Psst!");
        // This proves that the whisper arrived, so the empty dialog below does not come from a
        // lost packet.
        Assert.Contains("Psst!", GameInTown.Locate<UIChat>().Tab((int)ChatType.Whisper).Texts.Single());
        Assert.Equal("", plate.Dialog);

        Talk(ChatType.Normal, "Ahoy!");
        Assert.Equal("Ahoy!", plate.Dialog);

        void Talk(ChatType channel, string text) =>
            Other.Send(PacketCode.TALK, packet => packet.AddUInt8((byte)channel).AddString("corva").AddString(text));
    }
}
