using System.Runtime.CompilerServices;

namespace Talveria.Client.Foundation;

/// <summary>Asks for a message box, from anywhere. Whoever shows them listens; with nobody there, nothing happens.</summary>
public static class PopUp
{
    static readonly ConditionalWeakTable<Component, PopUpData> s_questions = [];

    public static Signal<PopUpData> OnRequest { get; } = new();
    public static Signal<PopUpData> OnWithdraw { get; } = new();

    public static void Show(PopUpData data) => OnRequest.Invoke(data);
    public static void Show(Caption title, Caption content) => Show(new PopUpData { Title = title, Content = content });

    /// <summary>
    /// Asks yes or no, in place of the asker's last question: else a double click would ask twice, and accept twice. The question
    /// closes with its asker, unless it names another source.
    /// </summary>
    public static void Ask(Component asker, PopUpData question)
    {
        WithdrawQuestion(asker);
        // Only these two kinds have a button that says no.
        var kind = question.TypePopUp == PopUpType.CHECKBOX ? PopUpType.CHECKBOX : PopUpType.FULL;
        question = question with { TypePopUp = kind, Source = question.Source ?? asker.Node };
        s_questions.Add(asker, question);
        Show(question);
    }

    public static void WithdrawQuestion(Component asker)
    {
        if (s_questions.Remove(asker, out var question)) Withdraw(question);
    }

    /// <summary>Closes the box of a request without an answer, if it is still open.</summary>
    public static void Withdraw(PopUpData? data)
    {
        if (data is not null) OnWithdraw.Invoke(data);
    }

    public static void ShowError(Caption content, int instanceId = 0) =>
        Show(new PopUpData { TypePopUp = PopUpType.ERROR, Content = content, InstanceId = instanceId });

    public static void ShowNotification(Caption text) => Show(new PopUpData { TypePopUp = PopUpType.NOTIFICATION, Content = text });
}

/// <summary>CLEAN has no buttons, SIMPLE one, FULL two; CHECKBOX is accepted only once its box is ticked.</summary>
public enum PopUpType { CLEAN, SIMPLE, FULL, NOTIFICATION, CHECKBOX, ERROR }

/// <summary>A message box to be shown.</summary>
public sealed record PopUpData
{
    public PopUpType TypePopUp { get; init; } = PopUpType.SIMPLE;
    public Caption Title { get; init; } = "";
    public Caption Content { get; init; } = "";

    /// <summary>Labels; an empty one leaves the usual text.</summary>
    public Caption Accept { get; init; } = "";
    public Caption Cancel { get; init; } = "";
    public Caption Checkbox { get; init; } = "";

    /// <summary>Adjusts the box once it is filled.</summary>
    public Action<Element>? OnCreate { get; init; }

    /// <summary>Says what speaks against accepting just now, such as a price. The box shows it; if it is certain, the player can't accept.</summary>
    public Func<Hindrance>? Hindrance { get; init; }

    /// <summary>Accepting destroys something: its button warns.</summary>
    public bool IsDanger { get; init; }

    public Action? OnAccept { get; init; }
    public Action? OnCancel { get; init; }

    /// <summary>Both buttons do something, so a player who closes the box chooses neither.</summary>
    public bool IsChoice { get; init; }

    /// <summary>The box counts as cancelled when this node is gone or hidden.</summary>
    public Node? Source { get; init; }

    /// <summary>Seconds after which the box closes by itself; 0 for never.</summary>
    public int DurationTime { get; init; }

    /// <summary>While a box with a number above 0 is open, a second one with the same number is dropped.</summary>
    public int InstanceId { get; init; }
    public bool DestroyOnSceneChange { get; init; }
}
