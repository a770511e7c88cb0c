/*
 * Checks the buffer pool, the keyboard layout and the Windows bindings by calling them directly,
 * each test on its own objects, with no window or device.
 */
namespace Talveria.Tests.Engine;

/// <summary>Code that otherwise needs a GPU, a keyboard or Windows.</summary>
public sealed class DesktopTests
{
    [Fact]
    public void No_buffer_is_reused_while_the_GPU_may_still_read_it()
    {
        var pool = new BufferPool();
        // Maps each buffer to the frame of its last use. A new buffer counts as used in frame
        // -100, so it passes the check even in frame 0.
        var writtenIn = new Dictionary<int, long>();
        for (var frame = 0; frame < 100; frame++)
            for (var camera = 0; camera <= frame % 8; camera++)
            {
                var buffer = pool.Take(frame);
                Assert.True(frame - writtenIn.GetValueOrDefault(buffer, -100) >= BufferPool.FramesInFlight);
                writtenIn[buffer] = frame;
            }
        // Frame 7 takes eight buffers at once, hence the lower bound; a pool that kept growing
        // over the 100 frames would break the upper one.
        Assert.InRange(writtenIn.Count, 8, 8 * BufferPool.FramesInFlight);
    }

    [Fact]
    public void Letter_keys_follow_the_keyboard_layout()
    {
        var keyboard = new Keyboard();
        (Key Position, char Letter)[] french = [(Key.Semicolon, 'm'), (Key.Q, 'A'), (Key.A, 'q'), (Key.D2, 'é'), (Key.D1, '&')];
        foreach (var (position, letter) in french) keyboard.Learn(position, new(letter));
        Key[] positions = [Key.Semicolon, Key.Q, Key.A, Key.D2, Key.D1, Key.B];
        Assert.Equal([Key.M, Key.A, Key.Q, Key.D2, Key.D1, Key.B], positions.Select(position => keyboard[position]));

        // The player switches to another layout, with the M where a US keyboard has it.
        keyboard.Learn(Key.M, new('m'));
        // A letter belongs to one position: once M types "m", the semicolon key falls back to its
        // own name.
        Assert.Equal((Key.M, Key.Semicolon), (keyboard[Key.M], keyboard[Key.Semicolon]));
    }

    [Fact]
    public void On_other_systems_the_Windows_bindings_only_write_to_the_log()
    {
        if (OperatingSystem.IsWindows()) return;
        using var log = new TestLog();
        NativeWinAlert.Error("text", "caption");
        NativeCreateProcess.Create("program", "arguments");
        Assert.Matches("(?s)user32.dll.*kernel32.dll", $"{log}");
    }
}
