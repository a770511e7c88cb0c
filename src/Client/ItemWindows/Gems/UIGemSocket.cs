using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>
/// The window of a gem cutter: creates and upgrades gems, inserts them into equipment, and disassembles equipment. The server decides
/// which of these are offered.
/// </summary>
public sealed partial class UIGemSocket(UIWindow window) : CraftPanel(window)
{
    static readonly Caption s_unfit = T(2783, "This item cannot be used for that."), s_noRoom = T(349, Phrase.BagFull);
    static readonly ResultTexts s_selectTexts = new() { { 1, T(3049, "This gem cannot be raised.") } };
    static readonly ResultTexts s_upgradeTexts = new() { { 1, T(3048, "The gem could not be raised.") }, { 2, NoMaterials } };

    enum SectionType : byte { Mix, Upgrade, Insert, Disassemble }

    /// <param name="Id">The id of the recipe in a Mix section, else 0.</param>
    sealed record Section(SectionType Type, ushort Id, Caption Name);

    /// <summary>The open section. Null while the window is closed.</summary>
    Section? _section;

    /// <summary>
    /// The gem of the last request. Unlike <see cref="_gemSlot"/>, it is kept when an upgrade changes the item, to request the next grade.
    /// </summary>
    StorageItem? _selectedGemStorage;
    NextGrade? _nextGrade;

    /// <summary>How much of the material the player had at the last answer.</summary>
    long _materialHeld;

    /// <summary>The packet code of the list that the picker shows.</summary>
    ushort _wantedList;

    protected override void OnCreate()
    {
        base.OnCreate();
        On(PacketCode.GEM_SOCKET_OPEN, HandleOpen);
        On(PacketCode.GEM_SOCKET_MIX_INFORMATION, HandleMixInformation);
        On(PacketCode.GEM_SOCKET_MIX, HandleMix);
        On(PacketCode.GEM_SOCKET_UPGRADE_GEM_SELECT, HandleUpgradeGemSelect);
        On(PacketCode.GEM_SOCKET_UPGRADE_GEM, HandleUpgrade);
        OnList(PacketCode.GEM_SOCKET_UPGRADE_GEM_LIST, UIOwnItemPicker.ReadItems);
        WhenFundsChange(Window, CountMaterial);
        ListenToInsertion();
        ListenToDisassembly();
    }

    protected override void HandleClose()
    {
        base.HandleClose();
        SectionSelect(null);
    }

    bool Shows(SectionType type) => _section?.Type == type;

    void HandleOpen(InPacket packet)
    {
        if (!packet.GetSuccess()) return;
        Window.Show();
        var sections = packet.List(packet.GetInt32(), static body => new Section(SectionType.Mix, body.GetUInt16(), body.GetString()));
        if (packet.GetBool()) sections.Add(new(SectionType.Upgrade, 0, T(3033, "Raise a gem")));
        if (packet.GetBool()) sections.Add(new(SectionType.Insert, 0, s_insert));
        if (packet.GetBool()) sections.Add(new(SectionType.Disassemble, 0, s_disassemble));
        var hasTalisman = packet.GetBool();
        _removeTalismanItem = hasTalisman ? packet.GetItem() : null;
        _removeTalismanAmount = hasTalisman ? packet.GetInt64() : 0;

        _sections.Fill(sections.DistinctBy(KeyOf));
        if (sections.Count > 0) _sections.SelectFirst();
        else SectionSelect(null);
    }

    static object KeyOf(Section section) => (section.Type, section.Id);

    void SectionSelect(Section? section)
    {
        _section = section;
        ClosePicker();
        _mix.Show(null);
        ClearUpgrade();
        InitInsertContent();
        InitDisassembleContent();
        _mix.Visible = Shows(SectionType.Mix);
        _upgrade.Visible = Shows(SectionType.Upgrade);
        _insert.Visible = Shows(SectionType.Insert);
        _disassembly.Visible = Shows(SectionType.Disassemble);
        if (section is { Type: SectionType.Mix }) SendRequest(PacketCode.GEM_SOCKET_MIX_INFORMATION, packet => packet.AddUInt16(section.Id));
        if (Shows(SectionType.Disassemble)) SendRequest(PacketCode.GEM_SOCKET_DISASSEMBLE_INFORMATION);
    }

    // The item picker

    void Pick(ushort list, Caption help, Func<OwnItemRow> makeRow, Action<OutPacket>? body = null)
    {
        _wantedList = list;
        UIOwnItemPicker.Open(this, help, makeRow)?.Request(list, body);
    }

    void OnList(ushort list, Func<InPacket, IEnumerable<StorageItem>> read) => On(list, packet =>
    {
        if (_wantedList == list) UIOwnItemPicker.Of(this)?.Fill(read(packet));
    });

    /// <summary>Asks a question that the player must tick a box to accept. It closes with its section.</summary>
    /// <param name="about">If any of these items has moved, the question cannot be accepted.</param>
    static void Warn(Element section, Caption text, Caption deed, Action accept, IEnumerable<StorageItem> about, bool isDanger = false) =>
        PopUp.Ask(section, new()
        {
            TypePopUp = PopUpType.CHECKBOX,
            Content = text,
            Accept = deed,
            OnAccept = accept,
            IsDanger = isDanger,
            FindIssue = () => CheckNotMoved(about),
        });

    // New gems

    void HandleMixInformation(InPacket packet)
    {
        if (Shows(SectionType.Mix)) _mix.Show(packet.GetSuccess() ? MixInformation.Read(packet) : null);
    }

    void HandleClickCreate() =>
        SendRequest(PacketCode.GEM_SOCKET_MIX, packet => packet.AddUInt16(_section!.Id).AddInt64(_mix.Amount).AddBool(_mix.UsesTalisman));

    void HandleMix(InPacket packet) => ShowOutcome(packet, ChoiceTexts, bench: _mix);

    // Upgrades

    void ClearUpgrade()
    {
        _selectedGemStorage = null;
        _gemSlot.Unassign();
        ShowUpgrade(null, null);
    }

    void HandleClickGem() =>
        Pick(PacketCode.GEM_SOCKET_UPGRADE_GEM_LIST, T("The gem that you want to raise."), () => new UIGemSocketGem(SelectGem));

    void SelectGem(StorageItem gem)
    {
        ClosePicker();
        AskAbout(gem);
    }

    void AskAbout(StorageItem gem)
    {
        _selectedGemStorage = gem;
        SendRequest(PacketCode.GEM_SOCKET_UPGRADE_GEM_SELECT, packet => packet.Add(gem));
    }

    void HandleUpgradeGemSelect(InPacket packet)
    {
        if (_selectedGemStorage is not { } asked) return;
        _gemSlot.Unassign();
        if (!s_selectTexts.CheckResult(packet, Node.Id)) return;
        var gem = packet.GetItem();
        _gemSlot.Assign(asked with { Item = gem }, default);
        var canBeRaised = packet.GetBool();
        ShowUpgrade(gem, canBeRaised ? NextGrade.Read(packet) : null);
    }

    /// <summary>The result and the material of a gem's upgrade.</summary>
    /// <param name="IsEnough">Whether the player has enough of the material, according to the server.</param>
    sealed record NextGrade(Item Gem, Item Material, int Amount, bool IsEnough)
    {
        public static NextGrade Read(InPacket packet) => new(packet.GetItem(), packet.GetItem(), packet.GetInt32(), packet.GetBool());
    }

    static long CountHeld(Item material) => InventoryManager.Instance.GetCurrencyAmount(material);

    /// <summary>Repeats the request if the amount of the material has changed, because only the server knows whether it is enough.</summary>
    void CountMaterial()
    {
        if (_nextGrade is { } next && _selectedGemStorage is { } gem && CountHeld(next.Material) != _materialHeld) AskAbout(gem);
    }

    void ShowUpgrade(Item? gem, NextGrade? next)
    {
        _upgradeCurrentGem.Show(gem, T("A raised gem gives more."));
        _upgradeNextGem.Show(next?.Gem, gem is null ? default : T("It has reached its best."));
        _nextSlot.Assign(next?.Gem);
        _upgradeStage.Glow = next?.Gem.ThemedNameColor ?? default;
        _material.Visible = next is not null;
        _materialHint.Visible = gem is null;
        ShowMaterial(next);
        UIWindow.Find<UIItemInfo>()?.UpdateItem();
    }

    void ShowMaterial(NextGrade? next)
    {
        _nextGrade = next;
        _upgradeButton.Interactable = next is { IsEnough: true };
        if (next is null) return;
        _materialHeld = CountHeld(next.Material);
        _material.Show(next.Material);
        _material.Line = T("You have {0}", CurrencyConverter.ConvertToString(_materialHeld));
        _materialAmount.Text = CurrencyConverter.ConvertToString(next.Amount);
        _materialAmount.Color = next.IsEnough ? Theme.Bone : Theme.Bad;
    }

    void HandleClickUpgrade()
    {
        if (_gemSlot.Verify()) SendRequest(PacketCode.GEM_SOCKET_UPGRADE_GEM, packet => packet.Add(_gemSlot.Held));
    }

    void HandleUpgrade(InPacket packet)
    {
        if (!s_upgradeTexts.CheckResult(packet, Node.Id)) return;
        ShowItems(packet, success: true);
        if (_selectedGemStorage is { } gem) SelectGem(gem);
    }
}
