using Talveria.Client.Map;
using Talveria.Client.Startup;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests;

/// <summary>A rehearsal in a test's hands. What the game or the realm throws or reports fails the test, unless the test takes it.</summary>
public sealed class TestGame(string? artFolder = null) : Rehearsal(artFolder)
{
    /// <summary>A new character stands in the town, in the game as players have it.</summary>
    public static TestGame InTown(byte characterClass = CharacterClass.DarkWizard)
    {
        var game = new TestGame(ArtFolder.Path);
        game.EnterTown(characterClass);
        return game;
    }

    /// <summary>A game whose player is logged in on the game server.</summary>
    public static TestGame Online(string? artFolder = null)
    {
        var game = new TestGame(artFolder);
        game.LogIn();
        return game;
    }

    /// <summary>The links of a player in the world and an empty screen, for tests of the house itself that bring their own scene.</summary>
    public static TestGame InWorld(string? artFolder = null)
    {
        var game = Online(artFolder);
        var character = game.Realm.Accounts.AddCharacter(game.Player.Account!, NAME, new CharacterClassData(0, 0, 0, Version: 1, 0));
        (LoginData.Account, LoginData.Password) = (ACCOUNT, PASSWORD);
        NetworkManagerCSS.IsReadyForConnection = true;
        OutPacket.Create(PacketCode.CHARACTER_SELECT).AddUInt32(character.Id).Send();
        game.Step();
        SceneLoader.Enter(SceneID.Gameplay);
        game.Sent.Clear();
        return game;
    }

    /// <summary>How many packets of a code the game has sent.</summary>
    public int CountSent(ushort code) => Sent.Count(packet => packet.Code == code);

    /// <summary>Until the player stands on a map, for the game and for the realm.</summary>
    public void AwaitMap(ushort map) => Until(() => WorldManager.World == map && Player.Person?.Map.Number == map);

    /// <summary>Whether the window around a panel is open.</summary>
    public static bool IsOpen<T>() where T : class => UIWindow.GetWindow<T>()!.IsOpen;

    /// <summary>Ticks the box of a question that must have one, and accepts.</summary>
    public void TickAndAccept()
    {
        Look(PopUp).Click("_checkbox");
        Accept();
    }

    /// <summary>Accepts a question of either kind, with or without a box to tick.</summary>
    public void Agree()
    {
        if (PopUps[^1].TypePopUp == PopUpType.CHECKBOX) TickAndAccept();
        else Accept();
    }

    /// <summary>The last packet of a code that the game has sent.</summary>
    public InPacket LastSent(ushort code) => Sent.FindLast(packet => packet.Code == code) ?? throw new InvalidOperationException($"No packet {code} was sent.");

    public override void Dispose()
    {
        base.Dispose();
        if (TakeErrors() is [_, ..] errors) Assert.Fail(string.Join("\n", errors.Distinct().Take(10)));
    }
}
