using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests;

/// <summary>A base for tests with two players in town: the game's own, and Bertram, who has his own connection.</summary>
public abstract class TwoPlayers : IDisposable
{
    /// <summary>The answers to a question in packets.</summary>
    protected const byte NO = 0, YES = 1;

    protected TwoPlayers()
    {
        Own = Town.Player;
        Other = new(Town, "Bertram");
        Town.Step(1);
    }

    protected TestGame Town { get; } = TestGame.InTown();
    protected Session Own { get; }
    protected OtherPlayer Other { get; }

    public void Dispose()
    {
        Town.Dispose();
        GC.SuppressFinalize(this);
    }

    /// <summary>Clicks an entry in the menu of the other player's target frame.</summary>
    protected void Choose(string entry)
    {
        ViewportManager.Target = Other.Session.Index;
        Town.Click("UITargetFrame/_menuButton");
        Town.Click($"ActionMenu/{entry}");
        Town.Step();
    }

    /// <summary>Answers a question as the other player.</summary>
    protected void Answer(ushort code, byte answer) => Other.Send(code, packet => packet.AddUInt8(answer));
}
