namespace Talveria.Engine;

/// <summary>A text for the player: literal, or translated into the player's language whenever it is shown.</summary>
public readonly record struct Caption
{
    public Caption(string? words, int id, object?[] values) => (SourceText, Id, Values) = (words, id, values);

    /// <summary>Translates a caption and fills in its values.</summary>
    public static Func<Caption, string> Resolve { get; set; } = static caption => caption.SourceText ?? "";

    /// <summary>The text before translation.</summary>
    public string? SourceText { get; private init; }

    /// <summary>The text's ID in the game's text table; 0 for none.</summary>
    public int Id { get; }

    /// <summary>The values for the placeholders; null for a literal text.</summary>
    public object?[]? Values { get; }

    public bool IsEmpty => Id == 0 && string.IsNullOrEmpty(SourceText);

    /// <summary>This caption, or the other one if this is empty.</summary>
    public Caption Or(Caption other) => IsEmpty ? other : this;

    /// <summary>The same text with these values.</summary>
    public Caption With(params object?[] values) => new(SourceText, Id, values);

    public override string ToString() => Values is null || IsEmpty ? SourceText ?? "" : Resolve(this);

    /// <summary>Turns an empty text into null, so that the two compare as equal.</summary>
    public static implicit operator Caption(string? text) => new() { SourceText = text is "" ? null : text };
    public static implicit operator string(Caption text) => text.ToString();
}
