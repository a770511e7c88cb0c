namespace Talveria.Client.World;

/// <summary>Talking with people in town. Each of them offers a window, which the server names.</summary>
public static class NpcManager
{
    /// <summary>The unit to which the player spoke last.</summary>
    static uint s_partner = ViewportManager.NO_TARGET;

    /// <summary>The player has clicked on the ground since he last spoke to somebody.</summary>
    static bool s_hasWalkedOn;

    /// <summary>The talks that wait for an answer. Further clicks on the same person within a second mean the same talk.</summary>
    static readonly AwaitedAnswers s_answers = new(patience: 1);

    [Wakes]
    static void Init()
    {
        Game.OnRestart(static () =>
        {
            WindowID = 0;
            PartnerName = "";
            s_partner = ViewportManager.NO_TARGET;
            s_answers.Clear();
        });
        PacketReceiver.Claim(PacketCode.NPC_TALK, HandleNpcTalk);
        Channels.TerrainClick.Bind(static _ => s_hasWalkedOn = true);
    }

    /// <summary>The window of the last talk; 0 once it is closed.</summary>
    public static ushort WindowID { get; private set; }

    /// <summary>Whom the player spoke to last; empty for nobody.</summary>
    public static string PartnerName { get; private set; } = "";

    /// <summary>The player has sent the character elsewhere before an answer came.</summary>
    public static bool IsAnswerUnwanted => s_hasWalkedOn && s_answers.Count > 0;

    /// <summary>The person spoken to answers with a window, by its number: 1 sells, 2 keeps the warehouse, 8 teaches.</summary>
    public static Signal<ushort> OnTalk { get; } = new();

    /// <summary>The player is about to speak to somebody, which ends any other talk.</summary>
    public static Signal OnNewTalk { get; } = new();

    public static void NpcTalk(WorldCreature npc)
    {
        if (npc.ID == s_partner && s_answers.Count > 0 && !s_hasWalkedOn) return;
        // The window of an earlier talk closes now. If that was with the same person, he must stay selected.
        s_partner = ViewportManager.NO_TARGET;
        OnNewTalk.Invoke();
        s_partner = npc.ID;
        PartnerName = npc.Name;
        s_hasWalkedOn = false;
        s_answers.Add();
        OutPacket.Create(PacketCode.NPC_TALK).AddUInt32(npc.ID).Send();
    }

    /// <summary>The talk is over, so its partner is no longer selected.</summary>
    public static void EndTalk()
    {
        s_answers.Clear();
        ViewportManager.RemoveTarget(s_partner);
    }

    /// <summary>The player has closed the window of a talk.</summary>
    public static void CloseInterface()
    {
        OutPacket.SendSimple(PacketCode.CLOSE_INTERFACE);
        WindowID = 0;
    }

    static void HandleNpcTalk(InPacket packet)
    {
        WindowID = packet.GetUInt16();
        OnTalk.Invoke(WindowID);
        s_answers.Clear();
    }
}
