using System.Collections;
using System.Reflection;
using Talveria.Client.Ui;

namespace Talveria.Tests.Client;

/// <summary>Checks that a restart of the game resets its static fields.</summary>
public sealed class StaticStateTests
{
    /// <summary>Fields that may change: caches by type, name or colour, buffers with the last text, the last of unique ids, and handlers added by static constructors.</summary>
    static readonly string[] s_ignored =
    [
        "Life.s_steps", "Composite.s_fields", "Element.s_paints", "RCManagerAsync.s_keys", "SkillEffects.s_bundles", "GuildEmblemColor.s_emblems",
        "Node.s_lastId", "Node.s_lastRank", "UIQuestMark.s_count", "Game.s_resets", "Game.<OnQuit>k__BackingField",
        "TextBreaker.s_glyphs", "TextBreaker.s_places", "Markup.s_open",
    ];

    [Fact]
    public void A_restart_resets_all_static_fields_except_caches()
    {
        TestGame.InTown().Dispose();
        // The first snapshot runs the remaining static constructors, which may change other fields.
        TakeSnapshot();
        var before = TakeSnapshot();
        using (var game = TestGame.InTown())
        {
            game.Command("hero");
            foreach (var command in (string[])["event siege", "party", "mail", "loot 5", "pet 6661", "guild"]) game.Command(command);
            foreach (var window in Game.Scene!.All<UIWindow>())
            {
                window.Show();
                game.Step(0.1);
                window.Hide();
            }
            game.Warp(TestGame.HUNTING_GROUND, 68, 130);
        }
        Assert.Empty(TakeSnapshot().Except(before).Select(static field => $"{field.Name}: {field.Value}"));
    }

    static HashSet<(string Name, string Value)> TakeSnapshot() =>
    [
        .. from type in new[] { typeof(Game).Assembly, typeof(OutPacket).Assembly }.SelectMany(static assembly => assembly.GetTypes())
           where !type.ContainsGenericParameters && !type.Name.StartsWith('<')
           from field in type.GetFields(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly)
           let name = $"{type.Name}.{field.Name}"
           where !field.IsLiteral && !field.IsDefined(typeof(ThreadStaticAttribute)) && !s_ignored.Contains(name)
           select (name, Describe(field.GetValue(null))),
    ];

    static string Describe(object? value) => value switch
    {
        null or Component { IsDestroyed: true } or Node { IsDestroyed: true } => "nothing",
        ICollection many => $"{many.Count} things",
        string or ValueType => $"{value}",
        _ => value.GetType().GetProperty("Count")?.GetValue(value) is int count ? $"{count} things" : "something",
    };
}
