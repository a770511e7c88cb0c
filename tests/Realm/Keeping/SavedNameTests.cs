using System.Reflection;
using System.Reflection.Emit;
using Talveria.Realm;

namespace Talveria.Tests.Realm;

/// <summary>Saves hold things under the names of classes and members, so a name that has been there once must stay.</summary>
public sealed class SavedNameTests
{
    const string LIST = "tests/Realm/Keeping/SavedNames.txt";

    const BindingFlags ALL = BindingFlags.Instance | BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    [Fact]
    public void Every_name_that_a_save_may_hold_is_still_read()
    {
        SortedSet<string> now = new(StringComparer.Ordinal);
        foreach (var type in KeptTypes().Append(typeof(KeepingAnswers).GetNestedType("Save", ALL)!)) Note(type, now);
        var known = File.ReadAllLines(Sources.Find(LIST));
        ExpectNone(known.Except(now), "Saves hold these names, and what players keep under them would be lost. Let the code have them again:");
        ExpectNone(now.Except(known), $"Saves hold something new from now on. Add these lines to {LIST}:");

        static void ExpectNone(IEnumerable<string> names, string advice) =>
            Assert.True(!names.Any(), string.Join(Environment.NewLine, names.Prepend(advice)));
    }

    /// <summary>Adds the names of a class and its members, and of all that these hold.</summary>
    static void Note(Type type, SortedSet<string> names)
    {
        foreach (var part in type.GetGenericArguments()) Note(part, names);
        if (type.GetElementType() is { } element) Note(element, names);
        if (type.IsEnum || type.Namespace?.StartsWith("Talveria") != true || !names.Add(NameOf(type))) return;
        foreach (var member in Saved.Options.GetTypeInfo(type).Properties.Where(static member => member.Get is not null))
        {
            names.Add($"{NameOf(type)}.{member.Name}");
            Note(member.PropertyType, names);
        }
    }

    static string NameOf(Type type) => type.DeclaringType is { } outer ? $"{NameOf(outer)}.{type.Name}" : type.Name;

    /// <summary>
    /// All that subjects ask a <see cref="Keeper"/> for. No list names these classes, so the calls of <c>Kept</c> are looked for in the
    /// compiled code.
    /// </summary>
    static IEnumerable<Type> KeptTypes() =>
        from type in typeof(PracticeRealm).Assembly.GetTypes()
        from method in type.GetMethods(ALL).Concat<MethodBase>(type.GetConstructors(ALL))
        let code = method.GetMethodBody()?.GetILAsByteArray() ?? []
        from place in Enumerable.Range(0, Math.Max(0, code.Length - 4))
        where code[place] == OpCodes.Call.Value || code[place] == OpCodes.Callvirt.Value
        let called = Resolve(method, BitConverter.ToInt32(code, place + 1))
        where called is { Name: "Kept", IsGenericMethod: true } && !called.GetGenericArguments()[0].IsGenericParameter
        select called.GetGenericArguments()[0];

    /// <summary>The method that an instruction calls; none where its bytes only look like a call.</summary>
    static MethodBase? Resolve(MethodBase caller, int token)
    {
        const int GENERIC_CALL = 0x2B;

        if (token >> 24 != GENERIC_CALL) return null;
        try
        {
            return caller.Module.ResolveMethod(token, caller.DeclaringType!.GetGenericArguments(), caller.IsGenericMethod ? caller.GetGenericArguments() : null);
        }
        catch (ArgumentException) { return null; }
    }
}
