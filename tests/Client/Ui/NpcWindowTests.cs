using Talveria.Client.ItemWindows;
using Talveria.Client.Ui;

namespace Talveria.Tests.Client;

public sealed class NpcWindowTests
{
    const ushort SMITH = 300, SALT_BOILER = 340;

    [Theory]
    [InlineData(SMITH)]
    [InlineData(SALT_BOILER)]
    public void The_window_of_a_talk_does_not_come_along_to_another_map(ushort npc)
    {
        using var game = TestGame.InTown();
        game.TalkTo(npc);
        var window = (npc == SMITH ? UIWindow.GetWindow<UIVendor>() : UIWindow.GetWindow<UIMix>())!;
        Assert.True(window.IsOpen);
        game.Warp(2, 68, 130);
        Assert.False(window.IsOpen);
    }
}
