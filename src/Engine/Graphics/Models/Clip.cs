using System.Numerics;
using System.Runtime.CompilerServices;
using SharpGLTF.Animations;
using SharpGLTF.Schema2;

namespace Talveria.Engine;

/// <summary>An animation, sampled at a fixed rate: each key holds the poses of all bones that it moves.</summary>
sealed class Clip
{
    /// <summary>Keys per second. Units play clips at a quarter of their speed, so players see 30 per second.</summary>
    const float Rate = 120;
    const int MaxKeys = 4000;
    const float MaxSeconds = 600;

    /// <summary>Rotation, translation, scale and morph weights. A damaged file may repeat them without end.</summary>
    const int MaxChannelsPerBone = 4;

    /// <summary>The limit for all clips of a model together.</summary>
    public const int MaxPoses = 2_000_000;

    readonly int[] _bones;
    readonly BonePose[] _keys;
    readonly int _count;

    Clip(string name, float length, int[] bones, BonePose[] keys, int count) =>
        (Name, Length, _bones, _keys, _count) = (name, length, bones, keys, count);

    public string Name { get; }
    public float Length { get; }
    public int Poses => _keys.Length;

    /// <summary>Writes the poses at a given time for the bones that the clip moves.</summary>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    public void Apply(float seconds, Span<BonePose> pose)
    {
        var place = Length <= 0 ? 0 : Math.Clamp(seconds / Length, 0, 1) * (_count - 1);
        var key = Math.Min((int)place, Math.Max(0, _count - 2));
        var part = place - key;
        var from = _keys.AsSpan(key * _bones.Length, _bones.Length);
        var to = _keys.AsSpan(Math.Min(key + 1, _count - 1) * _bones.Length, _bones.Length);
        for (var i = 0; i < _bones.Length; i++) pose[_bones[i]] = BonePose.Mix(from[i], to[i], part);
    }

    public static Clip Read(Animation animation, int number, Dictionary<SharpGLTF.Schema2.Node, int> bones, List<Bone> skeleton, int maxPoses)
    {
        var tracks = animation.Channels.Where(channel => channel.TargetNode is not null && bones.ContainsKey(channel.TargetNode))
            .GroupBy(channel => channel.TargetNode).ToArray();
        var length = Math.Max(0, animation.Duration);
        if (float.IsNaN(length) || length > MaxSeconds) throw TooLong();
        var count = Math.Clamp((int)MathF.Round(length * Rate) + 1, 2, MaxKeys);
        if (count * animation.Channels.Count > (long)MaxChannelsPerBone * maxPoses || count * tracks.Length > maxPoses)
            throw new InvalidDataException("The model's clips are too long.");
        var keys = new BonePose[count * tracks.Length];
        for (var track = 0; track < tracks.Length; track++)
        {
            var rest = skeleton[bones[tracks[track].Key]].Rest;
            for (var key = 0; key < count; key++) keys[key * tracks.Length + track] = rest;
            foreach (var channel in tracks[track])
            {
                var turns = Curve(channel.GetRotationSampler());
                var moves = Curve(channel.GetTranslationSampler());
                var sizes = Curve(channel.GetScaleSampler());
                for (var key = 0; key < count; key++)
                {
                    ref var pose = ref keys[key * tracks.Length + track];
                    var time = length * key / (count - 1);
                    if (turns is not null) pose.Rotation = Quaternion.Normalize(ModelAsset.Mirror(turns.GetPoint(time)));
                    if (moves is not null) pose.Position = ModelAsset.Mirror(moves.GetPoint(time));
                    if (sizes is not null) pose.Scale = sizes.GetPoint(time);
                }
            }
        }
        return new Clip(animation.Name ?? $"Clip{number}", length, [.. tracks.Select(track => bones[track.Key])], keys, count);
    }

    /// <summary>Creates the sampler of a channel. The library allocates memory for every second up to the last key, so late keys are refused.</summary>
    static ICurveSampler<T>? Curve<T>(IAnimationSampler<T>? sampler)
    {
        if (sampler is null) return null;
        var times = sampler.InterpolationMode == AnimationInterpolationMode.CUBICSPLINE
            ? sampler.GetCubicKeys().Select(static key => key.Key) : sampler.GetLinearKeys().Select(static key => key.Key);
        if (!times.All(static time => Math.Abs(time) <= MaxSeconds)) throw TooLong();
        return sampler.CreateCurveSampler(true);
    }

    static InvalidDataException TooLong() => new($"A clip is longer than {MaxSeconds} seconds.");
}
