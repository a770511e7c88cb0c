using System.Text.Json;

namespace Talveria.Realm;

/// <summary>Keeps accounts and characters in the player's folder, so that they are there again the next day.</summary>
public sealed class KeepingAnswers : Answers
{
    const string FILE = "realm.json", SPARE = "realm.spare.json";

    /// <summary>Seconds between two saves: what a crash may cost.</summary>
    const double PACE = 1;

    /// <summary>The spare is written with every so many saves.</summary>
    const int SPARE_PACE = 10;

    readonly Lock _disk = new();

    /// <summary>Held while this realm is the one that writes; a second game beside it only reads.</summary>
    FileStream? _claim;

    /// <summary>What was taken down last; null once a writer has taken it.</summary>
    byte[]? _unwritten;
    int _saves;

    /// <summary>The last save has failed.</summary>
    volatile bool _isFailing;

    /// <summary>The players have been warned of that.</summary>
    bool _isTold;

    sealed record Save(List<Account> Accounts, double Now = 0, Keeper? Realm = null);

    public KeepingAnswers(PracticeRealm realm) : base(realm)
    {
        Every(PACE, Keep);
        EnteredFirst(player => { if (_isFailing) Warn(player); });
    }

    /// <summary>What the player must know before playing, if anything.</summary>
    public Caption? Warning { get; private set; }

    /// <summary>Takes up what an earlier run left behind, and writes from now on. A realm that isn't told to forgets everything.</summary>
    public void Begin()
    {
        try { Open(); }
        catch (UnauthorizedAccessException e)
        {
            // Files that another user's game has left there. They stay as they are.
            Release();
            Warning = T("Your characters can't be read or saved, and whatever you do now is forgotten when the game closes. {0}", e.Message);
        }
    }

    void Open()
    {
        if (DataFolder.Path is null) return;
        try { _claim = new(Path.Combine(DataFolder.Path, FILE + ".lock"), FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None); }
        catch (IOException)
        {
            Warning =
                T("The game is already running in another window, which keeps your characters. Whatever you do in this one is forgotten when it closes.");
        }
        if (DataFolder.Find(FILE) is not { } path) return;
        var (save, isWhole) = Read(path);
        if (!isWhole) save = Rescue(path, save);
        foreach (var account in save?.Accounts ?? []) Realm.Accounts.Add(account);
        Realm.Now = save?.Now ?? 0;
        Realm.Keeper = save?.Realm ?? new();
    }

    Save? Rescue(string path, Save? remains)
    {
        var (spare, isWhole) = DataFolder.Find(SPARE) is { } other ? Read(other) : default;
        var save = isWhole ? spare : remains ?? spare;
        if (_claim is null) return save;
        // The damaged file is copied, not moved: a crash before the next save would otherwise leave none.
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
        if (_claim is null) return;
        // A disk may be slow, and the realm must not stand still meanwhile.
        if (TakeDown() is { } save && Interlocked.Exchange(ref _unwritten, save) is null) Background.Run(() => Write(isLast: false));
        // The writer may change its mind meanwhile.
        var isFailing = _isFailing;
        if (isFailing && !_isTold)
            foreach (var player in Realm.Playing) Warn(player);
        _isTold = isFailing;
    }

    /// <summary>Writes for the last time.</summary>
    public void End()
    {
        if (_claim is null) return;
        if (TakeDown() is { } save) _unwritten = save;
        Write(isLast: true);
        Release();
    }

    void Release()
    {
        _claim?.Dispose();
        _claim = null;
    }

    /// <summary>
    /// All that is kept, as it is in this one moment; null when any of it fails. A save of different moments would double or lose
    /// a thing that has passed between two subjects.
    /// </summary>
    byte[]? TakeDown()
    {
        try
        {
            World.NotePlaces();
            return JsonSerializer.SerializeToUtf8Bytes(new Save([.. Realm.Accounts.All], Realm.Now, Realm.Keeper), Saved.Options);
        }
        catch (Exception e)
        {
            Realm.ErrorSink(e, "keeping");
            _isFailing = true;
            return null;
        }
    }

    /// <summary>Writes what was taken down last, unless that is done already.</summary>
    /// <returns>Whether it was written. Only <see cref="Background.Run"/> asks for a result.</returns>
    bool Write(bool isLast)
    {
        lock (_disk)
        {
            if (Interlocked.Exchange(ref _unwritten, null) is not { } save) return false;
            _isFailing = !TryWrite(() =>
            {
                // The spare is written only once the save lies safely on the disk, so that a power cut leaves one of them whole.
                DataFolder.Write(FILE, save, isFlushed: true);
                if (isLast || _saves++ % SPARE_PACE == 0) DataFolder.Write(SPARE, save, isFlushed: true);
            });
            return !_isFailing;
        }
    }

    /// <summary>False when the disk is full, or closed to writing.</summary>
    bool TryWrite(Action write)
    {
        try
        {
            write();
            return true;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            if (!_isFailing) Log.Write($"The characters of the practice realm can't be kept: {e.Message}");
            return false;
        }
    }

    static void Warn(Session player) => player.ShowBox(
        T("Your characters can't be saved right now. Is the data folder full, or closed to writing? {0} says more.", Log.File ?? T("The log")));
}
