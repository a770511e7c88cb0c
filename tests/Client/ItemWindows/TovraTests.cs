/*
 * Checks tovras from the character page and the info window down to saving, auto hunt and combat.
 * Slots below STORED hold active tovras, one for each type, and the slots from STORED on hold
 * inactive ones. Tests either give items and click through the page, or place a tovra straight
 * into the active slot to skip that. Client state is read through TovraManager, while bags, coins
 * and monsters are read from the simulated server, so a step is needed before one side sees what
 * the other did.
 */
using System.Numerics;
using Talveria.Client.Character;
using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

public sealed class TovraTests : IDisposable
{
    const ushort BURRLING = 6706, JELLYLING = 6707, PUP = 6740, SCALE = 8711, WISP = 8722;
    /// <summary>The slot of the active fighter, and the first slot for inactive tovras.</summary>
    const int FIGHTER = 0, STORED = 3;

    /// <summary>
    /// First half of the TovraSpecialAttribute pair. The second half is the size of the bonus in
    /// percent.
    /// </summary>
    const byte EXPERIENCE_BONUS = 3;

    readonly TestGame _game = TestGame.InTown();
    /// <summary>
    /// Field initializers run from top to bottom, so the game is in town before the manager is
    /// fetched. The same reference is used again after a restart.
    /// </summary>
    readonly TovraManager _tovras = TovraManager.Instance;

    public void Dispose() => _game.Dispose();

    UIItemSlot Slot(int slot) => _game.Slot(StorageType.Tovra, slot);

    /// <summary>Gives the player items and opens the tovra page.</summary>
    void GiveAndOpen(params Thing[] things)
    {
        // The check stops the test at once if the bags cannot take the items, instead of at a
        // later click on an empty slot.
        Assert.True(_game.Player.Bags.Give(things));
        UICharacter.Open(CharacterTab.Tovras);
        _game.Step(0.5);
    }

    /// <summary>
    /// Works for active and inactive slots alike. The step gives the window time to open before a
    /// caller clicks in it.
    /// </summary>
    Locator OpenInfo(int slot)
    {
        _game.Click(Slot(slot));
        _game.Step(0.5);
        return _game.Locate<UITovraInfo>();
    }

    /// <summary>Clicks a button in the info window and accepts the confirmation.</summary>
    void ClickAndAccept(Locator info, string button)
    {
        info.Click(button);
        _game.Accept();
        _game.Step(0.5);
    }

    [Fact]
    public void The_bonuses_of_an_active_tovra_show_in_the_details_until_they_end()
    {
        const int PERMANENT_BONUS = 4, TIMED_BONUS = 10;

        // Read before the tovra is active, so the expected texts hold whatever bonus the player
        // already has.
        var before = CombatFormulas.ExperiencePercent(_game.Player);
        GiveAndOpen(new Thing(JELLYLING) { Level = 2, TovraSpecialAttribute = (EXPERIENCE_BONUS, TIMED_BONUS), TovraBonus = 90 });
        OpenInfo(STORED).Click("_equip");
        // The timed bonus lasts 90 seconds, so it ends in the second minute.
        foreach (var bonus in (int[])[PERMANENT_BONUS + TIMED_BONUS, PERMANENT_BONUS + TIMED_BONUS, PERMANENT_BONUS])
        {
            UICharacter.Open(CharacterTab.Details);
            Assert.Contains($"{before + bonus} %", _game.Step(0.5).Locate<UICharacter>().Texts);
            // The minute passes after the check, so the three passes see 90, 30 and 0 seconds
            // left: 14, 14 and 4 percent above the start.
            _game.Command("deed minute 0 1");
        }
    }

    [Fact]
    public void A_tovra_can_be_activated_upgraded_evolved_and_repaired_and_is_saved()
    {
        GiveAndOpen(new(BURRLING) { Level = 4, Durability = (155, 255) }, new(SCALE, 6), new(WISP, 3));
        OpenInfo(STORED).Click("_equip");
        _game.Step(0.5);
        Assert.Equal(BURRLING, ViewportManager.Me!.TovraEquipment?.Id);

        // The window is opened once and used for all three buttons, so it has to follow the tovra
        // when evolving changes its id.
        var info = OpenInfo(FIGHTER);
        var coins = _game.Player.Purse.Coins;
        foreach (var button in new[] { "_upgrade", "_evolve", "_repair" }) ClickAndAccept(info, button);
        Assert.False(info.Find<Button>("_repair").IsUsable);
        // Together the three actions use 5 of the 6 scales, all 3 wisps and 400 coins. The one
        // scale left is too little for the next upgrade.
        Assert.Equal(1, _game.Player.Bags.Count(SCALE));
        Assert.Equal(0, _game.Player.Bags.Count(WISP));
        Assert.Equal(coins - 400, _game.Player.Purse.Coins);

        info.Click("_upgrade");
        Assert.Equal("You lack what it needs to grow.", _game.AcceptDespiteWarning());

        // After the restart, the state can only come from what was saved: the evolved id, level 5
        // instead of 4, and full durability.
        _game.Restart();
        _game.Step(0.5);
        var kept = _tovras.GetItem(FIGHTER)!;
        Assert.Equal(PUP, kept.Id);
        Assert.Equal(5, (int)kept.Level);
        Assert.Equal(255, (int)kept.Durability);
        Assert.Equal(PUP, ViewportManager.Me!.TovraEquipment?.Id);
    }

    [Fact]
    public void Only_active_tovras_count_as_damaged_and_are_repaired_by_auto_hunt()
    {
        var tired = new Thing(BURRLING) { Durability = (100, 255) };
        // Puts one damaged tovra into the active slot, while the Give below fills the first
        // inactive slot with an equally damaged one.
        _game.Player.Bags.Replace(new(StorageType.Tovra, FIGHTER), tired);
        _game.Player.Bags.Give(tired);
        _game.Step();
        var indicator = _game.Locate<UIDurabilityState>();
        // Two tovras have 100 of 255, but only the active one counts.
        Assert.Equal(1, indicator.Find<HudButton>("_button").Count);

        // 100 of 255 is about 39 percent. The limit of 30 is not reached, the first 50 sends a
        // repair, and the second 50 sends nothing because that repair is still pending.
        foreach (var percent in new[] { 30, 50, 50 }) _tovras.AutoRepair(percent);
        _game.Step(0.1);
        // The slot, and 01 for an automatic repair.
        Assert.Equal("00-01", Assert.Single(_game.AllSent(PacketCode.PET_REPAIR)).ToLog());
        Assert.False(indicator.IsShown);
        Assert.Equal(100, (int)_tovras.GetItem(STORED)!.Durability);
    }

    [Fact]
    public void A_slot_opens_once_the_player_has_a_tovra_of_its_type_and_takes_no_other_type()
    {
        GiveAndOpen(new Thing(JELLYLING));
        // The last slot is for plain tovras and always open.
        Assert.Equal([false, true, true], Enumerable.Range(0, TovraManager.TYPES).Select(slot => Slot(slot).IsUsable));
        // An open slot is not enough: the type must match too, so the jellyling stays where it
        // was.
        _game.Drag(Slot(STORED), Slot(2));
        _game.Step(0.3);
        Assert.Equal(JELLYLING, _tovras.GetItemID(STORED));

        // A right click moves a tovra to the active slot of its type, and another one moves it
        // back to the storage.
        foreach (var (from, to) in new[] { (STORED, 1), (1, STORED) })
        {
            _game.RightClick(Slot(from));
            _game.Step(0.3);
            Assert.Equal(JELLYLING, Slot(to).GetItem()?.Id);
        }
        Assert.Null(ViewportManager.Me!.TovraEquipment);
    }

    [Fact]
    public void A_message_explains_why_a_tovra_cannot_be_deactivated_if_the_storage_is_full()
    {
        // Placed directly into the active slot, so filling the storage afterwards cannot affect
        // it.
        _game.Player.Bags.Replace(new(StorageType.Tovra, FIGHTER), new(BURRLING));
        // The condition does the work: it gives one jellyling after another until no room is left.
        while (_game.Player.Bags.Give(new Thing(JELLYLING))) { }
        UICharacter.Open(CharacterTab.Tovras);
        _game.Step(0.5);
        _game.RightClick(Slot(FIGHTER));
        Assert.Contains("There is no room for that.", _game.Step(0.2).Locate("UIEventMessage").Texts);
    }

    [Fact]
    public void Showing_another_tovra_closes_the_confirmation_about_the_first()
    {
        GiveAndOpen(new(BURRLING), new(JELLYLING));
        OpenInfo(STORED).Click("_destroy");
        Assert.Single(TestGame.OpenPopUps);
        // The info window switches to the second tovra. A confirmation left open would still be
        // about the first one, which is no longer on show.
        Channels.ItemInfo(StorageType.Tovra).Invoke(Slot(STORED + 1));
        _game.Step(0.3);
        Assert.Empty(TestGame.OpenPopUps);
    }

    [Fact]
    public void Every_answer_unlocks_the_slot_and_refusals_show_the_reason()
    {
        // Results 0 to 4 and 8 are handled alike for the four codes, but 5 and 6 differ between
        // care and destruction, hence the groups. A null text means that the slot is unlocked
        // without a message. The table expands to 35 answers: 6 times 4, 3 times 3, and 2.
        ushort[] care = [PacketCode.PET_REPAIR, PacketCode.PET_UPGRADE, PacketCode.PET_EVOLVE];
        ushort[] destroy = [PacketCode.PET_DESTROY];
        ushort[] all = [.. care, .. destroy];
        (ushort[] Codes, byte Result, string? Text)[] answers =
        [
            (all, 0, null), (all, 1, Phrase.NotNow), (all, 2, "busy"), (all, 3, "is locked"), (all, 4, "here"), (all, 8, null),
            (care, 5, "no tovra"), (care, 6, "This tovra"), (care, 7, "You "), (destroy, 5, MyUtil.SecToString(3600, seconds: true)), (destroy, 6, null),
        ];
        GiveAndOpen(new Thing(BURRLING));
        foreach (var (codes, result, text) in answers)
            foreach (var code in codes)
            {
                var before = _game.PopUps.Count;
                // Locks the slot by hand as a pending request would, so an answer can be tested
                // without sending its request.
                _tovras.SetBusy(STORED, true);
                // The packet holds the result, the slot and a number of seconds. The seconds
                // matter for result 5 of a destruction, whose text must contain the formatted
                // 3600.
                _game.Receive(code, packet => packet.AddUInt8(result).AddUInt8(STORED).AddInt64(3600));
                _game.Step(0.3);
                Assert.False(_tovras.IsBusy(STORED));
                Assert.Equal(text is null ? before : before + 1, _game.PopUps.Count);
                if (text is null) continue;
                Assert.Contains(text, _game.PopUp.Text);
                _game.Accept();
            }
    }

    [Fact]
    public void Auto_hunt_shows_no_message_if_the_player_cannot_pay_for_a_repair()
    {
        _game.Player.Bags.Replace(new(StorageType.Tovra, FIGHTER), new(BURRLING) { Durability = (1, 255) });
        // Takes the whole purse, so the server has to refuse the repair.
        Assert.True(_game.Player.Bags.Take(Thing.Coins(_game.Player.Purse.Coins)));
        _game.Step(0.3);
        _tovras.AutoRepair(50);
        // A busy slot proves that the request was really sent. Without this check, the missing
        // message would prove nothing.
        Assert.True(_tovras.IsBusy(FIGHTER));
        _game.Step(0.3);
        Assert.False(_tovras.IsBusy(FIGHTER));
        Assert.Empty(_game.PopUps);
    }

    [Fact]
    public void An_ended_bonus_disappears_from_the_open_page()
    {
        _game.Player.Bags.Replace(new(StorageType.Tovra, FIGHTER), new(BURRLING) { TovraSpecialAttribute = (EXPERIENCE_BONUS, 10), TovraBonus = 4 });
        GiveAndOpen(new Thing(SCALE));
        Assert.Contains(_game.Locate<UITovra>().Texts, static text => text.Contains("Bonus ends"));
        // The bonus lasts 4 seconds, so 6 are enough to end it. The page stays open and must
        // update itself.
        _game.Step(6);
        Assert.DoesNotContain(_game.Locate<UITovra>().Texts, static text => text.Contains("Bonus ends"));
    }

    [Fact]
    public void Another_players_tovra_has_no_actions()
    {
        GiveAndOpen(new Thing(BURRLING));
        var othersTovra = new Item(BURRLING);
        // Group, slot number and id match the player's own tovra. Only the item object differs, so
        // the window must compare that to tell the owners apart.
        Channels.ItemInfo(StorageType.Tovra).Invoke(new(othersTovra) { SlotGroup = StorageType.Tovra, Id = STORED });
        _game.Step(0.5);
        Assert.True(UIWindow.IsWindowOpen(WindowId.TovraInfo));
        Assert.False(_game.Locate<UITovraInfo>().Find<Button>("_destroy").IsOn);
    }

    [Fact]
    public void The_fighter_shoots_at_the_monster_that_its_owner_attacks()
    {
        // The damage of a burrling without levels.
        const int DAMAGE = 6;

        _game.Player.Bags.Replace(new(StorageType.Tovra, FIGHTER), new(BURRLING));
        _game.Warp(TestGame.HUNTING_GROUND, 64, 121);
        var person = _game.Player.Person!;
        // Three units away from the player, to give the fighter a target that it has to shoot at.
        var monster = _game.Realm.World.Spawn(0, person.Map, person.Place + new Vector2(3, 0), level: 20);
        _game.Step(0.5);
        _game.Realm.Get<AttackResolver>().Attack(person, monster);
        // Read after the owner's attack, so the difference below is the damage of the tovra alone.
        var life = monster.Life;
        _game.WaitUntil(() => Game.Root.All<Projectile>().Exists(static missile => missile.IsOn), 1);
        // Leaves the missile time to land. The exact difference also means that just one shot has
        // hit by then.
        _game.Step(1);
        Assert.Equal(life - DAMAGE, monster.Life);
    }
}
