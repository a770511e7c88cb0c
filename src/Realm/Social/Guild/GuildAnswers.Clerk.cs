using Talveria.Client.Social;
using Talveria.Client.World;

namespace Talveria.Realm;

// The guild clerk, who founds guilds and lists them.
partial class GuildAnswers
{
    const string CLERK = "GuildClerk";
    const int SHORTEST_NAME = 3, LONGEST_NAME = 14;
    const int GUILDS_PER_PAGE = 6;

    /// <summary>Seconds from when a player closes the list of guilds until a guild sends an invitation.</summary>
    const double INVITATION_DELAY = 3;

    /// <summary>Players without a guild who have the list of guilds open.</summary>
    readonly HashSet<Session> _readers = [];

    /// <summary>Players who have got an invitation since they entered the game. Each gets only one.</summary>
    readonly HashSet<Session> _invited = [];

    void AnswerClerk()
    {
        OnTalk(CLERK, static (player, _) =>
            player.Send(PacketCode.GUILD_WINDOW_SELECT, static packet => packet.AddInt32(SHORTEST_NAME).AddInt32(LONGEST_NAME)));
        On(PacketCode.GUILD_CREATE, Create);
        On(PacketCode.GUILD_LIST, List);
        OnNpcWindowClosed(player =>
        {
            if (_readers.Remove(player) && _invited.Add(player)) Realm.Later(INVITATION_DELAY, player, () => LetInvite(Guilds.SimulatedGuilds[0], player));
        });
        OnLeft(player =>
        {
            _readers.Remove(player);
            _invited.Remove(player);
        });
    }

    void Create(Session player, InPacket packet)
    {
        const byte HAS_GUILD = 1, NAME_TAKEN = 2, BAD_NAME = 3, FAILED = 5, OPENS = 255;

        var founds = packet.GetUInt8() == UIGuildCreate.CREATE_GUILD;
        var name = packet.GetString();
        var emblem = packet.GetArray(GuildEmblemColor.PIXEL_COUNT);
        var result = CheckCreate();
        player.Send(PacketCode.GUILD_CREATE, answer =>
        {
            answer.AddUInt8(result);
            if (result == OPENS) answer.AddInt32(SHORTEST_NAME).AddInt32(LONGEST_NAME);
        });
        if (result != DONE) return;
        Guilds.Create(player.Person!, name, emblem);
        player.Tell(T("{0} stands in the book. G shows your guild; to invite somebody, click them and open the menu beside their name.", name));

        byte CheckCreate()
        {
            if (Guilds.Of(player) is not null) return HAS_GUILD;
            if (!player.IsAt(CLERK)) return FAILED;
            // This request only opens the window for founding a guild.
            if (!founds) return OPENS;
            if (name.Length is < SHORTEST_NAME or > LONGEST_NAME || !name.All(char.IsLetterOrDigit)) return BAD_NAME;
            if (Guilds.Find(name) is not null) return NAME_TAKEN;
            // All other colours are transparent.
            var isVisible = emblem.Any(static color => color is > 0 and < GuildEmblemColor.COLORS);
            return isVisible ? DONE : FAILED;
        }
    }

    void List(Session player, InPacket packet)
    {
        var filter = packet.GetString();
        var own = Guilds.Of(player);
        var found = Guilds.All.Where(guild => MyUtil.ContainsIgnoringAccents(guild.Name, filter)).OrderByDescending(static guild => guild.Score);
        var (page, pages, shown) = Page.Of(found, packet.GetInt32(), GUILDS_PER_PAGE);
        if (own is null) _readers.Add(player);
        player.Send(PacketCode.GUILD_LIST, answer =>
        {
            answer.AddInt32(shown.Count).AddInt32(page).AddInt32(pages);
            foreach (var guild in shown)
                answer.AddString(guild.Name).AddInt32(guild.Members.Count).AddInt32(guild.Score).AddArray(guild.Emblem)
                    .AddString(guild.AllianceName).AddUInt8(Guilds.Relation(own, guild));
        });
    }
}
