/*
 * Plays quests in a realm and a client that run together, and checks the saved journal as well as
 * the windows, map and marks that show it. QuestAnswers knows the active quests and pays the
 * rewards, QuestGuide picks the one quest to follow, and a QuestStep tells where it leads. Tests
 * reach a state by commands, by reporting deeds or by editing the journal's errands directly.
 * Restart shows what is saved and how an outdated journal is repaired.
 */
using System.Numerics;
using Talveria.Client.Hud;
using Talveria.Client.ItemWindows;
using Talveria.Client.Quests;
using Talveria.Client.Social;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

public sealed class QuestTests : IDisposable
{
    const ushort GUARD = 306, BLADE = 21, POTION = ItemId.SMALL_HEALING_POTION;

    readonly TestGame _game = TestGame.InTown();

    public void Dispose() => _game.Dispose();

    Locator Window => _game.Open<UIQuest>();
    /// <summary>
    /// The journal's own list, not a copy. Tests add and clear errands here to build states that
    /// are hard to play to.
    /// </summary>
    List<Errand> Errands => _game.Player.Character.GetSaved<QuestAnswers.Journal>().Errands;
    /// <summary>
    /// Only units in view are searched, so this is also false if no guard is near the player.
    /// </summary>
    static bool GuardIsMarked => ViewportManager.UnitList.Any(static unit => unit is WorldCreature { CreatureId: GUARD, NamePlate.IsQuestMarkerShown: true });

    [Fact]
    public void A_quest_counts_progress_pays_once_and_starts_the_next_quest()
    {
        _game.Command("level 4").Command($"deed talk {GUARD} 1");
        Assert.Equal("Burrs in the Hem", Window.Text("_stage/_nameText"));
        // Hounds do not count, and a stack counts as one item.
        _game.Command("deed kill 0 11").Command("deed kill 3 5").Command("deed loot 7183 900");
        // The stack of 900 has added 1 to the second objective, and the five kills of creature 3
        // have added nothing to the first.
        Assert.Equal("11 / 12|1 / 5|0 / 1", string.Join('|', Window.Texts.Where(static text => text.Contains(" / "))));

        _game.Restart();
        // Four single potions and the stack from before the restart make 5, so the old progress
        // must have been saved.
        for (var i = 0; i < 4; i++) _game.Command($"deed loot {POTION} 1");
        // This one kill has to finish two objectives, the first from 11 to 12 and the third from 0
        // to 1.
        _game.Command("deed kill 8 1");
        Assert.True(GuardIsMarked);
        _game.TalkTo(GUARD);
        Assert.Contains(_game.Locate().Texts, static text => text.StartsWith("The road is clear?", StringComparison.Ordinal));
        Assert.False(GuardIsMarked);
        Assert.True(MenuTile.Of(MenuEntry.Quests)!.HasNews);

        var bags = _game.Player.Bags;
        var coins = _game.Player.Purse.Coins;
        // Without potions there is no stack that the reward could join. The blades then fill the
        // remaining places, so the claim must fail.
        bags.Take(new Thing(POTION, bags.Count(POTION)));
        while (bags.Give(new Thing(BLADE))) { }
        Window.Click("_claimButton");
        _game.Step();
        Assert.StartsWith("Your bag is full.", _game.PopUp.Text);
        _game.Accept();

        // Makes room for the same claim. The refusal must not have used up the reward.
        bags.Take(new Thing(BLADE));
        Window.Click("_claimButton");
        Assert.Equal("An Honest Trade", Window.Text("_stage/_nameText"));
        // Claims the first quest again without the window. The coins and potions below show that
        // it has paid only once.
        OutPacket.Create(PacketCode.QUEST_CLAIM).AddUInt32(1).Send();
        _game.Step();
        Assert.Equal("This quest is not open to you right now.", _game.PopUp.Text);
        Assert.Equal(coins + 600, _game.Player.Purse.Coins);
        Assert.Equal(10, bags.Count(POTION));

        // None of the messages was empty.
        var chatLines = Enumerable.Range(0, 99).Select(static id => ChatManager.Instance.FindMessage((uint)id)?.Text);
        Assert.DoesNotContain("", chatLines);
    }

    [Fact]
    public void There_is_a_quest_to_do_at_every_level_before_the_class_quests()
    {
        var player = _game.Player;
        for (var level = 1; level < 150; level++)
        {
            // Rewards can raise the player above the level of the loop. Math.Max prevents the next
            // round from lowering it again.
            CharacterSheet.SetLevel(player, Math.Max(level, player.Character.Level));
            CompleteQuests();
            // CompleteQuests leaves only steps that ask for a level. The followed one must name a
            // map, so that the player knows where to go in the meantime.
            var hasSomethingToDo = QuestGuide.FollowedQuest(player)?.CurrentStep() is { Map: not null };
            // A reward can carry the player past level 149 during the loop, and then this check no
            // longer applies.
            Assert.True(player.Character.Level > 149 || hasSomethingToDo, $"Nothing to do at level {level}.");
        }
    }

    [Fact]
    public void Saved_quests_do_not_ask_for_a_level_that_the_player_has_already()
    {
        const int HOUNDS = 4;

        _game.Command("level 300");
        // This progress was saved before the quest's objectives changed.
        Errands.Add(new(HOUNDS) { State = QuestState.IN_PROGRESS, Amounts = { [0] = 3 } });
        _game.Restart();
        CompleteQuests();
        // CompleteQuests skips quests that wait for a level. At level 300 such a step would stay
        // active forever and show up here.
        Assert.Empty(QuestAnswers.ActiveQuests(_game.Player));
    }

    [Fact]
    public void A_saved_quest_is_taken_back_if_its_required_level_was_raised()
    {
        const int WARDEN = 5;

        // The character is too low for this quest, so it could not have started under the current
        // rules. The journal is checked when it is loaded, hence the restart.
        Errands.Add(new(WARDEN) { State = QuestState.IN_PROGRESS });
        _game.Restart();
        Assert.DoesNotContain(QuestAnswers.ActiveQuests(_game.Player), static errand => errand.Quest == WARDEN);
    }

    /// <summary>
    /// Finishes and claims active quests until only those that wait for a level are left. A claim
    /// can start further quests, so the list is read again in each round. A quest without a current
    /// step is done already: its deed is null, which differs from LEVEL, and so it goes straight to
    /// the claim.
    /// </summary>
    void CompleteQuests()
    {
        var player = _game.Player;
        while (QuestAnswers.ActiveQuests(player).FirstOrDefault(static errand => errand.CurrentStep()?.Deed != Deed.LEVEL) is { } errand)
        {
            while (errand.CurrentStep() is { } step) player.Report(step.Deed, step.Ids.FirstOrDefault());
            // Empties the bag so that the reward fits. Otherwise the bag would fill up over many
            // quests and a claim would be refused.
            foreach (var (spot, _) in player.Bags.Carried(static _ => true)) player.Bags.Replace(spot, null);
            // Zero means that the claim was accepted.
            Assert.Equal(0, _game.Realm.Get<QuestAnswers>().Claim(player, errand));
        }
    }

    /// <summary>The names of the quests with a flag in the open window.</summary>
    IEnumerable<string> Flagged() => from row in _game.Step(0.3).Locate<UIQuest>().Shown<UIQuestGroupItem>()
                                     where row.Node.All<Glyph>().Exists(static glyph => glyph is { IsOn: true, Icon: Icon.Flag })
                                     select row.Node.GetBelow<Label>()!.Text;

    [Fact]
    public void Giving_up_a_quest_moves_its_flag_to_the_next()
    {
        var quests = _game.Command("level 5").Open<UIQuest>();
        Assert.Equal(["Burrs in the Hem"], Flagged());
        // Gives up the quest that the window shows, which is the one with the flag.
        quests.Click("_cancelButton");
        Assert.Equal(["An Honest Trade"], Flagged());
        // Talking to the giver takes the quest up again. That counts as a choice, so the flag
        // comes back although another quest had it.
        _game.Command($"deed talk {GUARD} 1");
        Assert.Equal(["Burrs in the Hem"], Flagged());
    }

    [Fact]
    public void Claiming_a_reward_outside_the_quest_window_moves_the_flag()
    {
        // The sale and the purchase finish "An Honest Trade". Its reward is waiting now, so it has
        // the flag.
        _game.Command("level 14").Command("deed sell 0 1").Command("deed buy 0 1").Open<UIQuest>();
        Assert.Equal(["An Honest Trade"], Flagged());
        _game.Click("UITutorialQuest/_selectButton");
        // The expected name comes from the realm's QuestGuide, so this compares the open window
        // with the realm's choice after a claim made elsewhere.
        Assert.Equal([$"{Quest.Of(QuestGuide.FollowedQuest(_game.Player)!.Quest).Name}"], Flagged());
    }

    [Fact]
    public void Accepting_a_class_quest_moves_the_flag()
    {
        _game.Command("level 149").Command("level 150").Open<UIQuest>();
        Assert.Equal(["Burrs in the Hem"], Flagged());
        _game.Click("ButtonQuest/_availableButton");
        _game.Locate<QuestWindow>().Click("_acceptButton");
        // The test only requires that the flag has left the old quest.
        Assert.DoesNotContain("Burrs in the Hem", Flagged());
    }

    [Fact]
    public void A_quest_that_was_given_up_can_be_resumed_at_its_giver()
    {
        _game.Command("deed kill 0 3");
        Window.Click("_cancelButton");
        // These kills happen while the quest is given up and must not count. The last line
        // therefore expects 3 / 12 and not 6 / 12.
        _game.Command("deed kill 0 3");
        Assert.Equal("Given up", Window.Text("_stateText"));
        Assert.Contains("gives it back", Window.Text("_descriptionText"));
        Assert.True(GuardIsMarked);
        _game.Open<UIMap>();
        _game.Step(0.5);
        var guard = _game.Player.Person!.Map.Find("HarbourGuard")!.Value.Place;
        // The marker must belong to quest 1 and stand exactly where the realm's map has the guard,
        // because only he can give the quest back.
        Assert.Contains(UIWindow.Find<UIMap>()!.Markers, marker => marker is { Type: MarkerType.Quest, Index: 1 } && marker.Position == guard);
        _game.Command($"deed talk {GUARD} 1");
        Assert.Equal("In progress", Window.Text("_stateText"));
        Assert.Contains("3 / 12", Window.Texts);
    }

    [Fact]
    public void The_quest_selected_in_the_window_shows_below_the_minimap()
    {
        _game.Command("level 14");
        var first = QuestAnswers.ActiveQuests(_game.Player).First().Quest;
        var last = QuestAnswers.ActiveQuests(_game.Player).Last().Quest;
        // The first quest is followed from the start. Beginning with the last one makes both
        // rounds change the selection.
        foreach (var quest in (int[])[last, first])
        {
            Window.Click($"Quest{quest}");
            _game.Step(0.5);
            Assert.Contains($"{Quest.Of(quest).Name}", _game.Locate<UITutorialQuest>().Texts);
            Assert.Equal($"{Quest.Of(quest).Name}", Window.Text("_stage/_nameText"));
            _game.PressKey(Key.Escape);
        }
    }

    [Fact]
    public void A_quest_that_starts_at_a_new_level_does_not_replace_the_followed_one()
    {
        const int HOUNDS = 4, DUEL = 14;

        _game.Command("level 9");
        Errands.Clear();
        // Marks the quests below level 10 that are open to all classes as claimed, except HOUNDS.
        // This makes HOUNDS the followed quest before level 10 starts another one.
        foreach (var quest in Quest.All.Where(static quest => quest.Job == 0 && quest.Id != HOUNDS && quest.Level < 10))
            Errands.Add(new(quest.Id) { State = QuestState.CLAIMED });
        Errands.Add(new(HOUNDS) { State = QuestState.IN_PROGRESS });

        _game.Command("level 10");
        // Confirms that the new quest has really started. Otherwise the next check would prove
        // nothing.
        Assert.Contains(QuestAnswers.ActiveQuests(_game.Player), static errand => errand.Quest == DUEL);
        Assert.Equal(HOUNDS, QuestGuide.FollowedQuest(_game.Player)!.Quest);
    }

    [Theory, InlineData(false), InlineData(true)]
    public void The_sequel_is_followed_next_even_if_the_reward_raises_the_level(bool bringsLevel)
    {
        const int BURRS = 1, CREEK = 2, HONEST_TRADE = 11, DEBT = 12;

        _game.Command("level 3");
        var character = _game.Player.Character;
        Errands.Clear();
        Errands.Add(new(BURRS) { State = QuestState.CLAIMED });
        Errands.Add(new(CREEK) { State = QuestState.IN_PROGRESS });
        // This quest is finished but not paid. CREEK is already in progress, so the sequel must be
        // preferred to a quest that was there before.
        Errands.Add(new(HONEST_TRADE) { State = QuestState.COMPLETED });
        // One point short of the next level, so the experience of the reward raises the level
        // during the claim. New quests may start at that moment, and the sequel must still come
        // first.
        if (bringsLevel) character.Experience = CharacterSheet.ExperienceNeeded(character.Level) - 1;

        // The errand was added last, so ^1 is HONEST_TRADE.
        _game.Realm.Get<QuestAnswers>().Claim(_game.Player, Errands[^1]);
        Assert.Equal(bringsLevel ? 4 : 3, character.Level);
        Assert.Equal(DEBT, QuestGuide.FollowedQuest(_game.Player)!.Quest);
    }

    [Fact]
    public void An_unclaimed_reward_comes_before_the_selected_quest()
    {
        const int BURRS = 1, HONEST_TRADE = 11;

        _game.Command("level 14");
        // The first quest has the flag already, so another one must be selected in between.
        Window.Click($"Quest{HONEST_TRADE}");
        Window.Click($"Quest{BURRS}");
        _game.PressKey(Key.Escape);
        // Finishes the other quest while BURRS is selected. The window must now open on the
        // waiting reward.
        _game.Command("deed sell 0 1").Command("deed buy 0 1").Step(0.5);
        Assert.Equal("An Honest Trade", Window.Text("_stage/_nameText"));
        _game.PressKey(Key.Escape);
        _game.Click("UITutorialQuest/_selectButton");
        // The selection was only set aside. After the claim, the quest that the player had chosen
        // is followed again.
        Assert.Contains("Burrs in the Hem", _game.Step(0.5).Locate<UITutorialQuest>().Texts);
    }

    [Fact]
    public void The_map_marks_a_full_chest_for_a_chest_quest()
    {
        const int TIDE = 18, CHESTS_ACHIEVEMENT = 5;

        var player = _game.Player;
        var achievements = player.Character.GetSaved<AchievementAnswers.Stands>().ById;
        var step = QuestStep.ByQuest[TIDE].First();
        _game.Command("hero").Command("peace");
        Errands.Clear();
        Errands.Add(new(TIDE) { State = QuestState.IN_PROGRESS });
        // Each round finds a chest by its marker, goes there and opens it. An opened chest no
        // longer helps, so the marker must lead to another one each time.
        for (var opened = 0; opened < step.Needed; opened++)
        {
            // Asked again in each round, because the next place depends on the player's state and
            // may be on another map.
            var map = step.NextPlaceFor(player).Map!.Value;
            // Enters the map at a fixed point first. The place of the chest is known only after
            // the map window has been opened there.
            _game.Warp(map, 128, 128);
            _game.Open<UIMap>();
            _game.Step(0.5);
            var place = UIWindow.Find<UIMap>()!.Markers.Single(static marker => marker is { Type: MarkerType.Quest, Index: TIDE }).Position;
            _game.PressKey(Key.Escape);
            _game.Warp(map, place.X, place.Y);
            // Takes the chest nearest to the player, who has just been moved to the marker.
            var chest = Game.Root.All<ObjectInteractable>().MinBy(static chest => Vector3.Distance(chest.Node.Position, ViewportManager.Me!.Position))!.Node;
            // A place on the map has X and Y, and the same point in the scene has X and Z. The
            // chest may be up to one unit away from its marker.
            Assert.InRange(Vector2.Distance(place, new(chest.Position.X, chest.Position.Z)), 0, 1);
            _game.Click(chest);
            // The achievement's amount shows that the realm has counted the chest. In the first
            // round it must rise above 0, in the second above 1.
            _game.WaitUntil(() => achievements.GetValueOrDefault(CHESTS_ACHIEVEMENT)?.Amount > opened, 10);
        }
    }

    [Fact]
    public void The_warp_to_a_quest_is_marked_until_the_player_is_near()
    {
        const int LIGHTS = 6;

        _game.Command("peace");
        Errands.Clear();
        Errands.Add(new(LIGHTS) { State = QuestState.IN_PROGRESS });
        _game.Command("level 18").Warp(TestGame.HUNTING_GROUND, 64, 121);
        Assert.Equal("Wreckers' Camp", _game.Open<UIWarp>().Text("_name"));
        Assert.True(IsMarked());

        // The map has two camps, and the player can walk to either.
        var person = _game.Player.Person!;
        // Moves the person within the realm's map, without a warp. FindLast takes the last camp in
        // the list, so the mark must not depend on the first one alone.
        person.Place = person.Map.Marks.FindLast(static mark => mark.Name == "Wreckers").Place;
        _game.WaitUntil(() => !IsMarked());

        // Needs the warp window to stay open, because the result of Find is used without a check.
        static bool IsMarked() => UIWindow.Find<UIWarp>()!.Node.All<UIQuestMark>().Any(static mark => mark.Visible);
    }

    [Fact]
    public void The_map_marks_the_middle_of_a_hunting_ground_for_a_player_inside()
    {
        _game.Command("peace").Warp(TestGame.HUNTING_GROUND, 64, 121);
        var person = _game.Player.Person!;
        var middle = person.Map.Find("Burrs")!.Value.Place;
        // The player stands at the very point to be marked. The marker must stay there instead of
        // disappearing or moving to a single creature.
        person.Place = middle;
        _game.Open<UIMap>();
        _game.Step(0.5);
        Assert.Equal(middle, UIWindow.Find<UIMap>()!.Markers.Single(static marker => marker is { Type: MarkerType.Quest, Index: 1 }).Position);
    }

    [Fact]
    public void Quests_and_achievements_count_crafting_duels_and_events()
    {
        const ushort BOILER = 340;
        const int HONEST_TRADE = 11, MIX = 13, DUEL = 14, EVENT = 15;

        var player = _game.Player;
        var ring = _game.Realm.Get<RingFights>();
        Errands.Add(new(HONEST_TRADE) { State = QuestState.CLAIMED });
        _game.Command("peace").Command("level 14").Command("deed mix 1 1");
        var mix = QuestAnswers.ActiveQuests(player).Single(static errand => errand.Quest == MIX).CurrentStep()!;
        Assert.Equal(Deed.MIX, mix.Deed);
        // The same step leads to different places, depending on the bag: without ore to the
        // tinker, with three pieces to the salt boiler.
        Assert.Equal("Tinker", mix.NextPlaceFor(player).Mark);
        player.Bags.Give(new Thing(ItemId.BOG_ORE, 3));
        Assert.Equal("SaltBoiler", mix.NextPlaceFor(player).Mark);
        _game.TalkTo(BOILER);
        // Single also checks that exactly one of the footers is switched on.
        _game.Click(_game.Locate<UIMix>().Node.All<CraftingFooter>().Single(static terms => terms.IsOn).Button);

        _game.Step(1).Command("duel").Locate<UIPlayerRequest>().Click("_acceptButton");
        _game.WaitUntil(() => ring.Bout is not null);
        // Wins every round and waits for the return to town.
        _game.WaitUntil(() =>
        {
            if (ring.Bout?.Fighters[1].SimulatedPerson is { IsDead: false } rival && player.Person is { } me) _game.Realm.World.Kill(rival, me);
            return ring.Bout is null && player.Person is { Map.Number: World.TOWN };
        }, 60);
        _game.Step(1).Command("event keep").Step(3).Command("verdict won").Step(1);

        var achievements = player.Character.GetSaved<AchievementAnswers.Stands>().ById;
        // The first mix only counts for the achievement.
        foreach (var (quest, achievement, amount) in new[] { (MIX, 10, 2), (DUEL, 11, 1), (EVENT, 12, 1) })
        {
            Assert.Equal(Deed.TALK, QuestAnswers.ActiveQuests(player).Single(errand => errand.Quest == quest).CurrentStep()?.Deed);
            Assert.Equal(amount, achievements[achievement].Amount);
        }
    }

    [Fact]
    public void The_details_ignore_other_quests_and_accept_no_clicks_while_loading()
    {
        const uint SHOWN = 1, OTHER = 2, UNKNOWN_OBJECTIVE = 9;

        // ToList keeps the texts as they are now, to compare them after the three packets.
        var shown = Window.Texts.ToList();
        ReceiveRefusal();
        ReceiveProgress(OTHER, objective: 0);
        // The packet is for the visible quest but names an objective that it does not have, so
        // nothing may change.
        ReceiveProgress(SHOWN, UNKNOWN_OBJECTIVE);
        Assert.Equal(shown, Window.Texts);
        Assert.Empty(_game.PopUps);

        _game.IgnoredCodes.Add(PacketCode.QUEST_DATA);
        Window.Click($"Quest{OTHER}");
        _game.Step(Request.TIMEOUT + 1);
        // The other quest is selected, but its details never came and those of the first are still
        // visible. A click could give up a quest that the player does not see, so no packet may be
        // sent.
        Window.Click("_cancelButton");
        Assert.Equal(0, _game.CountSent(PacketCode.QUEST_CANCEL));

        // After the refusal, the quest whose details are visible is selected again.
        ReceiveRefusal();
        _game.Accept();
        Window.Click("_cancelButton");
        Assert.Equal(SHOWN, _game.LastSent(PacketCode.QUEST_CANCEL).GetUInt32());

        // The same refusal is used twice. At first nobody has asked for this quest and it is
        // ignored. Later it answers the click and opens the pop-up.
        void ReceiveRefusal() => _game.Receive(PacketCode.QUEST_DATA, static packet => packet.AddUInt32(OTHER).AddUInt8(1));

        void ReceiveProgress(uint quest, uint objective) => _game.Receive(PacketCode.QUEST_OBJECTIVE, packet =>
            packet.AddUInt32(quest).AddUInt32(objective).AddInt32(7).AddUInt8(ObjectiveData.DONE));
    }

    [Fact]
    public void A_button_offers_the_class_quest_whose_new_tier_is_saved()
    {
        const string OFFER = "ButtonQuest/_availableButton", HAND_IN = "ButtonQuest/_completedButton";

        Assert.False(_game.Command("level 149").Locate(OFFER).IsShown);
        _game.Command("level 150").Click(OFFER);
        Assert.Contains("Master Sanna", _game.Locate<QuestWindow>().Text("_questDataText"));
        _game.Locate<QuestWindow>().Click("_acceptButton");
        Assert.False(_game.Locate(OFFER).IsShown);

        _game.Command("deed kill 5 10").Command("deed talk 304 1");
        // The quest is finished but not handed in. The button must appear from the saved state,
        // not only at the moment of the last deed.
        _game.Restart();
        _game.Click(HAND_IN);
        Assert.False(_game.Locate(HAND_IN).IsShown);
        Assert.False(_game.Locate(OFFER).IsShown);
        // This reads the client's value. The check after the second restart reads the realm's,
        // which must have been saved.
        Assert.Equal(CharacterClass.ChangeUp.COMMON, CharacterManager.ClassData.ChangeUp);
        // The tier also unlocks a title.
        Assert.Contains("of the Reach", string.Concat(_game.Find<UISwitchSelect>("UINameTitle/_switch").Options));
        _game.Restart();
        Assert.Equal(CharacterClass.ChangeUp.COMMON, _game.Player.Character.ClassData.ChangeUp);
        // Level 400 brings an offer again, so the button is not used up by the first class quest.
        Assert.True(_game.Command("level 400").Locate(OFFER).IsShown);
    }

    [Fact]
    public void Each_class_has_one_quest_per_tier()
    {
        var jobs = Quest.All.Where(static quest => quest.Job != 0).Select(static quest => DatabaseManager.GetJobQuest(quest.Job)!).ToList();
        // The loop runs through the ids from the first class to the last. The sorted tiers must be
        // exactly 1 to 4, so a missing tier fails as well as a second quest for the same one.
        for (var id = CharacterClass.DarkWizard; id <= CharacterClass.IllusionKnight; id++)
            Assert.Equal([1, 2, 3, 4], jobs.Where(job => job.IsClassAllowed(id)).Select(static job => (int)job.ChangeUp).Order());
    }

    [Fact]
    public void Every_quest_has_its_texts_and_leads_to_existing_places()
    {
        const int LONG_WATCH = 102;

        // The window does not list the Long Watch, because it is for other classes.
        foreach (var quest in Quest.All.Where(static quest => quest.Id != LONG_WATCH))
        {
            // Runs the row's handler directly, without a mouse click. Single fails if a quest has
            // no row or more than one.
            Window.Node.All<UIQuestGroupItem>().Single(row => row.Node.Name == $"Quest{quest.Id}").Clicked!();
            Assert.Equal(quest.Name, Window.Text("_stage/_nameText"));
            Assert.NotEqual("", Window.Text("_objectives"));
        }

        var questsWithTalk = Quest.All.Where(static quest => QuestStep.ByQuest[quest.Id].Any(static step => step.Deed == Deed.TALK));
        // The fallback is an empty text, so a missing entry becomes "" and is found by the next
        // line. The text ids are FIRST_THANKS plus the quest's id.
        var thanks = questsWithTalk.Select(static quest => LanguageManager.GetText(LanguageFile.NpcDialog, QuestAnswers.FIRST_THANKS + quest.Id, ""));
        Assert.DoesNotContain("", thanks);

        var world = _game.Realm.World;
        foreach (var step in QuestStep.ByQuest.SelectMany(static steps => steps))
        {
            // Steps without a map lead nowhere and have no place to check.
            if (step.Map is not { } number) continue;
            var map = world.Map(number);
            Assert.NotNull(map.Find(step.Mark));
            // A mark alone is not enough for these deeds: the creature with the step's first id
            // must live on that map, or the step could not be done there.
            if (step.Deed is Deed.KILL or Deed.TALK)
                Assert.Contains(world.On(map), being => being is Creature creature && creature.Id == step.Ids[0]);
        }
    }
}
