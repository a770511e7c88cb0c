namespace Talveria.Client.Combat;

/// <summary>Whether the character hunts by itself, and how. The server keeps the settings; <see cref="AutoAttackProc"/> hunts.</summary>
public static partial class AutoAttack
{
    /// <summary>The server's answer to a hunt that begins too early after the last.</summary>
    const byte TOO_SOON = 1;

    /// <summary>The server's answer when its manager hunts in the player's place.</summary>
    const byte MANAGER_STARTED = 0;

    static readonly ResultTexts s_managerRefusals = new()
    {
        { 1, T(1623, "Auto hunt is not open on this map.") },
        { 2, T(1624, "You need a higher level for auto hunt.") },
        { 3, T(1960, "You cannot start auto hunt in a safe place.") },
        { 4, T(1962, "Auto hunt needs a weapon in your hand.") },
        { 5, T(3148, "Auto hunt is not open to your class yet.") },
    };

    /// <summary>What the hunt has complained of a moment ago, and doesn't repeat yet.</summary>
    static readonly LeftOut<string> s_told = new(5);

    [Wakes]
    static void Init()
    {
        Reset();
        Game.OnRestart(Reset);
        // After a reconnection the server must be told again whether the hunt runs.
        NetworkManager.OnConnect.Bind(static () => StartStopAutoAttack(IsAutoAttack));
        SceneLoader.OnLoadScene.Bind(static _ =>
        {
            // The next character may not know this skill.
            s_chosen = null;
            StartStopAutoAttack(false);
        });
        OnUpdateStatus.Bind(static isRunning => { if (isRunning) AutoAttackProc.Instance.BeginHunt(); });
        SkillManager.OnSkillSelect.Bind(static id => { if (s_chosen is not null && !s_isHuntsChoice) s_chosen = id; });
        PacketReceiver.Claim(PacketCode.AUTOATTACK_DATA, HandleData);
        PacketReceiver.Claim(PacketCode.AUTOATTACK_STATE, HandleState);
        PacketReceiver.Claim(PacketCode.AUTO_ATTACK_MANAGER, HandleManager);
    }

    static void Reset()
    {
        IsAutoAttack = false;
        IsEnabled = true;
        s_chosen = null;
        s_answers.Clear();
        LastSkillUse.Clear();
        s_told.Clear();
        ResetSettings();
    }

    public static bool IsAutoAttack { get; private set; }

    /// <summary>The server allows the hunt.</summary>
    public static bool IsEnabled { get; private set; } = true;

    /// <summary>
    /// The answers that the server still owes. Such an answer may belong to an earlier click than the last. The hunt follows it, but does not report
    /// that back to the server, or both would correct each other for ever.
    /// </summary>
    static readonly AwaitedAnswers s_answers = new();

    /// <summary>The skill that the player has chosen himself, kept during a hunt and selected again at its end.</summary>
    static ushort? s_chosen;

    /// <summary>The hunt is selecting a skill, so the choice is not the player's.</summary>
    static bool s_isHuntsChoice;

    /// <summary>What the right button casts, whatever a hunt strikes with meanwhile.</summary>
    public static ushort OwnSkill => s_chosen ?? SkillManager.SelectedSkill;

    /// <summary>When this hunt last used each skill, by the clock of the game.</summary>
    public static Dictionary<ushort, double> LastSkillUse { get; } = [];

    public static Signal<bool> OnUpdateStatus { get; } = new();
    public static Signal<bool> OnSetEnabled { get; } = new();

    /// <summary>The player's own switch. When he ends the hunt, the character still finishes the fight that it is in.</summary>
    public static void StartStopAutoAttack()
    {
        var isEnd = IsAutoAttack;
        StartStopAutoAttack(!isEnd);
        if (isEnd) MouseAttack.Instance.FinishFight();
    }

    public static void StartStopAutoAttack(bool value) => StartStopAutoAttack(value, isTold: true);

    static void StartStopAutoAttack(bool value, bool isTold)
    {
        if (value && !IsEnabled)
        {
            Channels.Complain(T(1659, "Auto hunt does not work here."));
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
        if (isTold)
        {
            s_answers.Add();
            OutPacket.Create(PacketCode.AUTOATTACK_STATE).AddBool(value).Send();
        }
        OnUpdateStatus.Invoke(value);
    }

    /// <summary>Selects the skill of the hunt's next blow. The player's own choice is kept.</summary>
    internal static void SelectSkill(ushort id)
    {
        if (SkillManager.SelectedSkill == id) return;
        s_isHuntsChoice = true;
        try { SkillManager.SelectSkill(id); }
        finally { s_isHuntsChoice = false; }
    }

    /// <summary>Selects the player's own choice again, for a blow that he strikes himself amid a hunt.</summary>
    internal static void SelectOwnSkill()
    {
        if (SkillManager.SelectedSkill != OwnSkill) SkillManager.SelectSkill(OwnSkill);
    }

    /// <summary>Tells the player why something can't be done. A hunt tries again and again, and says so only now and then: false when it is silent.</summary>
    internal static bool Complain(Caption text)
    {
        if (IsAutoAttack && s_told.Contains($"{text}")) return false;
        s_told.Add($"{text}");
        Channels.Complain(text);
        return true;
    }

    static void HandleState(InPacket packet)
    {
        var isRunning = packet.GetBool();
        IsEnabled = packet.GetBool();
        if (packet.GetUInt8() == TOO_SOON) PopUp.ShowError(T(2446, "You can use auto hunt again in {0} min.", packet.GetInt32()));
        var isAnswer = s_answers.Take();
        if (isRunning != IsAutoAttack) StartStopAutoAttack(isRunning, isTold: !isAnswer);
        OnSetEnabled.Invoke(IsEnabled);
    }

    static void HandleManager(InPacket packet)
    {
        if (s_managerRefusals.Show(packet) != MANAGER_STARTED) return;
        // If the game reconnected by itself, it would take the hunt from the manager again.
        Channels.LogoutState.Invoke(true);
        NetworkManager.CloseConnection();
        PopUp.Show(new PopUpData
        {
            Title = T(1619, "Auto hunt"),
            Content = T(1629, "The manager has taken over the hunt, and you have left the game."),
            // Nothing else leads out of a world that stands still.
            OnAccept = SceneLoader.LoadLogin,
            OnCancel = SceneLoader.LoadLogin,
        });
    }
}
