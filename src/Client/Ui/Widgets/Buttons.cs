namespace Talveria.Client.Ui;

/// <summary>Replaces the click sound of the button or toggle on its node: <c>With = [new UIButtonSound(UIClip.iRepair)]</c></summary>
public sealed class UIButtonSound(UIClip clip) : Component
{
    internal static void Play(Control control)
    {
        var sound = control.Node.Get<UIButtonSound>()?.Clip ?? UIClip.iButtonClick;
        if (sound != UIClip.None) AudioManager.PlayClip($"{sound}");
    }

    UIClip Clip => clip;
}

/// <summary>A button with a cooldown after each click, against repeated requests. Only the gallery uses it.</summary>
public sealed class UIButtonExtension(Caption text) : Button(text)
{
    Routine? _cooldown;

    /// <summary>The cooldown in seconds.</summary>
    public double DisableTime { get; init; } = 10;

    protected override void OnCreate() => Listen(OnClick, StartCooldown);

    void StartCooldown()
    {
        SetButtonStatus(false);
        _cooldown = Later(DisableTime, () => SetButtonStatus(true), evenHidden: true);
    }

    /// <summary>Enables or disables the button, and cancels a running cooldown.</summary>
    public void SetButtonStatus(bool value)
    {
        _cooldown?.Stop();
        Interactable = value;
    }
}

/// <summary>A button that asks for confirmation. Only the gallery uses it.</summary>
public sealed class UiButtonWithPrompt(Caption text, Caption prompt) : Button(text)
{
    public Action? Accepted { get; init; }

    protected override void OnCreate() => Listen(OnClick, () => PopUp.Ask(this, new() { Content = prompt, Accept = Caption, OnAccept = Accepted }));
}
