namespace Talveria.Client.Startup;

/// <summary>Holds text fields to the server's rules.</summary>
public static class CleanedInput
{
    /// <summary>
    /// Leaves in the field what a rule of <see cref="NameGenerator"/> allows within the field's limit. Call it whenever the text has changed.
    /// </summary>
    public static void Clean(this TextField input, Func<string, int, string> rule) => input.SetTextSilently(rule(input.Text, input.Limit));
}
