using System.Text.Json;

namespace Talveria.Client.Network;

/// <summary>The part of the launcher's answer that the client needs, with the field names of its JSON.</summary>
public sealed record UserDataConnect
{
    // The JSON may contain null.
    public string connect_ip { get; init => field = value ?? ""; } = "";
    public string[] servers { get; init => field = value ?? []; } = [];
    public ushort connect_port { get; init; }

    /// <summary>Returns null if the answer is invalid.</summary>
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
