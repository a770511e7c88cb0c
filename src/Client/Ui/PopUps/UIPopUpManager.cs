namespace Talveria.Client.Ui;

/// <summary>Shows the message boxes that are requested through <see cref="PopUp"/> or by the server.</summary>
public sealed class UIPopUpManager : Panel
{
    static UIPopUpManager? s_live;

    readonly UIPool<UIPopUp> _popupPool;
    readonly UIPool<UIPopUpNotification> _popupNotificationPool;

    /// <summary>The instance ids of the open boxes, so that none opens twice.</summary>
    readonly List<int> _eventList = [];
    readonly Signal<int> _onDisableEvent = new();
    Stack _popUps = null!;
    Column _notices = null!;

    public UIPopUpManager()
    {
        Order = Layers.PopUps;
        _popupPool = new(() => new UIPopUp { OnDisableEvent = _onDisableEvent });
        _popupNotificationPool = new(() => new UIPopUpNotification(notice => _popupNotificationPool!.Add(notice)));
    }

    protected override Element Layout() => new Stack
    {
        Children =
        [
            _popUps = new Stack(),
            _notices = new Column { Gap = 9, OwnLayer = true, RepelsLabels = true, Place = Place.OnScreen(Corner.Top, 744, Docks.TOP_LANE) },
        ],
    };

    /// <summary>The column of the short notices.</summary>
    internal static Element? Notices => s_live.NullIfDestroyed()?._notices;

    static IEnumerable<UIPopUp> Boxes => s_live.NullIfDestroyed()?._popUps.Children.OfType<UIPopUp>() ?? [];

    /// <summary>Whether any box is open. Enter is then meant only for it.</summary>
    public static bool IsActiveInstance() => s_live.NullIfDestroyed() is { } live && live._popUps.Children.Count > 0;

    /// <summary>Whether an open box needs an answer. Other boxes take no key except Enter.</summary>
    internal static bool IsAsking => Boxes.Any(static box => box.IsAsking);

    /// <summary>Whether an open box may be the answer to something that the player sent.</summary>
    internal static bool HasPossibleAnswer => Boxes.Any(static box => !box.IsFromOtherPlayer);

    protected override void OnCreate()
    {
        s_live = this;
        Listen(PopUp.OnRequest, HandlePopUp);
        Listen(_onDisableEvent, id => _eventList.Remove(id));
        On(PacketCode.SHOW_GENERIC_POPUP, HandleGenericPopUp);
    }

    void HandlePopUp(PopUpData data)
    {
        if (data.TypePopUp == PopUpType.NOTIFICATION)
        {
            ShowNotice(data);
            return;
        }
        if (_popUps.Children.OfType<UIPopUp>().Any(box => box.ShowsSame(data))) return;
        if (data.InstanceId > 0)
        {
            if (_eventList.Contains(data.InstanceId)) return;
            _eventList.Add(data.InstanceId);
        }
        _popupPool.Get(_popUps).SetData(data, _popupPool);
    }

    void ShowNotice(PopUpData data)
    {
        if (data.Content.OrEmpty().IsEmpty) return;
        var shown = _notices.Children.OfType<UIPopUpNotification>().FirstOrDefault(notice => notice.Text == data.Content.ToString());
        if (shown is not null) shown.RestartTimer();
        else _popupNotificationPool.Get(_notices).SetData(data);
    }

    static void HandleGenericPopUp(InPacket packet)
    {
        var answerCode = packet.GetUInt16();
        var type = (PopUpType)packet.GetUInt8();
        var title = packet.GetInt32();
        var content = packet.GetInt32();
        PopUp.Show(new PopUpData
        {
            TypePopUp = type,
            Title = TextById(title),
            Content = TextById(content),
            // Equal questions get the same id, so that a repeated one is ignored.
            InstanceId = HashCode.Combine(answerCode, title, content) & int.MaxValue,
            Accept = TextById(packet.GetInt32()),
            Cancel = TextById(packet.GetInt32()),
            Checkbox = TextById(packet.GetInt32()),
            OnAccept = Answer(true),
            OnCancel = Answer(false),
        });

        // With code 0, the server expects no answer.
        Action? Answer(bool value) => answerCode == 0 ? null : () => OutPacket.Create(answerCode).AddBool(value).Send();
    }
}
