namespace Talveria.Client.Ui;

/// <summary>Beside a button or switch: its own sound in place of the usual one. <c>With = [new UIButtonSound(UIClip.iRepair)]</c></summary>
public sealed class UIButtonSound(UIClip clip) : Component
{
    internal static void Play(Control control)
    {
        var sound = control.Node.Get<UIButtonSound>()?.Clip ?? UIClip.iButtonClick;
        if (sound != UIClip.None) AudioManager.PlayClip($"{sound}");
    }

    UIClip Clip => clip;
}

/// <summary>A button that rests after each click, so that nobody asks twice. Only the gallery shows it.</summary>
public sealed class UIButtonExtension(Caption text) : Button(text)
{
    Routine? _rest;

    /// <summary>Seconds.</summary>
    public double DisableTime { get; init; } = 10;

    protected override void OnCreate() => Listen(OnClick, Rest);

    void Rest()
    {
        SetButtonStatus(false);
        _rest = Later(DisableTime, () => SetButtonStatus(true), evenHidden: true);
    }

    /// <summary>Allows or forbids clicks from now on, and ends a rest that is under way.</summary>
    public void SetButtonStatus(bool value)
    {
        _rest?.Stop();
        Interactable = value;
    }
}

/// <summary>A button that asks before it does anything. Only the gallery shows it.</summary>
public sealed class UiButtonWithPrompt(Caption text, Caption prompt) : Button(text)
{
    public Action? Accepted { get; init; }

    protected override void OnCreate() => Listen(OnClick, () => PopUp.Ask(this, new() { Content = prompt, Accept = Caption, OnAccept = Accepted }));
}
