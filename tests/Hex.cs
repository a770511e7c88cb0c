namespace Talveria.Tests;

/// <summary>Bytes as tests write them: in pairs of digits, with blanks between the fields.</summary>
static class Hex
{
    public static byte[] Bytes(string hex) => Convert.FromHexString(hex.Replace(" ", ""));

    public static OutPacket AddHex(this OutPacket packet, string hex) => packet.AddArray(Bytes(hex));
}
