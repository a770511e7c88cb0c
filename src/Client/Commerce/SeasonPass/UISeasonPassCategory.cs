/*
 * Builds the reward rows of the season pass from a packet. A category reads its own fields, then
 * passes the packet on to its benefit groups, and each group passes it to its benefits. The
 * constructors share one read position, so a read that is added, dropped or moved shifts
 * everything after it. The unlock button only calls the callback that the category was given, and
 * Unlock only plays the flash. UISeasonPassLevel reads no packet and draws from plain values.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

/// <summary>A category of rewards, with a group for each level. A locked category has an unlock button.</summary>
public sealed class UISeasonPassCategory : Plate
{
    const double FLASH_TIME = 0.7;

    readonly Plate _unlockEffect;
    readonly Button _button;

    internal UISeasonPassCategory(InPacket packet, SeasonTrackBar bar, Action<UISeasonPassCategory> clicked)
    {
        Id = packet.GetUInt8();
        Color = packet.GetColor();
        Title = packet.GetString();
        var isUnlocked = packet.GetBool();
        // The sample of UISeasonPassUpgrade finds the button by the path "category2/_button", so
        // this name and the button's must keep their form.
        Name = $"category{Id}";
        Height = 81;
        Corner = Theme.Corner;
        Fill = Color.Fade(isUnlocked ? .12f : .06f);
        _button = new Button(Icon.Lock, T("Unlock"))
        {
            Name = nameof(_button), Height = 30, Align = Align.Start, Visible = !isUnlocked, Clicked = () => clicked(this),
        };
        var name = new Label { Text = Title, Look = Look.Name, Color = Color, Lines = 1 };
        var track = new SeasonTrack(bar) { Height = Height };
        var head = new Column { Width = SeasonTrack.NAMES_WIDTH, Gap = 3, Padding = (Theme.SectionGap, 0, 0, 0), Children = [name, _button] };
        Add(new Row { Children = [head, track] });
        _unlockEffect = Add(new Plate { Fill = Color, Corner = Theme.Corner, BlocksPointer = false, Visible = false });
        // The groups come last in the packet, after the header fields. The byte with their count
        // is read before the first group.
        track.Fill(packet.List(packet.GetUInt8(), group => new UISeasonPassBenefitGroup(group, Color, available: true, isOnTrack: true)));
    }

    public byte Id { get; }
    public Color Color { get; }
    public string Title { get; }

    /// <summary>Plays the unlock effect. The button stays until the server sends the categories again.</summary>
    public void Unlock()
    {
        if (!IsOn) return;
        _unlockEffect.Visible = true;
        _unlockEffect.Alpha = 0;
        Tween(FLASH_TIME, t =>
        {
            // Rises and falls in a straight line: t = 0 gives 0, 0.25 gives 0.5, 0.5 gives 1 and 1
            // gives 0 again. The next line then hides the plate at t = 1.
            _unlockEffect.Alpha = 1 - Math.Abs(2 * t - 1);
            _unlockEffect.Visible = t < 1;
        });
    }

    /// <summary>
    /// Only the last step of the tween hides the plate, so a flash cut short by disabling would
    /// leave it visible.
    /// </summary>
    protected override void OnDisable() => _unlockEffect.Visible = false;

    protected override void DrawOver(Painter painter) => painter.Fill(Box with { Right = Box.Left + 3 }, Color, 1);
}

/// <summary>The rewards of one level, or of one category in the header. On the track, more than two of them form two rows.</summary>
public sealed class UISeasonPassBenefitGroup : Plate
{
    const float SLOT = 60;

    public UISeasonPassBenefitGroup(InPacket packet, Color color, bool available, bool isOnTrack)
    {
        var benefits = packet.List(packet.GetUInt8(), benefit => new UISeasonPassBenefit(benefit, color));
        Place = Place.On(Engine.Corner.Centre);
        // An empty group is hidden but still exists, so it keeps its place in the list of groups.
        Visible = benefits.Count > 0;
        Corner = Theme.Corner;
        var hasTwoRows = isOnTrack && benefits.Count > 2;
        // Rounds up: 5 rewards give 3 columns, with 3 in the first row and 2 in the second. An
        // empty group still gets one column.
        var columns = hasTwoRows ? (benefits.Count + 1) / 2 : Math.Max(1, benefits.Count);
        // A header group or a single reward uses the full 60. Otherwise the columns share the cell
        // width, less 6 each, within the limits. If CELL_WIDTH were 90, two rewards would get 39
        // each, and four in two rows would be held to 36.
        var size = !isOnTrack || benefits.Count < 2 ? SLOT : Math.Clamp(SeasonTrack.CELL_WIDTH / columns - 6, 6, hasTwoRows ? 36 : SLOT);
        foreach (var benefit in benefits) benefit.Size = (size, size);
        var alpha = available ? 1 : .4f;
        if (!isOnTrack)
        {
            Padding = Theme.Gap;
            Fill = Color.Mix(Theme.Well, color, .2f).Fade(alpha);
            Border = color.Fade(alpha);
        }
        Add(new Grid { Columns = columns, Cell = new(size, size), Gap = isOnTrack ? 3 : Theme.Gap, Children = benefits });
    }
}

/// <summary>A reward: an item or a stat bonus.</summary>
public sealed class UISeasonPassBenefit : Slot
{
    public const byte ITEM = 0, STAT = 1;

    public UISeasonPassBenefit(InPacket packet, Color color)
    {
        // Set before the type is checked, so that a slot of another type has its colour too.
        Rarity = color;
        var type = packet.GetUInt8();
        // Other types have no further fields.
        if (type is not (ITEM or STAT)) return;
        var item = type == ITEM ? packet.GetItem() : null;
        // An item brings its own id. The right side runs only without an item, so the two bytes
        // are read for a stat alone.
        int id = item?.Id ?? packet.GetUInt16();
        Count = packet.GetString();
        // The packet says whether the player has the reward, and IsDim is the opposite. A dim slot
        // gets a grey count, another one a check mark and the longer tooltip.
        IsDim = !packet.GetBool();
        if (IsDim) CountColor = Theme.Disabled;
        else OverlayIcon = Icon.Check;
        if (item is null) Art.SetStatIcon(id);
        else Art.SetItemIcon(item);
        Caption name = $"{LanguageManager.GetText(item is null ? LanguageFile.StatAttributes : LanguageFile.ItemName, id)} {Count}";
        Node.Add(new UIToolTip(item is null || IsDim ? name : T("{0}<br>This is yours already.", name)));
    }
}

/// <summary>A level on the track. The next level becomes brighter with the progress towards it.</summary>
public sealed class UISeasonPassLevel : Stack
{
    public UISeasonPassLevel(int level, bool completed, float progress, bool current)
    {
        if (current) Add(new Rays(Theme.Amber) { Size = (72, 72), Place = Place.On(Corner.Centre) });
        Add(new Badge(current ? 42 : 36) { Fill = completed ? Theme.Amber : default, Edge = Theme.LineHigh });
        // A completed level is already filled, so it needs no second badge. Progress of 0.4 gives
        // an alpha of 0.4, and anything above 1 is held to 1.
        if (!completed && progress > 0) Add(new Badge { Fill = Theme.AmberLow, Alpha = Math.Min(1, progress) });
        Add(new Label($"{level}") { Look = Look.Value, Color = completed ? Theme.OnAmber : Theme.Bright, Place = Place.On(Corner.Centre) });
    }
}
