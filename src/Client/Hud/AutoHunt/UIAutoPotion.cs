/*
 * Edits the auto potion settings for life and shield, and keeps a HUD button in step with them.
 * The controls of the two Kind editors are where the panel holds the settings; IsModified marks
 * what the player changed and has not sent. A packet from the server goes through HandleSettings
 * into the unmodified kinds, and closing the window runs SendSettings for the modified ones. Both
 * paths end in Apply, which clears the marks and publishes the data. The on/off state takes a
 * separate channel, which the button listens to, so it follows a switch at once, before anything
 * is sent.
 */
using Talveria.Client.Combat;
using Talveria.Client.Ui;

namespace Talveria.Client.Hud;

/// <summary>The settings of auto potion. Changes are applied and sent to the server when the window closes.</summary>
public sealed class UIAutoPotion(UIWindow window) : Panel
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Auto potion"), static window => new UIAutoPotion(window))
    {
        Width = WindowSize.Narrow.Width, With = [new MenuTile(MenuEntry.AutoPotion)],
    };

    [InGameplayScene(Dock.Scene)] static AutoPotion Part() => new();

    /// <summary>
    /// Switching life potions on makes Switch enable the details, so the sample shows them too.
    /// </summary>
    [Gallery] static Locator Sample(GameDriver driver) => driver.Open<UIAutoPotion>().Click("_health/_enabled");

    Kind _health = null!, _shield = null!;

    /// <summary>
    /// The position in this array is the type number in the packets, so the order must match
    /// AutoPotionData.HP and SD. The fields are set in Layout and are null before it.
    /// </summary>
    Kind[] Kinds => [_health, _shield];

    protected override Element Layout() => new Column
    {
        Gap = 18,
        Children =
        [
            _health = new(AutoPotionData.HP, ItemArt.Potion, T("Life"), SendState),
            new Divider(),
            _shield = new(AutoPotionData.SD, ItemArt.RoundShield, T("Shield"), SendState),
            new Remark(Icon.Info, T("Your shield is the pale line over your life. It takes half of what players deal you, and of the heaviest blows of bosses.")),
            new Remark(Icon.Info, T("Only potions on your bar are drunk. Auto hunt has a limit of its own, and drinks too. Mana is drunk when a skill lacks it.")),
        ],
    };

    protected override void OnCreate()
    {
        On(PacketCode.AUTO_POTION, HandleSettings);
        WhenClosed(window, SendSettings);
    }

    /// <summary>
    /// Runs for settings that arrive from the server. The set of unmodified kinds is fixed before
    /// the loop, because filling the controls may raise their Changed handlers and so set
    /// IsModified.
    /// </summary>
    void HandleSettings(InPacket packet)
    {
        // The player's unsent changes are kept, and sent when the window closes.
        Kind[] unmodified = [.. Kinds.Where(static kind => !kind.IsModified)];
        // A type without a kind is skipped: with two kinds, type 2 yields null.
        foreach (var data in packet.ReadToEnd(ReadKind))
            if (Kinds.ElementAtOrDefault(data.Type) is { } kind && unmodified.Contains(kind)) kind.Data = data;
        // This reads the controls, so a switch that the player changed but has not sent counts as
        // well.
        SendState();
        // Only the kinds that took server data are applied. Applying the others would clear their
        // marks, and closing the window would no longer send them.
        Apply(unmodified);

        // Reads one record. The arguments are evaluated as written, so their order is the byte
        // order of the packet and must match what SendSettings writes.
        static AutoPotionData ReadKind(InPacket p) =>
            new(Type: p.GetUInt8(), Enabled: p.GetBool(), Damage: p.GetBool(), Always: p.GetBool(), Percent: p.GetUInt8());
    }

    void SendSettings()
    {
        // Sends one packet per modified kind, and none if nothing was changed. The filter is
        // evaluated during the loop, so the marks must not be cleared before it ends.
        foreach (var (type, isEnabled, onDamage, isAlways, percent) in Kinds.Where(static kind => kind.IsModified).Select(static kind => kind.Data))
            OutPacket.Create(PacketCode.AUTO_POTION).AddUInt8((byte)type).AddBool(isEnabled).AddBool(onDamage).AddBool(isAlways).AddUInt8(percent).Send();
        Apply(Kinds);
    }

    /// <summary>Marks the settings as unmodified and applies them.</summary>
    static void Apply(Kind[] kinds)
    {
        foreach (var kind in kinds)
        {
            kind.IsModified = false;
            Channels.AutoPotionUpdate.Invoke(kind.Data);
        }
    }

    /// <summary>
    /// One enabled kind is enough: life off and shield on still gives true.
    /// </summary>
    void SendState() => Channels.AutoPotionState.Invoke(_health.Data.Enabled || _shield.Data.Enabled);

    /// <summary>The settings of one kind of potion.</summary>
    sealed class Kind(int type, ItemArt art, Caption name, Action whenSwitched) : Composite
    {
        Toggle _enabled = null!, _receiveDamageToggle = null!, _useAlwaysToggle = null!;
        UISlider _percentSlider = null!;
        Element _details = null!;

        /// <summary>
        /// Set by the handlers of the controls and cleared in Apply.
        /// </summary>
        public bool IsModified { get; set; }

        public AutoPotionData Data
        {
            // Built from the controls on each read, with the percentage narrowed to the single
            // byte that the packet carries.
            get => new(type, _enabled.Value, _receiveDamageToggle.Value, _useAlwaysToggle.Value, (byte)_percentSlider.Value);
            set
            {
                // Assigning Data does not clear IsModified. The caller does that through Apply
                // afterwards.
                _enabled.Value = value.Enabled;
                _receiveDamageToggle.Value = value.Damage;
                _useAlwaysToggle.Value = value.Always;
                _percentSlider.Value = value.Percent;
            }
        }

        protected override Element Layout() => new Column
        {
            Gap = Theme.Gap,
            Children =
            [
                new Row
                {
                    Gap = 9,
                    Children =
                    [
                        new Picture(art.Sprite) { Size = (30, 30) },
                        new Label(name) { Look = Look.Value, Grow = 1 },
                        _enabled = new Toggle { Changed = Switch },
                    ],
                },
                _details = new Column
                {
                    Gap = Theme.Gap,
                    Children =
                    [
                        _percentSlider = new UISlider(T("Drink below")) { Describe = static value => $"{value} %", Changed = _ => IsModified = true },
                        new Row
                        {
                            Gap = 30,
                            Children =
                            [
                                _receiveDamageToggle = new CheckBox(T("When hit"))
                                {
                                    Changed = _ => IsModified = true, With = [new UIToolTip(T("Drinks one after every hit, however much is left."))],
                                },
                                _useAlwaysToggle = new CheckBox(T("Always"))
                                {
                                    Changed = _ => IsModified = true, With = [new UIToolTip(T("Drinks one after the other until nothing is missing."))],
                                },
                            ],
                        },
                    ],
                },
            ],
        };

        /// <summary>
        /// The details start in the state that belongs to a switch that is off, until Switch runs.
        /// </summary>
        protected override void OnCreate() => _details.SetState(false);

        void Switch(bool isOn)
        {
            IsModified = true;
            _details.SetState(isOn);
            // The callback comes after the toggle has its new value, since SendState reads it back
            // through Data.
            whenSwitched();
        }
    }
}

/// <summary>Opens the auto potion settings, and is amber while auto potion is on.</summary>
public sealed class UIAutoPotionButton() : HudButton(MenuEntry.AutoPotion, Icon.Potion)
{
    [InGameplayScene(Dock.HuntButtons, HudOrder.AutoPotion)] static UIAutoPotionButton Part() => new() { HasOwnActiveState = true };

    protected override void OnCreate()
    {
        base.OnCreate();
        Listen(Channels.AutoPotionState, HandleState);
        // Gives the button its hint and colour before the first state arrives on the channel.
        HandleState(false);
    }

    void HandleState(bool isOn)
    {
        IsActive = isOn;
        Hint = isOn ? T(2885, "Auto potion is on") : T(2886, "Auto potion is off");
    }
}
