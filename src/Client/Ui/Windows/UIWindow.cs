namespace Talveria.Client.Ui;

/// <summary>
/// A window that can be shown and hidden, with sounds and focus. Its content is a panel:
/// <c>new UIWindow(T("Daily bonus"), window => new DailyBonus(window))</c>.
/// </summary>
public partial class UIWindow : Composite
{
    public enum VisualState : byte { Shown, Hidden }

    readonly Func<UIWindow, Element>? _content;
    Routine? _motion;
    object? _panel;
    bool _isHiding;

    /// <summary>The window is a part of the HUD, which has a fixed position.</summary>
    bool _isInHud;

    /// <summary>A window with a title, in a frame that can be closed.</summary>
    public UIWindow(Caption title, Func<UIWindow, Element>? content = null) : this(content) =>
        (Frame, OpenClip, RepelsLabels) = (new(title), UIClip.iCreateWindow, true);

    /// <summary>A window without a frame, for parts of the HUD and for full screens.</summary>
    public UIWindow(Func<UIWindow, Element>? content = null)
    {
        _content = content;
        OwnLayer = true;
        Visible = false;
    }

    // Configuration

    public VisualState StartingState
    {
        init
        {
            CurrentVisualState = value;
            Visible = IsOpen;
        }
    }

    public WindowId WindowId { get; init; }

    /// <summary>Shows the window when raised with true, hides it with false.</summary>
    public Signal<bool>? ToggleEvent { get; init; }
    public Signal? DisplayEvent { get; init; }

    /// <summary>Hides the window, for example when the connection ends.</summary>
    public Signal? DisconnectEvent { get; init; }

    public UIClip OpenClip { get; init; }
    public UIClip CloseClip { get; init; }

    /// <summary>Custom sounds, which replace the clips.</summary>
    public AudioEventData? OpenSound { get; init; }
    public AudioEventData? CloseSound { get; init; }

    /// <summary>Whether the player may close the frame, with its button and with Escape.</summary>
    public bool HasCloseButton { get; init; } = true;

    /// <summary>Whether Escape closes the focused window. By default it does if there is a close button.</summary>
    public bool IsCloseOnEscape { get => _isCloseOnEscape ?? Frame is not null && HasCloseButton; set => _isCloseOnEscape = value; }
    bool? _isCloseOnEscape;

    /// <summary>What Escape does instead of closing the window.</summary>
    public Action? EscapePressed { get; set; }

    public bool FocusOnShow { get; init; } = true;

    /// <summary>The button at the top left of the frame: <c>Help = new(HelpTopic.ITEMS)</c>.</summary>
    public UIHelp? Help { get; init; }

    public Caption Title
    {
        get => Frame?.Title ?? default;
        set { if (Frame is not null) Frame.Title = value; }
    }

    /// <summary>The frame around the content, if any.</summary>
    protected WindowFrame? Frame { get; }

    // State

    public VisualState CurrentVisualState { get; private set; } = VisualState.Hidden;
    public bool IsOpen => CurrentVisualState == VisualState.Shown;

    /// <summary>Raised with true when the window opens and with false when it closes.</summary>
    public Signal<bool> OnStateChangeEvent { get; } = new();

    /// <summary>Whether the window has something new. Its tile and buttons then show a small lozenge.</summary>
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
        if (!IsOpen && IsSingle && !_isOwnerSet) SetOwner(FocusedWindow);
        if (!IsOpen) CloseConflicting();
        if (FocusOnShow) Focus();
        if (IsOpen) return;
        Play(OpenSound, OpenClip);
        _openedAt = Game.Clock.Now;
        UpdatePlace();
        // A window that is still fading out would not count as new.
        PreventMisclick();
        BlocksPointer = true;
        CurrentVisualState = VisualState.Shown;
        // An open result comes to the front again, so that this window does not hide it unread.
        if (IsInRow && Owner is null) s_all.Find(static other => other is { IsOpen: true, IsResult: true })?.Focus();
        // A picker that was closed during a question may still be dark.
        (_below ?? this).UpdateVeil();
        _motion?.Stop();
        Fill(() => _motion = Appear());
    }

    public virtual void Hide()
    {
        // A listener may call this again before the window is closed.
        if (!IsOpen || _isHiding) return;
        _isHiding = true;
        Play(CloseSound, CloseClip);
        try
        {
            HideAll(other => other.Owner == this);
            Unfocus();
            OnStateChangeEvent.Invoke(false);
        }
        finally
        {
            _isHiding = false;
            _isOwnerSet = false;
            Owner = null;
            CurrentVisualState = VisualState.Hidden;
            // A listener may have called Show, which focuses the window again.
            Unfocus();
            _below?.UpdateVeil();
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

    // Lifecycle

    protected virtual Element Content() => _content?.Invoke(this) ?? new Stack();

    protected sealed override bool IsBuiltLate => true;

    protected sealed override Element Layout()
    {
        // Windows register before any OnCreate runs, so that they can find each other there.
        RegisterWindow(this);
        SetDefaultSize();
        _isInHud = Docks.IsInHud(this);
        _choosesPlace = Frame is not null && !HasPlace && !_isInHud;
        var content = Content();
        _panel = content;
        // Servers refer to windows by path, so each needs a unique name.
        if (Node.Name == nameof(UIWindow) && content is Composite) Node.Name = content.GetType().Name;
        if (Frame is null) return content;
        if (HasCloseButton) Frame.Closed = Hide;
        Frame.IsInFront = false;
        Frame.LeadingButton = Help;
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
        // Animations stop while hidden, and must not leave the window half-way.
        _motion?.Stop();
        Alpha = 1;
        Offset = default;
        Scale = 1;
    }

    protected override void OnEnable()
    {
        // The window was fading out when its parent was hidden.
        if (!IsOpen) Visible = false;
    }

    protected override void OnDestroy()
    {
        s_activeWindows.Remove(this);
        UnregisterWindow(this);
        _below?.NullIfDestroyed()?.UpdateVeil();
    }
}
