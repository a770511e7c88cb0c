using Talveria.Client.Map;
using Talveria.Client.Startup;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests;

/// <summary>A <see cref="SimulatedGame"/> for tests. Any error in the game or the realm fails the test, unless it calls TakeErrors.</summary>
public sealed class TestGame(string? artFolder = null) : SimulatedGame(artFolder)
{
    /// <summary>The complete game, with a new character in town.</summary>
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

    /// <summary>An empty screen, while the servers have the player in the world. For tests that show elements of their own.</summary>
    public static TestGame InWorld(string? artFolder = null)
    {
        var game = Online(artFolder);
        var character = game.Realm.Accounts.AddCharacter(game.Player.Account!, NAME, new CharacterClassData(CharacterClass.DarkWizard, 0, 0, Version: 1, 0));
        // A reconnect logs in again with these.
        LoginData.Account = ACCOUNT;
        LoginData.Password = PASSWORD;
        NetworkManagerCSS.IsReadyForConnection = true;
        OutPacket.Create(PacketCode.CHARACTER_SELECT).AddUInt32(character.Id).Send();
        game.Step();
        SceneLoader.SetCurrentScene(SceneID.Gameplay);
        game.Sent.Clear();
        return game;
    }

    /// <summary>Sends a packet with these bytes from the game server.</summary>
    public void Receive(ushort code, string hex) => Receive(code, packet => packet.AddHex(hex));

    /// <summary>All packets with this code that the game has sent.</summary>
    public List<InPacket> AllSent(ushort code) => Sent.FindAll(packet => packet.Code == code);

    public int CountSent(ushort code) => AllSent(code).Count;

    public InPacket LastSent(ushort code) => AllSent(code).LastOrDefault() ?? throw new InvalidOperationException($"No packet {code} was sent.");

    /// <summary>Reads the rest of the last packet sent with this code. A second call returns nothing.</summary>
    public byte[] LastBody(ushort code)
    {
        var packet = LastSent(code);
        return packet.GetArray(packet.Left);
    }

    /// <summary>Runs frames until both the game and the realm have the player on this map.</summary>
    public void AwaitMap(ushort map) => WaitUntil(() => WorldManager.World == map && Player.Person?.Map.Number == map);

    /// <summary>Whether the window around a panel is open.</summary>
    public static bool IsOpen<T>() where T : class => UIWindow.GetWindow<T>()!.IsOpen;

    /// <summary>The text of the last message box, even if the scene shows none.</summary>
    public string LastPopUpText => $"{PopUps[^1].Content}";

    /// <summary>The message boxes that are open.</summary>
    public static List<UIPopUp> OpenPopUps => Game.Persistent.All<UIPopUp>().FindAll(static box => box.IsOpen);

    /// <summary>Adds a single element to the screen.</summary>
    public T Show<T>(T element) where T : Element
    {
        element.Place = Place.At(600, 200);
        Game.Root.Add(element);
        Step(0.3);
        return element;
    }

    /// <summary>The message that says why the open question cannot be accepted; empty if it can.</summary>
    public string ConfirmationError => CanAccept ? "" : Locate(PopUp).Text("_issue");

    /// <summary>The warning in an open question that can be accepted nevertheless.</summary>
    public string ConfirmationWarning => CanAccept ? Locate(PopUp).Text("_issue") : "";

    bool CanAccept => Locate(PopUp).Find<Button>("_accept").Interactable;

    /// <summary>Whether the open question cannot be accepted because of its price.</summary>
    public bool IsTooExpensive => ConfirmationError == $"{Phrase.CannotPay}";

    /// <summary>Accepts a question despite the warning that the inventory lacks the price, and returns the server's answer.</summary>
    public string AcceptDespiteWarning()
    {
        Assert.Equal($"{Phrase.BagLacks}", ConfirmationWarning);
        Accept();
        return Step(0.5).PopUp.Text;
    }

    /// <summary>Ticks the checkbox of a question and accepts it.</summary>
    public void TickAndAccept()
    {
        Locate(PopUp).Click("_checkbox");
        Accept();
    }

    /// <summary>Accepts a question with or without a checkbox.</summary>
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
