/*
 * Counts the damaged items and offers their repair from the HUD. Each change of the equipment or
 * companions runs Recount, which rebuilds _damaged and from it sets the button's number,
 * visibility and urgency. If the list is open, Recount also refills, reopens or closes it. A click
 * on an icon leads to OfferRepair, which explains why a repair is impossible here or asks the
 * player to accept the price. The request is sent after that.
 */
using SkiaSharp;
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>
/// A HUD button with the number of damaged items among equipment and active companions. A click lists them, and a click on one offers its repair.
/// </summary>
public sealed class UIDurabilityState : Panel
{
    /// <summary>
    /// Starts hidden. Recount shows it as soon as something is damaged.
    /// </summary>
    [InGameplayScene(Dock.HuntButtons, HudOrder.Durability)] static UIDurabilityState Part() => new() { Visible = false };

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        driver.Command("fray 45").Locate<UIDurabilityState>().Click("_button");
        return driver.Locate(Game.Persistent.All<Rows<StorageItem>>().Single());
    }

    /// <summary>An item with less durability than this, as a fraction, makes the button urgent.</summary>
    const float URGENT = .5f;

    readonly List<StorageItem> _damaged = [];

    HudButton _button = null!;
    /// <summary>
    /// Null until the list is first opened. It stays set after the list closes, so IsOn must be
    /// checked as well.
    /// </summary>
    Rows<StorageItem>? _icons;

    protected override Element Layout() => _button = new HudButton(Icon.Hammer, T("To repair or heal")) { Clicked = Toggle };

    protected override void OnCreate()
    {
        Listen(WardrobeManager.OnItemChangeEvent, Recount);
        Listen(TovraManager.Instance.OnItemChange, Recount);
        // The events report later changes, so what is already worn must be counted once here.
        Recount();
    }

    void Recount()
    {
        _damaged.Clear();
        Collect(StorageType.Wardrobe, WardrobeManager.Instance.MaxItems);
        Collect(StorageType.Tovra, TovraManager.TYPES);
        _button.Count = _damaged.Count;
        Visible = _damaged.Count > 0;
        // The limit itself is not urgent: .49 is, .5 is not.
        _button.IsUrgent = _damaged.Exists(static held => held.Item!.DurabilityPercentBase < URGENT);
        if (_icons is not { IsOn: true }) return;
        // With nothing left to repair, the button disappears, so the list above it must go too.
        if (!Visible) Overlay.Close();
        else if (_icons.Count == _damaged.Count) _icons.Fill(_damaged);
        // A different number of icons can need another line. Reopening the list keeps it above the button.
        else OpenList();
    }

    void Collect(StorageType storage, int slots)
    {
        for (var slot = 0; slot < slots; slot++)
        {
            var item = StorageManager.GetItem(storage, slot);
            // Skips empty slots and items without durability. The durability is a fraction, so 1
            // means undamaged, and .75 is listed without being urgent.
            if (item is { MaxDurability: > 0, DurabilityPercentBase: not 1 }) _damaged.Add(new(storage, slot, item));
        }
    }

    void Toggle()
    {
        if (_icons is { IsOn: true }) Overlay.Close();
        else OpenList();
    }

    void OpenList()
    {
        var columns = Math.Min(_damaged.Count, 4);
        _icons = new Rows<StorageItem>(held => new UIDurabilityStateIcon(held) { Clicked = () => OfferRepair(held) })
        {
            // The width fits the columns exactly, with a gap between icons but none after the
            // last: four columns take 4 × 42 plus three gaps.
            Columns = columns,
            Gap = Theme.Gap,
            Width = columns * (UIDurabilityStateIcon.SIZE + Theme.Gap) - Theme.Gap,
            Key = static held => held.Identity,
        };
        _icons.Fill(_damaged);
        Overlay.Open(new HudPanel { Children = [_icons] }, _button, isAbove: true, letsPass: true);
    }

    /// <summary>
    /// Meant for an item without a repair item. The error message and the icon's tooltip share this
    /// text.
    /// </summary>
    public static Caption WhyNoRepair(Item item) =>
        item.IsBroken ? T("It is broken. Click it among your equipment to restore it.") : Phrase.NoRepair;

    void OfferRepair(StorageItem held)
    {
        var item = held.Item!;
        if (item.RepairItem is not { } currency)
        {
            Channels.ShowError(WhyNoRepair(item));
            return;
        }
        var price = (currency.Id, item.RepairPrice);
        // Companions are tested first, because they are healed by a packet of their own. Equipment
        // that allows partial repair is referred to its item card, where the amount can be chosen.
        if (held.StorageId == StorageType.Tovra) ConfirmPrice("", UITovraInfo.GetHealQuestion(item), Heal, T("Heal"), price);
        else if (item.AllowsPartialRepair) Channels.ShowError(T("Click it among your equipment to repair it."));
        else
        {
            var question = QuestionAbout(T(1743, "Do you want to repair this item?"), Item.GetItemNameWithColor(item), $"{ItemDescription.RepairPrice(item)}");
            ConfirmPrice("", question, Repair, T("Repair"), price);
        }

        void Heal()
        {
            // Sends nothing if the slot cannot be reserved, for example because it is busy.
            if (held.Reserve()) OutPacket.Create(PacketCode.PET_REPAIR).AddUInt8((byte)held.SlotId).Send();
        }

        void Repair()
        {
            // The item may have been moved or replaced while the question was open, and the
            // request names just its slot.
            if (held.IsCurrent()) Sender.SendItemRepair(held.StorageId, held.SlotId, amount: 0, isManual: true);
        }
    }
}

/// <summary>The icon of a damaged item's slot or of a companion, with a durability bar.</summary>
public sealed class UIDurabilityStateIcon : Button
{
    /// <summary>
    /// OpenList also uses this to work out the width of the list.
    /// </summary>
    public const float SIZE = 42;

    readonly float _durability;

    /// <summary>
    /// A companion's slot number is not an equipment slot, so IconOf cannot be used for it.
    /// </summary>
    public UIDurabilityStateIcon(StorageItem held) : base(held.StorageId == StorageType.Tovra ? Icon.Paw : EquipmentView.IconOf(held.SlotId))
    {
        var item = held.Item!;
        // Without a repair item there is no price, so the reason takes its place in the tooltip.
        var price = item.RepairItem is null
            ? UIDurabilityState.WhyNoRepair(item).ToString().SetColor(Theme.Bad)
            : ItemDescription.RepairPrice(item).ToString();
        Kind = ButtonKind.Normal;
        Size = (SIZE, SIZE);
        IconSize = 21;
        _durability = item.DurabilityPercentBase;
        var durability = T(1741, "Durability {0} / {1}", item.Durability, item.MaxDurability);
        Node.Add(new UIToolTip($"{Item.GetNameFull(item, loot: false)}\n{durability}\n{price}"));
    }

    protected override void DrawOver(Painter painter)
    {
        var bar = new SKRect(Box.Left + 4, Box.Bottom - 7, Box.Right - 4, Box.Bottom - 4);
        // At least 2 wide, so that a nearly broken item still shows some colour, and at most the
        // whole bar. On a bar 34 wide, .5 fills 17, while .01 would fill .34 and is raised to 2.
        var filled = Math.Max(2, bar.Width * Math.Min(1, _durability));
        // The empty bar is painted first, because the filled part lies over it.
        painter.Fill(bar, Theme.Void);
        painter.Fill(bar with { Right = bar.Left + filled }, Theme.NearestColor(ItemDurabilityState.GetColor(_durability)));
    }
}
