using System.Numerics;

namespace Talveria.Client.Map;

/// <summary>A music track of a map: 0 is the normal one, -1 plays under roofs.</summary>
public sealed record MapBackgroundSound
{
    public int Id { get; init; }
    public string AudioClip { get; init; } = "";
}

/// <summary>An ambient sound that loops everywhere on a map, except under roofs.</summary>
public sealed record MapAmbienceSound
{
    /// <summary>Whether the sound is muted in safe zones.</summary>
    public bool Battle { get; init; }
    public string AudioAsset { get; init; } = "";
}

/// <summary>An ambient sound that loops in the rectangle between two corners.</summary>
public sealed record MapAreaSound
{
    public float X1 { get; init; }
    public float Y1 { get; init; }
    public float X2 { get; init; }
    public float Y2 { get; init; }
    public string AudioAsset { get; init; } = "";

    internal bool Contains(Vector2 position) => position.X >= X1 && position.X <= X2 && position.Y >= Y1 && position.Y <= Y2;
}

/// <summary>Plays a map's music and ambient sounds, depending on the position of the player's character.</summary>
public sealed class MapSoundManager : Component
{
    const int NORMAL = 0, ROOF = -1;

    readonly BackgroundSound _areaSound = new(AudioBus.Ambient);
    readonly List<AudioSource> _oneShots = [];
    BackgroundSound[] _ambienceSounds = [];

    /// <summary>The last requested track that the map has.</summary>
    int _backgroundId;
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
        PlayBackground(NORMAL, loop: true);
        PlayAmbience();
    }

    /// <summary>Plays a music track. If the map lacks it, the music stops.</summary>
    public void PlayBackground(int id, bool loop)
    {
        if (id == NORMAL && _isRoof)
        {
            // An event has ended. The normal track starts when the character leaves the roof.
            _backgroundId = NORMAL;
            return;
        }
        var track = Array.Find(Background, track => track.Id == id);
        if (track is not null) _backgroundId = id;
        AudioManager.PlayMusic(track?.AudioClip ?? "", loop);
    }

    string SoundAt(Vector2 position)
    {
        foreach (var area in Area)
            if (area.Contains(position)) return area.AudioAsset;
        return "";
    }

    void HandleClip(AudioClip clip, bool loop)
    {
        // Nothing would ever stop a loop.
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
        // By the rules of the game, an event's track does not resume after a roof track.
        var outside = _backgroundId == ROOF ? NORMAL : _backgroundId;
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
