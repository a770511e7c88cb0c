using System.Text.Json;

namespace Talveria.Client.Network;

/// <summary>The launcher's answer, its fields named as they travel.</summary>
public sealed record UserDataConnect
{
    static readonly JsonSerializerOptions s_options = new() { RespectNullableAnnotations = true };

    public string user_ip { get; init; } = "";
    public string user_country { get; init; } = "";
    public string connect_ip { get; init; } = "";
    public bool is_apple_test { get; init; }
    public string[] servers { get; init; } = [];
    public ushort connect_port { get; init; }

    /// <summary>Reads the answer; null when it is none.</summary>
    public static UserDataConnect? Parse(string json)
    {
        try { return JsonSerializer.Deserialize<UserDataConnect>(json, s_options); }
        catch (JsonException) { return null; }
    }
}
