using Talveria.Client.Foundation;
using Talveria.Engine;

namespace Talveria.Client.Ui;

/// <summary>A bell that shows only while something is unread, with how much it is.</summary>
public sealed class UINotificationButton : Panel
{
    Button _button = null!;

    public Action? Clicked { get; init; }

    protected override Element Layout() => _button = new Button(Icon.Bell, "") { Clicked = Clicked };

    protected override void OnCreate()
    {
        Visible = false;
        Listen(Channels.NotificationCount, count =>
        {
            _button.Text = $"{count}";
            Visible = count > 0;
        });
    }
}
