using Talveria.Client.Combat;
using Talveria.Client.Ui;

namespace Talveria.Client.Character;

/// <summary>The slot that was clicked, and the tree that shows it.</summary>
public sealed record SkillTreeAddPoints(Element Window, ITreeSlot Data);

/// <summary>The dialog that describes a slot of either tree and offers to spend points on it. The tree sends the request.</summary>
public sealed class UISkillTreeAddPoints(UIWindow window) : Panel
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Add points"), static window => new UISkillTreeAddPoints(window)) { Kind = WindowKind.Dialog };

    Slot _icon = null!;
    Label _name = null!, _levelText = null!;
    ToolTipLines _toolTipText = null!;
    StatRow _pointsLayout = null!;
    NumberInput _pointsInput = null!;
    Footer _buttonLayout = null!;
    Button _button = null!;
    SkillTreeAddPoints? _data;

    /// <summary>The fewest points that the slot takes at once. It accepts only multiples of this.</summary>
    int _requiredPoints;

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        With = [new UIKeyBind(Key.Enter) { OverridesOthers = true, Pressed = Submit }],
        Children =
        [
            new Row
            {
                Gap = Theme.WideGap,
                Children =
                [
                    _icon = new Slot { IsSkill = true, BlocksPointer = false },
                    new Column { Grow = 1, Children = [_name = new Label { Look = Look.Name, Lines = 1 }, _levelText = new Label { Look = Look.Quiet }] },
                ],
            },
            _toolTipText = new ToolTipLines(),
            _pointsLayout = new StatRow(T("Points"), _pointsInput = new NumberInput
            {
                Changed = HandleValueChanged, ValidityChanged = _ => UpdateButtonState(), Submitted = Submit,
            })
            { Height = 36 },
            _buttonLayout = new Footer(_button = new Button(T("Add")) { Kind = ButtonKind.Primary, Clicked = HandleClick }) { HasEqualWidths = true },
        ],
    };

    protected override void OnCreate()
    {
        Listen(Channels.SelectSkill, HandleSelectSkill);
        Listen(SkillTreeManager.OnUpdatePoints, _ => UpdateButtonState());
        Listen(SkillTreeMajesticManager.OnUpdatePoints, _ => UpdateButtonState());
    }

    protected override void OnUpdate()
    {
        if (window.IsOpen && _data?.Window.NullIfDestroyed() is not { IsOn: true }) window.Hide();
    }

    int GetAvailablePoints() => _data?.Data is SkillTreeData ? SkillTreeManager.Points : SkillTreeMajesticManager.Points;

    void HandleSelectSkill(SkillTreeAddPoints request)
    {
        _data = request;
        var slot = request.Data;
        (_requiredPoints, var maxLevel) = slot.GetLimits();
        // Levels are sent as one byte, so a higher limit cannot be reached.
        var missingLevels = Math.Clamp(maxLevel, 0, byte.MaxValue) - slot.Level;
        var takesPoints = !slot.IsPreview && _requiredPoints > 0;
        // Rounded down to a multiple of _requiredPoints.
        var most = takesPoints ? missingLevels / _requiredPoints * _requiredPoints : 0;
        _icon.Art.SetSkillIcon(slot.Icon);
        _name.Text = TreeSlots.NameOf(slot.SkillId);
        _levelText.Caption = T("Level <b>{0}</b> of {1}", slot.Level, slot.UnlockedLevel);
        // In a locked slot, the input only previews the effect.
        _pointsLayout.Visible = most > 0;
        _buttonLayout.Visible = most > 0 && slot.IsEnabled();
        _pointsInput.Interval = _requiredPoints;
        _pointsInput.SetRange(most > 0 ? _requiredPoints : 0, Math.Max(0, most));
        _pointsInput.SetSilently(_requiredPoints);
        window.Title = slot.IsPreview ? T("Skill") : T("Add points");
        UpdateInformation();
        window.ShowFor(request.Window);
    }

    void HandleValueChanged(long value)
    {
        // A rule of the game: other numbers become the smallest multiple, not the nearest.
        if (_requiredPoints > 0 && value % _requiredPoints != 0) _pointsInput.SetSilently(_requiredPoints);
        UpdateInformation();
    }

    void UpdateInformation()
    {
        if (_data is not null) _toolTipText.Show(_data.Data.Describe((int)_pointsInput.Value).WithoutHead());
        UpdateButtonState();
    }

    void UpdateButtonState() => _button.Interactable = _pointsInput.IsValid && _pointsInput.Value <= GetAvailablePoints();

    void Submit() => _button.Click();

    void HandleClick()
    {
        if (_data is null || !window.IsOpen || !_buttonLayout.Visible) return;
        window.Hide();
        Channels.SkillTreePointsAdd.Invoke(_data, (int)_pointsInput.Value);
    }
}
