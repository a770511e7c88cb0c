using static Talveria.Client.Items.ItemColorType;

namespace Talveria.Client.Items;

// Numbered attributes: those it has, those it may get, and those of its gems.
partial class ItemDescription
{
    public const int EMPTY_GEM_SOCKET = 1206, GEM_COLORS = 4;

    void WriteAttributeLists()
    {
        WriteAttributes(item.StatAttributes);
        WriteAttributes(item.QualityAttributes);
        if (data.AddChances && item.UpgradeQualityAttributes.Count > 0)
        {
            lines.Heading(HowMany(item.UpgradeQualityAttributesMin, item.UpgradeQualityAttributesMax), item.UpgradeQualityAttributesColorId).Blank();
            foreach (var one in item.UpgradeQualityAttributes) WriteAttribute(one.Id, one.MinValue, one.MaxValue, one.Type, one.ColorId);
        }
        WriteAttributes(item.RandomAttributes);
        WriteAttributes([.. item.GemAttributes.Select(one => one with { ColorId = item.GetGemColorId(one) })]);
        WriteRandomGemAttributes();
    }

    void WriteAttributes(IReadOnlyList<ItemStatAttributeData> attributes)
    {
        if (attributes.Count > 0) lines.Separate();
        foreach (var one in attributes) WriteAttribute(one.Id, one.Value, one.Value, one.Type, one.ColorId);
    }

    void WriteAttribute(uint id, int min, int max, byte type, int color) =>
        Continue(ItemToolTipManager.BuildAttribute(id, min, max, type), color);

    void WriteRandomGemAttributes()
    {
        var groups = item.RandomGemAttributes;
        if (groups.Count == 0) return;
        lines.Heading(groups.Count == 1 ? T(3038, "Gem options") : T(3036, "One of these groups of options"));
        foreach (var (index, group) in groups.Index())
        {
            if (groups.Count > 1) lines.Heading(T(3037, "Group {0}", index + 1));
            WriteAttributes(group);
        }
    }

    void WriteUpgradeAttributes()
    {
        if (item.UpgradeAttributeId == uint.MaxValue || !data.AddChances) return;
        var color = item.UpgradeAttributeColorId;
        lines.Heading(Text(LanguageFile.ItemAttributesGroup, (int)item.UpgradeAttributeId), color);
        lines.Line(HowMany(item.UpgradeAttributesMin, item.UpgradeAttributesMax), color).Blank();
        foreach (var one in item.UpgradeAttributes) WriteAttribute(one.Id, one.MinValue, one.MaxValue, one.Type, color);
    }

    static Caption HowMany(int least, int most) =>
        least != most ? T(2759, "{0} to {1} of these qualities", least, most)
        : least == 1 ? T(2760, "One of these qualities", least, most)
        : T(2761, "{0} of these qualities", least, most);

    void WriteAttributeGroups()
    {
        foreach (var group in item.Attributes)
        {
            lines.Heading(Text(LanguageFile.ItemAttributesGroup, (int)group.Id), group.ColorId);
            foreach (var one in group.Attributes) WriteAttribute(one.Id, one.Value, one.Value, one.Type, group.IsActive ? group.ColorId : DISABLED);
        }
    }

    void WriteGemSockets()
    {
        if (item.GemSockets.Count == 0) return;
        var group = lines.Separate().BeginGroup();
        group.HasBegun = true;
        foreach (var (color, gem, isAvailable) in item.GemSockets)
            if (gem is not null) group.Line(ItemToolTipManager.BuildGemSocketAttributes(gem, color, isAvailable));
            else if (color < GEM_COLORS) AddToolTip(group, EMPTY_GEM_SOCKET + color, DISABLED);
    }
}
