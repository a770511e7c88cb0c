namespace Talveria.Client.Ui;

/// <summary>A message box: it shows one request, acts on the answer, and rests in its pool until the next.</summary>
public sealed partial class UIPopUp : UIWindow
{
    PopUpData _data = new();
    UIPool<UIPopUp> _popupPool = null!;
    bool _isCinematic;

    /// <summary>Tells the instance id of a box that closes.</summary>
    public Signal<int>? OnDisableEvent { get; init; }

    /// <summary>Whether the box can be accepted just now: its check box, if it has one, is ticked, and nothing is sure to hinder the deed.</summary>
    bool IsAcceptable => (_data.TypePopUp != PopUpType.CHECKBOX || _checkbox.Value) && !_isHindered;

    /// <summary>Whether a film or the battery saver hides the box, and Enter means that instead.</summary>
    bool IsCovered => _isCinematic || UIManager.BatterySaverTakesKeys;

    /// <summary>Whether somebody else asks the player, as for a trade. Only such questions have a time limit.</summary>
    internal bool IsUnasked => _data.DurationTime > 0 && _cancel.Visible;

    /// <summary>Whether the box waits for an answer. One with a single button does so only if cancelling it also does something.</summary>
    internal bool IsAsking => _data is not { TypePopUp: PopUpType.SIMPLE or PopUpType.ERROR, OnCancel: null };

    /// <summary>
    /// Whether Enter may be meant for the chat: it ends the line that the player writes, or begins one just when an unasked question comes.
    /// </summary>
    bool MayMeanChat => SceneLoader.IsGameplay && (UIManager.KeysAreText || IsUnasked);

    /// <summary>What the box says.</summary>
    public string Text => _content.Text;

    public override bool IsResult => OnlyTells(_data);

    /// <summary>An unasked question that has only just come leaves Escape to what lies behind it.</summary>
    protected override bool LetsEscapePass => IsUnasked && IsFresh || base.LetsEscapePass;

    /// <summary>Whether a box merely says something, and nothing happens when the player closes it.</summary>
    static bool OnlyTells(PopUpData data) => data is { TypePopUp: PopUpType.SIMPLE or PopUpType.ERROR, OnAccept: null, OnCancel: null, OnCreate: null };

    /// <summary>Whether the open box already says the same as a new request, and nothing would follow from either.</summary>
    internal bool IsSaying(PopUpData data)
    {
        if (!IsOpen || !OnlyTells(data) || !OnlyTells(_data)) return false;
        if (data.TypePopUp != _data.TypePopUp) return false;
        return data.Title.ToString() == _data.Title.ToString() && data.Content.ToString() == _data.Content.ToString();
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        Listen(Channels.CinematicState, value => _isCinematic = value);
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
        if (data.Hindrance is not null) Every(0.1, FollowHindrance);
    }

    protected override void OnUpdate()
    {
        // The question goes with whoever asked it.
        if (_data.Source is { } source && source.Live() is not { ActiveInTree: true }) Leave();
        else if (Game.Input.Submit && TakesEnter && !IsCovered && !MayMeanChat)
        {
            // Enter also accepts a box without buttons, which has none to click.
            if (_buttons.Visible) _accept.Click();
            else HandleClickAccept();
        }
    }

    /// <summary>Closing the window is the answer "no", or the only answer that there is.</summary>
    public override void Hide()
    {
        if (_cancel.Visible || !_buttons.Visible) Leave();
        else HandleClickAccept();
    }

    /// <summary>The hindrance can go at any moment, for example when money arrives, so it is checked again ten times a second.</summary>
    bool FollowHindrance()
    {
        ShowHindrance();
        return true;
    }

    void HandleClickAccept()
    {
        ShowHindrance();
        if (IsAcceptable) Answer(_data.OnAccept);
    }

    void HandleClickCancel() => Answer(_data.OnCancel);

    /// <summary>Closes the box without a choice. That counts as "no", unless the cancel button would do something of its own.</summary>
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
