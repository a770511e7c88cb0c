using System.Globalization;
using System.Net;
using System.Text.RegularExpressions;

namespace Talveria.Realm;

/// <summary>What a page of the checkout offers.</summary>
/// <param name="Credit">Hands it over; false when that can no longer be done.</param>
public sealed record Sale(Caption Name, Func<bool> Credit);

/// <summary>
/// The pages on which other realms take money. These take none: a page says what is to be had, and its link credits that.
/// The link works only once, so a page that is loaded again buys nothing.
/// </summary>
public sealed partial class Checkout(PracticeRealm realm)
{
    public const string PATH = "/checkout/";

    /// <summary>Players who see prices in money are told this before the page opens.</summary>
    public static readonly Caption TakesNoMoney = T("This is the practice realm on your own machine. No money is involved.");

    const string CREDIT = "credit";
    const int MOST_WAITING = 64;

    readonly Dictionary<string, Func<uint, string, Sale?>> _counters = [];
    readonly OrderedDictionary<string, Sale> _waiting = [];

    /// <summary>Opens a counter. It is asked with the number and the token of an address, and has no sale for those that it doesn't know.</summary>
    public void Sells(string counter, Func<uint, string, Sale?> find) => _counters.Add(counter, find);

    /// <summary>The address that the game is told. The game adds number and token.</summary>
    public string Endpoint(string counter) => $"http://127.0.0.1:{realm.Web.Port}{PATH}{counter}/";

    public static Caption Price(int cents) => T("€ {0:0.00}", cents / 100m);

    /// <summary>Where the link of a page leads, if it has one.</summary>
    public static string? LinkOf(string page) => Link().Match(page) is { Success: true } link ? link.Groups[1].Value : null;

    /// <summary>The page of a path with its query.</summary>
    public string Visit(string path)
    {
        var parts = Address().Match(path).Groups;
        var counter = parts[1].Value;
        var id = parts[2].Value;
        var token = parts[3].Value;
        if (counter == CREDIT && _waiting.Remove(id, out var paid) && paid.Credit()) return Page(paid.Name, T("It is yours. You can close this page."));
        var isNumber = uint.TryParse(id, CultureInfo.InvariantCulture, out var number);
        if (!isNumber || _counters.GetValueOrDefault(counter)?.Invoke(number, token) is not { } sale)
            return Page(T("Nothing is waiting here"), T("This purchase is settled or has run out. Choose it again in the game."));

        var ticket = Guid.NewGuid().ToString("N");
        if (_waiting.Count == MOST_WAITING) _waiting.RemoveAt(0);
        _waiting.Add(ticket, sale);
        return Page(sale.Name, $"""<a href="{PATH}{CREDIT}/{ticket}">{T("Take it for nothing")}</a>""");
    }

    /// <summary>The page of a path, for another thread than the realm's own.</summary>
    internal Task<string> VisitAsync(string path)
    {
        var page = new TaskCompletionSource<string>(TaskCreationOptions.RunContinuationsAsynchronously);
        realm.Post(() => page.SetResult(Visit(path)));
        return page.Task;
    }

    static string Page(string title, string line) => $$"""
        <!doctype html>
        <html>
        <meta charset="utf-8"><meta name="referrer" content="no-referrer"><meta name="viewport" content="width=device-width">
        <title>Talveria</title>
        <style>
          body { background: #0B1217; color: #F1EADD; font: 18px/1.5 Lato, sans-serif; text-align: center; margin: 18vh auto; max-width: 30em }
          h1 { font: 42px "EB Garamond", serif }
          a { display: inline-block; background: #F0A23A; color: #0B1217; font-weight: bold; padding: 12px 24px; text-decoration: none }
          small { color: #9FAFB3 }
        </style>
        <h1>{{WebUtility.HtmlEncode(title)}}</h1>
        <p>{{line}}</p>
        <small>{{TakesNoMoney}}</small>
        </html>
        """;

    [GeneratedRegex("^" + PATH + @"(\w+)/(\w+)(?:\?jwt=(.+))?$")] private static partial Regex Address();
    [GeneratedRegex("href=\"([^\"]+)\"")] private static partial Regex Link();
}
