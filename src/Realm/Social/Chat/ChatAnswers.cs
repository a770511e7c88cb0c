using System.Text.RegularExpressions;
using Talveria.Client.Social;

namespace Talveria.Realm;

/// <summary>Delivers chat lines and runs chat commands. Simulated players answer when somebody talks to them.</summary>
sealed class ChatAnswers : Answers
{
    const uint NOBODY = uint.MaxValue;
    const int LONGEST_LINE = 300, CHATTER_MINUTES = 3;

    /// <summary>Seconds until the client deletes a chat line: long enough to read it after a fight.</summary>
    const int LIFETIME = 3600;

    /// <summary>Seconds until a simulated player answers.</summary>
    const double ANSWER_DELAY = 1.5;

    static readonly Caption s_greeting = T("hello|hey|how are you|hi(?![a-z])");

    /// <summary>
    /// The answers of simulated players. The first row whose words are in the line is used, so "Hello, where do I go?" is answered as a
    /// question, not as a greeting. The words are regular expressions.
    /// </summary>
    static readonly (Caption Words, Caption Answer)[] s_answers =
    [
        (T("heal"), T("Choose the skill, and press the right button on whom you mean. On safe ground none works.")),
        (T("level"), T("Do what your quests ask, {0}; J has them all. Each one leads to beasts of your size.")),
        (T("coins"), T("Sell to the merchants what the beasts leave behind. That is how we all began.")),
        (T("thank"), T("Think nothing of it, {0}.")),
        (T("bye|goodbye|good night|see you(?![a-z])"), T("Keep your lamp dry, {0}.")),
        (T("party"), T("Gladly. Choose me, and invite me from the menu at my name.")),
        (T("where"), T("Follow the lamps out of the gate; every road here ends at a wreck.")),
        (s_greeting, T("Well met, {0}. Fair wind to you.")),
        (@"\?", T("Hard to say, {0}. The old fisher knows more than I do.")),
        ("", T("I am listening, {0}. What do you need?")),
    ];

    static readonly (ChatType Channel, Caption Text)[] s_gossip =
    [
        (ChatType.Normal, T("Is the bridge safe yet?")),
        (ChatType.Normal, T("Safe enough, if you keep to the left and don't look at the crabs.")),
        (ChatType.Global, T("Selling lamp oil, two jars for the price of three.")),
        (ChatType.Whisper, T("Still want the boots?")),
        (ChatType.Normal, T("They say Old Tollen walks again.")),
        (ChatType.Whisper, T("The hounds are out tonight. Shall we go together?")),
    ];

    /// <summary>Lines that simulated players say in the global channel every few minutes.</summary>
    static readonly Caption[] s_chatter =
    [
        T("Does anybody still buy glider scales? I have a barrel of them."),
        T("Whoever lost a boot at the ford: the crabs have it."),
        T("My crow took a ring from somebody's windowsill. It says that it found it."),
        T("Keep to the lamps after dark. I mean it this time."),
        T("Found an old chart of the sea floor. It says: you are here."),
        T("The auction house is full of hats again."),
        T("Is Fenna's windmill turning, or is that the gliders again?"),
        T("Soup at the Dry Anchor tonight. Bring a spoon, and news."),
        T("Something howled beyond Hound Meadow. It was not a hound."),
        T("Has anybody seen a left glove? The right one is lonely."),
        T("The tide table says high water at noon. The tide table is from my grandmother."),
        T("Whoever is singing on the wall at night: the second verse is wrong."),
        T("Two wisps followed me home. I have named them both Lamp."),
        T("Old Perrin swears that his ferry does not leak. It drinks, he says."),
        T("Trading one good anchor for anything that can be carried."),
        T("There is a burr in my hat. I think that it lives there now."),
        T("Who painted eyes on the figurehead? She looks at my soup."),
        T("I walked to the end of the chart today. There was more."),
        T("The snow in Whitewake tastes of salt. Don't ask how I know."),
        T("My knees say rain, and my knees have never seen rain."),
    ];

    /// <summary>The channels that each account has muted, as flags.</summary>
    readonly Dictionary<Account, uint> _muted = [];

    public ChatAnswers(PracticeRealm realm) : base(realm)
    {
        OnFirstEntered(static player => player.Send(PacketCode.CHAT_SETTINGS, static packet => packet.AddInt32(LIFETIME)));
        On(PacketCode.TALK, Talk);
        OnAccount(PacketCode.LIVE_GAME_SETTINGS, (player, packet) => _muted[player.Account] = packet.GetUInt32());
        // If several players fight a boss, only the one who kills it is named.
        OnDied((victim, by) =>
        {
            if (victim is not Creature boss || !BossAnswers.IsBoss(boss) || World.PlayerOf(by) is not { } player) return;
            foreach (var listener in Realm.Playing.Where(listener => Listens(listener, ChatType.System)))
                listener.Send(PacketCode.MONSTER_KILL_NOTIFICATION, packet =>
                    packet.AddString(player.Character.Name).AddUInt16(boss.Id).AddString(boss.Map.Name));
        });
        OnMinutePlayed(player => SendChatter(player, (int)(Realm.Now / MINUTE)));
        Command("gossip", T("makes the town's people talk"), (player, _) =>
        {
            foreach (var (person, (channel, text)) in World.SimulatedPlayersInTown.Zip(s_gossip)) Say(person, channel, text, player);
        });
        Command("notice", T("text: shows it to everybody, in the system's channel"), (_, words) =>
        {
            // Cancels the command if there is no text.
            words.Word(0);
            var text = string.Join(' ', words);
            foreach (var listener in Realm.Playing.Where(listener => Listens(listener, ChatType.System))) listener.Tell(text, ChatType.System);
        });
    }

    void SendChatter(Session player, int minute)
    {
        if (minute % CHATTER_MINUTES != 0) return;
        if (World.SimulatedPlayersInTown.ToList() is not { Count: > 0 } people) return;
        var line = minute / CHATTER_MINUTES % s_chatter.Length;
        // Each line always has the same speaker, as long as nobody enters or leaves the town.
        Say(people[line % people.Count], ChatType.Global, s_chatter[line], player);
    }

    /// <summary>Sends what a person says to the listeners who have not muted the channel or blocked the speaker.</summary>
    public void Say(Person speaker, ChatType channel, Caption text, params IEnumerable<Session> listeners) =>
        Say(speaker.Index, speaker.Name, channel, text, listeners);

    void Say(uint index, string name, ChatType channel, Caption text, IEnumerable<Session> listeners)
    {
        foreach (var listener in listeners)
            if (listener.Index == index || Listens(listener, channel) && !FriendsAnswers.Blocks(listener.Character, name))
                Send(listener, channel, index, name, text, isOwnWhisper: false);
    }

    bool Listens(Session player, ChatType channel) => (_muted.GetValueOrDefault(player.Account) & LiveSettingFlag.GetChatFlag((byte)channel)) == 0;

    /// <summary>Sends a line. The client also shows it above the speaker, unless it is a whisper.</summary>
    static void Send(Session to, ChatType channel, uint index, string name, Caption text, bool isOwnWhisper)
    {
        var speaker = channel == ChatType.Whisper ? NOBODY : index;
        to.Send(PacketCode.TALK, line => line.AddUInt8((byte)channel).AddUInt32(speaker).AddString(name).AddString(text).AddBool(!isOwnWhisper));
    }

    void Talk(Session player, InPacket packet)
    {
        var channel = (ChatType)packet.GetUInt8();
        var name = packet.GetString();
        var text = TextBlock.Truncate(packet.GetString(), LONGEST_LINE);
        if (text.StartsWith('#')) Obey(player, channel, text[1..]);
        else if (channel == ChatType.Whisper) Whisper(player, name, text);
        else
        {
            var others = OthersIn(channel, player).Where(person => person.Player != player).ToList();
            var listeners = others.Select(static person => person.Player).OfType<Session>().Prepend(player);
            Say(player.Index, player.Character.Name, channel, text, listeners);
            // Some people in events have no name.
            var townsfolk = others.FindAll(static person => person is { Player: null, Name: not "" });
            var addressed = townsfolk.Find(person => text.Contains(person.Name, StringComparison.OrdinalIgnoreCase));
            var isQuestion = text.Contains('?') || Has(text, s_greeting);
            var isHeardByPlayers = others.Exists(static person => person.Player is not null);
            // In other channels, a question without a name is answered only if no other player hears it.
            var isForAnybody = channel is ChatType.Party or ChatType.Guild || isQuestion && !isHeardByPlayers;
            if (isForAnybody) addressed ??= townsfolk.FirstOrDefault();
            if (addressed is not null) Answer(addressed, channel, text, player);
        }
    }

    IEnumerable<Person> OthersIn(ChatType channel, Session player) => channel switch
    {
        ChatType.Normal when player.Person is { } speaker => World.Near<Person>(speaker, World.SHOW_DISTANCE).FindAll(speaker.InView.Contains),
        ChatType.Global => World.Beings.OfType<Person>(),
        ChatType.Party => Realm.Get<PartyAnswers>().Of(player)?.SimulatedMembers ?? [],
        ChatType.Guild when Realm.Get<Guilds>().Of(player) is { } guild => Realm.Get<Guilds>().MembersInWorld(guild),
        _ => [],
    };

    void Obey(Session player, ChatType channel, string line)
    {
        // The output of a command cannot be a whisper.
        player.CommandChannel = channel == ChatType.Whisper ? null : channel;
        try { Realm.Get<CommandAnswers>().Run(player, line); }
        finally { player.CommandChannel = null; }
    }

    void Whisper(Session player, string name, string text)
    {
        if (Realm.Get<FriendsAnswers>().FindPerson(name) is not { } partner || partner.Player == player)
        {
            player.Tell(name == "" ? T("To whisper, put a name into the left field.")
                : T("{0} is not there to hear you.", Markup.Escape(name)), ChatType.Whisper);
            return;
        }
        if (FriendsAnswers.Blocks(player.Character, partner.Name))
        {
            player.Tell(T("{0} is on your blocklist, so you would hear no answer.", partner.Name), ChatType.Whisper);
            return;
        }
        // The player's own copy has the partner's name.
        Send(player, ChatType.Whisper, NOBODY, partner.Name, text, isOwnWhisper: true);
        if (partner.Player is { } listener) Say(player.Index, player.Character.Name, ChatType.Whisper, text, [listener]);
        else Answer(partner, ChatType.Whisper, text, player);
    }

    void Answer(Person person, ChatType channel, string heard, Session player)
    {
        var (_, answer) = s_answers.First(row => Has(heard, row.Words));
        Realm.Later(ANSWER_DELAY, player, () => Say(person, channel, answer.With(player.Character.Name), player));
    }

    /// <summary>Whether a line contains some words. They must not begin inside a longer word.</summary>
    static bool Has(string line, Caption words) => Regex.IsMatch(line, $@"(?!\B\w)(?:{words})", RegexOptions.IgnoreCase);
}
