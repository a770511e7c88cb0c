namespace Talveria.Client.Ui;

/// <summary>A bell that shows only while something is unread, with how much it is.</summary>
public sealed class UINotificationButton : Panel
{
    Button _button = null!;
    int _count;

    public Action? Clicked { get; init; }

    protected override Element Layout() => _button = new Button(Icon.Bell, "") { Clicked = Clicked };

    protected override void OnCreate()
    {
        Visible = false;
        Listen(Channels.NotificationCount, count =>
        {
            _count = count;
            Show();
        });
        Listen(SceneLoader.OnLoadScene, _ => Show());
    }

    void Show()
    {
        _button.Text = $"{_count}";
        Visible = _count > 0 && SceneLoader.IsGameplay;
    }
}
