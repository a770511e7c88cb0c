using SkiaSharp;
using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>The image of a bracket. It copies the bracket's state, because it is drawn later and on another thread.</summary>
sealed class BracketPicture(Bracket bracket, Web web)
{
    /// <summary>The size of the layout, and its scale in the image. The client first shows the image at 3/4 of its size.</summary>
    const float WIDTH = 666, HEIGHT = 468, SCALE = 4 / 3f;

    /// <summary>The position and width of the first box, and the height of each of its two seats.</summary>
    const float LEFT = 15, TOP = 63, BOX_WIDTH = 186, SEAT_HEIGHT = 33;

    /// <summary>The distance between the left edges of two rounds.</summary>
    const float ROUND_STEP = 225;

    /// <summary>The distance between the top edges of two boxes in the first round.</summary>
    const float BOX_STEP = 99;

    sealed record Seat(string Name, byte[] Emblem, string Score, Color Color, bool HasWon);
    sealed record Pairing(Seat[] Seats, bool IsLit);

    readonly string[] _rounds = [T("Quarter-finals"), T("Semi-finals"), T("Final")];
    static readonly SKTypeface s_regular = Fonts.Load(Face.Regular), s_bold = Fonts.Load(Face.Bold);

    readonly Pairing[] _pairings = [.. Enumerable.Range(0, Bracket.FINAL + 1).Select(match => PairingOf(bracket, match))];
    readonly string _champion = bracket.WinnerOf(Bracket.FINAL)?.Name ?? "";

    /// <summary>Highlights the player's next match or, for a spectator, all remaining matches of this round.</summary>
    static Pairing PairingOf(Bracket bracket, int match) => new([SeatOf(bracket, match, 0), SeatOf(bracket, match, 1)],
        IsLit: bracket.PlayerEntrant() is null ? bracket.OpenMatches().Contains(match) : bracket.PlayerMatch() == match);

    static Seat SeatOf(Bracket bracket, int match, int side)
    {
        if (bracket.EntrantAt(match, side) is not { } entrant) return new(T("To be decided"), [], "", Theme.Smoke, false);
        var result = bracket.Results[match];
        if (result is null) return new(entrant.Name, entrant.Emblem, "", ColorOf(entrant), false);
        var hasWon = result.Winner == side;
        var score = result.IsForfeit ? "-" : $"{result.Score[side]}";
        return new(entrant.Name, entrant.Emblem, score, hasWon ? ColorOf(entrant) : Theme.Smoke, hasWon);
    }

    static Color ColorOf(Entrant entrant) => entrant.IsOwn ? Theme.Amber : Theme.Bone;

    /// <summary>The box of a match. In later rounds, it is halfway between the two boxes that lead to it.</summary>
    static SKRect BoxOf(int round, int place)
    {
        var boxesAbove = (place + .5f) * (1 << round) - .5f;
        return SKRect.Create(LEFT + round * ROUND_STEP, TOP + boxesAbove * BOX_STEP, BOX_WIDTH, 2 * SEAT_HEIGHT);
    }

    public byte[] Png()
    {
        using var surface = SKSurface.Create(new SKImageInfo((int)(WIDTH * SCALE), (int)(HEIGHT * SCALE)));
        var painter = new Painter();
        painter.Begin(surface.Canvas, SCALE);
        painter.Fill(SKRect.Create(WIDTH, HEIGHT), Theme.Well, Theme.Dusk, Theme.Corner);
        DrawTrophy(painter, BoxOf(Bracket.ROUNDS - 1, 0));
        foreach (var (round, name) in _rounds.Index())
        {
            Write(painter, name, s_regular, Theme.Ash, BoxOf(round, 0).MidX, 33, SKTextAlign.Center);
            foreach (var (place, match) in Bracket.MatchesOf(round).Index())
            {
                if (match < Bracket.FINAL) Link(painter, BoxOf(round, place), BoxOf(round + 1, place / 2));
                Draw(painter, BoxOf(round, place), _pairings[match]);
            }
        }
        using var picture = surface.Snapshot();
        using var file = picture.Encode(SKEncodedImageFormat.Png, 100);
        return file.ToArray();
    }

    void DrawTrophy(Painter painter, SKRect final)
    {
        var box = SKRect.Create(final.MidX - 72, final.Top - 150, 144, 144);
        painter.Rays(new(box.MidX, box.MidY), 126, Theme.Gold);
        using var trophy = web.Picture("Trophy") is { } file ? SKImage.FromEncodedData(file) : null;
        if (trophy is not null) painter.Canvas.DrawImage(trophy, painter.Pixels(box), new SKSamplingOptions(SKFilterMode.Linear));
        Write(painter, _champion, s_bold, Theme.Gold, final.MidX, final.Bottom + 27, SKTextAlign.Center);
    }

    static void Link(Painter painter, SKRect from, SKRect to)
    {
        var middle = (from.Right + to.Left) / 2;
        painter.LineAcross(from.Right, middle, from.MidY, Theme.LineHigh);
        painter.LineDown(middle, Math.Min(from.MidY, to.MidY), Math.Max(from.MidY, to.MidY), Theme.LineHigh);
        painter.LineAcross(middle, to.Left, to.MidY, Theme.LineHigh);
    }

    static void Draw(Painter painter, SKRect box, Pairing pairing)
    {
        painter.Fill(box, Theme.SlateLow, Theme.InkHigh, Theme.Corner);
        painter.LineAcross(box.Left, box.Right, box.MidY, Theme.SlotLine);
        painter.Border(box, pairing.IsLit ? Theme.Amber : Theme.Line, Theme.Corner, pairing.IsLit ? 2 : 1);
        foreach (var (side, seat) in pairing.Seats.Index())
        {
            var middle = box.Top + (side + .5f) * SEAT_HEIGHT;
            // Emblems are stored from the bottom row up.
            foreach (var (field, color) in seat.Emblem.Index())
                painter.Fill(SKRect.Create(box.Left + 9 + field % 8 * 2.25f, middle + 6.75f - field / 8 * 2.25f, 2.25f, 2.25f),
                    GuildEmblemColor.GetColor(color));
            Write(painter, seat.Name, seat.HasWon ? s_bold : s_regular, seat.Color, box.Left + (seat.Emblem.Length > 0 ? 36 : 12), middle, SKTextAlign.Left);
            Write(painter, seat.Score, s_bold, seat.HasWon ? Theme.Good : Theme.Smoke, box.Right - 9, middle, SKTextAlign.Right);
        }
    }

    /// <summary>Draws text with Skia directly, because the UI's own text layout works only on the main thread.</summary>
    static void Write(Painter painter, string text, SKTypeface face, Color color, float x, float middle, SKTextAlign align)
    {
        using var font = new SKFont(face, 15 * SCALE) { Subpixel = true };
        using var paint = new SKPaint { IsAntialias = true, Color = color };
        painter.Canvas.DrawText(text, x * SCALE, (middle + 5) * SCALE, align, font, paint);
    }
}
