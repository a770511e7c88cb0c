using System.Reflection;
using System.Reflection.Emit;
using Talveria.Realm;

namespace Talveria.Tests.Realm;

/// <summary>Saves contain the names of classes and members, so these names must never change.</summary>
public sealed class SavedNameTests
{
    const string LIST = "tests/Realm/Keeping/SavedNames.txt";

    const BindingFlags ALL = BindingFlags.Instance | BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    [Fact]
    public void The_names_in_saves_have_not_changed()
    {
        SortedSet<string> now = new(StringComparer.Ordinal);
        foreach (var type in KeptTypes().Append(typeof(KeepingAnswers).GetNestedType("Save", ALL)!)) AddNames(type, now);
        var known = File.ReadAllLines(Sources.Find(LIST));
        ExpectNone(known.Except(now), "Existing saves contain these names, and players would lose the data under them. Restore the names:");
        ExpectNone(now.Except(known), $"New saves contain these names, too. Add them to {LIST}:");

        static void ExpectNone(IEnumerable<string> names, string advice) =>
            Assert.True(!names.Any(), string.Join(Environment.NewLine, names.Prepend(advice)));
    }

    /// <summary>Adds the names of a class and its members, and those of the members' types.</summary>
    static void AddNames(Type type, SortedSet<string> names)
    {
        foreach (var part in type.GetGenericArguments()) AddNames(part, names);
        if (type.GetElementType() is { } element) AddNames(element, names);
        if (type.IsEnum || type.Namespace?.StartsWith("Talveria") != true || !names.Add(NameOf(type))) return;
        foreach (var member in Saved.Options.GetTypeInfo(type).Properties.Where(static member => member.Get is not null))
        {
            names.Add($"{NameOf(type)}.{member.Name}");
            AddNames(member.PropertyType, names);
        }
    }

    static string NameOf(Type type) => type.DeclaringType is { } outer ? $"{NameOf(outer)}.{type.Name}" : type.Name;

    /// <summary>
    /// The classes that subjects pass to <see cref="Keeper.GetSaved"/>. There is no list of them, so this searches the compiled code for
    /// the calls.
    /// </summary>
    static IEnumerable<Type> KeptTypes() =>
        from type in typeof(PracticeRealm).Assembly.GetTypes()
        from method in type.GetMethods(ALL).Concat<MethodBase>(type.GetConstructors(ALL))
        let code = method.GetMethodBody()?.GetILAsByteArray() ?? []
        from place in Enumerable.Range(0, Math.Max(0, code.Length - 4))
        where code[place] == OpCodes.Call.Value || code[place] == OpCodes.Callvirt.Value
        let called = Resolve(method, BitConverter.ToInt32(code, place + 1))
        where called is { Name: nameof(Keeper.GetSaved), IsGenericMethod: true } && !called.GetGenericArguments()[0].IsGenericParameter
        select called.GetGenericArguments()[0];

    /// <summary>The generic method that is called; null for another method, or if the bytes only look like a call.</summary>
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
