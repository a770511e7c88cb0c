using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>An effect in the collection.</summary>
/// <param name="Price">Null if the effect is unlocked.</param>
public sealed record Appearance(uint Id, string Name, bool IsActive, (Item Currency, long Amount)? Price)
{
    public static Appearance Read(InPacket packet)
    {
        var id = packet.GetUInt32();
        var name = packet.GetString();
        var isUnlocked = packet.GetBool();
        return isUnlocked
            ? new(id, name, IsActive: packet.GetBool(), Price: null)
            : new(id, name, IsActive: false, Price: (packet.GetItem(), packet.GetInt64()));
    }
}

/// <summary>
/// A read-only list of all effects, by section and page. The sections are requested again whenever the window opens.
/// </summary>
public sealed partial class UIAppearancesVisualEffect : Panel
{
    sealed record Section(uint Id, string Name);

    /// <summary>The id of the selected section; 0 for none.</summary>
    uint _selectedSection;

    protected override void OnCreate()
    {
        On(PacketCode.APPEARANCES_VISUAL_EFFECT_SECTIONS, HandleSections);
        On(PacketCode.APPEARANCES_VISUAL_EFFECT_LIST, HandleList);
        // Reloads the page after the player has bought, put on or taken off an effect in the Effects window.
        On(PacketCode.VISUAL_EFFECT_PURCHASE, _ => HandlePageChange(_page.Page));
        On(PacketCode.VISUAL_EFFECT_STATUS, _ => HandlePageChange(_page.Page));
    }

    protected override void OnEnable()
    {
        ShowSections([]);
        SendRequest(PacketCode.APPEARANCES_VISUAL_EFFECT_SECTIONS);
    }

    void HandleSections(InPacket packet)
    {
        if (!IsOn) return;
        ShowSections(packet.List(packet.GetUInt8(), static body => new Section(body.GetUInt32(), body.GetString())));
        _empty.Visible = _sectionContent.Count == 0;
    }

    void ShowSections(List<Section> sections)
    {
        _selectedSection = 0;
        _empty.Visible = false;
        _itemContent.Clear();
        _page.SetPages(1, 0);
        _sectionContent.Fill(sections);
        _sectionContent.SelectFirst();
    }

    void HandleSectionSelect(Section section)
    {
        if (section.Id == _selectedSection) return;
        _selectedSection = section.Id;
        HandlePageChange(1);
    }

    void HandlePageChange(int page)
    {
        if (!IsOn || _selectedSection == 0) return;
        SendRequest(PacketCode.APPEARANCES_VISUAL_EFFECT_LIST, packet => packet.AddUInt32(_selectedSection).AddInt32(page));
    }

    void HandleList(InPacket packet)
    {
        if (!IsOn || packet.GetUInt32() != _selectedSection) return;
        var count = packet.GetUInt8();
        var page = packet.GetInt32();
        var pages = packet.GetInt32();
        _itemContent.Fill(packet.List(count, Appearance.Read));
        _itemContent.SelectCurrentOrFirst();
        _empty.Visible = _itemContent.Count == 0;
        _page.SetPages(page, pages);
    }
}
