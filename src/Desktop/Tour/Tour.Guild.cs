/*
 * Takes a guild from founding to disbanding, with commands to found it and to bring up the war
 * request.
 */
using Talveria.Client.Social;

namespace Talveria.Desktop;

partial class Tour
{
    /// <summary>Founds a guild, refuses a guild war, and disbands the guild.</summary>
    [Station(order: 165)]
    IEnumerable<Step> Guild()
    {
        yield return Say("#found");
        // The guild's data must be loaded before its window is opened for the picture.
        yield return Until("a guild", static () => GuildManager.GetGuildInfo() is { IsLoaded: true });
        yield return Press(Key.G);
        yield return Pause(0.5);
        yield return Picture("guild");
        yield return Say("#war");
        yield return Click("UIGuildWarRequest/_cancelButton");
        yield return Click("UIGuild/_disbandButton");
        yield return Click("UIPopUpManager/_accept");
        // Ensures that the character leaves the station without a guild.
        yield return Until("the end of the guild", static () => !GuildManager.IsInGuild());
    }
}
