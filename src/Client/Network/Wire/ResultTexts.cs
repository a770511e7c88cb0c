using System.Collections;

namespace Talveria.Client.Network;

/// <summary>
/// What the player is told for each result byte of an answer. Results that are not named, and 0 for success, say nothing:
/// <c>new ResultTexts { { 1, T(84, "This name is already taken.") } }</c>.
/// </summary>
/// <param name="other">The text of every failure that is not named.</param>
public sealed class ResultTexts(Caption other = default) : IEnumerable
{
    readonly Dictionary<byte, (Caption Text, bool HasValue)> _texts = [];

    /// <param name="hasValue">A number follows the result and goes into the text.</param>
    public void Add(byte result, Caption text, bool hasValue = false) => _texts.Add(result, (text, hasValue));

    /// <summary>Reads the result, shows its text and returns it.</summary>
    /// <param name="instanceId">Above 0, nothing is shown while a box with the same id is open.</param>
    public byte Show(InPacket packet, int instanceId = 0, Caption title = default)
    {
        var result = packet.GetUInt8();
        if (result == 0) return result;
        var (text, hasValue) = _texts.GetValueOrDefault(result, (other, false));
        if (text.IsEmpty) return result;
        if (hasValue) text = text.With(packet.GetInt32());
        PopUp.Show(new PopUpData { TypePopUp = PopUpType.ERROR, Title = title, Content = text, InstanceId = instanceId });
        return result;
    }

    /// <summary>The same, for those who only need to know whether it is done.</summary>
    public bool Succeeded(InPacket packet, int instanceId = 0, Caption title = default) => Show(packet, instanceId, title) == 0;

    IEnumerator IEnumerable.GetEnumerator() => _texts.GetEnumerator();
}
