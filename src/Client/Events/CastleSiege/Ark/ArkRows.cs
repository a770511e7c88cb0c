/*
 * Builds the tiles and upgrade rows of the structure tabs from records that hold data out of
 * packets. A structure's tile keeps its record, so that later answers can find the tile by
 * identity and change its state icon in place. An upgrade's row is fixed once it is built and
 * changes only when its list is filled again.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Events;

/// <summary>A gate, statue or tower in the list of its tab.</summary>
public sealed record ArkGateStatueData(byte GroupId, byte Id, byte State, ushort MonsterId)
{
    /// <summary>
    /// Leaves out State, which the record's own equality would include, so a structure still
    /// matches its tile after its state has changed.
    /// </summary>
    public bool Is(ArkGateStatueData other) => (GroupId, Id) == (other.GroupId, other.Id);
}

/// <summary>The tile of a structure, with an icon for its state.</summary>
public sealed class UiArkGateStatue : Tile
{
    public const byte RUINED = 0, DAMAGED = 1, WHOLE = 2;

    /// <summary>
    /// Indexed by state, so the order must follow RUINED, DAMAGED, WHOLE.
    /// </summary>
    static readonly (Icon Icon, Color Color)[] s_states = [(Icon.Close, Theme.Bad), (Icon.Hammer, Theme.Amber), (Icon.Check, Theme.Good)];

    readonly Picture _icon = new();
    readonly Stack _shade;
    readonly Glyph _iconState = new(Icon.None, 15);

    public UiArkGateStatue(ArkGateStatueData data)
    {
        Data = data;
        Padding = 3;
        _shade = Add(new Stack { Place = Place.Fill(3), Children = [_icon] });
        Add(new Plate { Size = (24, 24), Fill = Theme.Well, Corner = 3, Place = Place.On(Corner.BottomRight), TakesPointer = false, Children = [_iconState] });
        _icon.SetMonsterIcon(data.MonsterId);
        SetStateIcon(data.State);
    }

    public ArkGateStatueData Data { get; }

    /// <summary>
    /// Changes only the picture. Data.State keeps the value that came with the list.
    /// </summary>
    public void SetStateIcon(byte state)
    {
        _shade.Alpha = state == RUINED ? 0.5f : 1;
        // A state of 3 or more keeps the previous icon, but the line above has already set full
        // opacity.
        if (state < s_states.Length) (_iconState.Icon, _iconState.Color) = s_states[state];
    }
}

/// <summary>An upgrade in the list of a structure.</summary>
/// <param name="Interactable">One of the states of <see cref="ArkButton"/>.</param>
public sealed record ArkUpgradeData(byte Id, string Name, string Description, byte CurrentLevel, byte MaxLevel, byte FillValue, byte Interactable)
{
    /// <summary>
    /// C# evaluates arguments in the order written, so this order is the packet's layout and must
    /// stay, even though named arguments could be rearranged.
    /// </summary>
    public static ArkUpgradeData Read(InPacket packet) =>
        new(packet.GetUInt8(), Name: packet.GetString(), Description: packet.GetString(), CurrentLevel: packet.GetUInt8(),
            MaxLevel: packet.GetUInt8(), FillValue: packet.GetUInt8(), Interactable: packet.GetUInt8());
}

/// <summary>The row of an upgrade, with its progress and its button.</summary>
public sealed class UiArkUpgradeItem : Tile
{
    public UiArkUpgradeItem(ArkUpgradeData data, Action chosen)
    {
        var icon = new Slot(48) { IsSkill = true, BlocksPointer = false };
        var progress = new Progress(NameOf(data.Name, data.CurrentLevel, data.MaxLevel), 12) { Grow = 1 };
        var button = new Button(Icon.ArrowUp, T("Upgrade")) { Clicked = chosen };
        icon.Art.SetUpgradeIcon(data.Id);
        progress.Show(data.FillValue, 100).Line.Value = data.Description;
        progress.Line.Title.Look = Look.Value;
        Add(new Row { Gap = Theme.WideGap, Children = [icon, progress, button] });
        // Applies to the button alone, so the level and progress stay readable when the upgrade is
        // unavailable.
        ArkButton.ApplyState(button, data.Interactable);
    }

    /// <summary>
    /// Level 2 of 5 gives "Name [2 / 5]". UiArkUpgrade compares these strings to notice another
    /// upgrade or level.
    /// </summary>
    public static string NameOf(string name, byte level, byte most) => $"{name} [{level} / {most}]";
}
