using System.Runtime.CompilerServices;

namespace Talveria.Client.Foundation;

/// <summary>Requests message boxes from anywhere in the game. Without a listener nothing happens.</summary>
public static class PopUp
{
    static readonly ConditionalWeakTable<Component, PopUpData> s_questions = [];

    public static Signal<PopUpData> OnRequest { get; } = new();
    public static Signal<PopUpData> OnWithdraw { get; } = new();

    public static void Show(PopUpData data) => OnRequest.Invoke(data);
    public static void Show(Caption title, Caption content) => Show(new PopUpData { Title = title, Content = content });

    /// <summary>
    /// Asks a yes/no question. It replaces the asker's previous one, so that a double click cannot ask and accept twice. The box
    /// closes with the asker, unless the question has another source.
    /// </summary>
    public static void Ask(Component asker, PopUpData question)
    {
        WithdrawQuestion(asker);
        // Only these two types have a cancel button.
        var type = question.TypePopUp == PopUpType.CHECKBOX ? PopUpType.CHECKBOX : PopUpType.FULL;
        question = question with { TypePopUp = type, Source = question.Source ?? asker.Node };
        s_questions.Add(asker, question);
        Show(question);
    }

    public static void WithdrawQuestion(Component asker)
    {
        if (s_questions.Remove(asker, out var question)) Withdraw(question);
    }

    /// <summary>Closes the box of a request, if it is still open, without calling OnAccept or OnCancel.</summary>
    public static void Withdraw(PopUpData? data)
    {
        if (data is not null) OnWithdraw.Invoke(data);
    }

    public static void ShowError(Caption content, int instanceId = 0) =>
        Show(new PopUpData { TypePopUp = PopUpType.ERROR, Content = content, InstanceId = instanceId });

    public static void ShowNotification(Caption text) => Show(new PopUpData { TypePopUp = PopUpType.NOTIFICATION, Content = text });
}

/// <summary>CLEAN has no buttons, SIMPLE and ERROR have one, FULL has two. CHECKBOX can only be accepted while ticked. NOTIFICATION is a short notice.</summary>
public enum PopUpType { CLEAN, SIMPLE, FULL, NOTIFICATION, CHECKBOX, ERROR }

public sealed record PopUpData
{
    public PopUpType TypePopUp { get; init; } = PopUpType.SIMPLE;
    public Caption Title { get; init; } = "";
    public Caption Content { get; init; } = "";

    /// <summary>Labels; an empty one keeps the default text.</summary>
    public Caption Accept { get; init; } = "";
    public Caption Cancel { get; init; } = "";
    public Caption Checkbox { get; init; } = "";

    /// <summary>Called with the box once it is filled, to adjust it.</summary>
    public Action<Element>? OnCreate { get; init; }

    /// <summary>Returns what speaks against accepting, such as missing money. The box shows it, and an error disables its button.</summary>
    public Func<ConfirmationIssue>? FindIssue { get; init; }

    /// <summary>Accepting destroys something, so its button is red.</summary>
    public bool IsDanger { get; init; }

    public Action? OnAccept { get; init; }
    public Action? OnCancel { get; init; }

    /// <summary>Both buttons do something, so closing the box calls neither OnAccept nor OnCancel.</summary>
    public bool IsChoice { get; init; }

    /// <summary>The box counts as cancelled when this node is destroyed or hidden.</summary>
    public Node? Source { get; init; }

    /// <summary>Seconds until the box closes by itself; 0 for never.</summary>
    public int DurationTime { get; init; }

    /// <summary>While a box with an id above 0 is open, requests with the same id are ignored.</summary>
    public int InstanceId { get; init; }
    public bool DestroyOnSceneChange { get; init; }
}
