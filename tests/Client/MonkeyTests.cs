/*
 * Lets a Monkey act at random in a fresh town game for each of four character classes. Every round
 * consists of many calls of Act, then CleanUp, and only then the checks, because an open window or
 * a lost link would disturb them. The belongings held by the client are compared with those in the
 * test server's own objects. The Monkey keeps a list of its actions, and the last twelve go into
 * the messages of failed checks.
 */
using System.Numerics;
using Talveria.Client.Items;
using Talveria.Client.Map;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Tests.Client;

/// <summary>Plays at random. Afterwards, all windows can be closed, the character can walk, and no item is lost.</summary>
public sealed class MonkeyTests
{
    const int ROUNDS = 4, ACTIONS_PER_ROUND = 150;

    [Fact, Long]
    public void The_game_still_works_after_random_input_and_lost_connections()
    {
        foreach (var characterClass in (byte[])[CharacterClass.DarkWizard, CharacterClass.DarkKnight, CharacterClass.Elf, CharacterClass.DarkLord])
        {
            using var game = TestGame.InTown(characterClass);
            // The class is also the seed, so each run draws the same random numbers and a failure
            // has a chance to be repeated.
            var monkey = new Monkey(game, new Random(characterClass));
            game.Command("hero");
            for (var round = 0; round < ROUNDS; round++)
            {
                for (var i = 0; i < ACTIONS_PER_ROUND; i++) monkey.Act();
                monkey.CleanUp();
                AssertSameBelongings(game);
                Assert.True(CanWalk(game), $"The character does not walk after {monkey}");
            }
        }
    }

    /// <summary>Whether the character walks after a click on the ground. Several are tried, because somebody may walk past in front of one.</summary>
    static bool CanWalk(TestGame game)
    {
        var from = ViewportManager.Me!.Position;
        // The angle is in radians. Twelve steps go almost twice around the circle, each time to a
        // new spot three units away, and the loop ends as soon as the character has moved.
        for (var angle = 0; angle < 12 && ViewportManager.Me.Position == from; angle++)
        {
            game.Click(from + 3 * new Vector3(MathF.Cos(angle), 0, MathF.Sin(angle)));
            game.Step(0.5);
        }
        return ViewportManager.Me.Position != from;
    }

    static void AssertSameBelongings(TestGame game)
    {
        foreach (var storage in (StorageType[])[StorageType.Inventory, StorageType.Wardrobe, StorageType.Tovra])
        {
            // Sorted by slot, because the server's list is ordered by its first value, which is
            // the slot.
            var held = StorageManager.HeldIn(storage).OrderBy(static one => one.SlotId).ToList();
            // Compares the slot, the item and its level. The number of pieces in a stack is not
            // part of the check.
            Assert.Equal(game.Player.Bags.In(storage).Select(static one => ((int)one.Spot.Slot, one.Thing.Id, one.Thing.Level)).Order(),
                held.Select(static one => ((int)one.SlotId, one.Item!.Id, one.Item.Level)));
            // After the clean-up no request may be under way, so a slot that is still busy was
            // never released.
            Assert.DoesNotContain(held, one => StorageManager.IsBusy(storage, one.SlotId));
        }
        Assert.All(InventoryManager.Instance.Currencies, currency => Assert.Equal(game.Player.Purse[currency.Id], currency.Amount));
    }

    sealed class Monkey(TestGame game, Random random)
    {
        /// <summary>Windows that are closed at once, because a random click there could log out or change the controls.</summary>
        static readonly MenuEntry[] s_forbidden = [MenuEntry.Settings, MenuEntry.Account, MenuEntry.CharacterSale];

        static readonly string[] s_commands =
        [
            "die", "stun", "root", "loot 6", "curios", "materials", "trade", "mail", "friend", "invite", "duel", "found", "war", "held 3",
            "shopping", "auction sold", "warp 1", "warp 2", "warp 3", "event keep", "event deck", "verdict won",
        ];

        /// <summary>
        /// Covers zero, a negative number, one too large for 32 bits, a lone space, letters outside
        /// ASCII, an unclosed tag with a format placeholder, and a very long word.
        /// </summary>
        static readonly string[] s_words = ["0", "5", "-3", "999999999999", "Tolvar", " ", "é漢", "<b>{0}", new('W', 60)];
        /// <summary>
        /// Relies on the order of the enum: the keys strictly between None and CapsLock are used,
        /// so a key inserted there joins in.
        /// </summary>
        static readonly Key[] s_keys = [.. Enum.GetValues<Key>().Where(static key => key is > Key.None and < Key.CapsLock)];

        readonly List<string> _actions = [];

        static UIPopUp? Box => TestGame.OpenPopUps.LastOrDefault();
        /// <summary>
        /// Asks both sides: the server must have a character in play, and the client must have
        /// finished loading.
        /// </summary>
        bool IsInWorld => game.Realm.Players.Any(static player => player.Character is not null) && !WorldManager.IsLoading && !UserManager.IsLoadingWorld;

        public override string ToString() => string.Join(", ", _actions.TakeLast(12));

        public void Act()
        {
            // The limits are cumulative: 45 percent clicks, then 7 percent double clicks, and so
            // on. Outside the world, 91 and 92 fail their condition and fall through to a command,
            // while 99 matches nothing and no action is taken.
            switch (random.Next(100))
            {
                case < 45: Use(game.Click); break;
                case < 52: Use(game.DoubleClick); break;
                case < 60: Use(game.RightClick); break;
                case < 66: Use(from => game.Drag(from, Pick(Usable<Slot>(Game.Root)))); break;
                case < 72: game.PressKey(Note(Pick(s_keys))); break;
                case < 77: game.PressKey(Note(Key.Escape)); break;
                case < 81: Game.Input.Type(Note(Pick(s_words))!); break;
                case < 85: game.Step(2); break;
                case < 91: OpenTile(); break;
                case < 93 when IsInWorld: Talk(); break;
                case < 99: game.Command(Note(Pick(s_commands))!); break;
                case 99 when IsInWorld: LoseLink(); break;
            }
            // Runs after every action and before the next step, so a forbidden window is closed
            // before the Monkey can click in it.
            foreach (var entry in s_forbidden) MenuTile.Of(entry)?.Node.GetAbove<UIWindow>()?.Hide();
            UIWindow.GetWindow<UIMenu>()!.Hide();
            // One time in three only 0.02 seconds pass, so the next action often arrives before
            // the game has dealt with the last.
            game.Step(random.Next(3) == 0 ? 0.02 : 0.2);
        }

        /// <summary>Reconnects, ends a running event, returns to town, and closes all windows as a player would.</summary>
        public void CleanUp()
        {
            // Comes first, because the commands and the warp below need a connection.
            game.AwaitReconnect();
            // Waits until the character has left the event.
            game.Command("verdict lost").Step(40);
            game.Warp(TestGame.TOWN, 128, 130);
            // Each pass tries to close one thing, and 60 passes are the limit. A window that
            // ignores Escape is handled first. Otherwise the passes 0 to 10 press Escape, and a
            // box that is still open after them is accepted.
            for (var tries = 0; Box is not null || Overlay.IsOpen || Focus.IsTyping || UIWindow.EscapeWindow is not null; tries++)
            {
                Assert.True(tries < 60, $"\"{UIWindow.EscapeWindow?.Node}\" does not close after {this}");
                // Some windows close only with a button or a click.
                if (UIWindow.EscapeWindow is { IsOpen: true, IsCloseOnEscape: false } window)
                    Pointer.Click(Pick(Usable<Button>(window.Node)) ?? (Element)window);
                // A box asks whether to discard an unsent letter. Escape would only return to the letter.
                else if (tries > 10 && Box is not null) game.Accept();
                else game.PressKey(Key.Escape);
                game.Step(0.3);
            }
        }

        /// <summary>Uses a random control that the pointer can reach, usually in the front message box or window.</summary>
        void Use(Action<Element> use)
        {
            // One time in four the whole scene is open to choice, which also happens when there is
            // neither a box nor a focused window.
            var front = random.Next(4) == 0 ? null : Box ?? UIWindow.FocusedWindow;
            // A control that the pointer cannot reach, for example behind another window, is
            // dropped without a note.
            if (Pick(Usable<Control>(front?.Node ?? Game.Root)) is not { } control || Pointer.FindClickTarget(control) is null) return;
            Note(control.Node);
            use(control);
        }

        void OpenTile()
        {
            // Sorted by name, so that the choice depends on the random number and not on the order
            // in which the tiles were created.
            var tiles = MenuTile.All.Where(static tile => tile.Node.GetAbove<UIWindow>() is not null).OrderBy(static tile => tile.Entry.Name);
            Pick([.. tiles])?.Open();
        }

        void Talk()
        {
            var people = ViewportManager.UnitList.OfType<WorldCreature>().Where(static one => one.Type == WorldObjectType.NPC);
            // Somebody without a clickable point is not clicked, but the three seconds below pass
            // all the same.
            if (Pick([.. people]) is { } npc && GameDriver.FindClickablePoint(npc.Node) is { } place) game.Click(place);
            game.Step(3);
        }

        void LoseLink()
        {
            game.CutConnection();
            // Pressed while the link is down, to see how the game takes input in that state. The
            // wait that follows lets the next action start connected.
            game.PressKey(Note(Pick(s_keys)));
            game.AwaitReconnect();
        }

        static List<T> Usable<T>(Node below) where T : Control => below.All<T>().FindAll(static control => control is { IsOn: true, IsUsable: true });

        /// <summary>
        /// An empty list gives the default value, which is null for controls, and uses up no random
        /// number.
        /// </summary>
        T? Pick<T>(IReadOnlyList<T> all) => all.Count == 0 ? default : all[random.Next(all.Count)];

        /// <summary>
        /// Returns its argument, so that an action can be noted in the same expression that carries
        /// it out.
        /// </summary>
        T Note<T>(T action)
        {
            _actions.Add($"{action}");
            return action;
        }
    }
}
