/*
 * Checks which effects the client shows by watching the scene for nodes that become active or
 * follow a unit. Tests trigger skills through the client's launch methods or a received packet,
 * then count or name the resulting nodes. ActivatedBy does the watching for pooled effects and
 * arrows, while the chain test reads the active followers directly. The test framework creates a
 * new instance for each case, so units and effects of one case do not reach the next.
 */
using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.Map;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>Which skill effects are shown, on which units, and how often. The player's character is an archer on an empty field.</summary>
public sealed class EffectRuleTests : IDisposable
{
    readonly TestGame _game = TestGame.InTown(CharacterClass.Elf);
    readonly SkillStage _stage;

    public EffectRuleTests() => _stage = new(_game);

    public void Dispose() => _game.Dispose();

    static WorldUnit Me => ViewportManager.Me!;
    static WorldUnit Unit(Being being) => ViewportManager.FindUnit(being.Index)!;

    WorldUnit Spawn(float x)
    {
        var monster = _game.Realm.World.Spawn(0, _game.Player.Person!.Map, _game.Player.Person.Place + new Vector2(x, 0));
        monster.IsControlled = true;
        // Gives the client time to learn of the monster; without it the lookup below would find no
        // unit.
        _game.Step(1);
        return Unit(monster);
    }

    /// <summary>The names of the pooled objects that an action activates, with duplicates.</summary>
    List<string> ActivatedBy(Action act, Func<Node, bool> counts)
    {
        // Lets earlier effects end first, so their nodes are back in the pool and can be counted
        // when they are used again.
        _game.Step(4);
        var shown = InUse();
        var names = new List<string>();
        act();
        for (var frame = 0; frame < 32; frame++)
        {
            // Compared with the previous look and not with the first one, so a node that is
            // switched off and later reused counts again. The 32 looks cover 1.6 seconds.
            var now = InUse();
            names.AddRange(now.Except(shown).Where(counts).Select(static node => node.Name));
            shown = now;
            _game.Step(0.05);
        }
        // Sorted, so two lists can be compared even if the effects started in a different order.
        return [.. names.Order()];

        static HashSet<Node> InUse() => [.. Game.Root.All<PoolReference>().Select(static one => one.Node).Where(static node => node.Active)];
    }

    [Fact, Long]
    public void Skills_of_the_players_character_show_the_same_effects_as_those_of_others()
    {
        _stage.Cast(SkillDef.TRIPLE_SHOT);
        var other = Unit(_stage.Caster);
        var target = Unit(_stage.Target);
        // Collects the differences of all skills, so one run reports them together.
        var faults = new List<string>();
        foreach (var skill in SkillStage.Skills)
        {
            var seen = Shown(skill, other);
            var own = Shown(skill, Me);
            if (!seen.SequenceEqual(own)) faults.Add($"{skill}: others show {string.Join(' ', seen)}, the player {string.Join(' ', own)}");
        }
        Assert.True(faults is [], string.Join("\n", faults));

        List<string> Shown(ushort skill, WorldUnit source) => ActivatedBy(() =>
        {
            var type = SkillInfo.Of(skill).TargetType;
            // Both casters act from the same place, so distance to the target cannot change the
            // effects.
            source.Node.Position = other.Position;
            // A predicted skill of the player is shown in two steps, at once and again when it is
            // launched. Both run here, so an effect shown in both would appear as a duplicate.
            if (source.IsMe && AttackManager.IsPredicted(skill)) SkillManager.LaunchSkillInitial(skill, type, source, target, target.Position);
            SkillManager.LaunchSkill(skill, type, source, target, target.Position, 0);
        }, static node => node.GetBelow<Emitter>() is not null);
    }

    /// <summary>
    /// Order names the units in the packet, with "-" for one out of view; links are the expected
    /// bolts and hits the struck units. For "ABC" the bolts are AB and BC, and only B and C are
    /// hit. A single unit gives neither.
    /// </summary>
    [Theory, InlineData("ABC", "AB BC", "BC"), InlineData("A-CD", "CD", "CD"), InlineData("-BCD", "CD", "CD"), InlineData("A", "", "")]
    public void A_chain_effect_skips_every_pair_with_a_unit_out_of_view(string order, string links, string hits)
    {
        // Places A, B, C and D at 2, 4, 6 and 8 cells from the player.
        var units = "ABCD".Index().ToDictionary(static letter => letter.Item, letter => Spawn(2 + 2 * letter.Index));
        _game.Receive(PacketCode.CHAIN_EFFECT, packet =>
        {
            packet.AddUInt32(Me.ID).AddUInt16(SkillDef.CHAIN_LIGHTNING);
            foreach (var name in order) packet.AddUInt32(units.GetValueOrDefault(name)?.ID ?? 99999);
        });
        for (var frame = 0; frame < 4; frame++) _game.Step();

        // A lookup returns an empty group for a missing name, so a case without effects yields
        // empty text and does not throw.
        var shown = Game.Root.All<Follow>().Where(static one => one.IsOn).ToLookup(static one => one.Node.Name);
        var bolts = shown["ChainEffect_215"].Select(one => $"{NameOf(one.ToFollow)}{NameOf(one.Node.GetBelow<LighteningScript>()!.Target)}");
        Assert.Equal(links, string.Join(' ', bolts.Order()));
        Assert.Equal(hits, string.Concat(shown["ChainSingle_215"].Select(one => NameOf(one.ToFollow)).Order()));

        // Throws if the bone belongs to none of the four units, so an effect attached elsewhere
        // fails the test.
        char NameOf(Node? bone) => units.Single(one => one.Value.RootBone == bone).Key;
    }

    [Fact]
    public void Skills_show_their_number_of_arrows_and_a_plain_shot_shows_its_arrow_only_once()
    {
        var target = Spawn(8);
        Assert.Equal(1, Arrows(() => SkillProcessor.LaunchArrow(Me, target, 0, initial: true)));
        // The initial call has already shown the arrow, so the later one for the same shot must
        // not add another.
        Assert.Equal(0, Arrows(() => SkillProcessor.LaunchArrow(Me, target, 0, initial: false)));
        // The monster holds no bow.
        Assert.Equal(0, Arrows(() => SkillProcessor.LaunchArrow(target, Me, 0, initial: false)));
        Assert.Equal(1, Arrows(() => SkillManager.LaunchSkill(SkillDef.PENETRATION, SkillTargetType.LOCATION, Me, null, target.Position, data: 0)));

        // Data 1 adds an arrow, but only to that shot.
        Assert.Equal(3, Fan(SkillDef.TRIPLE_SHOT, data: 0));
        Assert.Equal(4, Fan(SkillDef.TRIPLE_SHOT, data: 1));
        Assert.Equal(3, Fan(SkillDef.TRIPLE_SHOT, data: 0));
        Assert.Equal(6, Fan(SkillDef.MULTI_SHOT, data: 0));

        // Counts activated nodes that have an Arrow, so other effects of the skill are left out.
        int Arrows(Action act) => ActivatedBy(act, static node => node.Get<Arrow>() is not null).Count;
        int Fan(ushort skill, int data) => Arrows(() => SkillManager.LaunchSkill(skill, SkillTargetType.SINGLE, Me, target, target.Position, data));
    }
}
