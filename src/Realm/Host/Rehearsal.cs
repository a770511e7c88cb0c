using Talveria.Client.Startup;
using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>Joins the game of this process to a realm by memory and brings it into the world without its screens, for tests and samples.</summary>
public static class Rehearsal
{
    public static void Join(PracticeRealm realm)
    {
        PacketLink.Dial = realm.Dial;
        Http.Use(realm.Web.CreateHandler());
        SceneLoader.TenantDatabase = new() { ConnectServerPort = realm.ConnectServer.Port };
    }

    /// <summary>Begins to log in as a new player; the realm and the game need some steps for it.</summary>
    public static Account LogIn(PracticeRealm realm)
    {
        var account = realm.Accounts.Add("tester", "secret");
        (account.Data, account.Token) = ("ticket", "token");
        (LoginData.AccountID, LoginData.AccountData, LoginData.JWT) = (account.Id, account.Data, account.Token);
        NetworkManager.Connect("127.0.0.1", realm.GameServers[0].Port);
        return account;
    }

    /// <summary>Chooses a new character of the player who is logged in.</summary>
    public static void ChooseCharacter(PracticeRealm realm, Account account)
    {
        var character = realm.Accounts.AddCharacter(account, "Corva", new CharacterClassData(0, 0, 0, Version: 1, 0));
        (LoginData.Account, LoginData.Password) = (account.Name, account.Password);
        NetworkManagerCSS.IsReadyForConnection = true;
        OutPacket.Create(PacketCode.CHARACTER_SELECT).AddUInt32(character.Id).Send();
    }
}
