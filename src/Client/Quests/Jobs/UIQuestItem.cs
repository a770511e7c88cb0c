/*
 * Shows a class quest by its id as a sentence with a tick, taking the name from DatabaseManager.
 */
namespace Talveria.Client.Quests;

/// <summary>A class quest as a requirement, for example of a skill tree. It is ticked once it is done.</summary>
public sealed class UIQuestItem : Row
{
    const string UNKNOWN = "ERROR";

    readonly Glyph _checkBox = new(Icon.Lozenge, 15);
    readonly Label _questText = new() { Grow = 1 };

    public UIQuestItem()
    {
        Gap = 9;
        MinHeight = 30;
        Add(_checkBox);
        Add(_questText);
    }

    internal static string NameOf(byte jobQuest) => DatabaseManager.GetJobQuest(jobQuest)?.Name ?? UNKNOWN;

    /// <summary>
    /// Arguments are evaluated from left to right, so the id byte is read before the flag.
    /// </summary>
    public UIQuestItem Parse(InPacket packet) => Show(packet.GetUInt8(), packet.GetBool());

    /// <summary>
    /// An unknown id shows the UNKNOWN text, while icon and colours still follow isMet. The row
    /// returns itself so that calls can be chained.
    /// </summary>
    public UIQuestItem Show(byte jobQuest, bool isMet)
    {
        _questText.Caption = DatabaseManager.GetJobQuest(jobQuest) is { } quest ? T(2566, "Finish the quest \"{0}\"", quest.Name) : UNKNOWN;
        _questText.Color = isMet ? Theme.Good : Theme.Bone;
        _checkBox.Icon = isMet ? Icon.Check : Icon.Lozenge;
        _checkBox.Color = isMet ? Theme.Good : Theme.LineHigh;
        return this;
    }
}
