/*
 * Tests the realm mostly from the client's side: a test sends a packet, steps the game so that the
 * request and its answer can travel, and then checks what a listener received. Listeners must be
 * registered before the step that delivers the answer. The test for saving works on the realm
 * directly, without a client, and starts it twice on the same data folder.
 */
using Talveria.Client.Startup;
using Talveria.Realm;

namespace Talveria.Tests.Realm;

/// <summary>Accounts, characters, languages and chat commands of the realm.</summary>
public class RealmTests
{
    /// <summary>Sends a packet, and returns the answer with the same code.</summary>
    static InPacket Ask(TestGame game, ushort code, Action<OutPacket> body)
    {
        InPacket? answer = null;
        // Listens before sending, and only until the method returns. If several answers arrive,
        // the last one counts; if none arrives, the result is null despite its type, and the
        // caller fails when it reads from it.
        using var listening = PacketReceiver.Listen(code, packet => answer = packet);
        var packet = OutPacket.Create(code);
        body(packet);
        packet.Send();
        game.Step(0.1);
        return answer!;
    }

    [Fact]
    public void Not_even_the_first_character_can_have_the_name_of_a_simulated_player()
    {
        // The town with its simulated players is not loaded yet.
        using var game = TestGame.Online(ArtFolder.Path);
        var answer = Ask(game, PacketCode.CHARACTER_CREATE, static packet => packet.AddUInt8(0).AddUInt8(0).AddString("corrin"));
        Assert.False(answer.GetSuccess());
        // A refused name must not leave a character behind.
        Assert.Empty(game.Player.Account.Characters);
    }

    [Fact]
    public void Characters_can_be_created_deleted_and_restored()
    {
        // The numbers depend on the request: 1 is a taken name when creating, but an unknown
        // character when deleting, and 3 is a full account or a deleted character.
        const byte DONE = 0, NAME_TAKEN = 1, BAD_NAME = 2, FULL = 3, NO_SUCH_CLASS = 4;
        const byte NO_SUCH_CHARACTER = 1, DELETED = 3;

        using var game = TestGame.Online();
        Assert.Equal(BAD_NAME, Create(0, "X"));
        Assert.Equal(BAD_NAME, Create(0, "a b c"));
        Assert.Equal(NO_SUCH_CLASS, Create(14, "Corva"));
        Assert.Equal(DONE, Create(13, "Corva"));
        // Names that differ only in case count as the same.
        Assert.Equal(NAME_TAKEN, Create(0, "corva"));
        // With Corva, these seven make eight characters, so the account is full for the next one.
        for (var i = 0; i < 7; i++) Assert.Equal(DONE, Create(0, $"Name{i}"));
        Assert.Equal(FULL, Create(0, "Another"));

        var id = game.Player.Account!.Characters[0].Id;
        Assert.Equal(NO_SUCH_CHARACTER, Ask(game, PacketCode.CHARACTER_DELETE, packet => packet.AddUInt32(99)).GetUInt8());
        var answer = Ask(game, PacketCode.CHARACTER_DELETE, packet => packet.AddUInt32(id));
        // Each call reads the next field of the answer, so these checks must stay in this order:
        // result, id, state, seconds left.
        Assert.Equal(DONE, answer.GetUInt8());
        Assert.Equal(id, answer.GetUInt32());
        Assert.Equal(CharacterState.Deleted, (CharacterState)answer.GetUInt8());
        // A deleted character can be restored for an hour.
        Assert.InRange(answer.GetInt32(), 3500, 3600);
        Assert.Equal(DELETED, Ask(game, PacketCode.CHARACTER_SELECT, packet => packet.AddUInt32(id)).GetUInt8());

        // The answer is not checked here; that the character can be selected again shows that it
        // was restored.
        Ask(game, PacketCode.CHARACTER_RECOVER, packet => packet.AddUInt32(id));
        Assert.Equal(DONE, Ask(game, PacketCode.CHARACTER_SELECT, packet => packet.AddUInt32(id)).GetUInt8());

        byte Create(byte classId, string name) =>
            Ask(game, PacketCode.CHARACTER_CREATE, packet => packet.AddUInt8(classId).AddUInt8(0).AddString(name)).GetUInt8();
    }

    [Fact]
    public void Characters_and_their_items_are_saved()
    {
        // Declared first and so disposed last, when both realms have let go of the folder.
        using var disk = new TestDisk();
        using (var realm = new PracticeRealm())
        {
            realm.Get<KeepingAnswers>().StartSaving();
            realm.Accounts.AddCharacter(realm.Accounts.Add("corva", "low tide"), "Corva", new(0, 0, 0, Version: 1, 0));
            // 61 pieces of item 7172, which the second realm must find again.
            realm.Accounts.Find("corva")!.Characters[0].Bags.Give(new Thing(7172, 61));
        }
        // The first realm is disposed by now. Its file must not hold the password as plain text.
        Assert.DoesNotContain("low tide", File.ReadAllText(DataFolder.Find("realm.json")!));

        // A new realm shares no objects with the first, so the account it finds must come from the
        // data folder.
        using (var realm = new PracticeRealm())
        {
            realm.Get<KeepingAnswers>().StartSaving();
            var account = realm.Accounts.Find("corva")!;
            Assert.True(account.Accepts("low tide"));
            Assert.False(account.Accepts("high tide"));
            Assert.False(account.Accepts(""));
            Assert.Equal(61, Assert.Single(account.Characters).Bags.Count(7172));
        }
    }

    [Fact]
    public void Messages_have_the_language_of_the_client()
    {
        using var game = TestGame.Online();
        Assert.Equal("Your bag is full.", Told());
        Sender.SendLanguage("Portuguese");
        // The realm must receive the language before the next message is shown.
        game.Step(0.1);
        Assert.Equal("Sua bolsa está cheia.", Told());

        string Told()
        {
            // The same call gives both texts, so the translation depends on the player who is
            // told, not on the caller.
            game.Player.ShowBox(T("Your bag is full."));
            game.Step(0.1);
            return game.LastPopUpText;
        }
    }

    [Fact]
    public void A_connection_with_an_invalid_token_is_refused()
    {
        const byte LOGIN_EXPIRED = 2;

        using var game = TestGame.Online();
        // The game is already online, so the wrong token matters only for the connection made
        // below.
        LoginData.JWT = "guessed";
        var results = new List<byte>();
        var hasList = false;
        using var logins = PacketReceiver.Listen(PacketCode.LOGIN, packet => results.Add(packet.GetUInt8()));
        using var lists = PacketReceiver.Listen(PacketCode.CHARACTER_LIST, _ => hasList = true);

        NetworkManager.Connect("", game.Realm.GameServers[1].Port);
        game.Step(0.3);
        // Asks for the characters in spite of the refusal: the server must not answer a client
        // that is not logged in.
        Sender.SendCharacterList();
        game.Step(0.1);

        Assert.Equal([LOGIN_EXPIRED], results);
        Assert.False(hasList);
    }

    [Fact]
    public void Chat_commands_are_run()
    {
        using var game = TestGame.InWorld();
        var messages = new List<string>();
        // Joins both texts of the packet, so that a message is found in whichever of them it
        // stands.
        using var listening = PacketReceiver.Listen(PacketCode.MESSAGE_BOX, packet => messages.Add(packet.GetString() + packet.GetString()));
        game.Command("message The tide turns.");
        Assert.Equal(["The tide turns."], messages);
        // These must only not throw.
        game.Command("popup soon");
        game.Command("nonsense");
        game.Command("help");
    }
}
