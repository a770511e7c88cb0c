using System.Numerics;
using Talveria.Art.Models;

namespace Talveria.Art.Figures;

/// <summary>Creates variants of monsters for ids without a row in Bestiary.txt. Model, size and colours depend only on the id.</summary>
public static class CreatureVariants
{
    // Main colours that contrast with ground and grass, each with an accent.
    static readonly (string Main, string Accent)[] s_mainColors =
    [
        ("#5b4a86", "#f0b04a"), ("#a8443c", "#f2d8a8"), ("#2f5f7c", "#ef7d5a"), ("#8a4a6a", "#9fe4d8"), ("#3c3f58", "#e2573c"), ("#b5683a", "#3f6f8a"),
        ("#dcc8a4", "#7d3f78"), ("#4a6f9c", "#f6e3a0"), ("#6a3a3f", "#8fd0e0"), ("#c98a3c", "#5a3048"),
    ];

    // These roles keep their colours.
    static readonly string[] s_kept = ["eye", "pupil", "tooth", "mouth", "sand", "belly", "skin"];

    // The warden is a boss.
    static readonly string[] s_families = [.. Creatures.Monsters.Keys.Where(name => name != "warden")];

    public static Creature Invent(int id)
    {
        var random = new Random(id * 7919 + 17);
        // Ids cycle through the models, but skip three after every ten ids, so that the order doesn't repeat.
        var family = s_families[(id + id / 10 * 3) % s_families.Length];
        var (main, accent) = s_mainColors[random.Next(s_mainColors.Length)];
        var roles = Creatures.Monsters[family].Colors.Keys.Where(role => !s_kept.Contains(role)).ToArray();
        var colors = new Dictionary<string, string>();
        for (var i = 0; i < roles.Length; i++)
        {
            // Roles alternate between the main colour and the accent. From the third on they keep their brightness.
            var own = Palette.Linear(Creatures.Monsters[family].Colors[roles[i]]);
            var color = Palette.Linear(i % 2 == 0 ? main : accent);
            colors[roles[i]] = roles[i] == "glow" ? accent : Palette.Hex(i < 2 ? color : WithBrightness(color, Brightness(own)));
        }
        return new Creature(id, $"{family} {id}", "beast", family, .75f + .6f * random.NextSingle(), colors);
    }

    static float Brightness(Vector3 color) => Vector3.Dot(color, new Vector3(.21f, .72f, .07f));

    static Vector3 WithBrightness(Vector3 color, float brightness) =>
        Vector3.Min(color * (brightness / MathF.Max(.01f, Brightness(color))), new Vector3(.8f));
}
