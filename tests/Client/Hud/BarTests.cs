/*
 * Plays through the bars of the HUD in a running game: skills and potions are bound, used, dragged
 * and saved, and buffs come and go. A test drives the game with commands, input and packets, lets
 * time pass with Step, and then compares the elements on screen with the state of the managers.
 * Elements are found by path, through the small helpers at the top. The game starts in town with
 * potions on the bar, and tests rely on their places and counts. Since the managers are static,
 * they are read directly, without going through the game object.
 */
using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.Map;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Tests.Client;

/// <summary>The skill bar, potion bar and buffs, and the on-screen buttons of the stick.</summary>
public sealed class BarTests : IDisposable
{
    /// <summary>
    /// NO_SKILL is the value of an empty place on the skill bar.
    /// </summary>
    const ushort NONE = SkillManager.NO_SKILL, FIRE = SkillDef.FIRE_BALL, SPIRITS = SkillDef.EVIL_SPIRIT, SHOT = SkillDef.TRIPLE_SHOT;
    /// <summary>
    /// Ids follow the scheme of the item tables: 14 * 512 + 1 and 14 * 512 + 9.
    /// </summary>
    const ushort HEALING = 7169, ALE = 7177;

    readonly TestGame _game = TestGame.InTown();

    public void Dispose() => _game.Dispose();

    UISpellSlot Skill(int place) => _game.Find<UISpellSlot>($"UIActionBar/_skillBind{place}");
    /// <summary>
    /// The on-screen potion buttons use the same slot names below another parent, so the bar can be
    /// chosen.
    /// </summary>
    UIItemSlot Potion(int place, string bar = "ActionBarPotions") => _game.Find<UIItemSlot>($"{bar}/_potionBind{place}");
    bool Shows(string path) => _game.Locate(path).IsShown;

    static IEnumerable<ushort> Binds(params int[] places) => places.Select(SkillManager.GetSkillBind);

    /// <summary>
    /// Teaches the skills first, then empties the whole bar, so that places not named in the call
    /// are empty whatever was bound before. The step at the end lets the HUD take over the new
    /// binds.
    /// </summary>
    void Bind(params (int Place, ushort Skill)[] skills)
    {
        foreach (var (_, skill) in skills) _game.Command($"skill {skill}");
        for (var place = 0; place < SkillManager.BIND_SLOTS; place++) SkillManager.BindSkill(place, NONE);
        foreach (var (place, skill) in skills) SkillManager.BindSkill(place, skill);
        _game.Step();
    }

    /// <summary>
    /// The on-screen buttons need both: the stick as the way to move, and a map outside the town,
    /// where they are hidden.
    /// </summary>
    void GoHuntingWithTheStick()
    {
        SettingsManager.Change(SettingId.MovementTypeNew, Movement.STICK);
        _game.Command("peace").Warp(TestGame.HUNTING_GROUND, 68, 130);
    }

    void Hold(Element button, double seconds)
    {
        _game.Hover(button);
        Game.Input.Set(MouseButton.Left, true);
        // Time passes in short steps so that the button sees many frames while it is held. One
        // second makes about 20 of them, and a repeat can fall into any.
        for (var time = 0.0; time < seconds; time += 0.05) _game.Step(0.05);
        Game.Input.Set(MouseButton.Left, false);
        // The release takes effect in a frame of its own; without it the button would still count
        // as held.
        _game.Step();
    }

    [Fact]
    public void Keys_and_clicks_select_a_skill_and_its_icon_updates_once_windows_are_closed()
    {
        Bind((0, FIRE), (9, SPIRITS));
        var icon = _game.Find<UISpellSlot>("UISelectedSkill");
        _game.PressKey(Key.D0);
        _game.PressKey(Key.D5);
        // The tenth slot has the key 0. The fifth slot is empty, so its key changes nothing.
        Assert.Equal("0", Skill(9).CornerText);
        Assert.True(Skill(9).IsSelected);
        Assert.Equal(SPIRITS, SkillManager.SelectedSkill);
        Assert.Equal(SPIRITS, icon.GetSkill()!.Id);

        _game.Open(WindowId.Inventory);
        // A right click selects the skill even while a window is open. The icon keeps the old one
        // until the window is closed.
        _game.RightClick(Skill(0));
        Assert.Equal(FIRE, SkillManager.SelectedSkill);
        Assert.False(Skill(9).IsSelected);
        Assert.Equal(SPIRITS, icon.GetSkill()!.Id);

        _game.PressKey(Key.Escape);
        // Leaves time for the window to close and the icon to follow.
        _game.Step(0.5);
        Assert.Equal(FIRE, icon.GetSkill()!.Id);

        // The flag true takes the skill away. It is also the selected one, so the icon disappears
        // too.
        _game.Receive(PacketCode.SKILL_UPDATE, packet => packet.AddUInt16(FIRE).AddBool(true));
        // A lost skill keeps its slot on the bar.
        Assert.False(icon.Visible || Skill(0).IsAssigned);
        Assert.Equal(FIRE, SkillManager.GetSkillBind(0));
    }

    [Fact]
    public void Skills_can_be_swapped_or_removed_and_the_bar_is_saved()
    {
        Bind((0, FIRE), (1, SPIRITS), (2, SHOT));
        // Dropping on a filled slot swaps both, dropping on an empty one moves the skill, and
        // dropping on nothing removes it. From fire, spirits, shot this leaves spirits in place 0
        // and fire in place 7.
        _game.Drag(Skill(0), Skill(1));
        Assert.Equal([SPIRITS, FIRE], Binds(0, 1));
        _game.Drag(Skill(1), Skill(7));
        _game.Drag(Skill(2), null);
        // Binds read after a restart show that the bar was stored, not just kept in memory.
        _game.Restart();
        Assert.Equal([SPIRITS, NONE, NONE, FIRE], Binds(0, 1, 2, 7));
        Assert.Equal(FIRE, Skill(7).GetSkill()!.Id);

        // A bar that the server sends is shown, and not sent back.
        var sent = _game.CountSent(PacketCode.SKILL_BIND);
        // The packet has one id for each of the ten places, with empty ones written as NO_SKILL.
        _game.Receive(PacketCode.SKILL_BIND, packet => { foreach (var id in (ushort[])[SHOT, .. Enumerable.Repeat(NONE, 9)]) packet.AddUInt16(id); });
        Assert.Equal(SHOT, Skill(0).GetSkill()!.Id);
        Assert.False(Skill(7).IsAssigned);
        Assert.Equal(sent, _game.CountSent(PacketCode.SKILL_BIND));
    }

    [Fact]
    public void An_unchanged_hud_is_not_redrawn_and_a_cooldown_redraws_only_its_slot()
    {
        Bind((0, FIRE));
        // A permanent buff and the target frame are visible, and don't change.
        _game.Command("buff 1");
        // The player is its own target, since another one could walk off or change.
        ViewportManager.Target = UserManager.Index;
        // The status line shows only the ping, because frame rate and clock change by themselves.
        _game.Receive(PacketCode.GAME_INFO, packet => packet.AddString("{1}"));
        var hud = _game.Locate("Hud/SkillsDock").Node.Parent!;
        // The HUD is measured alone: top-level elements outside its branch become transparent.
        foreach (var other in Game.Root.All<Element>().Where(element => element.Parent is null && !element.Node.IsSameOrBelow(hud))) other.Alpha = 0;
        _game.Find<Element>("UIMiniMap").Visible = false;
        // Names of passing players would be drawn when they emerge from behind the HUD.
        foreach (var label in Game.Root.All<WorldLabel>()) label.Visible = false;
        Screen.Device = new BitmapDevice(1, 1);
        // Gives messages and fades time to finish before anything is measured.
        _game.Step(6);

        // PixelsDrawn keeps growing, so the cost of one frame is the difference before and after
        // it.
        long Drawn()
        {
            var before = Screen.PixelsDrawn;
            _game.Step(0.1);
            Screen.Draw();
            return Screen.PixelsDrawn - before;
        }

        // The first frame still has to draw the HUD. Only the second one shows that nothing is
        // drawn without a change, so the order matters.
        Assert.NotEqual(0, Drawn());
        Assert.Equal(0, Drawn());
        // 5 seconds outlast the measured step of 0.1, so the cooldown is still running when the
        // frame is drawn. The limit of 84 units allows 12 on either side of the slot, and the
        // scale turns units into pixels in both directions.
        SkillManager.SetSkillCooldown(FIRE, 5);
        // The slot is 60 units wide, and its border extends a little further.
        Assert.InRange(Drawn(), 1, 84 * 84 * Screen.Scale * Screen.Scale);
        // The device is static and would stay in place for later tests.
        Screen.Device = null;
    }

    [Fact]
    public void The_return_scroll_on_the_bar_warps_to_town()
    {
        // Starts outside the town, so that arriving on map 0 proves the warp. The fourth place
        // holds the scrolls.
        _game.Warp(TestGame.HUNTING_GROUND, 64, 121);
        Assert.Equal("5", Potion(3).Count);
        _game.Click(Potion(3));
        _game.WaitUntil(static () => WorldManager.World == 0 && !WorldManager.IsLoading, 10);
        Assert.Equal("4", Potion(3).Count);
    }

    [Fact]
    public void Potions_on_the_bar_can_be_used_removed_and_replaced()
    {
        _game.Command("hurt 50");
        Assert.Equal("84", Potion(0).Count);
        // A double click counts as two uses, hence 84 - 2 = 82.
        _game.DoubleClick(Potion(0));
        _game.Step(0.1);
        Assert.Equal((HEALING, "82"), (Potion(0).GetItem()!.Id, Potion(0).Count));

        // A right click empties a place. Clicking an empty place then opens the list of potions,
        // and a second click closes it.
        _game.RightClick(Potion(2));
        _game.RightClick(Potion(3));
        // The last pair clicks place 3 while the list is open for place 2. The list stays open but
        // now belongs to place 3, so the ale chosen next goes there.
        foreach (var (place, isOpen) in ((int, bool)[])[(2, true), (2, false), (2, true), (3, true)])
        {
            _game.Click(Potion(place));
            Assert.Equal(isOpen, Shows("ActionBarPotions/_potionListWindow"));
        }
        _game.Click($"ActionBarPotions/choice{ALE}");
        Assert.False(Shows("ActionBarPotions/_potionListWindow"));

        // Place 1 is emptied here, and the equipment dropped on it below is refused, so it is
        // still null after the restart.
        _game.Drag(Potion(1), null);
        _game.Open(WindowId.Inventory);
        _game.Drag(_game.Slot(StorageType.Inventory, InventoryManager.Instance.SearchItem(HEALING)), Potion(2));
        // The first item in the inventory is equipment, which cannot be on the bar.
        _game.Drag(_game.Slot(StorageType.Inventory, 0), Potion(1));
        _game.Restart();
        Assert.Equal([HEALING, null, HEALING, ALE], Enumerable.Range(0, 4).Select(place => Potion(place).GetItem()?.Id));
    }

    [Fact]
    public void Tooltips_of_slots_do_not_cover_health_and_mana_and_potions_show_the_total_in_the_inventory()
    {
        Bind((0, FIRE));
        // Hovers a slot and waits half a second for the tooltip. The check of its position runs
        // for each slot passed in: y grows downwards, so the lower edge of the tooltip must not
        // pass the upper edge of the player frame.
        string ToolTipOf(Element slot)
        {
            _game.Hover(slot);
            _game.Step(0.5);
            Assert.True(_game.Find<Element>("UIToolTipManager/_toolTipObject").ScreenBox.Bottom <= _game.Find<Element>("UIPlayerFrame").ScreenBox.Top);
            return _game.Text("UIToolTipManager");
        }

        Assert.Contains("Lamp Fire", ToolTipOf(Skill(0)));
        Assert.Contains("84", ToolTipOf(Potion(0)));
        // The count in the tooltip has to follow the use of a potion: 84 - 1 = 83.
        _game.Command("hurt 50").Click(Potion(0));
        Assert.Contains("83", ToolTipOf(Potion(0)));
    }

    [Fact]
    public void An_open_tooltip_updates_when_its_subject_changes()
    {
        Bind((0, FIRE));
        foreach (var element in (Element[])[Skill(0), _game.Find<Row>("UIExperience/Row")])
        {
            _game.Hover(element);
            _game.Step(0.5);
            var before = _game.Text("UIToolTipManager");
            // Both subjects depend on the level. The mouse stays where it is, so the text has to
            // change without a new hover. The level is read anew in each round and rises by 20
            // twice.
            _game.Command($"level {CharacterManager.Level + 20}").Step(1);
            Assert.True(_game.Locate("UIToolTipManager").IsShown);
            Assert.NotEqual(before, _game.Text("UIToolTipManager"));
        }
    }

    [Fact]
    public void The_action_bar_reports_assigned_and_removed_potions()
    {
        List<string> changes = [];
        using var filled = Channels.ActionBarItemAssign.Listen(slot => changes.Add($"+{slot.Id}"));
        using var emptied = Channels.ActionBarItemUnassign.Listen(slot => changes.Add($"-{slot.Id}"));
        // The right click reports the removal, and the bind after it the assignment. The list
        // keeps the order of both events.
        _game.RightClick(Potion(2));
        CharacterManager.SetBindPotion(2, Potion(0).GetItem());
        Assert.Equal(["-2", "+2"], changes);
    }

    [Fact]
    public void With_an_empty_inventory_the_potion_count_is_0_and_there_is_nothing_to_choose()
    {
        // A list that names the storage but has no items empties the inventory. The potion stays
        // bound and shows 0.
        _game.Receive(PacketCode.STORAGE_ITEMS, packet => packet.AddUInt8((byte)StorageType.Inventory));
        Assert.Equal(("0", false), (Potion(0).Count, Potion(0).IsBusy));
        // The place must be empty first, because a click on a filled one would try to use the
        // potion.
        _game.RightClick(Potion(1));
        _game.Click(Potion(1));
        Assert.False(Shows("ActionBarPotions/_potionListWindow"));
        Assert.Contains("You have nothing that fits into this bar.", _game.Locate().Texts);
    }

    [Fact]
    public void The_attack_button_repeats_while_held_and_is_hidden_in_town()
    {
        _game.Command("level 50");
        // The sixth slot, on the second page of the on-screen buttons
        Bind((5, FIRE));
        GoHuntingWithTheStick();
        Hold(_game.Find<Element>("UISkillAction/_attackButton"), 8);
        Assert.True(_game.CountSent(PacketCode.ATTACK) > 1);
        // The flag must fall with the release, or the character would go on attacking.
        Assert.False(AttackManager.IsAttackButton);

        // Turns to the second page, where the first button stands for place 5.
        _game.Click("UISkillAction/_bindButton");
        _game.Click(_game.Find<Element>("UISkillAction/_slots0"));
        Assert.Equal((FIRE, "2"), (SkillManager.SelectedSkill, _game.Text("UISkillAction/_bindButton")));

        // Players may have to fight anywhere in Blood Castle.
        foreach (var (map, isShown) in ((ushort, bool)[])[(0, false), (WorldLocation.BloodCastle, true)])
        {
            // Reports a safe zone in both cases. On map 0 the buttons vanish, while in Blood
            // Castle they remain in spite of it.
            WorldManager.OnUpdateSafeZone.Invoke(true, map);
            Assert.Equal((isShown, isShown), (Shows("UISkillAction"), Shows("UIPotion")));
        }
    }

    [Fact]
    public void A_held_potion_button_repeats_on_the_side_chosen_in_the_settings()
    {
        GoHuntingWithTheStick();
        // The value 1 stands for the left side.
        SettingsManager.Change(SettingId.PotionBindPositionNew, 1);
        Assert.Equal((false, true), (Shows("UIPotion"), Shows("UIPotionLeft")));
        // A hold of 0.2 seconds is shorter than the delay before repeating, so it counts as one
        // use.
        Hold(Potion(0, "UIPotionLeft"), 0.2);
        Assert.Equal(1, _game.CountSent(PacketCode.ITEM_USE));
        Hold(Potion(0, "UIPotionLeft"), 1);
        // The count includes the use from the short hold, so the long one adds between 2 and 11.
        // The range leaves room for the pace of repeats.
        Assert.InRange(_game.CountSent(PacketCode.ITEM_USE), 3, 12);
    }

    [Fact]
    public void Buffs_survive_a_warp_expire_in_time_and_end_with_the_connection()
    {
        // A buff without a duration is permanent; the second one lasts 30 seconds.
        _game.Command("buff 1").Command("buff 2 30");
        _game.Warp(TestGame.HUNTING_GROUND, 68, 130);
        Assert.Equal([1, 2], BuffManager.Buffs.Select(static buff => (int)buff.Id));
        _game.Command("peace");
        // The arrow folds the icons away but leaves the frame, and with it the arrow to unfold
        // them.
        _game.Click("UIBuff/_buttonArrow");
        Assert.Equal((true, false), (Shows("UIBuff"), Shows("UIBuff/_container")));

        _game.Step(30);
        Assert.Equal((true, false), (BuffManager.HasBuff(1), BuffManager.HasBuff(2)));
        // Even the permanent buff ends here, since it belongs to the session on the server.
        _game.CutConnection();
        Assert.Equal((false, false), (BuffManager.HasBuff(1), Shows("UIBuff")));
    }

    /// <summary>
    /// A placeholder without a matching parameter stays in the text as it is: there are two
    /// parameters, so {7} is not replaced.
    /// </summary>
    [Theory]
    [InlineData("{0} more, {1} less", "12 more, 1.5 less")]
    [InlineData("{7} more", "{7} more")]
    public void The_tooltip_of_a_buff_shows_the_description_from_the_server(string description, string read)
    {
        _game.Receive(PacketCode.BUFF_LIST, packet =>
        {
            const byte NOTHING = 0, WHOLE = 1, FRACTION = 0;
            const ushort BUFF = 900;

            // The later of two buffs with the same id counts. The first has neither flags, attributes nor parameters.
            packet.AddUInt8(2);
            packet.AddUInt16(BUFF).AddUInt8(NOTHING).AddUInt8(NOTHING).AddUInt8(NOTHING);
            // The flags are name, description, duration, level and icon.
            packet.AddUInt16(BUFF);
            // The fields that follow must be in the order of the flags, because the reader takes
            // them one after another.
            new ChainedFlags([0, 1, 2, 3, 4]).Write(packet);
            // 150 seconds read as 2 minutes in the tooltip, and level 3 as Strength 3.
            packet.AddString("Sea Legs").AddString(description).AddInt64(150).AddInt32(3).AddUInt16(1);
            // No attributes, and two parameters for the description.
            packet.AddUInt8(NOTHING);
            // A byte before each parameter tells how to read its four bytes: 1 for an integer and
            // 0 for a float.
            packet.AddUInt8(2).AddUInt8(WHOLE).AddInt32(12).AddUInt8(FRACTION).AddFloat(1.5f);
        });
        _game.Locate("UIBuff").Hover("UIBuffIcon");
        _game.Step(0.5);
        var text = _game.Text("UIToolTipManager");
        Assert.Single(BuffManager.Buffs);
        foreach (var part in (string[])["Sea Legs", read, "Strength 3", "Ends in 2 minutes"]) Assert.Contains(part, text);
    }
}
