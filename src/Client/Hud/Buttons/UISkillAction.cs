using SkiaSharp;
using Talveria.Client.Combat;
using Talveria.Client.Map;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Hud;

/// <summary>The round attack buttons beside the on-screen stick: the weapon and half of the skill bar. Holding a button repeats its attack.</summary>
sealed class UISkillAction : Panel
{
    [InGameplayScene(Dock.StickSkills)] static UISkillAction Part() => new();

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

    /// <summary>Whether the player may have to fight here: outside safe zones, and anywhere in two events.</summary>
    public static bool IsNeeded(bool isSafe, ushort map) => !isSafe || map is WorldLocation.BloodCastle or WorldLocation.ChaosCastle;

    void OnClickBindSelect()
    {
        _binds.FirstBind = _binds.FirstBind == 0 ? _slots.Length : 0;
        _bindButton.Text = _binds.FirstBind == 0 ? "1" : "2";
    }

    /// <summary>Tries one attack with the skill, or with the weapon if it is null.</summary>
    static void Attack(Skill? skill)
    {
        // Teleport needs no target.
        if (skill?.Id != SkillDef.TELEPORT) EnsureTarget();
        if (skill is not null) SkillManager.SelectSkill(skill.Id);
        AttackManager.ProcessAttack(ViewportManager.Target, skill is not null, AttackManager.NoPoint);
    }

    static void EnsureTarget()
    {
        // After a conversation, the target may still be an NPC. Outside safe zones, the attack is meant for an enemy.
        var isNpc = ViewportManager.FindCreature(ViewportManager.Target) is { Type: WorldObjectType.NPC };
        if (isNpc && ViewportManager.Me?.IsSafe() == false) ViewportManager.Target = ViewportManager.NO_TARGET;
        // Skill 0 accepts any enemy.
        if (ViewportManager.Target == ViewportManager.NO_TARGET) AttackManager.UpdateAutoTarget(skillId: 0);
    }

    sealed class UISkillActionButton : UISpellSlot
    {
        /// <summary>The frame of the last attack. A press attacks at once, so OnUpdate must not attack again in the same frame.</summary>
        long _lastAttack;
        bool _isHeld;

        public UISkillActionButton(float size) : base(size)
        {
            Corner = size / 2;
            IsOnScene = true;
            IsToolTipEnabled = false;
            SlotGroup = UISpellSlot_Group.Mobile;
        }

        public bool IsWeapon { get; init; }

        /// <summary>The highlight under the pointer. Other slots have one only if they handle clicks, but this one reacts to the press.</summary>
        protected override float HoverStrength => IsWeapon || IsAssigned ? Hover : 0;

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
            if (!_isHeld || _lastAttack == Game.Clock.Frame) return;
            _lastAttack = Game.Clock.Frame;
            Attack(GetSkill());
        }

        protected override void Draw(Painter painter)
        {
            base.Draw(painter);
            if (!IsWeapon) return;
            painter.Fill(Box, Theme.SlateHigh, Theme.Ink, Corner);
            painter.DrawIcon(Icon.Sword, SKRect.Inflate(Box, -30, -30), Theme.MenuIcon);
        }
    }
}
