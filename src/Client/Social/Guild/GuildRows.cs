/*
 * Turns the member and guild lists of the server into rows for the guild window. The two records
 * read one entry each from a packet, and the two row classes draw them. UIGuildMember takes a
 * complete GuildMember in its constructor, while a GuildTile is created empty and filled by Show.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Social;

/// <summary>A member of the player's guild.</summary>
/// <param name="OfflineTime">Seconds since the member went offline.</param>
public sealed record GuildMember(uint Id, string Name, CharacterClassData ClassData, byte Ranking, ushort ChannelId, int OfflineTime)
{
    /// <summary>
    /// The server sends this channel number for a member who is offline.
    /// </summary>
    const ushort NO_CHANNEL = ushort.MaxValue;

    public bool Online => ChannelId != NO_CHANNEL;

    /// <summary>
    /// Arguments are evaluated in the order in which they are written, so this order is the
    /// packet's layout. Moving one would misread those after it.
    /// </summary>
    public static GuildMember Read(InPacket packet) =>
        new(packet.GetUInt32(), packet.GetString(), packet.GetCharacterClass(),
            Ranking: packet.GetUInt8(), ChannelId: packet.GetUInt16(), OfflineTime: packet.GetInt32());
}

/// <summary>An ally or enemy of the player's guild.</summary>
public sealed record RelatedGuild(uint Id, string Name, int Members, Sprite Emblem)
{
    public static RelatedGuild Read(InPacket packet) => new(packet.GetUInt32(), packet.GetString(), packet.GetInt32(), packet.GetEmblem());
}

sealed class UIGuildMember : ListEntry
{
    public UIGuildMember(GuildMember member)
        : base(new Portrait(member.ClassData) { IsOffline = !member.Online }, member.Name, GuildRankingType.GetName(member.Ranking))
    {
        LineIcon = IconOf(member.Ranking);
        if (member.Ranking == GuildRankingType.MASTER) LineColor = Theme.Gold;
        // Comes after the gold of the master, so that an offline master is greyed like other
        // offline members.
        if (!member.Online) Title.Color = LineColor = DatabaseManager.GetColor(ItemColorType.DISABLED);
        var time = MyUtil.SecToStringSimple(member.OfflineTime);
        // Keeps the number and its unit on one line. Below a minute, the text has no number and may wrap.
        if (member.OfflineTime >= MINUTE) time = time.Replace(' ', '\u00A0');
        Right =
        [
            new Label(member.Online ? T(1811, "Online") : Away(time))
            {
                Color = DatabaseManager.GetColor(member.Online ? ItemColorType.EXCELLENT : ItemColorType.DISABLED),
                MaxWidth = 110, Lines = 2, TextAlign = Align.End,
            },
        ];
        // Tells the same time in the format of SecToString, without seconds, since the label
        // beside the name has room for two short lines.
        if (!member.Online) With = [new UIToolTip(Away(MyUtil.SecToString(member.OfflineTime, seconds: false)))];

        static Caption Away(string time) => T(1814, "Away for {0}", time.ToLowerInvariant());
    }

    /// <summary>
    /// Unknown ranks share the single stripe of NORMAL.
    /// </summary>
    public static Icon IconOf(byte ranking) => ranking switch
    {
        GuildRankingType.MASTER => Icon.Crown,
        GuildRankingType.ASSISTANT => Icon.LozengeStripes,
        GuildRankingType.BATTLE_MASTER => Icon.ThreeStripes,
        GuildRankingType.RANGED => Icon.TwoStripes,
        _ => Icon.OneStripe,
    };
}

/// <summary>A list row for a guild, with its emblem, name and number of members.</summary>
public class GuildTile : Tile
{
    readonly Emblem _emblemImage = new();

    /// <summary>
    /// Extra elements go to the right of the names, whose column grows to take the free width.
    /// </summary>
    public GuildTile(params Element[] right)
    {
        Height = 63;
        Padding = (Theme.WideGap, 0);
        Add(new Row { Gap = Theme.WideGap, Children = [_emblemImage, new Column { Grow = 1, Children = [NameText, MembersText] }, .. right] });
    }

    protected Label NameText { get; } = new() { Look = Look.Name, Lines = 1, IsPlainText = true };
    protected Label MembersText { get; } = new() { Look = Look.Quiet, Lines = 1 };

    /// <summary>
    /// Returns the tile itself, so that a row factory can create and fill it in one expression.
    /// </summary>
    public GuildTile Show(Sprite emblem, string name, int members)
    {
        _emblemImage.Sprite = emblem;
        NameText.Text = name;
        // One member needs its own wording; 0 gives "0 members".
        MembersText.Caption = members == 1 ? T("1 member") : T("{0} members", members);
        return this;
    }
}
