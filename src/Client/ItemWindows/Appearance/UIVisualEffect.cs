/*
 * Keeps the effects of all types in one list and shows those of the current tab. Packets change
 * that list first, through UpdateState, and the rows and buttons follow only if the effect is on
 * screen. Opening the window or changing the tab rebuilds the rows, selects the first and redraws
 * the character. Buttons send requests after a confirmation but change no state themselves; the
 * new state comes with the server's answer.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;
using static Talveria.Client.ItemWindows.VisualEffectData;

namespace Talveria.Client.ItemWindows;

/// <summary>Sells visual effects, with a preview on a copy of the player's character. The server sends the list unasked.</summary>
public sealed partial class UIVisualEffect : Panel
{
    /// <summary>The character is smaller than in other previews, to leave space for a mount and for effects around it.</summary>
    const float SCALE = .84f, MOUNTED_SCALE = .56f;

    static readonly ResultTexts s_purchaseTexts = new()
    {
        { 1, T(1491, Phrase.NotForSale) }, { 2, T(1492, "You own this effect already.") },
        { 3, T(1493, "You do not have enough to pay for this effect.") },
    };

    List<VisualEffectData> _list = [];
    /// <summary>
    /// Must agree with the tab that is selected at first, which has index 0 in s_types.
    /// </summary>
    byte _type = PlayerVisualEffect.ON_BODY;

    protected override void OnCreate()
    {
        On(PacketCode.VISUAL_EFFECT_LIST, HandleList);
        On(PacketCode.VISUAL_EFFECT_PURCHASE, HandlePurchase);
        On(PacketCode.VISUAL_EFFECT_STATUS, HandleStatus);
        Listen(UserManager.OnChangeClass, _ => ShowCharacter());
        Listen(Channels.CreateMe, _ => ShowCharacter());
        Listen(UIWardrobe.UIEquipmentUpdate, HandleUIEquipment);
        Listen(InventoryManager.OnFundsChange, UpdateButtons);
    }

    protected override void OnEnable() => FillList();
    protected override void OnDisable() => _stage.Clear();

    // The list of effects

    void HandleList(InPacket packet)
    {
        // The loop needs a copy, since UpdateState writes to the list and that would break the
        // enumeration. If an effect comes first as LOCKED and then as OWNED, both states are
        // written to its first entry, the one that FillList keeps.
        _list = packet.ReadToEnd(Read);
        // Only the states change in an open window. New effects appear when the window or a tab is opened.
        // If the server lists an effect twice, the last state counts.
        foreach (var effect in _list.ToArray()) UpdateState(effect.Type, effect.Id, effect.State);
    }

    void HandlePurchase(InPacket packet)
    {
        var type = packet.GetUInt8();
        var id = packet.GetUInt16();
        // The result follows the type and id, so those are read first. A refused purchase leaves
        // the state as it was.
        if (s_purchaseTexts.CheckResult(packet)) UpdateState(type, id, OWNED);
    }

    void HandleStatus(InPacket packet)
    {
        // One packet can change several effects. An effect that is taken off is still owned.
        foreach (var (type, id, isActive) in packet.ReadToEnd(static body => (body.GetUInt8(), body.GetUInt16(), body.GetBool())))
            UpdateState(type, id, isActive ? ACTIVE : OWNED);
    }

    void UpdateState(byte type, ushort id, byte state)
    {
        var index = _list.FindIndex(effect => effect.Type == type && effect.Id == id);
        if (index < 0) return;
        _list[index] = _list[index] with { State = state };
        // The list is already updated here, so a change to a hidden effect shows at the next
        // FillList.
        if (!IsOn || type != _type || _effects.IndexOf(id) < 0) return;
        _effects.Put(_list[index]);
        UpdateButtons();
    }

    void HandleTabValueChanged(byte type)
    {
        _type = type;
        FillList();
    }

    void FillList()
    {
        _effects.Fill(_list.Where(effect => effect.Type == _type).DistinctBy(static effect => effect.Id));
        _scrollRect.ScrollToTop();
        _effects.SelectFirst();
        // Called directly because an empty tab has no row to select, and the old buttons and
        // preview must still go.
        UpdateButtons();
        ShowCharacter();
    }

    void HandleSelectItem(VisualEffectData effect)
    {
        UpdateButtons();
        SetPreviewVisualEffect();
    }

    // The preview

    void ShowCharacter()
    {
        if (!IsOn) return;
        _stage.ShowOwn();
        // Resets the scale before the mount check, so that leaving the mount tab restores the
        // larger figure.
        _stage.Figure?.Node.LocalScale = new(SCALE);
        if (_type == PlayerVisualEffect.ON_MOUNT && _stage.Figure is { } figure && UserManager.GetMountEquipment() is { } mount)
        {
            figure.Node.LocalScale = new(MOUNTED_SCALE);
            figure.SetMountEquipment(mount);
            figure.LoadMount();
        }
        SetPreviewVisualEffect();
    }

    void HandleUIEquipment(int slot, EquipmentData? worn)
    {
        _stage.ShowItem(slot, worn);
        // Putting on wings or a weapon can make the effect visible, so the remark is worked out
        // again.
        if (IsOn) SetPreviewVisualEffect();
    }

    void SetPreviewVisualEffect()
    {
        var effect = _effects.Selected;
        _stage.Title.Text = effect?.Name ?? "";
        if (_stage.Figure is not { } figure) return;
        // The preview shows the selected effect alone, even if the player wears others.
        figure.VisualEffectList.Clear();
        if (effect is not null) figure.VisualEffectList.Add(new(effect.Type, effect.Id));
        figure.UpdateVisualEffect();
        _remark.Text.Caption = effect is null ? default : WhyInvisible(figure);
        _remark.Visible = !_remark.Text.Caption.IsEmpty;
    }

    /// <summary>
    /// The first reason that applies wins, with the settings before missing equipment. The default
    /// is an empty caption, which hides the remark.
    /// </summary>
    Caption WhyInvisible(WorldPlayer figure) => _type switch
    {
        // For the settings, the preview is another player.
        _ when !ViewportManager.IsShown(ViewportManager.VisualEffectDisplay, figure) => T("Your settings hide effects on other figures."),
        PlayerVisualEffect.ON_WINGS when !figure.IsUsingWing() => T("It shows once you wear wings."),
        PlayerVisualEffect.ON_WEAPONS when !figure.IsEquipment(EquipmentType.WEAPON_01) && !figure.IsEquipment(EquipmentType.WEAPON_02) =>
            T("It shows once you hold a weapon."),
        PlayerVisualEffect.ON_MOUNT when UserManager.GetMountEquipment() is null => T("It shows once you have a mount."),
        _ => default,
    };

    // Buying and wearing

    void UpdateButtons()
    {
        var effect = _effects.Selected;
        // The button's index is compared with the state. Without a selection the state is null,
        // which equals no index, so all buttons are hidden.
        foreach (var (state, button) in _buttons.Index()) button.Visible = state == effect?.State;
        _price.Visible = effect is { State: LOCKED };
        if (effect is { State: LOCKED }) _buttons[LOCKED].Interactable = _price.Show(effect.CurrencyItem, effect.Price);
    }

    void HandleClickUnlock() => Request(PacketCode.VISUAL_EFFECT_PURCHASE, T(1500, "Do you want to buy this effect?"));
    void HandleClickActivate() => Request(PacketCode.VISUAL_EFFECT_STATUS, T(1501, "Do you want to wear this effect?"), isActive: true);
    void HandleClickDeactivate() => Request(PacketCode.VISUAL_EFFECT_STATUS, T(1502, "Do you want to take this effect off?"), isActive: false);

    /// <summary>
    /// A null isActive means a purchase, which adds the price to the question and checks the funds.
    /// </summary>
    void Request(ushort code, Caption question, bool? isActive = null)
    {
        if (_effects.Selected is not { } effect) return;
        var isPurchase = isActive is null;
        var text = QuestionAbout(question, effect.Name, isPurchase ? _price.Text : "");
        Confirm(text, Submit, acceptText: _buttons[effect.State].Caption, findIssue: FindIssue);

        // Uses the effect that was selected when the question was asked, even if the selection
        // changes before the answer.
        void Submit() => SendRequest(code, packet =>
        {
            packet.AddUInt8(effect.Type).AddUInt16(effect.Id);
            if (isActive is { } wanted) packet.AddBool(wanted);
        });

        ConfirmationIssue FindIssue() => isPurchase ? CheckFunds((effect.CurrencyItem.Id, effect.Price)) : default;
    }
}
