using System.Reflection;

namespace Talveria.Client.Ui;

/// <summary>
/// Marks a static method that makes a gallery sample, in the town of the practice realm. Its only parameter can be a
/// <see cref="GameDriver"/>. It returns an element, a <see cref="Locator"/> of the scene, or nothing to show the whole screen.
/// <c>[Gallery] static Locator Sample(GameDriver driver) => driver.Command("mail").Open&lt;UISocial&gt;().Tab(1);</c>
/// </summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class GalleryAttribute : RegisteredMethodAttribute
{
    /// <summary>Draws the 3D world too, which needs a window and some seconds.</summary>
    public bool World { get; init; }
}

/// <summary>A sample for the gallery.</summary>
public sealed record Sample(string Name, bool ShowsWorld, Func<GameDriver, Element?> Make)
{
    /// <summary>All samples of the game, by name.</summary>
    public static Sample[] All() =>
    [
        .. from found in RegisteredMethods.With<GalleryAttribute>()
           let method = found.Method
           let type = method.DeclaringType!
           let name = method.Name == nameof(Sample) ? type.Name : $"{type.Name}-{method.Name}"
           orderby name
           select new Sample(name, found.Attribute.World, driver => Call(method, driver)),
    ];

    static Element? Call(MethodInfo method, GameDriver driver)
    {
        var shown = method.Invoke(null, BindingFlags.DoNotWrapExceptions, null, method.GetParameters() is [] ? null : [driver], null);
        return shown is Locator sight ? sight.Node.Get<Element>() : (Element?)shown;
    }
}
