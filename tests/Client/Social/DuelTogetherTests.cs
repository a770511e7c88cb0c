/*
 * Tests duels and ball matches in which a second player, Bertram, takes part, and what each side
 * and a spectator may see or do. GameInTown is a full client with its realm, and OwnSession is its
 * player as the realm sees them. Bertram has no client that acts for him: the test sends his
 * packets through Other, so it must also report WORLD_LOADED for him after he changes maps. Many
 * checks depend on how far the clock has moved, since rounds and returns to town follow fixed
 * delays.
 */
using Talveria.Client.Combat;
using Talveria.Client.Social;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

public sealed class DuelTogetherTests : TwoPlayers
{
    /// <summary>
    /// The second request also shows that a refusal does not keep the same two players from
    /// duelling later.
    /// </summary>
    [Fact]
    public void A_duel_can_be_refused_or_accepted()
    {
        Choose("Duel");
        Answer(PacketCode.DUEL_ANSWER, NO);
        Assert.Contains("Bertram does not want to fight.", GameInTown.Locate<UIChat>().Tab((int)ChatType.System).Texts);

        Choose("Duel");
        Answer(PacketCode.DUEL_ANSWER, YES);
        Other.Send(PacketCode.WORLD_LOADED);
        GameInTown.WaitUntil(() => GameInTown.Locate("UIUpperTimer").IsShown);
        Assert.Equal("Corva: 0<br>Bertram: 0", GameInTown.Locate("UIUpperTimer").Text("_descriptionText"));
        Assert.Contains("Click your opponent; the first to fall twice loses.", GameInTown.Locate<UIChat>().Tab((int)ChatType.System).Texts);
        // DUEL_START names the opponent, so Bertram receives the index of the other session and
        // not his own.
        Assert.Equal(OwnSession.Index, Other.Last(PacketCode.DUEL_START).GetUInt32());
    }

    [Fact]
    public void A_player_who_arrives_after_the_start_of_a_duel_has_a_coloured_ring()
    {
        Other.Send(PacketCode.DUEL_REQUEST, packet => packet.AddUInt32(OwnSession.Index));
        GameInTown.Step(0.5).Locate<UIPlayerRequest>().Click("_acceptButton");
        Other.Send(PacketCode.WORLD_LOADED);
        // The player has left town but has not entered the dock, so the realm has no person for
        // them yet.
        Assert.Null(OwnSession.Person);
        // Only the realm runs, so the duel begins while the game still loads the map.
        GameInTown.Realm.Step(6);
        GameInTown.AwaitMap(EventMaps.DRY_DOCK);
        // The start went by during loading, so the ring must come from the state found on arrival.
        GameInTown.WaitUntil(() => ViewportManager.Me!.HasProjector(EntityProjectorId.PvP), 5);
    }

    /// <summary>
    /// The request stays open when its sender leaves; the player learns of it only on accepting.
    /// </summary>
    [Fact]
    public void A_player_who_accepts_a_duel_is_told_that_the_other_has_left()
    {
        Other.Send(PacketCode.DUEL_REQUEST, packet => packet.AddUInt32(OwnSession.Index));
        Other.Session.Close();
        GameInTown.Step(0.5).Locate<UIPlayerRequest>().Click("_acceptButton");
        Assert.Contains("Bertram has left.", GameInTown.Step(0.5).Locate<UIChat>().Tab((int)ChatType.System).Texts);
    }

    [Fact]
    public void A_player_is_told_that_the_opponent_cannot_come()
    {
        Choose("Duel");
        // Bertram dies between the request and his answer, so the request itself is valid and only
        // the start can fail.
        GameInTown.Realm.World.Kill(Other.Session.Person!);
        Answer(PacketCode.DUEL_ANSWER, YES);
        Assert.Contains("Your opponent cannot come just now.", GameInTown.Locate<UIChat>().Tab((int)ChatType.System).Texts);
    }

    /// <summary>
    /// Bertram takes the dock first, with a duel or a ball match, and the player then accepts the
    /// other kind. Both orders are run because each kind has to notice the other.
    /// </summary>
    [Theory]
    [InlineData("duel", PacketCode.DUEL_ANSWER, "soccer")]
    [InlineData("soccer", PacketCode.BATTLE_SOCCER_ANSWER, "duel")]
    public void A_duel_and_a_ball_match_do_not_share_the_Dry_Dock(string first, ushort answerCode, string second)
    {
        GameInTown.Realm.Get<CommandAnswers>().Run(Other.Session, first);
        Answer(answerCode, YES);
        Assert.Equal(EventMaps.DRY_DOCK, Other.Session.Character.World);
        GameInTown.Command(second).Step(0.5).Locate<UIPlayerRequest>().Click("_acceptButton");
        GameInTown.Step(0.5);
        Assert.Equal(World.TOWN, OwnSession.Character.World);
        Assert.Contains("Others are fighting in the Dry Dock. Try again when they are done.", GameInTown.Locate<UIChat>().Tab((int)ChatType.System).Texts);
    }

    [Fact]
    public void The_winner_sees_the_whole_banner_although_the_loser_leaves_earlier()
    {
        Choose("Duel");
        Answer(PacketCode.DUEL_ANSWER, YES);
        Other.Send(PacketCode.WORLD_LOADED);
        var duel = GameInTown.Realm.Get<RingFights>().Bout!;
        var world = GameInTown.Realm.World;
        for (var points = 1; points <= 2; points++)
        {
            // The first round begins after 5 seconds, the second one 3 seconds after the death.
            GameInTown.Step(points == 1 ? 6 : 3.3);
            Other.Send(PacketCode.WORLD_LOADED);
            world.Kill(Other.Session.Person!);
            // The player made the challenge and so holds place 0; each death of Bertram adds a
            // point there.
            Assert.Equal(points, duel.Score[0]);
        }
        // The loser returns to town after 4.5 seconds, the winner after 7.
        GameInTown.Step(3);
        Assert.Equal(EventMaps.DRY_DOCK, Other.Session.Character.World);
        // This makes 5 seconds since the last death, between the loser's 4.5 and the winner's 7,
        // so the two must be on different maps.
        GameInTown.Step(2);
        Assert.Equal(World.TOWN, Other.Session.Character.World);
        Assert.True(TestGame.IsOpen<UIPVPMessage>());
        Assert.Equal(EventMaps.DRY_DOCK, OwnSession.Person?.Map.Number);

        GameInTown.WaitUntil(() => OwnSession.Person?.Map.Number == World.TOWN, 5);
    }

    [Fact]
    public void Simulated_players_are_hidden_in_town_while_they_duel()
    {
        var tolvar = GameInTown.Realm.World.SimulatedPlayersInTown.First(static person => person.Name == "Tolvar");
        // Fetched once and read after each change, so the test relies on the realm updating this
        // same collection in place.
        var view = OwnSession.Person!.InView;
        GameInTown.Realm.World.Teleport(OwnSession.Person, tolvar.Place);
        GameInTown.Step(0.5);
        Assert.Contains(tolvar, view);
        GameInTown.Realm.Get<CommandAnswers>().Run(Other.Session, "duel");
        Answer(PacketCode.DUEL_ANSWER, YES);
        GameInTown.Step(0.5);
        Assert.DoesNotContain(tolvar, view);
        // Bertram's leaving ends the duel, which must bring Tolvar back into view.
        GameInTown.Realm.Leave(Other.Session);
        GameInTown.Step(0.5);
        Assert.Contains(tolvar, view);
    }

    [Fact]
    public void A_spectator_of_a_duel_can_neither_attack_nor_heal()
    {
        var arena = GameInTown.Realm.Get<RingFights>();
        var attacks = GameInTown.Realm.Get<AttackResolver>();
        GameInTown.Realm.Get<CommandAnswers>().Run(Other.Session, "duel");
        Answer(PacketCode.DUEL_ANSWER, YES);
        GameInTown.Step(0.5);
        Other.Send(PacketCode.WORLD_LOADED);
        arena.AddSpectator(OwnSession);
        GameInTown.AwaitMap(EventMaps.DRY_DOCK);
        GameInTown.Step(6);
        var friend = Other.Session.Person!;
        var enemy = arena.Bout!.Fighters.Single(static one => one.Player is null).Person!;
        // The fighter can hit the rival, which proves that the round is on. The two refusals after
        // it are therefore due to the spectator and not to the countdown.
        Assert.True(attacks.CanHit(friend, enemy));
        Assert.False(attacks.CanHit(OwnSession.Person!, enemy));
        Assert.False(attacks.CanHit(friend, OwnSession.Person!));

        friend.Life = 1;
        GameInTown.Realm.Get<AttackAnswers>().Attack(OwnSession.Person!, SkillInfo.Of(SkillDef.HEAL), rank: 1, friend, aim: friend.Place, motion: 0);
        GameInTown.Step(0.1);
        // A range and not exactly 1, because the rival may strike in the meantime. A heal that
        // worked would lift the life above 1.
        Assert.InRange(friend.Life, 0, 1);

        // Several attacks show only one message with the reason.
        AttackManager.IsPVP = true;
        // ProcessAttack may return false for a while, so each attack is tried until it goes
        // through; otherwise the two might not both count.
        for (var attack = 0; attack < 2; attack++) GameInTown.WaitUntil(() => AttackManager.ProcessAttack(enemy.Index, false, AttackManager.NoPoint));
        GameInTown.Step(0.5);
        Assert.Single(GameInTown.Locate<UIChat>().Tab((int)ChatType.System).Texts, static line => line.Contains("neither harm nor help"));
    }
}
