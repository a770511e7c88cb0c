using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Character;

/// <summary>The first page of the skill window: the character's skills, the skill bar, and the runes for upgrades.</summary>
public sealed partial class UISkillList : Panel
{
    /// <summary>The next update shows the first page, and selects the first skill.</summary>
    bool _isListNew = true;

    /// <summary>The selected skill was clicked in the list, not in the skill bar.</summary>
    bool _selectedFromList = true;

    protected override void OnCreate()
    {
        On(PacketCode.SKILL_RUNES, HandleRunes);
        Listen(SkillManager.OnSkillInit, () =>
        {
            _isListNew = true;
            ShowSkills();
        });
        Listen(SkillManager.OnSkillAdd, _ => ShowAndChoose());
        // If the selected skill is removed, the card is cleared, and no other skill is selected.
        Listen(SkillManager.OnSkillRemove, _ => ShowSkills());
        Listen(SkillManager.OnSkillBindInit, ShowActions);
        Listen(LanguageManager.OnChangeLanguage, ShowSkills);
        Listen(WardrobeManager.OnItemUpdateEvent, (place, _) => ShowElements(place));
        Listen(WardrobeManager.OnItemRemoveEvent, ShowElements);
        Listen(InventoryManager.Instance.OnUpdateItems, ShowRuneAmounts);
    }

    protected override void OnEnable()
    {
        ShowAndChoose();
        ShowRuneAmounts();
    }

    protected override void OnDisable() => UIWindow.GetWindow<UISkillUpgrade>()?.Hide();

    /// <summary>Shows the skills, and selects the first one if none is selected.</summary>
    void ShowAndChoose()
    {
        _isListNew |= _list.Selected is null;
        ShowSkills();
    }

    void ShowSkills()
    {
        if (!IsOn) return;
        if (_isListNew) _list.Show(SkillManager.GetSortedList());
        else _list.Update(SkillManager.GetSortedList());
        _selectedFromList |= _isListNew;
        _isListNew = false;
        ShowActions();
    }

    /// <summary>Refreshes the skills after a change of the pentagram, because some show its element.</summary>
    void ShowElements(int changedPlace)
    {
        if (changedPlace == EquipmentType.PENTAGRAM) ShowSkills();
    }

    // Selection

    void SelectSkill(Skill? skill, bool fromList)
    {
        _selectedFromList = fromList;
        if (!fromList) _list.Select(skill);
        ShowActions();
        // An open upgrade window follows the selection.
        if (UIWindow.GetWindow<UISkillUpgrade>() is not { IsOpen: true } upgrades) return;
        if (_upgradeButton.Visible) OpenUpgrades();
        else upgrades.Hide();
    }

    /// <summary>The selected skill's slot in the skill bar, or -1.</summary>
    int SlotInBar => _list.Selected is { } skill ? Array.FindIndex(_bindSlots, slot => SkillManager.GetSkillBind(slot.Id) == skill.Id) : -1;

    void ShowActions()
    {
        if (!IsOn) return;
        var isLearned = _list.Selected is { IsLearned: true };
        var place = SlotInBar;
        // A skill that was selected in the bar can be removed from it.
        _bindButton.Visible = isLearned && (_selectedFromList || place < 0);
        _unbindButton.Visible = isLearned && !_bindButton.Visible;
        _upgradeButton.Visible = isLearned && _list.Selected!.HasChainedId(SkillChainedId.UPGRADE_AVAILABLE)
            && !FeatureManager.IsFeatureDisabled(FeatureId.SkillUpgrade);
        foreach (var slot in _bindSlots) slot.IsSelected = slot.Id == place;
    }

    static void Bind(Skill skill)
    {
        var isOnBar = Enumerable.Range(0, SkillManager.BIND_SLOTS).Any(place => SkillManager.GetSkillBind(place) == skill.Id);
        if (isOnBar) PopUp.ShowNotification(T("This skill is on the bar already."));
        else if (SkillManager.GetFreeSkillBindSlot() >= 0) SkillManager.BindSkill(skill.Id);
        else PopUp.ShowNotification(T("The skill bar is full. Drag the skill onto the place that it is to take."));
    }

    void OpenUpgrades() => UIWindow.Open<UISkillUpgrade>(this)?.Show(_list.Selected!.Id);

    // Runes

    void HandleRunes(InPacket packet)
    {
        foreach (var (index, item) in packet.List(packet.GetUInt8(), static packet => (packet.GetUInt8(), packet.GetItem())))
            _runes.ElementAtOrDefault(index)?.Item = item;
        ShowRuneAmounts();
    }

    void ShowRuneAmounts()
    {
        if (!IsOn) return;
        foreach (var rune in _runes) rune.ShowAmount();
    }
}
