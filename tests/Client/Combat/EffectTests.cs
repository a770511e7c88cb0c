/*
 * Plays skills, hit effects and companions in a running game and checks that their effects appear,
 * behave and end. The skill tests cast on a SkillStage and compare snapshots of the active pooled
 * nodes: what is active now but was not before is still on show. The raven and reaper tests use
 * the player's own character and look at pecks, positions or animation states while frames pass.
 * The client's state is static (Game.Root, ViewportManager), so a test creates its TestGame before
 * it touches anything else. Art that could not be found gathers in game.MissingAssets, which
 * several tests compare with an empty list at their end.
 */
using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.Map;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>The visual effects of skills and companions, with the real art.</summary>
public sealed class EffectTests
{
    /// <summary>
    /// What happens to the stage while an effect is running. TargetDies leaves a dead unit behind,
    /// TargetLeaves takes it out of the world, and BothLeave clears the stage. With None the effect
    /// runs out undisturbed.
    /// </summary>
    public enum Interruption { None, TargetDies, TargetLeaves, BothLeave }

    /// <summary>
    /// Takes a snapshot of the active nodes that have a PoolReference. It does not change
    /// afterwards, so two snapshots can be subtracted from each other.
    /// </summary>
    static HashSet<Node> InUse() => [.. Game.Root.All<PoolReference>().Select(one => one.Node).Where(node => node.Active)];

    /// <summary>
    /// Names the pooled nodes that are active now, were not in the snapshot, and hold a skill
    /// template or an emitter. Other pooled nodes are ignored. A node that was already active in
    /// the snapshot is not reported.
    /// </summary>
    static List<string> Shown(HashSet<Node> before) =>
        [.. InUse().Except(before).Where(node => node.Get<SkillTemplate>() is not null || node.GetBelow<Emitter>() is not null).Select(node => node.Name)];

    /// <summary>
    /// The stage is created just for what its constructor does to the game, and the object itself
    /// is dropped.
    /// </summary>
    static void GoToEmptyField(TestGame game) => _ = new SkillStage(game);

    /// <summary>Waits until a skill's template runs and has loaded its effects.</summary>
    static void Await(TestGame game, ushort skill)
    {
        // The node's name holds the skill's number, so a template of an earlier skill that is
        // still running does not end the wait.
        game.WaitUntil(() => Game.Root.All<SkillTemplate>().Exists(one => one.IsOn && one.Node.Name == $"Skill_{skill}"), 1);
        for (var frame = 0; frame < 4; frame++) game.Step();
    }

    /// <summary>
    /// Goes through the skills in one game and collects faults as text instead of stopping at the
    /// first. The snapshot "before" is taken once, so a leftover is reported again after each later
    /// skill for as long as it stays active.
    /// </summary>
    [Theory, InlineData(Interruption.None), InlineData(Interruption.TargetDies)]
    [InlineData(Interruption.TargetLeaves), InlineData(Interruption.BothLeave)]
    public void Every_skill_shows_an_effect_and_returns_it_to_its_pool(Interruption interruption)
    {
        using var game = TestGame.InTown();
        var stage = new SkillStage(game);
        game.Step(3);
        var before = InUse();
        var faults = new List<string>();
        foreach (var skill in SkillStage.Skills)
        {
            stage.Cast(skill);
            // A second snapshot, taken after the cast, keeps leftovers of earlier skills from
            // passing as the effect of this one.
            var beforeEffect = InUse();
            Await(game, skill);
            // The first one is the skill's template.
            if (Shown(beforeEffect).Count < 2) faults.Add($"{skill} shows nothing");
            // The interruption comes after the count, so it hits an effect that is already running
            // and can't be the reason that nothing is shown.
            if (interruption == Interruption.TargetDies) game.Realm.World.Kill(stage.Target, null);
            if (interruption == Interruption.TargetLeaves) game.Realm.World.Remove(stage.Target);
            if (interruption == Interruption.BothLeave) stage.Clear();
            game.Step(3.5);
            faults.AddRange(Shown(before).Select(name => $"{skill} leaves {name} behind"));
        }
        Assert.Equal("", string.Join("\n", faults.Concat(game.MissingAssets)));
    }

    /// <summary>
    /// Subtracts the types seen at work from the concrete script and motion types of the client's
    /// assembly. A new class that no skill on the stage uses therefore makes this test fail.
    /// </summary>
    [Fact]
    public void Every_skill_script_and_motion_is_used_by_a_skill()
    {
        using var game = TestGame.InTown();
        var stage = new SkillStage(game);
        var seen = new HashSet<Type>();
        foreach (var skill in SkillStage.Skills)
        {
            stage.Cast(skill);
            Await(game, skill);
            // GetType gives the exact class, so a running subclass does not count as a use of its
            // base class.
            seen.UnionWith(Game.Root.All<SkillTemplate>().Concat<Component>(Game.Root.All<SkillMotion>()).Select(one => one.GetType()));
        }
        Assert.Empty(typeof(SkillTemplate).Assembly.GetTypes().Where(IsScriptOrMotion).Except(seen));

        // Abstract classes are left out because no instance of exactly that type can ever be seen.
        static bool IsScriptOrMotion(Type type) =>
            !type.IsAbstract && (type.IsAssignableTo(typeof(SkillTemplate)) || type.IsAssignableTo(typeof(SkillMotion)));
    }

    [Fact]
    public void Effects_of_hits_chains_and_special_attacks_have_their_art_and_end()
    {
        using var game = TestGame.InTown();
        var stage = new SkillStage(game);
        game.Step(3);
        // Taken before the first cast, so the effect of the Fire Ball must be gone at the end as
        // well.
        var before = InUse();
        stage.Cast(SkillDef.FIRE_BALL);
        game.Step(3);
        var caster = ViewportManager.FindUnit(stage.Caster.Index)!;
        var target = ViewportManager.FindUnit(stage.Target.Index)!;
        // Even skill numbers follow the target and odd ones do not, so both ways are tried.
        foreach (var skill in SkillStage.Skills) target.SkillEffect(skill, follow: skill % 2 == 0);
        foreach (var skill in (ushort[])[SkillDef.PLASMA_STORM, SkillDef.CHAIN_LIGHTNING, SkillDef.PARTY_HEALING])
            game.Receive(PacketCode.CHAIN_EFFECT, packet => packet.AddUInt32(caster.ID).AddUInt16(skill).AddUInt32(caster.ID).AddUInt32(target.ID));
        for (ushort attack = 0; attack < 20; attack++) SpecialSkillManager.ProcessSkill(target, attack);
        game.Step(0.1);

        // Each of the three chains has a main bolt and a fork, which share a target.
        Assert.Equal(6, Game.Root.All<LighteningScript>().Count(bolt => bolt.IsOn && bolt.Target == target.RootBone));
        game.Step(3.5);
        Assert.Empty(Shown(before).Concat(game.MissingAssets));
    }

    [Theory, InlineData(SkillDef.FIRE_BALL), InlineData(SkillDef.EVIL_SPIRIT), InlineData(SkillDef.TWISTING_SLASH), InlineData(SkillDef.RAGEFUL_BLOW)]
    [InlineData(SkillDef.DRAIN_LIFE), InlineData(SkillDef.CHAIN_LIGHTNING), InlineData(SkillDef.POLLUTION), InlineData(SkillDef.TRIPLE_SHOT)]
    [InlineData(SkillDef.METEOR_STRIKE)]
    public void Flying_effects_allocate_no_memory(ushort skill)
    {
        using var game = TestGame.InTown();
        var stage = new SkillStage(game);
        var bytes = 0L;
        // The first rounds fill caches and pools. Only the last one counts.
        for (var round = 0; round < 3; round++)
        {
            stage.Cast(skill);
            Await(game, skill);
            // The variable first holds the thread's counter and then the difference. The frames
            // run through the static Game.Step, not through game.Step, so what the test's own
            // wrapper does is not measured. Ten steps of 0.005 seconds cover 0.05 seconds of
            // flight.
            bytes = GC.GetAllocatedBytesForCurrentThread();
            for (var frame = 0; frame < 10; frame++) Game.Step(0.005);
            bytes = GC.GetAllocatedBytesForCurrentThread() - bytes;
            game.Step(3);
        }
        Assert.Equal(0, bytes);
    }

    [Theory]
    [InlineData(40, true)]
    [InlineData(0, false)]
    public void A_raven_attacks_until_its_durability_is_used_up(ushort durability, bool pecks)
    {
        using var game = TestGame.InTown(CharacterClass.DarkLord);
        GoToEmptyField(game);
        var person = game.Player.Person!;
        game.Player.Bags.Replace(Spot.Worn(EquipmentType.WEAPON_02), new Thing(Item.Raven) { Durability = (durability, 40) });
        game.Realm.World.Spawn(0, person.Map, person.Place + new Vector2(2, 0), level: 50).IsControlled = true;
        game.Step(1.5);
        game.Attack();
        var hasPecked = false;
        // One frame with a peck makes the flag true for good. In the case without durability, none
        // may appear in any of the 180 frames.
        for (var frame = 0; frame < 180; frame++)
        {
            game.Step();
            hasPecked |= Game.Root.All<ParticleHoming>().Any();
        }
        Assert.Equal(pecks, hasPecked);
    }

    [Fact]
    public void A_raven_attacks_its_masters_target_and_follows_its_master()
    {
        using var game = TestGame.InTown(CharacterClass.DarkLord);
        GoToEmptyField(game);
        var person = game.Player.Person!;
        game.Player.Bags.Replace(Spot.Worn(EquipmentType.WEAPON_02), new Thing(Item.Raven));
        game.Realm.World.Spawn(0, person.Map, person.Place + new Vector2(2, 0), level: 50).IsControlled = true;
        game.Step(1.5);
        var prey = game.Attack();
        game.WaitUntil(() => Game.Root.All<ParticleHoming>().Exists(peck => peck.Target == prey.RootBone), 10);

        var raven = Game.Root.GetBelow<DarkRaven>()!.Node;
        // The raven is put 15 units away and gets a single frame, so it has to jump back to its
        // master instead of flying.
        raven.Position += Vector3.UnitX * 15;
        game.Step();
        Assert.InRange(WorldData.Distance2(raven.Position, ViewportManager.Me!.Position), 0, 3);
        for (var frame = 0; frame < 300; frame++)
        {
            // For directions of length one, a dot product of 0.8 means a turn of about 37 degrees.
            var heading = raven.Forward;
            game.Step();
            Assert.True(Vector3.Dot(heading, raven.Forward) > 0.8f, "The raven turns too far in one frame.");
        }
        Assert.Empty(game.MissingAssets);
    }

    [Fact]
    public void The_reaper_follows_a_slower_owner_without_stopping()
    {
        using var game = TestGame.InTown();
        var me = ViewportManager.Me!;
        game.Command($"buff {Buffs.REAPER}").Step(4);
        var reaper = me.Reaper!.Node;
        var states = new HashSet<int>();
        // Just beyond its maximum distance, the reaper might stop again after each step.
        reaper.Position = me.Position - Vector3.UnitX * (me.Reaper.MaxDistance + 0.05f);
        Channels.TerrainClick.Invoke(me.Position + Vector3.UnitX * 6);
        game.Step(0.5);
        // The set keeps each state that occurs, so a single frame of standing still adds a second
        // entry and fails the comparison below.
        for (var frame = 0; frame < 30; frame++)
        {
            game.Step();
            states.Add(reaper.Get<Animator>()!.State);
        }
        Assert.Equal([AnimationState.HashOf("Walk")], states);

        game.WaitUntil(() => reaper.Get<Animator>()!.State == AnimationState.HashOf("Idle01"), 6);
    }

    [Fact]
    public void The_reaper_appears_with_its_buff_attacks_and_disappears()
    {
        using var game = TestGame.InTown(CharacterClass.Summoner);
        game.Command("hero");
        GoToEmptyField(game);
        var person = game.Player.Person!;
        var me = ViewportManager.Me!;
        game.Realm.World.Spawn(0, person.Map, person.Place + new Vector2(3, 0), level: 900).IsControlled = true;
        game.Step(1.5);
        game.Attack(SkillDef.DARKNESS);
        game.WaitUntil(() => me.Reaper is not null, 5);
        // The node is kept in a variable because me.Reaper becomes null while the node is still
        // active and playing.
        var reaper = me.Reaper!.Node;
        game.Step(3);

        game.Attack(SkillDef.DEATHSIDE);
        game.WaitUntil(() => Enumerable.Range(1, 3).Any(strike => reaper.Get<Animator>()!.State == AnimationState.HashOf($"Attack0{strike}")), 5);
        game.Realm.World.Dispel(person, Buffs.REAPER);
        game.Step(1);
        Assert.Null(me.Reaper);
        // The reaper is still playing its last animation.
        Assert.True(reaper.Active);
        game.Step(1.5);
        Assert.False(reaper.Active);
        Assert.Empty(game.MissingAssets);
    }
}
