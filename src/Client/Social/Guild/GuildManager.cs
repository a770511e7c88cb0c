using Talveria.Client.World;

namespace Talveria.Client.Social;

/// <summary>The guilds that the player has met, who belongs to which, and how the war of the own one stands.</summary>
public static class GuildManager
{
    const uint NO_ENEMY = uint.MaxValue;

    static readonly SortedDictionary<uint, GuildInfo> s_guilds = [];

    /// <summary>The own character's guild, as the server last said, even before the character stands in the world.</summary>
    public static uint GuildId { get; private set; }

    public static uint EnemyID { get; private set; }
    public static string EnemyName { get; private set; } = "";
    public static int Score { get; private set; }
    public static int EnemyScore { get; private set; }

    /// <summary>How many letters the name of a new guild has. The guild clerk tells both limits.</summary>
    public static int NameLenghtMin { get; set; }
    public static int NameLenghtMax { get; set; }

    /// <summary>The own guild has another ally or enemy, or may soon have one.</summary>
    public static Signal OnRelationsChange { get; } = new();

    public static uint ID => ViewportManager.Me?.GuildID ?? 0;
    public static uint AllianceID => ViewportManager.Me?.GuildAllianceID ?? 0;

    [Wakes]
    static void Init()
    {
        PacketReceiver.Claim(PacketCode.GUILD_INFO, HandleInfo);
        PacketReceiver.Claim(PacketCode.GUILD_VIEWPORT, HandleViewport);
        PacketReceiver.Claim(PacketCode.GUILD_REMOVE, static packet => GuildTexts.Remove.Show(packet));
        PacketReceiver.Claim(PacketCode.GUILD_JOIN, static packet => GuildTexts.Join.Show(packet));
        PacketReceiver.Claim(PacketCode.GUILD_HOSTILE_REQUEST, static packet =>
        {
            GuildTexts.Hostile.Show(packet);
            OnRelationsChange.Invoke();
        });
        PacketReceiver.Claim(PacketCode.GUILD_WAR_REQUEST, static packet => GuildTexts.War.Show(packet));
        PacketReceiver.Claim(PacketCode.GUILD_WAR_STATE, InGameplay(HandleWarState));
        PacketReceiver.Claim(PacketCode.GUILD_WAR_SCORE, InGameplay(HandleWarScore));
        PacketReceiver.Claim(PacketCode.GUILD_ALLIANCE_JOIN, InGameplay(static packet => GuildTexts.Alliance.Show(packet)));
        PacketReceiver.Claim(PacketCode.GUILD_ALLIANCE_JOIN_NOTIFY, static packet =>
            TellRelations(T(1587, "Your guild is now allied with {0}.", packet.GetString().AsName())));
        PacketReceiver.Claim(PacketCode.GUILD_ALLIANCE_REMOVE_NOTIFY, static _ => TellRelations(T(1586, "Your guild's alliance has ended.")));

        WorldQuestions.GetGuildInfo = GetGuildInfo;
        WorldQuestions.IsGuildFriend = static player =>
            IsSameGuild(player, ViewportManager.Me) || player.GuildAllianceID != 0 && player.GuildAllianceID == AllianceID;
        Channels.PlayerGuildChange.Bind(ViewportManager.UpdateGuildColors);
        // A rule of the game: another map clears the count of a war.
        UserManager.OnChangeMap.Bind(static _ => SetEnemy(NO_ENEMY, ""));
        SceneLoader.OnLoadScene.Bind(static _ => GuildId = 0);
        // A guild whose name was lost with the link would stay without one. Forgotten, it is asked about again.
        NetworkManager.OnDisconnect.Bind(static () =>
        {
            foreach (var info in s_guilds.Values.Where(static info => !info.IsLoaded).ToArray()) RemoveInfo(info.ID);
        });
        Game.OnRestart(static () =>
        {
            s_guilds.Clear();
            GuildId = 0;
            SetEnemy(NO_ENEMY, "");
            NameLenghtMin = 0;
            NameLenghtMax = 0;
        });

        static void TellRelations(Caption text)
        {
            ChatManager.AddEventMessage(text);
            OnRelationsChange.Invoke();
        }

        // A rule of the game: in the other scenes the packets of a war, and the answer to an offered alliance, count for nothing.
        static Action<InPacket> InGameplay(Action<InPacket> handle) => packet => { if (SceneLoader.IsGameplay) handle(packet); };
    }

    // Questions

    public static bool IsInGuild() => ID != 0;
    public static bool IsGuildMaster() => IsGuildMaster(ViewportManager.Me);
    public static bool IsGuildMaster(WorldPlayer? player) => player is { GuildID: not 0, GuildRanking: GuildRankingType.MASTER };

    /// <summary>Whether the own character is in a guild, but not its master.</summary>
    public static bool IsGuildMember() => ViewportManager.Me is { GuildID: not 0, GuildRanking: not (GuildRankingType.MASTER or GuildRankingType.NONE) };

    /// <summary>The master and the assistants speak for the guild in the player menu.</summary>
    public static bool IsGuildButtonEnabled() => ViewportManager.Me is { GuildID: not 0, GuildRanking: <= GuildRankingType.ASSISTANT };

    public static bool IsSameGuild(WorldPlayer? player01, WorldPlayer? player02) =>
        player01 is { GuildID: not 0 } && player01.GuildID == player02?.GuildID;
    public static bool IsGuild(uint id) => s_guilds.ContainsKey(id);
    public static GuildInfo? GetGuildInfo(uint id) => id == 0 ? null : s_guilds.GetValueOrDefault(id);

    /// <summary>The own guild.</summary>
    public static GuildInfo? GetGuildInfo() => GetGuildInfo(ID);

    public static void RemoveInfo(uint id) => s_guilds.Remove(id);
    public static void NotifyPlayerGuildIDChanged() => Channels.PlayerGuildChange.Invoke();

    /// <summary>Asks what a guild is called, and for its emblem.</summary>
    public static void SendGuildInfo(uint id) => OutPacket.Create(PacketCode.GUILD_INFO).AddUInt32(id).Send();

    // Requests go to a unit; answers are 1 for yes and 0 for no.

    public static void SendJoinRequest(uint index) => OutPacket.Create(PacketCode.GUILD_JOIN).AddUInt32(index).Send();
    public static void SendHostileRequest(uint index) => OutPacket.Create(PacketCode.GUILD_HOSTILE_REQUEST).AddUInt32(index).Send();
    public static void SendAllianceJoin(uint index) => OutPacket.Create(PacketCode.GUILD_ALLIANCE_JOIN).AddUInt32(index).Send();
    public static void SendJoinAnswer(byte result) => OutPacket.Create(PacketCode.GUILD_JOIN_ANSWER).AddUInt8(result).Send();
    public static void SendHostileAnswer(byte result)
    {
        OutPacket.Create(PacketCode.GUILD_HOSTILE_ANSWER).AddUInt8(result).Send();
        OnRelationsChange.Invoke();
    }

    public static void SendWarAnswer(byte result) => OutPacket.Create(PacketCode.GUILD_WAR_ANSWER).AddUInt8(result).Send();
    public static void SendAllianceAnswer(byte result) => OutPacket.Create(PacketCode.GUILD_ALLIANCE_JOIN_ANSWER).AddUInt8(result).Send();

    // Guilds and their members

    static void HandleInfo(InPacket packet)
    {
        var isRemoved = packet.GetBool();
        var id = packet.GetUInt32();
        if (isRemoved)
        {
            ViewportManager.ClearGuildInfo(id);
            RemoveInfo(id);
            return;
        }
        if (!s_guilds.TryGetValue(id, out var info)) s_guilds[id] = info = new(id);
        info.Read(packet);
        ViewportManager.SetGuildInfo(info);
    }

    static void HandleViewport(InPacket packet)
    {
        var index = packet.GetUInt32();
        var hasGuild = !packet.GetBool();
        var player = ViewportManager.FindPlayer(index);
        var id = hasGuild ? packet.GetUInt32() : 0;
        var ranking = hasGuild ? packet.GetUInt8() : GuildRankingType.NONE;
        var relationship = hasGuild ? packet.GetUInt8() : (byte)0;
        var alliance = hasGuild ? packet.GetString() : "";
        var allianceId = hasGuild ? packet.GetUInt32() : 0;
        if (hasGuild && !IsGuild(id))
        {
            s_guilds[id] = new(id);
            SendGuildInfo(id);
        }
        if (index == UserManager.Index) GuildId = id;
        if (player is null) return;
        player.GuildID = id;
        player.GuildRanking = ranking;
        player.Relationship = relationship;
        player.GuildAlliance = alliance;
        player.GuildAllianceID = allianceId;
        player.SetGuildInfo();
        if (player == ViewportManager.Me) NotifyPlayerGuildIDChanged();
    }

    // War

    /// <summary>Begins the count of a war, or clears it without an enemy.</summary>
    static void SetEnemy(uint id, string name)
    {
        EnemyID = id;
        EnemyName = name;
        Score = 0;
        EnemyScore = 0;
    }

    static void HandleWarState(InPacket packet)
    {
        const byte BEGUN = 0, WON = 1, LOST = 2, ENEMY_GAVE_UP = 3, GAVE_UP = 4, DRAWN = 5;

        // The scores stay as the war has left them.
        EnemyID = NO_ENEMY;
        EnemyName = "";
        switch (packet.GetUInt8())
        {
            case BEGUN:
                SetEnemy(packet.GetUInt32(), packet.GetString());
                UpdateWarScore();
                break;
            case WON or ENEMY_GAVE_UP: Channels.PvPWindowDisplay.Invoke(PvPBanner.WAR_VICTORY); break;
            case LOST or GAVE_UP: Channels.PvPWindowDisplay.Invoke(PvPBanner.WAR_DEFEAT); break;
            case DRAWN: Channels.PvPWindowDisplay.Invoke(PvPBanner.WAR_DRAW); break;
        }
    }

    static void HandleWarScore(InPacket packet)
    {
        Score = packet.GetInt32();
        EnemyScore = packet.GetInt32();
        UpdateWarScore();
    }

    static void UpdateWarScore()
    {
        if (GetGuildInfo() is not { } own) return;
        Channels.UpperTimerText.Invoke($"<color=#39e600>{own.Name.AsName()}</color>: {Score}<br><color=#ff3333>{EnemyName.AsName()}</color>: {EnemyScore}");
    }
}
