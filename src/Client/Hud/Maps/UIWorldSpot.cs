using Talveria.Client.Map;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Hud;

/// <summary>Names a marked place on a picture of the whole map that is not turned.</summary>
sealed class UIWorldSpot : Label
{
    static readonly TextRange s_kinds = new(998, "Gate", "Good hunting", "Merchant", "Boss", "Mine", "Event", "Place of interest");

    public static string Describe(WorldSpot spot) => $"{MathF.Floor(spot.X)} / {MathF.Floor(spot.Y)} - {s_kinds[spot.Type]}";

    public UIWorldSpot SetData(WorldSpot spot, Element parent)
    {
        (Text, Look) = (Describe(spot), Look.Value.OnScene);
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
