using SharpGLTF.Schema2;
using Talveria.Art.Figures;
using Talveria.Art.Models;

namespace Talveria.Tests.Art;

public class ModelTests
{
    [Theory]
    [InlineData("head b6 .3 .4 .3 0 0 0 skin", "before the first name")]
    [InlineData("# a\nhead b6 .3 x .3 0 0 0 skin", "line 2")]
    [InlineData("# a\nhead plate .3 1 .3 0 0 0 skin", "outline")]
    [InlineData("# a\nhead box .3 1 .3 0 0 0 skin q=3", "unknown option q=3")]
    [InlineData("# a\n# a", "line 2")]
    public void A_fault_in_a_recipe_is_named_with_its_line(string text, string reason) =>
        Assert.Contains(reason, Assert.Throws<FormatException>(() => RecipeReader.Read(text, "test")).Message);

    [Fact]
    public void A_model_is_the_same_each_time_and_opens_as_gltf()
    {
        var hound = Creature.All.First(creature => creature.Model == "hound");
        var file = ModelFile.Write(Creatures.Build(hound));
        Assert.Equal(file, ModelFile.Write(Creatures.Build(hound)));

        var model = ModelRoot.ParseGLB(file);
        Assert.Equal(["idle", "walk", "attack", "hit", "die"], model.LogicalAnimations.Select(clip => clip.Name));
        Assert.Equal(284, model.LogicalMeshes.Single().Primitives.Sum(part => part.GetTriangleIndices().Count()));
    }
}
