using System.Text.Json;

namespace Talveria.Client.Network;

/// <summary>What the client needs of the launcher's answer, its fields named as they travel.</summary>
public sealed record UserDataConnect
{
    // A null says as much as a missing field.
    public string connect_ip { get; init => field = value ?? ""; } = "";
    public string[] servers { get; init => field = value ?? []; } = [];
    public ushort connect_port { get; init; }

    /// <summary>Reads the answer; null when it is none.</summary>
    public static UserDataConnect? Parse(string json)
    {
        if (json == "") return null;
        try { return JsonSerializer.Deserialize<UserDataConnect>(json); }
        catch (JsonException e)
        {
            Log.Write($"The launcher's answer cannot be read: {e.Message}");
            return null;
        }
    }
}
