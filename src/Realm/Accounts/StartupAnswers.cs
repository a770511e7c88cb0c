/*
 * Lets a player list, create, delete, recover and select the characters of the account. The
 * constructor binds each packet code to a handler, and the handlers work on the session's account
 * and the shared realm. Deletion and recovery change just GoneAt; an expired character leaves the
 * account when its list is next requested. Selection finds a free place, then links session and
 * character before it answers. FindUnlisted guards deletion, recovery and selection alike, and
 * AddState reports the outcome in one layout.
 */
using System.Numerics;
using Talveria.Client.Startup;
using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>Handles the character list: creation, deletion and selection.</summary>
sealed class StartupAnswers : Answers
{
    /// <summary>
    /// Both limits are inclusive. IsName enforces them, and SendCharacters tells them to the
    /// client.
    /// </summary>
    public const int MIN_NAME = 3, MAX_NAME = 12;
    /// <summary>
    /// Deleted characters count too, until SendCharacters removes them.
    /// </summary>
    public const int MAX_CHARACTERS = 8;

    /// <summary>
    /// The other results depend on the packet: 1 is REFUSED after a deletion, but NAME_TAKEN after
    /// a creation.
    /// </summary>
    const byte DONE = 0;

    // Result of deletion and recovery
    const byte REFUSED = 1;

    // Result of selection
    const byte LOCKED = 3;

    // Results of creation
    const byte NAME_TAKEN = 1, BAD_NAME = 2, LIST_FULL = 3, NO_SUCH_CLASS = 4;

    /// <summary>Seconds in which a deleted character can be recovered.</summary>
    const int DELETION_TIME = HOUR;

    /// <summary>
    /// With s_ends this gives 18 × 12 = 216 combinations of 4 ("Aela") to 8 letters ("Branthas"),
    /// so each one passes IsName.
    /// </summary>
    static readonly string[] s_beginnings =
        ["Ael", "Bran", "Cor", "Dun", "Eir", "Fen", "Gal", "Hes", "Isk", "Jor", "Kel", "Lor", "Mar", "Nev", "Orm", "Sel", "Tal", "Ved"];
    static readonly string[] s_ends = ["a", "an", "dis", "eth", "ia", "mir", "na", "or", "ric", "thas", "vyn", "wen"];

    public StartupAnswers(PracticeRealm realm) : base(realm)
    {
        OnAccount(PacketCode.CHARACTER_LIST, SendCharacters);
        OnAccount(PacketCode.CHARACTER_CREATE_SCENE, SendClasses);
        OnAccount(PacketCode.CHARACTER_CREATE, Create);
        // Realm.Now is read when the request arrives, so a repeated deletion restarts the
        // countdown. Recovery passes 0, which means not deleted.
        OnAccount(PacketCode.CHARACTER_DELETE, (player, packet) => SetGoneAt(player, packet, Realm.Now + DELETION_TIME));
        OnAccount(PacketCode.CHARACTER_RECOVER, (player, packet) => SetGoneAt(player, packet, 0));
        OnAccount(PacketCode.CHARACTER_SELECT, Select);
        OnCSS(PacketCodeCSS.CHARACTER_NAME_RANDOM_GENERATOR, (player, _) =>
            player.Send(PacketCodeCSS.CHARACTER_NAME_RANDOM_GENERATOR, packet => packet.AddString(DrawName())));
    }

    void SendCharacters(Session player, InPacket _)
    {
        var characters = player.Account.Characters;
        // Must run before the count is written below. Without the test for 0, characters that are
        // not deleted would go as well, since 0 is below the current time.
        characters.RemoveAll(character => character.GoneAt > 0 && character.GoneAt <= Realm.Now);
        player.Send(PacketCode.CHARACTER_LIST, packet =>
        {
            packet.AddInt32(MIN_NAME).AddInt32(MAX_NAME).AddUInt8((byte)characters.Count);
            foreach (var character in characters)
            {
                packet.AddUInt32(character.Id).AddClass(character.ClassData).AddInt32(character.Level)
                    .AddString(character.Name).AddUInt8(character.PKLevel);
                AddState(packet, character);
                // Bonuses are added just for display; the stored stats stay without them. The
                // index of each value selects its bonus.
                foreach (var (stat, value) in character.Stats.Index()) packet.AddInt32(value + Bonuses.OfStat(character, stat));
                // Matches end with the connection, and their players continue in town.
                packet.AddString(World.NameOf(EventMaps.IsMatchMap(character.World) ? World.TOWN : character.World))
                    .AddList(character.Equipment, piece => packet.AddEquipment(piece));
            }
        });
    }

    static void SendClasses(Session player, InPacket _) => player.Send(PacketCode.CHARACTER_CREATE_SCENE, static packet =>
    {
        packet.AddUInt8(Character.CLASSES);
        // The loop counter serves as the class id, so ids run from 0 to CLASSES - 1, the range
        // that CheckCreate accepts.
        for (byte id = 0; id < Character.CLASSES; id++)
        {
            // Both genders have the same equipment, so one is enough.
            packet.AddClass(NewClass(id, 0));
            // Comes from the same method as the stats in Create, so the preview matches what a new
            // character gets.
            foreach (var stat in NewStats(id)) packet.AddInt32(stat);
            // The last number is the required level for this class.
            packet.AddList(ItemList.Outfit(id, tier: 1), piece => packet.AddEquipment(piece)).AddInt32(0);
        }
        // The number of classes per page, and whether characters can be created
        packet.AddUInt8(Character.CLASSES).AddBool(true);
    });

    /// <summary>
    /// Letters and digits of any script are allowed, but no spaces or punctuation: "Tal7" passes,
    /// "Tal 7" does not. An empty name fails by its length.
    /// </summary>
    public static bool IsName(string name) => name.Length is >= MIN_NAME and <= MAX_NAME && name.All(char.IsLetterOrDigit);

    void Create(Session player, InPacket packet)
    {
        var id = packet.GetUInt8();
        var gender = packet.GetUInt8();
        var name = packet.GetString();
        // Checks everything before the realm is changed, so a refused request uses up no character
        // id.
        var result = CheckCreate(player.Account, id, gender, name);
        if (result == DONE)
        {
            var character = Realm.Accounts.AddCharacter(player.Account, name, NewClass(id, gender));
            // Replaces the general defaults of Character with those of the class.
            character.Stats = NewStats(id);
            character.Equipment.AddRange(ItemList.Outfit(id, tier: 1));
            character.SetEntryPlace(World.Town, World.Start.Place, World.Start.Direction);
        }
        player.Send(PacketCode.CHARACTER_CREATE, result);
    }

    /// <summary>
    /// The first failed check decides the answer: a taken name is reported as such even if the list
    /// is full. Class 13 with gender 1 passes, class 14 gives NO_SUCH_CLASS.
    /// </summary>
    byte CheckCreate(Account account, byte id, byte gender, string name)
    {
        if (Realm.IsNameTaken(name)) return NAME_TAKEN;
        if (!IsName(name)) return BAD_NAME;
        if (account.Characters.Count >= MAX_CHARACTERS) return LIST_FULL;
        return id < Character.CLASSES && gender <= 1 ? DONE : NO_SUCH_CLASS;
    }

    /// <summary>
    /// Serves deletion and recovery; goneAt is a time of the realm, or 0 to recover. The answer
    /// reuses the code of the request, so the client can tell which one it belongs to.
    /// </summary>
    void SetGoneAt(Session player, InPacket packet, double goneAt)
    {
        var character = FindUnlisted(player, packet.GetUInt32());
        if (character is not null) character.GoneAt = goneAt;
        player.Send(packet.Code, answer =>
        {
            if (character is null) answer.AddUInt8(REFUSED);
            else AddState(answer.AddUInt8(DONE).AddUInt32(character.Id), character);
        });
    }

    void Select(Session player, InPacket packet)
    {
        // An unknown id, a character for sale and a deleted one all end here with LOCKED.
        if (FindUnlisted(player, packet.GetUInt32()) is not { GoneAt: 0 } character)
        {
            player.Send(PacketCode.CHARACTER_SELECT, LOCKED);
            return;
        }
        // The player may still be playing, perhaps on a previous connection.
        Realm.Leave(player);
        // Another session that holds this character has to leave before Player is overwritten
        // below, or two sessions would refer to the same character.
        if (character.Player is { } other) Realm.Leave(other);
        // Has to precede the answer, which sends the world and coordinates set here.
        MoveToFreePlace(character);
        // The link goes both ways: packet handlers start from the session, while Character uses
        // Player to send its changes.
        player.Character = character;
        character.Player = player;
        Realm.CountPlaying();
        player.Send(PacketCode.CHARACTER_SELECT, answer => answer
            .AddUInt8(DONE).AddUInt16(character.World).AddFloat(character.X).AddFloat(character.Y).AddFloat(character.Direction)
            .AddInt64(Realm.Milliseconds));
    }

    /// <summary>Moves a character to a free place. The map may have changed since the last visit, or somebody else may stand there now.</summary>
    void MoveToFreePlace(Character character)
    {
        // Null if the map no longer exists. The search nearby is then skipped, because null is not
        // equal to false.
        var map = World.HasMap(character.World) ? World.Map(character.World) : null;
        var place = new Vector2(character.X, character.Y);
        var direction = character.Direction;
        // Tries a few places nearby, and then the town.
        if (map?.IsOpen(place) == false) place = map.RandomOpenPlace(place, 4, Realm.Random);
        // True for a missing map as well as for a place that is still blocked, so both lead to the
        // town.
        if (map?.IsOpen(place) != true)
        {
            map = World.Town;
            place = World.Start.Place;
            direction = World.Start.Direction;
        }
        character.SetEntryPlace(map, World.ArrivalPlace(character, map, place), direction);
    }

    /// <summary>Finds a character of the player. Null if it is for sale, because it can be neither played nor deleted then.</summary>
    Character? FindUnlisted(Session player, uint id) => player.Account.Characters.Find(character => character.Id == id && TimeInAuction(character) is null);

    /// <summary>
    /// Null means that the character is not for sale.
    /// </summary>
    int? TimeInAuction(Character character) => Realm.Get<CharacterAuctionAnswers>().TimeLeft(character);

    /// <summary>
    /// Used by the list and by the answers to deletion and recovery, so a change of layout affects
    /// all of them.
    /// </summary>
    void AddState(OutPacket packet, Character character)
    {
        var (state, seconds) = StateOf(character);
        packet.AddUInt8((byte)state).AddInt32(seconds);
    }

    /// <summary>The state of a character, and the seconds until it ends.</summary>
    (CharacterState State, int Seconds) StateOf(Character character)
    {
        // An auction takes precedence over a deletion.
        if (TimeInAuction(character) is { } listed) return (CharacterState.Auctioned, listed);
        if (character.GoneAt == 0) return (CharacterState.None, 0);
        // Fractions are cut off: with GoneAt 1000 and the time 940.5, 59 seconds remain. An
        // overdue deletion gives 0, not a negative number.
        return (CharacterState.Deleted, (int)Math.Max(0, character.GoneAt - Realm.Now));
    }

    /// <summary>A random name that is not taken; empty after 20 tries.</summary>
    string DrawName() =>
        Enumerable.Range(0, 20).Select(_ => Realm.Pick(s_beginnings) + Realm.Pick(s_ends)).FirstOrDefault(name => !Realm.IsNameTaken(name), "");

    static CharacterClassData NewClass(byte id, byte gender) => new(id, CharacterClass.ChangeUp.NONE, gender, Version: 1, ModelChangeUp: 0);

    /// <summary>
    /// The order is that of CharacterStats. Each call creates a new array, so a character can
    /// change its stats without affecting others. Ids not named here get the last row.
    /// </summary>
    public static int[] NewStats(byte id) => id switch
    {
        CharacterClass.DarkWizard or CharacterClass.WhiteMage or CharacterClass.Mage => [18, 18, 15, 30, 0],
        CharacterClass.DarkKnight => [28, 20, 25, 10, 0],
        CharacterClass.Elf => [22, 25, 20, 15, 0],
        CharacterClass.MagicGladiator => [26, 26, 26, 26, 0],
        CharacterClass.DarkLord => [26, 20, 20, 15, 25],
        CharacterClass.Summoner => [21, 21, 18, 23, 0],
        CharacterClass.RageFighter => [32, 27, 25, 20, 0],
        CharacterClass.GrowLancer => [30, 30, 25, 24, 0],
        CharacterClass.RuneWizard => [13, 18, 14, 40, 0],
        CharacterClass.Slayer or CharacterClass.GunCrusher => [28, 30, 15, 10, 0],
        _ => [25, 28, 15, 10, 0],
    };
}
