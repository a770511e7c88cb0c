using System.Collections;

namespace Talveria.Client.Network;

/// <summary>
/// The message to show for each result byte of an answer. Success (0) shows none:
/// <c>new ResultTexts { { 1, T(84, "This name is already taken.") } }</c>.
/// </summary>
/// <param name="other">The text for all other failures. If it is empty, they show no message.</param>
/// <param name="title">With a title, the texts are shown in a normal message box instead of an error box.</param>
public sealed class ResultTexts(Caption other = default, Caption title = default) : IEnumerable
{
    readonly Dictionary<byte, Func<InPacket, Caption>> _texts = [];

    public void Add(byte result, Caption text) => Add(result, _ => text);

    /// <param name="read">Creates the text from the fields after the result.</param>
    public void Add(byte result, Func<InPacket, Caption> read) => _texts.Add(result, read);

    /// <summary>Reads the result, shows its text and returns the result.</summary>
    /// <param name="instanceId">If above 0, nothing is shown while a box with the same id is open.</param>
    /// <param name="errorTitle">The title of an error box.</param>
    public byte Show(InPacket packet, int instanceId = 0, Caption errorTitle = default) => ShowText(packet.GetUInt8(), packet, instanceId, errorTitle);

    /// <summary>Like <see cref="Show"/>, for a result that has been read already.</summary>
    public byte ShowText(byte result, InPacket packet, int instanceId = 0, Caption errorTitle = default)
    {
        if (result == 0) return result;
        var read = _texts.GetValueOrDefault(result);
        if (read is null && other.IsEmpty) return result;
        var text = read?.Invoke(packet) ?? other;
        var box = new PopUpData { Title = title, Content = text, InstanceId = instanceId };
        // A normal box can have only a title, but an error box needs a text.
        if (!title.IsEmpty) PopUp.Show(box);
        else if (!text.IsEmpty) PopUp.Show(box with { TypePopUp = PopUpType.ERROR, Title = errorTitle });
        return result;
    }

    /// <summary>Reads the result, shows its text, and returns whether the request succeeded.</summary>
    public bool CheckResult(InPacket packet, int instanceId = 0, Caption errorTitle = default) => Show(packet, instanceId, errorTitle) == 0;

    IEnumerator IEnumerable.GetEnumerator() => _texts.GetEnumerator();
}
