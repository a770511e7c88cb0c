using Talveria.Client.Ui;

namespace Talveria.Client.Character;

/// <summary>Lets the character wear one of the titles that it has earned. Without any, nothing is shown.</summary>
public sealed class UINameTitle : Panel
{
    const uint NONE = 0;

    /// <param name="Name">A format in which {0} stands for the name of the character.</param>
    /// <param name="RemainingTime">How long the title lasts, if it ends. The page does not show it.</param>
    sealed record TitleData(uint Id, string Name, long? RemainingTime)
    {
        public static TitleData Read(uint id, InPacket packet) => new(id, packet.GetString(), packet.GetBool() ? packet.GetInt64() : null);
    }

    List<TitleData> _titles = [];
    uint _selectedId;

    /// <summary>Offers the name without a title first, and then each title.</summary>
    UISwitchSelect _switch = null!;
    Button _selectButton = null!;

    public UINameTitle() => Visible = false;

    uint ChosenId => _titles.ElementAtOrDefault(_switch.SelectedIndex - 1)?.Id ?? NONE;

    protected override Element Layout() => new Row
    {
        Gap = Theme.Wide,
        Children =
        [
            new Label(T("Title")) { Look = Look.Quiet },
            _switch = new UISwitchSelect { Width = 240, Changed = _ => OfferChoice() },
            _selectButton = new Button(T("Wear")) { Clicked = () => Ask(PacketCode.TITLE_SELECT, packet => packet.AddUInt32(ChosenId)) },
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
        _selectedId = _titles.Count > 0 ? packet.GetUInt32() : NONE;
        FillOptions();
    }

    void HandleUpdate(InPacket packet)
    {
        var id = packet.GetUInt32();
        var isOwned = packet.GetBool();
        _titles.RemoveAll(title => title.Id == id);
        if (isOwned) _titles.Add(TitleData.Read(id, packet));
        else if (id == _selectedId) _selectedId = NONE;
        FillOptions();
    }

    void HandleSelect(InPacket packet)
    {
        if (packet.Succeeded()) _selectedId = packet.GetUInt32();
        OfferChoice();
    }

    void FillOptions()
    {
        string placeholder = T("Name");
        _switch.Options = [placeholder, .. _titles.Select(title => (Caption)MyUtil.BuildString(title.Name, placeholder))];
        _switch.SetSilently(_titles.FindIndex(title => title.Id == _selectedId) + 1);
        Visible = _titles.Count > 0;
        OfferChoice();
    }

    void OfferChoice() => _selectButton.Interactable = ChosenId != _selectedId;
}
