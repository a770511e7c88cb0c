namespace Talveria.Client.Foundation;

/// <summary>The reason why an action is not possible right now; empty if it is.</summary>
/// <param name="IsError">The action is blocked. Otherwise the reason is only shown, because the server may allow the action.</param>
public readonly record struct ConfirmationIssue(Caption Text, bool IsError)
{
    public static ConfirmationIssue Warning(Caption text) => new(text, IsError: false);

    public static implicit operator ConfirmationIssue(Caption text) => new(text, !text.IsEmpty);

    public bool IsEmpty => Text.IsEmpty;

    public ConfirmationIssue Or(ConfirmationIssue other) => IsEmpty ? other : this;
}
