using Talveria.Client.Map;

namespace Talveria.Client.Quests;

/// <summary>Where a quest leads, on the picture of the world map.</summary>
public sealed class UIQuestMiniMap : Stack
{
    /// <summary>The picture is turned as the camera sees the world; this turns the mark upright again.</summary>
    const float TURN = -45;

    readonly Label _nameText = new() { Look = Look.Value.OnScene, Lines = 1, Place = Place.On(Corner.Bottom) };
    float _x, _y;

    public UIQuestMiniMap()
    {
        (Size, Turn, BlocksPointer) = ((240, 66), TURN, false);
        Add(new Glyph(Icon.Exclamation, 30) { Color = Theme.Void });
        Add(new Glyph(Icon.Exclamation) { Color = Theme.Amber });
        Add(_nameText);
    }

    public UIQuestMiniMap Parse(InPacket packet)
    {
        (Node.Name, _nameText.Text, _x, _y) = ($"Quest{packet.GetUInt32()}", packet.GetString(), packet.GetFloat(), packet.GetFloat());
        return this;
    }

    /// <param name="mapRect">The picture that it stands in.</param>
    public void UpdatePosition(Element? mapRect)
    {
        if (mapRect?.Extent is not { } size || !float.IsFinite(_x + _y)) return;
        Place = Place.On(Corner.Centre) with { Position = new((_x / MapEditor.MAP_SIZE - .5f) * size.X, (.5f - _y / MapEditor.MAP_SIZE) * size.Y) };
    }
}
