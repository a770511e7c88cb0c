using Talveria.Client.Items;

namespace Talveria.Client.World;

/// <summary>The content of the name plate above a unit. Another component draws it and updates with <see cref="OnChange"/>.</summary>
public sealed partial class Name3D : Component
{
    /// <summary>The most characters that are shown of a name, and of a title, guild or speech.</summary>
    const int LONGEST_NAME = 100, LONGEST_LINE = 300;

    /// <summary>Seconds for which speech is shown if the server sends no duration.</summary>
    const int DIALOG_DURATION = 10;

    string _name = "", _title = "";
    uint _titleId;
    bool _isTeam;
    double _dialogEnd;

    /// <summary>Creates the node that draws a plate.</summary>
    public static Func<Name3D, Node>? MakeNamePlate { get; set; }

    /// <summary>The content of the plate has changed.</summary>
    public Signal OnChange { get; } = new();

    public ObjectBase? ToFollow { get; set; }

    /// <summary>The name, inside its title if there is one.</summary>
    public string Name { get; private set; } = "";

    /// <summary>The upper and the lower colour of the name.</summary>
    public (Color Top, Color Bottom) NameColor { get; private set; } = (Color.White, Color.White);
    public bool IsNameShown { get; private set; }

    /// <summary>The name of the guild or team as shown; empty for none.</summary>
    public string Guild { get; private set; } = "";
    public Color GuildColor { get; private set; } = Color.White;

    /// <summary>The guild, for its emblem. A team has <see cref="TeamEmblem"/> instead.</summary>
    public GuildInfo? GuildInfo { get; private set; }
    public byte[]? TeamEmblem { get; private set; }

    /// <summary>The unit's health in percent.</summary>
    public byte HP { get; private set; }
    public bool IsHPShown { get; private set; }

    /// <summary>0 for none.</summary>
    public byte ElementalAttribute { get; private set; }
    public bool IsQuestMarkerShown { get; private set; }

    /// <summary>The speech of the unit; empty for none.</summary>
    public string Dialog { get; private set; } = "";

    protected override void OnBuild()
    {
        if (MakeNamePlate is not null) Node.Add(MakeNamePlate(this));
    }

    protected override void OnEnable()
    {
        // The plate comes from a pool, so it may still have the content of its last unit.
        _name = "";
        _title = "";
        _titleId = 0;
        _isTeam = false;
        TeamEmblem = null;
        Dialog = "";
        HP = 0;
        IsQuestMarkerShown = false;
        NameColor = (Color.White, Color.White);
        GuildColor = Color.White;
        SetGuild(null, "");
        UpdateName();
    }

    protected override void OnLateUpdate()
    {
        if (ToFollow.NullIfDestroyed() is not { } unit)
        {
            PoolManager.Despawn(Node);
            return;
        }
        Node.Position = unit.Position with { Y = unit.GetNameHeight() };
        if (Dialog != "" && Game.Clock.Now >= _dialogEnd) SetDialog("", 0);
    }

    public void SetName(string name)
    {
        _name = TextBlock.Truncate(name, LONGEST_NAME);
        UpdateName();
    }

    /// <param name="title">{0} stands for the name.</param>
    public void SetTitle(uint titleId, string title)
    {
        _titleId = titleId;
        _title = TextBlock.Truncate(title, LONGEST_LINE);
        UpdateName();
    }

    public void SetNameColor((Color Top, Color Bottom) color)
    {
        NameColor = color;
        OnChange.Invoke();
    }

    public void SetDisplayName(bool value)
    {
        IsNameShown = value;
        OnChange.Invoke();
    }

    public void SetGuild(GuildInfo? info, string alliance)
    {
        if (_isTeam) return;
        GuildInfo = info;
        Guild = TextBlock.Truncate(GetGuildLine(info, alliance), LONGEST_LINE);
        OnChange.Invoke();
    }

    static string GetGuildLine(GuildInfo? info, string alliance)
    {
        if (info is null) return "";
        return alliance == "" ? $"<{info.Name}>" : $"<{info.Name} - {alliance}>";
    }

    public void SetGuildColor(Color color)
    {
        if (_isTeam) return;
        GuildColor = color;
        OnChange.Invoke();
    }

    /// <summary>Shows a team instead of the guild, or none if the name is empty.</summary>
    public void SetTeam(Color color, string name, byte[] emblem)
    {
        if (name == "" && !_isTeam) return;
        _isTeam = name != "";
        GuildInfo = null;
        Guild = _isTeam ? TextBlock.Truncate($"<{name}>", LONGEST_LINE) : "";
        GuildColor = _isTeam ? color : Color.White;
        TeamEmblem = _isTeam ? emblem : null;
        OnChange.Invoke();
    }

    public void SetHP(byte value)
    {
        if (HP == value) return;
        HP = value;
        OnChange.Invoke();
    }

    public void SetDisplayHP(bool value)
    {
        IsHPShown = value;
        OnChange.Invoke();
    }

    public void SetElementalAttribute(byte value)
    {
        ElementalAttribute = ElementAttributeType.Is(value) ? value : (byte)0;
        OnChange.Invoke();
    }

    public void SetQuestMarkerState(bool display)
    {
        IsQuestMarkerShown = display;
        OnChange.Invoke();
    }

    /// <param name="duration">Seconds; 0 for the usual time.</param>
    public void SetDialog(string dialog, int duration)
    {
        Dialog = TextBlock.Truncate(dialog, LONGEST_LINE);
        _dialogEnd = Game.Clock.Now + (duration > 0 ? duration : DIALOG_DURATION);
        OnChange.Invoke();
    }

    void UpdateName()
    {
        Name = _titleId != 0 && _title != "" ? WithTitle() : _name;
        OnChange.Invoke();
    }

    /// <summary>Returns the plain name if the title is not a valid format.</summary>
    string WithTitle()
    {
        try { return MyUtil.Format(_title, _name); }
        catch (FormatException e)
        {
            Logger.LogException(e, true, _title);
            return _name;
        }
    }
}
