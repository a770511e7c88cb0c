using System.Runtime.InteropServices;
using Raylib_cs;

namespace Talveria.Engine;

/// <summary>The sound device, if there is one.</summary>
public static class Speakers
{
    const int BufferedSamples = 22050;

    public static bool AreOpen { get; private set; }

    /// <summary>Opens the device; a machine without one stays silent.</summary>
    public static void Open()
    {
        if (OperatingSystem.IsLinux()) HushLibrary();
        Raylib.InitAudioDevice();
        AreOpen = Raylib.IsAudioDeviceReady();
        // Long clips play on through the longest frames, such as those that load a map.
        if (AreOpen) Raylib.SetAudioStreamBufferSizeDefault(BufferedSamples);
        if (!AreOpen) Log.Write("There is no sound device; the game is silent.");
    }

    /// <summary>Linux's sound library prints a page of its own about each device that it doesn't find.</summary>
    static unsafe void HushLibrary()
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

    internal static Voice? Open(AudioClip clip) => AreOpen ? new Voice(clip) : null;
}

/// <summary>A clip on the sound device: short ones are unpacked at once, long ones while they play.</summary>
sealed class Voice
{
    const double Long = 12;

    readonly Raylib_cs.Sound _sound;
    Music _music;
    readonly bool _isLong;
    // The device reads a long clip's bytes where they lie.
    GCHandle _file;
    bool _isOpen;

    public unsafe Voice(AudioClip clip)
    {
        _isLong = clip.Length > Long;
        using var ending = ".wav".ToUtf8Buffer();
        if (_isLong)
        {
            _file = GCHandle.Alloc(clip.File, GCHandleType.Pinned);
            _music = Raylib.LoadMusicStreamFromMemory(ending.AsPointer(), (byte*)_file.AddrOfPinnedObject(), clip.File.Length);
            _isOpen = Raylib.IsMusicValid(_music);
            return;
        }
        fixed (byte* file = clip.File)
        {
            var wave = Raylib.LoadWaveFromMemory(ending.AsPointer(), file, clip.File.Length);
            _isOpen = Raylib.IsWaveValid(wave);
            if (!_isOpen) return;
            _sound = Raylib.LoadSoundFromWave(wave);
            Raylib.UnloadWave(wave);
        }
    }

    public void Play(float gain)
    {
        if (!_isOpen) return;
        if (_isLong)
        {
            Raylib.StopMusicStream(_music);
            Raylib.SetMusicVolume(_music, gain);
            Raylib.PlayMusicStream(_music);
            return;
        }
        Raylib.SetSoundVolume(_sound, gain);
        Raylib.PlaySound(_sound);
    }

    /// <summary>Long clips begin again by themselves, without a gap.</summary>
    public void Repeat(float gain)
    {
        if (!_isLong) Play(gain);
    }

    public void Update(float gain, bool loop)
    {
        if (!_isOpen) return;
        if (!_isLong)
        {
            Raylib.SetSoundVolume(_sound, gain);
            return;
        }
        _music.Looping = loop;
        Raylib.SetMusicVolume(_music, gain);
        Raylib.UpdateMusicStream(_music);
    }

    public void Stop()
    {
        if (!_isOpen) return;
        if (_isLong) Raylib.StopMusicStream(_music);
        else Raylib.StopSound(_sound);
    }

    public void Close()
    {
        if (_isOpen && Speakers.AreOpen)
        {
            if (_isLong) Raylib.UnloadMusicStream(_music);
            else Raylib.UnloadSound(_sound);
        }
        _isOpen = false;
        if (_file.IsAllocated) _file.Free();
    }
}
