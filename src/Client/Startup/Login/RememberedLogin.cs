using System.Security.Cryptography;
using System.Text;

namespace Talveria.Client.Startup;

/// <summary>
/// Stores the player's account and password, encrypted with a key from a file that only this user can read. Each server
/// has its own entry, so that no server is sent the password of another.
/// </summary>
public static class RememberedLogin
{
    // The keys in the preferences, unchanged since older versions
    const string ACCOUNT = "MKQ";
    const string PASSWORD = "HKQ";

    /// <summary>The prefix of encrypted values. Values without it come from older versions.</summary>
    const string MARK = "v1:";

    const string KEY_FILE = "login.key";

    // Lengths in bytes. A stored value consists of nonce, tag and encrypted text.
    const int KEY = 32, NONCE = 12, TAG = 16, HEAD = NONCE + TAG;

    static byte[]? s_key;

    static RememberedLogin()
    {
        Game.OnRestart(static () =>
        {
            s_key = null;
            Server = "";
        });
        DataFolder.OnOpen.AddPermanentListener(static () => s_key = null);
    }

    /// <summary>The server that the login belongs to; empty for the practice realm.</summary>
    public static string Server { get; set; } = "";

    // Older versions stored these texts when no login was remembered. Editions can set their own.
    public static string EmptyAccount { get; set; } = "q7Zr2VxLm90KtPnB4sWe";
    public static string EmptyPassword { get; set; } = "Jd81yHcQ5uTfXo3GvRa6";

    /// <summary>Returns the stored login, or two empty strings.</summary>
    public static (string Account, string Password) Read()
    {
        var account = ReadSlot(ACCOUNT + Server, EmptyAccount);
        var password = ReadSlot(PASSWORD + Server, EmptyPassword);
        return account == "" || password == "" ? ("", "") : (account, password);
    }

    /// <summary>Stores a login. Empty strings delete the last one.</summary>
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
            // Older versions did not encrypt the text, but encoded it five times.
            var value = MyUtil.FromBase64(stored, loop: 5);
            if (value == empty) value = "";
            WriteSlot(slot, value);
            Prefs.Save();
            return value;
        }
        catch (Exception e) when (e is FormatException or CryptographicException or ArgumentException or IOException or UnauthorizedAccessException)
        {
            // The exception's message is not logged, because it might contain the password.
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
