using Talveria.Client.Combat;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Tests.Client;

/// <summary>Checks for memory leaks during a long auto hunt, while windows are opened and closed.</summary>
public sealed class LongHuntTests
{
    const int HOURS = 8, SECONDS_OPEN = 3, SECONDS_CLOSED = 17;

    /// <summary>By this hour every page exists, and the chat and the logs are full.</summary>
    const int SETTLED_HOUR = 2;

    [Fact, Long]
    public void Eight_hours_of_auto_hunt_leak_no_memory()
    {
        using var game = TestGame.InTown(CharacterClass.DarkKnight);
        game.Command("level 20").Warp(TestGame.HUNTING_GROUND, 70, 129);
        game.Player.Purse.Give(10_000_000);
        AutoAttack.Skill[0] = SkillManager.GetSkillBind(0);
        game.Click("UIAutoAttackButton");
        var tiles = MenuTile.All.Where(static tile => tile.Node.GetAbove<UIWindow>() is not null).OrderBy(static tile => tile.Entry.Name).ToArray();
        var hours = new List<(long Bytes, int Elements)>();
        var visits = 0;

        for (var hour = 1; hour <= HOURS; hour++)
        {
            var attacks = 0;
            for (var second = 0; second < 3600; second += SECONDS_OPEN + SECONDS_CLOSED)
            {
                Visit(game, tiles[visits++ % tiles.Length]);
                game.Step(SECONDS_CLOSED);
                attacks += game.CountSent(PacketCode.ATTACK);
                // The test's own records must not count as the game's memory.
                game.Sent.Clear();
                game.SentCSS.Clear();
                game.PopUps.Clear();
            }
            Assert.True(AutoAttack.IsAutoAttack && attacks > 360, $"Auto hunt has stopped, or made only {attacks} attacks, in hour {hour}.");
            hours.Add((GC.GetTotalMemory(forceFullCollection: true), Game.Root.All<Element>().Count()));
        }
        var settled = hours[SETTLED_HOUR - 1];
        var last = hours[^1];
        Assert.True(last.Bytes - settled.Bytes < 2_000_000 && last.Elements - settled.Elements < 500,
            $"Bytes and elements after each hour: {string.Join(", ", hours)}");
    }

    /// <summary>Opens a window, selects each of its tabs and closes it.</summary>
    static void Visit(TestGame game, MenuTile tile)
    {
        var window = tile.Node.GetAbove<UIWindow>()!;
        tile.Open();
        game.Step(SECONDS_OPEN / 2.0);
        Tab[] tabs = [.. window.Node.All<Tab>().Where(static tab => tab.IsOn)];
        foreach (var tab in tabs)
        {
            if (!tab.IsDestroyed) tab.Value = true;
            game.Step(SECONDS_OPEN / 2.0 / tabs.Length);
        }
        if (tabs is []) game.Step(SECONDS_OPEN / 2.0);
        window.Hide();
    }
}
