/*
 * Checks the window for visual effects and the collection page that lists them, using a game of
 * its own for each test. Commands such as "coins" and "glow" prepare the player, and some tests
 * play the list of effects themselves to get a state that the practice realm would not send. Act
 * is the common path: it selects a row, clicks whichever button is visible and accepts the
 * question. The results are read from the preview in the window, the figure in the world, the
 * purse or the last request.
 */
using Talveria.Client.ItemWindows;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;
using Purse = Talveria.Realm.Purse;

namespace Talveria.Tests.Client;

public sealed class VisualEffectTests : IDisposable
{
    /// <summary>
    /// The test framework creates a new instance of the class for each test, so every test starts
    /// with a fresh game, and Dispose ends it.
    /// </summary>
    readonly TestGame _game = TestGame.InTown();

    public void Dispose() => _game.Dispose();

    /// <summary>The visible button for the selected effect, if any.</summary>
    static Button? ActionButton(Locator window) =>
        Enumerable.Range(0, 3).Select(state => window.Find<Button>($"_buttons{state}")).SingleOrDefault(static one => one.IsOn);

    /// <summary>The effects on the figure in the window.</summary>
    static List<PlayerVisualEffect> PreviewedEffects(Locator window) => window.Find<CharacterPreview>("_stage").Figure!.VisualEffectList;

    /// <summary>Selects an effect and clicks its button, which unlocks it, wears it or takes it off.</summary>
    void Act(Locator window, int row)
    {
        _game.Click(window.Shown<UIVisualEffectItem>()[row]);
        // The button is looked up after the selection because the state of the selected effect
        // decides which of the three is visible.
        _game.Click(ActionButton(window)!);
        _game.Accept();
        _game.Step(0.3);
    }

    [Fact]
    public void An_effect_can_be_previewed_bought_and_worn_instead_of_another_and_is_saved()
    {
        // The balance is taken before the command adds 3000 coins. Finding the same balance at the
        // end shows that the effect cost exactly those 3000 and that wearing it was free.
        var coins = _game.Player.Purse.Coins;
        var window = _game.Command("coins 3000").Command("glow 0 1").Command("glow 2 1").Open<UIVisualEffect>();
        Act(window, 1);
        Assert.Equal([new(0, 2)], PreviewedEffects(window));
        // Buying does not wear the effect: the preview shows the new one, while the figure in the
        // world keeps both old ones.
        Assert.Equal([new(0, 1), new(2, 1)], ViewportManager.Me!.ToPlayer!.VisualEffectList);

        // The effect is unlocked, so this wears it.
        Act(window, 1);
        Assert.Equal(coins, _game.Player.Purse.Coins);

        _game.Restart();
        // The new effect has replaced the one in group 0 and left group 2 alone, and this has
        // survived the restart.
        Assert.Equal([new(0, 2), new(2, 1)], ViewportManager.Me!.ToPlayer!.VisualEffectList);
        // This takes it off.
        Act(_game.Open<UIVisualEffect>(), 1);
        Assert.Equal([new(2, 1)], ViewportManager.Me.ToPlayer!.VisualEffectList);
    }

    [Fact]
    public void The_effect_in_the_confirmation_can_be_bought_as_soon_as_there_are_enough_coins()
    {
        var window = _game.Open<UIVisualEffect>();
        var effects = window.Find<Rows<VisualEffectData>>("_effects");
        effects.Select(10);
        Assert.False(ActionButton(window)!.Interactable);
        // The button has to react to the new balance without another selection.
        _game.Command("coins 90000").Step(0.3);
        _game.Click(ActionButton(window)!);
        _game.Step(0.3);
        // Only questions about figures in the world open to the side.
        Assert.True(UIWindow.GetWindow<UIVisualEffect>()!.ScreenBox.Contains(_game.PopUp.ScreenBox));
        // Another row is selected while the question is open. The purchase must still be for
        // effect 10, the one in the question.
        effects.Select(1);
        // The purse is emptied so that the open question becomes too expensive, and is then
        // refilled to see whether it recovers.
        _game.Player.Purse.TryPay(_game.Player.Purse.Coins);
        _game.Step(0.3);
        Assert.True(_game.IsTooExpensive);
        _game.Command("coins 90000").Step(0.3);
        _game.Accept();
        _game.Step(0.3);
        var request = _game.LastSent(PacketCode.VISUAL_EFFECT_PURCHASE);
        // The request holds one byte for the group and two for the effect, and they have to be
        // read in this order.
        Assert.Equal((0, 10), (request.GetUInt8(), request.GetUInt16()));
        // Exactly one effect has left the locked state, so the row selected later was not bought
        // by mistake.
        Assert.Equal(10, Assert.Single(effects.Models, static effect => effect.State != VisualEffectData.LOCKED).Id);
    }

    [Fact]
    public void An_effect_can_be_bought_for_credits_whose_balance_only_the_server_knows()
    {
        const ushort CREDITS = 7189;
        // The entry is a locked effect 1 on the body that costs 5 credits. The client cannot check
        // this balance and has to send the request anyway.
        _game.Receive(PacketCode.VISUAL_EFFECT_LIST, static packet =>
            packet.AddUInt8(PlayerVisualEffect.ON_BODY).AddUInt16(1).AddThing(new(CREDITS)).AddInt32(5).AddUInt8(VisualEffectData.LOCKED));
        Act(_game.Open<UIVisualEffect>(), 0);
        // The group is 0, and the effect number 1 takes two bytes with the low one first.
        Assert.Equal([0, 1, 0], _game.LastBody(PacketCode.VISUAL_EFFECT_PURCHASE));
    }

    [Fact]
    public void A_tab_without_effects_has_no_button_and_no_preview()
    {
        // The only effect belongs to the body, so the second tab has nothing to list.
        _game.Receive(PacketCode.VISUAL_EFFECT_LIST, static packet => packet
            .AddUInt8(PlayerVisualEffect.ON_BODY).AddUInt16(1).AddThing(Thing.Currency(Purse.COINS)).AddInt32(5).AddUInt8(VisualEffectData.OWNED));
        var window = _game.Open<UIVisualEffect>().Tab(1);
        Assert.Null(ActionButton(window));
        Assert.Empty(PreviewedEffects(window));
    }

    [Fact]
    public void An_effect_for_mounts_is_previewed_on_the_players_mount_even_if_the_settings_hide_mounts()
    {
        const int NOBODY = 0, MOUNT_TAB = 3;
        SettingsManager.Change(SettingId.MountDisplayNew, NOBODY);
        var window = _game.Command("ride 6658").Open<UIVisualEffect>().Tab(MOUNT_TAB);
        // The figure changes only after some time, so the test waits for the mount before it
        // checks the text.
        _game.WaitUntil(() => window.Find<CharacterPreview>("_stage").Figure!.IsMount());
        Assert.DoesNotContain("It shows once you have a mount.", window.Texts);
    }

    [Fact]
    public void The_pages_of_the_collection_list_all_effects_for_sale()
    {
        var shop = _game.Command("glow 0 10").Open<UIVisualEffect>();
        // The query clicks through the four tabs as it runs. The final ToList makes this happen
        // now, while the window is still open.
        var forSale = Enumerable.Range(0, 4)
            .SelectMany(tab => shop.Tab(tab).Find<Rows<VisualEffectData>>("_effects").Models.Select(static one => one.Name).ToList()).ToList();
        UIWindow.GetWindow<UIVisualEffect>()!.Hide();

        var window = _game.Open<UIAppearancesVisualEffect>();
        var tiles = window.Find<Rows<Appearance>>("_itemContent");
        var pager = window.Find<Pager>("_page");
        var all = new List<Appearance>();
        foreach (var section in window.Shown<ListRow>())
        {
            _game.Click(section);
            // The models are copied because the next section or page replaces the content of the
            // same list.
            all.AddRange(tiles.Models);
            // A section with one page is done here. Otherwise the second page is read as well, so
            // this loop covers up to two pages per section.
            if (pager.Pages == 1) continue;
            pager.PageRequested!(2);
            _game.Step(0.1);
            all.AddRange(tiles.Models);
        }
        // Both lists are sorted because the window and the collection may order the effects
        // differently. An effect listed twice or left out still fails.
        Assert.Equal(forSale.Order(), all.Select(static one => one.Name).Order());
        // Only the effect unlocked at the start has no price, since it can no longer be bought.
        Assert.Equal(new(Id: 10, "Lantern Night", IsActive: true, Price: null), Assert.Single(all, static one => one.Price is null));

        // A list for another section is ignored.
        _game.Receive(PacketCode.APPEARANCES_VISUAL_EFFECT_LIST, static packet => packet.AddUInt32(1).AddUInt8(0).AddInt32(1).AddInt32(1));
        Assert.NotEqual(0, tiles.Count);

        _game.Click(window.Shown<ListRow>()[0]);
        // Wearing another effect has to move the mark in the open list, with just one effect
        // marked.
        _game.Command("glow 0 1").Step();
        Assert.Equal("Noon", Assert.Single(tiles.Models, static one => one.IsActive).Name);
    }
}
