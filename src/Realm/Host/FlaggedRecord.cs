namespace Talveria.Realm;

/// <summary>Writes a record whose flags stand before the fields that they announce, so that the two can't disagree.</summary>
/// <param name="marks">Flags that are set in any case. If a field belongs to one of them, it is always written.</param>
public sealed class FlaggedRecord(params ReadOnlySpan<uint> marks)
{
    readonly ChainedFlags _flags = new(marks);

    public OutPacket Body { get; } = OutPacket.Create(0);

    /// <summary>Announces a field that is there, and says whether it must be written now.</summary>
    public bool Has(uint flag, bool isThere)
    {
        if (isThere) _flags.Add(flag);
        return _flags.HasId(flag);
    }

    public bool Has<T>(uint flag, T? field, out T value) where T : struct
    {
        value = field.GetValueOrDefault();
        return Has(flag, field is not null);
    }

    public FlaggedRecord Byte(uint flag, byte? field) => Add(flag, field, value => Body.AddUInt8(value));
    public FlaggedRecord Bytes(uint flag, (byte, byte)? field) => Add(flag, field, pair => Body.AddUInt8(pair.Item1).AddUInt8(pair.Item2));
    public FlaggedRecord Number(uint flag, int? field) => Add(flag, field, value => Body.AddInt32(value));
    public FlaggedRecord Numbers(uint flag, (int, int)? field) => Add(flag, field, pair => Body.AddInt32(pair.Item1).AddInt32(pair.Item2));
    public FlaggedRecord Color(uint flag, Color? field) => Add(flag, field, color => Body.AddUInt8(color.R).AddUInt8(color.G).AddUInt8(color.B));

    public FlaggedRecord List<T>(uint flag, IReadOnlyList<T> list, Action<T> write)
    {
        if (Has(flag, list.Count > 0)) Body.AddList(list, write);
        return this;
    }

    public void Write(OutPacket packet)
    {
        _flags.Write(packet);
        packet.AddArray(Body.GetBuffer());
    }

    FlaggedRecord Add<T>(uint flag, T? field, Action<T> write) where T : struct
    {
        if (Has(flag, field, out var value)) write(value);
        return this;
    }
}
