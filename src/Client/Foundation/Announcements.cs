using System.Reflection;

namespace Talveria.Client.Foundation;

/// <summary>Marks a static method that the program finds by itself, so that no list has to name it.</summary>
public abstract class AnnouncementAttribute : Attribute;

/// <summary>Everything that has announced itself. It is looked for once, beside the main thread.</summary>
public static class Announcements
{
    const BindingFlags STATIC = BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    static Task<(AnnouncementAttribute Says, MethodInfo Method)[]>? s_search;

    /// <summary>Begins the search, so that it is over when somebody asks.</summary>
    public static void Prepare() => s_search ??= Task.Run(Search);

    /// <summary>The methods that carry an attribute, sorted by the names of their types and their own.</summary>
    public static IEnumerable<(T Says, MethodInfo Method)> Of<T>() where T : AnnouncementAttribute
    {
        Prepare();
        return from found in s_search!.Result where found.Says is T select ((T)found.Says, found.Method);
    }

    static (AnnouncementAttribute, MethodInfo)[] Search() =>
    [
        .. from type in typeof(Announcements).Assembly.GetTypes().OrderBy(static type => type.Name, StringComparer.Ordinal)
           where !type.ContainsGenericParameters
           from method in type.GetMethods(STATIC).OrderBy(static method => method.Name, StringComparer.Ordinal)
           from says in method.GetCustomAttributes<AnnouncementAttribute>()
           select (says, method),
    ];
}
