using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>Somebody who may log in, and the characters that are theirs.</summary>
public sealed class Account(uint id, string name, string password)
{
    public uint Id { get; } = id;
    public string Name { get; } = name;
    public string Password { get; set; } = password;
    public string Email { get; set; } = "";

    /// <summary>The machine on which the account was made.</summary>
    public string DeviceId { get; set; } = "";
    public List<Character> Characters { get; } = [];

    /// <summary>Given out by the connect server, and proof enough for the game server.</summary>
    public string Data { get; set; } = "";
    public string Token { get; set; } = "";

    /// <summary>Lets the player through when another game server takes over; good for once.</summary>
    public string? MoveToken { get; set; }
}

/// <summary>A character, as it is when nobody plays it.</summary>
public sealed class Character(uint id, string name, CharacterClassData classData)
{
    public uint Id { get; } = id;
    public string Name { get; set; } = name;
    public CharacterClassData ClassData { get; set; } = classData;
    public int Level { get; set; } = 1;
    public int[] Stats { get; set; } = [20, 20, 20, 20, 0];
    public int Points { get; set; }
    public long Experience { get; set; }
    public List<Worn> Equipment { get; } = [];
    public Worn? Mount { get; set; }
    public HashSet<ushort> Buffs { get; } = [];
    public byte PKLevel { get; set; } = 3;

    /// <summary>Seconds until a character that was deleted is gone; 0 while it lives.</summary>
    public double GoneAt { get; set; }

    public ushort World { get; set; }
    public string MapName { get; set; } = "";
    public float X { get; set; }
    public float Y { get; set; }
    public float Direction { get; set; }
}

/// <summary>All accounts. They last as long as the realm.</summary>
public sealed class Accounts
{
    readonly Dictionary<string, Account> _accounts = new(StringComparer.OrdinalIgnoreCase);
    uint _lastAccountId, _lastCharacterId;

    public Account? Find(string name) => _accounts.GetValueOrDefault(name);
    public Account? Find(uint id) => _accounts.Values.FirstOrDefault(account => account.Id == id);

    public Account? FindByTicket(string data, string token) =>
        _accounts.Values.FirstOrDefault(account => account.Data != "" && account.Data == data && account.Token == token);

    public Account Add(string name, string password)
    {
        var account = new Account(++_lastAccountId, name, password);
        _accounts.Add(name, account);
        return account;
    }

    public void Remove(Account account) => _accounts.Remove(account.Name);

    public bool IsNameTaken(string character) =>
        _accounts.Values.SelectMany(static account => account.Characters).Any(other => string.Equals(other.Name, character, StringComparison.OrdinalIgnoreCase));

    public Character AddCharacter(Account account, string name, CharacterClassData classData)
    {
        var character = new Character(++_lastCharacterId, name, classData);
        account.Characters.Add(character);
        return character;
    }
}
