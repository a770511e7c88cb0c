using Talveria.Client.Social;

namespace Talveria.Desktop;

partial class Tour
{
    /// <summary>A guild over the own head, a war that is refused, and the guild's end.</summary>
    [Station(order: 165)]
    IEnumerable<Step> Guild()
    {
        yield return Say("#found");
        yield return Until("a guild", static () => GuildManager.GetGuildInfo() is { IsLoaded: true });
        yield return Press(Key.G);
        yield return Pause(0.5);
        yield return Picture("guild");
        yield return Say("#war");
        yield return Click("UIGuildWarRequest/_cancelButton");
        yield return Click("UIGuild/_disbandButton");
        yield return Click("UIPopUpManager/_accept");
        yield return Until("the guild's end", static () => !GuildManager.IsInGuild());
    }
}
