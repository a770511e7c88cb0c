namespace Talveria.Client.Ui;

/// <summary>A message box. It shows one request, runs the action of the answer, and returns to its pool.</summary>
public sealed partial class UIPopUp : UIWindow
{
    PopUpData _data = new();
    UIPool<UIPopUp> _popupPool = null!;

    /// <summary>Raised when a box with an instance id closes.</summary>
    public Signal<int>? OnDisableEvent { get; init; }

    /// <summary>Whether the box can be accepted now: its check box, if any, is ticked, and accepting is not certain to fail.</summary>
    bool IsAcceptable => (_data.TypePopUp != PopUpType.CHECKBOX || _checkbox.Value) && !_isBlocked;

    /// <summary>Enter is ignored during a film, and while the battery saver covers the box.</summary>
    static bool IsEnterBlocked => UIManager.IsCinematic || UIManager.BatterySaverTakesKeys;

    /// <summary>Whether another player asks, for a trade for example. Only such questions have a time limit.</summary>
    internal bool IsFromOtherPlayer => _data.DurationTime > 0 && _cancel.Visible;

    /// <summary>Whether the box needs an answer. With a single button, only an OnCancel shows that an answer is awaited.</summary>
    internal bool IsAsking => _data is not { TypePopUp: PopUpType.SIMPLE or PopUpType.ERROR, OnCancel: null };

    /// <summary>
    /// Whether Enter may be meant for the chat: to send a line, or to start one just when another player's question opens.
    /// </summary>
    bool MayMeanChat => SceneLoader.IsGameplay && (UIManager.KeysAreText || IsFromOtherPlayer);

    /// <summary>The message.</summary>
    public string Text => _content.Text;

    public override bool IsResult => IsMessage(_data);

    /// <summary>Escape is not meant for another player's question that has only just opened.</summary>
    protected override bool IsSkippedByEscape => IsFromOtherPlayer && IsTooNewToClick || base.IsSkippedByEscape;

    /// <summary>Whether a box only shows a message, and closing it has no effect.</summary>
    static bool IsMessage(PopUpData data) => data is { TypePopUp: PopUpType.SIMPLE or PopUpType.ERROR, OnAccept: null, OnCancel: null, OnCreate: null };

    /// <summary>Whether the open box already shows the same message as a new request.</summary>
    internal bool ShowsSame(PopUpData data)
    {
        if (!IsOpen || !IsMessage(data) || !IsMessage(_data)) return false;
        if (data.TypePopUp != _data.TypePopUp) return false;
        return data.Title.ToString() == _data.Title.ToString() && data.Content.ToString() == _data.Content.ToString();
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        Listen(PopUp.OnWithdraw, data => { if (ReferenceEquals(data, _data)) Disable(); });
        Listen(SceneLoader.OnLoadScene, _ => { if (IsOpen && _data.DestroyOnSceneChange) Disable(); });
    }

    public void SetData(PopUpData data, UIPool<UIPopUp> pool)
    {
        _data = data;
        _popupPool = pool;
        Fill(data);
        data.OnCreate?.Invoke(this);
        Show();
        if (data.DurationTime > 0) Later(data.DurationTime, Disable);
        if (data.FindIssue is not null) Every(0.1, UpdateIssue);
    }

    protected override void OnUpdate()
    {
        // The question is cancelled when its source is hidden or destroyed.
        if (_data.Source is { } source && source.NullIfDestroyed() is not { ActiveInTree: true }) Leave();
        else if (Game.Input.Submit && TakesEnter && !IsEnterBlocked && !MayMeanChat)
        {
            // Enter also accepts a box without buttons.
            if (_buttons.Visible) _accept.Click();
            else HandleClickAccept();
        }
    }

    /// <summary>Closing the window counts as "no", or as the only answer.</summary>
    public override void Hide()
    {
        if (_cancel.Visible || !_buttons.Visible) Leave();
        else HandleClickAccept();
    }

    /// <summary>Runs ten times a second, because an issue can end at any time, for example when money arrives.</summary>
    bool UpdateIssue()
    {
        ShowIssue();
        return true;
    }

    void HandleClickAccept()
    {
        ShowIssue();
        if (IsAcceptable) Answer(_data.OnAccept);
    }

    void HandleClickCancel() => Answer(_data.OnCancel);

    /// <summary>Closes the box without a click on a button. That counts as "no", but in an IsChoice box neither action runs.</summary>
    void Leave() => Answer(_data.IsChoice ? null : _data.OnCancel);

    void Answer(Action? action)
    {
        Disable();
        action?.Invoke();
    }

    /// <summary>Closes the box without an answer.</summary>
    public void Disable()
    {
        if (!IsOpen) return;
        base.Hide();
        var id = _data.InstanceId;
        _data = new();
        _popupPool.Add(this);
        if (id > 0) OnDisableEvent?.Invoke(id);
    }
}
