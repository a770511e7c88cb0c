using Talveria.Client.Startup;

namespace Talveria.Tests.Client;

public sealed class ScreenShotTests
{
    [Theory]
    [InlineData("Sword", false, "Item_0_3")]
    [InlineData("Sword", true, "Sword")]
    [InlineData("Helm_Female_2", false, "Item_7_2")]
    [InlineData("Boot_Male_5", false, "Item_11_5")]
    [InlineData("Cap", false, "Cap")]
    [InlineData("Late", false, "Late")]
    public void Screenshots_are_named_after_the_item_of_the_model(string model, bool isMonster, string name)
    {
        using var disk = new TestDisk();
        var folder = Directory.CreateDirectory(Path.Combine(disk.Path, "Database")).FullName;
        // Models of items in this list are named by piece and gender, regardless of Item.txt.
        File.WriteAllText(Path.Combine(folder, "ItemNewModel.txt"), "7\t2\t0\n11\t5\t1\n");
        // The reading ends at the first damaged line, here the duplicate "Twice". So "Late" stays unknown.
        File.WriteAllText(Path.Combine(folder, "Item.txt"), "# group\n0\t3\tSword\r\n7\t2\tCap\n11\t5\tShoe\n0\t3\tTwice\n1\t1\tLate\n");
        var tool = new ScreenShot(new()) { Monster = isMonster };
        Game.Root.Add(new Node("tool", tool));
        Assert.Equal(name, tool.GetName(model));
    }
}
