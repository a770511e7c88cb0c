namespace Talveria.Client.Startup;

/// <summary>Lets the app store ask for a review when the game server or a screen requests it. Failures are only logged.</summary>
public sealed class RateAppManager : GameComponent
{
    protected override void OnCreate()
    {
        On(PacketCode.APP_RATE, _ => Run(Review()));
        Listen(Channels.RateApp, () => Run(Review()));
    }

    static IEnumerator<Wait> Review()
    {
        if (AppStore.Open?.Invoke() is not { } store)
        {
            Log.Write("Err 1. NoStore");
            yield break;
        }
        var request = store.RequestReview();
        yield return Wait.Until(() => request.IsCompleted);
        if (HasFailed(request, step: 1)) yield break;
        var launch = store.LaunchReview(request.Result);
        yield return Wait.Until(() => launch.IsCompleted);
        HasFailed(launch, step: 2);
    }

    static bool HasFailed(Task task, int step)
    {
        if (!task.IsCompletedSuccessfully) Log.Write($"Err {step}. {task.Exception?.InnerException?.Message ?? $"{task.Status}"}");
        return !task.IsCompletedSuccessfully;
    }
}

/// <summary>Hides its node, which asks for a review, from the app store's testers.</summary>
public sealed class UIReviewAppContent : Component
{
    protected override void OnCreate()
    {
        if (LoginData.IsAppleTest) Node.Active = false;
    }
}
