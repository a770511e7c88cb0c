using System.Collections;

namespace Talveria.Client.Network;

/// <summary>
/// What the player is told for each result byte of an answer. Success (0) says nothing:
/// <c>new ResultTexts { { 1, T(84, "This name is already taken.") } }</c>.
/// </summary>
/// <param name="other">The text of every failure that is not named; without it, they say nothing.</param>
/// <param name="title">With a title, the texts come in a plain box, and not as errors.</param>
public sealed class ResultTexts(Caption other = default, Caption title = default) : IEnumerable
{
    readonly Dictionary<byte, Func<InPacket, Caption>> _texts = [];

    public void Add(byte result, Caption text) => Add(result, _ => text);

    /// <param name="read">Makes the text of what follows the result in the packet.</param>
    public void Add(byte result, Func<InPacket, Caption> read) => _texts.Add(result, read);

    /// <summary>Reads the result, shows its text and returns it.</summary>
    /// <param name="instanceId">Above 0, nothing is shown while a box with the same id is open.</param>
    /// <param name="errorTitle">Stands above texts that come as errors.</param>
    public byte Show(InPacket packet, int instanceId = 0, Caption errorTitle = default) => Tell(packet.GetUInt8(), packet, instanceId, errorTitle);

    /// <summary>Shows the text of a result that has been read already, and returns the result.</summary>
    public byte Tell(byte result, InPacket packet, int instanceId = 0, Caption errorTitle = default)
    {
        if (result == 0) return result;
        var read = _texts.GetValueOrDefault(result);
        if (read is null && other.IsEmpty) return result;
        var text = read?.Invoke(packet) ?? other;
        var box = new PopUpData { Title = title, Content = text, InstanceId = instanceId };
        // A title may stand alone, but an error needs a text.
        if (!title.IsEmpty) PopUp.Show(box);
        else if (!text.IsEmpty) PopUp.Show(box with { TypePopUp = PopUpType.ERROR, Title = errorTitle });
        return result;
    }

    /// <summary>Reads the result, shows its text, and returns whether the request succeeded.</summary>
    public bool Succeeded(InPacket packet, int instanceId = 0, Caption errorTitle = default) => Show(packet, instanceId, errorTitle) == 0;

    IEnumerator IEnumerable.GetEnumerator() => _texts.GetEnumerator();
}
