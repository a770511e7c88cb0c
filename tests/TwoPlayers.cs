using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests;

/// <summary>A base for tests with two players in town: the game's own, and Bertram, who has his own connection.</summary>
public abstract class TwoPlayers : IDisposable
{
    /// <summary>The values of an answer in a packet.</summary>
    protected const byte NO = 0, YES = 1;

    protected TwoPlayers()
    {
        OwnSession = GameInTown.Player;
        Other = new(GameInTown, "Bertram");
        GameInTown.Step(1);
    }

    protected TestGame GameInTown { get; } = TestGame.InTown();
    protected Session OwnSession { get; }
    protected OtherPlayer Other { get; }

    public void Dispose()
    {
        GameInTown.Dispose();
        GC.SuppressFinalize(this);
    }

    /// <summary>Clicks an entry in the menu of the other player's target frame.</summary>
    protected void Choose(string entry)
    {
        ViewportManager.Target = Other.Session.Index;
        GameInTown.Click("UITargetFrame/_menuButton");
        GameInTown.Click($"ActionMenu/{entry}");
        GameInTown.Step();
    }

    /// <summary>Answers a question as the other player.</summary>
    protected void Answer(ushort code, byte answer) => Other.Send(code, packet => packet.AddUInt8(answer));
}
