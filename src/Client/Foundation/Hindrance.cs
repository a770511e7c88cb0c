namespace Talveria.Client.Foundation;

/// <summary>The reason why an action is not possible right now; empty if it is.</summary>
/// <param name="IsCertain">The action is blocked. Otherwise the reason is only shown, because the server may allow the action.</param>
public readonly record struct Hindrance(Caption Text, bool IsCertain)
{
    public static Hindrance Perhaps(Caption text) => new(text, IsCertain: false);

    public static implicit operator Hindrance(Caption text) => new(text, !text.IsEmpty);

    public bool IsEmpty => Text.IsEmpty;

    public Hindrance Or(Hindrance other) => IsEmpty ? other : this;
}
