using System.Security.Cryptography;
using System.Text.Json.Serialization;
using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>A player's account, with its characters.</summary>
public sealed class Account(uint id, string name) : Keeper
{
    /// <summary>The sizes of salt and hash in bytes, and the number of hash iterations, which slow down guessing.</summary>
    const int SALT = 16, HASH = 32, ROUNDS = 200_000;

    byte[] _proof = [];

    public uint Id { get; } = id;
    public string Name { get; } = name;

    /// <summary>Empty for guests, and after a restart, because only <see cref="Proof"/> is saved.</summary>
    [JsonIgnore] public string Password { get; set { field = value; _proof = []; } } = "";

    /// <summary>Salt and hash of the password.</summary>
    public byte[] Proof
    {
        get
        {
            if (Password != "" && _proof.Length == 0) _proof = Prove(Password, RandomNumberGenerator.GetBytes(SALT));
            return _proof;
        }
        set => _proof = value;
    }

    [JsonIgnore] public bool IsGuest => Password == "" && _proof.Length == 0;

    public string Email { get; set; } = "";

    /// <summary>The machine on which the account was created.</summary>
    public string DeviceId { get; set; } = "";

    public string Language { get; set; } = SystemLanguage.English;

    /// <summary>Whether the player has finished the tutorial or disabled its hints.</summary>
    public bool IsTaught { get; set; }
    public List<Character> Characters { get; init; } = [];

    /// <summary>The connect server creates data and token at each login. The client sends both to the game server as proof.</summary>
    [JsonIgnore] public string Data { get; set; } = "";
    [JsonIgnore] public string Token { get; set; } = "";

    /// <summary>Authorises one move to another game server.</summary>
    [JsonIgnore] public string? MoveToken { get; set; }

    public bool Accepts(string password)
    {
        if (Password != "") return Password == password;
        return _proof.Length == SALT + HASH && CryptographicOperations.FixedTimeEquals(_proof, Prove(password, _proof[..SALT]));
    }

    static byte[] Prove(string password, byte[] salt) => [.. salt, .. Rfc2898DeriveBytes.Pbkdf2(password, salt, ROUNDS, HashAlgorithmName.SHA256, HASH)];
}

public sealed class Accounts
{
    readonly Dictionary<string, Account> _accounts = new(StringComparer.OrdinalIgnoreCase);
    uint _lastAccountId;

    /// <summary>Saved, because guilds and friends still refer to the ids of deleted characters.</summary>
    internal uint LastCharacterId { get; set; }

    public Account? Find(string name) => _accounts.GetValueOrDefault(name);
    public Account? Find(uint id) => _accounts.Values.FirstOrDefault(account => account.Id == id);

    public Account? FindOwner(uint character) => All.FirstOrDefault(account => account.Characters.Exists(own => own.Id == character));
    public Character? FindCharacter(uint id) => Characters.FirstOrDefault(character => character.Id == id);

    public Account? FindByTicket(string data, string token) =>
        _accounts.Values.FirstOrDefault(account => account.Data != "" && account.Data == data && account.Token == token);

    public Account? FindByToken(string token) => token == "" ? null : _accounts.Values.FirstOrDefault(account => account.Token == token);

    public IEnumerable<Account> All => _accounts.Values;
    public IEnumerable<Character> Characters => All.SelectMany(static account => account.Characters);

    /// <summary>Adds a saved account.</summary>
    public void Add(Account account)
    {
        _accounts[account.Name] = account;
        _lastAccountId = Math.Max(_lastAccountId, account.Id);
        foreach (var character in account.Characters) LastCharacterId = Math.Max(LastCharacterId, character.Id);
    }

    public Account Add(string name, string password)
    {
        var account = new Account(++_lastAccountId, name) { Password = password };
        _accounts.Add(name, account);
        return account;
    }

    public void Remove(Account account) => _accounts.Remove(account.Name);

    public bool IsNameTaken(string character) => Characters.Any(other => string.Equals(other.Name, character, StringComparison.OrdinalIgnoreCase));

    public Character AddCharacter(Account account, string name, CharacterClassData classData)
    {
        var character = new Character(++LastCharacterId, name, classData);
        account.Characters.Add(character);
        return character;
    }
}
