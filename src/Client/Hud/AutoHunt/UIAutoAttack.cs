using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;
using static Talveria.Client.Combat.AutoAttackChainedId;
using static Talveria.Client.Combat.AutoAttackFlag;
using static Talveria.Client.Combat.AutoAttackProc;

namespace Talveria.Client.Hud;

/// <summary>
/// The auto hunt settings. Changes in this window are applied when it closes or a hunt starts, and changes in its dialogs at once. All
/// of them are sent to the server when this window closes.
/// </summary>
public sealed partial class UIAutoAttack(UIWindow window) : Panel
{
    const int MAX_CHOSEN_ITEMS = 30;

    /// <summary>The slot of the main skill, which has no conditions because it is used when no other skill is.</summary>
    const int MAIN_SKILL = 0;

    /// <summary>Skills that cannot be chosen, because the hunt never uses them or uses them automatically.</summary>
    static readonly ushort[] s_neverOffered =
        [SkillDef.TELEPORT, SkillDef.MASS_TELEPORT, SkillDef.DEFENSE, SkillDef.HEAL, SkillDef.SUMMON, SkillDef.BEGINNER_HEAL];

    /// <summary>Groups of skills. Choosing one clears the others from the same row of slots.</summary>
    static readonly ushort[][] s_conflicts =
    [
        [SkillDef.BERSERKER, SkillDef.DARKNESS], [SkillDef.SWORD_WRATH, SkillDef.STRONG_BELIEF],
        [SkillDef.SPIRAL_CHARGE, SkillDef.CRASH_CHARGE, SkillDef.ELEMENTAL_CHARGE],
    ];

    readonly Signal<List<int>> _itemFilterFinishEvent = new();

    /// <summary>The class whose skills the window shows.</summary>
    byte _class;

    (Toggle Toggle, uint Flag)[] LootToggles =>
    [
        (_lootAllToggle, AUTO_ATTACK_LOOT_FLAG_ALL), (_lootListToggle, AUTO_ATTACK_LOOT_FLAG_SELECTED),
        (_lootJewelToggle, AUTO_ATTACK_LOOT_FLAG_JEWELS), (_lootZenToggle, AUTO_ATTACK_LOOT_FLAG_ZEN),
        (_lootExcellentToggle, AUTO_ATTACK_LOOT_FLAG_EXCELLENT), (_lootAncientToggle, AUTO_ATTACK_LOOT_FLAG_ANCIENT),
    ];

    protected override void OnCreate()
    {
        On(PacketCode.AUTO_ATTACK_MANAGER_STATE, HandleManagerState);
        WhenOpened(window, SetSettings);
        WhenClosed(window, () =>
        {
            ApplySettings();
            AutoAttack.SaveData();
        });
        Listen(AutoAttack.OnUpdateStatus, isRunning => { if (isRunning && window.IsOpen) ApplySettings(); });
        Listen(UserManager.OnChangeClass, _ => _elfExclusive.Visible = IsHealer);
        // After a class change, closing the window must not save the old class's skills again.
        Listen(AutoAttack.OnData, () => { if (window.IsOpen && _class != CharacterManager.ClassData.Id) SetSettings(); });
        // The buttons with the manager's times have plain text, which is not translated automatically.
        Listen(LanguageManager.OnChangeLanguage, () => ShowManagerTimes(_managerTime));
        Listen(SkillManager.OnSkillInit, ShowRanks);
        Listen(SkillManager.OnSkillAdd, _ => ShowRanks());
        Listen(InventoryManager.Instance.OnItemChange, ShowBuffAmounts);
        Listen(_itemFilterFinishEvent, items =>
        {
            AutoAttack.ItemList = [.. items];
            ShowFilters();
        });
    }

    /// <summary>Shows the current settings in the window.</summary>
    void SetSettings()
    {
        _class = CharacterManager.ClassData.Id;
        // Both ranges, the return time and the target type are indexes into the options of their controls.
        _attackRangeSlider.Value = AutoAttack.AttackRange;
        _moveToPositionSlider.Value = AutoAttack.ReturnToOriginalPositionTime;
        _lootRangeSlider.Value = AutoAttack.LootRange;
        _potionUseSlider.Value = AutoAttack.UsePotionPercent;
        _healingSlider.Value = AutoAttack.AutoHealingPercent;
        _partyHealingSlider.Value = AutoAttack.AutoPartyHealingPercent;
        _repairSlider.Value = AutoAttack.AutoRepairPercent;
        _repairPetSlider.Value = AutoAttack.AutoRepairPetPercent;
        _regularAttackToggle.Value = AutoAttack.RegularAttack;
        _returnToSpotToggle.Value = AutoAttack.ReturnToSpot;
        _eliteHPToggle.Value = AutoAttack.UseEliteHP;
        _eliteMPToggle.Value = AutoAttack.UseEliteMP;
        _petChangeToggle.Value = AutoAttack.AutoPetChange;
        // An unknown target type is shown as "Nearest".
        _targetSearchType.SelectedIndex = (int)AutoAttack.GetTargetType();
        foreach (var (toggle, flag) in LootToggles) toggle.Value = AutoAttack.IsLootFlag(flag);
        foreach (var slot in _skills) slot.Assign(SkillOf(AutoAttack.Skill[slot.Id]));
        foreach (var slot in _buffs) slot.Assign(SkillOf(AutoAttack.Buff[slot.Id]));
        foreach (var slot in _buffItems) ShowBuffItem(slot, AutoAttack.BuffItem[slot.Id]);
        SelectManagerTimeValue(AutoAttack.ManagerUsageTime);
        ShowFilters();
        ShowOffered();

        static Skill? SkillOf(ushort id) => id == 0 ? null : SkillManager.GetSkill(id) ?? new Skill(id);
    }

    /// <summary>Hides the settings that the server does not offer, and the healing settings if the class cannot heal.</summary>
    void ShowOffered()
    {
        Func<uint, bool> isOffered = AutoAttack.ChainedFlags.HasId;
        _lootExcellentToggle.Visible = isOffered(LOOT_EXCELLENT);
        _lootAncientToggle.Visible = isOffered(LOOT_ANCIENT);
        _lootZenToggle.Visible = isOffered(LOOT_ZEN);
        _lootJewelToggle.Visible = isOffered(LOOT_JEWEL);
        _qualityFilterButton.Visible = isOffered(LOOT_QUALITY);
        _returnToSpot.Visible = isOffered(RETURN_TO_SPOT);
        _elfExclusive.Visible = IsHealer;
    }

    /// <summary>Applies the settings that the window shows.</summary>
    void ApplySettings()
    {
        AutoAttack.AttackRange = Of(_attackRangeSlider);
        AutoAttack.ReturnToOriginalPositionTime = Of(_moveToPositionSlider);
        AutoAttack.LootRange = Of(_lootRangeSlider);
        AutoAttack.UsePotionPercent = Of(_potionUseSlider);
        AutoAttack.AutoHealingPercent = Of(_healingSlider);
        AutoAttack.AutoPartyHealingPercent = Of(_partyHealingSlider);
        AutoAttack.AutoRepairPercent = Of(_repairSlider);
        AutoAttack.AutoRepairPetPercent = Of(_repairPetSlider);
        AutoAttack.RegularAttack = _regularAttackToggle.Value;
        AutoAttack.ReturnToSpot = _returnToSpotToggle.Value;
        AutoAttack.UseEliteHP = _eliteHPToggle.Value;
        AutoAttack.UseEliteMP = _eliteMPToggle.Value;
        AutoAttack.AutoPetChange = _petChangeToggle.Value;
        AutoAttack.TargetType = (byte)_targetSearchType.SelectedIndex;
        AutoAttack.ManagerUsageTime = GetSelectedManagerTimeValue();
        foreach (var (toggle, flag) in LootToggles) AutoAttack.ModifyLootFlag(flag, toggle.Value);
        foreach (var slot in _skills) AutoAttack.Skill[slot.Id] = slot.GetSkill()?.Id ?? 0;
        foreach (var slot in _buffs) AutoAttack.Buff[slot.Id] = slot.GetSkill()?.Id ?? 0;
        foreach (var slot in _buffItems) AutoAttack.BuffItem[slot.Id] = slot.GetItem();

        static byte Of(UISlider slider) => (byte)slider.Value;
    }

    // Skills

    void HandleClickSkill(UISpellSlot slot)
    {
        // The main skill must always be usable, so it cannot be one that needs a certain debuff on the target.
        var isMain = slot.Id == MAIN_SKILL;
        if (!slot.IsAssigned) ShowSkillList(_skills, slot, skill => skill.IsAutoHuntAttack && !(isMain && NeedsDebuff(skill)));
        else if (isMain) slot.Unassign();
        else Confirm(new PopUpData
        {
            Title = T(974, "Skill place"),
            Content = T(975, "What do you want to do with this skill?"),
            Accept = T(977, "Set conditions"),
            Cancel = T(976, "Take off"),
            OnAccept = () => ShowConditions(slot),
            OnCancel = slot.Unassign,
            IsChoice = true,
        });

        static bool NeedsDebuff(Skill skill) => SkillDef.RequiredDebuff(skill.Id) is not null;
    }

    void HandleClickSkillBuff(UISpellSlot slot)
    {
        if (slot.IsAssigned) slot.Unassign();
        else ShowSkillList(_buffs, slot, static skill => skill.IsBuff);
    }

    void ShowSkillList(UISpellSlot[] group, UISpellSlot slot, Func<Skill, bool> fits)
    {
        var skills = SkillManager.GetSkills().Values.Where(IsOffered);
        UIWindow.Open<UIAutoAttackPicker>(this)?.Show(skills, Take);

        bool IsOffered(Skill skill) => skill.HasChainedId(SkillChainedId.LEARNED) && !s_neverOffered.Contains(skill.Id) && fits(skill);

        void Take(Skill skill)
        {
            foreach (var other in group)
                if (other.GetSkill() is { } held && AreConflicting(held.Id, skill.Id)) other.Unassign();
            slot.Assign(skill);
            if (group == _skills && slot.Id != MAIN_SKILL) ShowConditions(slot);
        }
    }

    static bool AreConflicting(ushort a, ushort b) => a == b || s_conflicts.Any(group => group.Contains(a) && group.Contains(b));

    /// <summary>Updates the ranks of the chosen skills.</summary>
    void ShowRanks()
    {
        if (!IsOn) return;
        foreach (var slot in (UISpellSlot[])[.. _skills, .. _buffs])
            if (slot.GetSkill() is { } held && SkillManager.GetSkill(held.Id) is { } skill) slot.UpdateData(skill);
    }

    void ShowConditions(UISpellSlot slot) => UIWindow.Open<UIAutoAttackConditions>(this)?.Show(slot.Id, slot.GetSkill());

    // Items

    void HandleClickItemBuff(UIItemSlot slot)
    {
        if (slot.IsAssigned) slot.Unassign();
        else UIWindow.Open<UIAutoAttackPicker>(this)?.Show(InventoryManager.Instance.GetBuffItemList().Values, item =>
        {
            foreach (var other in _buffItems)
                if (other.GetItem()?.Id == item.Id) other.Unassign();
            ShowBuffItem(slot, item);
        });
    }

    static void ShowBuffItem(UIItemSlot slot, Item? item)
    {
        slot.Assign(item);
        ShowAmount(slot);
    }

    static void ShowAmount(UIItemSlot slot)
    {
        if (slot.GetItem() is { } item) slot.Count = CurrencyConverter.ConvertToString(InventoryManager.Instance.GetItemAmount(item));
    }

    void ShowBuffAmounts()
    {
        if (!IsOn) return;
        foreach (var slot in _buffItems) ShowAmount(slot);
    }

    void HandleClickItemFilter() =>
        Channels.ItemFilterDisplay.Invoke(new(AutoAttack.AvailableItemList, AutoAttack.ItemList, _itemFilterFinishEvent, MAX_CHOSEN_ITEMS));

    void HandleClickLootQualityList() => UIWindow.Open<UIAutoAttackQualities>(this)?.Show(ShowFilters);

    /// <summary>Shows how many items and qualities are chosen on the filter buttons, and their names in the tooltips.</summary>
    void ShowFilters()
    {
        Show(_itemFilterButton, T(1892, "Chosen items"), [.. AutoAttack.ItemList.Select(static id => Item.NameOf(id))]);
        Show(_qualityFilterButton, T(2951, "Qualities"),
            [.. UIAutoAttackQualities.Chosen.Select(static id => LanguageManager.GetText(LanguageFile.ItemQuality, id))]);

        static void Show(Button button, string title, string[] names)
        {
            button.Count = names.Length;
            button.Node.Get<UIToolTip>()!.Text = names.Length == 0 ? "" : string.Join('\n', [title.SetColorID(ItemColorType.LEVEL), .. names]);
        }
    }
}
