/*
 * Builds a panel with one mute box for each channel that has a tab; a box takes its first value
 * from LiveSettingFlag and writes changes back there.
 */
namespace Talveria.Client.Social;

/// <summary>Mutes a channel: the server sends none of its lines while the box is checked.</summary>
sealed class UIChatSetting : CheckBox
{
    UIChatSetting(ChatType type) : base(UIChatMessage.NameOf(type))
    {
        Name = $"{type}";
        // Set before Changed is assigned, so that loading the stored flag does not call
        // UpdateFlag.
        Value = LiveSettingFlag.IsChatFlag((byte)type);
        Changed = isMute => LiveSettingFlag.UpdateFlag(LiveSettingFlag.GetChatFlag((byte)type), isMute);
    }

    public static Plate List() => new()
    {
        Name = "ChatSettings", MinWidth = 168, Padding = Theme.WideGap, Fill = Theme.Ink, Border = Theme.LineHigh, Shadow = Shadow.Medium,
        Children =
        [
            new Column
            {
                Gap = Theme.Gap,
                Children = [new Label(T("Mute channels")) { Look = Look.Value }, .. UIChatMessage.Channels.Select(static type => new UIChatSetting(type))],
            },
        ],
    };
}
