namespace Talveria.Client.Ui;

/// <summary>
/// A window: it is shown or hidden, tells so, makes its sounds, and comes to the front when the player uses it. What it
/// shows is a panel: <c>new UIWindow(T("Daily bonus"), window => new DailyBonus(window))</c>.
/// </summary>
public partial class UIWindow : Composite
{
    public enum VisualState : byte { Shown, Hidden }

    readonly Func<UIWindow, Element>? _content;
    Routine? _motion;
    object? _panel;
    bool _isHiding;

    /// <summary>The window is a part of the HUD, which neither makes way for others nor is moved.</summary>
    bool _isInHud;

    /// <summary>A window with a title, in a frame that can be closed.</summary>
    public UIWindow(Caption title, Func<UIWindow, Element>? content = null) : this(content) =>
        (Frame, OpenClip, RepelsLabels) = (new(title), UIClip.iCreateWindow, true);

    /// <summary>A window without a frame, as parts of the screen are; its content draws what there is.</summary>
    public UIWindow(Func<UIWindow, Element>? content = null)
    {
        _content = content;
        OwnLayer = true;
        Visible = false;
    }

    // What a scene sets

    public VisualState StartingState
    {
        init
        {
            CurrentVisualState = value;
            Visible = IsOpen;
        }
    }

    public WindowId WindowId { get; init; }

    /// <summary>Told true, the window shows; told false, it hides.</summary>
    public Signal<bool>? ToggleEvent { get; init; }
    public Signal? DisplayEvent { get; init; }

    /// <summary>Hides the window, as when the connection ends.</summary>
    public Signal? DisconnectEvent { get; init; }

    public UIClip OpenClip { get; init; }
    public UIClip CloseClip { get; init; }

    /// <summary>Sounds of its own, in place of the clips.</summary>
    public AudioEventData? OpenSound { get; init; }
    public AudioEventData? CloseSound { get; init; }

    /// <summary>Whether the player may close the frame, by its button and by Escape.</summary>
    public bool HasCloseButton { get; init; } = true;

    /// <summary>Whether Escape hides the window while it is in front. By default it does if there is a close button.</summary>
    public bool IsCloseOnEscape { get => _isCloseOnEscape ?? Frame is not null && HasCloseButton; set => _isCloseOnEscape = value; }
    bool? _isCloseOnEscape;

    /// <summary>What Escape does instead of closing the window.</summary>
    public Action? Escaped { get; set; }

    public bool FocusOnShow { get; init; } = true;

    /// <summary>The button at the top left of the frame: <c>Help = new(HelpTopic.ITEMS)</c>.</summary>
    public UIHelp? Help { get; init; }

    public Caption Title
    {
        get => Frame?.Title ?? default;
        set { if (Frame is not null) Frame.Title = value; }
    }

    /// <summary>What stands around the content, if anything.</summary>
    protected WindowFrame? Frame { get; }

    // State

    public VisualState CurrentVisualState { get; private set; } = VisualState.Hidden;
    public bool IsOpen => CurrentVisualState == VisualState.Shown;

    /// <summary>Told true when the window opens and false when it closes.</summary>
    public Signal<bool> OnStateChangeEvent { get; } = new();

    /// <summary>Something waits in the window, so its tile and its buttons show the lozenge.</summary>
    public bool HasNews
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            OnNewsChange.Invoke();
        }
    }

    internal Signal OnNewsChange { get; } = new();

    public virtual void Toggle() => Toggle(!IsOpen);

    public void Toggle(bool value)
    {
        if (value) Show();
        else Hide();
    }

    public virtual void Show()
    {
        if (!IsOpen && IsSingle && !_knowsOwner) BelongTo(FocusedWindow);
        if (!IsOpen) MakeWay();
        if (FocusOnShow) Focus();
        if (IsOpen) return;
        Play(OpenSound, OpenClip);
        _openedAt = Game.Clock.Now;
        TakePlace();
        // A window that has not yet faded since the last time would not count as fresh by itself.
        MarkFresh();
        BlocksPointer = true;
        CurrentVisualState = VisualState.Shown;
        // A result that is still open comes to the front again, or this window would hide it unread.
        if (IsInRow && Owner is null) s_all.Find(static other => other is { IsOpen: true, IsResult: true })?.Focus();
        // Even without a window below, this one may still be dark: a picker, for example, that was closed under a question.
        (_below ?? this).Veil();
        _motion?.Stop();
        Fill(() => _motion = Appear());
    }

    public virtual void Hide()
    {
        // A listener may lead here again before the window is closed.
        if (!IsOpen || _isHiding) return;
        _isHiding = true;
        Play(CloseSound, CloseClip);
        try
        {
            HideAll(other => other.Owner == this);
            LeaveStack();
            OnStateChangeEvent.Invoke(false);
        }
        finally
        {
            _isHiding = false;
            _knowsOwner = false;
            Owner = null;
            CurrentVisualState = VisualState.Hidden;
            // A listener may have shown the window again, which brought it back into the stack.
            LeaveStack();
            _below?.Veil();
            BlocksPointer = false;
            _motion?.Stop();
            if (Node.ActiveInTree) _motion = Disappear();
            else Visible = false;
        }
    }

    protected virtual Routine? Appear() => this.Open();
    protected virtual Routine? Disappear() => this.Close();

    static void Play(AudioEventData? sound, UIClip clip)
    {
        if (sound is { } own) AudioManager.PlayClip(own);
        else if (clip != UIClip.None) AudioManager.PlayClip(clip.ToString());
    }

    // Life

    protected virtual Element Content() => _content?.Invoke(this) ?? new Stack();

    protected sealed override bool IsBuiltLate => true;

    protected sealed override Element Layout()
    {
        // A window registers before anything is created, so that every window finds every other one from its first step on.
        RegisterWindow(this);
        TakeSize();
        _isInHud = Docks.IsInHud(this);
        _findsItsPlace = Frame is not null && !HasPlace && !_isInHud;
        var content = Content();
        _panel = content;
        // Servers name a window by its path, so each needs a name of its own.
        if (Node.Name == nameof(UIWindow) && content is Composite) Node.Name = content.GetType().Name;
        if (Frame is null) return content;
        if (HasCloseButton) Frame.Closed = Hide;
        Frame.IsInFront = false;
        Frame.Leading = Help;
        Frame.Add(content);
        return Frame;
    }

    protected override void OnCreate()
    {
        if (ToggleEvent is not null) Listen(ToggleEvent, value => { if (value != IsOpen) Toggle(value); });
        if (DisplayEvent is not null) Listen(DisplayEvent, Show);
        if (DisconnectEvent is not null) Listen(DisconnectEvent, Hide);
    }

    protected override void OnDisable()
    {
        // Whatever was moving stands still while hidden, and must not be found half-way later.
        _motion?.Stop();
        Alpha = 1;
        Offset = default;
        Scale = 1;
    }

    protected override void OnEnable()
    {
        // The window was fading out when what lies around it was hidden.
        if (!IsOpen) Visible = false;
    }

    protected override void OnDestroy()
    {
        s_activeWindows.Remove(this);
        UnregisterWindow(this);
        _below?.Live()?.Veil();
    }
}
