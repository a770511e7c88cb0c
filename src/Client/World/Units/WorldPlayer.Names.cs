using Talveria.Client.Items;
using Talveria.Client.Map;

namespace Talveria.Client.World;

/// <summary>The player-kill levels. Levels below COMMON are a good reputation, those above a bad one.</summary>
public static class PKLevelType
{
    public const byte COMMON = 3, WARNED = 4, KILLER = 5, MURDERER = 6, UNKNOWN = 255;
}

/// <summary>A player's reputation, guild and team, and how the name plate shows them.</summary>
partial class WorldPlayer
{
    const byte NO_RANK = 255;

    /// <summary>The team, for a new name plate, such as after a death. The name is empty for none.</summary>
    (Color Color, string Name, byte[] Emblem) _team = (Color.White, "", []);

    public byte PKLevel { get; private set; } = PKLevelType.UNKNOWN;

    /// <summary>A player's <see cref="PKLevel"/> was set, and the colour of the name updated.</summary>
    public static Signal<WorldPlayer> OnChangePKLevel { get; } = new();

    public uint GuildID { get; set; }
    public byte GuildRanking { get; set; } = NO_RANK;
    public byte Relationship { get; set; }
    public string GuildAlliance { get; set; } = "";
    public uint GuildAllianceID { get; set; }

    /// <summary>Whether the server allows everybody to attack this player.</summary>
    public bool IsPvP { get; private set; }

    protected override void FillNamePlate(Name3D plate)
    {
        base.FillNamePlate(plate);
        SetGuildInfo(plate, WorldCallbacks.GetGuildInfo(GuildID));
        plate.SetTeam(_team.Color, _team.Name, _team.Emblem);
    }

    public override float GetNameHeight()
    {
        // The height of the name above the ground, and what is added for riders and floating players. Common mounts add nothing.
        const float ON_FOOT = 2.3f, RIDING = 0.3f, FLOATING = 0.2f;

        var height = Position.Y + ON_FOOT;
        if (IsMount() && GetMountType() > MountType.Common) return height + RIDING;
        return IsUsingWing() || WorldData.IsSwimZone() ? height + FLOATING : height;
    }

    public void SetPKLevel(byte level)
    {
        PKLevel = level;
        UpdateNameColor();
        UpdatePKColor();
        OnChangePKLevel.Invoke(this);
        if (IsMe && !IsPreview) Channels.PKLevel.Invoke(level);
    }

    public override (Color Top, Color Bottom) GetNameColor() =>
        !WorldCallbacks.IsSiege() && PKColor is { } color ? (color, color) : GivenNameColor ?? (Color.White, Color.White);

    Color? PKColor => PKLevel switch
    {
        0 => new(0x66, 0xCC, 0xFF),
        < PKLevelType.COMMON => new(0x99, 0xDD, 0xFF),
        PKLevelType.WARNED => new(0xFF, 0x99, 0x33),
        PKLevelType.KILLER => new(0xCC, 0x00, 0x00),
        PKLevelType.MURDERER => new(0x99, 0x00, 0x00),
        _ => null,
    };

    // Guild and team

    /// <summary>Updates the guild on the name plate after a change of the guild or its colour.</summary>
    public void SetGuildInfo() => SetGuildInfo(WorldCallbacks.GetGuildInfo(GuildID));

    public void SetGuildInfo(GuildInfo? info)
    {
        if (NamePlate is { } plate) SetGuildInfo(plate, info);
    }

    /// <summary>Clears the guild, the rank and the alliance.</summary>
    public void LeaveGuild()
    {
        GuildID = 0;
        GuildRanking = NO_RANK;
        GuildAlliance = "";
        GuildAllianceID = 0;
        SetGuildInfo();
    }

    void SetGuildInfo(Name3D plate, GuildInfo? info)
    {
        plate.SetGuild(info is { IsLoaded: true } ? info : null, GuildAlliance);
        // The guild has the colour of the player's PvP mark, if there is one.
        plate.SetGuildColor(GetProjectorColor(EntityProjectorId.PvP)
            ?? (WorldCallbacks.IsGuildFriend(this) ? ItemColorType.GetColor(ItemColorType.EXCELLENT) : Color.White));
    }

    /// <summary>Shows a team instead of the guild on the name plate, or the guild again if the name is empty.</summary>
    public void SetTeam(Color color, string name, byte[] emblem)
    {
        _team = (color, name, emblem);
        NamePlate?.SetTeam(color, name, emblem);
        if (name == "") SetGuildInfo();
    }

    internal void HandleTeam(InPacket packet)
    {
        var name = packet.GetString();
        var color = packet.GetColor();
        SetTeam(color, name, packet.GetArray(GuildEmblemColor.PIXEL_COUNT));
    }

    // Player against player

    public void SetPvP(bool value) => IsPvP = value;

    public void SetPVPMark(bool show)
    {
        if (show) LoadProjector(EntityProjectorId.PvP);
        else UnloadProjector(EntityProjectorId.PvP);
    }

    public void SetPVPMarkColor(Color color) => SetProjectorColor(EntityProjectorId.PvP, color);

    internal void HandlePvP(InPacket packet)
    {
        IsPvP = packet.GetBool();
        var isMarked = packet.GetBool();
        SetPVPMark(isMarked);
        if (isMarked) SetPVPMarkColor(Color.TryParse("#" + packet.GetString(), out var color) ? color : new(255, 0, 0));
        SetGuildInfo();
    }

    /// <summary>Updates the name plate, which shows the player's side in the siege.</summary>
    internal void HandleSiegeSide()
    {
        if (WorldManager.World != WorldLocation.CastleSiege) return;
        SetGuildInfo();
        UpdateNameColor();
    }

    internal override void ForgetState()
    {
        base.ForgetState();
        SetTovra(null);
        VisualEffectList.Clear();
        UpdateVisualEffect();
        SetPvP(false);
        SetPVPMark(false);
        SetTeam(Color.White, "", []);
        SetBodyModel(NO_MODEL, 0);
    }

    /// <summary>Turns the player into a creature, or back.</summary>
    internal void HandleSkin(InPacket packet)
    {
        var id = packet.GetUInt16();
        var version = packet.GetUInt8();
        SetBodyModel(id, version);
        LoadModel();
        if (IsMe) Channels.SkinId.Invoke(id, version);
    }
}
