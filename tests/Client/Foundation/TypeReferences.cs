using System.Reflection;
using System.Reflection.Emit;
using System.Reflection.Metadata;
using System.Reflection.Metadata.Ecma335;

namespace Talveria.Tests.Client;

/// <summary>A type and its subject, a namespace. In a partial class with several subjects, each member has that of its file.</summary>
sealed record TypeUse(Type Type, string Subject);

/// <summary>Finds the types that each type of an assembly uses.</summary>
/// <param name="subjectOfFile">Returns the subject for the path of a source file.</param>
sealed class TypeReferences(Assembly assembly, Func<string, string> subjectOfFile) : IDisposable
{
    const BindingFlags OWN = BindingFlags.Static | BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    static readonly Dictionary<short, OperandType> s_operands =
        typeof(OpCodes).GetFields().Select(static field => (OpCode)field.GetValue(null)!)
            .ToDictionary(static code => code.Value, static code => code.OperandType);

    readonly MetadataReaderProvider _symbols = MetadataReaderProvider.FromPortablePdbStream(File.OpenRead(Path.ChangeExtension(assembly.Location, "pdb")));

    public void Dispose() => _symbols.Dispose();

    /// <summary>All types that a type uses: base types, and those in signatures and code of its members.</summary>
    public IEnumerable<(TypeUse From, TypeUse To)> Of(Type type)
    {
        var home = TypeUseOf(type);
        foreach (var to in type.GetInterfaces().Append(type.BaseType).SelectMany(TypesIn)) yield return (home, to);
        // Skips fields that the compiler has added. The code that uses them is checked below.
        foreach (var field in type.GetFields(OWN).Where(static field => !field.Name.StartsWith('<') && !field.DeclaringType!.Name.StartsWith('<')))
            foreach (var to in TypesIn(field.FieldType)) yield return (home, to);
        foreach (var method in type.GetMethods(OWN).Concat<MethodBase>(type.GetConstructors(OWN)))
        {
            var lines = LinesOf(method);
            TypeUse At(int offset) => lines.Length == 0 ? home : home with { Subject = lines.LastOrDefault(line => line.Offset <= offset, lines[0]).Subject };

            var signature = method.GetParameters().Select(static parameter => parameter.ParameterType).Append((method as MethodInfo)?.ReturnType);
            foreach (var to in signature.SelectMany(TypesIn)) yield return (At(0), to);
            foreach (var (offset, member) in Operands(method))
                foreach (var to in TypesIn(member)) yield return (At(offset), to);
        }
    }

    IEnumerable<TypeUse> TypesIn(MemberInfo? member) => member switch
    {
        null or Type { IsGenericParameter: true } => [],
        Type { HasElementType: true } type => TypesIn(type.GetElementType()),
        Type type => type.GenericTypeArguments.SelectMany(TypesIn).Prepend(TypeUseOf(type)),
        MethodInfo { IsGenericMethod: true } method => method.GetGenericArguments().SelectMany(TypesIn).Concat(OwnerOf(method)),
        MethodInfo method => OwnerOf(method),
        _ => TypesIn(member.DeclaringType),
    };

    IEnumerable<TypeUse> OwnerOf(MethodInfo method) =>
        LinesOf(method) is [var first, ..] ? [TypeUseOf(method.DeclaringType!) with { Subject = first.Subject }] : TypesIn(method.DeclaringType);

    /// <summary>A class generated for a lambda or an iterator counts as the type that contains it.</summary>
    static TypeUse TypeUseOf(Type type) => type.IsNested && type.Name.StartsWith('<') ? TypeUseOf(type.DeclaringType!) : new(type, type.Namespace ?? "");

    (int Offset, string Subject)[] LinesOf(MethodBase method)
    {
        if (method.Module.Assembly != assembly) return [];
        var reader = _symbols.GetMetadataReader();
        var handle = (MethodDefinitionHandle)MetadataTokens.EntityHandle(method.MetadataToken);
        var points = reader.GetMethodDebugInformation(handle).GetSequencePoints();
        return [.. points.Select(point => (point.Offset, subjectOfFile(reader.GetString(reader.GetDocument(point.Document).Name))))];
    }

    static IEnumerable<(int Offset, MemberInfo? Member)> Operands(MethodBase method)
    {
        var code = method.GetMethodBody()?.GetILAsByteArray() ?? [];
        var ofType = method.DeclaringType!.GetGenericArguments();
        var ofMethod = method.IsGenericMethod ? method.GetGenericArguments() : null;
        for (var at = 0; at < code.Length;)
        {
            var start = at;
            // An opcode that starts with 0xFE has two bytes.
            var operand = s_operands[code[at] == 0xFE ? (short)(code[at++] << 8 | code[at++]) : code[at++]];
            if (operand is OperandType.InlineField or OperandType.InlineMethod or OperandType.InlineType or OperandType.InlineTok)
                yield return (start, method.Module.ResolveMember(BitConverter.ToInt32(code, at), ofType, ofMethod));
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
