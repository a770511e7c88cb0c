namespace Talveria.Realm;

/// <summary>Writes a record of optional fields after the flags that list them. Adding a field also sets its flag.</summary>
/// <param name="alwaysSet">Flags that are always set. Their fields are written even if they are null or empty.</param>
public sealed class FlaggedRecord(params ReadOnlySpan<uint> alwaysSet)
{
    readonly ChainedFlags _flags = new(alwaysSet);

    public OutPacket Body { get; } = OutPacket.Create(0);

    /// <summary>Sets the flag if the field is present, and returns whether the caller must write the field.</summary>
    public bool SetIf(uint flag, bool isPresent)
    {
        if (isPresent) _flags.Add(flag);
        return _flags.HasId(flag);
    }

    public bool SetIf<T>(uint flag, T? field, out T value) where T : struct
    {
        value = field.GetValueOrDefault();
        return SetIf(flag, field is not null);
    }

    public FlaggedRecord Byte(uint flag, byte? field) => Add(flag, field, value => Body.AddUInt8(value));
    public FlaggedRecord Bytes(uint flag, (byte, byte)? field) => Add(flag, field, pair => Body.AddUInt8(pair.Item1).AddUInt8(pair.Item2));
    public FlaggedRecord Number(uint flag, int? field) => Add(flag, field, value => Body.AddInt32(value));
    public FlaggedRecord Numbers(uint flag, (int, int)? field) => Add(flag, field, pair => Body.AddInt32(pair.Item1).AddInt32(pair.Item2));
    public FlaggedRecord Color(uint flag, Color? field) => Add(flag, field, color => Body.AddUInt8(color.R).AddUInt8(color.G).AddUInt8(color.B));

    public FlaggedRecord List<T>(uint flag, IReadOnlyList<T> list, Action<T> write)
    {
        if (SetIf(flag, list.Count > 0)) Body.AddList(list, write);
        return this;
    }

    public void Write(OutPacket packet)
    {
        _flags.Write(packet);
        packet.AddArray(Body.GetBuffer());
    }

    FlaggedRecord Add<T>(uint flag, T? field, Action<T> write) where T : struct
    {
        if (SetIf(flag, field, out var value)) write(value);
        return this;
    }
}
