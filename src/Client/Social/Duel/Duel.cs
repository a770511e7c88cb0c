/*
 * Keeps the indexes, names and scores of one duel and sends the score out as the upper timer text.
 * A duel begins in one of two ways: DUEL_START sets the player against an opponent, or SelectDuel
 * leads through a question and a request to DUEL_SPECTATOR. Both call Begin, which resets the
 * scores and so has to run before ShowScore. DUEL_SCORE then updates a running duel, and loading a
 * scene clears the stored state.
 */
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Social;

/// <summary>The two sides and the score of the duel that the player fights or watches.</summary>
public sealed class Duel : GameComponent
{
    /// <summary>
    /// Fills both indexes when a scene loads. It must not be the index of a real player, or ScoreOf
    /// would match an empty side.
    /// </summary>
    const uint NOBODY = uint.MaxValue;

    /// <summary>Why a challenge is refused. Result 11 has no text.</summary>
    static readonly ResultTexts s_results = new()
    {
        { 1, T(1802, Phrase.NotOpen) },
        { 2, GuildTexts.TooFar },
        { 3, GuildTexts.TooFar },
        { 4, T(1939, "One of you is in a fight already.") },
        { 5, T(489, Phrase.LevelTooLow) },
        { 6, T(1804, Phrase.AlreadyIn) },
        { 7, GuildTexts.AlreadyAsked },
        { 8, GuildTexts.TakesNoRequests },
        { 9, static packet => T(1803, Phrase.NeedsLevel, packet.GetInt32()) },
        { 10, static packet => T(2983, "Your opponent needs level {0} for a duel.", packet.GetInt32()) },
        { 12, T(2984, "You cannot ask for a duel here.") },
        { 13, T(2985, "Every ring is taken. Try again in a moment.") },
    };

    [InGameplayScene(Dock.Scene)] static Duel Part() => new();

    public uint Index01 { get; private set; }
    public uint Index02 { get; private set; }
    public string Name01 { get; private set; } = "";
    public string Name02 { get; private set; } = "";
    public int Score01 { get; private set; }
    public int Score02 { get; private set; }

    protected override void OnCreate()
    {
        On(PacketCode.DUEL_REQUEST, static packet => s_results.Show(packet));
        On(PacketCode.DUEL_START, HandleStart);
        On(PacketCode.DUEL_SCORE, HandleScore);
        On(PacketCode.DUEL_SPECTATOR, HandleSpectator);
        Listen(Channels.SelectDuel, HandleSelect);
        Listen(SceneLoader.OnLoadScene, _ => Begin(NOBODY, NOBODY, "", ""));
    }

    void Begin(uint index01, uint index02, string name01, string name02)
    {
        Index01 = index01;
        Index02 = index02;
        Name01 = name01;
        Name02 = name02;
        Score01 = 0;
        Score02 = 0;
    }

    void HandleStart(InPacket packet)
    {
        var opponent = packet.GetUInt32();
        Begin(UserManager.Index, opponent, UserManager.Name, packet.GetString());
        UIWindow.CloseAll();
        AudioManager.PlayClip(nameof(UIClip.iDuelStart));
    }

    void HandleScore(InPacket packet)
    {
        var a = packet.GetUInt32();
        var b = packet.GetUInt32();
        var scoreOfA = packet.GetInt32();
        var scoreOfB = packet.GetInt32();
        // Scores are matched by index, so the packet may name the sides in either order. With
        // Index01 = 7 and Index02 = 9, a packet of 9, 7, 2, 1 gives Score01 = 1 and Score02 = 2. A
        // side that the packet does not name keeps its score.
        ShowScore(ScoreOf(Index01) ?? Score01, ScoreOf(Index02) ?? Score02);

        int? ScoreOf(uint index)
        {
            if (index == a) return scoreOfA;
            return index == b ? scoreOfB : null;
        }
    }

    /// <summary>
    /// Accepting only sends the request. The stored duel stays as it is until the server answers
    /// with DUEL_SPECTATOR.
    /// </summary>
    void HandleSelect(int instance) => PopUp.Ask(this, new()
    {
        Title = T(205, "Duel"), Content = T(1786, "Do you want to go and watch this duel?"), Accept = T("Watch"),
        OnAccept = () => OutPacket.Create(PacketCode.DUEL_SPECTATOR).AddInt32(instance).Send(),
    });

    void HandleSpectator(InPacket packet)
    {
        if (!packet.GetSuccess()) return;
        // Arguments are evaluated in the order in which they are written, and each one reads the
        // next field of the packet: both indexes, both names, then the scores below. Reordering
        // them, even by name, would misread the packet.
        Begin(index01: packet.GetUInt32(), index02: packet.GetUInt32(), name01: packet.GetString(), name02: packet.GetString());
        ShowScore(score01: packet.GetInt32(), score02: packet.GetInt32());
    }

    void ShowScore(int score01, int score02)
    {
        Score01 = score01;
        Score02 = score02;
        Channels.UpperTimerText.Invoke($"{Name01.ToSafeName()}: {Score01}<br>{Name02.ToSafeName()}: {Score02}");
    }
}
