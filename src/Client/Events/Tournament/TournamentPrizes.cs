/*
 * Shows what a tournament pays: a tile for each rewarded place, an optional item for each match
 * won, and a disclaimer. Fill reads all of it from one packet, and the row list turns each place's
 * model into a UiTournamentRewardRankItem. UiTournamentRewardItem shows a single prize instead and
 * takes its caption from the same Rank method, so that both word a place alike.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Events;

/// <summary>The rewards for each place, and for each match won.</summary>
public sealed class TournamentPrizes() : TournamentPage(PacketCode.TOURNAMENT_REWARDS_TAB)
{
    Rows<TournamentRewardRankModel> _ranks = null!;
    Tile _matchReward = null!;
    UIItemSlot _matchRewardSlot = null!;
    Label _disclaimer = null!;

    protected override void Fill(InPacket packet)
    {
        _matchReward.Visible = packet.GetBool();
        // The packet contains an item only if the flag before it is set. Reading one regardless
        // would shift all the reads that follow.
        _matchRewardSlot.Assign(_matchReward.Visible ? packet.GetItem() : null);
        ShowText(_disclaimer, TournamentText.Of(packet.GetInt32()));
        // The argument is evaluated first, so the count byte is read before the places themselves.
        _ranks.Fill(packet.List(packet.GetUInt8(), TournamentRewardRankModel.Read));
    }

    protected override Element Content()
    {
        _ranks = new(static rank => new UiTournamentRewardRankItem(rank)) { Gap = Theme.Gap };
        _matchReward = new(new Row
        {
            Gap = Theme.WideGap,
            Children =
            [
                new Glyph(Icon.Daggers, 30) { Width = 60 }, new Label(T("For each match won")) { Look = Look.Name, Grow = 1 },
                _matchRewardSlot = new UIItemSlot(48),
            ],
        });
        return new Column
        {
            Gap = Theme.WideGap,
            Children =
            [
                new SectionHead(T("Rewards")),
                new ScrollView { Grow = 1, Gap = Theme.Gap, Children = [_ranks, _matchReward] },
                _disclaimer = new Label { Look = Look.Quiet },
            ],
        };
    }
}

sealed class UiTournamentRewardRankItem : Tile
{
    /// <summary>The number of items that fit in the row.</summary>
    const int MAX_SHOWN = 8;

    public UiTournamentRewardRankItem(TournamentRewardRankModel model)
    {
        var frame = new Picture { Size = (60, 60) };
        // The icon's name is built from the place: 1 gives TR1.
        frame.SetTournamentRewardIcon($"TR{model.ID}");
        Stripe = Badge.MedalColorOf(model.ID);
        var rank = new Label(Rank(model.ID)) { Look = Look.Name, Lines = 1, Grow = 1 };
        // Further items are left out: of ten, the first eight appear, in the server's order.
        Add(new Row { Gap = Theme.WideGap, Children = [frame, rank, new RewardStrip(model.Items.Take(MAX_SHOWN))] });
    }

    public static Caption Rank(int rank) => T(2598, "Place {0}", rank);
}

/// <summary>A prize above the place that wins it. Only the gallery uses it.</summary>
public sealed class UiTournamentRewardItem : Column
{
    [Gallery]
    static UiTournamentRewardItem Sample()
    {
        var prize = new UiTournamentRewardItem();
        prize.SetData(new(UiTournaments.TROPHY), 1, interactive: true);
        return prize;
    }

    readonly UIItemSlot _slot = new(60);
    readonly Label _rankText = new() { Look = Look.Value };

    public UiTournamentRewardItem() => (Gap, AlignChildren, Children) = (Theme.Gap, Align.Centre, [_slot, _rankText]);

    public void SetData(Item item, int rank, bool interactive)
    {
        _slot.Assign(item);
        _rankText.Caption = UiTournamentRewardRankItem.Rank(rank);
        // Setting null removes the handler of an earlier call, so a slot can be reused without the
        // click.
        _slot.OnLeftClick = interactive ? UIItemSlot.ShowInfo : null;
    }
}
