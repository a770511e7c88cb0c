/*
 * Builds the notification list, a scrolling column above a pager, and the plates in it. Refresh
 * hands the notifications to _rows, whose factory gives each plate the callbacks View, Select and
 * Remove. The plate's Show then fills in one notification and reports it through view if it is
 * unread.
 */
namespace Talveria.Client.Ui;

partial class UINotification
{
    [Gallery] static Locator Sample(GameDriver driver) => driver.Open<UINotification>();

    Rows<NotificationData> _rows = null!;
    Pager _searchListPage = null!;

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Children =
        [
            new ScrollView
            {
                Width = 444, Height = 420,
                Children =
                [
                    _rows = new Rows<NotificationData>(_ => new UINotificationItem(View, Select, Remove))
                    {
                        Gap = 9,
                        Empty = new EmptyState(Icon.Bell, T("Nothing here yet")),
                    },
                ],
            },
            _searchListPage = new Pager { Changed = AskForPage },
        ],
    };

    /// <summary>Lists the newest first. A closed window lists nothing, because that would mark the notifications as read.</summary>
    void Refresh()
    {
        // Reverse relies on _notifications yielding the oldest first.
        if (window.IsOpen) _rows.Fill(_notifications.Values.Reverse());
    }
}

/// <summary>One notification in the list.</summary>
sealed class UINotificationItem(Action<NotificationData> view, Action<NotificationData> select, Action<NotificationData> remove)
    : Panel, IRow<NotificationData>, IPointerClick
{
    NotificationPlate _frame = null!;
    Label _time = null!;
    /// <summary>
    /// Replaced by each Show. The close button and the click read it when pressed, so they act on
    /// the notification displayed at that moment.
    /// </summary>
    NotificationData _data = null!;

    protected override Element Layout() => _frame = new NotificationPlate
    {
        Shadow = null,
        Extra = [_time = new Label { Look = Look.Hint }, new Button(Icon.Close) { Size = (24, 24), IconSize = 15, Clicked = () => remove(_data) }],
    };

    /// <summary>
    /// Sets each part even when a value is absent, so nothing of an earlier notification remains.
    /// </summary>
    public void Show(NotificationData data)
    {
        _data = data;
        _frame.Title = data.Title;
        _frame.Text = data.Content;
        _frame.Icon = data.MailId != 0 ? Icon.Mail : Icon.Bell;
        _frame.Border = data.Color ?? Theme.Line;
        // Computed only here, so the displayed age stands still until the next Show.
        _time.Text = data.GetAge();
        if (!data.IsRead) view(data);
    }

    void IPointerClick.OnPointerClick(PointerEvent e) => select(_data);
}
