namespace Talveria.Client.Combat;

/// <summary>The state and settings of auto hunt. The server stores the settings; <see cref="AutoAttackProc"/> does the hunting.</summary>
public static partial class AutoAttack
{
    /// <summary>The server's error code when a hunt starts too soon after the last one.</summary>
    const byte TOO_SOON = 1;

    /// <summary>The server's answer when its hunt manager takes over from the player.</summary>
    const byte MANAGER_STARTED = 0;

    static readonly ResultTexts s_managerRefusals = new()
    {
        { 1, T(1623, "Auto hunt is not open on this map.") },
        { 2, T(1624, "You need a higher level for auto hunt.") },
        { 3, T(1960, "You cannot start auto hunt in a safe place.") },
        { 4, T(1962, "Auto hunt needs a weapon in your hand.") },
        { 5, T(3148, "Auto hunt is not open to your class yet.") },
    };

    /// <summary>Messages of the last five seconds, which a hunt does not repeat yet.</summary>
    static readonly TemporarySet<string> s_recentMessages = new(5);

    [RunAtStart]
    static void Init()
    {
        Reset();
        Game.OnRestart(Reset);
        // After a reconnect, the server must be told again whether the hunt is running.
        NetworkManager.OnConnect.AddPermanentListener(static () => StartStopAutoAttack(IsAutoAttack));
        SceneLoader.OnLoadScene.AddPermanentListener(static _ =>
        {
            // The next character may not know this skill.
            s_chosen = null;
            StartStopAutoAttack(false);
        });
        OnUpdateStatus.AddPermanentListener(static isRunning => { if (isRunning) AutoAttackProc.Instance.BeginHunt(); });
        SkillManager.OnSkillSelect.AddPermanentListener(static id => { if (s_chosen is not null && !s_isHuntsChoice) s_chosen = id; });
        PacketReceiver.RegisterHandler(PacketCode.AUTOATTACK_DATA, HandleData);
        PacketReceiver.RegisterHandler(PacketCode.AUTOATTACK_STATE, HandleState);
        PacketReceiver.RegisterHandler(PacketCode.AUTO_ATTACK_MANAGER, HandleManager);
    }

    static void Reset()
    {
        IsAutoAttack = false;
        IsEnabled = true;
        s_chosen = null;
        s_answers.Clear();
        LastSkillUse.Clear();
        s_recentMessages.Clear();
        ResetSettings();
    }

    public static bool IsAutoAttack { get; private set; }

    /// <summary>The server allows auto hunt.</summary>
    public static bool IsEnabled { get; private set; } = true;

    /// <summary>The state changes that the server has not answered yet.</summary>
    static readonly AwaitedAnswers s_answers = new();

    /// <summary>The skill that the player had selected, stored during a hunt and selected again at its end.</summary>
    static ushort? s_chosen;

    /// <summary>True while the hunt, not the player, selects a skill.</summary>
    static bool s_isHuntsChoice;

    /// <summary>The skill of the right mouse button. A running hunt may have selected another one.</summary>
    public static ushort PlayerSkill => s_chosen ?? SkillManager.SelectedSkill;

    /// <summary>The game time at which this hunt last used each skill.</summary>
    public static Dictionary<ushort, double> LastSkillUse { get; } = [];

    public static Signal<bool> OnUpdateStatus { get; } = new();
    public static Signal<bool> OnSetEnabled { get; } = new();

    /// <summary>Toggles the hunt for the player. After its end, the character still finishes its current fight.</summary>
    public static void StartStopAutoAttack()
    {
        var isEnd = IsAutoAttack;
        StartStopAutoAttack(!isEnd);
        if (isEnd) MouseAttack.Instance.ResumeFight();
    }

    public static void StartStopAutoAttack(bool value) => StartStopAutoAttack(value, notifyServer: true);

    static void StartStopAutoAttack(bool value, bool notifyServer)
    {
        if (value && !IsEnabled)
        {
            Channels.ShowError(T(1659, "Auto hunt does not work here."));
            return;
        }
        IsAutoAttack = value;
        if (value) s_chosen ??= SkillManager.SelectedSkill;
        else if (s_chosen is { } skill)
        {
            s_chosen = null;
            SkillManager.SelectSkill(skill);
        }
        LastSkillUse.Clear();
        if (notifyServer)
        {
            s_answers.Add();
            OutPacket.Create(PacketCode.AUTOATTACK_STATE).AddBool(value).Send();
        }
        OnUpdateStatus.Invoke(value);
    }

    /// <summary>Selects the skill for the hunt's next action. The player's own choice is kept.</summary>
    internal static void SelectSkill(ushort id)
    {
        if (SkillManager.SelectedSkill == id) return;
        s_isHuntsChoice = true;
        try { SkillManager.SelectSkill(id); }
        finally { s_isHuntsChoice = false; }
    }

    /// <summary>Selects the player's own choice again, for an attack by hand during a hunt.</summary>
    internal static void SelectPlayerSkill()
    {
        if (SkillManager.SelectedSkill != PlayerSkill) SkillManager.SelectSkill(PlayerSkill);
    }

    /// <summary>Shows why something can't be done. During a hunt, which retries constantly, recent messages are skipped; returns false then.</summary>
    internal static bool TryShowError(Caption text)
    {
        if (IsAutoAttack && s_recentMessages.Contains($"{text}")) return false;
        s_recentMessages.Add($"{text}");
        Channels.ShowError(text);
        return true;
    }

    static void HandleState(InPacket packet)
    {
        var isRunning = packet.GetBool();
        IsEnabled = packet.GetBool();
        if (packet.GetUInt8() == TOO_SOON) PopUp.ShowError(T(2446, "You can use auto hunt again in {0} min.", packet.GetInt32()));
        // The server's own changes are confirmed, but not its answers to clicks. Otherwise both sides could correct each other endlessly.
        var isAnswer = s_answers.Take();
        if (isRunning != IsAutoAttack) StartStopAutoAttack(isRunning, notifyServer: !isAnswer);
        OnSetEnabled.Invoke(IsEnabled);
    }

    static void HandleManager(InPacket packet)
    {
        if (s_managerRefusals.Show(packet) != MANAGER_STARTED) return;
        // This prevents an automatic reconnect, which would end the manager's hunt.
        Channels.LogoutState.Invoke(true);
        NetworkManager.CloseConnection();
        PopUp.Show(new PopUpData
        {
            Title = T(1619, "Auto hunt"),
            Content = T(1629, "The manager has taken over the hunt, and you have left the game."),
            // Without a connection, the player can only go back to the login.
            OnAccept = SceneLoader.LoadLogin,
            OnCancel = SceneLoader.LoadLogin,
        });
    }
}
