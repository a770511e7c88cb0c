using Talveria.Client.Ui;

namespace Talveria.Client.Social;

/// <summary>A post in the finder's list: the party's goal, its members, and a button to join.</summary>
/// <param name="chosen">Receives the post, and true to apply or false to withdraw.</param>
public sealed class UIPartyFinderElement(Action<FinderPost, bool> chosen) : Composite, IRow<FinderPost>
{
    const float ACTION_WIDTH = 120;

    /// <summary>With more seats than this, the zone's name is shortened to leave space for them.</summary>
    const int USUAL_SEATS = 5;

    readonly Label _interestText = new() { Look = Look.Name, Lines = 1 };
    readonly Label _zoneText = new() { Look = Look.Quiet, Lines = 1 }, _leaderText = new() { Look = Look.Quiet, Lines = 1, Grow = 1 };
    readonly FinderSeats _memberContent = new();
    readonly Label _alreadyInPartyText = new(FinderTexts.InParty) { Look = Look.Hint, Lines = 2, Grow = 1, TextAlign = Align.Centre };
    readonly Spinner _spinner = new(24) { Place = Place.On(Corner.Right, (ACTION_WIDTH - 24) / 2) };
    Button _button = null!, _cancelButton = null!;
    Tile _tile = null!;
    FinderPost _post = null!;

    protected override Element Layout() => _tile = new Tile
    {
        Height = 72,
        Padding = (15, 0, Theme.WideGap, 0),
        Children =
        [
            new Row
            {
                Gap = Theme.WideGap,
                Children =
                [
                    new Column { Grow = 1, Children = [_interestText, new Row { Gap = Theme.WideGap, Children = [_zoneText, _leaderText] }] },
                    _memberContent,
                    new Row
                    {
                        Width = ACTION_WIDTH,
                        Gap = 3,
                        Children =
                        [
                            _button = new Button(T(3096, "Join")) { Grow = 1, Clicked = () => chosen(_post, true) },
                            _cancelButton = new Button(Icon.Close)
                            {
                                Kind = ButtonKind.Normal, Clicked = () => chosen(_post, false), With = [new UIToolTip(T("Withdraw"))],
                            },
                            _alreadyInPartyText,
                        ],
                    },
                ],
            },
            _spinner,
        ],
    };

    /// <summary>Sends a request about the post, and shows a spinner until the server answers.</summary>
    public void Send(OutPacket request) => Request.Send(this, ShowWaiting, request);

    public void Show(FinderPost post)
    {
        // The row may still be waiting for an answer about the post that it showed before.
        if (post.Id != _post?.Id) Request.GiveUp(this);
        _post = post;
        _tile.Stripe = post.Color;
        ShowText(_interestText, T(3093, "{0}"), post.Interest);
        ShowText(_zoneText, T(3094, "To {0}"), post.Zone);
        ShowText(_leaderText, T(3095, "Led by {0}"), post.Leader);
        _memberContent.Show(post.Seats);
        _zoneText.MaxWidth = post.Seats.Count > USUAL_SEATS ? 48 : 180;

        var isPending = post.State == JoinState.Pending;
        _button.Caption = isPending ? T(3098, "Applied") : T(3096, "Join");
        _button.Icon = post.State == JoinState.Locked ? Icon.Lock : Icon.None;
        _button.Visible = post.State != JoinState.InParty;
        _cancelButton.Visible = isPending;
        _alreadyInPartyText.Visible = post.State == JoinState.InParty;
        ShowWaiting(Request.IsWaiting(this));
    }

    void ShowWaiting(bool isWaiting)
    {
        _spinner.Visible = isWaiting;
        _button.Interactable = !isWaiting && _post.State != JoinState.Pending;
        _cancelButton.Interactable = !isWaiting;
    }

    void ShowText(Label label, Caption format, string text)
    {
        label.Caption = format.With(Markup.Escape(text).SetColor(_post.Color));
        label.Visible = text != "";
    }
}

/// <summary>The seats of a party, side by side.</summary>
public sealed class FinderSeats : Row
{
    /// <summary>More would leave no space for the rest of the row.</summary>
    const int MAX_SEATS = 10;

    public FinderSeats() => (Gap, Padding) = (Theme.Gap, (0, 9, 0, 0));

    public void Show(IEnumerable<FinderSeat> seats)
    {
        DestroyChildren();
        foreach (var seat in seats.Take(MAX_SEATS))
            Add(new Portrait(seat.ClassData, 36) { Level = seat.Level, IsLeader = seat.IsLeader, IsClosed = seat.Kind == FinderSeat.CLOSED });
    }
}
