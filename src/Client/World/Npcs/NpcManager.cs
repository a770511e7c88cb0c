namespace Talveria.Client.World;

/// <summary>Talks to NPCs. The server answers with the number of the window to open.</summary>
public static class NpcManager
{
    /// <summary>The NPC of the last talk.</summary>
    static uint s_partner = ViewportManager.NO_TARGET;

    /// <summary>The player has clicked on the ground since the last talk began.</summary>
    static bool s_hasWalkedOn;

    /// <summary>Talks without an answer yet. Further clicks on the same NPC within a second are ignored.</summary>
    static readonly AwaitedAnswers s_answers = new(patience: 1);

    [RunAtStart]
    static void Init()
    {
        Game.OnRestart(static () =>
        {
            WindowID = 0;
            PartnerName = "";
            s_partner = ViewportManager.NO_TARGET;
            s_answers.Clear();
        });
        PacketReceiver.RegisterHandler(PacketCode.NPC_TALK, HandleNpcTalk);
        Channels.TerrainClick.AddPermanentListener(static _ => s_hasWalkedOn = true);
    }

    /// <summary>The window of the last talk; 0 after it was closed.</summary>
    public static ushort WindowID { get; private set; }

    /// <summary>The name of the NPC of the last talk.</summary>
    public static string PartnerName { get; private set; } = "";

    /// <summary>The player has walked away before the answer arrived.</summary>
    public static bool IsAnswerUnwanted => s_hasWalkedOn && s_answers.Count > 0;

    /// <summary>The server opens a window by its number: 1 is the merchant, 2 the warehouse, 8 the trainer.</summary>
    public static Signal<ushort> OnTalk { get; } = new();

    /// <summary>A new talk is about to begin, which ends any other one.</summary>
    public static Signal OnNewTalk { get; } = new();

    public static void NpcTalk(WorldCreature npc)
    {
        if (npc.ID == s_partner && s_answers.Count > 0 && !s_hasWalkedOn) return;
        // OnNewTalk closes the window of the last talk, which deselects s_partner. The same NPC must stay selected.
        s_partner = ViewportManager.NO_TARGET;
        OnNewTalk.Invoke();
        s_partner = npc.ID;
        PartnerName = npc.Name;
        s_hasWalkedOn = false;
        s_answers.Add();
        OutPacket.Create(PacketCode.NPC_TALK).AddUInt32(npc.ID).Send();
    }

    /// <summary>Ends the talk and deselects the NPC.</summary>
    public static void EndTalk()
    {
        s_answers.Clear();
        ViewportManager.RemoveTarget(s_partner);
    }

    /// <summary>Reports to the server that the player has closed the window of a talk.</summary>
    public static void CloseInterface()
    {
        OutPacket.SendSimple(PacketCode.CLOSE_INTERFACE);
        WindowID = 0;
    }

    static void HandleNpcTalk(InPacket packet)
    {
        WindowID = packet.GetUInt16();
        OnTalk.Invoke(WindowID);
        // Cleared last, because the opening window checks IsAnswerUnwanted.
        s_answers.Clear();
    }
}
