/*
 * Mirrors the titles that the server reports and lets the player ask to wear one. List and update
 * packets change _titles and _selectedId, and FillOptions then rebuilds the switch from them. A
 * click just sends the chosen id; _selectedId follows when the server answers with success. The
 * button is active while the chosen option differs from the title that is worn.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Character;

/// <summary>Lets the player select one of the character's titles. Hidden while there are none.</summary>
public sealed class UINameTitle : Panel
{
    /// <summary>
    /// Also sent to the server as the id when the player chooses the plain name.
    /// </summary>
    const uint NONE = 0;

    /// <param name="Name">A format string; {0} is the character's name.</param>
    /// <param name="RemainingTime">The remaining time of a temporary title. Not shown.</param>
    sealed record TitleData(uint Id, string Name, long? RemainingTime)
    {
        /// <summary>
        /// The time is in the packet only if the flag before it is true. It must be read although
        /// it is not shown, or the next title would be read from the wrong place.
        /// </summary>
        public static TitleData Read(uint id, InPacket packet) => new(id, packet.GetString(), packet.GetBool() ? packet.GetInt64() : null);
    }

    List<TitleData> _titles = [];
    uint _selectedId;

    /// <summary>The first option is the name without a title. The titles follow.</summary>
    UISwitchSelect _switch = null!;
    Button _selectButton = null!;

    public UINameTitle() => Visible = false;

    /// <summary>
    /// Option 0 becomes index -1, which has no element and so gives NONE. Option 2 becomes index 1,
    /// the second title.
    /// </summary>
    uint ChosenId => _titles.ElementAtOrDefault(_switch.SelectedIndex - 1)?.Id ?? NONE;

    protected override Element Layout() => new Row
    {
        Gap = Theme.WideGap,
        Children =
        [
            new Label(T("Title")) { Look = Look.Quiet },
            _switch = new UISwitchSelect { Width = 240, Changed = _ => UpdateButton() },
            _selectButton = new Button(T("Wear")) { Clicked = () => SendRequest(PacketCode.TITLE_SELECT, packet => packet.AddUInt32(ChosenId)) },
        ],
    };

    protected override void OnCreate()
    {
        On(PacketCode.TITLE_LIST, HandleList);
        On(PacketCode.TITLE_UPDATE, HandleUpdate);
        On(PacketCode.TITLE_SELECT, HandleSelect);
        Listen(LanguageManager.OnChangeLanguage, FillOptions);
    }

    void HandleList(InPacket packet)
    {
        _titles = packet.List(packet.GetInt32(), static packet => TitleData.Read(packet.GetUInt32(), packet));
        // The worn title's id follows the list only if the list has entries, so an empty list must
        // not read it.
        _selectedId = _titles.Count > 0 ? packet.GetUInt32() : NONE;
        FillOptions();
    }

    void HandleUpdate(InPacket packet)
    {
        var id = packet.GetUInt32();
        var isOwned = packet.GetBool();
        // Removing first lets one packet add, change or take away a title without leaving a
        // duplicate. A changed title moves to the end.
        _titles.RemoveAll(title => title.Id == id);
        if (isOwned) _titles.Add(TitleData.Read(id, packet));
        else if (id == _selectedId) _selectedId = NONE;
        FillOptions();
    }

    void HandleSelect(InPacket packet)
    {
        if (packet.GetSuccess()) _selectedId = packet.GetUInt32();
        UpdateButton();
    }

    void FillOptions()
    {
        string placeholder = T("Name");
        _switch.Options = [placeholder, .. _titles.Select(title => (Caption)MyUtil.BuildString(title.Name, placeholder))];
        // FindIndex gives -1 when no title is worn, and adding 1 turns that into the option of the
        // plain name. A choice that was not yet sent is lost here.
        _switch.SetSilently(_titles.FindIndex(title => title.Id == _selectedId) + 1);
        Visible = _titles.Count > 0;
        UpdateButton();
    }

    void UpdateButton() => _selectButton.Interactable = ChosenId != _selectedId;
}
