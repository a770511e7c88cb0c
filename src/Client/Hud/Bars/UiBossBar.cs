/*
 * Shows the name, level, remaining life and kill reward of a boss, driven by BOSS_BATTLE_INFO
 * packets. HandleInfo reads a packet and, if the battle is active, lets Show fill the labels
 * before the panel appears. Show also stores the monster's number in NamePlate.Boss, which
 * ShowClose compares with the current target, both then and whenever the target changes. An
 * inactive packet, a map change or a disconnect hides the panel, and OnDisable clears the stored
 * number.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Hud;

/// <summary>The health of the boss in a boss battle, and the reward for killing it.</summary>
sealed class UiBossBar : Panel
{
    [InGameplayScene(Dock.Boss)] static UiBossBar Part() => new() { Visible = false };

    Label _nameText = null!, _levelText = null!, _lifePercentageText = null!, _rewardText = null!;
    Row _rewardContainer = null!;
    Picture _rewardImage = null!;
    Bar _fillBar = null!;
    Button _buttonClose = null!;

    protected override Element Layout() => new Column
    {
        Gap = 3,
        Children =
        [
            new Row
            {
                Gap = Theme.SectionGap,
                Children =
                [
                    _nameText = new Label { Look = Look.BossName.OnScene, Lines = 1, ShrinksToFit = true, Grow = 1 },
                    _levelText = new Label { Look = Look.Text.OnScene, Lines = 1 },
                    _rewardContainer = new Row
                    {
                        Gap = Theme.Gap,
                        Children = [_rewardImage = new Picture { Size = (24, 24) }, _rewardText = new Label { Look = Look.Text.OnScene, Lines = 1 }],
                    },
                    _lifePercentageText = new Label { Look = Look.Strong.OnScene, Lines = 1 },
                    _buttonClose = new Button(Icon.Close)
                    {
                        Kind = ButtonKind.Normal, Size = (21, 21), IconSize = 12, Visible = false,
                        Clicked = static () => ViewportManager.Target = ViewportManager.NO_TARGET,
                    },
                ],
            },
            _fillBar = new Bar(BarFill.Health, 15) { Notches = 4 },
        ],
    };

    protected override void OnCreate()
    {
        On(PacketCode.BOSS_BATTLE_INFO, HandleInfo);
        Listen(ViewportManager.OnTarget, _ => ShowClose());
        Listen(UserManager.OnChangeMap, _ => Visible = false);
        Listen(NetworkManager.OnDisconnect, () => Visible = false);
    }

    protected override void OnDisable() => NamePlate.Boss = null;

    void HandleInfo(InPacket packet)
    {
        var isActive = packet.GetBool();
        // The arguments are evaluated in the order written, which must match the packet's layout:
        // number, life, item, amount. An inactive packet is read no further than its flag.
        if (isActive) Show(monster: packet.GetUInt16(), life: packet.GetFloat(), reward: packet.GetItem(), amount: packet.GetInt64());
        // Only a hidden panel is opened. Further packets of a running battle just refresh the
        // values.
        if (isActive && !Visible) this.Open(y: -12);
        else Visible = isActive;
    }

    void Show(ushort monster, float life, Item reward, long amount)
    {
        // Must come before ShowClose, which compares the target with this number.
        NamePlate.Boss = monster;
        ShowClose();
        _nameText.Text = LanguageManager.GetText(LanguageFile.Monster, monster);
        // The boss may not be among the units in view. The result is then null and no level is
        // set.
        var boss = ViewportManager.UnitList.OfType<WorldCreature>().FirstOrDefault(creature => creature.CreatureId == monster);
        _levelText.Caption = boss is { Level: > 0 } ? T("Level {0}", boss.Level) : default;
        _fillBar.Value = life;
        // Reads the value back from the bar, so text and bar agree. A value of 0.71 gives "71 %",
        // without a decimal.
        _lifePercentageText.Text = MyUtil.BuildString("{0:0.#} %", _fillBar.Value * 100);
        _rewardContainer.Visible = amount > 0;
        // The old text and icon may stay, because their container has just been hidden.
        if (amount <= 0) return;
        _rewardText.Caption = T(2738, "Reward: {0}", amount);
        _rewardImage.SetItemIcon(reward);
    }

    /// <summary>While the boss is the target, shows the button that clears it, because the target frame is hidden then.</summary>
    void ShowClose() =>
        _buttonClose.Visible = ViewportManager.FindUnit(ViewportManager.Target) is WorldCreature target && target.CreatureId == NamePlate.Boss;

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        // Calls Show without a packet, so it has to make the bar visible itself.
        var bar = Game.Root.GetBelow<UiBossBar>()!;
        bar.Show(monster: 7, life: 0.71f, reward: Item.Coins, amount: 250_000);
        bar.Visible = true;
        return driver.Locate(bar);
    }
}
