using Talveria.Client.Map;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Hud;

/// <summary>
/// A label for a spot on an image of the whole map that isn't rotated. Only the gallery uses it: the world map shows the same text in a tooltip.
/// </summary>
sealed class UIWorldSpot : Label
{
    // Only the first three texts have ids, because those after 1000 belong to event announcements.
    static readonly Caption[] s_kinds =
        [T(998, "Gate"), T(999, "Good hunting"), T(1000, "Merchant"), T("Boss"), T("Mining"), T("Event"), T("Place of interest")];

    public static string Describe(WorldSpot spot) => $"{MathF.Floor(spot.X)} / {MathF.Floor(spot.Y)} - {s_kinds[Math.Min(spot.Type, s_kinds.Length - 1)]}";

    public UIWorldSpot SetData(WorldSpot spot, Element parent)
    {
        Text = Describe(spot);
        Look = Look.Value.OnScene;
        Place = Place.On(Corner.BottomLeft, parent.Width * spot.X / MapEditor.MAP_SIZE, parent.Height * spot.Y / MapEditor.MAP_SIZE);
        return parent.Add(this);
    }

    [Gallery]
    static Plate Sample()
    {
        var map = new Plate { Size = (360, 360), Fill = Theme.Well };
        new UIWorldSpot().SetData(new(64.5f, 128, 1), map);
        return map;
    }
}
