namespace Talveria.Client.Ui;

/// <summary>
/// On a static method without arguments: makes a sample for the gallery, which shows it to a player in the world of the
/// practice realm. A window is opened; without a result the whole screen is the sample.
/// <c>[Gallery] static UIWindow Sample() => new(20511, window => new UINotification(window));</c>
/// </summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class GalleryAttribute : AnnouncementAttribute;

/// <summary>One thing to look at.</summary>
public sealed record Sample(string Name, Func<Element?> Make)
{
    /// <summary>Says a command to the practice realm, without its #, for samples that need its packets.</summary>
    public static void Command(string line) =>
        OutPacket.Create(PacketCode.TALK).AddUInt8(0).AddString("").AddString($"#{line}").Send();

    /// <summary>All samples of the game, by name.</summary>
    public static Sample[] All() =>
    [
        .. from found in Announcements.Of<GalleryAttribute>()
           let method = found.Method
           let type = method.DeclaringType!
           let name = method.Name == nameof(Sample) ? type.Name : $"{type.Name}-{method.Name}"
           orderby name
           select new Sample(name, () => (Element?)method.Invoke(null, null)),
    ];
}
