using System.Collections;

namespace Talveria.Client.Network;

/// <summary>
/// What the player is told for each result byte of an answer. Results that are not named, and 0 for success, say nothing:
/// <c>new ResultTexts { { 1, 36 }, { 2, 37 } }</c>.
/// </summary>
/// <param name="other">The text of every failure that is not named.</param>
public sealed class ResultTexts(int other = 0) : IEnumerable
{
    readonly Dictionary<byte, (int TextId, bool HasValue)> _texts = [];

    /// <param name="hasValue">A number follows the result and goes into the text.</param>
    public void Add(byte result, int textId, bool hasValue = false) => _texts.Add(result, (textId, hasValue));

    /// <summary>Reads the result, shows its text and returns it.</summary>
    public byte Show(InPacket packet)
    {
        var result = packet.GetUInt8();
        if (result == 0) return result;
        var (textId, hasValue) = _texts.GetValueOrDefault(result, (other, false));
        if (textId != 0) PopUp.ShowError(hasValue ? new PopUpText("", textId, packet.GetInt32()) : textId);
        return result;
    }

    IEnumerator IEnumerable.GetEnumerator() => _texts.GetEnumerator();
}
