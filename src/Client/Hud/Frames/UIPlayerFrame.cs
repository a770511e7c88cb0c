/*
 * Keeps the player's frame in step with the game through events. OnCreate subscribes and then
 * shows the current values once, so that the frame is filled without waiting for an event. The
 * Show methods overwrite what was there and can run again at any time, which lets the start, the
 * events and a change of language share them.
 */
using Talveria.Client.Combat;
using Talveria.Client.Social;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Hud;

/// <summary>The player's character above the action bar: name, class, level, health, mana, shield and stamina.</summary>
sealed partial class UIPlayerFrame : Composite
{
    [InGameplayScene(Dock.PlayerFrame)] static UIPlayerFrame Part() => new();

    protected override void OnCreate()
    {
        Listen(CharacterManager.OnUpdateLevel, ShowLevel);
        Listen(UserManager.OnChangeClass, ShowClass);
        Listen(UserManager.OnUpdateName, (_, _) => ShowName());
        Listen(UserManager.OnChangeName, _ => ShowName());
        Listen(UserManager.OnUpdatePower, (power, _) => ShowPower(power, atOnce: false));
        Listen(Channels.SetPvP, value => _pvpIcon.Visible = value);
        Listen(PartyManager.OnUpdateMembers, ShowParty);
        Listen(PartyManager.OnLeaveEvent, ShowParty);
        Listen(LanguageManager.OnChangeLanguage, ShowCharacter);

        ShowName();
        ShowCharacter();
        ShowLevel(CharacterManager.Level);
        _pvpIcon.Visible = AttackManager.IsPVP;
        ShowParty();
    }

    /// <summary>
    /// Also runs after a change of language, because the tooltips of the class and the narrow bars
    /// contain translated names. The bars jump to their values, as nothing was lost or gained.
    /// </summary>
    void ShowCharacter()
    {
        ShowClass(CharacterManager.ClassData);
        for (var power = UnitPower.Life; power <= UnitPower.Stamina; power++) ShowPower(power, atOnce: true);
    }

    void ShowParty()
    {
        _partyLeader.Visible = PartyManager.IsLeader();
        _avatarButton.Visible = PartyManager.IsParty;
    }

    /// <summary>
    /// The crown, which ShowParty shows for a leader, decides whether the summons is offered. It is
    /// read when the menu opens.
    /// </summary>
    void OpenMenu() => ActionMenu.Open(_avatarButton,
    [
        new("Summon", Icon.Horn, T("Summon party"), PartyManager.SendSummon, _partyLeader.Visible),
        new("Leave", Icon.Exit, T("Leave party"), PartyManager.SendLeave),
    ]);

    void ShowName() => _name.Text = UserManager.Name;

    void ShowClass(CharacterClassData data)
    {
        // Without class data, the avatar and its tooltip stay as they are.
        if (data == default) return;
        _avatar.SetCharacterIcon(data);
        _classText.Text = DatabaseManager.GetCharacterName(data);
    }

    void ShowLevel(int level)
    {
        // The level is negative until the server has sent it.
        _level.Text = level < 0 ? "" : $"{level}";
        // 999 still has the strong look, and 1000 takes the other one.
        _level.Look = (level > 999 ? Look.Value : Look.Strong).OnScene;
        _levelText.Text = level < 0 ? default : T(2770, "Level {0}", level);
    }

    void ShowPower(UnitPower power, bool atOnce)
    {
        // The power is the index, so UnitPower and the array must keep the same order. A power
        // without a bar would be out of range.
        var bar = _power[(int)power];
        // The bar takes a fraction, so 45 percent becomes 0.45.
        var value = UserManager.GetPowerPercent(power) / 100;
        if (atOnce) bar.SetAtOnce(value);
        else bar.Value = value;
        var text = $"{UserManager.GetPower(power)} / {UserManager.GetPowerMax(power)}";
        // The narrow bars show their numbers in a tooltip.
        if (bar.Node.Get<UIToolTip>() is { } toolTip)
        {
            // Only the shield and stamina bars are built with a tooltip, so whatever is not the
            // shield is stamina here.
            var name = power == UnitPower.Shield ? T(1781, "Shield") : T("Stamina");
            toolTip.Text = $"{name} {text}";
        }
        else bar.Text = text;
    }
}
