/*
 * Runs a game in town whose realm is part of the test, and checks the party from both ends: what
 * the realm's followers do, and what the party frame, its menus and the targeting show. Most tests
 * add simulated players with AddToParty or the party command, let game time pass with Step or
 * WaitUntil, and then compare the realm's persons with PartyManager and ViewportManager. Others
 * use ReceiveList to feed made-up packets to the client, whose members then have no person in the
 * realm. Positions are set in the realm, so the client sees them after a step.
 */
using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.Map;
using Talveria.Client.Social;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>The party's members, its frame, and simulated players as followers.</summary>
public sealed class PartyTests : IDisposable
{
    /// <summary>
    /// Ids of creatures in town, used to look them up in the realm and to talk to them.
    /// </summary>
    const ushort SMITH = 300, TRAINER = 304;

    readonly TestGame _game = TestGame.InTown(CharacterClass.Elf);

    public void Dispose() => _game.Dispose();

    Locator Frame => _game.Locate<UIParty>();
    Person Me => _game.Player.Person!;

    /// <summary>
    /// The name has to exist in the realm, since the result is used without a check for null.
    /// </summary>
    Person Find(string name) => _game.Realm.World.Find(name)!;

    /// <summary>Adds a simulated player to the party.</summary>
    Person AddToParty(string name)
    {
        // Skips the invitation and its answer. The step then brings the new member list to the
        // client, so the frame is up to date when this returns.
        _game.Realm.Get<PartyAnswers>().AddMember(_game.Player, Find(name));
        _game.Step();
        return Find(name);
    }

    /// <summary>
    /// Writes for each member the id, whether it is the own player, whether it leads, a flag that
    /// is true here, the index and the name. The names contain a tag, so that a frame that
    /// interpreted it instead of showing it would fail the comparison of its texts.
    /// </summary>
    void ReceiveList(params (byte Id, uint Index, bool IsLeader)[] members) =>
        _game.Receive(PacketCode.PARTY_UPDATE_INFO, packet => packet.AddList(members, member => packet.AddUInt8(member.Id)
            .AddBool(member.Index == UserManager.Index).AddBool(member.IsLeader).AddBool(true).AddUInt32(member.Index).AddString($"<b>{member.Id}")));

    /// <summary>
    /// Counts the visible rows from 0. This is not the id of the member: after the command for a
    /// party of 2, row 1 belongs to member 2.
    /// </summary>
    Locator RowAt(int place) => _game.Locate(Frame.Shown<UIPartyMember>()[place]);

    /// <summary>Opens the menu of a row, and returns the names of its entries.</summary>
    string OpenMenu(int place)
    {
        // The result keeps the order of the entries, for example "Leadership Move Kick", so a
        // comparison also checks their order.
        RowAt(place).Click("_buttonArrow");
        return string.Join(' ', _game.Locate("ActionMenu").Node.All<ListRow>().Select(static row => row.Name));
    }

    /// <summary>The target of the last attack or heal.</summary>
    uint LastSentTarget()
    {
        // A heal is sent with the same code as an attack, so one reader serves both.
        var attack = _game.LastSent(PacketCode.ATTACK);
        // Skips the attacker.
        attack.Skip(sizeof(uint));
        return attack.GetUInt32();
    }

    /// <summary>Stops a simulated player from acting.</summary>
    static void Freeze(Person person) => person.NextActionTime = double.MaxValue;

    /// <summary>Moves a friend between the camera and another being. Returns a point where a click hits both.</summary>
    Vector3 PutInFront(Being other, Person friend)
    {
        // The player has to be near the other being and the camera has to have settled before its
        // position is used below.
        _game.Realm.World.Teleport(Me, other.Place + new Vector2(2, 0));
        _game.Step(1);
        var place = ViewportManager.FindUnit(other.Index)!.Position;
        // The direction from the being to the camera, with the height removed so that the friend
        // is moved along the ground. The length is brought to 1 so that the factor below is the
        // real distance.
        var toCamera = Vector3.Normalize((Camera.Main!.Node.Position - place) with { Y = 0 });
        // Frozen before the move, because a follower that can act would walk out of the line
        // again.
        Freeze(friend);
        // The realm's second coordinate is the scene's Z. With the being at (10, 10) and the
        // camera towards (0, -1), the friend stands at (10, 9.4).
        _game.Realm.World.Teleport(friend, other.Place + 0.6f * new Vector2(toCamera.X, toCamera.Z));
        _game.Step(1);
        // Raises the point from the ground to the height of the bodies, so that the ray meets
        // them.
        place += 0.6f * Vector3.UnitY;
        var first = Picking.Raycast(Camera.Main.RayThrough(Camera.Main.WorldToPixels(place).AsVector2()))?.Collider;
        // Checks the setup itself. If the friend were not the first hit, the tests that click here
        // would pass without anyone in the way.
        Assert.Equal(friend.Index, first?.Node.Get<WorldObjectCollider>()?.Owner.ID);
        return place;
    }

    [Fact]
    public void A_click_on_a_member_targets_them_or_says_that_they_are_too_far_away()
    {
        var friend = AddToParty("Maedra");
        Freeze(friend);
        _game.Click(RowAt(0).Node.GetBelow<Pickable>()!);
        Assert.Equal(friend.Index, ViewportManager.Target);
        // Same map, but 80 away, which is too far for the friend to be targeted.
        _game.Realm.World.Teleport(friend, Me.Place + new Vector2(0, -80));
        _game.Step(1);
        _game.Click(RowAt(0).Node.GetBelow<Pickable>()!);
        Assert.Contains($"{Phrase.WalkCloser}", _game.Locate("UIEventMessage").Texts);
    }

    [Fact]
    public void A_friend_in_front_of_a_merchant_does_not_block_clicks()
    {
        var friend = AddToParty("Maedra");
        var smith = _game.Realm.World.On(Me.Map).OfType<Creature>().First(static one => one.Id == SMITH);
        _game.Click(PutInFront(smith, friend));
        Assert.Equal(smith.Index, ViewportManager.Target);
    }

    /// <summary>
    /// Both cases make the same click on the same point, so the chosen skill alone decides whether
    /// the friend or the enemy behind is hit.
    /// </summary>
    [Theory]
    [InlineData(SkillDef.HEAL)]
    [InlineData(SkillDef.ENERGY_BALL)]
    public void A_heal_hits_the_friend_in_front_and_an_attack_the_enemy_behind(ushort skill)
    {
        var friend = AddToParty("Maedra");
        _game.Command("peace").Warp(TestGame.HUNTING_GROUND, 64, 121);
        // The friend arrives after the player, and PutInFront needs both on the same map.
        _game.WaitUntil(() => friend.Map == Me.Map);
        var world = _game.Realm.World;
        // Otherwise the realm would hide this Tolvar, because there is another one in town.
        var enemy = new Person(world.NextIndex(), Me.Map, Me.Place, 0, "Tolvar", friend.ClassData, []) { IsControlled = true };
        // The enemy is a person like the friend and no monster, so the attack is tested with this
        // mode on.
        AttackManager.IsPVP = true;
        world.Spawn(enemy);
        var place = PutInFront(enemy, friend);
        _game.Command($"skill {skill}");
        SkillManager.SelectSkill(skill);
        _game.Click(place, MouseButton.Right);
        _game.Step(0.5);
        Assert.Equal((skill == SkillDef.HEAL ? friend : enemy).Index, LastSentTarget());
    }

    [Fact]
    public void A_full_mana_bar_is_at_100_percent_even_with_bonuses_from_gear()
    {
        AddToParty("Maedra");
        var armor = Spot.Worn(EquipmentType.ARMOR);
        _game.Player.Bags.Replace(armor, _game.Player.Bags[armor]! with { Excellent = 0b111111 });
        _game.Step(2);
        // Confirms the premise that the armor lifts the maximum above what the level alone gives.
        // If the level gave 100 and the gear made it 120, a full bar must be 120 / 120 and not 120
        // / 100, which would be 120 percent.
        Assert.True(CharacterSheet.MaxOf(Me, CharacterSheet.MANA) > CharacterSheet.Mana(Me.Level));
        Assert.Equal(100, PartyManager.FindMember(Me.Index)!.MP);
    }

    /// <summary>
    /// The click is moved on two axes, so its distance is the value times the root of 2: about 4.2
    /// for 3 and about 1 for 0.7. The near click counts as one on the player.
    /// </summary>
    [Theory]
    [InlineData(3, true)]
    [InlineData(0.7f, false)]
    public void A_heal_goes_to_the_targeted_friend_unless_the_player_clicks_next_to_themselves(float away, bool isForFriend)
    {
        var friend = AddToParty("Maedra");
        _game.Command("peace").Warp(TestGame.HUNTING_GROUND, 64, 121);
        _game.WaitUntil(() => friend.Map == Me.Map);
        _game.Command($"skill {SkillDef.HEAL}");
        SkillManager.SelectSkill(SkillDef.HEAL);
        ViewportManager.Target = friend.Index;
        _game.Click(ViewportManager.Me!.Position + new Vector3(-away, 0, away), MouseButton.Right);
        _game.Step(0.5);
        // A heal for the player themselves is sent without a target, even though the friend is
        // still targeted.
        Assert.Equal(isForFriend ? friend.Index : ViewportManager.NO_TARGET, LastSentTarget());
    }

    [Fact]
    public void A_simulated_player_can_be_invited_follows_through_gates_fights_and_returns_to_town()
    {
        var friend = _game.Realm.World.Near<Person>(Me, 14)[0];
        // Kept for the end, because the test raises the level to 20 and the friend must get the
        // old one back on leaving the party.
        var level = friend.Level;
        ViewportManager.Target = friend.Index;
        _game.Click("UITargetFrame/_menuButton");
        _game.Click("ActionMenu/Party");
        Assert.Equal([friend.Name, "Level 1"], Frame.Texts);
        // A follower without a clear path is teleported to the player, and briefly out of view.
        _game.WaitUntil(() => ViewportManager.FindUnit(friend.Index) is not null);
        Assert.True(ViewportManager.FindUnit(friend.Index)!.NamePlate!.IsHPShown);

        var gate = GateManager.Gates[0];
        // The click needs a point on the ground, so the height is looked up for the gate's
        // coordinates.
        Channels.TerrainClick.Invoke(WorldManager.GetHeight(gate.X, gate.Y));
        _game.WaitUntil(() => Vector2.Distance(Me.Place, new(gate.X, gate.Y)) < 2);
        GateManager.OnClick(gate.Id);
        _game.Accept();
        // The new world is set before loading ends, and the follower may appear later still, so
        // the three conditions are awaited together.
        _game.WaitUntil(() => WorldManager.World == 1 && !WorldManager.IsLoading && ViewportManager.FindPlayer(friend.Index) is not null);
        _game.Step(1);
        Assert.Equal(1, PartyManager.FindMember(friend.Index)!.MapId);
        Assert.True(ViewportManager.FindUnit(friend.Index)!.NamePlate!.IsHPShown);

        _game.Warp(TestGame.HUNTING_GROUND, 68, 130);
        // The player does not fight back, and a friend of the same level would help too late.
        friend.Level = 20;
        _game.Command("level 6");
        var character = _game.Player.Character;
        var experience = character.Experience;
        // The experience can come from the friend, as the player does not fight. A gained level is
        // accepted as well as a higher value.
        _game.WaitUntil(() => character.Experience > experience || character.Level > 6);

        OpenMenu(0);
        _game.Click("ActionMenu/Kick");
        // The friend was the one other member, so removing them ends the party and hides its
        // frame.
        Assert.False(PartyManager.IsParty);
        Assert.False(Frame.IsShown);
        Assert.False(friend.IsControlled);
        // A dismissed follower goes back to being one of the town's simulated players and can be
        // invited again.
        Assert.Contains(friend, _game.Realm.World.SimulatedPlayersInTown);
        Assert.Equal(level, friend.Level);
    }

    [Theory]
    [InlineData(2)]
    [InlineData(4)]
    public void No_window_covers_the_party_frame(int count)
    {
        _game.Command($"party {count}").Step(1);
        // Remembers where the last row is while no window is open, to compare it after the window
        // has closed.
        var full = RowAt(count - 1).Node.Get<UIPartyMember>()!.ScreenBox;
        _game.Open(WindowId.Vendor);
        var rows = Frame.Shown<UIPartyMember>();
        var window = UIWindow.GetWindow(WindowId.Vendor)!;
        Assert.Equal(count, rows.Count);
        // Screen coordinates grow downwards, so a row whose bottom is at most the window's top
        // lies completely above it.
        Assert.All(rows, row => Assert.True(row.ScreenBox.Bottom <= window.ScreenBox.Top));

        window.Hide();
        _game.Step(0.5);
        Assert.Equal(full, rows[^1].ScreenBox);
    }

    [Fact]
    public void Followers_keep_up_around_corners_and_return_after_a_reconnect()
    {
        _game.Command("party 4");
        var friends = _game.Realm.Get<Companions>().Following(_game.Player);
        // Starts with the group gathered, so that a distance measured later is due to the walk.
        _game.WaitUntil(() => friends.TrueForAll(friend => friend.DistanceTo(Me) < 5));
        var gate = GateManager.Gates[0];
        // Walks the path cell by cell and checks after each one, since a follower that cut a
        // corner would be on a blocked cell for a short time. The loop works on a copy of the path
        // that stays as it is while the game runs.
        foreach (var cell in PathFinder.FindPath(Me.Place.X, Me.Place.Y, gate.X, gate.Y)!.ToArray())
        {
            _game.Realm.World.Go(Me, cell);
            // A person without a target has arrived.
            _game.WaitUntil(() => Me.Target is null);
            Assert.All(friends, friend => Assert.True(friend.DistanceTo(Me) < 9 && friend.Map.IsOpen(friend.Place)));
        }
        _game.Step(4);
        // Followers have to come to rest once the player stands still.
        Assert.All(friends, static friend => Assert.Null(friend.Target));

        _game.CutConnection();
        Assert.False(PartyManager.IsParty);
        // The realm releases the followers when the connection is lost, and has to gather the same
        // party again after the reconnect.
        Assert.All(friends, static friend => Assert.True(Companions.IsFree(friend)));

        _game.AwaitReconnect();
        // The player and four followers.
        Assert.Equal(5, PartyManager.Members.Count);
    }

    [Fact]
    public void Followers_do_not_stand_in_front_of_a_merchant_when_the_player_walks_away()
    {
        _game.Command("party 4");
        foreach (ushort npc in (ushort[])[SMITH, TRAINER])
        {
            _game.TalkTo(npc);
            var merchant = _game.Realm.World.Near<Creature>(Me, 3).Find(one => one.Id == npc)!;
            // Sends the player straight away from the merchant to a distance of 3: with the
            // merchant at (10, 10) and the player at (12, 10), the goal is (13, 10). The two must
            // not stand on the same point, because a vector of length 0 has no direction.
            _game.Realm.World.Go(Me, merchant.Place + 3 * Vector2.Normalize(Me.Place - merchant.Place));
            _game.Step(5);
            var friends = _game.Realm.Get<Companions>().Following(_game.Player);
            Assert.All(friends, friend => Assert.True(friend.DistanceTo(merchant) > 2, $"{friend.Name}, {npc}"));
        }
    }

    [Fact]
    public void A_follower_keeps_following_after_a_trade()
    {
        var friend = AddToParty("Corrin");
        _game.WaitUntil(() => friend.DistanceTo(Me) < 4);
        ViewportManager.Target = friend.Index;
        _game.Click("UITargetFrame/_menuButton");
        _game.Click("ActionMenu/Trade");
        _game.WaitUntil(static () => UIWindow.IsWindowOpen(WindowId.Trade));
        // Closing the window ends the trade. The friend must then go back to following instead of
        // returning to the life of a free simulated player.
        UIWindow.GetWindow(WindowId.Trade)!.Hide();
        _game.Step(0.5);
        Assert.Equal(_game.Player, friend.FollowedPlayer);
        Assert.True(friend.IsControlled);
    }

    [Fact]
    public void A_dead_follower_respawns_and_comes_back()
    {
        var friend = AddToParty("Corrin");
        _game.Command("peace").Warp(TestGame.HUNTING_GROUND, 68, 130);
        _game.Realm.World.Kill(friend);
        // Waits until the client knows of the death, so that the health above 0 awaited later
        // means a respawn.
        _game.WaitUntil(static () => PartyManager.GetMember(1)!.HP == 0);
        // A dead follower does not come along to town.
        _game.Warp(TestGame.TOWN, 128, 130);
        Assert.Null(ViewportManager.FindPlayer(friend.Index));
        // The pattern also covers a follower who is not in view yet, because null does not match
        // it.
        _game.WaitUntil(() => PartyManager.GetMember(1)!.HP > 0 && ViewportManager.FindPlayer(friend.Index) is { IsLive: true }, 30);
    }

    [Fact]
    public void Followers_heal_and_buff_the_player_and_auto_hunt_heals_them()
    {
        var knight = AddToParty("Corrin");
        var archer = AddToParty("Odrec");
        _game.Command("peace").Command("level 20").Warp(TestGame.HUNTING_GROUND, 68, 130);
        _game.Command("hurt 60");
        // 100 - 60 leaves 40 percent, and one percent either way is allowed.
        Assert.InRange(ViewportManager.Me!.NamePlate!.HP, 39, 41);
        // One follower has to heal and buff: both must have happened within the time limit.
        _game.WaitUntil(() => Me.LifePercent >= 70 && Me.HasBuff(Buffs.STURDY), 12);
        // A heal is no attack.
        Assert.Null(AttackManager.LastAttacker);

        // Without the archer, only the player can heal the knight, and auto hunt does so.
        _game.Realm.Get<Companions>().Dismiss(archer);
        Freeze(knight);
        // Multiplies first, because 7 / 10 in whole numbers is 0 and the knight would not be hurt.
        // About 30 percent of the life is left.
        _game.Realm.World.Hurt(knight, knight.MaxLife * 7 / 10);
        // Auto hunt runs in the client, so the damage has to reach the party frame before it is
        // switched on.
        _game.WaitUntil(() => RowAt(0).Find<Bar>("_hpProgressBar").Value < 0.5);
        _game.Click("UIAutoAttackButton");
        _game.WaitUntil(() => knight.LifePercent > 50, 6);
    }

    [Fact]
    public void A_party_skill_affects_all_members_nearby()
    {
        var friend = AddToParty("Maedra");
        _game.Command("peace").Warp(TestGame.HUNTING_GROUND, 68, 130);
        // Casts the skill in the realm itself, without a target and aimed at the player's own
        // place, so the effect on the friend comes from the party.
        _game.Realm.Get<AttackAnswers>().Attack(Me, SkillInfo.Of(SkillDef.GREATER_FORTITUDE), rank: 0, target: null, aim: Me.Place, motion: 0);
        _game.Step(0.2);
        Assert.True(Me.HasBuff(Buffs.FORTITUDE));
        Assert.True(friend.HasBuff(Buffs.FORTITUDE));
    }

    [Fact]
    public void Guards_of_different_sides_fight_each_other()
    {
        var first = Find("Corrin");
        var second = Find("Maedra");
        var map = _game.Realm.World.Map(1);
        // Each guard gets a function that tells who is an enemy. The two posts are 2 apart and
        // have a range of 9, so the guards find each other without moving far.
        _game.Realm.Get<Companions>().AssignPost(first, map, new Vector2(68, 130), 9, being => being == second);
        _game.Realm.Get<Companions>().AssignPost(second, map, new Vector2(70, 130), 9, being => being == first);
        // Both must be hurt, which shows that both attack and not just one.
        _game.WaitUntil(() => first.LifePercent < 100 && second.LifePercent < 100);
    }

    [Fact]
    public void The_weakest_living_member_in_range_is_healed()
    {
        var first = AddToParty("Corrin");
        var second = AddToParty("Maedra");
        _game.Command("peace").Warp(TestGame.HUNTING_GROUND, 68, 130);
        // A living member can have 0 percent of health, but nobody is within a range of 0.
        (byte FirstHealth, byte SecondHealth, int Range, Person? Healed)[] cases =
        [
            (40, 40, 6, second), (30, 50, 6, first), (51, 90, 6, null), (45, 0, 6, second), (9, 9, 0, null),
        ];
        // With a limit of 50, the cases expect the second of two equal members, the lower of 30
        // and 50, nobody at 51 and 90, and the member at 0 before the one at 45. No time passes in
        // the loop, so the realm cannot overwrite the values set here.
        foreach (var (firstHealth, secondHealth, range, healed) in cases)
        {
            PartyManager.GetMember(1)!.HP = firstHealth;
            PartyManager.GetMember(2)!.HP = secondHealth;
            Assert.Equal(healed?.Index, PartyManager.FindLowestHPMember(50, range)?.ID);
        }
    }

    [Fact]
    public void Updates_of_unknown_members_and_properties_are_skipped()
    {
        const byte UNKNOWN_MEMBER = 9, FIRST = 1, SECOND = 2;
        const byte UNKNOWN_PROPERTY = 200;

        // The second member is offline from the start, which matters for its text and its icon at
        // the end.
        ReceiveList((FIRST, 77, true), (SECOND, PartyMember.OFFLINE, false));
        _game.Receive(PacketCode.PARTY_UPDATE, static packet =>
        {
            // An update is a member id, a number of properties, and then a code and a value for
            // each property. The values of an unknown member have to be read all the same, or the
            // reader would take them for the next member.
            packet.AddUInt8(UNKNOWN_MEMBER).AddUInt8(2);
            packet.AddUInt8((byte)PartyProperty.Level).AddInt32(1).AddUInt8((byte)PartyProperty.Class).AddClass(new(1, 0, 0, 1, 0));
            packet.AddUInt8(FIRST).AddUInt8(3);
            // The unknown property has no value after its code. Reading on must therefore start
            // right at the HP code.
            packet.AddUInt8(UNKNOWN_PROPERTY).AddUInt8((byte)PartyProperty.HP).AddUInt8(150).AddUInt8((byte)PartyProperty.Level).AddInt32(300);
        });
        _game.Receive(PacketCode.PARTY_POSITION, static packet =>
        {
            packet.AddUInt8(UNKNOWN_MEMBER).AddUInt16(0).AddFloat(0).AddFloat(0);
            packet.AddUInt8(FIRST).AddUInt16(2).AddFloat(3).AddFloat(4);
        });
        _game.Receive(PacketCode.PARTY_ONQUEST, static packet =>
        {
            // The known members come after the unknown one, so stopping at the first unknown id
            // would leave them without the quest.
            foreach (var id in (byte[])[UNKNOWN_MEMBER, FIRST, SECOND]) packet.AddUInt8(id).AddBool(true);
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
        // The offline member received the same quest flag, but the icon stays hidden.
        Assert.False(RowAt(1).Find<Glyph>("_questImage").Visible);
    }

    /// <summary>
    /// The entries depend on two things, whether the player leads and whose row it is, so both
    /// cases look at both rows.
    /// </summary>
    [Theory]
    [InlineData(true, "Summon Leave", "Leadership Move Kick")]
    [InlineData(false, "Leave", "Move")]
    public void The_menu_offers_what_the_player_may_do_and_closes_when_the_party_changes(bool leads, string own, string other)
    {
        ReceiveList((0, UserManager.Index, leads), (1, 77, !leads));
        Assert.Equal(own, OpenMenu(0));
        _game.PressKey(Key.Escape);
        Assert.Equal(other, OpenMenu(1));
        // Another index in the same place is a different person, so an open menu must not stay and
        // act on them.
        ReceiveList((0, UserManager.Index, leads), (1, 78, !leads));
        Assert.False(Overlay.IsOpen);
    }

    [Fact]
    public void The_arrow_of_another_row_opens_its_menu_with_one_click()
    {
        ReceiveList((0, UserManager.Index, true), (1, 77, false));
        OpenMenu(1);
        _game.Step(0.5);
        // Clicks a point of the screen and not the button itself, so whatever lies on top receives
        // the click. An open menu that swallowed it would make a second click necessary.
        _game.Click(RowAt(0).Find<Button>("_buttonArrow").ScreenMiddle);
        Assert.NotNull(_game.Find<ListRow>("ActionMenu/Summon"));
        _game.Step(0.5);
        _game.Click(RowAt(0).Find<Button>("_buttonArrow").ScreenMiddle);
        // The arrow of the row whose menu is open closes it instead of opening it again.
        Assert.False(Overlay.IsOpen);
    }

    [Fact]
    public void Leadership_can_be_transferred_and_travelling_has_a_cooldown()
    {
        _game.Command("party 2");
        OpenMenu(1);
        _game.Click("ActionMenu/Leadership");
        Assert.False(PartyManager.IsLeader());
        Assert.True(PartyManager.GetMember(2)!.IsLeader);

        // The realm has to remember the new leader, because the client gets the party from it
        // again after the reconnect.
        _game.CutConnection();
        _game.AwaitReconnect();
        Assert.False(PartyManager.IsLeader());
        Assert.True(PartyManager.GetMember(2)!.IsLeader);

        OpenMenu(0);
        _game.Click("ActionMenu/Move");
        // The player can be without a person during the journey, and the menu should be used after
        // the arrival.
        _game.WaitUntil(() => _game.Player.Person is not null && !WorldManager.IsLoading);
        _game.Step(1);
        OpenMenu(0);
        _game.Click("ActionMenu/Move");
        Assert.Equal("You can do this again in 1 minute.", _game.PopUp.Text);
    }

    /// <summary>
    /// The results cover three outcomes: no box, a box with an empty text, and a box with a number
    /// in its text. The number 3700 is shown as levels in one case and read as seconds in the
    /// other: 3600 + 100 is 1 hour and 1 full minute, and the remaining 40 seconds are dropped.
    /// </summary>
    [Theory]
    [InlineData(PacketCode.PARTY_REQUEST, 6, null)]
    [InlineData(PacketCode.PARTY_REQUEST, 11, "")]
    [InlineData(PacketCode.PARTY_REQUEST, 15, "The members of a party may be at most 3.700 levels apart.")]
    [InlineData(PacketCode.PARTY_SUMMON, 7, "You can do this again in 1 hour 1 minute.")]
    public void A_refusal_opens_a_box_titled_Party(ushort code, byte result, string? text)
    {
        // Without a text there is no box; an empty text still shows the title.
        _game.PopUps.Clear();
        _game.Receive(code, packet => packet.AddUInt8(result).AddInt32(3700));
        Assert.Equal(text is null ? [] : [("Party", text)], _game.PopUps.Select(static box => ($"{box.Title}", $"{box.Content}")));
    }

    [Fact]
    public void Enter_does_not_accept_an_invitation_while_the_player_uses_the_chat()
    {
        // Opens the chat, so that the invitation arrives while a message is being typed.
        _game.PressKey(Key.Enter);
        Game.Input.Type("ahoy");
        _game.Receive(PacketCode.PARTY_ANSWER, static packet => packet.AddUInt8(0).AddUInt32(7).AddString("Pell").AddInt32(20));
        _game.Step(0.5);
        // Forgets what was sent so far, so the assertion below looks at the two key presses alone.
        _game.Sent.Clear();
        _game.PressKey(Key.Enter);
        _game.PressKey(Key.Enter);
        // Looks for both codes and demands a single hit, so the test fails if the invitation was
        // answered as well as if the message was not sent.
        Assert.Equal(PacketCode.TALK, Assert.Single(_game.Sent, static packet => packet.Code is PacketCode.TALK or PacketCode.PARTY_ANSWER).Code);
        Assert.Equal("Pell invites you to a party.", _game.PopUp.Text);
    }

    [Fact]
    public void An_invitation_times_out_unanswered_or_leads_to_a_party_of_the_other_player()
    {
        // After 21 seconds the question is gone, and the client must not have sent an answer on
        // the player's behalf.
        _game.Command("invite").Step(21);
        Assert.False(UIPopUpManager.IsActiveInstance());
        Assert.Equal(0, _game.CountSent(PacketCode.PARTY_ANSWER));

        _game.Command("invite").Accept();
        Assert.True(PartyManager.IsParty);
        // The inviter leads this party, so the player who joined may not invite others.
        Assert.False(PartyManager.IsAllowedToInvite());
    }
}
