using System.Numerics;
using Talveria.Client.Character;
using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>A player keeps tovras.</summary>
public sealed class TovraTests : IDisposable
{
    const ushort BURRLING = 6706, JELLYLING = 6707, PUP = 6740, SCALE = 8711, WISP = 8722;
    /// <summary>The slot of the fighter that is out, and the first slot of those that wait.</summary>
    const int FIGHTER = 0, STORED = 3;
    const byte EXPERIENCE_BONUS = 3;

    readonly TestGame _game = TestGame.InTown();
    readonly TovraManager _tovras = TovraManager.Instance;

    public void Dispose() => _game.Dispose();

    UIItemSlot Slot(int place) => _game.Slot(StorageType.Tovra, place);

    /// <summary>Gives the player things, and opens the page of the tovras.</summary>
    void Own(params Thing[] things)
    {
        Assert.True(_game.Player.Bags.Give(things));
        UICharacter.Open(CharacterTab.Tovras);
        _game.Step(0.5);
    }

    Sight Card(int place)
    {
        _game.Click(Slot(place));
        _game.Step(0.5);
        return _game.Look<UITovraInfo>();
    }

    /// <summary>Presses a button of the card, and accepts the question.</summary>
    void Do(Sight card, string button)
    {
        card.Click(button);
        _game.Accept();
        _game.Step(0.5);
    }

    [Fact]
    public void The_gains_of_a_tovra_that_is_out_stand_among_the_details_at_once()
    {
        const int OWN_GIFT = 4, BONUS = 10;

        var before = Might.Learning(_game.Player);
        Own(new Thing(JELLYLING) { Level = 2, TovraSpecialAttribute = (EXPERIENCE_BONUS, BONUS), TovraBonus = 90 });
        Card(STORED).Click("_equip");
        // The bonus of 90 seconds ends in the second minute.
        foreach (var gain in (int[])[OWN_GIFT + BONUS, OWN_GIFT + BONUS, OWN_GIFT])
        {
            UICharacter.Open(CharacterTab.Details);
            Assert.Contains($"{before + gain} %", _game.Step(0.5).Look<UICharacter>().Texts);
            _game.Command("deed minute 0 1");
        }
    }

    [Fact]
    public void A_tovra_is_called_out_raised_evolved_and_repaired_at_its_price_and_kept()
    {
        Own(new(BURRLING) { Level = 4, Durability = (155, 255) }, new(SCALE, 6), new(WISP, 3));
        Card(STORED).Click("_equip");
        _game.Step(0.5);
        Assert.Equal(BURRLING, ViewportManager.Me!.TovraEquipment?.Id);

        var card = Card(FIGHTER);
        var coins = _game.Player.Purse.Coins;
        foreach (var button in new[] { "_upgrade", "_evolve", "_repair" }) Do(card, button);
        Assert.False(card.Find<Button>("_repair").IsUsable);
        Assert.Equal(1, _game.Player.Bags.Count(SCALE));
        Assert.Equal(0, _game.Player.Bags.Count(WISP));
        Assert.Equal(coins - 400, _game.Player.Purse.Coins);

        card.Click("_upgrade");
        Assert.Equal("You lack what it needs to grow.", _game.TryAllTheSame());

        _game.Restart();
        _game.Step(0.5);
        var kept = _tovras.GetItem(FIGHTER)!;
        Assert.Equal(PUP, kept.Id);
        Assert.Equal(5, (int)kept.Level);
        Assert.Equal(255, (int)kept.Durability);
        Assert.Equal(PUP, ViewportManager.Me!.TovraEquipment?.Id);
    }

    [Fact]
    public void Only_a_tovra_that_is_out_is_counted_as_worn_out_and_repaired_by_the_hunt()
    {
        var tired = new Thing(BURRLING) { Durability = (100, 255) };
        _game.Player.Bags.Change(new(StorageType.Tovra, FIGHTER), tired);
        _game.Player.Bags.Give(tired);
        _game.Step();
        var sign = _game.Look<UIDurabilityState>();
        Assert.Equal(1, sign.Find<HudButton>("_button").Count);

        foreach (var percent in new[] { 30, 50, 50 }) _tovras.AutoRepair(percent);
        _game.Step(0.1);
        // The slot, and the mark that the player has not asked for it.
        Assert.Equal("00-01", Assert.Single(_game.AllSent(PacketCode.PET_REPAIR)).ToLog());
        Assert.False(sign.IsShown);
        Assert.Equal(100, (int)_tovras.GetItem(STORED)!.Durability);
    }

    [Fact]
    public void A_place_opens_with_its_type_and_takes_no_other()
    {
        Own(new Thing(JELLYLING));
        // The last place is for plain tovras, and always open.
        Assert.Equal([false, true, true], Enumerable.Range(0, TovraManager.TYPES).Select(place => Slot(place).IsUsable));
        _game.Drag(Slot(STORED), Slot(2));
        _game.Step(0.3);
        Assert.Equal(JELLYLING, _tovras.GetItemID(STORED));

        foreach (var (from, to) in new[] { (STORED, 1), (1, STORED) })
        {
            _game.RightClick(Slot(from));
            _game.Step(0.3);
            Assert.Equal(JELLYLING, Slot(to).GetItem()?.Id);
        }
        Assert.Null(ViewportManager.Me!.TovraEquipment);
    }

    [Fact]
    public void A_tovra_that_finds_no_room_to_go_back_says_so()
    {
        _game.Player.Bags.Change(new(StorageType.Tovra, FIGHTER), new(BURRLING));
        while (_game.Player.Bags.Give(new Thing(JELLYLING))) { }
        UICharacter.Open(CharacterTab.Tovras);
        _game.Step(0.5);
        _game.RightClick(Slot(FIGHTER));
        Assert.Contains("There is no room for that.", _game.Step(0.2).Look("UIEventMessage").Texts);
    }

    [Fact]
    public void The_question_about_a_tovra_goes_when_another_is_shown()
    {
        Own(new(BURRLING), new(JELLYLING));
        Card(STORED).Click("_destroy");
        Assert.Single(TestGame.Boxes);
        Channels.ItemInfo(StorageType.Tovra).Invoke(Slot(STORED + 1));
        _game.Step(0.3);
        Assert.Empty(TestGame.Boxes);
    }

    [Fact]
    public void Every_answer_frees_the_slot_and_a_refusal_says_why()
    {
        ushort[] care = [PacketCode.PET_REPAIR, PacketCode.PET_UPGRADE, PacketCode.PET_EVOLVE];
        ushort[] destroy = [PacketCode.PET_DESTROY];
        ushort[] all = [.. care, .. destroy];
        (ushort[] Codes, byte Result, string? Words)[] answers =
        [
            (all, 0, null), (all, 1, Phrase.NotNow), (all, 2, "busy"), (all, 3, "is locked"), (all, 4, "here"), (all, 8, null),
            (care, 5, "no tovra"), (care, 6, "This tovra"), (care, 7, "You "), (destroy, 5, MyUtil.SecToString(3600, seconds: true)), (destroy, 6, null),
        ];
        Own(new Thing(BURRLING));
        foreach (var (codes, result, words) in answers)
            foreach (var code in codes)
            {
                var before = _game.PopUps.Count;
                _tovras.SetBusy(STORED, true);
                _game.Receive(code, packet => packet.AddUInt8(result).AddUInt8(STORED).AddInt64(3600));
                _game.Step(0.3);
                Assert.False(_tovras.IsBusy(STORED));
                Assert.Equal(words is null ? before : before + 1, _game.PopUps.Count);
                if (words is null) continue;
                Assert.Contains(words, _game.PopUp.Text);
                _game.Accept();
            }
    }

    [Fact]
    public void A_repair_that_the_hunt_cannot_pay_passes_without_a_word()
    {
        _game.Player.Bags.Change(new(StorageType.Tovra, FIGHTER), new(BURRLING) { Durability = (1, 255) });
        Assert.True(_game.Player.Bags.Take(Thing.Coins(_game.Player.Purse.Coins)));
        _game.Step(0.3);
        _tovras.AutoRepair(50);
        Assert.True(_tovras.IsBusy(FIGHTER));
        _game.Step(0.3);
        Assert.False(_tovras.IsBusy(FIGHTER));
        Assert.Empty(_game.PopUps);
    }

    [Fact]
    public void A_bonus_runs_out_on_the_open_page()
    {
        _game.Player.Bags.Change(new(StorageType.Tovra, FIGHTER), new(BURRLING) { TovraSpecialAttribute = (EXPERIENCE_BONUS, 10), TovraBonus = 4 });
        Own(new Thing(SCALE));
        Assert.Contains(_game.Look<UITovra>().Texts, static text => text.Contains("Bonus ends"));
        _game.Step(6);
        Assert.DoesNotContain(_game.Look<UITovra>().Texts, static text => text.Contains("Bonus ends"));
    }

    [Fact]
    public void A_tovra_of_somebody_else_has_no_actions()
    {
        Own(new Thing(BURRLING));
        Channels.ItemInfo(StorageType.Tovra).Invoke(new(new Item(BURRLING)) { SlotGroup = StorageType.Tovra, Id = STORED });
        _game.Step(0.5);
        Assert.True(UIWindow.IsWindowOpen(WindowId.TovraInfo));
        Assert.False(_game.Look<UITovraInfo>().Find<Button>("_destroy").IsOn);
    }

    [Fact]
    public void The_fighter_shoots_at_the_monster_that_its_owner_strikes()
    {
        // The damage that a young burrling gives.
        const int GIFT = 6;

        _game.Player.Bags.Change(new(StorageType.Tovra, FIGHTER), new(BURRLING));
        _game.Warp(TestGame.HUNTING_GROUND, 64, 121);
        var person = _game.Player.Person!;
        var monster = _game.Realm.World.Spawn(0, person.Map, person.Place + new Vector2(3, 0), level: 20);
        _game.Step(0.5);
        _game.Realm.Get<Blows>().Strike(person, monster);
        var life = monster.Life;
        _game.Until(() => Game.Root.All<Projectile>().Exists(static missile => missile.IsOn), 1);
        _game.Step(1);
        Assert.Equal(life - GIFT, monster.Life);
    }
}
