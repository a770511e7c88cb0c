using System.Runtime.InteropServices;
using Raylib_cs;

namespace Talveria.Engine;

/// <summary>The sound device, if there is one.</summary>
public static class Speakers
{
    public static bool AreOpen { get; private set; }

    /// <summary>Opens the device; a machine without one stays silent.</summary>
    public static void Open()
    {
        if (OperatingSystem.IsLinux())
        {
            SilenceErrors();
            // Raylib asks PulseAudio to buffer only 25 ms, which causes gaps while all cores are busy with drawing.
            SetNativeVariable("PULSE_LATENCY_MSEC", "60", replace: 0);
        }
        Raylib.InitAudioDevice();
        AreOpen = Raylib.IsAudioDeviceReady();
        if (AreOpen) Raylib.SetAudioStreamBufferSizeDefault(LongVoice.PieceSamples);
        else Log.Write("There is no sound device; the game is silent.");
    }

    /// <summary>Sets an environment variable for native libraries, which do not see those set by .NET.</summary>
    [DllImport("libc", EntryPoint = "setenv")]
    static extern int SetNativeVariable(string name, string value, int replace);

    /// <summary>Stops Linux's sound library from printing a page of errors for each device that it doesn't find.</summary>
    static unsafe void SilenceErrors()
    {
        if (NativeLibrary.TryLoad("libasound.so.2", out var library) && NativeLibrary.TryGetExport(library, "snd_lib_error_set_handler", out var setHandler))
            ((delegate* unmanaged<delegate* unmanaged<void>, int>)setHandler)(&Ignore);
    }

    [UnmanagedCallersOnly]
    static void Ignore() { }

    public static void Close()
    {
        if (AreOpen) Raylib.CloseAudioDevice();
        AreOpen = false;
    }

    internal static Voice? Open(AudioClip clip) => AreOpen ? Voice.Open(clip) : null;
}
