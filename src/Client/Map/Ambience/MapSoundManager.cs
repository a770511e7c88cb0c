using System.Numerics;

namespace Talveria.Client.Map;

/// <summary>A track of a map's music: 0 is the map's own, -1 sounds under roofs.</summary>
public sealed record MapBackgroundSound
{
    public int Id { get; init; }
    public string AudioClip { get; init; } = "";
}

/// <summary>A sound that is heard everywhere on a map.</summary>
public sealed record MapAmbienceSound
{
    /// <summary>Whether the sound falls silent in safe zones.</summary>
    public bool Battle { get; init; }
    public string AudioAsset { get; init; } = "";
}

/// <summary>A sound that is heard in the rectangle between two corners.</summary>
public sealed record MapAreaSound
{
    public float X1 { get; init; }
    public float Y1 { get; init; }
    public float X2 { get; init; }
    public float Y2 { get; init; }
    public string AudioAsset { get; init; } = "";

    internal bool Holds(Vector2 place) => place.X >= X1 && place.X <= X2 && place.Y >= Y1 && place.Y <= Y2;
}

/// <summary>Music and surroundings of a map, by where the own character is.</summary>
public sealed class MapSoundManager : Component
{
    const int OWN = 0, ROOF = -1;

    readonly BackgroundSound _areaSound = new(AudioBus.Ambient);
    readonly List<AudioSource> _oneShots = [];
    BackgroundSound[] _ambienceSounds = [];

    /// <summary>The track that the map played last, or that waits outside.</summary>
    int _backgroundId = ROOF;
    bool _isRoof, _isSafe = true;

    public MapBackgroundSound[] Background { get; set; } = [];
    public MapAmbienceSound[] Ambience { get; set; } = [];
    public MapAreaSound[] Area { get; set; } = [];

    protected override void OnBuild()
    {
        Node.Add(_areaSound);
        _ambienceSounds = Array.ConvertAll(Ambience, _ => Node.Add(new BackgroundSound(AudioBus.Ambient)));
    }

    protected override void OnCreate()
    {
        Listen(Channels.InsideRoof, HandleInsideRoof);
        Listen(Channels.AudioClipEvent, HandleClip);
        Listen(WorldManager.OnUpdateSafeZone, (isSafe, _) =>
        {
            _isSafe = isSafe;
            PlayAmbience();
        });
        Listen(WorldManager.OnUpdateCoordinate, position => _areaSound.Play(SoundAt(position)));
        PlayBackground(OWN, loop: true);
        PlayAmbience();
    }

    /// <summary>Plays a track of the map; one that it lacks is silence.</summary>
    public void PlayBackground(int id, bool loop)
    {
        if (id == OWN && _isRoof)
        {
            // An event has ended. The map's own track waits until the player comes out.
            _backgroundId = OWN;
            return;
        }
        var track = Array.Find(Background, track => track.Id == id);
        if (track is not null) _backgroundId = id;
        AudioManager.PlayMusic(track?.AudioClip ?? "", loop);
    }

    string SoundAt(Vector2 position)
    {
        foreach (var area in Area)
            if (area.Holds(position)) return area.AudioAsset;
        return "";
    }

    void HandleClip(AudioClip clip, bool loop)
    {
        // Nobody would end a loop.
        if (loop) return;
        var source = _oneShots.Find(static source => !source.IsPlaying);
        if (source is null)
        {
            source = Node.Add(new AudioSource { Bus = AudioBus.Ambient });
            _oneShots.Add(source);
        }
        source.Clip = clip;
        source.Play();
    }

    void HandleInsideRoof(bool isInside)
    {
        _isRoof = isInside;
        var outside = _backgroundId == ROOF ? OWN : _backgroundId;
        PlayBackground(isInside ? ROOF : outside, loop: true);
        PlayAmbience();
    }

    void PlayAmbience()
    {
        for (var i = 0; i < Ambience.Length; i++)
        {
            var isHeard = !_isRoof && !(Ambience[i].Battle && _isSafe);
            _ambienceSounds[i].Play(isHeard ? Ambience[i].AudioAsset : "");
        }
    }
}
