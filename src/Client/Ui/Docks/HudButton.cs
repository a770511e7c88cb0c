using SkiaSharp;
using Talveria.Client.Startup;

namespace Talveria.Client.Ui;

/// <summary>
/// A small button of the HUD: a glyph or a drawing, a mark for what waits behind it, and a tooltip that names its key. It is amber while
/// <c>IsActive</c>.
/// </summary>
public class HudButton : Button
{
    const float SIZE = 36;

    readonly UIToolTip _toolTip = new(default);
    readonly MenuEntry? _entry;
    readonly ItemArt _art;
    readonly Shortcut _key;
    bool _hasTile = true, _tileHasNews, _wasWanted;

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
    /// Stands for a tile of the menu: it does the same, has its news, is amber while its window is open, and is there only while
    /// the tile is. Without a glyph it shows the tile's picture.
    /// </summary>
    public HudButton(MenuEntry entry, Icon icon = Icon.None) : this(icon == Icon.None ? entry.Icon : icon, entry.Text)
    {
        _entry = entry;
        _key = entry.Shortcut;
        Clicked = () => MenuTile.Of(entry)?.Toggle();
        if (Icon == Icon.None) _art = entry.Art;
        Node.Name = entry.Name;
        Explain();
    }

    /// <summary>The text of the button's tooltip.</summary>
    public Caption Hint
    {
        get;
        set
        {
            field = value;
            Explain();
        }
    }

    /// <summary>The lozenge on the button's corner.</summary>
    public bool HasNews { get; set => ChangeWaiting(ref field, value); }

    /// <summary>How many things wait; 0 shows none. The number stands on the button's corner, not beside its glyph as on other buttons.</summary>
    public new int Count { get; set => ChangeWaiting(ref field, value); }

    /// <summary>The number on the corner is amber.</summary>
    public bool IsUrgent { get; set => Change(ref field, value); } = true;

    /// <summary>The button shows only while it has news or a count, so it needs no lozenge.</summary>
    public bool IsSign { get; init; }

    /// <summary>The button stands for a tile, but its own <c>IsActive</c> makes it amber, not the tile's open window.</summary>
    public bool IsSwitch { get; init; }

    bool ShowsNews => HasNews || _tileHasNews;

    /// <summary>Changes what waits behind the button, and so whether a sign shows.</summary>
    void ChangeWaiting<TValue>(ref TValue field, TValue value)
    {
        Change(ref field, value);
        ShowSign();
    }

    void ShowSign()
    {
        if (!IsSign) return;
        var isWanted = _hasTile && (ShowsNews || Count > 0);
        var isSeenToGo = _wasWanted && !isWanted && IsOn;
        if (isSeenToGo) Parent!.Add(new Vacancy(this)).Node.SiblingIndex = Node.SiblingIndex;
        Visible = _wasWanted = isWanted;
    }

    /// <summary>
    /// A pale stand-in for a sign that has gone. It keeps the signs beyond it where the hand remembers them, until the next journey. With no sign
    /// beyond, the stand-in is invisible, and stays for some seconds to catch a click that was meant for the sign and not for the ground.
    /// </summary>
    sealed class Vacancy : Button
    {
        /// <summary>For so many seconds after the pointer has left the signs, a click may still mean the sign.</summary>
        const double REMEMBERED = 6;

        readonly HudButton _sign;
        double _lastNear = Game.Clock.RealNow;

        public Vacancy(HudButton sign) : base(sign.Icon)
        {
            _sign = sign;
            Kind = ButtonKind.Normal;
            Size = (SIZE, SIZE);
            IconSize = sign.IconSize;
            Clicked = sign.Clicked;
            Alpha = 0;
            OwnLayer = RepelsLabels = true;
            // The sign of a tile is named after it. Other signs are named after what waits, and nothing waits any more.
            Node.Add(new UIToolTip(sign._entry is null ? T("Nothing new here") : sign._toolTip.Text));
        }

        protected override void OnCreate() => Listen(WorldLoading.OnCover, _ => Node.Destroy());

        protected override void OnUpdate()
        {
            if (Parent!.Contains(Game.Input.Pointer)) _lastNear = Game.Clock.RealNow;
            var isSeen = Interactable = HasSignsBeyond();
            Alpha = isSeen ? .5f : 0;
            if (!isSeen) UIToolTipManager.Hide(this);
            if (_sign.Visible || !isSeen && Game.Clock.RealNow - _lastNear > REMEMBERED) Node.Destroy();
        }

        /// <summary>Whether a sign shows beyond this place. Rows hang at their right end, so there "beyond" is to the left.</summary>
        bool HasSignsBeyond()
        {
            var siblings = Parent!.Node.Children;
            var step = Parent is Row ? -1 : 1;
            for (var place = Node.SiblingIndex + step; place >= 0 && place < siblings.Count; place += step)
                if (siblings[place].Get<HudButton>() is { Visible: true }) return true;
            return false;
        }
    }

    /// <summary>Hears the game server's packets of a code, also while hidden.</summary>
    protected void On(ushort code, Action<InPacket> handler) => Own(PacketReceiver.Listen(code, handler));

    void Explain() => _toolTip.Text = _key == default ? Hint : T("{0} ({1})", Hint, _key);

    protected override void OnCreate()
    {
        ShowSign();
        if (_entry is null) return;
        Listen(MenuTile.OnChange, entry => { if (entry == _entry) FollowTile(); });
        FollowTile();
    }

    void FollowTile()
    {
        var tile = MenuTile.Of(_entry!);
        var hasTile = tile is not null;
        // Only a tile that comes or goes changes this: mere news must not bring back a button that somebody has hidden.
        if (hasTile != _hasTile) Visible = _hasTile = hasTile;
        if (!IsSwitch) IsActive = tile is { IsOpen: true };
        ChangeWaiting(ref _tileHasNews, tile is { HasNews: true });
    }

    /// <summary>The marks on the corner stand out over the button.</summary>
    protected override float Reach => 9;

    protected override void DrawOver(Painter painter)
    {
        if (_art.Sprite is { } sprite) painter.Sprite(sprite, SKRect.Inflate(Box, -3, -3), Color.White, isGrey: !IsUsable);
        painter.Count(Count, Box.Right + 6 - (Painter.RoomOfCount(Count) - Painter.CountGap), Box.Bottom - 3, IsUrgent);
        if (ShowsNews && !IsSign) DrawNews(painter, Box);
    }

    internal static void DrawNews(Painter painter, SKRect box)
    {
        painter.Lozenge(new(box.Right - 2, box.Top + 2), 16, Theme.Void);
        painter.Lozenge(new(box.Right - 2, box.Top + 2), 13, Theme.Amber);
    }
}
