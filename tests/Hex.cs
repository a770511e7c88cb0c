namespace Talveria.Tests;

/// <summary>Converts hexadecimal text to bytes. Spaces may separate the fields.</summary>
static class Hex
{
    public static byte[] Bytes(string hex) => Convert.FromHexString(hex.Replace(" ", ""));

    public static OutPacket AddHex(this OutPacket packet, string hex) => packet.AddArray(Bytes(hex));
}
