using SkiaSharp;
using Talveria.Client.Startup;

namespace Talveria.Client.Ui;

/// <summary>
/// A small button of the HUD with an icon, a mark or count for news, and a tooltip that includes its shortcut. It is amber while
/// <c>IsActive</c>.
/// </summary>
public class HudButton : Button
{
    const float SIZE = 36;

    readonly UIToolTip _toolTip = new(default);
    readonly MenuEntry? _entry;
    readonly ItemArt _art;
    readonly Shortcut _key;
    bool _hasTile = true, _tileHasNews, _wasNeeded;

    public HudButton(Icon icon, Caption hint) : base(icon)
    {
        Kind = ButtonKind.Normal;
        Size = (SIZE, SIZE);
        IconSize = 21;
        Hint = hint;
        Node.Name = GetType().Name;
        Node.Add(_toolTip);
    }

    /// <summary>
    /// Creates a button for a menu tile. It opens and closes the tile's window, shows its news, is amber while the window is open, and is
    /// hidden without the tile. The default icon is the tile's.
    /// </summary>
    public HudButton(MenuEntry entry, Icon icon = Icon.None) : this(icon == Icon.None ? entry.Icon : icon, entry.Text)
    {
        _entry = entry;
        _key = entry.Shortcut;
        Clicked = () => MenuTile.Of(entry)?.Toggle();
        if (Icon == Icon.None) _art = entry.Art;
        Node.Name = entry.Name;
        UpdateToolTip();
    }

    /// <summary>The text of the button's tooltip.</summary>
    public Caption Hint
    {
        get;
        set
        {
            field = value;
            UpdateToolTip();
        }
    }

    /// <summary>Shows the lozenge on the button's corner.</summary>
    public bool HasNews { get; set => ChangeNews(ref field, value); }

    /// <summary>The number on the button's corner; 0 hides it. Other buttons show their count beside the icon.</summary>
    public new int Count { get; set => ChangeNews(ref field, value); }

    /// <summary>Whether the number on the corner is amber.</summary>
    public bool IsUrgent { get; set => Change(ref field, value); } = true;

    /// <summary>The button is a sign: visible only while it has news or a count, so it needs no lozenge.</summary>
    public bool ShowsOnlyWithNews { get; init; }

    /// <summary>The owner sets <c>IsActive</c>. Otherwise it is set while the tile's window is open.</summary>
    public bool HasOwnActiveState { get; init; }

    bool ShowsNews => HasNews || _tileHasNews;

    /// <summary>Changes the news or the count, and with it whether a sign is visible.</summary>
    void ChangeNews<TValue>(ref TValue field, TValue value)
    {
        Change(ref field, value);
        UpdateSign();
    }

    void UpdateSign()
    {
        if (!ShowsOnlyWithNews) return;
        var isNeeded = _hasTile && (ShowsNews || Count > 0);
        var disappears = _wasNeeded && !isNeeded && IsOn;
        if (disappears) Parent!.Add(new Placeholder(this)).Node.SiblingIndex = Node.SiblingIndex;
        Visible = _wasNeeded = isNeeded;
    }

    /// <summary>
    /// A pale copy of a sign that has disappeared. Until the next loading screen it keeps the signs after it from moving under the pointer.
    /// If it is the last one, it is invisible, and only blocks late clicks on the sign for some seconds, so that they don't hit the ground.
    /// </summary>
    sealed class Placeholder : Button
    {
        /// <summary>Seconds after the pointer has left the signs in which a click may still be meant for the sign.</summary>
        const double LATE_CLICKS = 6;

        readonly HudButton _sign;
        double _lastNear = Game.Clock.RealNow;

        public Placeholder(HudButton sign) : base(sign.Icon)
        {
            _sign = sign;
            Kind = ButtonKind.Normal;
            Size = (SIZE, SIZE);
            IconSize = sign.IconSize;
            Clicked = sign.Clicked;
            Alpha = 0;
            OwnLayer = RepelsLabels = true;
            // The tooltip of a tile names its window. Other tooltips describe news that is gone.
            Node.Add(new UIToolTip(sign._entry is null ? T("Nothing new here") : sign._toolTip.Text));
        }

        protected override void OnCreate() => Listen(WorldLoading.OnCover, _ => Node.Destroy());

        protected override void OnUpdate()
        {
            if (Parent!.Contains(Game.Input.Pointer)) _lastNear = Game.Clock.RealNow;
            var hasSignsAfter = Interactable = HasSignsAfter();
            Alpha = hasSignsAfter ? .5f : 0;
            if (!hasSignsAfter) UIToolTipManager.Hide(this);
            if (_sign.Visible || !hasSignsAfter && Game.Clock.RealNow - _lastNear > LATE_CLICKS) Node.Destroy();
        }

        /// <summary>Whether a visible sign follows, away from the fixed end. Rows are right-aligned, so there it is the sign to the left.</summary>
        bool HasSignsAfter()
        {
            var siblings = Parent!.Node.Children;
            var step = Parent is Row ? -1 : 1;
            for (var place = Node.SiblingIndex + step; place >= 0 && place < siblings.Count; place += step)
                if (siblings[place].Get<HudButton>() is { Visible: true }) return true;
            return false;
        }
    }

    /// <summary>Handles the game server's packets with a code, also while the button is hidden.</summary>
    protected void On(ushort code, Action<InPacket> handler) => Own(PacketReceiver.Listen(code, handler));

    void UpdateToolTip() => _toolTip.Text = _key == default ? Hint : T("{0} ({1})", Hint, _key);

    protected override void OnCreate()
    {
        UpdateSign();
        if (_entry is null) return;
        Listen(MenuTile.OnChange, entry => { if (entry == _entry) FollowTile(); });
        FollowTile();
    }

    void FollowTile()
    {
        var tile = MenuTile.Of(_entry!);
        var hasTile = tile is not null;
        // Changed only when the tile is added or removed, because news must not show a button that its owner has hidden.
        if (hasTile != _hasTile) Visible = _hasTile = hasTile;
        if (!HasOwnActiveState) IsActive = tile is { IsOpen: true };
        ChangeNews(ref _tileHasNews, tile is { HasNews: true });
    }

    /// <summary>The marks on the corner extend beyond the button.</summary>
    protected override float DrawOverflow => 9;

    protected override void DrawOver(Painter painter)
    {
        if (_art.Sprite is { } sprite) painter.Sprite(sprite, SKRect.Inflate(Box, -3, -3), Color.White, isGrey: !IsUsable);
        painter.Count(Count, Box.Right + 6 - (Painter.WidthOfCount(Count) - Painter.CountGap), Box.Bottom - 3, IsUrgent);
        if (ShowsNews && !ShowsOnlyWithNews) DrawNews(painter, Box);
    }

    internal static void DrawNews(Painter painter, SKRect box)
    {
        painter.Lozenge(new(box.Right - 2, box.Top + 2), 16, Theme.Void);
        painter.Lozenge(new(box.Right - 2, box.Top + 2), 13, Theme.Amber);
    }
}
