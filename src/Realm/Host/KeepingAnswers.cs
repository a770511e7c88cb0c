using System.Text.Json;

namespace Talveria.Realm;

/// <summary>Keeps accounts and characters in the player's folder, so that they are there again the next day.</summary>
public sealed class KeepingAnswers(PracticeRealm realm) : Answers(realm)
{
    const string FILE = "realm.json";
    const double PACE = 10;

    /// <summary>Held while this realm is the one that writes; a second game beside it only reads.</summary>
    FileStream? _claim;
    double _next;

    sealed record Kept(double Now, IReadOnlyList<Account> Accounts);

    /// <summary>Takes up what an earlier run left behind, and writes from now on. A realm that isn't told to forgets everything.</summary>
    public void Begin()
    {
        if (DataFolder.Path is null) return;
        try { _claim = new(Path.Combine(DataFolder.Path, FILE + ".lock"), FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None); }
        catch (IOException) { Log.Write("Another game keeps the characters of the practice realm; what happens in this one is forgotten at its end."); }
        if (DataFolder.Find(FILE) is not { } path) return;
        try
        {
            if (JsonSerializer.Deserialize<Kept>(File.ReadAllBytes(path)) is not { Accounts: { } accounts } kept) return;
            foreach (var account in accounts) Realm.Accounts.Add(account);
            Realm.Now = kept.Now;
        }
        catch (Exception e) when (e is JsonException or IOException or ArgumentException)
        {
            Log.Write($"The characters of the practice realm can't be read, so it begins anew: {e.Message}");
            File.Copy(path, path + ".damaged", overwrite: true);
        }
    }

    protected internal override void Step(double seconds)
    {
        if (Realm.Now < _next) return;
        _next = Realm.Now + PACE;
        Save();
    }

    /// <summary>Writes for the last time.</summary>
    public void End()
    {
        Save();
        _claim?.Dispose();
        _claim = null;
    }

    void Save()
    {
        if (_claim is null) return;
        Realm.Get<WorldAnswers>().NotePlaces();
        try { DataFolder.Write(FILE, JsonSerializer.SerializeToUtf8Bytes(new Kept(Realm.Now, [.. Realm.Accounts.All]))); }
        catch (IOException e) { Log.Write($"The characters of the practice realm can't be kept: {e.Message}"); }
    }
}
