using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Social;

/// <summary>The two sides of the duel that the player fights or watches, and how it stands.</summary>
public sealed class Duel : GameComponent
{
    public readonly record struct Side(uint Index, string Name, int Score = 0);

    static readonly Side s_nobody = new(uint.MaxValue, "");

    static readonly ResultTexts s_results = new()
    {
        { 1, T(1802, Phrase.NoneOpen) },
        { 2, GuildTexts.TooFar },
        { 3, GuildTexts.TooFar },
        { 4, T(1939, "One of you is in a fight already.") },
        { 5, T(489, Phrase.LevelTooLow) },
        { 6, T(1804, Phrase.AlreadyThere) },
        { 7, GuildTexts.AlreadyAsked },
        { 8, GuildTexts.TakesNoRequests },
        { 9, T(1803, Phrase.NeedsLevel), true },
        { 10, T(2983, "Your opponent needs level {0} for a duel."), true },
        { 12, T(2984, "You cannot ask for a duel here.") },
        { 13, T(2985, "Every ring is taken. Try again in a moment.") },
    };

    [Stands(Dock.Scene)] static Duel Part() => new();

    public Side First { get; private set; } = s_nobody;
    public Side Second { get; private set; } = s_nobody;

    protected override void OnCreate()
    {
        On(PacketCode.DUEL_REQUEST, static packet => s_results.Show(packet));
        On(PacketCode.DUEL_START, HandleStart);
        On(PacketCode.DUEL_SCORE, HandleScore);
        On(PacketCode.DUEL_SPECTATOR, HandleSpectator);
        Listen(Channels.SelectDuel, HandleSelect);
        Listen(SceneLoader.OnLoadScene, _ => First = Second = s_nobody);
    }

    void HandleStart(InPacket packet)
    {
        (First, Second) = (new(UserManager.Index, UserManager.Name), new(packet.GetUInt32(), packet.GetString()));
        AudioManager.PlayClip(nameof(UIClip.iDuelStart));
    }

    void HandleScore(InPacket packet)
    {
        var (a, b, scoreOfA, scoreOfB) = (packet.GetUInt32(), packet.GetUInt32(), packet.GetInt32(), packet.GetInt32());
        Show(Scored(First), Scored(Second));

        Side Scored(Side side) => side with { Score = side.Index == a ? scoreOfA : side.Index == b ? scoreOfB : side.Score };
    }

    void HandleSelect(int instance) => PopUp.Show(new PopUpData
    {
        TypePopUp = PopUpType.FULL, Title = T(205, "Duel"), Content = T(1786, "Do you want to go and watch this duel?"),
        Accept = Phrase.Accept, Cancel = Phrase.Cancel, Source = Node,
        OnAccept = () => OutPacket.Create(PacketCode.DUEL_SPECTATOR).AddInt32(instance).Send(),
    });

    void HandleSpectator(InPacket packet)
    {
        if (packet.GetUInt8() != 0) return;
        var (first, second, firstName, secondName) = (packet.GetUInt32(), packet.GetUInt32(), packet.GetString(), packet.GetString());
        Show(new(first, firstName, packet.GetInt32()), new(second, secondName, packet.GetInt32()));
    }

    void Show(Side first, Side second)
    {
        (First, Second) = (first, second);
        Channels.UpperTimerText.Invoke($"{first.Name.AsName()}: {first.Score}<br>{second.Name.AsName()}: {second.Score}");
    }
}
