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

    /// <summary>A game whose player is in the world as far as the servers know, with an empty screen: for tests that bring their own scene.</summary>
    public static TestGame InWorld(string? artFolder = null)
    {
        var game = Online(artFolder);
        var character = game.Realm.Accounts.AddCharacter(game.Player.Account!, NAME, new CharacterClassData(CharacterClass.DarkWizard, 0, 0, Version: 1, 0));
        // A reconnect logs in once more.
        LoginData.Account = ACCOUNT;
        LoginData.Password = PASSWORD;
        NetworkManagerCSS.IsReadyForConnection = true;
        OutPacket.Create(PacketCode.CHARACTER_SELECT).AddUInt32(character.Id).Send();
        game.Step();
        SceneLoader.Enter(SceneID.Gameplay);
        game.Sent.Clear();
        return game;
    }

    /// <summary>Lets the game server send fixed bytes.</summary>
    public void Receive(ushort code, string hex) => Receive(code, packet => packet.AddHex(hex));

    /// <summary>All packets of a code that the game has sent.</summary>
    public List<InPacket> AllSent(ushort code) => Sent.FindAll(packet => packet.Code == code);

    public int CountSent(ushort code) => AllSent(code).Count;

    public InPacket LastSent(ushort code) => AllSent(code).LastOrDefault() ?? throw new InvalidOperationException($"No packet {code} was sent.");

    /// <summary>What is left to read of the last packet of a code. This reads it, so a second call gives nothing.</summary>
    public byte[] LastBody(ushort code)
    {
        var packet = LastSent(code);
        return packet.GetArray(packet.Left);
    }

    /// <summary>Steps until the player stands on a map, for the game and for the realm.</summary>
    public void AwaitMap(ushort map) => Until(() => WorldManager.World == map && Player.Person?.Map.Number == map);

    /// <summary>Whether the window around a panel is open.</summary>
    public static bool IsOpen<T>() where T : class => UIWindow.GetWindow<T>()!.IsOpen;

    /// <summary>What the last message box said, whether or not the scene shows any.</summary>
    public string LastBox => $"{PopUps[^1].Content}";

    /// <summary>The message boxes that are open.</summary>
    public static List<UIPopUp> Boxes => Game.Persistent.All<UIPopUp>().FindAll(static box => box.IsOpen);

    /// <summary>Puts an element by itself onto the screen.</summary>
    public T Show<T>(T element) where T : Element
    {
        element.Place = Place.At(600, 200);
        Game.Root.Add(element);
        Step(0.3);
        return element;
    }

    /// <summary>Why the open question cannot be accepted, as it says itself; empty if it can.</summary>
    public string Hindrance => MayAccept ? "" : Look(PopUp).Text("_hindrance");

    /// <summary>The warning in an open question that can be accepted all the same.</summary>
    public string Doubt => MayAccept ? Look(PopUp).Text("_hindrance") : "";

    bool MayAccept => Look(PopUp).Find<Button>("_accept").Interactable;

    /// <summary>Whether the open question cannot be accepted because of its price.</summary>
    public bool IsTooDear => Hindrance == $"{Phrase.CannotPay}";

    /// <summary>Accepts a question although the bag seems to lack the price, and gives the server's answer.</summary>
    public string TryAllTheSame()
    {
        Assert.Equal($"{Phrase.BagLacks}", Doubt);
        Accept();
        return Step(0.5).PopUp.Text;
    }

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

    public override void Dispose()
    {
        base.Dispose();
        if (TakeErrors() is [_, ..] errors) Assert.Fail(string.Join("\n", errors.Distinct().Take(10)));
    }
}
