/*
 * Lists a tournament's rounds with their number of matches, their date and a running countdown.
 * Fill reads one packet, and the row list makes a UiTournamentScheduleItem of each round. After
 * that the tiles need no further packets, because each countdown label updates its own text.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Events;

/// <summary>The times of all rounds.</summary>
public sealed class TournamentSchedule() : TournamentPage(PacketCode.TOURNAMENT_SCHEDULE_TAB)
{
    Rows<TournamentScheduleModel> _rounds = null!;
    Remark _disclaimer = null!;

    protected override void Fill(InPacket packet)
    {
        // The flag comes before the number of rounds in the packet, so these two lines cannot be
        // swapped.
        _disclaimer.Visible = packet.GetBool();
        _rounds.Fill(packet.List(packet.GetUInt8(), TournamentScheduleModel.Read));
    }

    protected override Element Content()
    {
        _rounds = new(static round => new UiTournamentScheduleItem(round)) { Gap = Theme.Gap, Empty = new EmptyState(Icon.Calendar, T("Nothing is planned")) };
        return new Column
        {
            Gap = Theme.WideGap,
            Children =
            [
                new SectionHead(T("Schedule")),
                new ScrollView { Grow = 1, Children = [_rounds] },
                _disclaimer = new Remark(Icon.Info, T("These times may still change.")),
            ],
        };
    }
}

sealed class UiTournamentScheduleItem : Tile
{
    public UiTournamentScheduleItem(TournamentScheduleModel model)
    {
        Height = 66;
        Padding = (Theme.SectionGap, Theme.Gap);
        // Set before the title is built, which takes its colour from Stripe.
        Stripe = DatabaseManager.GetColor(model.Color);
        // A round without a text would leave a space before the bracket, which TrimStart removes.
        var title = new Label($"{model.Round} [{T(2649, "Matches: {0}", model.CountMatch)}]".TrimStart()) { Look = Look.Name.In(Stripe), Lines = 1 };
        var date = new Label(T(2646, "When: {0}", model.Date)) { Look = Look.Quiet, Lines = 1 };
        var remaining = new Label { Look = Look.Value.In(Theme.Amber) };
        // The text becomes empty at 0, so a round that has begun shows only its date.
        remaining.CountDown(new(model.RemainingTime), static left => left > 0 ? T(2647, "In {0}", Durations.Left(left)) : "");
        Add(new Row { Gap = Theme.WideGap, Children = [new Column { Grow = 1, Children = [title, date] }, remaining] });
    }
}
