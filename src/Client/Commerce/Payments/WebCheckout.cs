namespace Talveria.Client.Commerce;

/// <summary>Opens the web page for a payment. Its address may contain the login token, so it is neither shown nor logged.</summary>
public static class WebCheckout
{
    public static string WithToken(string endpoint, uint id, string token) => $"{endpoint}{id}?jwt={token}";

    /// <summary>Creates the question whether to open the page in the browser.</summary>
    /// <param name="ended">Called with true if the page was opened.</param>
    public static PopUpData Question(Caption title, string address, Action<bool> ended) => new()
    {
        TypePopUp = PopUpType.FULL,
        Title = title,
        Content = T(1398, "The checkout opens in your browser. Do you want to go on?"),
        Accept = T("Go on"),
        Cancel = Phrase.Cancel,
        OnAccept = () => ended(AppHelper.OpenURL(address.Trim())),
        OnCancel = () => ended(false),
    };
}
