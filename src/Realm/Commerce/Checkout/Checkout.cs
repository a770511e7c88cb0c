using System.Globalization;
using System.Net;
using System.Text.RegularExpressions;

namespace Talveria.Realm;

/// <summary>A purchase that a checkout page offers.</summary>
/// <param name="Deliver">Delivers the purchase; returns false if that is no longer possible.</param>
public sealed record Sale(Caption Name, Func<bool> Deliver);

/// <summary>
/// The web pages that complete a purchase. This realm takes no money: each page has a link that delivers the purchase for free.
/// A link works only once, so reloading its page delivers nothing twice.
/// </summary>
public sealed partial class Checkout(PracticeRealm realm)
{
    public const string PATH = "/checkout/";

    /// <summary>Shown to players who see prices in money, before a page opens.</summary>
    public static readonly Caption NoMoneyNotice = T("This is the practice realm on your own machine. No money is involved.");

    const string CREDIT = "credit";
    const int MAX_LINKS = 64;

    readonly Dictionary<string, Func<uint, string, Sale?>> _products = [];

    /// <summary>Purchases that are not delivered yet, by the ticket in their link.</summary>
    readonly OrderedDictionary<string, Sale> _links = [];

    /// <summary>Adds a product, whose name is the third part of the path.</summary>
    /// <param name="find">Returns the sale for the number and token of a URL, or null.</param>
    public void AddProduct(string product, Func<uint, string, Sale?> find) => _products.Add(product, find);

    /// <summary>The base URL of a product, to which the client adds number and token. It contains the language of the player who gets it.</summary>
    public string Endpoint(string product) => $"http://127.0.0.1:{realm.Web.Port}{PATH}{TextLanguage}/{product}/";

    public static Caption Price(int cents) => T("€ {0:0.00}", cents / 100m);

    /// <summary>The path in the link of a page; null if the page has none.</summary>
    public static string? LinkOf(string page) => Link().Match(page) is { Success: true } link ? link.Groups[1].Value : null;

    /// <summary>Returns the HTML page for a path with its query.</summary>
    public string Visit(string path)
    {
        var parts = Address().Match(path).Groups;
        var language = parts[1].Value;
        var product = parts[2].Value;
        var id = parts[3].Value;
        var token = parts[4].Value;
        using var scope = UseLanguage(SystemLanguage.IsKey(language) ? language : TextLanguage);
        if (product == CREDIT && _links.Remove(id, out var paid) && paid.Deliver()) return Page(paid.Name, T("It is yours. You can close this page."));
        var isNumber = uint.TryParse(id, CultureInfo.InvariantCulture, out var number);
        if (!isNumber || _products.GetValueOrDefault(product)?.Invoke(number, token) is not { } sale)
            return Page(T("Nothing is waiting here"), T("This purchase is settled or has run out. Choose it again in the game."));

        var ticket = Guid.NewGuid().ToString("N");
        if (_links.Count == MAX_LINKS) _links.RemoveAt(0);
        _links.Add(ticket, sale);
        return Page(sale.Name, $"""<a href="{PATH}{TextLanguage}/{CREDIT}/{ticket}">{T("Take it for nothing")}</a>""");
    }

    /// <summary>Like <see cref="Visit"/>, but for any thread.</summary>
    internal Task<string> VisitAsync(string path)
    {
        var visit = new Task<string>(() => Visit(path), TaskCreationOptions.RunContinuationsAsynchronously);
        realm.Post(visit.RunSynchronously);
        return visit;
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
        <small>{{NoMoneyNotice}}</small>
        </html>
        """;

    [GeneratedRegex("^" + PATH + @"(\w+)/(\w+)/(\w+)(?:\?jwt=(.+))?$")] private static partial Regex Address();
    [GeneratedRegex("href=\"([^\"]+)\"")] private static partial Regex Link();
}
