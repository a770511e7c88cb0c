namespace Talveria.Client.Startup;

/// <summary>Applies the server's rules for names and texts to text fields.</summary>
public static class CleanedInput
{
    /// <summary>Removes what a rule of <see cref="NameGenerator"/> forbids. Call it whenever the text has changed.</summary>
    public static void Clean(this TextField input, Func<string, int, string> rule) => input.SetTextSilently(rule(input.Text, input.Limit));
}
