using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Character;

/// <summary>The first page of the skill window: the own skills, their places in the bar, and the runes that raise them.</summary>
public sealed partial class UISkillList : Panel
{
    /// <summary>The list is shown from its beginning next time, with its first skill on the card.</summary>
    bool _isListNew = true;

    /// <summary>The skill on the card was clicked in the list, and not in the bar.</summary>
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
        // If the skill on the card is taken away, the card stays empty for now.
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

    /// <summary>Shows the skills. If the card is empty, the first skill is put on it.</summary>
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

    /// <summary>Some skills show the element of the pentagram that the character wears.</summary>
    void ShowElements(int changedPlace)
    {
        if (changedPlace == EquipmentType.PENTAGRAM) ShowSkills();
    }

    // The chosen skill

    void SelectSkill(Skill? skill, bool fromList)
    {
        _selectedFromList = fromList;
        if (!fromList) _list.Select(skill);
        ShowActions();
        // If the window of upgrades is open, it turns to the new choice.
        if (UIWindow.GetWindow<UISkillUpgrade>() is not { IsOpen: true } upgrades) return;
        if (_upgradeButton.Visible) OpenUpgrades();
        else upgrades.Hide();
    }

    /// <summary>The place of the chosen skill in the bar, or -1.</summary>
    int PlaceInBar => _list.Selected is { } skill ? Array.FindIndex(_bindSlots, slot => SkillManager.GetSkillBind(slot.Id) == skill.Id) : -1;

    void ShowActions()
    {
        if (!IsOn) return;
        var isLearned = _list.Selected is { IsLearned: true };
        var place = PlaceInBar;
        // A skill that was clicked in the bar can be taken off it.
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
