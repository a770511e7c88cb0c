using Talveria.Client.World;

namespace Talveria.Client.Social;

/// <summary>The guilds that the client knows, the guild membership of players, and the current guild war.</summary>
public static class GuildManager
{
    const uint NO_ENEMY = uint.MaxValue;

    static readonly SortedDictionary<uint, GuildInfo> s_guilds = [];

    /// <summary>The player's guild, as last sent by the server. Unlike <see cref="ID"/>, it is known before the character is in the world.</summary>
    public static uint GuildId { get; private set; }

    public static uint EnemyID { get; private set; }
    public static string EnemyName { get; private set; } = "";
    public static int Score { get; private set; }
    public static int EnemyScore { get; private set; }

    /// <summary>The shortest and longest name for a new guild, sent by the server when the guild clerk's window opens.</summary>
    public static int NameLenghtMin { get; set; }
    public static int NameLenghtMax { get; set; }

    /// <summary>The allies or enemies of the player's guild may have changed.</summary>
    public static Signal OnRelationsChange { get; } = new();

    public static uint ID => ViewportManager.Me?.GuildID ?? 0;
    public static uint AllianceID => ViewportManager.Me?.GuildAllianceID ?? 0;

    [RunAtStart]
    static void Init()
    {
        PacketReceiver.RegisterHandler(PacketCode.GUILD_INFO, HandleInfo);
        PacketReceiver.RegisterHandler(PacketCode.GUILD_VIEWPORT, HandleViewport);
        PacketReceiver.RegisterHandler(PacketCode.GUILD_REMOVE, static packet => GuildTexts.Remove.Show(packet));
        PacketReceiver.RegisterHandler(PacketCode.GUILD_JOIN, static packet => GuildTexts.Join.Show(packet));
        PacketReceiver.RegisterHandler(PacketCode.GUILD_HOSTILE_REQUEST, static packet =>
        {
            GuildTexts.Hostile.Show(packet);
            OnRelationsChange.Invoke();
        });
        PacketReceiver.RegisterHandler(PacketCode.GUILD_WAR_REQUEST, static packet => GuildTexts.War.Show(packet));
        PacketReceiver.RegisterHandler(PacketCode.GUILD_WAR_STATE, InGameplay(HandleWarState));
        PacketReceiver.RegisterHandler(PacketCode.GUILD_WAR_SCORE, InGameplay(HandleWarScore));
        PacketReceiver.RegisterHandler(PacketCode.GUILD_ALLIANCE_JOIN, InGameplay(static packet => GuildTexts.Alliance.Show(packet)));
        PacketReceiver.RegisterHandler(PacketCode.GUILD_ALLIANCE_JOIN_NOTIFY, static packet =>
            TellRelations(T(1587, "Your guild is now allied with {0}.", packet.GetString().ToSafeName())));
        PacketReceiver.RegisterHandler(PacketCode.GUILD_ALLIANCE_REMOVE_NOTIFY, static _ => TellRelations(T(1586, "Your guild's alliance has ended.")));

        WorldCallbacks.GetGuildInfo = GetGuildInfo;
        WorldCallbacks.IsGuildFriend = static player =>
            IsSameGuild(player, ViewportManager.Me) || player.GuildAllianceID != 0 && player.GuildAllianceID == AllianceID;
        Channels.PlayerGuildChange.AddPermanentListener(ViewportManager.UpdateGuildColors);
        // By design, changing the map clears the score of a war.
        UserManager.OnChangeMap.AddPermanentListener(static _ => SetEnemy(NO_ENEMY, ""));
        SceneLoader.OnLoadScene.AddPermanentListener(static _ => GuildId = 0);
        // After a disconnect, pending answers never arrive. Guilds without a name are removed, so that they are requested again.
        NetworkManager.OnDisconnect.AddPermanentListener(static () =>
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

        // By design, some packets are ignored in other scenes.
        static Action<InPacket> InGameplay(Action<InPacket> handle) => packet => { if (SceneLoader.IsGameplay) handle(packet); };
    }

    // Queries

    public static bool IsInGuild() => ID != 0;
    public static bool IsGuildMaster() => IsGuildMaster(ViewportManager.Me);
    public static bool IsGuildMaster(WorldPlayer? player) => player is { GuildID: not 0, GuildRanking: GuildRankingType.MASTER };

    /// <summary>Whether the player is in a guild, but not its master.</summary>
    public static bool IsGuildMember() => ViewportManager.Me is { GuildID: not 0, GuildRanking: not (GuildRankingType.MASTER or GuildRankingType.NONE) };

    /// <summary>Whether the player menu offers guild actions: only to the master and the assistants.</summary>
    public static bool IsGuildButtonEnabled() => ViewportManager.Me is { GuildID: not 0, GuildRanking: <= GuildRankingType.ASSISTANT };

    public static bool IsSameGuild(WorldPlayer? player01, WorldPlayer? player02) =>
        player01 is { GuildID: not 0 } && player01.GuildID == player02?.GuildID;
    public static bool IsGuild(uint id) => s_guilds.ContainsKey(id);
    public static GuildInfo? GetGuildInfo(uint id) => id == 0 ? null : s_guilds.GetValueOrDefault(id);

    /// <summary>The player's guild.</summary>
    public static GuildInfo? GetGuildInfo() => GetGuildInfo(ID);

    public static void RemoveInfo(uint id) => s_guilds.Remove(id);
    public static void NotifyPlayerGuildIDChanged() => Channels.PlayerGuildChange.Invoke();

    /// <summary>Requests the name and the emblem of a guild.</summary>
    public static void SendGuildInfo(uint id) => OutPacket.Create(PacketCode.GUILD_INFO).AddUInt32(id).Send();

    // Requests name the other player's unit index; answers are 1 to accept and 0 to refuse.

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

    /// <summary>Sets the enemy and resets the score of a war.</summary>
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

        // The final score stays until the next war or map change.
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
        Channels.UpperTimerText.Invoke($"<color=#39e600>{own.Name.ToSafeName()}</color>: {Score}<br><color=#ff3333>{EnemyName.ToSafeName()}</color>: {EnemyScore}");
    }
}
