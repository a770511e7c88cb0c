namespace Talveria.Tests.Engine;

public sealed class DesktopTests
{
    [Fact]
    public void No_buffer_is_written_while_the_device_may_draw_from_it_however_many_cameras_there_are()
    {
        var turns = new BufferTurns();
        var writtenIn = new Dictionary<int, long>();
        for (var frame = 0; frame < 100; frame++)
            for (var camera = 0; camera <= frame % 8; camera++)
            {
                var buffer = turns.Take(frame);
                Assert.True(frame - writtenIn.GetValueOrDefault(buffer, -100) >= BufferTurns.FramesInFlight);
                writtenIn[buffer] = frame;
            }
        Assert.InRange(writtenIn.Count, 8, 8 * BufferTurns.FramesInFlight);
    }

    [Fact]
    public void Keys_are_found_by_the_letters_that_they_write()
    {
        var keyboard = new Keyboard();
        (Key Place, char Letter)[] french = [(Key.Semicolon, 'm'), (Key.Q, 'A'), (Key.A, 'q'), (Key.E, 'é'), (Key.D1, '&')];
        foreach (var (place, letter) in french) keyboard.Learn(place, new(letter));
        Key[] places = [Key.Semicolon, Key.Q, Key.A, Key.E, Key.D1, Key.B];
        Assert.Equal([Key.M, Key.A, Key.Q, Key.E, Key.D1, Key.B], places.Select(place => keyboard[place]));

        // The player has changed to another layout, which has the M where a US keyboard has it.
        keyboard.Learn(Key.M, new('m'));
        Assert.Equal((Key.M, Key.Semicolon), (keyboard[Key.M], keyboard[Key.Semicolon]));
    }

    [Fact]
    public void Away_from_Windows_its_bindings_only_write_to_the_log()
    {
        if (OperatingSystem.IsWindows()) return;
        using var log = new TestLog();
        NativeWinAlert.Error("text", "caption");
        NativeCreateProcess.Create("program", "arguments");
        Assert.Matches("(?s)user32.dll.*kernel32.dll", $"{log}");
    }
}
