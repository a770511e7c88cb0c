using System.Reflection;

namespace Talveria.Client.Foundation;

/// <summary>Base of the attributes that register a static method, so that no list has to name it.</summary>
public abstract class RegisteredMethodAttribute : Attribute;

/// <summary>Finds the methods with such an attribute. The search runs once, on a background thread.</summary>
public static class RegisteredMethods
{
    const BindingFlags STATIC = BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    static Task<(RegisteredMethodAttribute Attribute, MethodInfo Method)[]>? s_search;

    /// <summary>Starts the search early, so that the first call of <see cref="With{T}"/> need not wait.</summary>
    public static void Prepare() => s_search ??= Task.Run(Search);

    /// <summary>The methods with an attribute, sorted by type name, then by method name.</summary>
    public static IEnumerable<(T Attribute, MethodInfo Method)> With<T>() where T : RegisteredMethodAttribute
    {
        Prepare();
        return from found in s_search!.Result where found.Attribute is T select ((T)found.Attribute, found.Method);
    }

    static (RegisteredMethodAttribute, MethodInfo)[] Search() =>
    [
        .. from type in typeof(RegisteredMethods).Assembly.GetTypes().OrderBy(static type => type.Name, StringComparer.Ordinal)
           where !type.ContainsGenericParameters
           from method in type.GetMethods(STATIC).OrderBy(static method => method.Name, StringComparer.Ordinal)
           from attribute in method.GetCustomAttributes<RegisteredMethodAttribute>()
           select (attribute, method),
    ];
}
