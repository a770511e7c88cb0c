using System.Text.Json;

namespace Talveria.Realm;

/// <summary>Saves the realm's accounts, characters and other state in the data folder.</summary>
public sealed class KeepingAnswers : Answers
{
    const string FILE = "realm.json", SPARE = "realm.spare.json";

    /// <summary>Seconds between two saves, and so the most that a crash can lose.</summary>
    const double PACE = 1;

    /// <summary>The number of saves after which the spare file is written.</summary>
    const int SPARE_PACE = 10;

    readonly Lock _disk = new();

    /// <summary>The open lock file. Null if this realm does not save, such as while another game uses the folder.</summary>
    FileStream? _lockFile;

    /// <summary>The latest snapshot; null while there is nothing to write.</summary>
    byte[]? _unwritten;
    int _saves;

    /// <summary>Whether the last save has failed.</summary>
    volatile bool _isFailing;

    /// <summary>Whether players were warned of that.</summary>
    bool _isWarned;

    sealed record Save(List<Account> Accounts, double Now = 0, Keeper? Realm = null, uint LastCharacterId = 0);

    public KeepingAnswers(PracticeRealm realm) : base(realm)
    {
        Every(PACE, Keep);
        OnFirstEntered(player => { if (_isFailing) Warn(player); });
    }

    /// <summary>A problem with the saved data, to show before the player starts.</summary>
    public Caption? Warning { get; private set; }

    /// <summary>Loads the saved data, and saves from now on. Without this call, nothing is saved.</summary>
    public void StartSaving()
    {
        try { Open(); }
        catch (UnauthorizedAccessException e)
        {
            // The files belong to another user, and stay unchanged.
            Release();
            Warning = T("Your characters can't be read or saved, and whatever you do now is forgotten when the game closes. {0}", e.Message);
        }
    }

    void Open()
    {
        if (DataFolder.Path is null) return;
        try { _lockFile = new(Path.Combine(DataFolder.Path, FILE + ".lock"), FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None); }
        catch (IOException)
        {
            Warning =
                T("The game is already running in another window, which keeps your characters. Whatever you do in this one is forgotten when it closes.");
        }
        if (DataFolder.Find(FILE) is not { } path) return;
        var (save, isWhole) = Read(path);
        if (!isWhole) save = Recover(path, save);
        Realm.Accounts.LastCharacterId = save?.LastCharacterId ?? 0;
        foreach (var account in save?.Accounts ?? []) Realm.Accounts.Add(account);
        Realm.Now = save?.Now ?? 0;
        Realm.Keeper = save?.Realm ?? new();
    }

    Save? Recover(string path, Save? remains)
    {
        var (spare, isWhole) = DataFolder.Find(SPARE) is { } other ? Read(other) : default;
        var save = isWhole ? spare : remains ?? spare;
        if (_lockFile is null) return save;
        // Copied, not moved, so that a crash before the next save does not leave the folder without a file.
        var copy = $"realm.damaged-{DateTime.UtcNow.Ticks}.json";
        var isCopied = TryWrite(() => DataFolder.Write(copy, File.ReadAllBytes(path)));
        var outcome = (isWhole, save) switch
        {
            (true, _) => T("The last good save has taken its place."),
            (_, null) => T("Nothing of it could be read, so the realm begins anew: please register again."),
            _ => T("Most of it could be read, but something may be missing."),
        };
        Warning = T("The file that keeps your characters was damaged. {0} {1}",
            outcome, isCopied ? T("The damaged file lies in the data folder as {0}.", copy) : default);
        return save;
    }

    static (Save? Save, bool IsWhole) Read(string path)
    {
        var losses = Saved.Losses;
        try { return (Saved.Read<Save>(JsonElement.Parse(File.ReadAllBytes(path))), Saved.Losses == losses); }
        catch (Exception e) when (e is JsonException or IOException) { return default; }
    }

    void Keep()
    {
        if (_lockFile is null) return;
        // Writes on another thread, because the disk may be slow. A task that has not started yet takes this snapshot.
        if (TakeSnapshot() is { } save && Interlocked.Exchange(ref _unwritten, save) is null) Background.Run(() => Write(isLast: false));
        // Copied, because the writing thread may change it.
        var isFailing = _isFailing;
        if (isFailing && !_isWarned)
            foreach (var player in Realm.Playing) Warn(player);
        _isWarned = isFailing;
    }

    public void SaveAndStop()
    {
        if (_lockFile is null) return;
        if (TakeSnapshot() is { } save) _unwritten = save;
        Write(isLast: true);
        Release();
    }

    void Release()
    {
        _lockFile?.Dispose();
        _lockFile = null;
    }

    /// <summary>
    /// Serializes everything at once; null if any part fails. With parts from different moments, an item that was moved between them
    /// would be duplicated or lost.
    /// </summary>
    byte[]? TakeSnapshot()
    {
        try
        {
            World.StorePlaces();
            return JsonSerializer.SerializeToUtf8Bytes(new Save([.. Realm.Accounts.All], Realm.Now, Realm.Keeper, Realm.Accounts.LastCharacterId), Saved.Options);
        }
        catch (Exception e)
        {
            Realm.ErrorSink(e, "keeping");
            _isFailing = true;
            return null;
        }
    }

    /// <summary>Writes the latest snapshot, unless that is done already.</summary>
    /// <returns>Whether it was written. Only there because <see cref="Background.Run"/> needs a result.</returns>
    bool Write(bool isLast)
    {
        lock (_disk)
        {
            if (Interlocked.Exchange(ref _unwritten, null) is not { } save) return false;
            _isFailing = !TryWrite(() =>
            {
                // The spare is written after the save is flushed to disk, so that a power cut damages only one of them.
                DataFolder.Write(FILE, save, isFlushed: true);
                if (isLast || _saves++ % SPARE_PACE == 0) DataFolder.Write(SPARE, save, isFlushed: true);
            });
            return !_isFailing;
        }
    }

    /// <summary>Returns false if the disk is full or read-only.</summary>
    bool TryWrite(Action write)
    {
        try
        {
            write();
            return true;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            if (!_isFailing) Log.Write($"The characters of the practice realm can't be saved: {e.Message}");
            return false;
        }
    }

    static void Warn(Session player) => player.ShowBox(
        T("Your characters can't be saved right now. Is the data folder full, or closed to writing? {0} says more.", ((Caption)Log.File).Or(T("The log"))));
}
