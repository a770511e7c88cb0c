namespace Talveria.Client.World;

/// <summary>What the server says of a unit's state.</summary>
partial class WorldUnit
{
    /// <summary>From 0 to 100.</summary>
    public byte HP { get; private set; }

    public byte ElementalAttribute { get; private set; }
    public bool IsStun { get; private set; }
    public bool IsImmobilized { get; private set; }

    public void UpdateHP(byte value)
    {
        HP = value;
        Plate?.SetHP(value);
    }

    public bool HasBuff(ushort id) => false;
    public void InitBuff() { }
    public void PlayEffect(ushort effect) { }
}
