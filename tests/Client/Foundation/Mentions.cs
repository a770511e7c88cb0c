/*
 * Finds out which types a compiled type refers to, and from which source file each reference
 * comes. Of walks through base types, fields, signatures and method bodies. Operands decodes the
 * instructions of a body, Named breaks each member found into the types it mentions, and LinesOf
 * uses the debug symbols to turn code positions into subjects. The symbols stay open until
 * Dispose, so the lazy results of Of must be read before then.
 */
using System.Reflection;
using System.Reflection.Emit;
using System.Reflection.Metadata;
using System.Reflection.Metadata.Ecma335;

namespace Talveria.Tests.Client;

/// <summary>A type and its subject. Where a class spans subjects, the file of the member decides.</summary>
sealed record Party(Type Type, string Subject);

/// <summary>Reads from compiled code which of its types name which others.</summary>
/// <param name="subjectOfFile">The subject of a source file by its path.</param>
sealed class Mentions(Assembly assembly, Func<string, string> subjectOfFile) : IDisposable
{
    /// <summary>
    /// DeclaredOnly leaves inherited members to the type that declares them, so a reference is not
    /// blamed on every subclass.
    /// </summary>
    const BindingFlags OWN = BindingFlags.Static | BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    /// <summary>
    /// Tells by an instruction's code what kind of operand follows it, and so how many bytes
    /// Operands must step over.
    /// </summary>
    static readonly Dictionary<short, OperandType> s_operands =
        typeof(OpCodes).GetFields().Select(static field => (OpCode)field.GetValue(null)!)
            .ToDictionary(static code => code.Value, static code => code.OperandType);

    /// <summary>
    /// Needs the portable pdb file next to the assembly; without it the constructor throws.
    /// </summary>
    readonly MetadataReaderProvider _symbols = MetadataReaderProvider.FromPortablePdbStream(File.OpenRead(Path.ChangeExtension(assembly.Location, "pdb")));

    public void Dispose() => _symbols.Dispose();

    /// <summary>All that a type names: as its base, in its members' signatures and in their code.</summary>
    public IEnumerable<(Party From, Party To)> Of(Type type)
    {
        var home = PartyOf(type);
        foreach (var to in type.GetInterfaces().Append(type.BaseType).SelectMany(Named)) yield return (home, to);
        // Fields that the compiler has added are left to the code that uses them.
        foreach (var field in type.GetFields(OWN).Where(static field => !field.Name.StartsWith('<') && !field.DeclaringType!.Name.StartsWith('<')))
            foreach (var to in Named(field.FieldType)) yield return (home, to);
        foreach (var method in type.GetMethods(OWN).Concat<MethodBase>(type.GetConstructors(OWN)))
        {
            // At finds the last line that begins at or before an offset: with lines at 0 and 12,
            // offset 9 belongs to the first. Offsets before the first line use that line, and a
            // method without lines counts for the home of its type.
            var lines = LinesOf(method);
            Party At(int offset) => lines.Length == 0 ? home : home with { Subject = lines.LastOrDefault(line => line.Offset <= offset, lines[0]).Subject };

            // A constructor has no return type; the null it adds here is dropped by Named.
            var signature = method.GetParameters().Select(static parameter => parameter.ParameterType).Append((method as MethodInfo)?.ReturnType);
            foreach (var to in signature.SelectMany(Named)) yield return (At(0), to);
            foreach (var (offset, member) in Operands(method))
                foreach (var to in Named(member)) yield return (At(offset), to);
        }
    }

    /// <summary>
    /// Takes constructed types apart: a Dictionary&lt;string, Node[]&gt; yields Dictionary, String
    /// and Node. Type parameters name nothing by themselves.
    /// </summary>
    IEnumerable<Party> Named(MemberInfo? member) => member switch
    {
        null or Type { IsGenericParameter: true } => [],
        Type { HasElementType: true } type => Named(type.GetElementType()),
        Type type => type.GenericTypeArguments.SelectMany(Named).Prepend(PartyOf(type)),
        MethodInfo { IsGenericMethod: true } method => method.GetGenericArguments().SelectMany(Named).Concat(Owner(method)),
        MethodInfo method => Owner(method),
        _ => Named(member.DeclaringType),
    };

    /// <summary>
    /// A called method counts for the file that holds its body, which matters for a partial class
    /// spread over several subjects. Without lines, its declaring type decides.
    /// </summary>
    IEnumerable<Party> Owner(MethodInfo method) =>
        LinesOf(method) is [var first, ..] ? [PartyOf(method.DeclaringType!) with { Subject = first.Subject }] : Named(method.DeclaringType);

    /// <summary>What the compiler makes of lambdas and iterators counts as the type in which they were written.</summary>
    static Party PartyOf(Type type) => type.IsNested && type.Name.StartsWith('<') ? PartyOf(type.DeclaringType!) : new(type, type.Namespace ?? "");

    (int Offset, string Subject)[] LinesOf(MethodBase method)
    {
        // The symbols describe this assembly only, and a token from another one would point at an
        // unrelated method.
        if (method.Module.Assembly != assembly) return [];
        var reader = _symbols.GetMetadataReader();
        var handle = (MethodDefinitionHandle)MetadataTokens.EntityHandle(method.MetadataToken);
        var points = reader.GetMethodDebugInformation(handle).GetSequencePoints();
        return [.. points.Select(point => (point.Offset, subjectOfFile(reader.GetString(reader.GetDocument(point.Document).Name))))];
    }

    static IEnumerable<(int Offset, MemberInfo? Member)> Operands(MethodBase method)
    {
        // Abstract and external methods have no body and yield nothing.
        var code = method.GetMethodBody()?.GetILAsByteArray() ?? [];
        var ofType = method.DeclaringType!.GetGenericArguments();
        // Asking a constructor for generic arguments throws, hence the check.
        var ofMethod = method.IsGenericMethod ? method.GetGenericArguments() : null;
        for (var at = 0; at < code.Length;)
        {
            // Taken before the code is read, because the offsets in the symbols also point at the
            // start of an instruction.
            var start = at;
            // 0xFE begins a code of two bytes.
            var operand = s_operands[code[at] == 0xFE ? (short)(code[at++] << 8 | code[at++]) : code[at++]];
            if (operand is OperandType.InlineField or OperandType.InlineMethod or OperandType.InlineType or OperandType.InlineTok)
                yield return (start, method.Module.ResolveMember(BitConverter.ToInt32(code, at), ofType, ofMethod));
            // Every length must be exact, or the bytes after it are read as the wrong
            // instructions. A switch stores its count and then four bytes for each target, so
            // three targets take 4 + 12 = 16.
            at += operand switch
            {
                OperandType.InlineNone => 0,
                OperandType.ShortInlineBrTarget or OperandType.ShortInlineI or OperandType.ShortInlineVar => 1,
                OperandType.InlineVar => 2,
                OperandType.InlineI8 or OperandType.InlineR => 8,
                OperandType.InlineSwitch => 4 + 4 * BitConverter.ToInt32(code, at),
                _ => 4,
            };
        }
    }
}
