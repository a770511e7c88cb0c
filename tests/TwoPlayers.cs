using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests;

/// <summary>The town with two players: that of the game, and Bertram, who is none of the realm's own people.</summary>
public abstract class TwoPlayers : IDisposable
{
    /// <summary>The answers to a question, as packets have them.</summary>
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

    /// <summary>Clicks a line of the menu that the other player's frame opens.</summary>
    protected void Choose(string line)
    {
        ViewportManager.Target = Other.Session.Index;
        Town.Click("UITargetFrame/_menuButton");
        Town.Click($"ActionMenu/{line}");
        Town.Step();
    }

    /// <summary>The other player answers a question.</summary>
    protected void Answer(ushort code, byte answer) => Other.Send(code, packet => packet.AddUInt8(answer));
}
