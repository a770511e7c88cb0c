using Talveria.Client.Social;
using Talveria.Client.World;
using Talveria.Realm;
using Creatures = Talveria.Art.Figures.Creatures;

namespace Talveria.Tests.Client;

public class BallMatchTests
{
    /// <summary>Begins a match, and returns the ball as it lies for the first kick.</summary>
    static Creature AcceptChallenge(TestGame game)
    {
        game.Command("soccer").Step(1).Look<UIPlayerRequest>().Click("_acceptButton");
        var pitch = game.Realm.World.Map(Grounds.DRY_DOCK);
        game.Until(() => game.Realm.World.On(pitch).OfType<Creature>().Any());
        return game.Realm.World.On(pitch).OfType<Creature>().Single();
    }

    [Theory]
    [InlineData(true, "Victory")]
    [InlineData(false, "Victory Defeat Draw")]
    public void A_party_challenges_somebody_of_the_town_and_plays_to_a_result(bool isPlaying, string results)
    {
        using var game = TestGame.InTown(CharacterClass.DarkKnight);
        var townsfolk = game.Realm.World.Townsfolk.Count();
        var calls = new List<string>();
        AudioManager.OnPlayClip.AddListener(sound => { if (sound.Path == "BattleSoccer/") calls.Add(sound.Asset); });

        // The player is alone, and so has no team yet.
        var parties = game.Realm.Get<PartyAnswers>();
        var free = parties.Free(game.Player);
        Sender.SendBattleSoccerRequest(free[0].Index);
        game.Step(0.5);
        Assert.Equal("Your party needs 2 to 5 members for a match.", game.PopUp.Text);
        game.Accept();

        parties.Take(game.Player, free[1]);
        Sender.SendBattleSoccerRequest(free[0].Index);
        game.AwaitMap(Grounds.DRY_DOCK);
        var match = game.Realm.Get<BallMatchAnswers>().Match!;
        game.Step(1);
        var others = game.Realm.World.On(match.Map).OfType<Person>().Where(static person => person.Player is null).ToList();
        // The friend, whose level is as the party knows it, and two opponents.
        Assert.Equal(3, others.Count);
        Assert.Equal(free[1].Level, others.Find(person => person.Name == free[1].Name)!.Level);

        while (match.Verdict is null)
        {
            var ball = game.Realm.World.On(match.Map).OfType<Creature>().FirstOrDefault();
            if (isPlaying && ball is not null && ViewportManager.Target != ball.Index && ViewportManager.FindUnit(ball.Index) is { } seen)
                game.Click(seen.Node);
            game.Step(0.5);
        }

        // The whistle at the kick-off, and the last one.
        Assert.Equal(("BattleSoccer_1", "BattleSoccer_3"), (calls[0], calls[^1]));
        Assert.Contains(Assert.Single(game.Look<UIPVPMessage>().Texts), results.Split(' '));
        game.AwaitMap(World.TOWN);
        Assert.Equal(townsfolk, game.Realm.World.Townsfolk.Count());
    }

    [Fact]
    public void The_other_team_leaves_the_kick_off_to_a_player_who_is_still_reading()
    {
        using var game = TestGame.InTown();
        var ball = AcceptChallenge(game);
        var spot = ball.Place;

        game.Step(7);
        Assert.Equal(spot, ball.Place);
        game.Until(() => ball.Place != spot);
    }

    [Fact]
    public void The_ball_is_kicked_and_takes_neither_wounds_nor_spells()
    {
        using var game = TestGame.InTown();
        var ball = AcceptChallenge(game);

        game.Realm.Get<Blows>().Strike(game.Player.Person!, ball, isHeavy: true);
        game.Realm.World.Buff(ball, Buffs.POISONED, 5, game.Player.Person);
        // The other team's goal lies to the east.
        Assert.True(ball.Target?.X > ball.Place.X);
        Assert.Equal(ball.MaxLife, ball.Life);
        Assert.Empty(ball.Spells);
        game.Until(() => ViewportManager.FindUnit(ball.Index) is { IsLifeless: true, Plate.IsHPShown: false });
    }

    [Fact]
    public void A_foe_that_only_looks_like_the_ball_is_alive()
    {
        using var game = TestGame.InTown();
        // A creature that the bestiary lacks looks like a relative of another one, and has no name.
        game.MayMissTexts = true;
        var id = Enumerable.Range(0, Creatures.Count).First(static id => Creatures.Find(id) is { Model: "float", Name: not "Ball" });
        var foe = game.Realm.World.Spawn((ushort)id, game.Player.Person!.Map, game.Player.Person.Place);
        game.Step(3);
        Assert.False(ViewportManager.FindUnit(foe.Index)!.IsLifeless);
    }
}
