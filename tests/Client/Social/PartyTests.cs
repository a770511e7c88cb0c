using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.Map;
using Talveria.Client.Social;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>The party: what the game knows of it, its frame, and the town's people who come along.</summary>
public sealed class PartyTests : IDisposable
{
    const ushort SMITH = 300, TRAINER = 304;

    readonly TestGame _game = TestGame.InTown(CharacterClass.Elf);

    public void Dispose() => _game.Dispose();

    Sight Frame => _game.Look<UIParty>();
    Person Own => _game.Player.Person!;

    Person Named(string name) => _game.Realm.World.Find(name)!;

    /// <summary>Takes somebody of the town into the party.</summary>
    Person Take(string name)
    {
        _game.Realm.Get<PartyAnswers>().Take(_game.Player, Named(name));
        _game.Step();
        return Named(name);
    }

    void ReceiveList(params (byte Id, uint Index, bool IsLeader)[] members) =>
        _game.Receive(PacketCode.PARTY_UPDATE_INFO, packet => packet.AddList(members, member => packet.AddUInt8(member.Id)
            .AddBool(member.Index == UserManager.Index).AddBool(member.IsLeader).AddBool(true).AddUInt32(member.Index).AddString($"<b>{member.Id}")));

    Sight RowAt(int place) => _game.Look(Frame.Shown<UIPartyMember>()[place]);

    /// <summary>Opens the menu of a row, and returns the names of its lines.</summary>
    string OpenMenu(int place)
    {
        RowAt(place).Click("_buttonArrow");
        return string.Join(' ', _game.Look("ActionMenu").Node.All<ListRow>().Select(static row => row.Name));
    }

    /// <summary>Keeps one of the town's people from doing anything.</summary>
    static void Halt(Person person) => person.Next = double.MaxValue;

    /// <summary>Puts a friend between the camera and somebody else. Returns a place where a press meets both.</summary>
    Vector3 Cover(Being other, Person friend)
    {
        _game.Realm.World.Put(Own, other.Place + new Vector2(2, 0));
        _game.Step(1);
        var place = ViewportManager.FindUnit(other.Index)!.Position;
        var toCamera = Vector3.Normalize((Camera.Main!.Node.Position - place) with { Y = 0 });
        Halt(friend);
        _game.Realm.World.Put(friend, other.Place + 0.6f * new Vector2(toCamera.X, toCamera.Z));
        _game.Step(1);
        place += 0.6f * Vector3.UnitY;
        var first = Picking.Cast(Camera.Main.RayThrough(Camera.Main.ToPicture(place).AsVector2()))?.Collider;
        Assert.Equal(friend.Index, first?.Node.Get<WorldObjectCollider>()?.Owner.ID);
        return place;
    }

    [Fact]
    public void A_click_on_a_member_takes_aim_or_says_that_the_way_is_too_long()
    {
        var friend = Take("Maedra");
        Halt(friend);
        _game.Click(RowAt(0).Node.GetBelow<Pickable>()!);
        Assert.Equal(friend.Index, ViewportManager.Target);
        _game.Realm.World.Put(friend, Own.Place + new Vector2(0, -80));
        _game.Step(1);
        _game.Click(RowAt(0).Node.GetBelow<Pickable>()!);
        Assert.Contains($"{Phrase.WalkCloser}", _game.Look("UIEventMessage").Texts);
    }

    [Fact]
    public void A_friend_who_stands_before_a_merchant_is_in_nobodys_way()
    {
        var friend = Take("Maedra");
        var smith = _game.Realm.World.On(Own.Map).OfType<Creature>().First(static one => one.Id == SMITH);
        _game.Click(Cover(smith, friend));
        Assert.Equal(smith.Index, ViewportManager.Target);
    }

    [Theory]
    [InlineData(SkillDef.HEAL)]
    [InlineData(SkillDef.ENERGY_BALL)]
    public void A_friend_who_stands_before_a_guard_is_healed_and_before_a_foe_is_in_nobodys_way(ushort skill)
    {
        const ushort GUARD = 306;

        var friend = Take("Maedra");
        _game.Command("peace").Warp(TestGame.HUNTING_GROUND, 64, 121);
        _game.Until(() => friend.Map == Own.Map);
        var world = _game.Realm.World;
        Being behind = skill == SkillDef.HEAL ? new Creature(world.NextIndex(), Own.Map, new("", Own.Place, 0, 0), GUARD, WorldObjectType.NPC)
            : new Person(world.NextIndex(), Own.Map, Own.Place, 0, "Tolvar", friend.ClassData, []);
        // The realm hides a free person who also stands on another map, as Tolvar does in the town.
        behind.IsBusy = true;
        AttackManager.IsPVP = true;
        world.Spawn(behind);
        var place = Cover(behind, friend);
        _game.Command($"skill {skill}");
        SkillManager.SelectSkill(skill);
        _game.Click(place, MouseButton.Right);
        _game.Step(0.5);
        var attack = _game.LastSent(PacketCode.ATTACK);
        attack.Skip(sizeof(uint));
        Assert.Equal((skill == SkillDef.HEAL ? friend : behind).Index, attack.GetUInt32());
    }

    [Fact]
    public void A_full_bar_shows_as_full_however_much_gear_adds_to_it()
    {
        Take("Maedra");
        var armor = Spot.Worn(EquipmentType.ARMOR);
        _game.Player.Bags.Change(armor, _game.Player.Bags[armor]! with { Excellent = 0b111111 });
        _game.Step(2);
        Assert.True(Sheet.Most(Own, Sheet.MANA) > Sheet.Mana(Own.Level));
        Assert.Equal(100, PartyManager.FindMember(Own.Index)!.MP);
    }

    [Theory]
    [InlineData(3, true)]
    [InlineData(0.7f, false)]
    public void A_heal_goes_to_the_chosen_friend_unless_the_pointer_is_on_the_healer(float away, bool isForFriend)
    {
        var friend = Take("Maedra");
        _game.Command("peace").Warp(TestGame.HUNTING_GROUND, 64, 121);
        _game.Until(() => friend.Map == Own.Map);
        _game.Command($"skill {SkillDef.HEAL}");
        SkillManager.SelectSkill(SkillDef.HEAL);
        ViewportManager.Target = friend.Index;
        _game.Click(ViewportManager.Me!.Position + new Vector3(-away, 0, away), MouseButton.Right);
        _game.Step(0.5);
        var attack = _game.LastSent(PacketCode.ATTACK);
        attack.Skip(sizeof(uint));
        Assert.Equal(isForFriend ? friend.Index : ViewportManager.NO_TARGET, attack.GetUInt32());
    }

    [Fact]
    public void Somebody_who_is_invited_follows_through_the_gate_fights_along_and_goes_home()
    {
        var friend = _game.Realm.World.Near<Person>(Own, 14)[0];
        var level = friend.Level;
        ViewportManager.Target = friend.Index;
        _game.Click("UITargetFrame/_menuButton");
        _game.Click("ActionMenu/Party");
        Assert.Equal([friend.Name, "Level 1"], Frame.Texts);
        // Somebody without a clear way to the player is brought there, and out of sight for a moment.
        _game.Until(() => ViewportManager.FindUnit(friend.Index) is not null);
        Assert.True(ViewportManager.FindUnit(friend.Index)!.Plate!.IsHPShown);

        var gate = GateManager.Gates[0];
        Channels.TerrainClick.Invoke(WorldManager.GetHeight(gate.X, gate.Y));
        _game.Until(() => Vector2.Distance(Own.Place, new(gate.X, gate.Y)) < 2);
        GateManager.OnClick(gate.Id);
        _game.Accept();
        _game.Until(() => WorldManager.World == 1 && !WorldManager.IsLoading && ViewportManager.FindPlayer(friend.Index) is not null);
        _game.Step(1);
        Assert.Equal(1, PartyManager.FindMember(friend.Index)!.MapId);
        Assert.True(ViewportManager.FindUnit(friend.Index)!.Plate!.IsHPShown);

        _game.Warp(TestGame.HUNTING_GROUND, 68, 130);
        // The monsters attack, and the player never lifts a hand. A friend of the same level would help too late.
        friend.Level = 20;
        _game.Command("level 6");
        var hero = _game.Player.Character;
        var known = hero.Experience;
        _game.Until(() => hero.Experience > known || hero.Level > 6);

        OpenMenu(0);
        _game.Click("ActionMenu/Kick");
        Assert.False(PartyManager.IsParty);
        Assert.False(Frame.IsShown);
        Assert.False(friend.IsBusy);
        Assert.Contains(friend, _game.Realm.World.Townsfolk);
        Assert.Equal(level, friend.Level);
    }

    [Theory]
    [InlineData(2)]
    [InlineData(4)]
    public void No_window_covers_the_party(int count)
    {
        _game.Command($"party {count}").Step(1);
        var full = RowAt(count - 1).Node.Get<UIPartyMember>()!.ScreenBox;
        _game.Open(WindowId.Vendor);
        var rows = Frame.Shown<UIPartyMember>();
        var window = UIWindow.GetWindow(WindowId.Vendor)!;
        Assert.Equal(count, rows.Count);
        Assert.All(rows, row => Assert.True(row.ScreenBox.Bottom <= window.ScreenBox.Top));

        window.Hide();
        _game.Step(0.5);
        Assert.Equal(full, rows[^1].ScreenBox);
    }

    [Fact]
    public void Followers_keep_up_around_corners_and_come_back_after_a_broken_link()
    {
        _game.Command("party 4");
        var friends = _game.Realm.Get<Companions>().Following(_game.Player);
        _game.Until(() => friends.TrueForAll(friend => friend.DistanceTo(Own) < 5));
        var gate = GateManager.Gates[0];
        foreach (var cell in PathFinder.FindPath(Own.Place.X, Own.Place.Y, gate.X, gate.Y)!.ToArray())
        {
            _game.Realm.World.Go(Own, cell);
            _game.Until(() => Own.Target is null);
            Assert.All(friends, friend => Assert.True(friend.DistanceTo(Own) < 9 && friend.Map.IsOpen(friend.Place)));
        }
        _game.Step(4);
        Assert.All(friends, static friend => Assert.Null(friend.Target));

        _game.CutLink();
        Assert.False(PartyManager.IsParty);
        Assert.All(friends, static friend => Assert.True(Companions.IsFree(friend)));

        _game.ComeBack();
        Assert.Equal(5, PartyManager.Members.Count);
    }

    [Fact]
    public void The_party_of_a_customer_who_turns_to_go_does_not_stand_before_the_merchant()
    {
        _game.Command("party 4");
        foreach (ushort npc in (ushort[])[SMITH, TRAINER])
        {
            _game.TalkTo(npc);
            var merchant = _game.Realm.World.Near<Creature>(Own, 3).Find(one => one.Id == npc)!;
            _game.Realm.World.Go(Own, merchant.Place + 3 * Vector2.Normalize(Own.Place - merchant.Place));
            _game.Step(5);
            var friends = _game.Realm.Get<Companions>().Following(_game.Player);
            Assert.All(friends, friend => Assert.True(friend.DistanceTo(merchant) > 2, $"{friend.Name}, {npc}"));
        }
    }

    [Fact]
    public void A_follower_trades_and_goes_on_following()
    {
        var friend = Take("Corrin");
        _game.Until(() => friend.DistanceTo(Own) < 4);
        ViewportManager.Target = friend.Index;
        _game.Click("UITargetFrame/_menuButton");
        _game.Click("ActionMenu/Trade");
        _game.Until(static () => UIWindow.IsWindowOpen(WindowId.Trade));
        UIWindow.GetWindow(WindowId.Trade)!.Hide();
        _game.Step(0.5);
        Assert.Equal(_game.Player, friend.Follows);
        Assert.True(friend.IsBusy);
    }

    [Fact]
    public void A_fallen_follower_gets_up_and_comes_back()
    {
        var friend = Take("Corrin");
        _game.Command("peace").Warp(TestGame.HUNTING_GROUND, 68, 130);
        _game.Realm.World.Kill(friend);
        _game.Until(static () => PartyManager.GetMember(1)!.HP == 0);
        // A follower who has fallen does not come along to town.
        _game.Warp(TestGame.TOWN, 128, 130);
        Assert.Null(ViewportManager.FindPlayer(friend.Index));
        _game.Until(() => PartyManager.GetMember(1)!.HP > 0 && ViewportManager.FindPlayer(friend.Index) is { IsLive: true }, 30);
    }

    [Fact]
    public void Heals_and_blessings_go_both_ways()
    {
        var knight = Take("Corrin");
        var archer = Take("Odrec");
        _game.Command("peace").Command("level 20").Warp(TestGame.HUNTING_GROUND, 68, 130);
        _game.Command("hurt 60");
        Assert.InRange(ViewportManager.Me!.Plate!.HP, 39, 41);
        _game.Until(() => Own.Health >= 70 && Own.HasBuff(Buffs.STURDY), 12);
        // A heal is no blow.
        Assert.Null(AttackManager.LastStriker);

        // With the archer gone, the player has to heal the knight, and does so in an automatic hunt.
        _game.Realm.Get<Companions>().Dismiss(archer);
        Halt(knight);
        _game.Realm.World.Hurt(knight, knight.MaxLife * 7 / 10);
        _game.Until(() => RowAt(0).Find<Bar>("_hpProgressBar").Value < 0.5);
        _game.Click("UIAutoAttackButton");
        _game.Until(() => knight.Health > 50, 6);
    }

    [Fact]
    public void A_skill_for_the_party_reaches_all_who_stand_near()
    {
        var friend = Take("Maedra");
        _game.Command("peace").Warp(TestGame.HUNTING_GROUND, 68, 130);
        _game.Realm.Get<AttackAnswers>().Attack(Own, SkillInfo.Of(SkillDef.GREATER_FORTITUDE), rank: 0, target: null, aim: Own.Place, motion: 0);
        _game.Step(0.2);
        Assert.True(Own.HasBuff(Buffs.FORTITUDE));
        Assert.True(friend.HasBuff(Buffs.FORTITUDE));
    }

    [Fact]
    public void Two_who_are_posted_on_different_sides_fight_each_other()
    {
        var first = Named("Corrin");
        var second = Named("Maedra");
        var map = _game.Realm.World.Map(1);
        _game.Realm.Get<Companions>().Post(first, map, new Vector2(68, 130), 9, being => being == second);
        _game.Realm.Get<Companions>().Post(second, map, new Vector2(70, 130), 9, being => being == first);
        _game.Until(() => first.Health < 100 && second.Health < 100);
    }

    [Fact]
    public void The_weakest_living_member_in_reach_is_healed()
    {
        var first = Take("Corrin");
        var second = Take("Maedra");
        _game.Command("peace").Warp(TestGame.HUNTING_GROUND, 68, 130);
        // A member may live with a bar at 0 percent, but nobody stands in a reach of 0.
        (byte FirstHealth, byte SecondHealth, int Range, Person? Healed)[] cases =
        [
            (40, 40, 6, second), (30, 50, 6, first), (51, 90, 6, null), (45, 0, 6, second), (9, 9, 0, null),
        ];
        foreach (var (firstHealth, secondHealth, range, healed) in cases)
        {
            PartyManager.GetMember(1)!.HP = firstHealth;
            PartyManager.GetMember(2)!.HP = secondHealth;
            Assert.Equal(healed?.Index, PartyManager.FindLowestHPMember(50, range)?.ID);
        }
    }

    [Fact]
    public void News_of_strangers_and_of_unknown_kinds_is_read_past()
    {
        const byte STRANGER = 9, FIRST = 1, SECOND = 2;
        const byte UNKNOWN_KIND = 200;

        ReceiveList((FIRST, 77, true), (SECOND, PartyMember.OFFLINE, false));
        _game.Receive(PacketCode.PARTY_UPDATE, static packet =>
        {
            packet.AddUInt8(STRANGER).AddUInt8(2);
            packet.AddUInt8((byte)PartyProperty.Level).AddInt32(1).AddUInt8((byte)PartyProperty.Class).AddClass(new(1, 0, 0, 1, 0));
            packet.AddUInt8(FIRST).AddUInt8(3);
            packet.AddUInt8(UNKNOWN_KIND).AddUInt8((byte)PartyProperty.HP).AddUInt8(150).AddUInt8((byte)PartyProperty.Level).AddInt32(300);
        });
        _game.Receive(PacketCode.PARTY_POSITION, static packet =>
        {
            packet.AddUInt8(STRANGER).AddUInt16(0).AddFloat(0).AddFloat(0);
            packet.AddUInt8(FIRST).AddUInt16(2).AddFloat(3).AddFloat(4);
        });
        _game.Receive(PacketCode.PARTY_ONQUEST, static packet =>
        {
            foreach (var id in (byte[])[STRANGER, FIRST, SECOND]) packet.AddUInt8(id).AddBool(true);
        });
        var member = PartyManager.GetMember(FIRST)!;
        Assert.Equal(150, member.HP);
        Assert.Equal(300, member.Level);
        Assert.Equal(2, member.MapId);
        Assert.Equal(3, member.X);
        Assert.Equal(4, member.Y);
        Assert.True(member.OnQuest);
        Assert.Equal(["<b>1", "Level 300", "<b>2", "Offline"], Frame.Texts);
        Assert.True(RowAt(0).Find<Glyph>("_questImage").Visible);
        Assert.False(RowAt(1).Find<Glyph>("_questImage").Visible);
    }

    [Theory]
    [InlineData(true, "Summon Leave", "Leadership Move Kick")]
    [InlineData(false, "Leave", "Move")]
    public void The_menu_offers_what_the_rank_allows_and_goes_with_the_list(bool leads, string own, string other)
    {
        ReceiveList((0, UserManager.Index, leads), (1, 77, !leads));
        Assert.Equal(own, OpenMenu(0));
        _game.Strike(Key.Escape);
        Assert.Equal(other, OpenMenu(1));
        ReceiveList((0, UserManager.Index, leads), (1, 78, !leads));
        Assert.False(Overlay.IsOpen);
    }

    [Fact]
    public void The_arrow_of_another_row_opens_its_menu_at_once()
    {
        ReceiveList((0, UserManager.Index, true), (1, 77, false));
        OpenMenu(1);
        _game.Step(0.5);
        _game.Click(RowAt(0).Find<Button>("_buttonArrow").ScreenMiddle);
        Assert.NotNull(_game.Find<ListRow>("ActionMenu/Summon"));
        _game.Step(0.5);
        _game.Click(RowAt(0).Find<Button>("_buttonArrow").ScreenMiddle);
        Assert.False(Overlay.IsOpen);
    }

    [Fact]
    public void Leadership_is_handed_over_and_travelling_has_to_rest()
    {
        _game.Command("party 2");
        OpenMenu(1);
        _game.Click("ActionMenu/Leadership");
        Assert.False(PartyManager.IsLeader());
        Assert.True(PartyManager.GetMember(2)!.IsLeader);

        _game.CutLink();
        _game.ComeBack();
        Assert.False(PartyManager.IsLeader());
        Assert.True(PartyManager.GetMember(2)!.IsLeader);

        OpenMenu(0);
        _game.Click("ActionMenu/Move");
        _game.Until(() => _game.Player.Person is not null && !WorldManager.IsLoading);
        _game.Step(1);
        OpenMenu(0);
        _game.Click("ActionMenu/Move");
        Assert.Equal("You can do this again in 1 minute.", _game.PopUp.Text);
    }

    [Theory]
    [InlineData(PacketCode.PARTY_REQUEST, 6, null)]
    [InlineData(PacketCode.PARTY_REQUEST, 11, "")]
    [InlineData(PacketCode.PARTY_REQUEST, 15, "The members of a party may be at most 3.700 levels apart.")]
    [InlineData(PacketCode.PARTY_SUMMON, 7, "You can do this again in 1 hour 1 minute.")]
    public void A_refusal_is_told_under_the_title_of_the_party(ushort code, byte result, string? text)
    {
        // A result without a text opens no box, and one with an empty text an empty box.
        _game.PopUps.Clear();
        _game.Receive(code, packet => packet.AddUInt8(result).AddInt32(3700));
        Assert.Equal(text is null ? [] : [("Party", text)], _game.PopUps.Select(static box => ($"{box.Title}", $"{box.Content}")));
    }

    [Fact]
    public void Enter_accepts_no_invitation_neither_when_it_sends_a_line_nor_when_it_would_begin_the_next()
    {
        _game.Strike(Key.Enter);
        Game.Input.Type("ahoy");
        _game.Receive(PacketCode.PARTY_ANSWER, static packet => packet.AddUInt8(0).AddUInt32(7).AddString("Pell").AddInt32(20));
        _game.Step(0.5);
        _game.Sent.Clear();
        _game.Strike(Key.Enter);
        _game.Strike(Key.Enter);
        Assert.Equal(PacketCode.TALK, Assert.Single(_game.Sent, static packet => packet.Code is PacketCode.TALK or PacketCode.PARTY_ANSWER).Code);
        Assert.Equal("Pell invites you to a party.", _game.PopUp.Text);
    }

    [Fact]
    public void An_invitation_ends_in_silence_or_in_a_party_that_the_other_leads()
    {
        _game.Command("invite").Step(21);
        Assert.False(UIPopUpManager.IsActiveInstance());
        Assert.Equal(0, _game.CountSent(PacketCode.PARTY_ANSWER));

        _game.Command("invite").Accept();
        Assert.True(PartyManager.IsParty);
        Assert.False(PartyManager.IsAllowedToInvite());
    }
}
