/*
 * Turns the server's packets about the guild war into signals for the windows, and sends the
 * requests for lists and entry. Init registers a handler per packet code; a handler reads the
 * fields in wire order, stores what must outlast the packet and raises signals. Stored are the
 * current stage of the war and a table of pedestals, which obelisk data, pedestal states and
 * finished model loads share. Lists go out as a clearing signal followed by one signal per entry,
 * and listeners depend on that order. Map changes, teleports, scene loads and restarts drop stored
 * data until new packets bring it again.
 */
using System.Numerics;
using Talveria.Client.Items;
using Talveria.Client.Map;
using Talveria.Client.World;
using static Talveria.Client.Events.ArkaWarState;

namespace Talveria.Client.Events;

/// <summary>The stages of a war, from registration to result.</summary>
public static class ArkaWarState
{
    /// <summary>
    /// The order counts: GetStateName clamps and subtracts these numbers, and the registration
    /// window compares them with CLOSED. A new stage in between needs a text in s_stateNames too.
    /// </summary>
    public const byte NONE = 1, CLOSED = 2, GUILD_REGISTER = 3, GUILD_MEMBER_REGISTER = 4, READY = 5, STANDBY = 6, PLAYING = 7, RESULT = 8, CLOSE = 9;
}

/// <summary>The guild war for the five beacons. Stores its state and its pedestals, and passes everything else on to the windows.</summary>
public static class ArkaWar
{
    /// <summary>
    /// State is the raw stage number. The flags decide in the registration window which tabs can be
    /// chosen, and RemainingTime feeds its countdown.
    /// </summary>
    public readonly record struct Information(byte State, int RemainingTime, bool CanRegisterGuild, bool CanRegisterGuildMember, bool CanRegisterSign,
        bool CanViewGuild, bool CanEnter, int SignAmount);
    public readonly record struct Guild(uint ID, string Name, string Master, int SignAmount);
    public readonly record struct GuildMember(uint ID, string Name, byte Ranking);
    /// <summary>
    /// Map is compared with the current world to decide whether the obelisk gets a marker and
    /// pedestals, and X and Y place that marker.
    /// </summary>
    public readonly record struct ObeliskData(byte Zone, string ZoneName, byte Attribute, ushort Map, float X, float Y);
    /// <summary>
    /// An empty Name means that no master is known; the beacon panel then shows dashes for the
    /// other values too.
    /// </summary>
    public readonly record struct GuildMaster(string Name, string ZoneName, int X, int Y);
    public readonly record struct ResultObelisk(byte ElementalAttribute, string GuildName);

    /// <summary>The player's own points against monsters and against players.</summary>
    public readonly record struct ResultSingle(int PVMScore, int PVPScore);

    /// <summary>A pedestal with its last state, which may arrive before the model has loaded.</summary>
    sealed class Pedestal
    {
        public readonly SpawnedObject Model = new();
        /// <summary>
        /// Starts at 0, which lights no ring, and is kept here so that the load callback can apply
        /// the latest value.
        /// </summary>
        public byte State;
    }

    public static readonly Caption Title = T(1665, "Five Beacons");

    /// <summary>
    /// GetStateName clamps a stage to CLOSED through RESULT and subtracts CLOSED to get the index:
    /// NONE (1) becomes 2 and gives 0, PLAYING (7) gives 5, CLOSE (9) becomes 8 and gives 6.
    /// Numbers outside 1 to 9 yield an empty name without a lookup.
    /// </summary>
    static readonly IndexedTexts s_stateNames =
        new(1682, "Closed", "Guilds register", "Members register", "Ready for the war", "The guilds gather", "The war is on", "The war is over");

    /// <summary>
    /// An entry is made by whichever names the pair first, a pedestal state or the obelisk data.
    /// </summary>
    static readonly Dictionary<(byte Zone, byte ID), Pedestal> s_pedestals = [];

    /// <summary>One of <see cref="ArkaWarState"/>, or 0 until the server has sent it for this map.</summary>
    static byte s_state;

    public static Signal<Information> OnInformation { get; } = new();
    public static Signal<byte> OnGuildRegister { get; } = new();
    public static Signal<byte> OnGuildMemberRegister { get; } = new();
    public static Signal<byte> OnSignRegister { get; } = new();
    public static Signal<int> OnUpdateSignAmount { get; } = new();
    /// <summary>
    /// Raised when the list is requested and again when the answer arrives, so a listener must bear
    /// being cleared twice.
    /// </summary>
    public static Signal OnClearGuilds { get; } = new();
    public static Signal<Guild> OnAddGuild { get; } = new();
    public static Signal OnClearGuildMembers { get; } = new();
    public static Signal<GuildMember> OnAddGuildMember { get; } = new();

    /// <summary>The state, and its remaining seconds.</summary>
    public static Signal<byte, int> OnUpdateState { get; } = new();
    public static Signal OnResult { get; } = new();
    public static Signal<ResultObelisk> OnAddResultObelisk { get; } = new();

    /// <summary>Whether the player's guild has won.</summary>
    public static Signal<bool> OnResultWinner { get; } = new();
    public static Signal<ResultSingle> OnResultSingle { get; } = new();
    /// <summary>
    /// Raised before each new batch of obelisks, even an empty one, so that listeners drop the rows
    /// they have.
    /// </summary>
    public static Signal OnRemoveObelisks { get; } = new();
    public static Signal<(ObeliskData Data, byte State, string GuildName)> OnAddObelisk { get; } = new();

    /// <summary>A zone, and the state of its obelisk.</summary>
    public static Signal<byte, byte> OnObeliskState { get; } = new();

    /// <summary>A zone, and the name of the guild that holds its obelisk.</summary>
    public static Signal<byte, string> OnObeliskGuild { get; } = new();
    public static Signal<GuildMaster> OnUpdateGuildMaster { get; } = new();

    /// <summary>
    /// True from the gathering on, not just during the fight. An s_state of 0 makes it false.
    /// </summary>
    public static bool IsBattle => s_state is STANDBY or PLAYING;

    [RunAtStart]
    static void Init()
    {
        Template.Register<ArkaWarPedestal>();
        WorldCallbacks.IsArkaWarRunning = static () => IsBattle;
        UserManager.OnChangeMap.AddPermanentListener(static _ => s_state = 0);
        // The server sends all pedestals again after each teleport, even within the map.
        UserManager.OnWorldTeleportEvent.AddPermanentListener(RemovePedestals);
        SceneLoader.OnLoadScene.AddPermanentListener(static _ => Reset());
        Game.OnRestart(Reset);

        PacketReceiver.RegisterHandler(PacketCode.ARKA_WAR_INFORMATION, HandleInformation);
        // Show displays the message for the packet's result code and hands the code back, which
        // the window then compares with 0.
        PacketReceiver.RegisterHandler(PacketCode.ARKA_WAR_GUILD_REGISTER, static packet => OnGuildRegister.Invoke(ArkaWarTexts.Guild.Show(packet)));
        PacketReceiver.RegisterHandler(PacketCode.ARKA_WAR_GUILD_MEMBER_REGISTER, static packet => OnGuildMemberRegister.Invoke(ArkaWarTexts.Member.Show(packet)));
        PacketReceiver.RegisterHandler(PacketCode.ARKA_WAR_SIGN_OF_LORD_REGISTER, HandleSignOfLordRegister);
        PacketReceiver.RegisterHandler(PacketCode.ARKA_WAR_VIEW_GUILD_LIST, HandleViewGuildList);
        PacketReceiver.RegisterHandler(PacketCode.ARKA_WAR_VIEW_SELF_GUILD, HandleViewSelfGuild);
        // The answer needs no handling: a warp or a message follows.
        PacketReceiver.RegisterHandler(PacketCode.ARKA_WAR_ENTER, static _ => { });
        PacketReceiver.RegisterHandler(PacketCode.ARKA_WAR_STATE, HandleState);
        PacketReceiver.RegisterHandler(PacketCode.ARKA_WAR_OBELISK_DATA, HandleObeliskData);
        PacketReceiver.RegisterHandler(PacketCode.ARKA_WAR_PEDESTAL_STATE, HandlePedestalState);
        PacketReceiver.RegisterHandler(PacketCode.ARKA_WAR_RESULT, HandleResult);
        PacketReceiver.RegisterHandler(PacketCode.ARKA_WAR_RESULT_SINGLE, HandleResultSingle);
        // C# evaluates arguments from left to right, so the zone is read first and the state
        // second. Reordering such arguments, here or in the other handlers, would misread the
        // packet.
        PacketReceiver.RegisterHandler(PacketCode.ARKA_WAR_OBELISK_STATE, static packet => OnObeliskState.Invoke(packet.GetUInt8(), packet.GetUInt8()));
        PacketReceiver.RegisterHandler(PacketCode.ARKA_WAR_OBELISK_GUILD_NAME, static packet => OnObeliskGuild.Invoke(packet.GetUInt8(), packet.GetString()));
        PacketReceiver.RegisterHandler(PacketCode.ARKA_WAR_GUILD_MASTER_POSITION, static packet =>
            OnUpdateGuildMaster.Invoke(new(Name: packet.GetString(), ZoneName: packet.GetString(), X: packet.GetInt32(), Y: packet.GetInt32())));
    }

    /// <summary>
    /// Raises no signal, so a panel that depends on the state needs its own trigger, as the beacon
    /// panel has with OnChangeMap.
    /// </summary>
    static void Reset()
    {
        s_state = 0;
        RemovePedestals();
    }

    /// <summary>The display name of a state. The first two states share a name, and so do the last two.</summary>
    public static string GetStateName(int state) => state is >= NONE and <= CLOSE ? s_stateNames[Math.Clamp(state, CLOSED, RESULT) - CLOSED] : "";

    static void HandleState(InPacket packet)
    {
        // Stored before the signal is raised, because the beacon panel ignores the arguments and
        // reads IsBattle instead.
        s_state = packet.GetUInt8();
        OnUpdateState.Invoke(s_state, packet.GetInt32());
    }

    // Registration

    public static void RequestViewGuildList()
    {
        // Emptied at once, so that old entries do not stand there while the answer is on its way.
        OnClearGuilds.Invoke();
        OutPacket.SendSimple(PacketCode.ARKA_WAR_VIEW_GUILD_LIST);
    }

    public static void RequestViewSelfGuild()
    {
        OnClearGuildMembers.Invoke();
        OutPacket.SendSimple(PacketCode.ARKA_WAR_VIEW_SELF_GUILD);
    }

    public static void RequestEnter() => OutPacket.SendSimple(PacketCode.ARKA_WAR_ENTER);

    static void HandleInformation(InPacket packet)
    {
        // The stage is stored here too, but OnUpdateState is not raised, so the beacon panel does
        // not react to this packet.
        s_state = packet.GetUInt8();
        OnInformation.Invoke(new(s_state, RemainingTime: packet.GetInt32(),
            CanRegisterGuild: packet.GetBool(), CanRegisterGuildMember: packet.GetBool(), CanRegisterSign: packet.GetBool(),
            CanViewGuild: packet.GetBool(), CanEnter: packet.GetBool(), SignAmount: packet.GetInt32()));
    }

    /// <summary>Whether the pennants were accepted: both 0 and 1 mean success.</summary>
    public static bool AreSignsAccepted(byte result) => result <= 1;

    static void HandleSignOfLordRegister(InPacket packet)
    {
        var result = packet.GetUInt8();
        // The amount lies directly behind the result, so it is taken out before ShowText gets the
        // packet, even if the pennants were refused.
        var amount = packet.GetInt32();
        // A refusal leaves the displayed total of the guild alone, while the result below is
        // raised either way.
        if (AreSignsAccepted(result)) OnUpdateSignAmount.Invoke(amount);
        OnSignRegister.Invoke(ArkaWarTexts.Signs.ShowText(result, packet));
    }

    static void HandleViewGuildList(InPacket packet)
    {
        // Cleared here as well, since the window also sends this request directly and keeps its
        // old rows until now. Without this, those rows would be doubled.
        OnClearGuilds.Invoke();
        while (!packet.IsEmpty())
            OnAddGuild.Invoke(new(packet.GetUInt32(), Name: packet.GetString(), Master: packet.GetString(), SignAmount: packet.GetInt32()));
    }

    /// <summary>
    /// The guild's pennant total comes first, then the entries with ID, ranking and name. That
    /// differs from the parameter order of GuildMember; named arguments are evaluated as written,
    /// so they must not be sorted to match the record.
    /// </summary>
    static void HandleViewSelfGuild(InPacket packet)
    {
        OnClearGuildMembers.Invoke();
        OnUpdateSignAmount.Invoke(packet.GetInt32());
        while (!packet.IsEmpty()) OnAddGuildMember.Invoke(new(ID: packet.GetUInt32(), Ranking: packet.GetUInt8(), Name: packet.GetString()));
    }

    // Obelisks and pedestals

    static void HandleObeliskData(InPacket packet)
    {
        // The packet replaces the whole set. Pedestal states received earlier are dropped with the
        // table, so the ones that should last have to come after this packet.
        OnRemoveObelisks.Invoke();
        RemovePedestals();
        while (!packet.IsEmpty())
        {
            var data = new ObeliskData(Zone: packet.GetUInt8(), ZoneName: packet.GetString(), Attribute: packet.GetUInt8(),
                Map: packet.GetUInt16(), X: packet.GetFloat(), Y: packet.GetFloat());
            var state = packet.GetUInt8();
            var guildName = packet.GetString();
            // Read before the map is checked, because the next entry follows this list even if the
            // obelisk stands on another map.
            var pedestals = packet.List(packet.GetUInt8(), static one => (Id: one.GetUInt8(), Place: one.GetVector2()));
            // Markers and models are for the current map, while OnAddObelisk below is also raised
            // for obelisks elsewhere, so the panel can list them.
            if (data.Map == WorldManager.World)
            {
                // The world map replaces its markers whenever it opens.
                MiniMapManager.AddData(new(data.X, data.Y, MiniMapData.OBELISK,
                    T(1700, "Obelisk of {0}", ElementAttributeType.GetName(data.Attribute))));
                foreach (var (id, place) in pedestals) AddPedestal(data.Zone, id, place);
            }
            OnAddObelisk.Invoke((data, state, guildName));
        }
    }

    /// <summary>
    /// Returns the entry for the pair, or stores and returns a new one with state 0.
    /// </summary>
    static Pedestal PedestalOf(byte zone, byte id) => s_pedestals.TryGetValue((zone, id), out var known) ? known : s_pedestals[(zone, id)] = new();

    static void AddPedestal(byte zone, byte id, Vector2 place)
    {
        MiniMapManager.AddData(new(place.X, place.Y, MiniMapData.PEDESTAL, T(1701, "Pedestal")));
        var pedestal = PedestalOf(zone, id);
        // The model may be ready later, so the callback reads State from the shared entry at that
        // moment instead of a value captured now. If state 2 arrives meanwhile, the pedestal
        // appears with two rings lit.
        pedestal.Model.Load(AssetBundleID.EFFECT, nameof(ArkaWarPedestal), new() { Position = WorldManager.GetHeight(place.X, place.Y) }, model =>
        {
            if (model.Get<ArkaWarPedestal>() is not { } shown) return;
            shown.ZoneID = zone;
            shown.PedestalID = id;
            shown.UpdateState(pedestal.State);
        });
    }

    static void HandlePedestalState(InPacket packet)
    {
        var pedestal = PedestalOf(zone: packet.GetUInt8(), id: packet.GetUInt8());
        // Stored before anything is shown: while there is no loaded node, the update below falls
        // away and the load callback applies this value.
        pedestal.State = packet.GetUInt8();
        // Clears the model but leaves the entry in the table until RemovePedestals.
        if (pedestal.State == ArkaWarPedestal.GONE) pedestal.Model.Clear();
        else pedestal.Model.Node?.Get<ArkaWarPedestal>()?.UpdateState(pedestal.State);
    }

    static void RemovePedestals()
    {
        // The models go first, because the table holds the references through which they are
        // reached.
        foreach (var pedestal in s_pedestals.Values) pedestal.Model.Clear();
        s_pedestals.Clear();
    }

    // The result

    static void HandleResult(InPacket packet)
    {
        // Comes before the entries, because the window resets its rows and opens on this signal
        // and would wipe anything raised earlier.
        OnResult.Invoke();
        while (!packet.IsEmpty()) OnAddResultObelisk.Invoke(new(packet.GetUInt8(), packet.GetString()));
    }

    static void HandleResultSingle(InPacket packet)
    {
        // This packet has to follow the one for HandleResult, whose reset would otherwise
        // overwrite the outcome and the points.
        OnResultWinner.Invoke(packet.GetBool());
        OnResultSingle.Invoke(new(PVMScore: packet.GetInt32(), PVPScore: packet.GetInt32()));
    }
}

/// <summary>A pedestal beside an obelisk. Its state is the number of lit rings.</summary>
public sealed class ArkaWarPedestal : Component
{
    /// <summary>The state that removes a pedestal. Higher ones light all rings.</summary>
    public const byte GONE = 3;

    /// <summary>The node whose children are the rings.</summary>
    public Node? StateEffect { get; set; }
    public byte ZoneID { get; internal set; }
    public byte PedestalID { get; internal set; }

    /// <summary>
    /// A ring is lit while its index is below the state: 0 lights none, 2 lights rings 0 and 1. The
    /// rest are switched off, so a falling state works too. Without a StateEffect the loop has
    /// nothing to do.
    /// </summary>
    public void UpdateState(byte state)
    {
        foreach (var (index, ring) in (StateEffect?.Children ?? []).Index()) ring.Active = index < state;
    }
}
