/*
 * Plays title, name, class and rebirth changes through their windows and checks the client's
 * managers as well as the realm's records. A test opens a window with a key or a ticket, clicks,
 * accepts the confirmation and steps the game so that the answer can arrive. Restart comes before
 * the checks on what has to be saved. Where the realm's own answer would disturb a case, its code
 * goes into IgnoredCodes and the test hands the client a packet of its own through Receive.
 */
using Talveria.Client.Character;
using Talveria.Client.Combat;
using Talveria.Client.Hud;
using Talveria.Client.Items;
using Talveria.Client.Startup;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>Titles, name changes, class changes and rebirth.</summary>
public sealed class NewLifeTests : IDisposable
{
    readonly TestGame _game = TestGame.InTown(CharacterClass.DarkKnight);

    public void Dispose() => _game.Dispose();

    /// <summary>
    /// Throws while the player has no character or no name plate, so it can be read only once the
    /// game is in town.
    /// </summary>
    static string Plate => ViewportManager.Me!.NamePlate!.Name;

    /// <summary>
    /// For buttons that ask for a confirmation. The step at the end lets the realm's answer arrive,
    /// so callers can check the result at once.
    /// </summary>
    void ClickAndAccept(Locator window, string button)
    {
        window.Click(button);
        _game.Accept();
        _game.Step(0.3);
    }

    [Fact]
    public void An_earned_title_shows_on_the_name_plate_and_is_saved()
    {
        var name = UserManager.Name;
        _game.PressKey(Key.V);
        var titles = _game.Locate("UINameTitle");
        // V has opened the page, but the title switch stays hidden until a title is earned.
        Assert.False(titles.IsShown);

        _game.Command("level 5");
        // The switch starts at the entry in use, which is no title, so there is nothing to select
        // before moving on.
        Assert.False(titles.Find<Button>("_selectButton").Interactable);
        titles.Click("_next").Click("_selectButton");
        _game.Step(0.3);
        // The language decides whether the title stands before or after the name. English comes
        // last because the check after the restart expects the English title.
        foreach (var (language, plate) in new[] { ("Portuguese", $"{name} do Convés"), ("English", $"Deckhand {name}") })
        {
            LanguageManager.ChangeLanguage(language, setting: false);
            _game.Step(0.3);
            Assert.Equal(plate, Plate);
        }

        _game.Restart();
        Assert.Equal($"Deckhand {name}", Plate);
        _game.PressKey(Key.V);
        // The entry before the first title stands for no title and brings back the bare name.
        _game.Locate("UINameTitle").Click("_previous").Click("_selectButton");
        _game.Step(0.3);
        Assert.Equal(name, Plate);
    }

    [Fact]
    public void After_a_title_is_removed_the_button_requests_the_one_that_is_shown()
    {
        _game.PressKey(Key.V);
        // Two titles follow the count. The bool says whether an Int64 comes next, so title 7 has
        // one and title 9 has none. The last number is the title in use, 7.
        _game.Receive(PacketCode.TITLE_LIST, static packet => packet.AddInt32(2)
            .AddUInt32(7).AddString("Old {0}").AddBool(true).AddInt64(60).AddUInt32(9).AddString("Broken {").AddBool(false).AddUInt32(7));
        var titles = _game.Locate("UINameTitle");
        Assert.Equal("Old Name", titles.Text("_switch"));

        // Removing title 7 moves title 9 to another place in the list. The button must take its id
        // from the title that is shown, or it would request the wrong one. "Broken {" is no valid
        // format and is shown as it stands.
        _game.Receive(PacketCode.TITLE_UPDATE, static packet => packet.AddUInt32(7).AddBool(false));
        Assert.Equal("Broken {", titles.Click("_next").Click("_selectButton").Text("_switch"));
        Assert.Equal(9u, _game.LastSent(PacketCode.TITLE_SELECT).GetUInt32());
        _game.Step(0.3);
        // The realm refuses a title that it has not given.
        Assert.Equal(UserManager.Name, Plate);
    }

    [Fact]
    public void A_name_ticket_changes_the_name_permanently()
    {
        // The guild's member list must show the new name, too.
        _game.Command("found");
        var window = _game.UseTicket<UIChangeName>(Item.ChangeNameTicket());
        ClickAndAccept(window.Type("_nameInput", "Ysmerin").Type("_confirmInput", "Ysmerin"), "_changeButton");
        Assert.Equal("Ysmerin", Plate);
        Assert.False(window.IsShown);
        Assert.Equal(0, _game.Player.Bags.Count(Item.ChangeNameTicket()));
        // The character list finds the last played character by its name.
        Assert.Equal("Ysmerin", Qel_CharacterSelect.Latest);

        _game.Restart();
        Assert.Equal("Ysmerin", Plate);
        // "found" made the player the guild's master, so the guild's own record of that name must
        // have changed and been saved as well.
        Assert.Equal("Ysmerin", _game.Realm.Get<Guilds>().Of(_game.Player)!.Master.Name);
    }

    [Theory]
    // null stands for the name of a simulated player. Rusk is a guild member.
    [InlineData("Ys", "Ys", "This name does not work. Please check its length and letters.")]
    [InlineData("Ysmerin", "ysmerin", "The two names are not the same.")]
    [InlineData(null, null, "This name is already taken.")]
    [InlineData("Rusk", "Rusk", "This name is already taken.")]
    public void A_refused_name_leaves_the_window_open_and_keeps_the_ticket(string? name, string? again, string why)
    {
        var taken = _game.Realm.World.SimulatedPlayersInTown.First().Name;
        var window = _game.UseTicket<UIChangeName>(Item.ChangeNameTicket()).Type("_nameInput", name ?? taken).Type("_confirmInput", again ?? taken);
        // The window itself finds a bad length and two names that differ, even if just in their
        // case, and shows the reason at once. A taken name is known to the realm alone, so there
        // the confirmation has to be accepted first.
        var isRefusedByServer = why.EndsWith("taken.");
        if (isRefusedByServer) ClickAndAccept(window, "_changeButton");
        else window.Click("_changeButton");
        Assert.Equal(why, _game.PopUp.Text);
        Assert.True(window.IsShown);
        // The ticket is spent on success, so a player who mistypes can try again.
        Assert.Equal(1, _game.Player.Bags.Count(Item.ChangeNameTicket()));
    }

    [Fact]
    public void A_class_change_replaces_stats_skills_and_gear_and_loses_no_points_or_items()
    {
        // Gives the knight points, master skills and majestic skills, so that the change has
        // something to clear.
        _game.Command("level 3").Command("master 300 5").Command("majestic 5 1200");
        // Spends six points on strength. They must be free again at the end, where all ten are
        // counted.
        OutPacket.Create(PacketCode.ADD_POINTS).AddInt32(6).AddInt32(0).AddInt32(0).AddInt32(0).AddInt32(0).Send();
        // Read before the change, because afterwards the wardrobe holds the elf's outfit.
        var worn = _game.Player.Bags.In(StorageType.Wardrobe);
        AutoAttack.Skill[0] = SkillManager.GetSkillBind(0);
        AutoAttack.Buff[0] = SkillManager.GetSkillBind(0);
        AutoAttack.SaveData();

        var window = _game.UseTicket<UIChangeClass>(Item.ChangeClassTicket());
        _game.Step(0.3);
        // The switch wraps around, so this selects the second class, the elf.
        window.Click("_previous").Click("_next").Click("_next").Click("_confirmButton");
        // The player can move the ticket before accepting the change.
        var place = InventoryManager.Instance.SearchItem(Item.ChangeClassTicket());
        UserManager.StorageItemMove(StorageType.Inventory, place, StorageType.Inventory, place + 7);
        _game.Step(0.3);
        var settings = UIWindow.GetWindow<UIAutoAttack>()!;
        settings.Show();
        _game.Accept();
        _game.Step(0.3);
        settings.Hide();

        // Auto hunt now uses the elf's skill, even though its settings were open during the change.
        Assert.Equal(SkillManager.GetSkillBind(0), AutoAttack.Skill[0]);
        // The knight's entry for a buff is cleared, while the entry for the skill was replaced.
        Assert.Equal(0, AutoAttack.Buff[0]);
        Assert.Equal(0, SkillTreeManager.AddedPoints());
        Assert.Equal(0, SkillTreeMajesticManager.Tree.Slots.Sum(static slot => slot.Level));
        Assert.True(SkillManager.GetSkill(SkillManager.GetSkillBind(0))!.IsLearned);
        _game.Accept();
        _game.Step(0.3);
        Assert.Equal(SkillManager.GetSkillBind(0), _game.Find<UISpellSlot>("UISelectedSkill").GetSkill()?.Id);
        Assert.True(_game.Find<UISpellSlot>("UISelectedSkill").IsOn);
        // The bar is kept before the restart, so the comparison below shows that the realm saved
        // what the client displayed.
        var bar = Enumerable.Range(0, SkillManager.BIND_SLOTS).Select(SkillManager.GetSkillBind).ToList();

        _game.Restart();
        Assert.Equal(bar, Enumerable.Range(0, SkillManager.BIND_SLOTS).Select(SkillManager.GetSkillBind));
        Assert.Equal(CharacterClass.Elf, CharacterManager.ClassData.Id);
        // Level 3 gives ten points, and an elf starts with 22 strength.
        Assert.Equal(10, CharacterManager.Points);
        Assert.Equal(22, CharacterManager.GetStat(CharacterStats.Strength));
        Assert.All(SkillManager.GetSkills().Keys, static id => Assert.Contains(CharacterClass.Elf, SkillInfo.Of((ushort)id).Classes));
        // Compared as sets because the order of the pieces does not matter.
        Assert.Equal(ItemList.Outfit(CharacterClass.Elf, tier: 1).ToHashSet(), _game.Player.Character.Equipment.ToHashSet());
        // The knight's gear was moved into the bags, not destroyed.
        Assert.All(worn, old => Assert.True(_game.Player.Bags.Count(old.Thing.Id) > 0));
        Assert.Equal(0, _game.Player.Bags.Count(Item.ChangeClassTicket()));
    }

    [Fact]
    public void A_full_bag_prevents_a_class_change_and_an_empty_list_disables_it()
    {
        var window = _game.UseTicket<UIChangeClass>(Item.ChangeClassTicket());
        // Give returns false once there is no room, which ends the loop. The knight's worn gear
        // then has nowhere to go, so the realm must refuse the change.
        while (_game.Player.Bags.Give(new Thing(0))) { }
        _game.Step(0.3);
        ClickAndAccept(window, "_confirmButton");
        Assert.Contains("no room", _game.PopUp.Text);
        Assert.Equal(CharacterClass.DarkKnight, CharacterManager.ClassData.Id);
        Assert.Equal(1, _game.Player.Bags.Count(Item.ChangeClassTicket()));

        // Opening the window requests the list again. Without this line the realm's full list
        // could replace the empty one below.
        _game.IgnoredCodes.Add(PacketCode.CHANGE_CLASS_LIST);
        Channels.ChangeClassWindowOpen.Invoke(0);
        _game.Receive(PacketCode.CHANGE_CLASS_LIST, static packet => packet.AddUInt8(0).AddUInt8(0));
        Assert.False(window.Find<Button>("_confirmButton").Interactable);
        Assert.Null(window.Find<CharacterPreview>("_stage").Figure);
    }

    [Fact]
    public void A_rebirth_needs_its_conditions_and_a_repeated_request_does_nothing()
    {
        // A new character does not meet the conditions. The talisman opens the window all the
        // same, but its button stays disabled.
        Assert.False(_game.UseTicket<UIRebirth>(Item.RebornTalisman()).Find<Button>("_acceptButton").Interactable);
        _game.PressKey(Key.Escape);

        _game.Command("level 150").Command("coins 2000000");
        var coins = _game.Player.Purse.Coins;
        ClickAndAccept(_game.UseTicket<UIRebirth>(Item.RebornTalisman()), "_acceptButton");
        // Goes to the realm without the window. The character is at level 1 again by now, so a
        // second rebirth must be refused: the checks below find one reset and one payment of
        // 500,000.
        OutPacket.SendSimple(PacketCode.RESET_REQUEST);
        _game.Step(0.3);

        _game.Restart();
        Assert.Equal(1, CharacterManager.Level);
        Assert.Equal(1, CharacterManager.Resets);
        Assert.Equal(400, CharacterManager.Points);
        Assert.Equal(coins - 500_000, _game.Player.Purse.Coins);
        Assert.Equal(1, _game.Player.Bags.Count(Item.RebornTalisman()));
    }

    [Fact]
    public void Late_answers_do_not_reopen_the_rebirth_window_but_the_talisman_does()
    {
        var window = _game.UseTicket<UIRebirth>(Item.RebornTalisman());
        _game.Step(0.3);
        // From here on, the only answers are those that the test sends itself, so it decides when
        // they arrive.
        _game.IgnoredCodes.Add(PacketCode.RESET_INFORMATION);
        AskTwiceAndClose();
        Answer();
        Answer();
        Assert.False(window.IsShown);

        // Both requests are answered, so a third answer can only be for the talisman.
        Answer();
        // The answer for the talisman has opened the window again. That is needed here, because a
        // closed window would send no requests.
        AskTwiceAndClose();
        // Requests expire after three seconds, so the next answer counts as one for the talisman, too.
        _game.Step(3);
        Answer();
        Assert.True(window.IsShown);

        // The open window sends a request when the coins change, at most once a second.
        void AskTwiceAndClose()
        {
            // Each step is longer than the limit of one second, so both coin changes lead to a
            // request. Escape then closes the window while both are unanswered.
            for (var times = 0; times < 2; times++) _game.Command("coins 5").Step(1.1);
            _game.PressKey(Key.Escape);
            _game.Step(0.3);
        }

        void Answer() => _game.Receive(PacketCode.RESET_INFORMATION, static packet => packet.AddBool(true).AddArray(new byte[20]));
    }
}
