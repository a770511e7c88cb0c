using System.Numerics;
using Talveria.Client.Ui;

namespace Talveria.Client.Social;

/// <summary>
/// The party frame: a row for each member, with an arrow that opens a menu. If a window would cover the rows, they shrink to small
/// bars that fit above it.
/// </summary>
public sealed class UIParty : Panel
{
    const float ROW_WIDTH = 264, BUTTON_SIZE = 24, GAP = 3;

    [InGameplayScene(Dock.Party, HudOrder.Party)] static UIParty Part() => new() { Visible = false, Width = ROW_WIDTH + GAP + BUTTON_SIZE, Align = Align.Start };

    [Gallery] static Locator Sample(GameDriver driver) => driver.Command("party 4").Locate<UIParty>();

    Rows<PartyMember> _members = null!;
    Button _buttonArrow = null!, _helperButton = null!;

    /// <summary>The arrow of the open menu, or null.</summary>
    Button? _menuArrow;

    protected override Element Layout() => new Row
    {
        Gap = GAP,
        AlignChildren = Align.Start,
        Children =
        [
            _members = new(_ => new UIPartyMember(ShowMenu) { IsSmall = IsSmall }) { Width = ROW_WIDTH, Gap = GAP, Key = static member => member.Id },
            new Column
            {
                Gap = GAP,
                Children =
                [
                    _buttonArrow = SmallButton(Icon.Left, T("Show or hide the party"), () => ToggleInfo(!_members.Visible)),
                    _helperButton = SmallButton(Icon.Sword, T("Call the party to your aid"), PartyManager.SendAssist),
                ],
            },
        ],
    };

    static Button SmallButton(Icon icon, Caption hint, Action clicked) =>
        new(icon) { Kind = ButtonKind.Normal, Size = (BUTTON_SIZE, BUTTON_SIZE), IconSize = 15, Clicked = clicked, With = [new UIToolTip(hint)] };

    protected override void OnCreate()
    {
        Listen(PartyManager.OnJoinEvent, () => HandleWindowStateChange(true));
        Listen(PartyManager.OnLeaveEvent, () => HandleWindowStateChange(false));
        Listen(PartyManager.OnUpdateMembers, HandleUpdateMembers);
        Listen(PartyManager.OnUpdateMember, member => { if (member.Display) _members.Put(member); });
        Listen(PartyManager.OnRemoveMember, id =>
        {
            HideMenu();
            _members.RemoveKey(id);
        });
        // While a menu is open, a press elsewhere only closes it, so a press on another row's arrow is handled here.
        Listen(Pointer.OnPress, pressed => { if (_menuArrow is not null && pressed?.GetAbove<ActionMenu>() is null) OpenMenuAt(Game.Input.Pointer); });
    }

    bool IsSmall
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            HideMenu();
            _members.Columns = value ? 2 : 1;
            foreach (var row in _members.Node.All<UIPartyMember>()) row.IsSmall = value;
        }
    }

    protected override void OnLateUpdate()
    {
        var box = _members.ScreenBox;
        // Tests the height of full rows. With small ones, the rows would shrink and grow in turn.
        var height = _members.Count * (UIPartyMember.HEIGHT + GAP) - GAP;
        IsSmall = _members.Count > 1 && UIWindow.IsAreaCovered(box with { Bottom = box.Top + height * Screen.Scale });
    }

    void HandleWindowStateChange(bool state)
    {
        HideMenu();
        _members.Clear();
        ToggleInfo(true);
        Visible = state;
    }

    void HandleUpdateMembers()
    {
        // The menu belongs to a party slot, which may have another member now.
        HideMenu();
        Visible = true;
        _members.Fill(PartyManager.Members.Values.Where(static member => member.Display));
    }

    void ToggleInfo(bool show)
    {
        _members.Visible = _helperButton.Visible = show;
        _buttonArrow.Icon = show ? Icon.Left : Icon.People;
    }

    void ShowMenu(PartyMember member, Button arrow)
    {
        var id = member.Id;
        var isOwn = member.IsMe;
        var mayCommand = PartyManager.IsLeader() && !member.IsLeader;
        ActionMenu.Open(arrow,
        [
            new("Leadership", Icon.Crown, T("Make leader"), () => PartyManager.SendLeaderChange(id), mayCommand),
            new("Move", Icon.Footprints, T("Travel there"), () => PartyManager.SendMove(id), !isOwn),
            new("Summon", Icon.Horn, T("Summon party"), PartyManager.SendSummon, isOwn && member.IsLeader),
            new("Kick", Icon.RemovePerson, T("Remove from party"), () => PartyManager.SendRemove(id), mayCommand),
            new("Leave", Icon.Exit, T("Leave party"), PartyManager.SendLeave, isOwn),
        ], () =>
        {
            _menuArrow = null;
            arrow.Icon = Icon.Right;
        });
        _menuArrow = arrow;
        arrow.Icon = Icon.Down;
    }

    /// <summary>Opens the menu of another row, if its arrow is at this position.</summary>
    void OpenMenuAt(Vector2 pixels)
    {
        var pressed = _members.Node.All<UIPartyMember>().Find(row => row.Arrow != _menuArrow && row.Arrow.IsOn && row.Arrow.Contains(pixels));
        pressed?.Arrow.Click();
    }

    void HideMenu()
    {
        if (_menuArrow is not null) Overlay.Close();
    }
}
