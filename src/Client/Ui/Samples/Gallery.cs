using System.Reflection;

namespace Talveria.Client.Ui;

/// <summary>
/// On a static method: makes a sample for the gallery, which shows it to a player in the town of the practice realm. It may take
/// a <see cref="Visitor"/>, and gives what is to be seen: a new element, a <see cref="Sight"/> of the scene, or nothing for the whole screen.
/// <c>[Gallery] static Sight Sample(Visitor visitor) => visitor.Command("mail").Open&lt;UIMail&gt;().Tab(1);</c>
/// </summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class GalleryAttribute : AnnouncementAttribute
{
    /// <summary>The world is drawn too, which takes a window and some seconds.</summary>
    public bool World { get; init; }
}

/// <summary>One thing to look at.</summary>
public sealed record Sample(string Name, bool ShowsWorld, Func<Visitor, Element?> Make)
{
    /// <summary>All samples of the game, by name.</summary>
    public static Sample[] All() =>
    [
        .. from found in Announcements.Of<GalleryAttribute>()
           let method = found.Method
           let type = method.DeclaringType!
           let name = method.Name == nameof(Sample) ? type.Name : $"{type.Name}-{method.Name}"
           orderby name
           select new Sample(name, found.Says.World, visitor => Call(method, visitor)),
    ];

    static Element? Call(MethodInfo method, Visitor visitor)
    {
        var shown = method.Invoke(null, BindingFlags.DoNotWrapExceptions, null, method.GetParameters() is [] ? null : [visitor], null);
        return shown is Sight sight ? sight.Node.Get<Element>() : (Element?)shown;
    }
}
