using System.Text.Json.Nodes;
using Talveria.Art.Models;
using Talveria.Art.Places;

namespace Talveria.Art.Figures;

/// <summary>Adds the files of a model to a bundle: its template, its mesh and its animation states.</summary>
static class Figure
{
    public static void Write(Bundle bundle, string name, Model model, string? states, params IEnumerable<JsonObject> components)
    {
        bundle.Add($"{name}.json", Describe(name, components));
        bundle.Add($"{name}.glb", ModelFile.Write(model));
        if (states is not null)
            bundle.Add($"{name}.states.tsv", states);
    }

    /// <summary>The text of a template with a model and further components.</summary>
    public static string Describe(string model, params IEnumerable<JsonObject> components) =>
        Template.Text(Template.Node(model, [Template.Model(model), .. components]));
}
