using Talveria.Client.Items;

namespace Talveria.Realm;

/// <summary>
/// One subject of the realm, such as mail or trade. Its constructor registers packet handlers, hooks and chat commands.
/// The realm creates one instance of each subclass.
/// </summary>
public abstract class Answers(PracticeRealm realm)
{
    protected PracticeRealm Realm { get; } = realm;
    protected World World => Realm.World;

    // Packets

    /// <summary>Handles a packet to the game server from players who have chosen a character.</summary>
    protected void On(ushort code, Action<Session, InPacket> answer) => Realm.GamePackets.Add(code, new(answer, static player => player.IsPlaying));

    /// <summary>Like <see cref="On"/>, with a reply of the same code. Packets that <paramref name="write"/> sends itself go out before the reply.</summary>
    protected void OnRequest(ushort code, Func<Session, InPacket, OutPacket, OutPacket> write) =>
        On(code, (player, packet) => player.Send(write(player, packet, OutPacket.Create(code))));

    /// <summary>Handles a packet to the game server from all players who are logged in.</summary>
    protected void OnAccount(ushort code, Action<Session, InPacket> answer) =>
        Realm.GamePackets.Add(code, new(answer, static player => player.Account is not null));

    /// <summary>Handles a packet to the game server from any connection.</summary>
    protected void OnAnyone(ushort code, Action<Session, InPacket> answer) => Realm.GamePackets.Add(code, new(answer, static _ => true));

    /// <summary>Handles a packet to the connect server.</summary>
    protected void OnCSS(ushort code, Action<Session, InPacket> answer) => Realm.ConnectPackets.Add(code, new(answer, static _ => true));

    // Hooks

    /// <summary>Called when a player has entered a map, also after each warp. Send everything that the client shows.</summary>
    protected void OnEntered(Action<Session> handler, HookOrder turn = HookOrder.Windows) => Realm.Hooks.Entered.Add(handler, turn);

    /// <summary>Like <see cref="OnEntered"/>, but only once per character selection.</summary>
    protected void OnFirstEntered(Action<Session> handler, HookOrder turn = HookOrder.Windows) => OnEntered(player => { if (player.Entries == 1) handler(player); }, turn);

    /// <summary>
    /// Called when a player is warped. <see cref="Session.Person"/> is null until the client has loaded the next map.
    /// Also called when the first map is loaded.
    /// </summary>
    protected void OnWarped(Action<Session> handler) => Realm.Hooks.Warped.Add(handler);

    /// <summary>Called when a player changes the language. Texts that the realm has sent must be sent again.</summary>
    protected void OnLanguageChanged(Action<Session> handler) => Realm.Hooks.LanguageChanged.Add(handler);

    /// <summary>Called when a being has come into a player's view, to send details such as its guild or a quest mark.</summary>
    protected void OnSeen(Action<Session, Being> handler) => Realm.Hooks.Seen.Add(seen => handler(seen.Player, seen.Being));

    /// <summary>Called before a character is removed from the world, for any reason but a warp.</summary>
    protected void OnLeft(Action<Session> handler) => Realm.Hooks.Left.Add(handler);

    /// <summary>Called when a player opens the world map, to send its markers.</summary>
    protected void OnWorldMapOpened(Action<Session> handler) => Realm.Hooks.WorldMapOpened.Add(handler);

    /// <summary>Handles a talk with the NPC of a role, instead of opening its window. Each role has at most one handler.</summary>
    protected void OnTalk(string role, Action<Session, Creature> answer) => Realm.Hooks.TalkHandlers.Add(role, answer);

    /// <summary>Adds an NPC and handles talks with it.</summary>
    protected void OnTalk(Role role, Action<Session, Creature> answer)
    {
        World.Roles.Add(role);
        OnTalk(role.Name, answer);
    }

    /// <summary>Called when a player has closed the window of an NPC, which still is <see cref="Session.CurrentNpc"/>.</summary>
    protected void OnNpcWindowClosed(Action<Session> handler) => Realm.Hooks.NpcWindowClosed.Add(handler);

    /// <summary>Called when a monster has died, for each player who attacked it and is still on its map.</summary>
    protected void OnMonsterKilled(Action<Session, Creature> handler) => OnDied((victim, _) =>
    {
        if (victim is not Creature creature) return;
        foreach (var player in creature.Hunters)
            if (player.Person?.Map == creature.Map) handler(player, creature);
    });

    /// <summary>Called when a being has died, with the killer if there is one.</summary>
    protected void OnDied(Action<Being, Being?> handler) => Realm.Hooks.Died.Add(death => handler(death.Victim, death.By));

    /// <summary>Called with attacker and victim before each blow, even if it misses.</summary>
    protected void OnAttack(Action<Being, Being> handler) => Realm.Hooks.Attacked.Add(blow => handler(blow.Attacker, blow.Victim));

    /// <summary>
    /// Defines what using an item does. One piece is consumed, unless <paramref name="use"/> returns false. The client shows no
    /// reason for that, so <paramref name="use"/> must send one if needed.
    /// </summary>
    protected void OnItemUsed(ushort item, Func<Session, Thing, bool> use) => Realm.Hooks.UseHandlers.Add(item, use);

    /// <summary>Opens a window when an item is used, instead of consuming it. The client locks the slot until that window closes.</summary>
    protected void OnItemOpened(ushort item, Action<Session, Spot> show) => Realm.Hooks.OpenHandlers.Add(item, show);

    /// <summary>Called when a player has dropped an item, after it was removed from the bag.</summary>
    protected void OnItemDropped(Action<Session, Thing> handler) => Realm.Hooks.Dropped.Add(drop => handler(drop.Player, drop.Thing));

    /// <summary>Defines which items a player may move into a storage.</summary>
    protected void SetStorageRule(StorageType storage, Func<Session, Thing, Spot, bool> fits) => Realm.Hooks.StorageRules.Add(storage, fits);

    /// <summary>Called for every <see cref="Deed"/> reported with <see cref="Session.Report"/>.</summary>
    protected void OnDeed(Action<Session, Deed> handler) => Realm.Hooks.DeedDone.Add(done => handler(done.Player, done.Deed));

    /// <summary>Called when a map is loaded, to spawn its monsters and NPCs.</summary>
    protected void OnMapLoaded(Action<Map> fill, HookOrder turn = HookOrder.Windows) => Realm.Hooks.MapLoaded.Add(fill, turn);

    // Time

    /// <summary>
    /// Runs an action in the realm's first step, then at a fixed interval of realm time.
    /// To run one once, use <see cref="PracticeRealm.Later"/>.
    /// </summary>
    protected void Every(double seconds, Action action) => Realm.PeriodicTasks.Add(new(GetType().Name, seconds, action));

    /// <summary>Runs an action in each step of the realm, about 20 times per second or more.</summary>
    protected void EachStep(Action action) => Every(0, action);

    /// <summary>Called for each minute that a character was played.</summary>
    protected void OnMinutePlayed(Action<Session> handler) => OnDeed((player, deed) => { if (deed.Kind == Deed.MINUTE) handler(player); });

    /// <summary>Called at midnight for each player in the world.</summary>
    protected void OnMidnight(Action<Session> handler) => Realm.Hooks.Midnight.Add(handler);

    // Commands

    /// <summary>Handles the chat command "#name words". <see cref="CommandArguments"/> parses the arguments.</summary>
    /// <param name="isForNewcomers">Whether #help lists the command when called without a word.</param>
    protected void Command(string name, Caption help, Action<Session, string[]> run, bool isForNewcomers = false) =>
        Realm.Commands.Add(name, new(name, GetType().Name.Replace(nameof(Answers), "").ToLowerInvariant(), help, run, isForNewcomers));

    /// <summary>Called by #hero, to give the player everything needed to try the subject. #hero can be repeated.</summary>
    protected void OnHeroCommand(Action<Session> give, HookOrder turn = HookOrder.Windows) => Realm.Hooks.HeroCommand.Add(give, turn);
}

/// <summary>The handler for packets of one code, and the check for players who may send them.</summary>
sealed record Answer(Action<Session, InPacket> Run, Func<Session, bool> IsFor);
