namespace Talveria.Client.Foundation;

/// <summary>The reason against a deed just now. By default there is none.</summary>
/// <param name="IsCertain">The deed is bound to fail. Any other hindrance is only shown, for servers have rules of their own.</param>
public readonly record struct Hindrance(Caption Text, bool IsCertain)
{
    public static Hindrance Perhaps(Caption text) => new(text, IsCertain: false);

    public static implicit operator Hindrance(Caption text) => new(text, !text.IsEmpty);

    public bool IsEmpty => Text.IsEmpty;

    public Hindrance Or(Hindrance other) => IsEmpty ? other : this;
}
