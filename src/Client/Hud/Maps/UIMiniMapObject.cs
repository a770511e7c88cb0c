using System.Numerics;
using Talveria.Client.Map;
using Talveria.Client.Social;

namespace Talveria.Client.Hud;

/// <summary>The kinds of markers. Each kind is added and removed separately.</summary>
public enum MarkerType : byte { Gate = 1, Spot, Party, Data, Mining, Quest }

/// <summary>The look of a marker. Without an icon, it is a lozenge.</summary>
public readonly record struct MarkerLook(Icon Icon, Color Color, float Size = 21)
{
    public static readonly MarkerLook
        Party = new(Icon.None, Theme.Option, 12), Monster = new(Icon.None, Theme.Threat, 10), Gate = new(Icon.Gate, Theme.Bone),
        Quest = new(Icon.Exclamation, Theme.Amber), Hunting = new(Icon.Daggers, Theme.MonsterName), Mine = new(Icon.Pickaxe, Theme.Bone),
        Boss = new(Icon.HornedSkull, Theme.Threat), Merchant = new(Icon.Purse, Theme.Gold, 18), Npc = new(Icon.Person, Theme.Bone, 15),
        Obelisk = new(Icon.Castle, Theme.Teal);

    /// <summary>The look of each type of spot, in the same order as the names in <see cref="UIWorldSpot"/>.</summary>
    static readonly MarkerLook[] s_spots = [Gate, Hunting, Merchant, Boss, Mine, new(Icon.Flag, Theme.Teal), new(Icon.Star, Theme.Gold)];

    /// <summary>The colour of each kind of mining area.</summary>
    static readonly Color[] s_ores = [Theme.Bone, Theme.Bronze, Theme.Silver, Theme.Gold, Theme.Teal];

    public static MarkerLook OfSpot(byte type) => s_spots[type < s_spots.Length ? type : 0];
    public static MarkerLook OfMining(byte kind) => new(Icon.Pickaxe, s_ores[kind < s_ores.Length ? kind : 0], 15);

    public static MarkerLook OfData(byte type) => type switch
    {
        MiniMapData.MERCHANT => Merchant,
        MiniMapData.SMITH => Merchant with { Icon = Icon.Anvil },
        MiniMapData.WAREHOUSE => Merchant with { Icon = Icon.Chest },
        MiniMapData.TRAINER => Merchant with { Icon = Icon.Book },
        MiniMapData.GUILD => Merchant with { Icon = Icon.Pennant },
        MiniMapData.BOSS => Boss,
        MiniMapData.HUNTING => Hunting,
        MiniMapData.OBELISK => Obelisk,
        MiniMapData.PEDESTAL => new(Icon.Flame, Theme.Teal),
        MiniMapData.STATUE => new(Icon.Target, Theme.Threat),
        MiniMapData.GATE => Gate,
        MiniMapData.LEVER => new(Icon.RingedLozenge, Theme.Teal),
        _ => Npc,
    };
}

/// <summary>A marker on the world map, except those of units in view.</summary>
public sealed class UIMiniMapObject(MarkerType type, float x, float y, MarkerLook look)
{
    public MarkerType Type => type;
    public MarkerLook Look => look;

    /// <summary>The label beside the marker.</summary>
    public string Text { get; init; } = "";
    public Caption ToolTip { get; init; }

    /// <summary>The index of the mining area, quest or party member's unit.</summary>
    public uint Index { get; init; }

    /// <summary>The position in cells. A party member's marker follows the member while on this map.</summary>
    public Vector2 Position =>
        type == MarkerType.Party && PartyManager.FindMember(Index) is { } member && member.MapId == WorldManager.World
            ? new(member.X, member.Y) : new(x, y);

    /// <summary>The label's cached layout.</summary>
    public TextBlock? LabelLayout { get; set; }
}
