namespace Talveria.Client.Foundation;

/// <summary>A problem with an action that the player is about to confirm; empty if there is none.</summary>
/// <param name="IsError">The action is blocked. Otherwise the text is only shown, because the server may allow the action.</param>
public readonly record struct ConfirmationIssue(Caption Text, bool IsError)
{
    public static ConfirmationIssue Warning(Caption text) => new(text, IsError: false);

    public static implicit operator ConfirmationIssue(Caption text) => new(text, !text.IsEmpty);

    public bool IsEmpty => Text.IsEmpty;

    public ConfirmationIssue Or(ConfirmationIssue other) => IsEmpty ? other : this;
}
