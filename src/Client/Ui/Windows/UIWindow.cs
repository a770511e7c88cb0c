using System.Numerics;

namespace Talveria.Client.Ui;

/// <summary>
/// A window: it is shown or hidden, tells so, makes its sounds, and comes to the front when the player uses it. What it
/// shows is a panel: <c>new UIWindow(1339, window => new UIBulletin(window))</c>.
/// </summary>
public partial class UIWindow : Composite, IPointerDrag
{
    public enum VisualState : byte { Shown, Hidden }

    readonly Func<UIWindow, Element>? _content;
    Routine? _motion;
    bool _isHiding;

    /// <summary>A window with a title, in a frame that can be closed.</summary>
    public UIWindow(Caption title, Func<UIWindow, Element>? content = null) : this(content) =>
        (Frame, OpenClip) = (new(title), UIClip.iCreateWindow);

    /// <summary>A window without a frame, as parts of the screen are; its content draws what there is.</summary>
    public UIWindow(Func<UIWindow, Element>? content = null)
    {
        _content = content;
        OwnLayer = true;
        Visible = false;
    }

    // What a scene says of it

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

    /// <summary>Whether Escape hides it while it is in front; unless told, when it has a close button.</summary>
    public bool IsCloseOnEscape { get => _isCloseOnEscape ?? Frame is not null && HasCloseButton; set => _isCloseOnEscape = value; }
    bool? _isCloseOnEscape;

    public bool FocusOnShow { get; init; } = true;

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

    public virtual void Toggle() => Toggle(!IsOpen);

    public void Toggle(bool value)
    {
        if (value) Show();
        else Hide();
    }

    public virtual void Show()
    {
        if (FocusOnShow) Focus();
        if (IsOpen) return;
        Play(OpenSound, OpenClip);
        if (_findsItsPlace) FindPlace();
        else if (Place == _movedTo) MoveTo(Place.Position);
        BlocksPointer = true;
        CurrentVisualState = VisualState.Shown;
        _motion?.Stop();
        _motion = Appear();
        OnStateChangeEvent.Invoke(true);
    }

    public virtual void Hide()
    {
        // A listener may lead here again before the window is closed.
        if (!IsOpen || _isHiding) return;
        _isHiding = true;
        Play(CloseSound, CloseClip);
        LeaveStack();
        try { OnStateChangeEvent.Invoke(false); }
        finally
        {
            _isHiding = false;
            CurrentVisualState = VisualState.Hidden;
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

    protected sealed override Element Layout()
    {
        var content = Content();
        if (Frame is null) return content;
        if (HasCloseButton) Frame.Closed = Hide;
        Frame.IsInFront = false;
        Frame.Add(content);
        return Frame;
    }

    protected override void OnCreate()
    {
        _findsItsPlace = Frame is not null && !HasPlace;
        if (ToggleEvent is not null) Listen(ToggleEvent, value => { if (value != IsOpen) Toggle(value); });
        if (DisplayEvent is not null) Listen(DisplayEvent, Show);
        if (DisconnectEvent is not null) Listen(DisconnectEvent, Hide);
        if (WindowId != WindowId.None) RegisterWindow(this);
    }

    protected override void OnDisable()
    {
        // Whatever was moving stands still while hidden, and must not be found half-way later.
        _motion?.Stop();
        (Alpha, Offset, Scale) = (1, default, 1);
    }

    protected override void OnEnable()
    {
        if (!IsOpen) Visible = false;
    }

    protected override void OnDestroy()
    {
        s_activeWindows.Remove(this);
        UnregisterWindow(this);
    }

    // Place

    bool _findsItsPlace;
    Place? _movedTo;

    /// <summary>Windows without a place of their own stand side by side, from the left.</summary>
    void FindPlace()
    {
        var width = Measure(Screen.Size).X;
        var x = Theme.Margin;
        foreach (var other in s_activeWindows.Where(other => other != this && other._findsItsPlace).OrderBy(static other => other.Place.Position.X))
        {
            var (left, right) = (other.Place.Position.X, other.Place.Position.X + other.Measure(Screen.Size).X);
            if (left < x + width + Theme.Wide && right + Theme.Wide > x) x = right + Theme.Wide;
        }
        if (x + width > Screen.Size.X - Theme.Margin) x = Math.Max(Theme.Margin, Screen.Size.X - Theme.Margin - width);
        Place = Place.At(x, 108);
    }

    /// <summary>The player moves a window by its header; from then on it keeps its place.</summary>
    bool IPointerDrag.OnBeginDrag(PointerEvent e)
    {
        if (Frame is null || Frame.FromScreen(e.PressPosition).Y > WindowFrame.Header) return false;
        _findsItsPlace = false;
        return true;
    }

    void IPointerDrag.OnDrag(PointerEvent e) => MoveTo(Screen.ToUnits(new Vector2(ScreenBox.Left, ScreenBox.Top) + e.Move));

    /// <summary>The header stays within reach, also when the screen has become smaller meanwhile.</summary>
    void MoveTo(Vector2 place) =>
        _movedTo = Place = Place.At(Math.Clamp(place.X, 108 - Extent.X, Screen.Size.X - 108), Math.Clamp(place.Y, 0, Screen.Size.Y - WindowFrame.Header));

    void IPointerDrag.OnEndDrag(PointerEvent e) { }
}
