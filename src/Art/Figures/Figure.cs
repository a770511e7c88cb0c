using System.Text.Json.Nodes;
using Talveria.Art.Models;
using Talveria.Art.Places;

namespace Talveria.Art.Figures;

/// <summary>Writes a figure as the game asks for it: a template under its name, its model, and the states of its clips.</summary>
static class Figure
{
    public static void Write(Bundle bundle, string name, Model model, string? states, params IEnumerable<JsonObject> components)
    {
        bundle.Add($"{name}.json", Describe(name, components));
        bundle.Add($"{name}.glb", ModelFile.Write(model));
        if (states is not null)
            bundle.Add($"{name}.states.tsv", states);
    }

    /// <summary>A template that shows a model and carries what else the game looks for on it.</summary>
    public static string Describe(string model, params IEnumerable<JsonObject> components) =>
        Template.Text(Template.Node(model, [Template.Model(model), .. components]));
}
