/*
 * Plays soccer matches through TestGame, which drives a client and its realm together, and
 * compares what the realm holds with what the client shows. The long test challenges simulated
 * players by request, with and without a party, and follows the match from the kick-off back to
 * the town. Two shorter tests start from AcceptChallenge, which takes the other way in: a command
 * that makes a request appear for the player to accept. The last one needs no match, because it
 * only checks a creature that shares the ball's model.
 */
using Talveria.Client.Social;
using Talveria.Client.World;
using Talveria.Realm;
using Creatures = Talveria.Art.Figures.Creatures;

namespace Talveria.Tests.Client;

public class BallMatchTests
{
    /// <summary>Starts a match and returns the ball.</summary>
    static Creature AcceptChallenge(TestGame game)
    {
        // The request window needs a step to appear before it can be clicked. The wait is for the
        // ball, not for the change of map, and Single then also proves that no other creature is
        // on the pitch.
        game.Command("soccer").Step(1).Locate<UIPlayerRequest>().Click("_acceptButton");
        var pitch = game.Realm.World.Map(EventMaps.DRY_DOCK);
        game.WaitUntil(() => game.Realm.World.On(pitch).OfType<Creature>().Any());
        return game.Realm.World.On(pitch).OfType<Creature>().Single();
    }

    [Theory]
    [InlineData(true, "Victory")]
    [InlineData(false, "Victory Defeat Draw")]
    public void A_party_can_challenge_simulated_players_and_the_match_has_a_result(bool isPlaying, string possibleResults)
    {
        // The count is taken before anyone is drawn into a match, so that the last assertion can
        // show that they all came back.
        using var game = TestGame.InTown(CharacterClass.DarkKnight);
        var townsfolk = game.Realm.World.SimulatedPlayersInTown.Count();
        var sounds = new List<string>();
        AudioManager.OnPlayClip.AddListener(sound => { if (sound.Path == "BattleSoccer/") sounds.Add(sound.Asset); });

        // Without a party, the player has no team.
        var parties = game.Realm.Get<PartyAnswers>();
        // The list is read once, so free[0] is the one challenged both times, while free[1] joins
        // the party in between.
        var free = parties.FindCandidates(game.Player);
        Sender.SendBattleSoccerRequest(free[0].Index);
        game.Step(0.5);
        Assert.Equal("Your party needs 2 to 5 members for a match.", game.PopUp.Text);
        game.Accept();

        parties.AddMember(game.Player, free[1]);
        Sender.SendBattleSoccerRequest(free[0].Index);
        game.AwaitMap(EventMaps.DRY_DOCK);
        var match = game.Realm.Get<BallMatchAnswers>().Match!;
        game.Step(1);
        var others = game.Realm.World.On(match.Map).OfType<Person>().Where(static person => person.Player is null).ToList();
        // The party member, whose level must not change, and two opponents
        Assert.Equal(3, others.Count);
        Assert.Equal(free[1].Level, others.Find(person => person.Name == free[1].Name)!.Level);

        // An idle player leaves the result open, so that case accepts three words. A player who
        // keeps kicking has to win.
        while (match.IsWon is null)
        {
            // The ball is looked up anew each half second, as it may be missing from the field or
            // not yet seen by the client. It is clicked only while it is not the target already.
            var ball = game.Realm.World.On(match.Map).OfType<Creature>().FirstOrDefault();
            if (isPlaying && ball is not null && ViewportManager.Target != ball.Index && ViewportManager.FindUnit(ball.Index) is { } seen)
                game.Click(seen.Node);
            game.Step(0.5);
        }

        // The whistles at the kick-off and at the end
        Assert.Equal(("BattleSoccer_1", "BattleSoccer_3"), (sounds[0], sounds[^1]));
        Assert.Contains(Assert.Single(game.Locate<UIPVPMessage>().Texts), possibleResults.Split(' '));
        game.AwaitMap(World.TOWN);
        Assert.Equal(townsfolk, game.Realm.World.SimulatedPlayersInTown.Count());
    }

    [Fact]
    public void The_opponents_leave_the_first_seconds_of_the_kick_off_to_the_player()
    {
        using var game = TestGame.InTown();
        var ball = AcceptChallenge(game);
        var kickOffPlace = ball.Place;

        // The player gives no input after the kick-off, so the later move of the ball must come
        // from somebody else.
        game.Step(7);
        Assert.Equal(kickOffPlace, ball.Place);
        game.WaitUntil(() => ball.Place != kickOffPlace);
    }

    [Fact]
    public void The_ball_can_be_kicked_but_takes_no_damage_and_no_buffs()
    {
        using var game = TestGame.InTown();
        var ball = AcceptChallenge(game);

        // Both calls go straight to the realm, without a click or a walk. A kick shows as a target
        // to the east; if the ball had no target, the comparison with null would be false and the
        // test would fail.
        game.Realm.Get<AttackResolver>().Attack(game.Player.Person!, ball, isHeavy: true);
        game.Realm.World.Buff(ball, Buffs.POISONED, 5, game.Player.Person);
        // The opponents' goal is in the east.
        Assert.True(ball.Target?.X > ball.Place.X);
        Assert.Equal(ball.MaxLife, ball.Life);
        Assert.Empty(ball.TemporaryBuffs);
        game.WaitUntil(() => ViewportManager.FindUnit(ball.Index) is { IsInanimate: true, NamePlate.IsHPShown: false });
    }

    [Fact]
    public void A_monster_with_the_model_of_the_ball_is_not_lifeless()
    {
        using var game = TestGame.InTown();
        // Ids without a creature of their own reuse another model, and have no name.
        game.AllowsMissingTexts = true;
        // The search wants a creature that has the ball's model but not its name, so being
        // lifeless cannot depend on the model alone.
        var id = Enumerable.Range(0, Creatures.Count).First(static id => Creatures.Find(id) is { Model: "float", Name: not "Ball" });
        var monster = game.Realm.World.Spawn((ushort)id, game.Player.Person!.Map, game.Player.Person.Place);
        game.Step(3);
        Assert.False(ViewportManager.FindUnit(monster.Index)!.IsInanimate);
    }
}
