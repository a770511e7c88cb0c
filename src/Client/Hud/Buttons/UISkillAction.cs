using SkiaSharp;
using Talveria.Client.Combat;
using Talveria.Client.Map;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Hud;

/// <summary>The round buttons of those who walk with the stick: the weapon, and half of the skill bar around it. Held down, they go on striking.</summary>
sealed class UISkillAction : Panel
{
    [Stands(Dock.StickSkills)] static UISkillAction Part() => new();

    readonly UISpellSlot[] _slots = [ButtonAt(12, 180), ButtonAt(12, 111), ButtonAt(48, 51), ButtonAt(114, 15), ButtonAt(186, 12)];
    readonly UISkillActionButton _attackButton = new(108) { IsWeapon = true, Edge = Theme.Amber, Place = Place.At(120, 120) };
    SkillBindView _binds = null!;
    Button _bindButton = null!;

    static UISkillActionButton ButtonAt(float x, float y) => new(60) { Place = Place.At(x, y) };

    protected override Element Layout() => new Stack
    {
        With = [_binds = new SkillBindView(_slots)],
        Children =
        [
            .. _slots,
            _attackButton,
            _bindButton = new Button(Icon.Swap, "1")
            {
                Place = Place.At(87, 249), Clicked = OnClickBindSelect, With = [new UIToolTip(T("The other five skills"))],
            },
        ],
    };

    protected override void OnCreate()
    {
        Listen(WorldManager.OnUpdateSafeZone, (isSafe, map) => Visible = IsNeeded(isSafe, map));
        Listen(WorldManager.OnLoadMapFinished, _ => Visible = IsNeeded(WorldManager.IsSafe, WorldManager.World));
        Visible = IsNeeded(WorldManager.IsSafe, WorldManager.World);
    }

    /// <summary>Whether there is something to fight: outside safe zones, and in two events even within.</summary>
    public static bool IsNeeded(bool isSafe, ushort map) => !isSafe || map is WorldLocation.BloodCastle or WorldLocation.ChaosCastle;

    void OnClickBindSelect()
    {
        _binds.FirstBind = _binds.FirstBind == 0 ? _slots.Length : 0;
        _bindButton.Text = _binds.FirstBind == 0 ? "1" : "2";
    }

    /// <summary>Tries one attack with the skill. Without a skill, the attack is made with the weapon.</summary>
    static void Strike(Skill? skill)
    {
        // Teleport needs no target.
        if (skill?.Id != SkillDef.TELEPORT) EnsureTarget();
        if (skill is not null) SkillManager.SelectSkill(skill.Id);
        AttackManager.ProcessAttack(ViewportManager.Target, skill is not null, AttackManager.NoPoint);
    }

    static void EnsureTarget()
    {
        // An NPC may still be the target from a talk. Outside safe zones, the attack is meant for a foe.
        var isNpc = ViewportManager.FindCreature(ViewportManager.Target) is { Type: WorldObjectType.NPC };
        if (isNpc && ViewportManager.Me?.IsSafe() == false) ViewportManager.Target = ViewportManager.NO_TARGET;
        if (ViewportManager.Target == ViewportManager.NO_TARGET) AttackManager.UpdateAutoTarget(skillId: 0);
    }

    sealed class UISkillActionButton : UISpellSlot
    {
        /// <summary>The frame of the last attack. A press attacks at once, and must not attack again in the same frame.</summary>
        long _lastStrike;
        bool _isHeld;

        public UISkillActionButton(float size) : base(size)
        {
            Corner = size / 2;
            IsOnScene = true;
            IsToolTipEnabled = false;
            SlotGroup = UISpellSlot_Group.Mobile;
        }

        public bool IsWeapon { get; init; }

        /// <summary>Lights up under the pointer although it hears no click, for it strikes with the press already.</summary>
        protected override float Lure => IsWeapon || IsAssigned ? Hover : 0;

        protected override void OnPress(PointerEvent e)
        {
            Hold(true);
            OnUpdate();
        }

        protected override void OnRelease(PointerEvent e) => Hold(false);

        protected override void OnDisable()
        {
            base.OnDisable();
            if (_isHeld) Hold(false);
        }

        void Hold(bool value) => AttackManager.IsAttackButton = IsSelected = _isHeld = value;

        protected override void OnUpdate()
        {
            if (!_isHeld || _lastStrike == Game.Clock.Frame) return;
            _lastStrike = Game.Clock.Frame;
            Strike(GetSkill());
        }

        protected override void Draw(Painter painter)
        {
            base.Draw(painter);
            if (!IsWeapon) return;
            painter.Fill(Box, Theme.SlateHigh, Theme.Ink, Corner);
            painter.Sign(Icon.Sword, SKRect.Inflate(Box, -30, -30), Theme.MenuIcon);
        }
    }
}
