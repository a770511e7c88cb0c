using System.Reflection;

namespace Talveria.Realm;

/// <summary>Finds the types of the realm, and the static members that are marked with an attribute.</summary>
static class AssemblyScanner
{
    const BindingFlags STATIC = BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    /// <summary>Sorted by name, so that every run has the same order.</summary>
    public static Type[] Types { get; } = [.. typeof(AssemblyScanner).Assembly.GetTypes().OrderBy(static type => type.FullName, StringComparer.Ordinal)];

    public static IEnumerable<MemberInfo> Members<T>() where T : Attribute =>
        Types.SelectMany(static type => type.GetMembers(STATIC)).Where(static member => member.IsDefined(typeof(T)));
}
