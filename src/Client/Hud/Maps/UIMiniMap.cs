/*
 * Draws the minimap's frame above a footer that stays visible, and keeps both up to date from
 * packets and manager events. UpdateWorld asks the picture to load an image when the display map
 * changes, and passes it ShowFrame, which decides from two things whether the frame is visible:
 * the collapse flag and whether there is a sprite. A click on the footer flips the flag and runs
 * the same check. The footer's title is joined from a channel name and a map name that arrive
 * separately.
 */
using Talveria.Client.Items;
using Talveria.Client.Map;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Hud;

/// <summary>
/// The minimap, with the map's name and the character's coordinates in a footer. The wheel zooms, a click opens the world map, and a click on
/// the footer collapses the minimap.
/// </summary>
sealed class UIMiniMap : Panel
{
    [InGameplayScene(Dock.Map, HudOrder.Map)] static UIMiniMap Part() => new();

    MiniMapPicture _map = null!;
    Stack _frame = null!;
    Foot _foot = null!;
    Label _serverName = null!, _coordinates = null!, _mapTierText = null!;
    /// <summary>
    /// Both are kept because BuildName needs the pair, while each handler receives only one of
    /// them.
    /// </summary>
    string _channelName = "", _mapName = "";

    /// <summary>The map whose image is shown, as numbered by <see cref="WorldManager.GetDisplayWorld"/>; -1 before the first.</summary>
    int _picture = -1;

    /// <summary>
    /// Outlives map changes: a collapsed minimap stays collapsed when the next image is loaded.
    /// </summary>
    bool _isCollapsed;

    protected override Element Layout() => new Plate
    {
        Width = 240,
        Fill = Theme.Ink,
        Border = Theme.Line,
        Corner = Theme.WindowCorner,
        Shadow = Shadow.Medium,
        Children =
        [
            new Column
            {
                Padding = 1,
                Children =
                [
                    _frame = new Stack
                    {
                        Height = 239,
                        Visible = false,
                        Children =
                        [
                            _map = new MiniMapPicture
                            {
                                Place = Place.Fill(), With = [new UIToolTip(T("White: other players<br>Blue: your party<br>Red: beasts"))],
                            },
                            // The map has its own layer, so the text needs one too, to be drawn on top.
                            _mapTierText = new Label
                            {
                                Place = Place.At(12, 9), Look = Look.Value.OnScene.In(ItemColorType.GetColor(ItemColorType.EXCELLENT)), OwnLayer = true,
                            },
                        ],
                    },
                    _foot = new Foot
                    {
                        Clicked = OnClickDisplay,
                        Children =
                        [
                            new Row
                            {
                                Padding = (12, 0),
                                Gap = 12,
                                Children =
                                [
                                    _serverName = new Label { Look = Look.Value, Lines = 1, Grow = 1 },
                                    _coordinates = new Label { Look = Look.Quiet, Lines = 1 },
                                ],
                            },
                        ],
                    },
                ],
            },
        ],
    };

    protected override void OnCreate()
    {
        On(PacketCode.MAP_TIER, packet => ShowTier(packet.GetUInt8()));
        On(PacketCode.CHANNEL_INFO, packet =>
        {
            _channelName = packet.GetString();
            BuildName();
        });
        Listen(WorldManager.OnMapName, name =>
        {
            _mapName = name;
            BuildName();
        });
        // Rounding down gives the cell that holds the character: an X of 112.9 is shown as 112.
        Listen(WorldManager.OnUpdateCoordinate, place => _coordinates.Text = $"{MathF.Floor(place.X)}, {MathF.Floor(place.Y)}");
        Listen(WorldManager.OnLoadMapFinished, _ => UpdateWorld());
        // The tier of the old map must not stay on the new one, so it is cleared until a MAP_TIER
        // packet sets it. A tier handled before this event is lost.
        Listen(UserManager.OnChangeMap, _ => ShowTier(0));
        // Covers a map that finished loading before this panel began to listen.
        UpdateWorld();
    }

    /// <summary>
    /// With the channel "2" and the map "Harbour", the footer reads "2 - Harbour". Until a channel
    /// name arrives, it is the map name alone.
    /// </summary>
    void BuildName() => _serverName.Text = _channelName == "" ? _mapName : $"{_channelName} - {_mapName}";

    void ShowTier(byte tier) => _mapTierText.Caption = tier == 0 ? default : T(2399, "Tier {0}", tier);

    /// <summary>Shows the image of the current map. If a map has none, only the footer is visible.</summary>
    void UpdateWorld()
    {
        // Maps that share a display number keep the image already requested. Without a current
        // map, nothing changes.
        if (WorldManager.World == WorldManager.NONE || _picture == WorldManager.GetDisplayWorld()) return;
        _picture = WorldManager.GetDisplayWorld();
        _map.LoadMap(_picture, ShowFrame);
    }

    void OnClickDisplay()
    {
        _isCollapsed = !_isCollapsed;
        ShowFrame();
    }

    /// <summary>
    /// A click while there is no sprite still flips the flag, but the frame stays hidden until an
    /// image exists.
    /// </summary>
    void ShowFrame() => _frame.Visible = !_isCollapsed && _map.Sprite is not null;

    /// <summary>The footer, which is also a button.</summary>
    sealed class Foot : Control, IPointerClick
    {
        public Foot() => Height = 35;

        public required Action Clicked { get; init; }

        void IPointerClick.OnPointerClick(PointerEvent e)
        {
            if (e.Button == MouseButton.Left) Clicked();
        }

        protected override void Draw(Painter painter)
        {
            // The corner radius is one less than the window's, because the column's padding of 1
            // insets the footer by that much.
            painter.Fill(Box, Color.Mix(Theme.InkHigh, Theme.SlateHigh, Hover), Color.Mix(Theme.Ink, Theme.SlateLow, Hover), Theme.WindowCorner - 1);
            painter.LineAcross(Box.Left, Box.Right, Box.Top, Theme.Void.Fade(.8f));
        }
    }

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        driver.Warp(GameDriver.HUNTING_GROUND, 112, 124);
        return driver.Locate<UIMiniMap>();
    }
}
