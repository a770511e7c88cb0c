using Talveria.Client.Items;

namespace Talveria.Realm;

/// <summary>
/// One subject of the realm. Its constructor says which packets it answers, what it wants to hear of and which commands it
/// takes. Every realm makes one of each subclass by itself.
/// </summary>
public abstract class Answers(PracticeRealm realm)
{
    protected PracticeRealm Realm { get; } = realm;
    protected World World => Realm.World;

    // Packets

    /// <summary>Answers a packet of the game link from players who have chosen a character.</summary>
    protected void On(ushort code, Action<Session, InPacket> answer) => Realm.GamePackets.Add(code, new(answer, static player => player.IsPlaying));

    /// <summary>Answers such a request under its own code. Whatever <paramref name="write"/> sends itself goes out before the answer.</summary>
    protected void Reply(ushort code, Func<Session, InPacket, OutPacket, OutPacket> write) =>
        On(code, (player, packet) => player.Send(write(player, packet, OutPacket.Create(code))));

    /// <summary>Answers a packet of the game link from all who are logged in.</summary>
    protected void OnAccount(ushort code, Action<Session, InPacket> answer) =>
        Realm.GamePackets.Add(code, new(answer, static player => player.Account is not null));

    /// <summary>Answers a packet of the game link from anybody.</summary>
    protected void OnStranger(ushort code, Action<Session, InPacket> answer) => Realm.GamePackets.Add(code, new(answer, static _ => true));

    /// <summary>Answers a packet of the connect link.</summary>
    protected void OnCSS(ushort code, Action<Session, InPacket> answer) => Realm.ConnectPackets.Add(code, new(answer, static _ => true));

    // Hooks

    /// <summary>A player stands in the world, at first and after each warp, and must be sent all that the game shows.</summary>
    protected void Entered(Action<Session> hear, Turn turn = Turn.Windows) => Realm.Hooks.Entered.Add(hear, turn);

    /// <summary>A player has entered the world for the first time since the character was chosen.</summary>
    protected void EnteredFirst(Action<Session> hear, Turn turn = Turn.Windows) => Entered(player => { if (player.Entries == 1) hear(player); }, turn);

    /// <summary>
    /// A player has left a map by a warp, and the game loads the next one; until it stands there is no <see cref="Session.Person"/>.
    /// Also called once the first map is loaded.
    /// </summary>
    protected void Warped(Action<Session> hear) => Realm.Hooks.Warped.Add(hear);

    /// <summary>A player reads another language from now on. The game translates its own texts, but not what it was told.</summary>
    protected void Translated(Action<Session> hear) => Realm.Hooks.Translated.Add(hear);

    /// <summary>A being has come into a player's view, and may be shown with more: its guild, a mark over its head.</summary>
    protected void Seen(Action<Session, Being> hear) => Realm.Hooks.Seen.Add(seen => hear(seen.Player, seen.Being));

    /// <summary>A character leaves the world, whatever the reason; it still stands in it.</summary>
    protected void Left(Action<Session> hear) => Realm.Hooks.Left.Add(hear);

    /// <summary>A player has opened the world map, and waits for marks.</summary>
    protected void MapShown(Action<Session> hear) => Realm.Hooks.MapShown.Add(hear);

    /// <summary>Answers a talk with the NPC of a role, instead of what it would open. A role has one such answer.</summary>
    protected void Talked(string role, Action<Session, Creature> answer) => Realm.Hooks.Talks.Add(role, answer);

    /// <summary>Brings an NPC of the subject's own, and answers talks with it.</summary>
    protected void Talked(Role role, Action<Session, Creature> answer)
    {
        World.Roles.Add(role);
        Talked(role.Name, answer);
    }

    /// <summary>A player has closed the window of an NPC; <see cref="Session.TalksTo"/> still says whose.</summary>
    protected void Closed(Action<Session> hear) => Realm.Hooks.Closed.Add(hear);

    /// <summary>A monster has died. Called for each player who had a hand in it and is still on its map.</summary>
    protected void Killed(Action<Session, Creature> hear) => Died((victim, _) =>
    {
        if (victim is not Creature creature) return;
        foreach (var player in creature.Hunters)
            if (player.Person?.Map == creature.Map) hear(player, creature);
    });

    /// <summary>Somebody has died; the second being is the killer, if there is one.</summary>
    protected void Died(Action<Being, Being?> hear) => Realm.Hooks.Died.Add(death => hear(death.Victim, death.By));

    /// <summary>Somebody strikes at another, before it is known whether the blow lands.</summary>
    protected void Struck(Action<Being, Being> hear) => Realm.Hooks.Struck.Add(blow => hear(blow.Attacker, blow.Victim));

    /// <summary>
    /// Says what using an item does. One piece of it is used up, unless <paramref name="use"/> returns false. The game shows no
    /// reason for that, so <paramref name="use"/> tells the player where one is needed.
    /// </summary>
    protected void Used(ushort item, Func<Session, Thing, bool> use) => Realm.Hooks.Uses.Add(item, use);

    /// <summary>Answers the use of an item with a window that asks first. Nothing is used up, and its slot waits for that window.</summary>
    protected void Examined(ushort item, Action<Session, Spot> show) => Realm.Hooks.Examinations.Add(item, show);

    /// <summary>A player has let go of a thing where it stands; it is no longer in the bag.</summary>
    protected void Dropped(Action<Session, Thing> hear) => Realm.Hooks.Dropped.Add(drop => hear(drop.Player, drop.Thing));

    /// <summary>Says what a player may move into a slot of a storage, and when.</summary>
    protected void Admits(StorageType storage, Func<Session, Thing, Spot, bool> fits) => Realm.Hooks.Admissions.Add(storage, fits);

    /// <summary>Hears every deed that anybody tells by <see cref="Session.Did"/>.</summary>
    protected void Done(Action<Session, Deed> hear) => Realm.Hooks.Done.Add(done => hear(done.Player, done.Deed));

    /// <summary>A map was read, and can be filled with those who live on it.</summary>
    protected void Opened(Action<Map> fill, Turn turn = Turn.Windows) => Realm.Hooks.Opened.Add(fill, turn);

    // Time

    /// <summary>
    /// Does something in the realm's first step, and again each time that so many seconds of its time have passed.
    /// <see cref="PracticeRealm.Later"/> does something once.
    /// </summary>
    protected void Every(double seconds, Action act) => Realm.Beats.Add(new(GetType().Name, seconds, act));

    /// <summary>Does something in each step of the realm, twenty times a second or more.</summary>
    protected void EachStep(Action act) => Every(0, act);

    /// <summary>A character was played for another minute, which <see cref="TimeAnswers"/> tells.</summary>
    protected void Minute(Action<Session> hear) => Done((player, deed) => { if (deed.Kind == Deed.MINUTE) hear(player); });

    /// <summary>A player plays on past midnight.</summary>
    protected void Midnight(Action<Session> hear) => Realm.Hooks.Midnight.Add(hear);

    // Commands

    /// <summary>Takes a chat line "#name words"; <see cref="Words"/> reads and checks them.</summary>
    /// <param name="isForNewcomers">The command is one of the few that #help shows without being asked for a subject.</param>
    protected void Command(string name, Caption help, Action<Session, string[]> run, bool isForNewcomers = false) =>
        Realm.Commands.Add(name, new(name, GetType().Name.Replace(nameof(Answers), "").ToLowerInvariant(), help, run, isForNewcomers));

    /// <summary>
    /// The subject's share of #hero: what a player needs to try all of the subject. Players may use #hero again and again.
    /// </summary>
    protected void Hero(Action<Session> give, Turn turn = Turn.Windows) => Realm.Hooks.Hero.Add(give, turn);
}

/// <summary>What a server does with the packets of one code, and for whom.</summary>
sealed record Answer(Action<Session, InPacket> Run, Func<Session, bool> IsFor);
