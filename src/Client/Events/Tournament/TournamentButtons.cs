using Talveria.Client.Ui;

namespace Talveria.Client.Events;

/// <summary>The HUD button that opens the tournaments. The server may disable it.</summary>
public sealed class TournamentButton() : HudButton(MenuEntry.Tournaments)
{
    [InGameplayScene(Dock.UpperButtons, HudOrder.Tournaments)] static TournamentButton Button() => new();

    protected override void OnCreate()
    {
        base.OnCreate();
        On(PacketCode.TOURNAMENT_BUTTON_STATE, packet => HandleTournamentState(packet.GetBool()));
    }

    void HandleTournamentState(bool isEnabled)
    {
        Interactable = isEnabled;
        Alpha = isEnabled ? 1 : .5f;
    }
}

/// <summary>The HUD icon that calls the player to a tournament. The server sets how long it shows.</summary>
public sealed class TournamentNotificationButton() : HudButton(Icon.Trophy, T("A tournament calls you"))
{
    [InGameplayScene(Dock.Signs, HudOrder.TournamentCall)]
    static TournamentNotificationButton Sign() => new()
    {
        ShowsOnlyWithNews = true, Clicked = Answer, With = [new FeatureElement(FeatureId.Tournament)],
    };

    Routine? _timer;

    protected override void OnCreate()
    {
        base.OnCreate();
        On(PacketCode.TOURNAMENT_NOTIFICATION_SHOW, packet => SetState(packet.GetInt64()));
        Listen(NetworkManager.OnDisconnect, () => SetState(0));
    }

    /// <summary>Opens or reopens the list of tournaments. A server may respond by showing the player's match.</summary>
    static void Answer()
    {
        UIWindow.GetWindow<UiTournaments>()?.Hide();
        MenuTile.Of(MenuEntry.Tournaments)?.Open();
    }

    void SetState(long seconds)
    {
        _timer?.Stop();
        HasNews = seconds > 0;
        MenuTile.Of(MenuEntry.Tournaments)?.HasNews = HasNews;
        if (HasNews) _timer = Later(seconds, () => SetState(0), evenHidden: true);
    }
}
