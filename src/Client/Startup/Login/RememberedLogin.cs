using System.Security.Cryptography;
using System.Text;

namespace Talveria.Client.Startup;

/// <summary>
/// The account and password that the player asked to be remembered. They are stored encrypted, under a key in a file
/// that only this player can read. Each server has its own, so that none is sent the password of another.
/// </summary>
public static class RememberedLogin
{
    // The names of both in the preferences, as older versions chose them
    const string ACCOUNT = "MKQ";
    const string PASSWORD = "HKQ";

    /// <summary>Begins every encrypted value. Those without it come from older versions.</summary>
    const string MARK = "v1:";

    const string KEY_FILE = "login.key";

    // Lengths in bytes. A stored value is nonce, tag and text.
    const int KEY = 32, NONCE = 12, TAG = 16, HEAD = NONCE + TAG;

    static byte[]? s_key;

    static RememberedLogin()
    {
        Game.OnRestart(static () =>
        {
            s_key = null;
            Server = "";
        });
        DataFolder.OnOpen.Bind(static () => s_key = null);
    }

    /// <summary>The server that the player named; empty for the program's own.</summary>
    public static string Server { get; set; } = "";

    // What stands for "nothing remembered" in values that older versions left. Editions may have texts of their own.
    public static string EmptyAccount { get; set; } = "q7Zr2VxLm90KtPnB4sWe";
    public static string EmptyPassword { get; set; } = "Jd81yHcQ5uTfXo3GvRa6";

    /// <summary>Both texts, or two empty ones.</summary>
    public static (string Account, string Password) Read()
    {
        var account = ReadSlot(ACCOUNT + Server, EmptyAccount);
        var password = ReadSlot(PASSWORD + Server, EmptyPassword);
        return account == "" || password == "" ? ("", "") : (account, password);
    }

    /// <summary>Remembers a login; empty texts forget the last one.</summary>
    public static void Write(string account, string password)
    {
        WriteSlot(ACCOUNT + Server, account);
        WriteSlot(PASSWORD + Server, password);
        Prefs.Save();
    }

    static string ReadSlot(string slot, string empty)
    {
        var stored = Prefs.GetText(slot);
        if (stored == "") return "";
        try
        {
            if (stored.StartsWith(MARK, StringComparison.Ordinal)) return Decrypt(stored[MARK.Length..]);
            // Older versions encoded the text five times over, and did not encrypt it.
            var value = MyUtil.FromBase64(stored, loop: 5);
            if (value == empty) value = "";
            WriteSlot(slot, value);
            Prefs.Save();
            return value;
        }
        catch (Exception e) when (e is FormatException or CryptographicException or ArgumentException or IOException or UnauthorizedAccessException)
        {
            // Only the kind of fault: a message might quote what it could not read.
            Log.Write($"The remembered login cannot be read: {e.GetType().Name}");
            return "";
        }
    }

    static void WriteSlot(string slot, string value)
    {
        try
        {
            if (value != "") Prefs.Set(slot, MARK + Encrypt(value));
            else Prefs.Delete(slot);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Prefs.Delete(slot);
            Log.Write($"The login cannot be remembered: {e.Message}");
        }
    }

    static string Encrypt(string value)
    {
        var text = Encoding.UTF8.GetBytes(value);
        var bytes = new byte[HEAD + text.Length];
        RandomNumberGenerator.Fill(bytes.AsSpan(0, NONCE));
        using var cipher = new AesGcm(Key(), TAG);
        cipher.Encrypt(bytes.AsSpan(0, NONCE), text, bytes.AsSpan(HEAD), bytes.AsSpan(NONCE, TAG));
        return Convert.ToBase64String(bytes);
    }

    static string Decrypt(string value)
    {
        var bytes = Convert.FromBase64String(value);
        if (bytes.Length < HEAD) throw new FormatException();
        var text = new byte[bytes.Length - HEAD];
        using var cipher = new AesGcm(Key(), TAG);
        cipher.Decrypt(bytes.AsSpan(0, NONCE), bytes.AsSpan(HEAD), bytes.AsSpan(NONCE, TAG), text);
        return Encoding.UTF8.GetString(text);
    }

    static byte[] Key() => s_key ??= ReadKey() ?? MakeKey();

    static byte[]? ReadKey()
    {
        if (DataFolder.Find(KEY_FILE) is not { } path) return null;
        var key = File.ReadAllBytes(path);
        return key.Length == KEY ? key : null;
    }

    static byte[] MakeKey()
    {
        var key = RandomNumberGenerator.GetBytes(KEY);
        if (DataFolder.Path is null) return key;
        var options = new FileStreamOptions { Mode = FileMode.Create, Access = FileAccess.Write };
        if (!OperatingSystem.IsWindows()) options.UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;
        using var file = new FileStream(Path.Combine(DataFolder.Path, KEY_FILE), options);
        file.Write(key);
        return key;
    }
}
