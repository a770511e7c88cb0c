using Talveria.Client.Combat;
using Talveria.Client.Map;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Hud;

/// <summary>The name, level and health of the current target, with a menu of actions if it is a player.</summary>
sealed partial class UITargetFrame : Panel
{
    const byte NO_RANK = 255;

    /// <summary>The groups of monsters. Each is also the id of its colour in the palette.</summary>
    const byte COMMON = 2, STRONG = 4, ELITE = 10;

    /// <summary>The id of the palette colour for each monster rank.</summary>
    static readonly int[] s_rankColors = [33, 32, 29, 32, 31, 30];

    uint _target = ViewportManager.NO_TARGET;

    WorldUnit? Unit => ViewportManager.FindUnit(_target);

    protected override void OnCreate()
    {
        Listen(ViewportManager.OnTarget, UpdateTarget);
        // The server may send the target again with other values.
        Listen(ViewportManager.OnAddUnit, unit => { if (unit.ID == _target) Show(unit); });
        Listen(AttackManager.OnHP, (index, percent) => { if (index == _target) ShowHP(percent); });
        Listen(UserManager.OnChangeLevelOther, (index, level) => { if (index == _target) ShowLevel(level); });
        Listen(UserManager.OnUpdateName, (index, name) => { if (index == _target) ShowName(name); });
        // Runs in the next frame, after the units have translated their names.
        Listen(LanguageManager.OnChangeLanguage, () => Later(0, () => { if (Unit is { } unit) Show(unit); }));
        Listen(WorldPlayer.OnChangePKLevel, player => { if (player == Unit) ShowName(player.Name); });
        Listen(UserManager.OnChangeClassOther, (index, data) => { if (index == _target) _avatarImage.SetCharacterIcon(data); });
        Listen(Channels.TerrainClick, _ => LeaveNpc());
        Listen(Channels.JoystickStart, _ => LeaveNpc());
        UpdateTarget(ViewportManager.Target);
    }

    protected override void OnDisable() => CloseMenu();

    /// <summary>Hides the frame while a window covers any part of it, and for a boss, which has a bar of its own.</summary>
    protected override void OnLateUpdate()
    {
        var isHidden = UIWindow.IsAreaCovered(ScreenBox) || Unit is WorldCreature creature && creature.CreatureId == NamePlate.Boss;
        Alpha = isHidden ? 0 : 1;
        BlocksPointer = !isHidden;
    }

    /// <summary>Clears the target if it is an NPC, when the player walks away.</summary>
    void LeaveNpc()
    {
        if (Unit?.Type == WorldObjectType.NPC) ViewportManager.Target = ViewportManager.NO_TARGET;
    }

    void UpdateTarget(uint index)
    {
        if (index == _target) return;
        _target = index;
        CloseMenu();
        Visible = Unit is { IsInanimate: false };
        if (Unit is not { } unit) return;
        Show(unit);
        // The bar is animated when the unit loses health, but not when the target changes.
        _power.SetAtOnce(_power.Value);
    }

    void Show(WorldUnit unit)
    {
        _power.Fill = unit.Type == WorldObjectType.NPC ? BarFill.Stamina : BarFill.Health;
        ShowHP(unit.HP);
        ShowName(unit.Name);
        ShowLevel(unit.Level);
        ShowAvatar(unit);
        _menuButton.Visible = unit is WorldPlayer;
    }

    void ShowHP(byte percent)
    {
        _power.Value = percent / 100f;
        _power.Text = $"{Math.Min((int)percent, 100)} %";
    }

    void ShowName(string name)
    {
        // In this event, everyone fights everyone anonymously.
        _name.Text = WorldManager.World == WorldLocation.ChaosCastle ? "" : name;
        (_name.Color, _name.BottomColor) = Unit?.GetNameColor() ?? (Color.White, Color.White);
        FitName();
    }

    void ShowLevel(int level)
    {
        var creature = Unit as WorldCreature;
        var group = creature?.GroupType switch
        {
            ELITE => T(2735, "Elite"),
            STRONG => T(2734, "Strong"),
            COMMON => T(2733, "Common"),
            _ => default,
        };
        var hasLevel = level > 0 && creature?.Type != WorldObjectType.NPC;
        _levelText.Text = hasLevel ? T(2736, "Level {0} {1}", level, group).ToString().TrimEnd() : "";
        _levelText.Color = creature is null ? Theme.Bone : DatabaseManager.GetColor(creature.GroupType);
        FitName();
    }

    /// <summary>Shows a player's class, or a monster's rank where it has one.</summary>
    void ShowAvatar(WorldUnit unit)
    {
        var rank = unit is WorldCreature { Type: WorldObjectType.Creature } monster ? monster.MonsterClassType : NO_RANK;
        var hasColor = rank < s_rankColors.Length;
        _avatar.Alpha = unit is WorldPlayer || rank != NO_RANK ? 1 : 0;
        _avatarGem.Visible = hasColor;
        _avatar.Border = _avatarGem.Color = hasColor ? DatabaseManager.GetColor(s_rankColors[rank]) : Theme.MenuLine;
        if (unit is WorldPlayer) _avatarImage.SetCharacterIcon(unit.ClassData);
        else if (rank != NO_RANK) _avatarImage.SetMonsterIcon($"{rank}");
    }

    void OpenMenu()
    {
        if (Unit is not WorldPlayer player) return;
        ActionMenu.Open(_menuButton, PlayerMenu.Of(player, isShort: false), () => _menuButton.IsActive = false);
        _menuButton.IsActive = true;
    }

    void CloseMenu()
    {
        if (_menuButton.IsActive) Overlay.Close();
    }
}
