using System.Text.RegularExpressions;
using Talveria.Client.Social;

namespace Talveria.Realm;

/// <summary>Who hears a line, and the commands in the chat. The realm's own people answer when they are spoken to.</summary>
sealed class ChatAnswers : Answers
{
    const uint NOBODY = uint.MaxValue;
    const int LONGEST_LINE = 300, CHATTER_MINUTES = 3;

    /// <summary>Seconds for which the chat keeps a line, so that it can still be read after a long fight.</summary>
    const int LIFETIME = 3600;

    /// <summary>Seconds that somebody takes to write an answer.</summary>
    const double WRITING = 1.5;

    static readonly Caption s_greeting = T("hello|hey|how are you|hi(?![a-z])");

    /// <summary>
    /// What the town's people answer: the first row whose words are in the line. So "Hello, where do I go?" is answered as a question for
    /// the way, not as a greeting. The words are patterns, which begin where a word does.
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

    /// <summary>What somebody of the town tells all the Reach, every few minutes.</summary>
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

    /// <summary>The channels that an account has switched off, a bit for each.</summary>
    readonly Dictionary<Account, uint> _muted = [];

    public ChatAnswers(PracticeRealm realm) : base(realm)
    {
        EnteredFirst(static player => player.Send(PacketCode.CHAT_SETTINGS, static packet => packet.AddInt32(LIFETIME)));
        On(PacketCode.TALK, Talk);
        OnAccount(PacketCode.LIVE_GAME_SETTINGS, (player, packet) => _muted[player.Account] = packet.GetUInt32());
        // When several players fight a boss, the one with the last blow is named.
        Died((victim, by) =>
        {
            if (victim is not Creature boss || !BossAnswers.IsBoss(boss) || World.PlayerOf(by) is not { } player) return;
            foreach (var listener in Realm.Playing.Where(listener => Listens(listener, ChatType.System)))
                listener.Send(PacketCode.MONSTER_KILL_NOTIFICATION, packet =>
                    packet.AddString(player.Character.Name).AddUInt16(boss.Id).AddString(boss.Map.Name));
        });
        Minute(player => Chatter(player, (int)(Realm.Now / MINUTE)));
        Command("gossip", T("makes the town's people talk"), (player, _) =>
        {
            foreach (var (person, (channel, text)) in World.Townsfolk.Zip(s_gossip)) Say(person, channel, text, player);
        });
        Command("notice", T("text: shows it to everybody, in the system's channel"), (_, words) =>
        {
            // Complains if there is no text.
            words.Word(0);
            var text = string.Join(' ', words);
            foreach (var listener in Realm.Playing.Where(listener => Listens(listener, ChatType.System))) listener.Tell(text, ChatType.System);
        });
    }

    void Chatter(Session player, int minute)
    {
        if (minute % CHATTER_MINUTES != 0) return;
        if (World.Townsfolk.ToList() is not { Count: > 0 } people) return;
        var line = minute / CHATTER_MINUTES % s_chatter.Length;
        // As long as nobody leaves the town, each line keeps its speaker: nobody repeats what somebody else has said.
        Say(people[line % people.Count], ChatType.Global, s_chatter[line], player);
    }

    /// <summary>Lets somebody say a line in a channel, to listeners who have muted neither the speaker nor the channel.</summary>
    public void Say(Person speaker, ChatType channel, Caption text, params IEnumerable<Session> listeners) =>
        Say(speaker.Index, speaker.Name, channel, text, listeners);

    void Say(uint index, string name, ChatType channel, Caption text, IEnumerable<Session> listeners)
    {
        foreach (var listener in listeners)
            if (listener.Index == index || Listens(listener, channel) && !FriendsAnswers.Blocks(listener.Character, name))
                Send(listener, channel, index, name, text, isOwnWhisper: false);
    }

    bool Listens(Session player, ChatType channel) => (_muted.GetValueOrDefault(player.Account) & LiveSettingFlag.GetChatFlag((byte)channel)) == 0;

    /// <summary>
    /// Sends a line. With the speaker's number it also stands over the speaker's head, where a whisper would look as if everybody heard it.
    /// </summary>
    static void Send(Session to, ChatType channel, uint index, string name, Caption text, bool isOwnWhisper)
    {
        var speaker = channel == ChatType.Whisper ? NOBODY : index;
        to.Send(PacketCode.TALK, line => line.AddUInt8((byte)channel).AddUInt32(speaker).AddString(name).AddString(text).AddBool(!isOwnWhisper));
    }

    void Talk(Session player, InPacket packet)
    {
        var channel = (ChatType)packet.GetUInt8();
        var name = packet.GetString();
        var text = TextBlock.Cut(packet.GetString(), LONGEST_LINE);
        if (text.StartsWith('#')) Obey(player, channel, text[1..]);
        else if (channel == ChatType.Whisper) Whisper(player, name, text);
        else
        {
            var others = OthersIn(channel, player).Where(person => person.Player != player).ToList();
            var listeners = others.Select(static person => person.Player).OfType<Session>().Prepend(player);
            Say(player.Index, player.Character.Name, channel, text, listeners);
            var townsfolk = others.FindAll(static person => person is { Player: null, Name: not "" });
            var called = townsfolk.Find(person => text.Contains(person.Name, StringComparison.OrdinalIgnoreCase));
            var isQuestion = text.Contains('?') || Has(text, s_greeting);
            // In the open a question without a name is for the town's people only if no other player hears it.
            var isForAnybody = channel is ChatType.Party or ChatType.Guild || isQuestion && townsfolk.Count == others.Count;
            if (isForAnybody) called ??= townsfolk.FirstOrDefault();
            if (called is not null) Answer(called, channel, text, player);
        }
    }

    IEnumerable<Person> OthersIn(ChatType channel, Session player) => channel switch
    {
        ChatType.Normal when player.Person is { } speaker => World.Near<Person>(speaker, World.VIEW).FindAll(speaker.InView.Contains),
        ChatType.Global => World.Beings.OfType<Person>(),
        ChatType.Party => Realm.Get<PartyAnswers>().Of(player)?.Friends ?? [],
        ChatType.Guild when Realm.Get<Guilds>().Of(player) is { } guild => Realm.Get<Guilds>().Present(guild),
        _ => [],
    };

    void Obey(Session player, ChatType channel, string line)
    {
        // The answer to a command is no whisper.
        player.CommandChannel = channel == ChatType.Whisper ? null : channel;
        try { Realm.Get<CommandAnswers>().Obey(player, line); }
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
        // The player's own copy bears the partner's name.
        Send(player, ChatType.Whisper, NOBODY, partner.Name, text, isOwnWhisper: true);
        if (partner.Player is { } listener) Say(player.Index, player.Character.Name, ChatType.Whisper, text, [listener]);
        else Answer(partner, ChatType.Whisper, text, player);
    }

    void Answer(Person person, ChatType channel, string heard, Session player)
    {
        var (_, answer) = s_answers.First(row => Has(heard, row.Words));
        Realm.Later(WRITING, player, () => Say(person, channel, answer.With(player.Character.Name), player));
    }

    /// <summary>Whether a line has such words. In the middle of a word they mean something else.</summary>
    static bool Has(string line, Caption words) => Regex.IsMatch(line, $@"(?!\B\w)(?:{words})", RegexOptions.IgnoreCase);
}
