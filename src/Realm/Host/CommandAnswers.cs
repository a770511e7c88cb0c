using System.Globalization;
using System.Numerics;

namespace Talveria.Realm;

/// <summary>A chat command, such as #help.</summary>
sealed record Command(string Name, string Subject, Caption Help, Action<Session, string[]> Run, bool IsForNewcomers)
{
    public string Usage => $"#{Name} {Help}";
}

/// <summary>Cancels a command. The player sees the message.</summary>
public sealed class CommandFault(string message) : Exception(message);

/// <summary>Parses the arguments of a command. A missing or invalid one throws a <see cref="CommandFault"/>.</summary>
public static class CommandArguments
{
    const byte HIGHEST_ITEM_LEVEL = 15;

    /// <param name="defaultValue">The default for a missing argument; null if it is required.</param>
    public static TNumber Number<TNumber>(this string[] words, int place, TNumber least, TNumber most, TNumber? defaultValue = null)
        where TNumber : struct, INumber<TNumber>
    {
        if (place >= words.Length && defaultValue is { } value) return value;
        var isNumber = TNumber.TryParse(words.ElementAtOrDefault(place), CultureInfo.InvariantCulture, out var number);
        // NaN fails both comparisons, so it is rejected, too.
        if (isNumber && number >= least && number <= most) return number;
        throw new CommandFault(T("It takes a number from {0} to {1}.", least, most));
    }

    /// <summary>Accepts every value of the type.</summary>
    public static TNumber Number<TNumber>(this string[] words, int place) where TNumber : struct, INumber<TNumber>, IMinMaxValue<TNumber> =>
        words.Number(place, TNumber.MinValue, TNumber.MaxValue);

    public static string Word(this string[] words, int place) => words.ElementAtOrDefault(place) ?? throw new CommandFault(T("A word is missing."));
    public static ItemInfo Item(this string[] words, int place) =>
        ItemList.Find(words.Number<ushort>(place)) ?? throw new CommandFault(T("There is no such item."));
    public static byte ItemLevel(this string[] words, int place) => words.Number<byte>(place, 0, HIGHEST_ITEM_LEVEL, defaultValue: 0);
}

/// <summary>Runs chat commands, and adds general ones such as #help.</summary>
sealed class CommandAnswers : Answers
{
    public CommandAnswers(PracticeRealm realm) : base(realm)
    {
        Command("help", T("[word]: the commands of a subject, or those that have to do with a word"), Help);
        Command("hero", T("makes you strong and rich, with all that it takes to try everything"),
            (player, _) =>
            {
                realm.Hooks.HeroCommand.Raise(player);
                if (player.Character.Points is > 0 and var points) player.Tell(T("Points to spend on your stats: {0}. Press V.", points));
            }, isForNewcomers: true);
        Command("luck", T("[good or bad]: every chance ends so; without a word the dice roll again"), (_, words) => realm.Luck = words switch
        {
            [] => null,
            ["good"] => true,
            ["bad"] => false,
            _ => throw new CommandFault(T("Luck is good or bad.")),
        });
    }

    /// <param name="line">The command and its arguments, without the #.</param>
    public void Run(Session player, string line)
    {
        var words = line.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        if (words.Length == 0 || !Realm.Commands.TryGetValue(words[0], out var command))
        {
            player.Tell(T("There is no such command; #help names some."));
            return;
        }
        // Echoes the command, because some commands have no visible result.
        player.Tell($"#{string.Join(' ', words)}");
        try { command.Run(player, words[1..]); }
        catch (CommandFault fault)
        {
            player.Tell(fault.Message);
            player.Tell(command.Usage);
        }
    }

    void Help(Session player, string[] words)
    {
        var all = Realm.Commands.Values.OrderBy(static command => command.Name, StringComparer.Ordinal).ToList();
        var word = words.FirstOrDefault()?.TrimStart('#').ToLowerInvariant();
        var found = all.FindAll(command => word is null ? command.IsForNewcomers : command.Subject == word || command.Name == word);
        if (word is not null && found.Count == 0) found = all.FindAll(command => MyUtil.ContainsIgnoringAccents(command.Usage, word));
        // The matches come last, because the chat shows its last lines.
        if (word is null || found.Count == 0)
            player.Tell(T("#help WORD tells more: {0}.", string.Join(", ", all.Select(static command => command.Subject).Distinct().Order())));
        foreach (var command in found) player.Tell(command.Usage);
    }
}
