/*
 * Builds the controls of the chat and sets its height and background opacity. Layout nests the
 * results of helper methods, which also store the controls that are needed later in fields, so
 * these are null until it has run. Events of the controls lead to handlers such as OnTabChange,
 * Submit and ChooseState. The keys F4 and F5 and the menu share NextSize and NextAlpha, which
 * advance an index into a table and then apply the new value.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Social;

partial class UIChat
{
    const float SMALL_BUTTON = 30;

    /// <summary>The height of the minimized chat.</summary>
    const float MINIMIZED = 123;

    /// <summary>The heights of a line, of the tabs, and of everything else above and below the lines.</summary>
    const float LINE = 21, TABS = 39, AROUND_LINES = 48;

    /// <summary>The heights that F4 cycles through.</summary>
    static readonly float[] s_sizeValue = [246, 320, 480];

    /// <summary>The opacities of the background that F5 cycles through.</summary>
    static readonly byte[] s_alphaValue = [Theme.Glass.A, 0, 96, 160, 255];

    [InGameplayScene(Dock.Chat)] static UIChat Part() => new();

    [Gallery] static Locator Sample(GameDriver driver) => driver.Command("gossip").Locate<UIChat>();

    [Gallery]
    static Locator Whisper(GameDriver driver) => driver.Command("gossip").Locate<UIChat>().Tab((int)ChatType.Whisper).Click("_nameInput");

    Tab[] _tabs = null!;
    Tabs _tabContent = null!;
    Plate _chatBackground = null!, _socialMenu = null!;
    Stack _lines = null!;
    VirtualList<uint> _scrollRect = null!;
    Label _selectedText = null!;
    UISuggestedNames _suggestedNames = null!;
    TextField _nameInput = null!, _input = null!;
    Button _sendButton = null!, _lockButton = null!, _moreButton = null!;
    HudButton _showButton = null!;
    /// <summary>
    /// Indices into s_sizeValue and s_alphaValue. Both start at 0, which means a height of 246 and
    /// the theme's own opacity.
    /// </summary>
    int _currentSizeState, _currentAlphaState;

    /// <summary>The text style of the lines. On a mostly transparent background, letters need a dark outline.</summary>
    internal Look LineLook => s_alphaValue[_currentAlphaState] < 160 ? Look.Text.OnScene : Look.Text;

    protected override Element Layout() => new Column
    {
        Gap = 3,
        With =
        [
            new UIKeyBind(Key.F3) { Pressed = SwitchNameInput }, new UIKeyBind(Key.F4) { Pressed = NextSize }, new UIKeyBind(Key.F5) { Pressed = NextAlpha },
        ],
        Children =
        [
            _showButton = new HudButton(Icon.Chat, T("Show the chat")) { Align = Align.Start, Clicked = () => ChooseState(ChatState.Maximized) },
            SpeakerMenu(),
            _chatBackground = new Plate
            {
                Width = 444, Padding = (6, 0, 6, 6), Fill = Theme.Glass, Border = Theme.LineHigh.Fade(.35f), Corner = Theme.WindowCorner,
                Children = [new Column { Gap = 3, Children = [ChannelTabs(), Lines(), Inputs()] }],
            },
        ],
    };

    /// <summary>
    /// The query is spread into an array, so TabOf runs once per channel, and _tabs holds the same
    /// objects as the tab strip, in the order of UIChatMessage.Channels.
    /// </summary>
    Tabs ChannelTabs() => _tabContent = new Tabs { Children = _tabs = [.. UIChatMessage.Channels.Select(TabOf)] };

    /// <summary>
    /// A change to off is ignored, so that leaving a tab does not call OnTabChange for the channel
    /// being left.
    /// </summary>
    Tab TabOf(ChatType type) => new(UIChatMessage.NameOf(type)) { Changed = on => { if (on) OnTabChange(type); } };

    /// <summary>
    /// The list holds message ids, not texts. The suggested names lie over its lower left corner
    /// and take no height from it, so ShowHeight need not count them.
    /// </summary>
    Stack Lines() => _lines = new()
    {
        Grow = 1,
        Children =
        [
            _scrollRect = new(_ => new UIChatMessage(this, SelectLine)) { EstimatedRowHeight = LINE, Padding = (0, 6, 9, 3), ScrollBarSpace = 0, SticksToEnd = true },
            _suggestedNames = new(WhisperTo) { Place = Place.On(Corner.BottomLeft) },
        ],
    };

    /// <summary>The actions for the speaker of the selected line. They are above the chat, where they cover no lines.</summary>
    Plate SpeakerMenu() => _socialMenu = new Plate
    {
        Align = Align.End, Padding = (Theme.WideGap, 0, 0, 0), Fill = Theme.Ink, Border = Theme.LineHigh, Visible = false,
        Children =
        [
            new Row
            {
                // The width limit keeps a long name from pushing the buttons away, and plain text
                // keeps its characters from acting as markup. The buttons go through WithSelected
                // because the speaker is only known at the click.
                Children =
                [
                    _selectedText = new Label { Look = Look.Value, Lines = 1, IsPlainText = true, MaxWidth = 150 },
                    new Spacer(Theme.Gap),
                    Small("WhisperTo", Icon.Chat, T("Whisper"), () => WithSelected(Channels.WhisperRequest.Invoke)),
                    Small("WriteTo", Icon.Mail, T("Write a letter"), () => WithSelected(Channels.WriteMail.Invoke)),
                    Small("Befriend", Icon.AddPerson, T("Add friend"), () => WithSelected(SendFriendRequest)),
                    Small("Deselect", Icon.Close, Phrase.Close, Deselect),
                ],
            },
        ],
    };

    /// <summary>
    /// The name field refers to _input, which is created after it. That works because the lambda
    /// reads the field when the name is submitted, not while the controls are built.
    /// </summary>
    Row Inputs() => new()
    {
        Children =
        [
            new Row
            {
                // Focus on an empty name field brings up the suggestions, and focus on the message
                // field hides them. A name that is already filled in brings up none on focus.
                Grow = 1, Gap = 3,
                Children =
                [
                    _nameInput = new TextField
                    {
                        Width = 108, Limit = GameDefines.NameLenghtMax, Placeholder = T("To whom"),
                        Changed = _ => OnValidateName(), Submitted = () => _input.TakeFocus(),
                        FocusChanged = has => { if (has && _nameInput.Text == "") SuggestNames(); },
                    },
                    _input = new TextField
                    {
                        Grow = 1, Limit = LONGEST_MESSAGE, Changed = _ => OnInputChange(), Submitted = Submit,
                        FocusChanged = has => { if (has) _suggestedNames.Visible = false; },
                    },
                ],
            },
            _sendButton = Small("Send", Icon.Send, T("Send"), ClickSend),
            _lockButton = Small("Lock", Icon.OpenLock, T("Stop scrolling"), () => LockChat = !LockChat),
            _moreButton = Small("More", Icon.More, T("More"), OpenMenu),
        ],
    };

    static Button Small(string name, Icon icon, Caption hint, Action clicked) =>
        new(icon) { Name = name, Width = SMALL_BUTTON, Clicked = clicked, With = [new UIToolTip(hint)] };

    static void SendFriendRequest(string name) => OutPacket.Create(PacketCode.SOCIAL_FRIEND_ADD).AddString(name).Send();

    /// <summary>
    /// The entries are created anew at each opening, so their conditions use the current State.
    /// Height depends on the maximized state because ShowHeight uses the fixed MINIMIZED height in
    /// a minimized chat, where a new size would not be seen.
    /// </summary>
    void OpenMenu() => ActionMenu.Open(_moreButton,
    [
        new("GoToTop", Icon.Up, T("First line"), _scrollRect.ScrollToTop),
        new("GoToEnd", Icon.Down, T("Last line"), _scrollRect.ScrollToEnd),
        new("Recall", Icon.Refresh, T("Repeat"), () => Recall(next: true)),
        new("Mute", Icon.Muted, T("Mute channels"), () => Overlay.Open(UIChatSetting.List(), _moreButton, gap: 9)),
        new("Height", Icon.Sort, T("{0} ({1})", T("Height"), "F4"), NextSize, State == ChatState.Maximized),
        new("Ground", Icon.Drop, T("{0} ({1})", T("Background"), "F5"), NextAlpha),
        new("Maximize", Icon.Expand, T("All channels"), () => ChooseState(ChatState.Maximized), State != ChatState.Maximized),
        new("Minimize", Icon.Shrink, T("World only"), () => ChooseState(ChatState.Minimized), State != ChatState.Minimized),
        new("Hide", Icon.ClosedEye, T("Hide the chat"), () => ChooseState(ChatState.Hidden)),
    ]);

    /// <summary>
    /// Depends on State, the chosen size and the visibility of the tabs, so it must run again after
    /// a change to any of them.
    /// </summary>
    void ShowHeight()
    {
        var height = State == ChatState.Minimized ? MINIMIZED : s_sizeValue[_currentSizeState];
        // For example, height 246 with tabs leaves 246 - 48 - 39 = 159, which is 7 lines of 21 and
        // a rest of 12 for the padding. Without tabs it is 198, so 9 lines and a rest of 9.
        var listHeight = height - AROUND_LINES - (_tabContent.Visible ? TABS : 0);
        _chatBackground.Height = height;
        // The padding shortens the list to whole lines, so that the top line is not cut off.
        _lines.Padding = (0, listHeight % LINE, 0, 0);
    }

    /// <summary>Selects the next height. By design, F4 does so even in a minimized chat, which shows it once it is maximized.</summary>
    void NextSize()
    {
        // Goes from 246 to 320 to 480 and back to 246.
        _currentSizeState = (_currentSizeState + 1) % s_sizeValue.Length;
        ShowHeight();
    }

    void NextAlpha()
    {
        _currentAlphaState = (_currentAlphaState + 1) % s_alphaValue.Length;
        // Replaces only the alpha, so the theme's colour stays.
        _chatBackground.Fill = Theme.Glass with { A = s_alphaValue[_currentAlphaState] };
        // LineLook depends on the index, so this must come after the index has changed. The step
        // from 96 to 160, for instance, takes the outline from the letters.
        ShowLinesAgain();
    }
}
