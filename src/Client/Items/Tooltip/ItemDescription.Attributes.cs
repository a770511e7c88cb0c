/*
 * Writes the attribute sections of the tooltip: plain lists, upgrade candidates, attribute groups
 * and gem sockets. The sections append to the shared lines, so the order of calls is the order on
 * screen. Fixed values and ranges both end in WriteAttribute, which takes a minimum and a maximum
 * and leaves the wording to ItemToolTipManager. Upgrade candidates appear only if
 * data.AddPossibleOptions is set.
 */
using static Talveria.Client.Items.ItemColorType;

namespace Talveria.Client.Items;

// The attributes of an item, those that it may get, and those of its gems.
partial class ItemDescription
{
    /// <summary>The number of gem socket colours, which are numbered from 0.</summary>
    public const int GEM_COLORS = 4;

    /// <summary>The id of the text for an empty gem socket of the first colour. The other colours follow.</summary>
    public const int EMPTY_GEM_SOCKET = 1206;

    void WriteAttributeLists()
    {
        WriteAttributes(item.StatAttributes);
        WriteAttributes(item.QualityAttributes);
        if (data.AddPossibleOptions && item.UpgradeQualityAttributes.Count > 0)
        {
            lines.Heading(HowMany(item.UpgradeQualityAttributesMin, item.UpgradeQualityAttributesMax), item.UpgradeQualityAttributesColorId).Blank();
            foreach (var (id, min, max, type, color) in item.UpgradeQualityAttributes) WriteAttribute(id, min, max, type, color);
        }
        WriteAttributes(item.RandomAttributes);
        // The colour of a gem attribute depends on its gem, so it is set in copies; the item's own
        // list stays as it is.
        WriteAttributes([.. item.GemAttributes.Select(attribute => attribute with { ColorId = item.GetGemColorId(attribute) })]);
        WriteRandomGemAttributes();
    }

    void WriteAttributes(IReadOnlyList<ItemStatAttributeData> attributes)
    {
        if (attributes.Count > 0) lines.Separate();
        foreach (var (id, value, type, color) in attributes) WriteAttribute(id, value, value, type, color);
    }

    /// <summary>
    /// A fixed value comes in as equal ends, for example 5 and 5.
    /// </summary>
    void WriteAttribute(uint id, int min, int max, byte type, int color) =>
        Continue(ItemToolTipManager.BuildAttribute(id, min, max, type), color);

    void WriteRandomGemAttributes()
    {
        var groups = item.RandomGemAttributes;
        if (groups.Count == 0) return;
        // A single group gets no number. With two, the headings "Group 1" and "Group 2" follow
        // this one.
        lines.Heading(groups.Count == 1 ? T(3038, "Gem options") : T(3036, "One of these groups of options"));
        foreach (var (index, group) in groups.Index())
        {
            if (groups.Count > 1) lines.Heading(T(3037, "Group {0}", index + 1));
            WriteAttributes(group);
        }
    }

    void WriteUpgradeAttributes()
    {
        // The highest id means that the item has no upgrade group.
        if (item.UpgradeAttributeId == uint.MaxValue || !data.AddPossibleOptions) return;
        var color = item.UpgradeAttributeColorId;
        lines.Heading(Text(LanguageFile.ItemAttributesGroup, (int)item.UpgradeAttributeId), color);
        lines.Line(HowMany(item.UpgradeAttributesMin, item.UpgradeAttributesMax), color).Blank();
        // The colour of the single entry is dropped in favour of the group's.
        foreach (var (id, min, max, type, _) in item.UpgradeAttributes) WriteAttribute(id, min, max, type, color);
    }

    static Caption HowMany(int least, int most)
    {
        // Servers can replace these texts by others that contain both numbers.
        if (least != most) return T(2759, "{0} to {1} of these qualities", least, most);
        // With equal numbers, 1 and 1 give the singular text, 3 and 3 give "3 of these qualities".
        return least == 1 ? T(2760, "One of these qualities", least, most) : T(2761, "{0} of these qualities", least, most);
    }

    void WriteAttributeGroups()
    {
        foreach (var group in item.Attributes)
        {
            lines.Heading(Text(LanguageFile.ItemAttributesGroup, (int)group.Id), group.ColorId);
            // An inactive group keeps its own colour in the heading; only its attributes get the
            // disabled one.
            var color = group.IsActive ? group.ColorId : DISABLED;
            foreach (var (id, value, type) in group.Attributes) WriteAttribute(id, value, value, type, color);
        }
    }

    void WriteGemSockets()
    {
        if (item.GemSockets.Count == 0) return;
        // The blank line is added even if no socket has a text.
        var group = lines.Separate().BeginGroup();
        group.HasBegun = true;
        // An empty socket of colour 2 gets the text 1206 + 2 = 1208. Without a gem, colours from 4
        // up are left out.
        foreach (var (color, gem, isAvailable) in item.GemSockets)
            if (gem is not null) group.Line(ItemToolTipManager.BuildGemSocketAttributes(gem, color, isAvailable));
            else if (color < GEM_COLORS) AddToolTip(group, EMPTY_GEM_SOCKET + color, DISABLED);
    }
}
