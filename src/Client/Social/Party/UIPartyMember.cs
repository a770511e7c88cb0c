/*
 * Shows one party member, either as a full row with bars and a menu arrow or as a small health bar
 * with the name. UIParty creates the rows, passes in the action that opens its menu, and switches
 * their size. Layout builds both forms once, and the IsSmall setter only swaps which is visible.
 * Show keeps the member in _member and writes its values to both forms, so a change of size needs
 * no refresh. The click handlers and helpers read _member, so they rely on an earlier Show.
 */
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Social;

/// <summary>A row of the party frame. A click targets the member.</summary>
public sealed class UIPartyMember(Action<PartyMember, Button> showMenu) : Composite, IRow<PartyMember>
{
    /// <summary>
    /// Public because UIParty works out the height of full rows from it, even while they are small:
    /// three rows with gaps of 3 take 3 * (54 + 3) - 3 = 168.
    /// </summary>
    public const float HEIGHT = 54;
    const float SMALL_HEIGHT = 27;

    readonly Portrait _avatarImage = new();
    readonly Label _nameText = new() { Look = Look.Value, Lines = 1, IsPlainText = true, MaxWidth = 96 };
    readonly Label _levelText = new() { Look = Look.Quiet, Lines = 1, Grow = 1, TextAlign = Align.End };
    readonly Glyph _questImage = new(Icon.Exclamation, 15) { Color = Theme.Amber, TakesPointer = true, With = [new UIToolTip(T("On a quest"))] };
    readonly Glyph _disconnectImage = new(Icon.CutLink, 15) { Color = Theme.Smoke };
    readonly Bar _hpProgressBar = new(BarFill.Health, 15) { Grow = 1 }, _mpProgressBar = new(BarFill.Mana, 15) { Width = 60 };
    readonly Bar _experienceProgressBar = new(BarFill.Experience, 3);
    readonly Bar _smallBar = new(BarFill.Health, SMALL_HEIGHT) { Visible = false };
    Pickable _frame = null!;
    Row _content = null!;
    Button _buttonArrow = null!;

    PartyMember _member = null!;

    /// <summary>The values that the row shows.</summary>
    (CharacterClassData ClassData, int Level, byte HP, byte MP) _shown;

    protected override Element Layout() => _frame = new Pickable
    {
        Height = HEIGHT,
        Clicked = OnSelect,
        Children =
        [
            _smallBar,
            _content = new Row
            {
                Padding = (Theme.Gap, 0, 0, 0),
                Children =
                [
                    _avatarImage,
                    new Column
                    {
                        Grow = 1,
                        Padding = (9, 0, 3, 3),
                        Children =
                        [
                            new Row { Gap = 3, Children = [_nameText, _questImage, _disconnectImage, _levelText] },
                            new Row { Gap = 3, Padding = (0, 0, 0, 3), Children = [_hpProgressBar, _mpProgressBar] },
                            _experienceProgressBar,
                        ],
                    },
                    _buttonArrow = new Button(Icon.Right) { Size = (21, 42), IconSize = 15, Clicked = () => showMenu(_member, _buttonArrow) },
                ],
            },
        ],
    };

    public Button Arrow => _buttonArrow;

    /// <summary>Whether the row is only a health bar with the name.</summary>
    public bool IsSmall
    {
        // UIParty sets this on a new row before a member is shown, so the setter must not read
        // _member. Hiding the content also hides the menu arrow.
        set
        {
            _frame.Height = value ? SMALL_HEIGHT : HEIGHT;
            _smallBar.Visible = value;
            _content.Visible = !value;
        }
    }

    bool IsOnline => _member.Index != PartyMember.OFFLINE;

    /// <summary>Skips texts and bars that have not changed, because most updates only contain a new position.</summary>
    public void Show(PartyMember member)
    {
        // Compares references. IsLeader and Index are init-only, so they can differ only in
        // another object, and ShowLeaderAndOffline runs just for that.
        var isNew = member != _member;
        // A PartyMember can be changed in place, so its old values may be gone by now and only
        // this copy reveals a change. If HP falls from 80 to 65, before.HP is still 80 and
        // ShowPercent writes 65 %.
        var before = _shown;
        // Must come before the calls below, which read _member through IsOnline and LevelText.
        _member = member;
        _shown = (member.ClassData, member.Level, member.HP, member.MP);
        if (isNew) ShowLeaderAndOffline();
        if (isNew || before.ClassData != member.ClassData) _avatarImage.Show(member.ClassData.IsValid() ? member.ClassData : null);
        if (isNew || before.Level != member.Level) _levelText.Caption = LevelText;
        if (isNew || before.HP != member.HP) ShowPercent(_hpProgressBar, member.HP, isNew);
        if (isNew) _smallBar.SetAtOnce(member.HP / 100f);
        else _smallBar.Value = member.HP / 100f;
        if (isNew || before.MP != member.MP) ShowPercent(_mpProgressBar, member.MP, isNew);
        if (isNew) _experienceProgressBar.SetAtOnce(member.Experience / 100f);
        else _experienceProgressBar.Value = member.Experience / 100f;
        // Written on each call, because _shown does not hold the name and PartyManager can rename
        // the same object.
        _nameText.Text = _smallBar.Text = member.Name;
        _questImage.Visible = IsOnline && member.OnQuest;
    }

    Caption LevelText
    {
        get
        {
            // Tested first, so the level of an offline member is ignored. Level 0 is still written
            // out; only a negative level gives an empty caption.
            if (!IsOnline) return T("Offline");
            return _member.Level < 0 ? default : T(2770, "Level {0}", _member.Level);
        }
    }

    void ShowLeaderAndOffline()
    {
        _avatarImage.IsLeader = _member.IsLeader;
        _avatarImage.IsOffline = _disconnectImage.Visible = !IsOnline;
        _smallBar.Alpha = IsOnline ? 1 : .45f;
        _nameText.Color = IsOnline ? Theme.Bone : Theme.Smoke;
    }

    void ShowPercent(Bar bar, byte percent, bool atOnce)
    {
        if (atOnce) bar.SetAtOnce(percent / 100f);
        else bar.Value = percent / 100f;
        bar.Text = IsOnline ? $"{percent} %" : "";
    }

    void OnSelect()
    {
        if (!IsOnline || _member.Index == UserManager.Index) return;
        // Only a player whom the viewport can find becomes the target; for others the player is
        // told to walk closer.
        if (ViewportManager.FindPlayer(_member.Index) is not null) ViewportManager.Target = _member.Index;
        else Channels.ShowError(Phrase.WalkCloser);
    }

    protected override void Draw(Painter painter) => painter.Fill(Box, Theme.Glass, Theme.Corner);
}
